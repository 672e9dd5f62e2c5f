#include "NimboCore/System/SupervisorController.h"

#include "Baselink/Time.h"
#include "NimboCore/Sensor/SensorLoader.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "Sensorik/Common/SensorI.h"

namespace SUP {

RetCodeT SupervisorControllerC::start(BSS::TSK::StartModeT eMode)
{
    constexpr unsigned long CHECK_CYCLE = 1000; // ms
    notifyActivity();
    if (const RetCodeT lCode = m_oTask.start(eMode); lCode != RC_OK)
        return lCode;
    m_oTimer.start(CHECK_CYCLE, CHECK_CYCLE);
    return RC_OK;
}

RetCodeT SupervisorControllerC::stop(BSS::TSK::StopModeT eMode)
{
    m_oTimer.stop();
    m_oUseObserver.Detach();
    m_oTask.stop(eMode);
    return m_oTask.waitForStop(eMode);
}

void SupervisorControllerC::requestPowerDownMode(int iMode)
{
    notifyActivity();
    m_iMode = iMode;
}

void SupervisorControllerC::requestPowerDownTime(unsigned long ulMilliseconds)
{
    notifyActivity();
    m_ulPowerDownTime = ulMilliseconds;
}

void SupervisorControllerC::observeSubject(BSS::TSK::SubjectC* poSubject)
{
    m_oUseObserver.Attach(poSubject);
}

void SupervisorControllerC::notifyActivity()
{
    m_ulLastUse = BSS::TIM::SysTimeC::getSysTime();
}

void SupervisorControllerC::Check()
{
    constexpr int SWITCH_OFF = 0;
    constexpr unsigned short STOP_REQUESTED = 0;
    if (m_iMode != SWITCH_OFF || BSS::TIM::SysTimeC::getSysTime() - m_ulLastUse < m_ulPowerDownTime)
        return;
    notifyActivity(); // asks again after the same time when the user refuses
    if (SEN::getSensor().getTmc().IsDistanceMeasurementRunning())
        return;
    if (auto* poStatus = NMN::NimboSystemAccessorC::getNimboStatusController())
        poStatus->getInsturmentEventSubject()->Notify(STOP_REQUESTED, 0);
}

} // namespace SUP
