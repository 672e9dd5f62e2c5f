// What this library offers to callers outside this tree, as far as the program itself does not call it. Whoever takes
// one of these functions away or changes it breaks them. Nothing here runs: that it compiles and links is the check.
#include "NimboCore/Ports/NimboInterfController.h"
#include "NimboCore/Ports/NimboPortController.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/SensorLoader.h"
#include "NimboCore/Settings/CalibrationData.h"
#include "NimboCore/Settings/MeasurementConfig.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/Settings/SensorTypeProperties.h"
#include "NimboCore/Settings/SystemConfigs.h"
#include "NimboCore/System/NimboStatusController.h"

namespace Offers {
void Use(NCF::ITF::NimboInterfControllerC& oInterfaces, unsigned char ucPort, const unsigned char* pBytes)
{
    oInterfaces.getNumberOfInterfaceKinds();
    oInterfaces.setNetworkFlags(oInterfaces.NETWORK_ENABLED, true);
    oInterfaces.setScanPort(ucPort);
    oInterfaces.getScanController();
    oInterfaces.setFileLogger({});
    oInterfaces.setReplayDispatcher({});
    oInterfaces.getCorrectionsEndSubject();
    oInterfaces.sendOnTlkPort(0, ucPort, pBytes, 1, 0);
    oInterfaces.sendToRemoteControllers(pBytes, 1);
    oInterfaces.setDownloadMode(ucPort, true);
    oInterfaces.setDebugPortEnabled(true);
    oInterfaces.getDebugPortChannel();
    oInterfaces.requestDeviceDetected(ucPort, 0);
    oInterfaces.deviceDetected(ucPort, 0);
    oInterfaces.checkDeviceDetected(ucPort);
    oInterfaces.setDeviceAttached(ucPort, true);
    oInterfaces.isRemoteControllerPort(ucPort);
    oInterfaces.requestRemoteControllerVersion(ucPort);
    oInterfaces.getRemoteControllerVersionBytes();
    oInterfaces.getRemoteControllerVersionSubject();
    oInterfaces.setPortUsage(ucPort, true);
    oInterfaces.getKBXPortAccessor();
    oInterfaces.setRemoteZephStationMode(NCF::ITF::GPS_ON);
}

void Use(const NCF::ITF::KBXPortAccessorI& oCover)
{
    oCover.getKBXBluetoothPort();
    oCover.getKBXAntennaPort();
    oCover.getKBXHotshoePort();
}

void Use(NCF::ITF::NimboPortControllerC& oPorts)
{
    oPorts.setUsageCode(oPorts.BLUETOOTH_PORT, oPorts.WITH_GNSS);
    oPorts.isAntennaLineDetached();
}

void Use(WPI::CorrectionC& oRecord)
{
    oRecord.SetDefault();
}

void Use(WPI::MeasConfigC& oConfig)
{
    oConfig.SetDefault();
    oConfig.GetReflectorType();
    oConfig.DelReflectorDefAll();
}

void Use(SEN::SensorI& oSensor)
{
    SEN::setSensor(&oSensor);
}

void Use(NCF::CAL::CountryBlockC& oBlock)
{
    oBlock.resetCalData();
}

void Use(NCF::CAL::HistoryBlockC& oBlock)
{
    oBlock.resetCalHistory();
}

void Use(NCF::ReflectorDefinitionC& oReflector)
{
    oReflector.SetNameStr(L"");
    oReflector.SetCreatorStr(L"");
    oReflector.SetType(NCF::RT_Prism);
    oReflector.SetKind(SDI::WMXMeasDataC::RK_Circular);
}

void Use(NCF::NimboConfiguratorC& oConfigurator, unsigned char ucPort, NCF::KeyTouchAdaptorI& oAdaptor)
{
    NCF::SYS::NimboSystemConfigSetC* poSystem = nullptr;
    NCF::USR::NimboUserConfigSetC* poUser = nullptr;
    oConfigurator.getNimboConfigSet(poSystem);
    oConfigurator.getNimboConfigSet(poUser);
    oConfigurator.getCommonDbgPortConfigurator();
    NCF::NimboConfiguratorC::LoadedFirmwareT ePart{};
    SDI::VersionInfoC oVersion;
    oConfigurator.getLoadedFirmware(true, ePart, oVersion);
    oConfigurator.setKeyTouchAdaptor(&oAdaptor);
    oConfigurator.setAngleInterpolation(true);
    oConfigurator.getAngleInterpolation();
    oConfigurator.setKBXTestMode(0);
    oConfigurator.setQuorixBaudRate(19200);
    oConfigurator.setStartUpMessageMode(true);
    oConfigurator.getRS232Port(ucPort, true);
    oConfigurator.releaseRS232Port(ucPort);
}

void Use(const NCF::SensorTypePropertiesC& oInstrument)
{
    oInstrument.hasAngleCheckAndRebootFeatures();
    oInstrument.isQuorixAUTLimited();
    oInstrument.isFieldToOfficeAvailable();
    oInstrument.isColorDisplayLumadex();
    oInstrument.isConfigTargetCheckAvailable();
    oInstrument.isConfigOffsetsAvailable();
    oInstrument.isConfigWMXCorrectionsAvailable();
    oInstrument.isSensorCalibrationCompleted();
    oInstrument.isRawDataLoggingEnabled();
    oInstrument.isDGPSInEnabled();
    oInstrument.isRTKInEnabled();
    oInstrument.isCmrInEnabled();
    oInstrument.isCmrPlusInEnabled();
    oInstrument.isKorvelInEnabled();
    oInstrument.isKorvel4GInEnabled();
    oInstrument.isKorvelLiteInEnabled();
    oInstrument.isRTCM3InEnabled();
    oInstrument.isRTCM_1_2InEnabled();
    oInstrument.isRTCM_9_2InEnabled();
    oInstrument.isRTCM_18_19InEnabled();
    oInstrument.isRTCM_20_21InEnabled();
    oInstrument.isRTCM_1_2_18_19Enabled();
}

void Use(const NCF::InstrumentSetupConfigC& oSetup)
{
    oSetup.GetOrientationFace();
}

void Use(const NSC::InstrumentInfoStatusC& oStatus)
{
    oStatus.getData();
}
} // namespace Offers
