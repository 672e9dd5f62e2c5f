#include "Applications/WMX/RefLine/InputScreens.h"

#include "Appframe/Shell/SystemState.h"
#include "Applications/WMX/RefLine/Lines.h"
#include "Applications/WMX/RefLine/SlopeMask.h"
#include "Registry/Messages.h"
#include "Screenkit/MenuDialog.h"
#include "Screenkit/Opener.h"

namespace REF {
namespace {
using PageT = GUI::StandardDialogC;

class DefineRefTaskMenuC : public GUI::MenuDialogC {
public:
    explicit DefineRefTaskMenuC(RefLineModelC& model) : MenuDialogC(APPLICATION), m_poModel(&model)
    {
        using enum RefTaskT;
        constexpr std::pair<unsigned short, RefTaskT> ENTRIES[] = {
            {T::SurveyToLine, SurveyLine}, {T::StakeToLine, StakeLine}, {T::GridAlongLine, GridLine},
            {T::SurveyToArc, SurveyArc},   {T::StakeToArc, StakeArc},   {T::GridAlongArc, GridArc},
            {T::StakePolyline, Polyline}};
        SetTitleTok(T::TaskTitle);
        SetHelpTok(T::TaskHelp);
        for (const auto& [text, task] : ENTRIES)
            if (!IsReduced() || (task != GridLine && task != GridArc))
                AddItemTok(text, APPLICATION, static_cast<unsigned short>(task));
    }

private:
    void OnDialogActivated() override
    {
        m_oState.LoadLastSelected();
        MenuDialogC::OnDialogActivated();
    }

    void OnDialogClosed(long) override { m_oState.StoreLastSelected(); }

    void OnSelectionDone() override
    {
        m_poModel->SetRefTask(RefTaskT(GetSelected()));
        Close(EC_KEY_CONT);
    }

    const UTL::RefPtrC<RefLineModelC> m_poModel;
    ABL::MenuStateC m_oState{this, APPLICATION, KEY_TaskMenu};
};

// One page, whose lines go into the model with CONT
class InputControllerC : public GUI::ControllerC {
protected:
    enum ChildT : long { CTL_Config, CTL_Mask };

    InputControllerC(RefLineModelC& model, int title, unsigned short help, void (RefLineModelC::*store)() const,
                     std::unique_ptr<PageT> page = std::make_unique<PageT>(APPLICATION))
        : m_oModel(model), m_oPage(*AddDialog(0, std::move(page), true))
    {
        SetModel(&model);
        SetTxtApplicationId(APPLICATION);
        SetTitleTok(static_cast<unsigned short>(title));
        m_oPage.SetHelpTok(help);
        SetFunctionKey(F1, T::CONT, [this, store] {
            if (!m_oPage.TakeInput())
                return;
            (m_oModel.*store)();
            Close(EC_KEY_CONT);
        });
    }

    RefLineModelC& m_oModel;
    PageT& m_oPage;
};

class RefOffsetControllerC : public InputControllerC {
public:
    explicit RefOffsetControllerC(RefLineModelC& model)
        : InputControllerC(model, model.ByKind(T::LineOffsetsTitle, T::ArcOffsetsTitle), T::OffsetsHelp,
                           &RefLineModelC::StoreOffsets)
    {
        constexpr double MAX_HEIGHT_OFFSET = 100;
        OffsetsT& offsets = model.m_oLineOffsets;
        AddInput(m_oPage, 1, model.ByKind(T::LineOffset, T::ArcOffset),
                 model.IsLineTask() ? &offsets.offset : &model.m_dArcOffset, MAX_LENGTH);
        if (model.OffersShiftAndRotation())
            AddInput(m_oPage, 2, T::LineShift, &offsets.shift, MAX_LENGTH);
        else
            m_oPage.InsertEmptyLine();
        AddInput(m_oPage, 3, model.UsesTerrain() ? T::TerrainHtOffset : T::ReferenceHtOffset, &offsets.height,
                 MAX_HEIGHT_OFFSET);
        m_oPage.InsertEmptyLine();
        if (model.OffersShiftAndRotation())
            AddLine(m_oPage, {.id = 4,
                              .kind = L::IC_Angle,
                              .label = T::LineRotation,
                              .value = &offsets.rotation,
                              .min = 0,
                              .max = 2 * std::numbers::pi});
        ShowConfigKey(*this, CTL_Config, model.GetConfigModel());
    }
};

class DefSlopeControllerC : public InputControllerC {
public:
    explicit DefSlopeControllerC(RefLineModelC& model)
        : InputControllerC(model, T::SlopeTitle, T::DefineSlopeHelp, &RefLineModelC::StoreSlope)
    {
        using enum SlopeTypeT;
        SlopeT& slope = model.m_oSlope;
        m_oObserver.Attach(
            AddChoice(m_oPage, ID_Use, T::UseSlope, &slope.isUsed, {{T::No, false}, {T::Yes, true}})->GetSubject());
        m_oPage.InsertEmptyLine();
        AddChoice(m_oPage, ID_Type, T::SlopeType, &slope.type,
                  {Choice(T::LeftDown, LeftDown), Choice(T::RightDown, RightDown), Choice(T::LeftUp, LeftUp),
                   Choice(T::RightUp, RightUp)});
        AddLine(m_oPage,
                {.id = ID_Grade, .kind = L::IC_Grade, .label = T::SlopeGrade, .value = &slope.grade, .min = 0});
        m_oPage.InsertEmptyLine();
        AddInput(m_oPage, ID_HingeOffset, T::HingeHzOffset, &slope.hingeOffset, MAX_LENGTH);
        AddInput(m_oPage, ID_HingeHeight, T::HingeVOffset, &slope.hingeHeight, MAX_HEIGHT);
        SetFunctionKey(F3, T::MASK,
                       [this] { GUI::Open(*this, CTL_Mask, std::make_unique<ConfigSlopeMaskControllerC>()); });
        m_oPage.RefreshControls();
        EnableLines();
    }

private:
    enum : long { ID_Use = 1, ID_Type, ID_Grade, ID_HingeOffset, ID_HingeHeight };

    void EnableLines()
    {
        const bool isUsed = GetLine(m_oPage, ID_Use)->GetSelectedId() != 0;
        for (const long id : {ID_Type, ID_Grade, ID_HingeOffset, ID_HingeHeight})
            Enable(GetLine(m_oPage, id), isUsed);
        EnableFunctionKey(F3, isUsed);
    }

    OBS::ObserverC m_oObserver{&DefSlopeControllerC::EnableLines, this};
};

enum GridLineT : long { ID_Begin = 1, ID_Chainage, ID_StepAlong, ID_StepAcross, ID_NextLine, ID_PointId };

// One of the steps may be 0: for a single row, along the reference or, with LINE, across it.
class GridPageC : public PageT {
public:
    GridPageC() : StandardDialogC(APPLICATION) {}

private:
    GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& failed) override
    {
        const auto isZero = [this](long id) { return GetLine(*this, id)->GetValueStd() == 0; };
        const auto result = StandardDialogC::ValidateInput(failed);
        if (result != L::VR_Valid || !isZero(ID_StepAlong) || !isZero(ID_StepAcross))
            return result;
        ABL::ShowMessage(MSG::DistanceZero);
        failed = GetLine(*this, ID_StepAlong);
        return L::VR_Invalid;
    }
};

class DefGridControllerC : public InputControllerC {
public:
    explicit DefGridControllerC(RefLineModelC& model)
        : InputControllerC(model, T::GridTitle, T::GridHelp, &RefLineModelC::StoreGrid, std::make_unique<GridPageC>())
    {
        GridT& grid = model.m_oGrid;
        m_oBegin.AddAlong(ID_Begin, T::GridBegin, grid.begin);
        m_oBegin.AddChainage(ID_Chainage);
        m_oPage.InsertEmptyLineHalf();
        AddInput(m_oPage, ID_StepAlong, T::StepAlong, &grid.stepAlong, MAX_LENGTH);
        m_oPage.InsertEmptyLineHalf();
        AddInput(m_oPage, ID_StepAcross, T::StepAcross, &grid.stepAcross, MAX_LENGTH);
        AddChoice(
            m_oPage, ID_NextLine, T::NextLine, &grid.nextLine,
            {Choice(T::StartAtBegin, GridNextLineT::AtBegin), Choice(T::AtLastPoint, GridNextLineT::AtLastPoint)});
        m_oPage.InsertEmptyLineHalf();
        AddChoice(m_oPage, ID_PointId, T::GridPointId, &grid.pointId,
                  {Choice(T::GridPosition, GridPtIdT::Position), Choice(T::RunningIds, GridPtIdT::Running)});
        SetFunctionKey(F4, T::REF, [this] { Close(EC_ToReference); });
        ShowConfigKey(*this, CTL_Config, model.GetConfigModel());
    }

private:
    void OnControllerActivated() override
    {
        InputControllerC::OnControllerActivated();
        m_oBegin.Refresh();
    }

    void OnActiveControllerClosed(long, long) override { m_oBegin.Refresh(); }

    AlongLinesC m_oBegin{m_oPage, m_oModel};
};
} // namespace

std::unique_ptr<GUI::ControllerC> MakeTaskMenu(RefLineModelC& model)
{
    auto screen = std::make_unique<GUI::ControllerC>();
    screen->AddDialog(0, std::make_unique<DefineRefTaskMenuC>(model), true);
    return screen;
}

std::unique_ptr<GUI::ControllerC> MakeOffsetsScreen(RefLineModelC& model)
{
    return std::make_unique<RefOffsetControllerC>(model);
}

std::unique_ptr<GUI::ControllerC> MakeSlopeScreen(RefLineModelC& model)
{
    return std::make_unique<DefSlopeControllerC>(model);
}

std::unique_ptr<GUI::ControllerC> MakeGridScreen(RefLineModelC& model)
{
    return std::make_unique<DefGridControllerC>(model);
}

AlongLinesC::AlongLinesC(GUI::StandardDialogC& page, const RefLineModelC& model) : m_oPage(page), m_oModel(model) {}

void AlongLinesC::AddAlong(long id, int label, double& along)
{
    m_poAlong = AddInput(m_oPage, id, label, &along, MAX_LENGTH);
    m_poAlong->Load();
    m_oObserver.Attach(m_poAlong->GetSubject());
}

void AlongLinesC::AddChainage(long id)
{
    m_poChainage = AddInput(m_oPage, id, T::Chainage, {}, MAX_CHAINAGE);
    m_oObserver.Attach(m_poChainage->GetSubject());
}

void AlongLinesC::Refresh()
{
    const ConfigModelC& config = m_oModel.GetConfigModel();
    AsChainage(m_poChainage, config.m_eChainageFormat)->SetInvisible(!config.UsesChainage());
    ShowValue(*m_poChainage, m_oModel.GetChainage(GetAlong()));
}

void AlongLinesC::OnChanged(unsigned short event, unsigned long id)
{
    L& line = *GetLine(m_oPage, static_cast<long>(id));
    if (!IsEntered(event, line))
        return;
    if (&line == m_poChainage)
        m_poAlong->SetValueStd(line.GetValueStd() - m_oModel.GetDefinition().chainage);
    Refresh();
    onEntered();
}
} // namespace REF
