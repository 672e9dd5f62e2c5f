#include "NimboCore/Sensor/Sensor.h"

#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/DistanceNumber.h"
#include "NimboCore/Sensor/MeasData.h"
#include "NimboCore/Sensor/SensorLoader.h"
#include "NimboCore/Settings/Instrument.h"
#include "NimboCore/Settings/UserConfigs.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/ReturnCodes.h"
#include "Obsrecords/Position.h"
#include "Sensorik/Common/SensorI.h"

namespace WPI {

namespace {
std::atomic<SensorC*> s_poInstance = nullptr;
std::atomic<unsigned long> s_ulDistanceNumber = 0;

SEN::TmcI& Core()
{
    return SEN::getSensor().getTmc();
}

// What a sensor board measures before it has station, orientation and corrections is of no use.
bool ReadRecord(bool bRunning, unsigned short unHandle, TMC::TMC_INTERFACE_MEASURMENT_DATA& oData)
{
    return !NCF::IsBoardOutOfStep() && Core().getMeasurement(bRunning, unHandle, oData) == RC_OK;
}

// Passes on what the sensor's subject tells, in the sensor's thread.
OBS::ObserverC::HandlerT ForwardTo(OBS::SubjectC* poSubject)
{
    return [=](unsigned short unHandle, unsigned long ulCode) { poSubject->Notify(unHandle, ulCode); };
}
} // namespace

// --- Distance

unsigned long GetDistanceNumber()
{
    return s_ulDistanceNumber;
}

RetCodeT DistOperationC::Start()
{
    const RetCodeT lCode =
        CCF::HasProperty(CCF::PROP_DISTANCE_METER) ? Core().startDist() : RetCodeT{CPI::RC_NOT_AVAILABLE};
    m_bStartFailed = lCode != RC_OK;
    if (m_bStartFailed) // whoever waits for the distance hears of it
        GetSubject()->Notify(Core().getLastMeasHandle(), static_cast<unsigned long>(lCode));
    return lCode;
}

RetCodeT DistOperationC::Stop()
{
    m_bStartFailed = false;
    return Core().stopDist(false);
}

CPI::OperationC::StateT DistOperationC::GetState() const
{
    if (Core().IsDistanceMeasurementRunning())
        return ST_RUNNING;
    return m_bStartFailed ? ST_FAILED : ST_IDLE;
}

// --- Sensor

SensorC::SensorC()
    : m_oMeasObserver(ForwardTo(GetMeasSubject()), OBS::UM_DIRECT),
      m_oDistObserver(ForwardTo(m_oDistOperation.GetSubject()), OBS::UM_DIRECT)
{
    s_poInstance = this;
}

SensorC::~SensorC()
{
    s_poInstance = nullptr;
}

SensorC* SensorC::Instance()
{
    return s_poInstance;
}

SensorC* Sensor()
{
    return SensorC::Instance();
}

RetCodeT SensorC::start(BSS::TSK::StartModeT)
{
    m_oMeasObserver.Attach(Core().getMeasSubject());
    m_oDistObserver.Attach(Core().getDistSubject());
    return RC_OK;
}

RetCodeT SensorC::stop(BSS::TSK::StopModeT)
{
    Deactivate();
    m_oDistOperation.Stop();
    m_oMeasObserver.Detach();
    m_oDistObserver.Detach();
    return RC_OK;
}

bool SensorC::Activate()
{
    return Core().startAngle() == RC_OK;
}
bool SensorC::Deactivate()
{
    return Core().stopAngle() == RC_OK;
}
unsigned short SensorC::GetMeasHandleLast() const
{
    return Core().getLastMeasHandle();
}

bool SensorC::GetInstrumentId(std::wstring& strId) const
{
    if (CPI::SensorC::GetInstrumentId(strId) && !strId.empty())
        return true;
    auto* poStatus = NMN::NimboSystemAccessorC::getNimboStatusController();
    if (!poStatus)
        return false;
    SDI::InstrumentInfoDataC oInfo;
    poStatus->getDefaultInstrumentInfo(oInfo);
    const std::string& strSerial = oInfo.GetInstrumentSerialNum();
    strId.assign(strSerial.begin(), strSerial.end());
    return true;
}

// --- Measurements

bool SensorC::ReadMeasurement(bool bRunning, unsigned short unHandle, MeasDataC& oMeas) const
{
    TMC::TMC_INTERFACE_MEASURMENT_DATA oData{};
    if (!ReadRecord(bRunning, unHandle, oData))
        return false;
    oMeas = MeasDataC(oData);
    return true;
}

bool SensorC::GetMeasurement(unsigned short unHandle, MeasDataC& oMeas)
{
    return ReadMeasurement(false, unHandle, oMeas);
}
bool SensorC::GetMeasurementRunning(unsigned short unHandle, MeasDataC& oMeas)
{
    return ReadMeasurement(true, unHandle, oMeas);
}

bool SensorC::ReadPosition(bool bRunning, unsigned short unHandle, SDI::PositionC& oPosition) const
{
    TMC::TMC_INTERFACE_MEASURMENT_DATA oData{};
    if (!ReadRecord(bRunning, unHandle, oData))
        return false;
    const auto& oCoord = oData.Coord;
    oPosition = oCoord.bValid ? SDI::PositionC(SDI::LOCAL_GRID, SDI::CoordinatePointC(oCoord.dN, oCoord.dE, oCoord.dH))
                              : SDI::PositionC();
    oPosition.SetInstrumentGroup(SDI::PositionC::IG_TotalStation);
    oPosition.SetCoordinateClass(oCoord.bValid ? SDI::PositionC::CC_Measured : SDI::PositionC::CC_None);
    oPosition.SetCoordinateSubClass(SDI::PositionC::CSC_TotalStation);
    return true;
}

bool SensorC::GetPosition(unsigned short unHandle, SDI::PositionC& oPosition) const
{
    return ReadPosition(false, unHandle, oPosition);
}
bool SensorC::GetPositionRunning(unsigned short unHandle, SDI::PositionC& oPosition) const
{
    return ReadPosition(true, unHandle, oPosition);
}

bool SensorC::GetInclineMeasurement(unsigned short unHandle, double& dLongitudinal, double& dTransversal)
{
    return Core().getInclineResult(unHandle, dLongitudinal, dTransversal);
}

void SensorC::ClearDistance()
{
    if (IsDistanceMeasurementRunning())
        return;
    ++s_ulDistanceNumber;
    Core().stopDist(true);
    NCF::OffsetConfigC oOffset;
    if (oOffset.get() == RC_OK)
        oOffset.sendToSensor();
}

void SensorC::SetHorizontalDistance(double dDistance)
{
    ++s_ulDistanceNumber;
    Core().getDistance().setHandDist(dDistance);
}

// --- State of the instrument

void SensorC::GetInstrumentInfo(InstrumentInfoC& oInfo)
{
    if (auto* poStatus = NMN::NimboSystemAccessorC::getNimboStatusController())
        poStatus->getDefaultInstrumentInfo(oInfo);
}

bool SensorC::IsDeviceAvailable(unsigned long ulDevice)
{
    auto* poStatus = NMN::NimboSystemAccessorC::getNimboStatusController();
    return poStatus && poStatus->isDeviceAvailable(ulDevice);
}

bool SensorC::IsTrackTarget()
{
    auto* poStatus = NMN::NimboSystemAccessorC::getNimboStatusController();
    const std::uint16_t unState = poStatus ? poStatus->getAutomationActivity() : NSC::AUT_READY;
    return unState == NSC::AUT_LOCKED_IN || unState == NSC::AUT_PREDICTION;
}

bool SensorC::IsTrackDistance()
{
    return Core().IsTrackDistance();
}
bool SensorC::IsDistanceMeasurementRunning()
{
    return Core().IsDistanceMeasurementRunning();
}
bool SensorC::SpotDetected()
{
    return SEN::getSensor().getAut().spotDetected();
}
bool SensorC::ActivateIncline()
{
    return Core().startIncline() == RC_OK;
}
RetCodeT SensorC::ActivateLaserPointer()
{
    return Core().setLightMode(TMC::LIGHT_LASER_POINTER, TMC::LM_ON);
}
RetCodeT SensorC::DeactivateLaserPointer()
{
    return Core().setLightMode(TMC::LIGHT_LASER_POINTER, TMC::LM_OFF);
}
RetCodeT SensorC::SetAutoModeOnlyFastInc(bool bOn)
{
    return Core().setAutoModeOnlyFastInc(bOn);
}
RetCodeT SensorC::SetSubPixel(bool bOn)
{
    return Core().SetSubPixel(bOn);
}

} // namespace WPI
