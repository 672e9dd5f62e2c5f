#include "NimboCore/System/NimboStatusController.h"

#include "Baselink/Hardware.h"
#include "NimboCore/Sensor/SensorLoader.h"
#include "NimboCore/Sensor/SensorTypeChangeAdaptor.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/Settings/SensorTypeProperties.h"
#include "NimboCore/System/Devices.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/ReturnCodes.h"
#include "Sensorik/Common/NioController.h"
#include "Sensorik/Common/SensorI.h"
#include "Toolbox/Angles.h"

namespace NSC {

namespace {
constexpr unsigned long ALL_DEVICES = DEV_OWN_INSTRUMENT | DEV_REFLECTORLESS | DEV_MOTORS | DEV_TARGET_RECOGNITION |
                                      DEV_GUIDE_LIGHT | DEV_LASER_GUIDE | DEV_LASER_POINTER | DEV_FAST_SEARCH;

unsigned ReflectorlessClass()
{
    Device_TypeT oDevice{};
    return SEN::getSensor().getEdm().getDevice(oDevice) == RC_OK ? oDevice.eSensorType : 0;
}

unsigned long FittedDevices()
{
    SEN::SensorI& oSensor = SEN::getSensor();
    const auto If = [](bool bFitted, DeviceT eDevice) { return bFitted ? eDevice : 0ul; };
    return DEV_OWN_INSTRUMENT | If(ReflectorlessClass() > 0, DEV_REFLECTORLESS) |
           If(oSensor.getMot().isMotorized(), DEV_MOTORS) |
           If(oSensor.getAta().getAtaMeas().isSensorAvailable(), DEV_TARGET_RECOGNITION) |
           If(oSensor.getEdm().isAvailableQGL(), DEV_GUIDE_LIGHT) |
           If(oSensor.getEdm().isAvailableGQR58(), DEV_LASER_GUIDE) |
           If(oSensor.getEdm().isAvailableLaserpointer(), DEV_LASER_POINTER) |
           If(oSensor.getAta().getZSMeas().isSensorAvailable(), DEV_FAST_SEARCH);
}

// A unit's three-part version; empty when the unit does not answer.
template <class Unit, class Query>
SDI::VersionInfoC Version(Unit& oUnit, Query pfnQuery)
{
    std::int16_t nVersion = 0, nRelease = 0, nBuild = 0;
    if ((oUnit.*pfnQuery)(nVersion, nRelease, nBuild) != RC_OK)
        return {};
    return SDI::VersionInfoC::Build(nVersion, nRelease, nBuild);
}

SDI::VersionInfoC EdmVersion()
{
    std::uint16_t unVersion = 0, unRelease = 0;
    if (SEN::getSensor().getEdm().getFWVersion(unVersion, unRelease) != RC_OK)
        return {};
    return SDI::VersionInfoC::Build(unVersion, unRelease);
}

bool DoesBoardAnswer()
{
    std::uint32_t ulVersion = 0;
    return SEN::getSensor().getCentralServices().getIDLVersion(ulVersion) != CPI::RC_NOT_AVAILABLE;
}
} // namespace

NimboStatusControllerC::NimboStatusControllerC() : m_ulBoardDevices(ALL_DEVICES), m_bConnected(!SEN::isSensorBoard()) {}

void NimboStatusControllerC::Attach()
{
    m_bConnected = !SEN::isSensorBoard();
    m_unAutomationState = AUT_READY;
    m_oAutomationObserver.Attach(SEN::getSensor().getAut().getAutEventSubject());
    m_oConnectionObserver.Attach(SEN::getSensor().getConnectionSubject());
    m_oSimulationObserver.Attach(BSS::HAL::SimulationC::Instance().GetSubject());
    if (SEN::isSensorBoard())
        AdoptBoard();
}

void NimboStatusControllerC::Detach()
{
    m_oAutomationObserver.Detach();
    m_oConnectionObserver.Detach();
    m_oSimulationObserver.Detach();
}

void NimboStatusControllerC::OnAutomation(unsigned short unState, unsigned long)
{
    m_unAutomationState = unState;
}

void NimboStatusControllerC::OnConnection(unsigned short unEvent, unsigned long ulState)
{
    const bool bChanged = unEvent == NC_CONNECTION_STATE_CHANGED;
    if (!SEN::isSensorBoard()) {
        if (bChanged)
            m_bConnected = ulState == SCS_CONNECTED;
    } else if (bChanged && ulState == SCS_DISCONNECTED) {
        const std::lock_guard oGuard(m_oAdoptionMutex);
        m_bConnected = m_bBoardAsked = false;
        m_unAutomationState = AUT_READY;
    } else {
        AdoptBoard();
    }
}

// A board that has refused a setting is given all of them again with its next heartbeat.
void NimboStatusControllerC::AdoptBoard()
{
    const std::lock_guard oGuard(m_oAdoptionMutex);
    auto* poConfigurator = NMN::NimboSystemAccessorC::getNimboConfigurator();
    if (m_bConnected || !poConfigurator || !DoesBoardAnswer())
        return;
    ANG::SensorTypeChangeAdaptorC(&SEN::getSensor().getAng())
        .onSensorTypeChanged(poConfigurator->getSensorTypeProperties()->getSensorType());
    m_bConnected = poConfigurator->sendSettingsToSensor() == RC_OK && DoesBoardAnswer();
}

void NimboStatusControllerC::OnSimulation(unsigned short unEvent, unsigned long ulAttached)
{
    constexpr unsigned short REMOTE_CONTROL = 2;
    if (unEvent == REMOTE_CONTROL)
        m_oTLKStatusSubject.Notify(static_cast<unsigned short>(ulAttached), 0);
}

// --- States of the sensor

LightModeT NimboStatusControllerC::getLightMode(LightT eLight) const
{
    return SEN::getSensor().getTmc().getLightMode(eLight);
}
SubjectC* NimboStatusControllerC::getLightModeSubject()
{
    return SEN::getSensor().getTmc().getLightSubject();
}
std::uint16_t NimboStatusControllerC::getFace() const
{
    return SEN::getSensor().getTmc().getFace();
}
SubjectC* NimboStatusControllerC::getFaceSubject()
{
    return SEN::getSensor().getTmc().getFaceSubject();
}
std::uint16_t NimboStatusControllerC::getCompensatorStatus() const
{
    return SEN::getSensor().getTmc().getInclineState();
}
SubjectC* NimboStatusControllerC::getCompensatorStatusSubject()
{
    return SEN::getSensor().getTmc().getInclienStateSubject();
}
SubjectC* NimboStatusControllerC::getSensorConnectionSubject()
{
    return SEN::getSensor().getConnectionSubject();
}

std::uint16_t NimboStatusControllerC::EdmInternError() const
{
    std::uint16_t unError = 0;
    return SEN::getSensor().getEdm().readErrorChannel(unError) == RC_OK ? unError : 0;
}

bool NimboStatusControllerC::isMotOperationTimeExceeded() const
{
    return SEN::getSensor().getMot().isMotOperationTimeExceeded();
}

RetCodeT NimboStatusControllerC::getInternalTemp(double& dCelsius) const
{
    return NIO::NioControllerC::getInstance().getBoardTemperature(dCelsius);
}

// --- Instrument information

void NimboStatusControllerC::getDefaultInstrumentInfo(SDI::InstrumentInfoDataC& oInfo) const
{
    oInfo = {};
    oInfo.SetInstrumentFamily("WMX");
    if (auto* poHardware = CMN::CommonSystemAccessorC::getCommonHWController()) {
        const auto& oNvRam = poHardware->getNvRamController();
        char szType[21] = "";
        if (oNvRam.getSensorType(szType) == RC_OK) {
            oInfo.SetInstrumentType(szType);
            oInfo.SetInstrumentName(szType);
        }
        unsigned long ulSerial = 0;
        if (oNvRam.getSerialNo(ulSerial) == RC_OK)
            oInfo.SetInstrumentSerialNum(std::to_string(ulSerial));
    }
    if (auto* poConfigurator = NMN::NimboSystemAccessorC::getNimboConfigurator()) {
        CCF::CommonVersionC oVersion;
        poConfigurator->getFirmwareVersion(oVersion);
        oInfo.SetInstrumentFwVersion(oVersion.m_aoEntries[0]);
        constexpr double SECOND = UTL::DEGREE / 3600;
        const auto eAccuracy = poConfigurator->getSensorTypeProperties()->getSensorAccuracy();
        oInfo.SetAngleAccuracy(NCF::SensorTypePropertiesC::getAngleDeviation(eAccuracy) * SECOND);
    }
    SEN::AtaI& oAta = SEN::getSensor().getAta();
    oInfo.SetQTKFwVersion(Version(oAta.getAtaMeas(), &SEN::AtaMeasureI::getSWVersion));
    oInfo.SetFastSearchFwVersion(Version(oAta.getZSMeas(), &SEN::ZsMeasureI::getVersionNumber));
    oInfo.SetEDMFwVersion(EdmVersion());
    Device_TypeT oDevice{};
    SEN::getSensor().getEdm().getDevice(oDevice);
    oInfo.SetEDMSerialNum(std::to_string(oDevice.ulSNumber));
    oInfo.SetDeviceConfig(GetDevices());
}

RetCodeT NimboStatusControllerC::getInstrumentInfo(InstrumentInfoStatusC& oInfo) const
{
    getDefaultInstrumentInfo(oInfo.m_oData);
    oInfo.m_unReflectorlessClass = static_cast<std::uint16_t>(ReflectorlessClass());
    auto* poHardware = CMN::CommonSystemAccessorC::getCommonHWController();
    char szEquipment[21] = "";
    if (poHardware && poHardware->getNvRamController().getEquipmentNo(szEquipment) == RC_OK)
        oInfo.m_strEquipmentNumber = szEquipment;
    return RC_OK;
}

bool NimboStatusControllerC::isDeviceAvailable(unsigned long ulDevices) const
{
    return (GetDevices() & ulDevices) == ulDevices;
}

unsigned long NimboStatusControllerC::GetDevices() const
{
    if (!SEN::isSensorBoard())
        return FittedDevices();
    if (!m_bBoardAsked && DoesBoardAnswer()) {
        const unsigned long ulDevices = FittedDevices();
        if (DoesBoardAnswer()) {
            m_ulBoardDevices = ulDevices;
            m_bBoardAsked = true;
        }
    }
    return m_ulBoardDevices;
}

} // namespace NSC
