#include "Common/StationBase/Status/ZephStation.h"

#include "Appframe/Jobs/MissingCard.h"
#include "Appframe/Measuring/ChildrenCommand.h"
#include "Appframe/Measuring/MeasurementGps.h"
#include "Appframe/Measuring/SensorManager.h"
#include "Appframe/Settings/ConfigScreens.h"
#include "Appframe/Settings/StatusScreens.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/CommonRecords.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "NimboCore/Settings/InterfaceConfigs.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/System/Devices.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/NimboSystemController.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/DesktopTask.h"

namespace WBL {
namespace {
using ABL::CommandFactoryContainerC;
using NMN::NimboSystemAccessorC;

bool IsAntennaInUse()
{
    CCF::ZephAntennaConfigC config;
    return config.get() == CPI::RC_OK && !config.m_vecItems.empty() && config.m_vecItems[0].m_bInUse;
}

// Questions and switches by number; 1 = yes, or failed
long IsAttached()
{
    return NimboSystemAccessorC::getNimboConfigurator()->isZephAntennaAttached();
}

long IsConnected()
{
    if (!CCF::HasProperty(CCF::PROP_REMOTE))
        return IsAttached();
    return ABL::SensorManagerC::IsActivated(1) || IsAntennaInUse();
}

long IsGnssOn()
{
    return NimboSystemAccessorC::getNimboConfigurator()->getGpsMode();
}

template <bool On>
long SwitchGnss()
{
    auto* const configurator = NimboSystemAccessorC::getNimboConfigurator();
    return configurator->getGpsMode() != On && configurator->setGpsMode(On) != RC_OK;
}

long ResetGnss()
{
    ABL::SensorManagerC::StopLogging();
    return NimboSystemAccessorC::getNimboConfigurator()->resetGpsMode() != RC_OK;
}

template <bool On>
long SwitchRemoteAntenna()
{
    return NimboSystemAccessorC::getNimboConfigurator()->switchRemoteZephAntenna(On) != RC_OK;
}

template <void (NSC::NimboSystemControllerC::*Function)()>
long CallSystem()
{
    (NimboSystemAccessorC::getNimboSystemController()->*Function)();
    return 0;
}

template <long (*Function)()>
class CheckCmdC : public UTL::CommandI {
public:
    long Execute() override { return Function(); }
};
template <class CommandT, unsigned long Id>
using PlainFactoryT = ABL::CommandFactoryC<CommandT, Id, ABL::CT_Plain, ABL::NO_TOKEN, ABL::NO_TOKEN, 0>;

PlainFactoryT<CheckCmdC<IsAttached>, CMD::IsHotshoeThere> s_oHotshoe;
PlainFactoryT<CheckCmdC<IsAttached>, CMD::IsAntennaAttached> s_oAttached;
PlainFactoryT<CheckCmdC<IsConnected>, CMD::IsAntennaConnected> s_oConnected;
PlainFactoryT<CheckCmdC<SwitchGnss<true>>, CMD::ActivateZephStation> s_oSwitchOn;
PlainFactoryT<CheckCmdC<SwitchGnss<false>>, CMD::DeactivateZephStation> s_oSwitchOff;
PlainFactoryT<CheckCmdC<IsGnssOn>, CMD::IsZephStationOn> s_oIsOn;
PlainFactoryT<CheckCmdC<ResetGnss>, CMD::ResetGnss> s_oReset;
PlainFactoryT<CheckCmdC<SwitchRemoteAntenna<true>>, CMD::SwitchRemoteAntennaOn> s_oRemoteOn;
PlainFactoryT<CheckCmdC<SwitchRemoteAntenna<false>>, CMD::SwitchRemoteAntennaOff> s_oRemoteOff;
PlainFactoryT<CheckCmdC<CallSystem<&NSC::NimboSystemControllerC::startRandomPositioningTest>>,
              CMD::StartPositioningTest>
    s_oTestStart;
PlainFactoryT<CheckCmdC<CallSystem<&NSC::NimboSystemControllerC::stopRandomPositioningTest>>, CMD::StopPositioningTest>
    s_oTestStop;

// Of the set that the command was given
class RealTimeModeCheckCmdC : public ABL::ConfigWizardCmdC {
public:
    long Execute() override
    {
        ABL::ConfigRealTimeModeModelC model;
        model.SetConfigSetProxy(GetConfigSetProxy());
        model.LoadData();
        return model.GetRealTimeMode();
    }
};
PlainFactoryT<RealTimeModeCheckCmdC, CMD::RealTimeModeCheck> s_oRealTimeMode;

class RealTimePredictionCheckCmdC : public ABL::ConfigWizardCmdC {
public:
    long Execute() override
    {
        ABL::ConfigRealTimeModeModelC model;
        model.SetConfigSetProxy(GetConfigSetProxy());
        model.LoadData();
        return model.IsPredictionUsed();
    }
};
PlainFactoryT<RealTimePredictionCheckCmdC, CMD::RealTimePredictionCheck> s_oPrediction;

// What the instrument is fitted with
class WmxHWOptionsCmdC : public ABL::HWOptionsCmdC {
public:
    long Execute() override
    {
        NSC::InstrumentInfoStatusC info;
        NimboSystemAccessorC::getNimboStatusController()->getInstrumentInfo(info);
        m_bQtk = info.isDeviceAvailable(NSC::DEV_TARGET_RECOGNITION);
        m_bGuideLight = info.isDeviceAvailable(NSC::DEV_GUIDE_LIGHT);
        m_bReflectorless = info.isDeviceAvailable(NSC::DEV_REFLECTORLESS);
        m_bZenscan = info.isDeviceAvailable(NSC::DEV_FAST_SEARCH);
        m_bDevice8 = info.isDeviceAvailable(NSC::DEV_MOTORS);
        m_bDevice128 = info.isDeviceAvailable(NSC::DEV_OWN_INSTRUMENT);
        if (CCF::HasProperty(CCF::PROP_REMOTE)) {
            NCF::RemoteInstrumentConfigC remote;
            m_bDevice128 = remote.get() == CPI::RC_OK && remote.getConfigItem().m_ulKind1 == 0;
        }
        return 0;
    }
};
PlainFactoryT<WmxHWOptionsCmdC, CMD::HardwareOptions> s_oOptions;

// Screens of the antenna
ZephStationControllerCommandFactoryC<ABL::ConfigAntennaControllerC, CMD::Antenna, TXT::CONFAntennaAntennaHts,
                                     TXT::AntennaAntennaHeights>
    s_oAntenna;
// An antenna on a pole belongs to a remote instrument.
class PoleOccupationFactoryC
    : public ZephStationControllerCommandFactoryC<ABL::ConfigPointOccupationControllerC, CMD::OccupationOnPole,
                                                  TXT::CONFZPolePtOccSettings, TXT::PointOccupationSettings> {
public:
    bool IsAvailable() const override { return CCF::HasProperty(CCF::PROP_REMOTE) && IsZephStationAvailable(); }
};
PoleOccupationFactoryC s_oOccupation;
ZephStationControllerCommandFactoryC<ABL::QualityControlControllerC, CMD::QualityControl,
                                     TXT::CONFQualityControlSettings, TXT::QualityControlSettings>
    s_oQuality;
ZephStationControllerCommandFactoryC<ABL::ConfigRoverCtrlC, CMD::RadioChannel, TXT::CONFRadioChannelGSMStation,
                                     TXT::RadioChannelGSMStation, ABL::ConfigRoverExecuteTesterC>
    s_oRover;
ZephStationControllerCommandFactoryC<ABL::ConfigRealTimeModeControllerC, CMD::RealTimeMode, TXT::CONFRealTimeMode,
                                     TXT::RealTimeMode>
    s_oRealTime;
ZephStationControllerCommandFactoryC<ABL::ConfigNmeaGgaSendControllerC, CMD::SendGga, TXT::CONFSendGGANMEA,
                                     TXT::SendGGANMEA, ABL::MemoryCardExecTesterC>
    s_oSendGga;
ZephStationControllerCommandFactoryC<ABL::ConfigZephStnPointOccupationControllerC, CMD::OccupationOnStation,
                                     TXT::CONFZStnPtOccSettings, TXT::PointOccupationSettings>
    s_oStnOccupation;
ZephStationControllerCommandFactoryC<ABL::GPSStatusPositionControllerC, CMD::CurrentPosition, TXT::STATCurrentPosition,
                                     TXT::CurrentPosition, ZephStationExecuteTesterC>
    s_oPosition;
ZephStationControllerCommandFactoryC<ABL::StatusRealTimeCtrlC, CMD::RealTimeStatus, TXT::STATRealTimeStatus,
                                     TXT::RealTimeStatus, StatusRealTimeExecuteTesterC>
    s_oRealTimeStatus;
ZephStationControllerCommandFactoryC<ABL::GPSSatelliteControllerC, CMD::SatelliteStatus, TXT::STATSatelliteStatus,
                                     TXT::SatelliteStatus, ZephStationExecuteTesterC>
    s_oSatellites;
ZephStationControllerCommandFactoryC<ABL::ConfigTimeInitPosControllerC, CMD::LocalTimeZone, TXT::CONFLocalTimeZone,
                                     TXT::LocalTimeZone>
    s_oTimeZone;
ZephStationControllerCommandFactoryC<ABL::ConfigSatSettingsControllerC, CMD::SatelliteSettings,
                                     TXT::CONFSatelliteSettings, TXT::SatelliteSettings>
    s_oSatSettings;

ABL::ControllerFactoryC<ABL::StatusRealTimeCtrlC, CTR::RealTimeStatus> s_oRealTimeStatusController;
ABL::ControllerFactoryC<ABL::ConfigZephStnPointOccupationControllerC, CTR::OccupationOnStation>
    s_oStnOccupationController;
ABL::ControllerFactoryC<ABL::ConfigPointOccupationControllerC, CTR::OccupationOnPole> s_oOccupationController;
ABL::ControllerFactoryC<ABL::QualityControlControllerC, CTR::QualityControl> s_oQualityController;
ABL::ControllerFactoryC<ABL::ConfigRealTimeModeControllerC, CTR::RealTimeMode> s_oRealTimeController;
ABL::ControllerFactoryC<ABL::ConfigSatSettingsControllerC, CTR::SatelliteSettings> s_oSatSettingsController;
ABL::ControllerFactoryC<ABL::ConfigTimeInitPosControllerC, CTR::LocalTimeZone> s_oTimeZoneController;
ABL::ControllerFactoryC<ABL::StatusInternetControllerC, CTR::InternetStatus> s_oInternetController;
ABL::ControllerFactoryC<ABL::ConfigNmeaGgaSendControllerC, CTR::SendGga> s_oSendGgaController;
} // namespace

bool IsZephStationAvailable()
{
    if (CCF::HasProperty(CCF::PROP_NO_GNSS))
        return false;
    if (GUI::SubSystemC::GetPlatform() == GUI::SubSystemC::PF_TotalStation && CCF::HasProperty(CCF::PROP_REMOTE))
        return IsAntennaInUse();
    return CommandFactoryContainerC::ExecuteCommand(CMD::IsHotshoeThere) == 1;
}

bool ZephStationExecuteTesterC::CanExecute() const
{
    if (GPM::MeasurementGpsC::IsMeasEngineAttached())
        return DefaultExecuteTesterC::CanExecute();
    if (!MessagesDisabled())
        ABL::ShowMessage(MSG::NoAntenna);
    return false;
}

bool StatusRealTimeExecuteTesterC::CanExecute() const
{
    const auto mode = CommandFactoryContainerC::CreateCommandObject(CMD::RealTimeModeCheck);
    if (!mode || mode->Execute() != ABL::RTM_None)
        return ZephStationExecuteTesterC::CanExecute();
    if (!MessagesDisabled())
        ABL::ShowMessage(MSG::NotPossibleNow);
    return false;
}
} // namespace WBL
