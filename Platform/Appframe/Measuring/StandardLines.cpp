#include "Appframe/Measuring/StandardLines.h"

#include "Appframe/Measuring/FreeId.h"
#include "Appframe/Measuring/MeasCtrlBase.h"
#include "Obsrecords/Position.h"
#include "Registry/Lines.h"
#include "Registry/Texts.h"

namespace ABL {
namespace {
constexpr unsigned short NO_NAME = GUI::TextT::NoToken;

class Quality2DLineC : public QualityLineC {
public:
    Quality2DLineC() : QualityLineC(2) {}
};

class Quality3DLineC : public QualityLineC {
public:
    Quality3DLineC() : QualityLineC(3) {}
};

// Ids 0 and 1 in this order, so id = index
template <unsigned short First, unsigned short Second>
class TwoChoicesLineC : public GUI::ComboLineCtrlC {
public:
    TwoChoicesLineC() : ComboLineCtrlC(IC_ComboBox)
    {
        GetComboBoxInputCtrl()->AddItemTok(First, 0, 0);
        GetComboBoxInputCtrl()->AddItemTok(Second, 0, 1);
    }
};

const ComboLineFactoryC<PointIdLineC, LIN::PointId, TXT::PointID> s_oPointId;
const ComboLineFactoryC<Quality2DLineC, LIN::Quality2D, TXT::Quality2D> s_oQuality2D;
const ComboLineFactoryC<Quality3DLineC, LIN::Quality3D, TXT::ShortQuality3D> s_oQuality3D;
const ComboLineFactoryC<TwoChoicesLineC<TXT::Off, TXT::On>, LIN::OffOn, NO_NAME> s_oOffOn;
const ComboLineFactoryC<TwoChoicesLineC<TXT::No, TXT::Yes>, LIN::NoYes, NO_NAME> s_oNoYes;
} // namespace

PointIdLineC::PointIdLineC()
    : ComboLineCtrlC(IC_String),
      m_oModelObserver([this](unsigned short, unsigned long) { ShowModel(); }),
      m_oFocusObserver([this](unsigned short, unsigned long) { SetFocus(); }),
      m_oEditObserver(
          [this](unsigned short code, unsigned long) {
              if (code == GUI::NC_ON_EDIT_END)
                  OnEditEnd();
          },
          OBS::UM_IMMEDIATE) // the key that ends the typing may store the point
{
    Bind([this](ComboLineCtrlC&) { ShowModel(); }, {});
    GetTextCtrl()->SetTextTok(TXT::PointID, 0);
    GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditCtrlC::AC_PointId);
    GetStringInputCtrl()->SetCharsCountMax(MAX_POINT_ID);
    m_oEditObserver.Attach(GetSubject());
}

bool PointIdLineC::SetModel(GUI::ModelC* model)
{
    auto* const points = dynamic_cast<PointIdModelC*>(model);
    if ((model && !points) || !ModelHandlerC::SetModel(model))
        return false;
    m_oModelObserver.Detach();
    m_oFocusObserver.Detach();
    if (points) {
        m_oModelObserver.Attach(points->GetPointIdSubject());
        m_oFocusObserver.Attach(points->GetFocusPointIdSubject());
        ShowModel();
    }
    return true;
}

// Also under what is being typed: who gives that up goes on with the id of the next point.
void PointIdLineC::ShowModel()
{
    const PointIdModelC* const points = GetPointIdModel();
    if (!points)
        return;
    GetTextCtrl()->SetTextStr(points->GetPointIdMode() == IM_Running ? points->GetRunningPtIdPrompt()
                                                                     : points->GetIndivPtIdPrompt());
    SetCtrlState(points->IsPointIdReadOnly() ? CS_FocusUnable : CS_ReadWrite);
    if (GetString() != points->GetPointId())
        SetString(points->GetPointId());
}

void PointIdLineC::OnEditEnd()
{
    if (PointIdModelC* const points = GetPointIdModel(); points && points->GetPointId() != GetString())
        points->SetPointId(GetString());
}

QualityLineC::QualityLineC(unsigned short dimensions) : ComboLineCtrlC(IC_Distance), m_unDimensions(dimensions)
{
    GetTextCtrl()->SetTextTok(dimensions == 2 ? TXT::Quality2D : TXT::Quality3D, 0);
    SetCtrlState(CS_FocusUnable);
    SetEmptyAllowed(true);
    SetEmpty();
}

bool QualityLineC::SetModel(GUI::ModelC* model)
{
    if ((model && !dynamic_cast<SurveyModelC*>(model)) || !MeasCtrlBaseC::SetModel(model))
        return false;
    if (GetModel())
        AttachModel(GetModel()->GetPositionSubject());
    ModelMessage(0, 0);
    return true;
}

void QualityLineC::ModelMessage(unsigned short, unsigned long)
{
    double quality = 0;
    if (GetModel() && GetModel()->GetPosition().CalculateCQ(m_unDimensions, quality))
        SetValueStd(quality);
    else
        SetEmpty();
}
} // namespace ABL
