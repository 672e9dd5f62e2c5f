#include "NimboCore/System/NimboSystem.h"

#include "Baselink/ApplCommunicator.h"
#include "Baselink/Hardware.h"
#include "Baselink/Loader.h"
#include "Baselink/Sensor.h"
#include "Baselink/System.h"
#include "NimboCore/Ports/NmeaOutputController.h"
#include "NimboCore/Remote/QuorixController.h"
#include "NimboCore/Sensor/MeasCollection.h"
#include "NimboCore/Sensor/Sensor.h"
#include "NimboCore/Sensor/SensorLoader.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/Settings/SyncManager.h"
#include "NimboCore/System/KeyboardDisplayController.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemController.h"
#include "NimboCore/System/RebootCounter.h"
#include "NimboCore/System/ServiceController.h"
#include "NimboCore/System/SupervisorController.h"
#include "Sensorik/Common/CalDataController.h"
#include "Sensorik/Common/NioController.h"
#include "Sensorik/Common/SensorI.h"
#include "Toolbox/Log.h"

namespace NMN {

namespace {
// The station base layer, when it has registered; it stands on all other parts and uses them until it has stopped.
class UpperLayerC {
public:
    UpperLayerC() : m_poFactory(CMN::SubSysFactoryContainerC::getInstance()->getSubSysFactory(0)) {}

    RetCodeT Init(BSS::TSK::StartModeT eMode)
    {
        m_poLayer = m_poFactory ? m_poFactory->createSubSys() : nullptr;
        return m_poLayer ? m_poLayer->init(eMode) : RC_OK;
    }
    RetCodeT Start(BSS::TSK::StartModeT eMode) { return m_poLayer ? m_poLayer->start(eMode) : RC_OK; }
    void Stop(BSS::TSK::StopModeT eMode)
    {
        if (!m_poLayer)
            return;
        m_poLayer->stop(eMode);
        m_poLayer->waitForStop(eMode);
        m_poLayer->cleanup(eMode);
        m_poFactory->removeSubSys();
        m_poLayer = nullptr;
    }

private:
    CMN::SubSysFactoryI* const m_poFactory;
    BSS::TSK::SysComponentContainerC* m_poLayer = nullptr;
};
} // namespace

struct NimboSystemC::PartsT {
    BSS::HAL::HardwareControllerC oHardware;
    CDT::DatControllerC oDataFiles;
    LOD::CommonLoaderC oLoader;
    ICD::CalDataControllerC oCalData;
    SEN::SensorI& oSensor = SEN::getSensor();
    NIO::NioControllerC& oBoard = NIO::NioControllerC::getInstance();
    NCF::NimboConfiguratorC oConfigurator;
    BSS::BasicSysServiceControllerC oSystemServices;
    NIO::KDM::KeyboardDisplayControllerC oKeyboardDisplay;
    SUP::SupervisorControllerC oSupervisor;
    WPI::SensorC oMeasuring;
    CSV::ServiceControllerC oCentralServices;
    CDV::DeviceDataControllerC oDeviceData;
    NSC::NimboSystemControllerC oSystem;
    NMO::NmeaOutputControllerC oNmeaOutput;
    TMC::MeasCollectionC oMeasCollection;
    COM::QuorixControllerC oRemoteCommands;

    BSS::TSK::SysComponentContainerC oComponents;
    UpperLayerC oUpperLayer;
    BSS::TSK::TaskC oCommandTask{"SystemCommand", 69, 48};
    OBS::ObserverC oTriggerKey{&PartsT::OnTriggerKey, this, OBS::UM_DIRECT};

    PartsT();
    ~PartsT();
    void Connect();
    void Disconnect();

    void OnTriggerKey(unsigned short unPressed, unsigned long)
    {
        constexpr unsigned long F1 = 1;
        if (unPressed)
            oSystem.getNimboStatusController()->getKdmEventSubject()->Notify(NIO::KDM::SD_KEY, F1);
    }
};

NimboSystemC::PartsT::PartsT()
{
    for (BSS::TSK::SysComponentC* poComponent : std::initializer_list<BSS::TSK::SysComponentC*>{
             &oHardware, &oCalData, &oSensor, &oBoard, &oConfigurator, &oSystemServices, &oKeyboardDisplay,
             &oSupervisor, &oMeasuring, &oCentralServices, &oDeviceData, &oSystem, &oNmeaOutput, &oMeasCollection,
             &oRemoteCommands})
        oComponents.addComponent(poComponent);
    CMN::CommonSystemAccessorC::set(&oHardware);
    CMN::CommonSystemAccessorC::set(&oConfigurator);
    CMN::CommonSystemAccessorC::set(&oSystem);
    CMN::CommonSystemAccessorC::set(&oRemoteCommands);
    Connect();
}

NimboSystemC::PartsT::~PartsT()
{
    Disconnect();
    CMN::CommonSystemAccessorC::set(static_cast<CMN::QuorixControllerI*>(nullptr));
    CMN::CommonSystemAccessorC::set(static_cast<KBX::CommonSystemControllerC*>(nullptr));
    CMN::CommonSystemAccessorC::set(static_cast<CCF::CommonConfiguratorC*>(nullptr));
    CMN::CommonSystemAccessorC::set(static_cast<BSS::HAL::HardwareControllerC*>(nullptr));
    NIO::NioControllerC::removeInstance();
}

void NimboSystemC::PartsT::Connect()
{
    oBoard.connect(&oSensor.getCentralServices());
    oConfigurator.connect(&oDataFiles);
    oConfigurator.connect(&oLoader);
    oConfigurator.connect(&oSystemServices);
    oConfigurator.connect(&oDeviceData);
    oConfigurator.connect(&oSystem);
    oConfigurator.connect(oCalData);
    oConfigurator.connect(oKeyboardDisplay);
    oConfigurator.connect(oCentralServices);
    oConfigurator.connect(oRemoteCommands);
    oConfigurator.connect(oSensor.getAta());
    oConfigurator.connect(oSensor.getAut());
    oConfigurator.connect(oSensor.getTmc());
    oConfigurator.connect(oSensor.getEdm());
    oConfigurator.connect(oSensor.getMot());
    oConfigurator.connect(oSensor.getSco());
    oConfigurator.connect(oSensor.getRemoteSensorLoader());
    oConfigurator.connect(oSensor.getCentralServices());
    oConfigurator.connect(oBoard);
    oConfigurator.connect(static_cast<NSC::NimboSystemControllerC&>(oSystem));
    oConfigurator.connect(oSupervisor);
    oConfigurator.connect(oSensor.getAng());
    oSensor.getTmc().connect(oConfigurator.getSyncManager());
    oSensor.getAut().connect(oConfigurator.getSyncManager());
    for (BSS::TSK::SubjectC* poUse :
         {oRemoteCommands.getCommandSubject(), oSensor.getTmc().getDistSubject(), oSensor.getAut().getAutEventSubject(),
          oSystem.getPositioningSubject(), oSystem.getChangeFaceSubject(), oSystem.getFineAdjustSubject(),
          oSystem.getSearchSubject(), CPI::Sensor()->GetApplCommunicator()->GetApplMessageSubject()})
        if (poUse)
            oSupervisor.observeSubject(poUse);
    oTriggerKey.Attach(oSensor.getCentralServices().getTriggerKeySubject());
}

void NimboSystemC::PartsT::Disconnect()
{
    oTriggerKey.Detach();
    oConfigurator.disconnect(&oSystem);
    oConfigurator.disconnect(&oDeviceData);
    oConfigurator.disconnect(&oSystemServices);
    oConfigurator.disconnect(&oLoader);
    oConfigurator.disconnect(&oDataFiles);
    oBoard.connect(nullptr);
}

NimboSystemC::NimboSystemC() : m_poParts(std::make_unique<PartsT>()) {}

NimboSystemC::~NimboSystemC() = default;

StartResultT NimboSystemC::Start()
{
    m_poParts->oCommandTask.start(BSS::TSK::SM_NORMAL);
    StartResultT eResult = StartResultT::Failed;
    m_poParts->oCommandTask.Call([&] {
        eResult = StartParts();
        return RC_OK;
    });
    return eResult;
}

StartResultT NimboSystemC::StartParts()
{
    constexpr auto eMode = BSS::TSK::SM_NORMAL;
    PartsT& o = *m_poParts;
    const auto Succeeds = [](RetCodeT lCode, const char* szStep) {
        if (lCode != RC_OK)
            UTL_LOG(UTL::LL_ASSERT, "The firmware does not start: %s answers 0x%08X\n", szStep,
                    static_cast<unsigned>(lCode));
        return lCode == RC_OK;
    };
    if (!Succeeds(o.oComponents.init(eMode), "init") || !Succeeds(o.oUpperLayer.Init(eMode), "init above the core"))
        return StartResultT::Failed;
    o.oConfigurator.connect(o.oHardware);
    if (!Succeeds(o.oConfigurator.configure(), "configure") || !Succeeds(o.oComponents.start(eMode), "start"))
        return StartResultT::Failed;

    RebootCounterC oReboots;
    if (o.oSensor.getAng().isSensorCalibrationCompleted())
        oReboots.Clear();
    else if (o.oSystem.getNimboStatusController()->isSensorConnected() && oReboots.AskForReboot())
        return StartResultT::Reboot;

    if (!Succeeds(o.oUpperLayer.Start(eMode), "start above the core"))
        return StartResultT::Failed;
    o.oRemoteCommands.setExecutionEnabled(true);
    o.oSystem.beepLong();
    return StartResultT::Running;
}

void NimboSystemC::Stop(BSS::TSK::StopModeT eMode)
{
    m_poParts->oCommandTask.Call([=, this] {
        StopParts(eMode);
        return RC_OK;
    });
    m_poParts->oCommandTask.stop(eMode);
    m_poParts->oCommandTask.waitForStop(eMode);
}

void NimboSystemC::StopParts(BSS::TSK::StopModeT eMode)
{
    PartsT& o = *m_poParts;
    o.oRemoteCommands.setExecutionEnabled(false);
    o.oUpperLayer.Stop(eMode);
    o.oComponents.stop(eMode);
    o.oComponents.waitForStop(eMode);
    o.oConfigurator.unconfigure();
    o.oConfigurator.disconnect(o.oHardware);
    o.oComponents.cleanup(eMode);
}

} // namespace NMN
