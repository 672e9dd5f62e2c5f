#include "Appframe/Measuring/MeasCtrlBase.h"
#include "Appframe/Measuring/MeasurementGps.h"
#include "Appframe/Shell/ComboLineFactory.h"
#include "Appframe/Shell/Ids.h"
#include "Registry/Lines.h"
#include "Registry/Texts.h"
#include "Registry/Texts10085.h"

#include <cmath>

namespace GPM {
namespace {
using L = GUI::ComboLineCtrlC;

struct RowT {
    unsigned short id;
    L::InputControlT kind;
    unsigned short label;
    unsigned long labelApplication;
    void (*show)(L&, const SurveyModelC&);
};

void ShowAntennaHeight(L& line, const SurveyModelC& model)
{
    line.SetValueStd(model.GetStaticAntHeight().GetHeight());
}

void ShowTime(L& line, const SurveyModelC& model)
{
    const long seconds = model.GetSecondsAtPoint();
    wchar_t text[32];
    std::swprintf(text, std::size(text), L"%02ld:%02ld:%02ld", seconds / 3600, seconds / 60 % 60, seconds % 60);
    line.SetString(model.GetStaticEpochs() > 0 ? text : L"-----");
}

void ShowPositions(L& line, const SurveyModelC& model)
{
    line.SetValueStd(static_cast<double>(model.GetStaticEpochs()));
}

void ShowQuality(L& line, const SurveyModelC& model)
{
    line.SetValueStd(GetQuality(model.GetPosition()));
}

// It follows from the satellites, which the simulated antenna does not have.
void ShowDilution(L& line, const SurveyModelC&)
{
    line.SetValueStd(std::nan(""));
}

// Shows a value of a GNSS survey model, and refuses any other model
template <const RowT& Row>
class GnssLineC : public L, public ABL::MeasCtrlBaseC {
public:
    GnssLineC() : L(Row.kind)
    {
        SetType(Row.id);
        GetTextCtrl()->SetTextTok(Row.label, Row.labelApplication);
        SetCtrlState(CS_FocusUnable);
    }

    bool SetModel(GUI::ModelC* model) override
    {
        auto* const survey = dynamic_cast<SurveyModelC*>(model);
        if (!survey || !MeasCtrlBaseC::SetModel(model))
            return false;
        AttachModel(survey->GetOccupationSubject());
        AttachModel(survey->GetPositionSubject());
        Row.show(*this, *survey);
        return true;
    }

private:
    void ModelMessage(unsigned short, unsigned long) override { Row.show(*this, *GetModelAs<SurveyModelC>()); }
};

constexpr RowT ROVER_HEIGHT{LIN::RoverAntennaHeight, L::IC_Distance, TXT::AntennaHt, 0, ShowAntennaHeight};
constexpr RowT HEIGHT{LIN::GnssAntennaHeight, L::IC_Distance, TXT::AntennaHt, 0, ShowAntennaHeight};
constexpr RowT TIME{LIN::GnssTime, L::IC_String, TXT10085::TimeAtPoint, GNSS_SURVEY, ShowTime};
constexpr RowT POSITIONS{LIN::RtkPositions, L::IC_Integer, TXT::RTKPositions, 0, ShowPositions};
constexpr RowT QUALITY{LIN::GnssQuality, L::IC_Distance, TXT::ShortQuality3D, 0, ShowQuality};
constexpr RowT DILUTION{LIN::GnssDilution, L::IC_Float, TXT10085::Dilution, GNSS_SURVEY, ShowDilution};

// Without a name: the display masks are the total station's.
template <const RowT& Row>
using FactoryT = ABL::ComboLineFactoryC<GnssLineC<Row>, Row.id, ABL::NO_TOKEN>;

FactoryT<ROVER_HEIGHT> s_oRoverHeight;
FactoryT<HEIGHT> s_oHeight;
FactoryT<TIME> s_oTime;
FactoryT<POSITIONS> s_oPositions;
FactoryT<QUALITY> s_oQuality;
FactoryT<DILUTION> s_oDilution;
} // namespace
} // namespace GPM
