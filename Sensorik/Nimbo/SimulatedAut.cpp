#include "Sensorik/Nimbo/SimulatedAut.h"

#include "Sensorik/Common/RetCode.h"

#include <cmath>
#include <numbers>
#include <random>
#include <utility>

namespace SEN {

namespace {
constexpr RetCodeT AUT_NO_TARGET = MakeRc(MOD_AUT, 6), ATA_NO_TARGET = MakeRc(MOD_ATA, 5);
constexpr double FULL_CIRCLE = 2 * std::numbers::pi;
constexpr int VELOCITY_CYCLE = 100; // ms

// The shorter way between two directions.
double Difference(double dFrom, double dTo)
{
    return std::abs(std::remainder(dTo - dFrom, FULL_CIRCLE));
}

double Wrap(double dAngle)
{
    const double dRest = std::fmod(dAngle, FULL_CIRCLE);
    return dRest < 0 ? dRest + FULL_CIRCLE : dRest;
}
} // namespace

SimulatedAutC::SimulatedAutC(InstrumentT& oInstrument, SimulatedTmcC& oTmc)
    : m_oInstrument(oInstrument),
      m_oTmc(oTmc),
      m_oLockTimer(oInstrument.oWorker, [this] { OnLock(); }),
      m_oVelocityTimer(oInstrument.oWorker, [this] { OnVelocity(); })
{}

void SimulatedAutC::Stop()
{
    m_oLockTimer.stop();
    m_oVelocityTimer.stop();
}

void SimulatedAutC::SetState(StateT eState)
{
    {
        const std::lock_guard oGuard(m_oMutex);
        if (std::exchange(m_eState, eState) == eState)
            return;
        m_oInstrument.bLocked = eState == LOCKED_IN || eState == PREDICTION || eState == RELOCKING;
    }
    m_oEventSubject.Notify(eState, 0);
}

bool SimulatedAutC::spotDetected()
{
    const TargetT oTarget = ReadTarget();
    return m_oInstrument.oDevices.bQtk && oTarget.bConnected && oTarget.bThere;
}

RetCodeT SimulatedAutC::abortJob()
{
    m_oInstrument.oJobs.Abort();
    return RC_OK;
}

// --- Search

RetCodeT SimulatedAutC::setSearchArea(const AUT_SEARCH_AREA& oArea)
{
    const std::lock_guard oGuard(m_oMutex);
    m_oArea = oArea;
    return RC_OK;
}

RetCodeT SimulatedAutC::ZS_setRange(int32_t lMin, int32_t lMax)
{
    const std::lock_guard oGuard(m_oMutex);
    m_lMinRange = lMin;
    m_lMaxRange = lMax;
    return RC_OK;
}

RetCodeT SimulatedAutC::ZS_enableRange(bool bOn)
{
    const std::lock_guard oGuard(m_oMutex);
    m_bRangeOn = bOn;
    return RC_OK;
}

bool SimulatedAutC::IsInWorkingArea(const TargetT& oTarget)
{
    const std::lock_guard oGuard(m_oMutex);
    const bool bArea = !m_oArea.bEnabled || (Difference(m_oArea.dCenterHz, oTarget.dHz) <= m_oArea.dRangeHz / 2 &&
                                             Difference(m_oArea.dCenterV, oTarget.dV) <= m_oArea.dRangeV / 2);
    return bArea && (!m_bRangeOn || (oTarget.dSlope >= m_lMinRange && oTarget.dSlope <= m_lMaxRange));
}

RetCodeT SimulatedAutC::Search(StateT eState, bool bInWorkingArea)
{
    const DevicesT& oDevices = m_oInstrument.oDevices;
    if (!oDevices.bMotors || !(eState == FAST_SEARCHING ? oDevices.bFastSearch : oDevices.bQtk))
        return CPI::RC_NOT_OFFERED;
    JobsC::TurnC oTurn(m_oInstrument.oJobs);
    SetState(eState);
    const RetCodeT lCode = oTurn.Wait(m_oInstrument.oTiming.iSearch);
    SetState(READY);
    if (lCode != RC_OK)
        return lCode;
    const TargetT oTarget = ReadTarget();
    return oTarget.bThere && (!bInWorkingArea || IsInWorkingArea(oTarget)) ? RC_OK : AUT_NO_TARGET;
}

RetCodeT SimulatedAutC::fineAdjust()
{
    if (!m_oInstrument.oDevices.bQtk)
        return CPI::RC_NOT_OFFERED;
    JobsC::TurnC oTurn(m_oInstrument.oJobs);
    const RetCodeT lCode = oTurn.Wait(m_oInstrument.oTiming.iFineAdjust);
    return lCode != RC_OK ? lCode : ReadTarget().bThere ? RC_OK : ATA_NO_TARGET;
}

// --- Turning

RetCodeT SimulatedAutC::Turn(JobsC::TurnC& oTurn, double dHz, double dV)
{
    const TargetT oTarget = ReadTarget();
    const SimTimingT& oTiming = m_oInstrument.oTiming;
    const double dAngle = std::max(Difference(oTarget.dHz, dHz), Difference(oTarget.dV, dV));
    return oTurn.Wait(oTiming.iPositStart + (oTiming.dTurnSpeed > 0 ? dAngle / oTiming.dTurnSpeed * 1000 : 0));
}

RetCodeT SimulatedAutC::makePositioning(double dHz, double dV)
{
    if (!isMotorized())
        return CPI::RC_NOT_OFFERED;
    if (!std::isfinite(dHz) || !std::isfinite(dV))
        return CPI::RC_INVALID_VALUE;
    JobsC::TurnC oTurn(m_oInstrument.oJobs);
    return Turn(oTurn, dHz, dV);
}

RetCodeT SimulatedAutC::changeFace(bool)
{
    if (!isMotorized())
        return CPI::RC_NOT_OFFERED;
    return JobsC::TurnC(m_oInstrument.oJobs).Wait(m_oInstrument.oTiming.iChangeFace);
}

// Turns to one direction after the other until it is aborted.
RetCodeT SimulatedAutC::randomPositioningTest()
{
    if (!isMotorized())
        return CPI::RC_NOT_OFFERED;
    std::minstd_rand oRandom;
    std::uniform_real_distribution<double> oHz(0, FULL_CIRCLE), oV(0.5, 2.5);
    JobsC::TurnC oTurn(m_oInstrument.oJobs);
    RetCodeT lCode = RC_OK;
    while (lCode == RC_OK) {
        lCode = Turn(oTurn, oHz(oRandom), oV(oRandom));
        if (lCode == RC_OK)
            lCode = oTurn.Wait(100);
    }
    return lCode;
}

RetCodeT SimulatedAutC::setVelocity(double dHz, double dV)
{
    if (!isMotorized())
        return CPI::RC_NOT_OFFERED;
    if (!std::isfinite(dHz) || !std::isfinite(dV))
        return CPI::RC_INVALID_VALUE;
    const TargetT oTarget = ReadTarget();
    {
        const std::lock_guard oGuard(m_oMutex);
        if (m_dSpeedHz == 0 && m_dSpeedV == 0) {
            m_dHz = oTarget.dHz;
            m_dV = oTarget.dV;
        }
        m_dSpeedHz = dHz;
        m_dSpeedV = dV;
    }
    if (dHz == 0 && dV == 0)
        m_oVelocityTimer.stop();
    else if (!m_oVelocityTimer.isRunning())
        m_oVelocityTimer.start(VELOCITY_CYCLE, VELOCITY_CYCLE);
    return RC_OK;
}

RetCodeT SimulatedAutC::stopVelocityControl()
{
    return setVelocity(0, 0);
}

void SimulatedAutC::OnVelocity()
{
    double dHz, dV;
    {
        const std::lock_guard oGuard(m_oMutex);
        dHz = m_dHz = Wrap(m_dHz + m_dSpeedHz * VELOCITY_CYCLE / 1000);
        dV = m_dV = Wrap(m_dV + m_dSpeedV * VELOCITY_CYCLE / 1000);
    }
    WriteDirection(dHz, dV);
}

RetCodeT SimulatedAutC::getGearVersion(MOT_GEAR& eGear)
{
    eGear = MOT_GEAR(1);
    return RC_OK;
}

// --- Lock

RetCodeT SimulatedAutC::setLockStatus(ON_OFF_TYPE eState)
{
    m_oTmc.SetLockStatus(eState);
    return RC_OK;
}

RetCodeT SimulatedAutC::setPredictionDuration(uint8_t uiSeconds)
{
    const std::lock_guard oGuard(m_oMutex);
    m_uiPrediction = uiSeconds;
    return RC_OK;
}

RetCodeT SimulatedAutC::lockIn()
{
    if (!m_oInstrument.oDevices.bQtk || !isMotorized())
        return CPI::RC_NOT_OFFERED;
    const TargetT oTarget = ReadTarget();
    if (!oTarget.bConnected)
        return CPI::RC_FAILED;
    if (!oTarget.bThere)
        return AUT_NO_TARGET;
    SetState(LOCKED_IN);
    const int iCycle = std::max(1, m_oInstrument.oTiming.iAngleCycle);
    m_oLockTimer.start(iCycle, iCycle);
    return RC_OK;
}

RetCodeT SimulatedAutC::lockOut()
{
    m_oLockTimer.stop();
    SetState(READY);
    return RC_OK;
}

void SimulatedAutC::OnLock()
{
    const bool bThere = spotDetected();
    const auto oNow = std::chrono::steady_clock::now();
    StateT eState;
    {
        const std::lock_guard oGuard(m_oMutex);
        eState = m_eState;
        if (eState != LOCKED_IN && eState != PREDICTION && eState != RELOCKING)
            return; // a search runs
        if (bThere) {
            eState = LOCKED_IN;
        } else if (eState == LOCKED_IN) {
            m_oLostSince = oNow;
            eState = PREDICTION;
        } else if (oNow - m_oLostSince >= std::chrono::seconds(m_uiPrediction)) {
            eState = RELOCKING;
        }
    }
    SetState(eState);
}

} // namespace SEN
