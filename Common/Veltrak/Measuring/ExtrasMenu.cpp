#include "Common/Veltrak/Measuring/ExtrasMenu.h"

#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/SystemState.h"
#include "Common/Veltrak/Projects/ProjectManager.h"
#include "Common/Veltrak/Setout/Extras.h"
#include "Common/Veltrak/Setout/SetoutMethod.h"
#include "Common/Veltrak/Settings/ConfigModels.h"
#include "Common/Veltrak/Shell/ActiveModels.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/PanelInfo.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Common/Veltrak/Wizard/ObjectWizardModel.h"
#include "Registry/Commands.h"
#include "Screenkit/Application.h"
#include "Screenkit/MenuDialog.h"

namespace VK {
using namespace VAL;

namespace {
class FunctionC : public UTL::CommandI {
public:
    explicit FunctionC(void (*run)()) : m_pfnRun(run) {}

    long Execute() override
    {
        m_pfnRun();
        return 0;
    }

private:
    void (*const m_pfnRun)();
};

class ExtrasMenuDlgC : public GUI::MenuDialogC {
public:
    ExtrasMenuDlgC()
    {
        SetPanel(*this, PANEL_ChangeElement);
        if (Configs().GetActiveConfig()->GetApplId() == APPL_Road || GetDialogTitleStr(PANEL_ChangeElement).empty())
            SetTitleTok(T::ExtrasTitle);
        SetHelpTok(T::ExtrasHelp);
        for (const MenuItemT& item : Configs().GetActiveSetoutMethod()->GetExtraMenuConfig()) {
            const auto command = static_cast<unsigned short>(item.id);
            const auto* const factory = ABL::CommandFactoryContainerC::GetFactory(command);
            if (factory && factory->IsAvailable())
                AddItemTok(factory->GetMenuTok(), factory->GetApplId(), command);
            else if (!IsExtra(command))
                AddItemTok(T::NoExtraFunctions, APPL_Road, command);
            if (!factory || !factory->SilentQueryCanExecute())
                DisableMenuItem(command);
        }
        m_oState.LoadLastSelected();
    }

    void OnSelectionDone() override
    {
        m_oState.StoreLastSelected();
        Close(GetSelected());
    }

private:
    ABL::MenuStateC m_oState{this, APPL_Road, static_cast<unsigned long>(Configs().GetActiveSetoutType() + 2)};
};
} // namespace

ExtrasMenuControllerC::ExtrasMenuControllerC()
{
    AddDialog(0, std::make_unique<ExtrasMenuDlgC>(), true);
}

ExtraCommandC::ExtraCommandC(const DefinitionT& definition)
    : CommandFactoryI(definition.command, GUI::TextT::NoToken, definition.menuTok, definition.applId, ABL::CT_Function),
      m_oDefinition(definition)
{
    ABL::CommandFactoryContainerC::RegisterFactory(definition.command, this);
}

ExtraCommandC::~ExtraCommandC()
{
    ABL::CommandFactoryContainerC::UnRegisterFactory(m_oDefinition.command, this);
}

std::unique_ptr<UTL::CommandI> ExtraCommandC::CreateCommandObject()
{
    return IsAvailable() ? std::make_unique<FunctionC>(m_oDefinition.run) : nullptr;
}

bool ExtraCommandC::IsAvailable() const
{
    return GUI::AppMgntC::IsAppRunning(CMD::Engineering) && Configs().GetActiveSetoutMethod() &&
           (!m_oDefinition.isAvailable || m_oDefinition.isAvailable());
}

bool ExtraCommandC::CanExecute() const
{
    return IsAvailable() && (!m_oDefinition.canExecute || m_oDefinition.canExecute());
}

// --- The road's extras

namespace {
template <ObjectKindT... Kinds>
bool IsKind()
{
    return ((GetObjectKind(Configs().GetActiveSetoutType()) == Kinds) || ...);
}

template <SlopeMethodT... Methods>
bool IsSlopeMethod()
{
    return ((Configs().GetActiveRoadConfigModel()->m_eSlopeMethod == Methods) || ...);
}

template <long Id>
bool HasChainage()
{
    return GetValues().GetChainage(Id).IsValid();
}

bool IsStaking()
{
    return !Configs().IsCheckSetoutActive();
}

bool IsSlopeFree()
{
    return IsSlopeMethod<SlopeMethodT::BatterRail>() || !GetValues().GetBool(PegPlaced);
}

template <unsigned long Command, unsigned short Screen = GetToolId(Command)>
void Open()
{
    ABL::RunController([] { return ABL::ControllerFactoryContainerC::CreateController(Screen); }, Command);
}

void ChangeStringline()
{
    const auto layer = GetTask().GetSelectedLayer();
    if (GetValues().GetSection()->GetNodeCount(true, false) == 0)
        return void(ABL::ShowMessage(M::NoLineHere));
    if (layer->GetStringlineCount() > layer->GetStringlineCount(RCL::SLP_3D_GEOMETRY))
        ABL::ShowMessage(M::LinesWithoutHeights);
    Open<CMD::ChangeStringline>();
}

bool CanShiftReference()
{
    const CrossSectionC& section = *GetValues().GetSection();
    return section.GetEdgeCount() >= 2 && section.FindNode(GetTask().GetSelectedLineId(LineT::Left)) &&
           section.FindNode(GetTask().GetSelectedLineId(LineT::Right));
}

using enum ObjectKindT;
using enum SlopeMethodT;
using D = ExtraCommandC::DefinitionT;

ExtraCommandC s_aoExtras[] = {
    D{CMD::DtmHeights, T::DtmHeightsExtra, APPL_Road, Open<CMD::DtmHeights>,
      [] { return !IsKind<Slope, ObjectKindT::ManualSlope>(); },
      [] { return ProjectManagerC::Instance()->GetProjectInfo().GetDTMJobDatabase() != nullptr; }},
    D{CMD::EnterManualSlope, T::ManualSlopeExtra, APPL_Road, Open<CMD::EnterManualSlope, CTL_ManualSlope>, nullptr,
      IsSlopeFree},
    D{CMD::UseCurrentSlope, T::CurrentSlopeExtra, APPL_Road, Open<CMD::UseCurrentSlope>, nullptr,
      [] { return GetValues().GetDouble(CurrentSlope).IsValid() && IsSlopeFree(); }},
    D{CMD::ResetSlopeToDesign, T::ResetSlopeToDesign, APPL_Road, ResetSlopeToDesign, IsKind<Slope>,
      [] { return GetValues().GetBool(ManualSlopeUsed) && IsSlopeFree(); }},
    D{CMD::PlaceSurfacePeg, T::PlaceSurfacePeg, APPL_Road, Open<CMD::PlaceSurfacePeg>, IsStaking,
      [] {
          return IsSlopeMethod<SurfacePeg>() && !GetValues().GetBool(SurfacePegPlaced) &&
                 GetValues().GetDouble(HingeHeightDiff).IsValid();
      }},
    D{CMD::EditRailSettings, T::EditRailSettings, APPL_Road, Open<CMD::EditRailSettings, CTL_SetoutSlope>,
      IsSlopeMethod<BatterRail, Traveller>},
    D{CMD::EditReferencePeg, T::EditReferencePeg, APPL_Road, Open<CMD::EditReferencePeg, CTL_SetoutSlope>,
      IsSlopeMethod<ReferencePeg>},
    D{CMD::PlaceReferencePeg, T::PlaceReferencePeg, APPL_Road, PlaceReferencePeg,
      IsSlopeMethod<ReferencePeg, Traveller>,
      [] { return !GetValues().GetBool(PegPlaced) && GetValues().GetDouble(SlopeTargetOffset).IsValid(); }},
    D{CMD::StakeJobPoint, T::StakeJobPoint, APPL_Road, Open<CMD::StakeJobPoint>},
    D{CMD::ChangeStringline, T::ChangeStringline, APPL_Road, ChangeStringline, IsKind<Stringline>,
      [] {
          return Configs().GetActiveConfig()->GetMode() == ModeT::Tasks && HasChainage<CurrentChainage>() &&
                 !GetValues().GetSection()->IsEmpty();
      }},
    D{CMD::EqualiseChainage, T::EqualiseChainage, APPL_Road, EqualiseChainage, IsStaking,
      [] { return HasChainage<CurrentChainage>() && IsSlopeFree(); }},
    D{CMD::DecrementChainage, T::PreviousChainage, APPL_Road, DecrementChainage, IsStaking,
      HasChainage<DefinedChainage>},
    D{CMD::ReinitialiseSearch, T::RestartSearch, APPL_Road, ReinitialiseSearch},
    D{CMD::ShiftReference, T::ReferenceShiftExtra, APPL_Road, Open<CMD::ShiftReference>,
      IsKind<Slope, ObjectKindT::XSlope>, CanShiftReference},
    D{CMD::LayerInformation, T::LayerInfoExtra, APPL_Road, Open<CMD::LayerInformation>,
      [] { return !IsKind<IndivStringline, None>(); },
      [] { return HasChainage<CurrentChainage>() && GetValues().GetSection()->GetEdgeCount() > 0; }},
    D{CMD::BoxSetout, T::BoxExtra, APPL_Road, Open<CMD::BoxSetout>,
      [] { return IsStaking() && IsKind<Stringline, IndivStringline>(); }},
    D{CMD::CurrentAngleToAlign, T::CurrentAngleToAlignment, APPL_Road, CurrentAngleToAlign,
      IsKind<Stringline, IndivStringline, ObjectKindT::ManualSlope>, [] {
          return IsStaking() && HasChainage<DefinedChainage>() &&
                 Configs().GetActiveRoadConfigModel()->m_eOffsetDirection == OffsetDirectionT::AtAngle;
      }}};
} // namespace
} // namespace VK
