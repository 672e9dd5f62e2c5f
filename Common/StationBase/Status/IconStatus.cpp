#include "Common/StationBase/Status/IconStatus.h"

#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/Message.h"
#include "Appframe/Start/MainMenu.h"
#include "Baselink/Configurator.h"
#include "Baselink/Hardware.h"
#include "Baselink/Properties.h"
#include "Baselink/Resources.h"
#include "Baselink/SensorTypeProperties.h"
#include "Baselink/System.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Settings/InterfaceConfigs.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/NimboSystemController.h"
#include "NimboCore/System/ReturnCodes.h"
#include "Registry/Commands.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/Timer.h"
#include "Toolbox/Log.h"

#include <utility>

namespace WBL {
namespace {
using GUI::DesktopC;
using NMN::NimboSystemAccessorC;
using StatusT = NSC::NimboStatusControllerC;

enum IconT : short { IC_Recognition = 0, IC_Reflector, IC_DistanceMeter, IC_Compensator, IC_Link, IC_Battery = 8 };
constexpr unsigned short LASER_ON = 0x4000;
constexpr unsigned short EMPTY = 10;
constexpr unsigned short LINK_BITS = 0xF0;
constexpr unsigned short LINK_IN_USE = 0x10;
constexpr unsigned short LINK_DATA[] = {0x20, 0x40};
constexpr unsigned short BATTERY_FULL = 0x3303;
constexpr unsigned long BLINK_MS = 500;

// Target recognition with the prism locked, and while it is only on; by the visibility set
unsigned short LockedPicture(long visibility)
{
    return visibility == 1 || visibility == 2 ? 43 : visibility == 3 || visibility == 4 ? 42 : 4;
}

unsigned short RecognitionPicture(long visibility, bool showsTarget)
{
    const unsigned short plain = visibility == 0 ? 1 : visibility <= 2 ? 40 : 41;
    const unsigned short withTarget = visibility == 0 ? 45 : visibility <= 2 ? 46 : 47;
    return showsTarget ? withTarget : plain;
}

unsigned short ReflectorPicture(long kind)
{
    constexpr unsigned short Pictures[] = {EMPTY, EMPTY, 11, 12, 13, 14, 15, 16, 17, 17, 17, 16, 12, 12};
    return kind >= 0 && kind < std::ssize(Pictures) ? Pictures[kind] : EMPTY;
}

// By kind (2 prism, 3 reflectorless, 4 long range) and mode; 0: an unknown kind
unsigned short DistanceMeterPicture(long kind, long mode)
{
    constexpr unsigned short Pictures[3][8] = {{EMPTY, 18, 19, 20, 19, 21, 39, 44},
                                               {EMPTY, 22, EMPTY, 23, EMPTY, 24, EMPTY, EMPTY},
                                               {EMPTY, 25, EMPTY, EMPTY, EMPTY, 26, EMPTY, EMPTY}};
    if (kind < 2 || kind > 4)
        return 0;
    return mode >= 0 && mode < 8 ? Pictures[kind - 2][mode] : EMPTY;
}

// The remote link is set up: to a remote instrument, or to a remote-control unit
bool IsLinkInUse()
{
    if (CCF::HasProperty(CCF::PROP_REMOTE)) {
        NCF::RemoteInstrumentConfigC instrument;
        return UTL_VERIFY(instrument.get() == RC_OK) && instrument.getConfigItem().m_bInUse;
    }
    NCF::TlkConfigC unit;
    return UTL_VERIFY(unit.get() == RC_OK) && !unit.m_vecItems.empty() && unit.m_vecItems.front().m_bInUse;
}

void ShowLink(unsigned short bits)
{
    DesktopC::IconStatusSet(IC_Link, (DesktopC::IconStatusGet(IC_Link) & ~LINK_BITS) | bits);
}

// Only an instrument of our own family has a name.
void ShowLinkMessage(unsigned short token)
{
    NCF::RemoteInstrumentConfigC remote;
    UTL_VERIFY(remote.get() == RC_OK);
    const auto instrument = remote.getConfigItem().m_ulKind2 == 0 ? RSC::LoadTxt(0, TXT::WMX) : StringC();
    DesktopC::MessageShow(UTL::Format(RSC::LoadTxt(0, token), instrument), GUI::MessageDialogC::MT_Note, true);
}
} // namespace

struct IconStatusC::StateT {
    StateT();

    void ShowRecognitionPicture(unsigned short picture);
    void ShowRecognition();
    void ShowWithVisibility();
    void ShowDistanceMeter();
    void ShowCompensator();
    void OnConfigChanged();
    void OnAutomation(unsigned short state, unsigned long);
    void OnFace(unsigned short face, unsigned long);
    void OnLight(unsigned short light, unsigned long mode);
    void OnLinkData(unsigned short event, unsigned long);
    void OnConnection(unsigned short event, unsigned long state);
    void OnBlink();

    WPI::MeasConfigC m_oConfig;
    unsigned short m_unFace = 0;
    bool m_abLightOn[2] = {false, false};
    bool m_bSecondDataPicture = false;

    GUI::TimerC m_oBlinkTimer;
    short m_nBlinking = -1;
    unsigned short m_unBlinkingCode = 0;
    bool m_bBlinkedOff = false;

    OBS::ObserverC m_oConfigObserver{&StateT::OnConfigChanged, this};
    OBS::ObserverC m_oAutomationObserver{&StateT::OnAutomation, this};
    OBS::ObserverC m_oFaceObserver{&StateT::OnFace, this};
    OBS::ObserverC m_oCompensatorObserver{&StateT::ShowCompensator, this};
    OBS::ObserverC m_oLightObserver{&StateT::OnLight, this};
    OBS::ObserverC m_oLinkObserver{&StateT::OnLinkData, this};
    OBS::ObserverC m_oConnectionObserver{&StateT::OnConnection, this};
    OBS::ObserverC m_oBlinkObserver{&StateT::OnBlink, this};
    OBS::MultipleObserverC m_oFunctionsObserver{
        [](unsigned short, unsigned long) { ABL::GraphicalMainMenuC::RefreshFunctions(); }};
};

IconStatusC::StateT::StateT()
{
    m_oConfig.Get();
    if (auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator())
        m_oConfigObserver.Attach(configurator->getNewConfigSubject());
    if (auto* const system = NimboSystemAccessorC::getNimboSystemController())
        m_oAutomationObserver.Attach(system->getAutEventSubject());
    if (auto* const status = NimboSystemAccessorC::getNimboStatusController()) {
        m_unFace = status->getFace();
        m_oFaceObserver.Attach(status->getFaceSubject());
        m_oCompensatorObserver.Attach(status->getCompensatorStatusSubject());
        m_oLightObserver.Attach(status->getLightModeSubject());
        if (CCF::HasProperty(CCF::PROP_REMOTE))
            m_oConnectionObserver.Attach(status->getSensorConnectionSubject());
        else
            m_oLinkObserver.Attach(status->m_oTLKDataSubject);
    }
    m_oBlinkObserver.Attach(m_oBlinkTimer.GetSubject());
    if (auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator())
        m_oFunctionsObserver.Attach(configurator->getNewConfigSubject());
    if (auto* const system = NimboSystemAccessorC::getNimboSystemController())
        m_oFunctionsObserver.Attach(system->getAutEventSubject());
    if (auto* const status = NimboSystemAccessorC::getNimboStatusController())
        m_oFunctionsObserver.Attach(status->getLightModeSubject());

    ShowRecognition();
    if (CCF::HasProperty(CCF::PROP_DISTANCE_METER)) {
        DesktopC::IconStatusSet(IC_Reflector, ReflectorPicture(m_oConfig.GetReflectorKind()));
        ShowDistanceMeter();
    }
    ShowCompensator();
    ShowLink(IsLinkInUse() ? LINK_IN_USE : 0);
    DesktopC::IconStatusSet(IC_Battery, BATTERY_FULL);
}

// What changes while the icon blinks is what it goes on with.
void IconStatusC::StateT::ShowRecognitionPicture(unsigned short picture)
{
    if (m_nBlinking == IC_Recognition)
        m_unBlinkingCode = picture;
    DesktopC::IconStatusSet(IC_Recognition, picture);
}

void IconStatusC::StateT::ShowRecognition()
{
    enum ModeT : long { Off = 0, On = 1, Lock = 2 };
    const long mode = m_oConfig.GetQTKMode();
    if (mode == Off)
        ShowRecognitionPicture(2);
    else if (mode == Lock)
        ShowRecognitionPicture(3);
    ShowWithVisibility();
}

void IconStatusC::StateT::ShowWithVisibility()
{
    const auto* const status = NimboSystemAccessorC::getNimboStatusController();
    const long visibility = m_oConfig.GetLowVisMode();
    if (status && status->getAutomationActivity() == NSC::AUT_LOCKED_IN)
        ShowRecognitionPicture(LockedPicture(visibility));
    else if (m_oConfig.GetQTKMode() == 1 && visibility >= 0 && visibility <= 4)
        ShowRecognitionPicture(RecognitionPicture(visibility, m_oConfig.GetTargetViewMode() != 0));
}

void IconStatusC::StateT::ShowDistanceMeter()
{
    const auto picture = DistanceMeterPicture(m_oConfig.GetEDMKind(), m_oConfig.GetEDMMode());
    if (picture != 0)
        DesktopC::IconStatusSet(IC_DistanceMeter, (DesktopC::IconStatusGet(IC_DistanceMeter) & 0xFF00) | picture);
}

void IconStatusC::StateT::ShowCompensator()
{
    constexpr unsigned short OFF = 27;
    constexpr unsigned short NOT_USABLE = 28;
    constexpr unsigned short Faces[] = {29, 30};
    const auto* const status = NimboSystemAccessorC::getNimboStatusController();
    const auto state = status ? status->getCompensatorStatus() : 0;
    const bool isUsable = state != 2 && state != 4;
    const auto face = m_unFace < 2 ? Faces[m_unFace] : EMPTY;
    DesktopC::IconStatusSet(IC_Compensator, !m_oConfig.GetCompensatorMode() ? OFF : isUsable ? face : NOT_USABLE);
}

void IconStatusC::StateT::OnConfigChanged()
{
    const auto before = m_oConfig;
    if (!m_oConfig.Get())
        return;
    if (m_oConfig.GetQTKMode() != before.GetQTKMode())
        ShowRecognition();
    else if (m_oConfig.GetLowVisMode() != before.GetLowVisMode() ||
             m_oConfig.GetTargetViewMode() != before.GetTargetViewMode())
        ShowWithVisibility();
    if (m_oConfig.GetReflectorKind() != before.GetReflectorKind())
        DesktopC::IconStatusSet(IC_Reflector, ReflectorPicture(m_oConfig.GetReflectorKind()));
    if (m_oConfig.GetEDMKind() != before.GetEDMKind() || m_oConfig.GetEDMMode() != before.GetEDMMode())
        ShowDistanceMeter();
    if (m_oConfig.GetCompensatorMode() != before.GetCompensatorMode())
        ShowCompensator();
    ShowLink(IsLinkInUse() ? LINK_IN_USE : 0);
}

void IconStatusC::StateT::OnAutomation(unsigned short state, unsigned long)
{
    switch (state) {
    case NSC::AUT_LOCKED_IN:
        return ShowWithVisibility();
    case NSC::AUT_PREDICTION:
        return ShowRecognitionPicture(9);
    case NSC::AUT_QTK_SEARCHING:
        return ShowRecognitionPicture(6);
    case NSC::AUT_RELOCKING:
        return ShowRecognitionPicture(5);
    case NSC::AUT_ZS_SEARCHING:
        return ShowRecognitionPicture(8);
    case NSC::AUT_READY:
        OnConfigChanged();
        return ShowRecognition();
    default:
        return;
    }
}

void IconStatusC::StateT::OnFace(unsigned short face, unsigned long)
{
    m_unFace = face;
    ShowCompensator();
}

// The laser pointer and the laser guide
void IconStatusC::StateT::OnLight(unsigned short light, unsigned long mode)
{
    if (light != 0 && light != 2)
        return;
    m_abLightOn[light / 2] = mode == 1;
    const unsigned short laser = m_abLightOn[0] || m_abLightOn[1] ? LASER_ON : 0;
    DesktopC::IconStatusSet(IC_DistanceMeter, (DesktopC::IconStatusGet(IC_DistanceMeter) & ~LASER_ON) | laser);
}

void IconStatusC::StateT::OnLinkData(unsigned short event, unsigned long)
{
    ShowLink(event == 0 ? LINK_IN_USE : LINK_DATA[std::exchange(m_bSecondDataPicture, !m_bSecondDataPicture)]);
}

void IconStatusC::StateT::OnConnection(unsigned short event, unsigned long state)
{
    switch (event) {
    case StatusT::NC_CONNECTION_STATE_CHANGED:
        if (state != StatusT::SCS_CONNECTED)
            ShowLink(LINK_IN_USE);
        return ShowLinkMessage(state == StatusT::SCS_CONNECTED ? TXT::LinkEstablished : TXT::LinkInterrupted);
    case StatusT::NC_CONNECTION_HEARTBEAT:
        return ShowLink(LINK_IN_USE | LINK_DATA[std::exchange(m_bSecondDataPicture, !m_bSecondDataPicture)]);
    case StatusT::NC_WRONG_INSTRUMENT:
        ABL::ShowMessage(MSG::OtherInstrumentType);
        return;
    case StatusT::NC_INVALID_FW_VERSION:
        ABL::ShowMessage(MSG::SoftwareMismatch);
        return;
    case StatusT::NC_SYNCALL_FAILED:
        if (ABL::ShowMessage(MSG::SettingsNotMatched) == ABL::AnswerT::MBR_Conf)
            ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ConfigSetManagement);
        return;
    case StatusT::NC_SYNC_BEFOREDIST_FAILED:
        ABL::ShowMessage(MSG::SettingsNotSent);
        return;
    default:
        return;
    }
}

void IconStatusC::StateT::OnBlink()
{
    m_bBlinkedOff = !m_bBlinkedOff;
    DesktopC::IconStatusSet(m_nBlinking, m_bBlinkedOff ? 0 : m_unBlinkingCode);
}

IconStatusC::IconStatusC() : m_poState(std::make_unique<StateT>()) {}

IconStatusC::~IconStatusC() = default;

namespace {
std::unique_ptr<IconStatusC> s_poInstance;
}

IconStatusC* IconStatusC::Instance()
{
    if (!s_poInstance)
        s_poInstance.reset(new IconStatusC);
    return s_poInstance.get();
}

void IconStatusC::Cleanup()
{
    s_poInstance.reset();
}

void IconStatusC::setBlinkingIcon(bool on, int icon)
{
    auto& state = *m_poState;
    if (state.m_nBlinking >= 0) {
        state.m_oBlinkTimer.KillTimer();
        DesktopC::IconStatusSet(std::exchange(state.m_nBlinking, -1), state.m_unBlinkingCode);
    }
    if (!on)
        return;
    state.m_nBlinking = icon;
    state.m_unBlinkingCode = DesktopC::IconStatusGet(icon);
    state.m_bBlinkedOff = false;
    state.m_oBlinkTimer.SetTimerMs(BLINK_MS, BLINK_MS);
}
} // namespace WBL
