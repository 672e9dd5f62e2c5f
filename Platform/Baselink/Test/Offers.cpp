// What this library offers to callers outside this tree, as far as the program itself does not call it. Whoever takes
// one of these functions away or changes it breaks them. Nothing here runs: that it compiles and links is the check.
#include "Baselink/CommonRecords.h"
#include "Baselink/Configurator.h"
#include "Baselink/Device.h"
#include "Baselink/Files/Archive.h"
#include "Baselink/Files/File.h"
#include "Baselink/Hardware.h"
#include "Baselink/Interface.h"
#include "Baselink/Loader.h"
#include "Baselink/PortReaders.h"
#include "Baselink/Registry.h"
#include "Baselink/Sensor.h"
#include "Baselink/SensorTypeProperties.h"
#include "Baselink/System.h"

namespace Offers {
void Use(const CCF::ConfigSetVersionC& oVersion)
{
    oVersion.getMajor();
    oVersion.getMinor();
}

void Use(CCF::CommonConfigSetC& oSet)
{
    oSet.get();
    oSet.checkConsistency();
}

void Use(CCF::SYS::CommonSystemConfigSetC& oSet)
{
    oSet.writeFactoryDefaults();
    oSet.getHardwareController();
}

void Use(CCF::USR::CommonUserConfigSetC& oSet)
{
    oSet.getPortLayoutCode();
    oSet.activateInitialConfiguration();
}

void Use(CCF::KeyboardDisplayConfigC& oRecord)
{
    oRecord.checkConsistency();
}

void Use(CCF::CommonConfiguratorC& oConfigurator)
{
    oConfigurator.setInstrumentId(L"1");
    oConfigurator.createCopyOfArchiveFile(L"Set");
    oConfigurator.replaceOrigWithCopyOfArchiveFile(L"Set");
}

void Use(const CCF::ITF::LyrenDeviceProxyC& oDevice)
{
    oDevice.isAttached();
}

void Use(CCF::ITF::DeviceProxyCollectionC& oDevices)
{
    oDevices.remove({});
}

void Use(CCF::ITF::DeviceProxyVisitorC& oVisitor)
{
    oVisitor.visitBluvane(nullptr);
    oVisitor.visitRx6271(nullptr);
    oVisitor.visitExportJob(nullptr);
    oVisitor.visitTessenRec5(nullptr);
    oVisitor.visitGelmora(nullptr);
    oVisitor.visitMirvaSD3(nullptr);
    oVisitor.visitKorvelBrenvik(nullptr);
    oVisitor.visitTorrin(nullptr);
    oVisitor.visitOmbrel(nullptr);
    oVisitor.visitTolcrestRadio(nullptr);
    oVisitor.visitSorren3ARadio(nullptr);
    oVisitor.visitSorren2AxRadio(nullptr);
    oVisitor.visitSorren2AxeRadio(nullptr);
    oVisitor.visitTolcrestRFMRadio(nullptr);
    oVisitor.visitTalvor5Radio(nullptr);
    oVisitor.visitArvaleRadio(nullptr);
    oVisitor.visitArvaleRxoRadio(nullptr);
    oVisitor.visitFenix3RRadio(nullptr);
    oVisitor.visitFenix3XRadio(nullptr);
    oVisitor.visitInternalModem(nullptr);
    oVisitor.visitKivra23(nullptr);
    oVisitor.visitCDDevice(nullptr);
    oVisitor.visitZephRelay(nullptr);
    oVisitor.visitPhoneUS(nullptr);
    oVisitor.visitPhoneCdma(nullptr);
    oVisitor.visitPhoneUMTS(nullptr);
}

void Use(CPI::ArchiveC& oArchive, wchar_t* szText)
{
    oArchive.SetVersionNumber(1);
    oArchive.ReadText(szText, 16);
}

void Write(unsigned char*& pTo, const unsigned char*& pFrom)
{
    BSS::BIO::outInt16_t(pTo, BSS::BIO::inInt16_t(pFrom));
    BSS::BIO::outFloat(pTo, BSS::BIO::inFloat(pFrom));
}

void Use(CDT::SimpleIndexedFileC& oFile, unsigned short& unSize, unsigned char* pBuffer)
{
    oFile.open();
    oFile.read(1, unSize, pBuffer);
}

void Use(BSS::HAL::HardwareControllerC& oHardware, BSS::HAL::BatteryConditionsT& oBatteries)
{
    oHardware.getMemDeviceController().isAvailable(0);
    oHardware.getMemDeviceController().getFreeSpace(0);
    oHardware.getEFIController()->GetBatteryConditions(oBatteries);
    BSS::HAL::CountryCodeC::getCode();
}

void Use(const CDV::COM::RadioControllerC& oRadio)
{
    oRadio.isActive();
    oRadio.isInCommandMode();
}

void Use(CCF::ITF::BelosPortControllerC& oPorts)
{
    oPorts.setDefaultHwConfig({});
    oPorts.setInternalRadioAccessStatus(true);
    oPorts.handleCliponOperationMode(2);
}

void Use(CCF::ITF::CommonInterfControllerC& oInterfaces, CCF::ITF::DevicePtrT& poBridge)
{
    oInterfaces.createBridgeDevice(poBridge, 5, 3);
    oInterfaces.getLayer2DeviceController(3);
    oInterfaces.areNetPortsAvailable();
}

void Use(LOD::APP::ApplicationC& oApplication)
{
    LOD::LibraryC::SetFolder("lib");
    oApplication.start();
}

void Use(CDV::FileLoggerC& oLogger, CDV::ReplayDispatcherC& oReplay)
{
    oLogger.isGood();
    oReplay.dispatch(100);
}

void Use(const BSS::UTI::RegistryC& oSettings)
{
    oSettings.Has("Settings", "fHzAngle");
}

void Use(CPI::OperationC& oOperation)
{
    oOperation.Start();
    oOperation.GetState();
    oOperation.Stop();
}

void Use(CPI::SensorC& oSensor)
{
    oSensor.GetMeasHandleLast();
    oSensor.RemoveDir("Data/Old");
}

void Use(const CCF::SensorTypePropertiesC& oProperties)
{
    oProperties.isColorDisplay();
}

void Use(CMN::SubSysFactoryI& oFactory)
{
    oFactory.getSubSys();
}

void Use(KBX::CommonSystemControllerC& oSystem, unsigned long& ulObservations)
{
    oSystem.getCommonStatusController()->getRemoteControllerAppSubject();
    oSystem.getSurveyController()->getNumIntervalObs(ulObservations);
}

void Use(BSS::TSK::MutexC& oMutex, BSS::TSK::SemaphoreC& oSemaphore)
{
    oMutex.try_lock();
    oSemaphore.clear();
}
} // namespace Offers
