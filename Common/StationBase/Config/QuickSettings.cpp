// The functions that change one setting in one step, and the menu of the USER key that offers the usual ones.
#include "Baselink/Resources.h"
#include "Common/StationBase/Config/AngleWindows.h"
#include "Common/StationBase/Config/ConfigScreen.h"
#include "Common/StationBase/Config/Lights.h"
#include "Common/StationBase/Config/RemoteControlMode.h"
#include "Common/StationBase/MeasCtrl/Lock.h"
#include "Common/StationBase/MeasCtrl/PrismSearch.h"
#include "Common/StationBase/MeasCtrl/SensorState.h"
#include "Common/StationBase/Status/SensorSupervisor.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/NimboSystemController.h"
#include "Screenkit/MenuDialog.h"
#include "Toolbox/Log.h"

#include <list>

namespace WBL {
namespace {
using CCF::HasProperty;
using MeasT = SDI::WMXMeasDataC;
using ConfigT = WPI::MeasConfigC;
using SearchT = WPI::PrismSearchConfigC;

// --- How things are

template <class SettingsT = ConfigT>
SettingsT Now()
{
    SettingsT settings;
    UTL_VERIFY(settings.Get());
    return settings;
}

template <NSC::DeviceT Device>
bool Has()
{
    return IsFitted(Device);
}

bool HasLock()
{
    return IsFitted(NSC::DEV_TARGET_RECOGNITION) && SensorSupervisorC::IsLockModeAvailable();
}

bool IsTracking()
{
    return GetAutomationState() == AS_LockedIn || GetAutomationState() == AS_Prediction;
}

bool IsSingleDistance(const ConfigT& config)
{
    const auto mode = config.GetEDMMode();
    return mode == MeasT::EM_Standard || mode == MeasT::EM_Fast || mode == MeasT::EM_Precise;
}

template <MeasT::LowVisModeT On, MeasT::LowVisModeT Always>
bool IsVisibility()
{
    const auto mode = Now().GetLowVisMode();
    return mode == On || mode == Always;
}

bool IsTlkOn()
{
    TLK_ModeT mode;
    return GetTLKMode(mode) && mode.m_bOn;
}

// --- Changes; each answers whether it has been made

template <class SettingsT = ConfigT, class ChangeT>
bool Change(const ChangeT& change)
{
    SettingsT settings;
    const bool isRead = settings.Get();
    change(settings);
    return ABL::TellIfNotStored(isRead && settings.Activate());
}

bool Refuse(MSG::MessageT reason)
{
    ABL::ShowMessage(reason);
    return false;
}

bool SetRecognition(MeasT::QTKModeEnumT mode)
{
    if (!Now().SetQTKMode(mode))
        return Refuse(mode == MeasT::AM_Lock ? MSG::LockUnavailable : MSG::NotPossibleNow);
    return Change([mode](ConfigT& config) { config.SetQTKMode(mode); });
}

template <MeasT::QTKModeEnumT Mode>
bool ToggleRecognition()
{
    return SetRecognition(Now().GetQTKMode() == Mode ? MeasT::AM_Off : Mode);
}

template <MeasT::LowVisModeT On, MeasT::LowVisModeT Always>
bool ToggleVisibility()
{
    if (GetAutomationState() > AS_Ready)
        return Refuse(MSG::NotPossibleNow);
    return Change([](ConfigT& config) { config.SetLowVisMode(IsVisibility<On, Always>() ? MeasT::LV_Normal : On); });
}

bool ToggleIrRl()
{
    const auto state = GetAutomationState();
    if (state == AS_Prediction || state == AS_QtkSearch || state == AS_ZsSearch)
        return Refuse(MSG::NotPossibleNow);
    return Change(
        [](ConfigT& config) { config.SetEDMKind(config.GetEDMKind() == MeasT::EK_IR ? MeasT::EK_RL : MeasT::EK_IR); });
}

// Long range cannot track.
bool ToggleStdTrk()
{
    return Change([](ConfigT& config) {
        const bool toTracking = IsSingleDistance(config);
        if (toTracking && config.GetEDMKind() == MeasT::EK_LR)
            config.SetEDMKind(MeasT::EK_IR);
        config.SetEDMMode(toTracking ? MeasT::EM_Tracking : MeasT::EM_Standard);
    });
}

bool IsSinglePrismDistance()
{
    const auto config = Now();
    return IsSingleDistance(config) && config.GetEDMKind() == MeasT::EK_IR;
}

bool ToggleFstTrk()
{
    return Change([](ConfigT& config) {
        config.SetEDMKind(MeasT::EK_IR);
        config.SetEDMMode(IsSinglePrismDistance() ? MeasT::EM_Tracking : MeasT::EM_Fast);
    });
}

// From the pole the instrument is worked in lock.
bool ToggleTlk()
{
    if (IsTlkOn()) {
        DisableTLKMode();
        return true;
    }
    EnableTLKMode();
    return !IsTlkOn() || Change([](ConfigT& config) { config.SetQTKMode(MeasT::AM_Lock); });
}

// One that was never defined is so first.
bool ToggleZsWindow()
{
    const auto search = Now<SearchT>();
    if (!search.GetWorkingAreaMode() && !CornersOf(GetZsWindow(search))) {
        ABL::CommandFactoryContainerC::ExecuteCommand(CMD::SearchWindows);
        return true;
    }
    return Change<SearchT>([](SearchT& search) { search.SetWorkingAreaMode(!search.GetWorkingAreaMode()); });
}

bool ToggleVAngle()
{
    return Change([](ConfigT& config) { config.SetVerticalAngleMode(config.GetVerticalAngleMode() == 0); });
}

// Off lasts until the instrument is switched off; only its screen switches it off for good.
bool ToggleCompensator()
{
    return Change([](ConfigT& config) {
        config.SetCompensatorMode(!config.GetCompensatorMode());
        config.SetRestoreCompensatorMode(config.GetCompensatorMode());
    });
}

template <TMC::LightT Light>
bool ToggleLight()
{
    return CheckSensorConnection(true) && ABL::TellIfNotStored(SwitchLight(Light, !IsLightOn(Light)));
}

// --- What the instrument does, each in an application of its own

bool Run(std::unique_ptr<GUI::ControllerC> controller, unsigned long command)
{
    if (!controller || !CheckSensorConnection(true))
        return false;
    auto application = std::make_unique<GUI::SingleControllerAppC>();
    application->SetController(std::move(controller));
    application->SetCaptionTok(TXT::QUICKSET);
    application->SetType(command);
    return GUI::AppMgntC::SetActiveApp(std::move(application)) != nullptr;
}

bool Search(PrismSearchC::SearchKindT kind, unsigned long command)
{
    return Run(std::make_unique<PrismSearchControllerC>(kind, false), command);
}

bool LockGoInt()
{
    if (!CheckSensorConnection(true))
        return false;
    if (IsTracking()) {
        EndLock();
        return true;
    }
    return (Now().GetQTKMode() == MeasT::AM_Lock || SetRecognition(MeasT::AM_Lock)) &&
           Search(PrismSearchC::SK_Qtk, CMD::LockGoInt);
}

bool ChangeFace()
{
    return Run(ABL::ControllerFactoryContainerC::CreateController(CTR::ChangeFace), CMD::ChangeFace);
}

template <PrismSearchC::SearchKindT Kind, unsigned long Command>
bool Zenscan()
{
    return Now<SearchT>().GetWorkingAreaMode() ? Search(PrismSearchC::SK_ZsWindow, CMD::SearchClockwise)
                                               : Search(Kind, Command);
}

// --- The table

// A text names what the function will do: the first one while `isOn` holds.
struct TextsT {
    unsigned short whileOn, whileOff = whileOn;
};

struct FunctionT {
    unsigned long command;
    unsigned short listText;
    ConditionT isAvailable = nullptr;
    ConditionT isOn = nullptr;
    TextsT texts;
    bool (*change)();

    // Its entry in the quick menu; without texts it has none
    unsigned short quickLabel = ABL::NO_TOKEN;
    TextsT quickTexts{ABL::NO_TOKEN};

    bool IsAvailable() const { return !isAvailable || isAvailable(); }
    unsigned short TextNow(const TextsT& of) const { return isOn && isOn() ? of.whileOn : of.whileOff; }
};

// Those of the quick menu come first, in its order.
// clang-format off
const FunctionT FUNCTIONS[] = {
    {CMD::ToggleQtk, TXT::FUNCQTKOnOff, Has<NSC::DEV_TARGET_RECOGNITION>,
     [] { return Now().GetQTKMode() == MeasT::AM_On; }, {TXT::ChangeQTKToOff, TXT::ChangeQTKToOn},
     ToggleRecognition<MeasT::AM_On>, TXT::QtkLabel, {TXT::QtkTurnOff, TXT::QtkTurnOn}},
    {CMD::ToggleLock, TXT::FUNCLOCKOnOff, HasLock,
     [] { return Now().GetQTKMode() == MeasT::AM_Lock; }, {TXT::ChangeLockToOff, TXT::ChangeLockToOn},
     ToggleRecognition<MeasT::AM_Lock>, TXT::LOCK, {TXT::LockTurnOff, TXT::LockTurnOn}},
    {CMD::ToggleIrRl, TXT::FUNCEDMIRRL, Has<NSC::DEV_REFLECTORLESS>,
     [] { return Now().GetEDMKind() == MeasT::EK_IR; }, {TXT::FunctionToReflectorless, TXT::FunctionToPrism},
     ToggleIrRl, TXT::EDMType, {TXT::QuickToReflectorless, TXT::QuickToPrism}},
    {CMD::ToggleStdTrk, TXT::FUNCEDMSTDTRK, nullptr,
     [] { return IsSingleDistance(Now()); }, {TXT::FunctionToTracking, TXT::FunctionToStandard},
     ToggleStdTrk, TXT::EDMMode, {TXT::QuickToTracking, TXT::QuickToStandard}},
    {CMD::ToggleTlk, TXT::FUNCTLKOnOff, [] { return HasProperty(CCF::PROP_TLK); },
     IsTlkOn, {TXT::ChangeTLKToOff, TXT::ChangeTLKToOn},
     ToggleTlk, TXT::InterfaceTlk, {TXT::TlkTurnOff, TXT::TlkTurnOn}},
    {CMD::ToggleZsWindow, TXT::FUNCZSWindowsOnOff, Has<NSC::DEV_FAST_SEARCH>,
     [] { return Now<SearchT>().GetWorkingAreaMode(); }, {TXT::ChangeZSWindowToOff, TXT::ChangeZSWindowToOn},
     ToggleZsWindow, TXT::ZsWindowLabel, {TXT::ZsWindowTurnOff, TXT::ZsWindowTurnOn}},
    {CMD::ToggleVAngle, TXT::FUNCVAngle, nullptr,
     [] { return Now().GetVerticalAngleMode() != 0; }, {TXT::ChangeVAngleToFree, TXT::ChangeVAngleToHold},
     ToggleVAngle, TXT::VAngle, {TXT::Running, TXT::Hold}},
    {CMD::ChangeFace, TXT::FUNCChangeFace, nullptr,
     nullptr, {TXT::FunctionChangeFace},
     ChangeFace, ABL::NO_TOKEN, {TXT::QuickChangeFace}},
    {CMD::ToggleRainAndFog, TXT::FUNCQTKLowVisModeOnOff, Has<NSC::DEV_TARGET_RECOGNITION>,
     IsVisibility<MeasT::LV_On, MeasT::LV_AlwaysOn>, {TXT::ChangeQTKLowVisToOff, TXT::ChangeQTKLowVisToOn},
     ToggleVisibility<MeasT::LV_On, MeasT::LV_AlwaysOn>},
    {CMD::ToggleQuarnMode, TXT::FUNCQTKSRangeModeOnOff, Has<NSC::DEV_TARGET_RECOGNITION>,
     IsVisibility<MeasT::LV_ShortRange, MeasT::LV_ShortRangeAlways>,
     {TXT::ChangeQTKSRangeModeToOff, TXT::ChangeQTKSRangeModeToOn},
     ToggleVisibility<MeasT::LV_ShortRange, MeasT::LV_ShortRangeAlways>},
    {CMD::LockGoInt, TXT::FUNCLOCKGoInt, HasLock,
     IsTracking, {TXT::LockInt, TXT::LockGo},
     LockGoInt},
    {CMD::ToggleFstTrk, TXT::FUNCEDMFSTTRK, nullptr,
     IsSinglePrismDistance, {TXT::FunctionToTracking, TXT::ChangeToFST},
     ToggleFstTrk},
    {CMD::ToggleCompensator, TXT::FUNCCompensatorOnOff, nullptr,
     [] { return Now().GetCompensatorMode(); }, {TXT::ChangeCompensatorToOff, TXT::ChangeCompensatorToOn},
     ToggleCompensator},
    {CMD::ToggleQgl, TXT::FUNCQGLOnOff, Has<NSC::DEV_GUIDE_LIGHT>,
     [] { return IsLightOn(TMC::LIGHT_GUIDE); }, {TXT::ChangeQGLToOff, TXT::ChangeQGLToOn},
     ToggleLight<TMC::LIGHT_GUIDE>},
    {CMD::ToggleRedLaser, TXT::FUNCRedlaserOnOff, Has<NSC::DEV_LASER_POINTER>,
     [] { return IsLightOn(TMC::LIGHT_LASER_POINTER); }, {TXT::ChangeRedLaserToOff, TXT::ChangeRedLaserToOn},
     ToggleLight<TMC::LIGHT_LASER_POINTER>},
    {CMD::SearchClockwise, TXT::FUNCZenScan, Has<NSC::DEV_FAST_SEARCH>,
     nullptr, {TXT::ZenScan},
     Zenscan<PrismSearchC::SK_ZsClockwise, CMD::SearchClockwise>},
    {CMD::SearchAnticlockwise, TXT::FUNCZenScanAnticlockwise, Has<NSC::DEV_FAST_SEARCH>,
     nullptr, {TXT::ZenScanAnticlockwise},
     Zenscan<PrismSearchC::SK_ZsAnticlockwise, CMD::SearchAnticlockwise>}};
// clang-format on

const FunctionT& GetFunction(unsigned long command)
{
    return *std::ranges::find(FUNCTIONS, command, &FunctionT::command);
}

class FunctionCommandC : public UTL::CommandI {
public:
    explicit FunctionCommandC(const FunctionT& function) : m_oFunction(function)
    {
        SetCommandId(function.command);
        SetCommandType(ABL::CT_Function);
    }

    long Execute() override
    {
        m_oFunction.change();
        return 0;
    }

    std::unique_ptr<UTL::ExecuteTesterI> CreateExecuteTester() override
    {
        return std::make_unique<ABL::DefaultExecuteTesterC>();
    }

private:
    const FunctionT& m_oFunction;
};

class FunctionFactoryC : public ABL::CommandFactoryI {
public:
    explicit FunctionFactoryC(const FunctionT& function)
        : CommandFactoryI(function.command, function.listText, ABL::NO_TOKEN, 0, ABL::CT_Function),
          m_oFunction(function)
    {
        ABL::CommandFactoryContainerC::RegisterFactory(function.command, this);
    }
    ~FunctionFactoryC() override { ABL::CommandFactoryContainerC::UnRegisterFactory(GetCommandId(), this); }

    bool IsAvailable() const override { return m_oFunction.IsAvailable(); }
    unsigned short GetMenuTok() const override
    {
        return IsAvailable() ? m_oFunction.TextNow(m_oFunction.texts) : ABL::NO_TOKEN;
    }
    std::unique_ptr<UTL::CommandI> CreateCommandObject() override { return Create(); }
    bool CanExecute() const override { return AskTester(Create(), false); }
    bool SilentQueryCanExecute() const override { return AskTester(Create(), true); }

private:
    std::unique_ptr<UTL::CommandI> Create() const
    {
        return IsAvailable() ? std::make_unique<FunctionCommandC>(m_oFunction) : nullptr;
    }

    const FunctionT& m_oFunction;
};

std::list<FunctionFactoryC> s_lstFunctions(std::begin(FUNCTIONS), std::end(FUNCTIONS));

// --- The menu. It closes as soon as something has been done.

class ConfigQuickSetControllerC : public GUI::ControllerC {
public:
    ConfigQuickSetControllerC() : m_poMenu(AddDialog(0, std::make_unique<GUI::MenuDialogC>(), true))
    {
        m_poMenu->SetCaptionTok(TXT::QUICKSET);
        m_poMenu->SetTitleTok(TXT::ChangeSettingsTo);
        m_poMenu->SetHelpTok(TXT::QuickSetHelp);
        for (const auto& function : FUNCTIONS)
            AddEntry(function);
        for (const auto command : LINEWORK) {
            const auto* const factory = ABL::CommandFactoryContainerC::GetFactory(command);
            if (factory && factory->SilentQueryCanExecute())
                m_poMenu->AddItemStr(RSC::LoadTxt(factory->GetApplId(), factory->GetMenuTok()), command);
        }
        SetKeys();
        m_oMenuObserver.Attach(m_poMenu->GetSubject());
        if (auto* const system = NMN::NimboSystemAccessorC::getNimboSystemController())
            m_oAutomationObserver.Attach(system->getAutEventSubject());
    }

private:
    // What can be done with lines and areas at this moment
    static constexpr unsigned short LINEWORK[] = {CMD::StartLine, CMD::EndLine, CMD::StartArea, CMD::CloseArea};

    void AddEntry(const FunctionT& function)
    {
        const bool isTlk = function.command == CMD::ToggleTlk;
        if (function.quickTexts.whileOn == ABL::NO_TOKEN ||
            (isTlk ? HasProperty(CCF::PROP_NO_GNSS) : !function.IsAvailable()))
            return;
        auto text = RSC::LoadTxt(0, function.TextNow(function.quickTexts));
        if (function.quickLabel != ABL::NO_TOKEN)
            text = RSC::LoadTxt(0, function.quickLabel) + L"\t→   " + text;
        const auto id = static_cast<unsigned short>(function.command);
        m_poMenu->AddItemStr(text, id);
        if (isTlk && (HasProperty(CCF::PROP_REMOTE) || !function.IsAvailable()))
            m_poMenu->DisableMenuItem(id);
    }

    void SetKeys()
    {
        HideFunctionKey(F1);
        if (IsFitted(NSC::DEV_MOTORS)) {
            SetPanelKey(F1, TXT::COMPS, CMD::OrientWithCompass);
            SetPanelKey(F2, TXT::HzV, CMD::PositionHzV);
            SetPanelKey(F3, TXT::JSTCK, CMD::MoveByJoystick);
        }
        SetPanelKey(F4, TXT::CHKPT, CMD::CheckRecordedPoint);
        SetLockKey();
        SetKey(F6, TXT::KeyZsClockwise, CMD::SearchClockwise);
        SetKey(SHF5, TXT::KeyZsAnticlockwise, CMD::SearchAnticlockwise);
        SetFunctionKey(SHF6, TXT::QUIT, [this] { Close(EC_KEY_QUIT); });
    }

    void SetLockKey() { SetKey(F5, IsTracking() ? TXT::LINT : TXT::LGO, CMD::LockGoInt); }

    void SetKey(short key, unsigned short label, unsigned long command)
    {
        if (GetFunction(command).IsAvailable())
            SetFunctionKey(key, label, [this, command] { Do(command); });
    }

    void SetPanelKey(short key, unsigned short label, unsigned long command)
    {
        SetFunctionKey(key, label, [this, command] { OpenPanel(command); });
    }

    void Do(unsigned long command)
    {
        if (GetFunction(command).change())
            Close(EC_KEY_CONT);
    }

    // The check point needs the instrument only when it comes to measuring.
    void OpenPanel(unsigned long command)
    {
        auto* const panel = ABL::CommandFactoryContainerC::GetFactory(command);
        if ((command != CMD::CheckRecordedPoint && !CheckSensorConnection(true)) || !panel || !panel->CanExecute())
            return;
        panel->Execute();
        Close(EC_KEY_CONT);
    }

    void OnMenuSelectionDone(unsigned short event, unsigned long command)
    {
        if (event != GUI::NC_ON_SELECTION_DONE)
            return;
        if (std::ranges::find(LINEWORK, command) == std::end(LINEWORK))
            return Do(command);
        ABL::CommandFactoryContainerC::ExecuteCommand(command);
        Close(EC_KEY_CONT);
    }

    GUI::MenuDialogC* const m_poMenu;
    OBS::ObserverC m_oMenuObserver{&ConfigQuickSetControllerC::OnMenuSelectionDone, this, OBS::UM_IMMEDIATE};
    OBS::ObserverC m_oAutomationObserver{&ConfigQuickSetControllerC::SetLockKey, this};
};

const ABL::ControllerCommandFactoryC<ConfigQuickSetControllerC, CMD::QuickSettings, ABL::CT_Controller,
                                     TXT::FUNCQuickSet, TXT::QuickSettings, 0, ABL::DefaultExecuteTesterC>
    s_oCommand;
} // namespace
} // namespace WBL
