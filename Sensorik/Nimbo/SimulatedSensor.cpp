#include "Sensorik/Nimbo/SimulatedSensor.h"

#include "Baselink/Hardware.h"
#include "Baselink/Registry.h"
#include "Sensorik/Common/RetCode.h"
#include "Sensorik/Nimbo/SimulatedAut.h"

#include <utility>

namespace SEN {

namespace {
constexpr double TEMPERATURE = 20;

class SimulatedEdmC : public EdmI {
public:
    SimulatedEdmC(InstrumentT& oInstrument, SimulatedTmcC& oTmc) : m_oInstrument(oInstrument), m_oTmc(oTmc) {}

    bool isSensorAvailable() override { return true; }
    bool isSensorCalibrationCompleted() override { return true; }
    RetCodeT getDevice(Device_TypeT& oDevice) override
    {
        const DevicesT& oFitted = m_oInstrument.oDevices;
        oDevice = {};
        oDevice.eSensorType = oFitted.uiReflectorlessClass;
        oDevice.bIsQglAvailable = oFitted.bGuideLight;
        oDevice.bIsDLAvailable = oFitted.bLaserGuide;
        oDevice.bIsLPAvailable = oFitted.bLaserPointer;
        return RC_OK;
    }
    RetCodeT getFWVersion(uint16_t& unVersion, uint16_t& unRelease) override
    {
        unVersion = 1;
        unRelease = 0;
        return RC_OK;
    }
    RetCodeT getModeQGL(ON_OFF_TYPE& eMode) override { return GetMode(TMC::LIGHT_GUIDE, eMode); }
    RetCodeT setModeQGL(ON_OFF_TYPE eMode) override { return SetMode(TMC::LIGHT_GUIDE, eMode); }
    RetCodeT setIntensQGL(EDM::QGLINTENSITY_TYPE) override { return IfFitted(isAvailableQGL()); }
    bool isAvailableQGL() override { return m_oInstrument.oDevices.bGuideLight; }
    RetCodeT getModeGQR58(ON_OFF_TYPE& eMode) override { return GetMode(TMC::LIGHT_LASER_GUIDE, eMode); }
    RetCodeT setModeGQR58(ON_OFF_TYPE eMode) override { return SetMode(TMC::LIGHT_LASER_GUIDE, eMode); }
    RetCodeT setIntensGQR58(uint8_t) override { return IfFitted(isAvailableGQR58()); }
    bool isAvailableGQR58() override { return m_oInstrument.oDevices.bLaserGuide; }
    RetCodeT getModeLaserpointer(ON_OFF_TYPE& eMode) override { return GetMode(TMC::LIGHT_LASER_POINTER, eMode); }
    RetCodeT setModeLaserpointer(ON_OFF_TYPE eMode) override { return SetMode(TMC::LIGHT_LASER_POINTER, eMode); }
    bool isAvailableLaserpointer() override { return m_oInstrument.oDevices.bLaserPointer; }
    RetCodeT getModeReticleIll(ON_OFF_TYPE& eMode) override { return GetMode(TMC::LIGHT_RETICLE, eMode); }
    RetCodeT setModeReticleIll(ON_OFF_TYPE eMode) override { return SetMode(TMC::LIGHT_RETICLE, eMode); }
    RetCodeT setIntensReticleIll(uint8_t) override { return RC_OK; }
    RetCodeT readErrorChannel(uint16_t& unError) override
    {
        unError = 0;
        return RC_OK;
    }
    bool isAnyMeasurementActive(EDM::MEASUREMENT_TYPE) override { return m_oTmc.IsDistanceMeasurementRunning(); }
    RetCodeT setType(uint32_t) override { return RC_OK; }
    RetCodeT setMaxDistanceAllowed(double dMetres) override
    {
        m_oTmc.SetMaxDistance(dMetres);
        return RC_OK;
    }

private:
    static RetCodeT IfFitted(bool bFitted) { return bFitted ? RC_OK : CPI::RC_NOT_OFFERED; }
    RetCodeT GetMode(TMC::LightT eLight, ON_OFF_TYPE& eMode)
    {
        const TMC::LightModeT eLightMode = m_oTmc.getLightMode(eLight);
        if (eLightMode == TMC::LM_NOT_AVAILABLE)
            return CPI::RC_NOT_OFFERED;
        eMode = eLightMode == TMC::LM_ON ? ON : OFF;
        return RC_OK;
    }
    RetCodeT SetMode(TMC::LightT eLight, ON_OFF_TYPE eMode)
    {
        return m_oTmc.setLightMode(eLight, eMode ? TMC::LM_ON : TMC::LM_OFF);
    }

    InstrumentT& m_oInstrument;
    SimulatedTmcC& m_oTmc;
};

class SimulatedAngC : public AngI {
public:
    bool isSensorCalibrationCompleted() override { return true; }
};

// Target recognition and fast search, with the collimation of the former.
class SimulatedAtaC : public AtaI, public AtaMeasureI, public SensorAdjustI {
public:
    explicit SimulatedAtaC(InstrumentT& oInstrument) : m_oInstrument(oInstrument), m_oFastSearch(oInstrument) {}

    RetCodeT setTargetType(ATA_PRISM) override { return RC_OK; }
    RetCodeT setQtkStatus(ON_OFF_TYPE) override { return RC_OK; }
    AtaMeasureI& getAtaMeas() override { return *this; }
    ZsMeasureI& getZSMeas() override { return m_oFastSearch; }
    SensorAdjustI& getSensorAdjust() override { return *this; }

    bool isSensorAvailable() override { return m_oInstrument.oDevices.bQtk; }
    RetCodeT getSWVersion(int16_t& nVersion, int16_t& nRelease, int16_t& nBuild) override
    {
        return GetVersion(isSensorAvailable(), nVersion, nRelease, nBuild);
    }
    RetCodeT setFoggyConditions(bool) override { return RC_OK; }
    RetCodeT setQuarnMode(bool) override { return RC_OK; }
    RetCodeT setFOV(uint16_t) override { return RC_OK; }
    RetCodeT initJpegImage(uint16_t, uint16_t, bool, uint16_t, uint32_t&, uint32_t&, uint32_t&) override
    {
        return CPI::RC_NOT_AVAILABLE;
    }

    RetCodeT init() override
    {
        if (!isSensorAvailable())
            return CPI::RC_NOT_OFFERED;
        const std::lock_guard oGuard(m_oMutex);
        m_uiMeasured = 0;
        return RC_OK;
    }
    RetCodeT measurePoint(bool) override
    {
        if (!isSensorAvailable())
            return CPI::RC_NOT_OFFERED;
        if (const RetCodeT lCode = JobsC::TurnC(m_oInstrument.oJobs).Wait(m_oInstrument.oTiming.iFineAdjust);
            lCode != RC_OK)
            return lCode;
        if (!m_oInstrument.Look().odPrism)
            return MakeRc(MOD_ATA, 5);
        const std::lock_guard oGuard(m_oMutex);
        if (++m_uiMeasured == 2)
            m_dDrift = ERROR_DRIFT;
        return RC_OK;
    }
    RetCodeT getCollimation(ATA::CollimationT& oFirst, ATA::CollimationT& oSecond) override
    {
        const std::lock_guard oGuard(m_oMutex);
        if (m_uiMeasured < 2)
            return CPI::RC_INVALID_VALUE;
        oFirst = {m_oFirst.dHz + m_dDrift, m_oFirst.dV + m_dDrift};
        oSecond = {m_oSecond.dHz + m_dDrift, m_oSecond.dV + m_dDrift};
        return RC_OK;
    }
    RetCodeT setCollimation(const ATA::CollimationT& oFirst, const ATA::CollimationT& oSecond) override
    {
        const std::lock_guard oGuard(m_oMutex);
        m_oFirst = oFirst;
        m_oSecond = oSecond;
        m_dDrift = 0;
        return RC_OK;
    }

private:
    static RetCodeT GetVersion(bool bFitted, int16_t& nVersion, int16_t& nRelease, int16_t& nBuild)
    {
        if (!bFitted)
            return CPI::RC_NOT_OFFERED;
        nVersion = 1;
        nRelease = nBuild = 0;
        return RC_OK;
    }

    class FastSearchC : public ZsMeasureI {
    public:
        explicit FastSearchC(InstrumentT& oInstrument) : m_oInstrument(oInstrument) {}
        bool isSensorAvailable() override { return m_oInstrument.oDevices.bFastSearch; }
        bool isSensorCalibrationCompleted() override { return true; }
        RetCodeT getVersionNumber(int16_t& nVersion, int16_t& nRelease, int16_t& nBuild) override
        {
            return GetVersion(isSensorAvailable(), nVersion, nRelease, nBuild);
        }

    private:
        InstrumentT& m_oInstrument;
    };

    InstrumentT& m_oInstrument;
    FastSearchC m_oFastSearch;
    std::mutex m_oMutex;
    unsigned m_uiMeasured = 2; // measurements of the determination: one in each face
    ATA::CollimationT m_oFirst{}, m_oSecond{};
    double m_dDrift = 0; // what the last determination found beyond them
};

class SimulatedCentralServicesC : public CentralServicesI {
public:
    SimulatedCentralServicesC() { m_oKeyObserver.Attach(BSS::HAL::SimulationC::Instance().GetSubject()); }

    RetCodeT getInclinationTemperature(double& dCelsius) override { return getBoardTemperature(dCelsius); }
    RetCodeT getBoardTemperature(double& dCelsius) override
    {
        dCelsius = TEMPERATURE;
        return RC_OK;
    }
    using CentralServicesI::switchDeviceOn;
    RetCodeT switchDeviceOn(DEVICE_TYPE_ID, bool) override { return RC_OK; }
    RetCodeT getSensorActivityCounter(uint32_t& ulCounter) override
    {
        ulCounter = ++m_ulActivity;
        return RC_OK;
    }
    RetCodeT checkSensorVersion() override { return RC_OK; }
    BSS::TSK::SubjectC* getTriggerKeySubject() override { return &m_oKeySubject; }

private:
    void OnSimulation(unsigned short unEvent, unsigned long ulPressed)
    {
        constexpr unsigned short TRIGGER_KEY = 3;
        if (unEvent == TRIGGER_KEY)
            m_oKeySubject.Notify(static_cast<unsigned short>(ulPressed), 0);
    }

    std::atomic<uint32_t> m_ulActivity = 0;
    BSS::TSK::SubjectC m_oKeySubject;
    OBS::ObserverC m_oKeyObserver{&SimulatedCentralServicesC::OnSimulation, this, OBS::UM_DIRECT};
};
} // namespace

struct SimulatedSensorC::PartsT {
    explicit PartsT(const SimTimingT& oTiming) : oInstrument(oTiming)
    {
        oInstrument.fnCheckConnection = [this] { OnConnectionCheck(); };
    }

    InstrumentT oInstrument;
    SimulatedTmcC oTmc{oInstrument};
    SimulatedAutC oAut{oInstrument, oTmc};
    SimulatedEdmC oEdm{oInstrument, oTmc};
    SimulatedAngC oAng;
    SimulatedAtaC oAta{oInstrument};
    SimulatedCentralServicesC oCentralServices;

    // A lost connection ends every job and tells the firmware, once for each change.
    void OnConnectionCheck()
    {
        constexpr unsigned short STATE_CHANGED = 2;
        const bool bNow = ReadTarget().bConnected;
        if (bConnected.exchange(bNow) == bNow)
            return;
        if (bNow)
            oInstrument.oJobs.Close(RC_OK);
        oConnectionSubject.Notify(STATE_CHANGED, bNow);
        if (!bNow)
            oInstrument.oJobs.Close(CPI::RC_FAILED); // the cause is told before the failure
    }
    std::atomic<bool> bConnected = true;
    BSS::TSK::SubjectC oConnectionSubject;
    BSS::TSK::TimeServiceRequestC oConnectionTimer{oInstrument.oWorker, [this] { OnConnectionCheck(); }};
};

SimTimingT SimTimingT::AtPace(int iPace) const
{
    SimTimingT o = *this;
    for (int* const pTime : {&o.iDistStandard, &o.iDistFast, &o.iDistPrecise, &o.iDistAveraged, &o.iFineAdjust,
                             &o.iSearch, &o.iChangeFace, &o.iPositStart, &o.iEdmTest})
        *pTime /= iPace;
    o.dTurnSpeed *= iPace;
    return o;
}

SimulatedSensorC::SimulatedSensorC(const SimTimingT& oTiming) : m_poParts(std::make_unique<PartsT>(oTiming)) {}

SimulatedSensorC::~SimulatedSensorC()
{
    SimulatedSensorC::stop(BSS::TSK::PM_NORMAL);
}

TmcI& SimulatedSensorC::getTmc()
{
    return m_poParts->oTmc;
}
EdmI& SimulatedSensorC::getEdm()
{
    return m_poParts->oEdm;
}
AngI& SimulatedSensorC::getAng()
{
    return m_poParts->oAng;
}
AtaI& SimulatedSensorC::getAta()
{
    return m_poParts->oAta;
}
MotI& SimulatedSensorC::getMot()
{
    return m_poParts->oAut;
}
AutI& SimulatedSensorC::getAut()
{
    return m_poParts->oAut;
}
CentralServicesI& SimulatedSensorC::getCentralServices()
{
    return m_poParts->oCentralServices;
}
BSS::TSK::SubjectC* SimulatedSensorC::getConnectionSubject()
{
    return &m_poParts->oConnectionSubject;
}

RetCodeT SimulatedSensorC::start(BSS::TSK::StartModeT eMode)
{
    constexpr unsigned long CHECK_CYCLE = 1000;
    m_poParts->oInstrument.oJobs.Open();
    if (const RetCodeT lCode = m_poParts->oInstrument.oWorker.start(eMode); lCode != RC_OK)
        return lCode;
    m_poParts->oConnectionTimer.start(1, CHECK_CYCLE);
    return RC_OK;
}

RetCodeT SimulatedSensorC::stop(BSS::TSK::StopModeT eMode)
{
    m_poParts->oInstrument.oJobs.Close(CPI::RC_STOPPED);
    m_poParts->oConnectionTimer.stop();
    m_poParts->oAut.Stop();
    m_poParts->oTmc.Stop();
    m_poParts->oInstrument.oWorker.stop(eMode);
    return m_poParts->oInstrument.oWorker.waitForStop(eMode);
}

} // namespace SEN

extern "C" SEN::SensorI* createInstance()
{
    const auto ulPace = BSS::UTI::RegistryC::Instance().GetDword("Settings", "Pace", 1);
    return new SEN::SimulatedSensorC(SEN::SimTimingT().AtPace(static_cast<int>(std::clamp(ulPace, 1UL, 100UL))));
}
