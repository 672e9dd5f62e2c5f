#include "Applications/WMX/RefLine/Polyline/Parameters.h"

#include "Applications/WMX/RefLine/Polyline/DesignLines.h"
#include "Applications/WMX/RefLine/Polyline/StakedPoints.h"
#include "Registry/Texts.h"
#include "Screenkit/Opener.h"
#include "Screenkit/Step.h"
#include "Screenkit/TableDialog.h"

namespace REF {
namespace {
constexpr unsigned char PG_Coordinates = 1;

class RefParametersDialogC : public GUI::StandardDialogC {
public:
    RefParametersDialogC(StakePolyLineModelC& model, std::function<void()> onEntered)
        : StandardDialogC(APPLICATION), m_oModel(model), m_oLines(*this, model, [=](const auto& take, bool) {
              take();
              onEntered();
          })
    {
        SetHelpTok(T::ParametersHelp);
        AddLine(*this, {.id = ID_Name, .label = T::PolylineName, .state = L::CS_FocusUnable})
            ->SetString(model.GetReferenceGeometry().GetName());
        AddOutput(*this, ID_Start, T::PolylineStart, [&] { return model.GetReferenceGeometry().GetStartChainage(); });
        AddOutput(*this, ID_Length, T::PolylineLength, [&] { return model.GetReferenceGeometry().GetLength(); });
        AddOutput(*this, ID_End, T::PolylineEnd, [&] { return model.GetReferenceGeometry().GetEndChainage(); });
        InsertEmptyLineHalf();
        m_oLines.AddChainage(ID_Chainage, T::DesignChainage);
        m_oLines.AddOffset(ID_Offset, T::DesignOffset);
        L* const vertical = AddInput(*this, ID_VerticalOffset, T::VerticalOffset, {}, MAX_HEIGHT);
        vertical->SetValueStd(model.GetVerticalOffset());
        Enable(vertical, model.GetHeightSource() != TYPE_HeightSourceT::User);
        m_oLines.Watch(vertical, [&model](double offset) { model.SetVerticalOffset(offset); });
        L* const increment = AddLine(
            *this, {.id = ID_Increment, .kind = L::IC_Distance, .label = T::Increment, .min = 0.01, .max = 1000});
        increment->SetValueStd(model.GetPoints().GetSettings().increment);
        m_oLines.Watch(increment, [&model](double step) { model.SetIncrement(step); });
    }

    void RefreshControls() override
    {
        for (const long id : {ID_Start, ID_End})
            AsChainage(GetLine(*this, id), m_oModel.GetConfigModel().m_eChainageFormat);
        StandardDialogC::RefreshControls();
    }

private:
    enum : long { ID_Name = 1, ID_Start, ID_Length, ID_End, ID_Chainage, ID_Offset, ID_VerticalOffset, ID_Increment };

    const StakePolyLineModelC& m_oModel;
    DesignLinesC m_oLines;
};

std::unique_ptr<GUI::StandardDialogC> MakeCoordinatesPage(const StakePolyLineModelC& model)
{
    auto page = std::make_unique<GUI::StandardDialogC>(APPLICATION);
    page->SetHelpTok(T::CoordinatesHelp);
    L* const east = AddOutput(*page, 1, T::DesignEasting, [&] { return Known(model.GetPoint().position.GetX()); });
    page->SetEastNorthLines(
        east, AddOutput(*page, 2, T::DesignNorthing, [&] { return Known(model.GetPoint().position.GetY()); }));
    if (model.GetHeightSource() != TYPE_HeightSourceT::User)
        AddOutput(*page, 3, T::DesignHeight, [&] { return model.GetDesignHeight(); });
    return page;
}

std::unique_ptr<GUI::ControllerC> MakeStakedPointsScreen(StakePolyLineModelC& model)
{
    auto screen = std::make_unique<GUI::ControllerC>();
    screen->SetTitleTok(APPLICATION, T::StakedPoints);
    screen->SetFunctionKey(screen->F1, TXT::CONT, [&screen = *screen] { screen.Close(screen.EC_KEY_CONT); });
    auto& page = *screen->AddDialog(0, std::make_unique<GUI::TableDialogC>(APPLICATION), true);
    page.SetHelpTok(T::StakedPointsHelp);
    page.AddTable(std::make_unique<StakePolyLineStakedPointsListCtrlC>(model));
    return screen;
}
} // namespace

RefPolyLineStakeParamCtrlerC::RefPolyLineStakeParamCtrlerC(StakePolyLineModelC& model) : m_oModel(model)
{
    SetModel(&model);
    SetTxtApplicationId(APPLICATION);
    m_poParameters = AddPage(std::make_unique<RefParametersDialogC>(model, [this] { OnDesignPointChanged(); }),
                             APPLICATION, T::ParametersTab);
    m_poCoordinates = AddPage(MakeCoordinatesPage(model), APPLICATION, T::CoordinatesTab);
    m_poMap = AddPage(std::make_unique<StakePolyLineMapCtrlC>(model), 0, TXT::Map);
    SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
    ShowConfigKey(*this, CTL_Config, model.GetConfigModel());
    SetFunctionKey(F3, {T::LIST, APPLICATION},
                   [this] { GUI::Open(*this, CTL_StakedPoints, MakeStakedPointsScreen(m_oModel)); });
    AddStepKey(F4, F2, T::PREV, [&] { model.Step(false); });
    AddStepKey(F5, F3, T::NEXT, [&] { model.Step(true); });
    AddStepKey(SHF4, SHF4, T::BEGIN, [&] { model.GetPoints().GetBeginPoint(true); });
    AddStepKey(SHF5, SHF5, T::END, [&] { model.GetPoints().GetEndPoint(true); });
}

void RefPolyLineStakeParamCtrlerC::AddStepKey(short key, short mapKey, int label, std::function<void()> step)
{
    FKDef definition(label, APPLICATION);
    definition.action = GUI::StepT{[this, step] {
        step();
        OnDesignPointChanged();
    }};
    SetFunctionKey(key, definition);
    m_poMap->SetMapFunctionKey(mapKey, definition);
}

void RefPolyLineStakeParamCtrlerC::OnControllerActivated()
{
    m_oModel.ReturnToBegin();
    OnDesignPointChanged();
    TabbedControllerC::OnControllerActivated();
}

void RefPolyLineStakeParamCtrlerC::OnControllerClosed(long code)
{
    m_oModel.StoreStakePolyLineConfig();
    TabbedControllerC::OnControllerClosed(code);
}

void RefPolyLineStakeParamCtrlerC::OnActiveControllerClosed(long id, long)
{
    if (id != CTL_Config)
        return;
    m_oModel.UpdateSettings();
    OnDesignPointChanged();
}

void RefPolyLineStakeParamCtrlerC::Resume()
{
    OnDesignPointChanged();
    TabbedControllerC::Resume();
}

void RefPolyLineStakeParamCtrlerC::OnTabChange(unsigned char page, unsigned char oldPage)
{
    OnDesignPointChanged();
    TabbedControllerC::OnTabChange(page, oldPage);
}

void RefPolyLineStakeParamCtrlerC::OnDesignPointChanged()
{
    const GTK::GtkDesignPointC& point = m_oModel.GetPoint();
    SetTitleStr(GetTitleWithKinds(T::ParametersTitle, point.type, point.verticalType));
    m_poParameters->RefreshControls();
    m_poCoordinates->RefreshControls();
    if (GetTabbedDialog()->GetActivePage() == PG_Coordinates && m_oModel.UsesTerrain() && !m_oModel.GetDesignHeight())
        ShowNote(Text(T::NoTerrainHere));
    GTK::GtkBasePointCalculatorC feet(m_oModel.GetReferenceGeometry());
    feet.SetDesignPoint(point);
    m_poMap->ShowPoint(
        {.position = point.position,
         .foot = point.IsComputed() ? feet.ProjectPointToCurve(point.position, FOOT_TOLERANCE) : std::nullopt,
         .chainage = point.chainage,
         .offset = m_oModel.GetPoints().GetOffset()});
}
} // namespace REF
