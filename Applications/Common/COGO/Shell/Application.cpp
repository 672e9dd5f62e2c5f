#include "Applications/Common/COGO/Shell/Application.h"

#include "Appframe/Measuring/BeginPanel.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/SystemState.h"
#include "Applications/Common/COGO/Inverse/CurrentPosition.h"
#include "Applications/Common/COGO/Shell/Model.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"
#include "Screenkit/Lines.h"
#include "Screenkit/MenuDialog.h"

namespace COG {
namespace {
enum : long { CTL_Begin = 1, DLG_MainMenu = 3, DLG_InverseMenu = 8, CTL_MatchedPoints = 15 };

// Other plug-ins may offer these.
constexpr unsigned long CMD_FurtherFunctions = 16012, CMD_FurtherInverses = 16017;

bool IsInstalled(unsigned long command)
{
    return ABL::CommandFactoryContainerC::GetFactory(command) != nullptr;
}

std::function<void()> Execute(unsigned long command)
{
    return [=] { ABL::CommandFactoryContainerC::ExecuteCommand(command); };
}

// Of the simple edition: the job alone, and no questions about the station
class BrenmarkBeginPanelControllerC : public ABL::BeginPanelControllerC {
    void OnControllerActivated() override
    {
        using D = ABL::BeginPanelDialogC;
        if (!GetDialog(0))
            GUI::GetLine(*AddDialog(0, std::make_unique<D>(this), true), D::ID_ConfigSet)->SetInvisible(true);
        BeginPanelControllerC::OnControllerActivated();
    }

    void OnF1Pressed() override
    {
        BeginPanelControllerC::OnF1Pressed();
        if (Activate())
            Close(EC_KEY_CONT);
    }
};
} // namespace

struct CogoApplicationC::EntryT {
    unsigned short selection;
    unsigned short text;
    std::function<void()> action;
    bool isOffered = true;
};

// Opens on the entry that was chosen last.
class CogoApplicationC::MenuC : public GUI::MenuDialogC {
public:
    MenuC(unsigned long number, const std::vector<EntryT>& entries)
        : MenuDialogC(APPLICATION), m_oEntries(entries), m_oState(this, number, 0)
    {
        for (const auto& entry : entries | std::views::filter(&EntryT::isOffered))
            AddItemTok(entry.text, APPLICATION, entry.selection);
    }

private:
    void OnInitDialog() override { m_oState.LoadLastSelected(); }
    void OnHide() override { m_oState.StoreLastSelected(); }
    void OnSelectionDone() override { std::ranges::find(m_oEntries, GetSelected(), &EntryT::selection)->action(); }

    const std::vector<EntryT> m_oEntries;
    ABL::MenuStateC m_oState;
};

void CogoApplicationC::OnInitApplication()
{
    SetCaptionTok(T::Caption);
    AddMenus();
    if (!AddBeginPanel())
        SetActiveDialog(DLG_MainMenu);
}

// The matched points stay when they are left, and keep their pairs.
void CogoApplicationC::Start(unsigned short controller)
{
    const auto create = [&] {
        auto function = ABL::ControllerFactoryContainerC::CreateController(controller);
        if (auto* const model = function->GetModelAs<CogoModelC>())
            model->SetConfigModel(m_poConfig.Get());
        return function;
    };
    if (controller != CTR::CogoMatchedPoints)
        return Open(create());
    if (!GetController(CTL_MatchedPoints))
        AddController(CTL_MatchedPoints, create());
    SetActiveController(CTL_MatchedPoints);
}

CogoApplicationC::EntryT CogoApplicationC::Function(unsigned short selection, unsigned short text,
                                                    unsigned short controller, bool isOffered)
{
    const auto start = [this, controller] { Start(controller); };
    return {selection, text, start, isOffered && ABL::ControllerFactoryContainerC::IsAvailable(controller)};
}

void CogoApplicationC::AddMenus()
{
    const bool isFull = !IsSimpleEdition();
    const bool hasTraverse = !CPI::HasProperty(CCF::PROP_BASIC_COGO);
    AddMenu(DLG_MainMenu, T::MainMenu, APPLICATION,
            {isFull ? EntryT{1, T::Inverse, [this] { SetActiveDialog(DLG_InverseMenu); }}
                    : Function(1, T::Inverse, CTR::CogoInverse),
             Function(2, T::Traverse, CTR::CogoTraverse, hasTraverse),
             Function(3, T::Intersections, CTR::CogoIntersection),
             Function(4, T::LineCalcs, CTR::CogoLineCalcs),
             Function(5, T::ArcCalcs, CTR::CogoArcCalcs),
             Function(6, T::ShiftRotateScale, CTR::CogoShiftRotateScale, isFull),
             Function(7, T::MatchedPoints, CTR::CogoMatchedPoints, isFull),
             Function(8, T::AreaDivision, CTR::CogoAreaDivision, hasTraverse),
             {9, T::FurtherFunctions, Execute(CMD_FurtherFunctions), IsInstalled(CMD_FurtherFunctions)},
             {10, T::FurtherInverses, Execute(CMD_FurtherInverses), !isFull && IsInstalled(CMD_FurtherInverses)},
             {11, T::EndCOGO, [this] { Close(EC_KEY_QUIT); }, isFull}});
    AddMenu(DLG_InverseMenu, T::InverseMenu, CMD::CogoInverse,
            {Function(1, T::InversePtToPt, CTR::CogoInverse),
             Function(2, T::InversePtToLine, CTR::CogoPointToLine),
             Function(3, T::InversePtToArc, CTR::CogoPointToArc),
             Function(4, T::InverseCurrentPos, CTR::CogoCurrentPosition, CurrentPositionC::IsOffered()),
             {5, T::FurtherInverses, Execute(CMD_FurtherInverses), IsInstalled(CMD_FurtherInverses)}});
}

void CogoApplicationC::AddMenu(long id, unsigned short title, unsigned long number, const std::vector<EntryT>& entries)
{
    auto& menu = *AddDialog(id, std::make_unique<MenuC>(number, entries));
    menu.SetTitleTok(title);
    menu.SetHelpTok(T::MenuHelp);
    menu.SetFunctionKey(SHF2, TXT::CONF, [this] { Open(std::make_unique<ConfigControllerC>(*m_poConfig)); });
}

// There is none when another application has called this one.
bool CogoApplicationC::AddBeginPanel()
{
    using P = ABL::BeginPanelControllerC;
    if (!ABL::SystemStateC::ShowBeginPanel(this))
        return false;
    auto panel = IsSimpleEdition() ? std::make_unique<BrenmarkBeginPanelControllerC>()
                                   : P::Create(this, APPLICATION, T::Begin, P::CI_Setup);
    if (!panel)
        return false;
    panel->SetTitleTok(APPLICATION, T::Begin);
    panel->AddConfigPanelController(std::make_unique<ConfigControllerC>(*m_poConfig));
    return AddController(CTL_Begin, std::move(panel), true);
}

void CogoApplicationC::OnActiveControllerClosed(long id, long code)
{
    if (id != CTL_Begin)
        HostC::OnActiveControllerClosed(id, code);
    else if (code == EC_KEY_CONT)
        SetActiveDialog(DLG_MainMenu);
    else
        Close(code);
}

void CogoApplicationC::OnActiveDialogClosed(long id, long code)
{
    if (id == DLG_MainMenu && code == EC_KEY_ESC)
        SetActiveController(CTL_Begin);
}
} // namespace COG
