#include "Sensorik/Nimbo/SimulatedTmc.h"

#include "Sensorik/Common/RetCode.h"
#include "Sensorik/Nimbo/Field/Scene.h"
#include "Toolbox/Angles.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace SEN {

namespace {
constexpr std::size_t MAX_RECORDS = 4096;
constexpr double MAX_TILT = 0.07 * UTL::GON; // range of the compensator

constexpr RetCodeT EDM_SIGNAL_WEAK = MakeRc(MOD_EDM, 4), EDM_SIGNAL_TOO_STRONG = MakeRc(MOD_EDM, 6),
                   EDM_NO_SIGNAL = MakeRc(MOD_EDM, 7), EDM_OUT_OF_RANGE = MakeRc(MOD_EDM, 0x32),
                   EDM_NOT_ALLOWED = MakeRc(MOD_EDM, 0x3A), TMC_NO_FULL_CORRECTION = MakeRc(MOD_TMC, 3),
                   TMC_ANGLE_NO_FULL_CORRECTION = MakeRc(MOD_TMC, 8);

// An EDM program is (kind - 2) * 10 + mode.
enum ModeT { FAST = 2, TRACKING = 3, AVERAGE = 5, SYNC_TRACKING = 6, PRECISE = 7 };
enum KindT { PRISM = 2, REFLECTORLESS = 3, LONG_RANGE = 4 };
unsigned Mode(EDM_MODE eProgram)
{
    return eProgram % 10;
}
unsigned Kind(EDM_MODE eProgram)
{
    return eProgram / 10 + 2;
}
bool IsContinuous(EDM_MODE eProgram)
{
    return Mode(eProgram) == TRACKING || Mode(eProgram) == SYNC_TRACKING;
}

int Duration(EDM_MODE eProgram, const SimTimingT& oTiming)
{
    switch (Mode(eProgram)) {
    case FAST:
        return oTiming.iDistFast;
    case PRECISE:
        return oTiming.iDistPrecise;
    case AVERAGE:
        return oTiming.iDistAveraged;
    case TRACKING:
    case SYNC_TRACKING:
        return oTiming.iDistContinuous;
    default:
        return oTiming.iDistStandard;
    }
}

double Range(EDM_MODE eProgram, unsigned uiReflectorlessClass)
{
    static constexpr double REFLECTORLESS_RANGES[] = {0, 100, 300, 500, 1000};
    switch (Kind(eProgram)) {
    case REFLECTORLESS:
        return REFLECTORLESS_RANGES[std::min(uiReflectorlessClass, 4u)];
    case LONG_RANGE:
        return 12000;
    default:
        return 3500;
    }
}

double PrismConstant(TMC_AIM_TYPE eType)
{
    static constexpr double CONSTANTS[] = {0, 0, 0.0175, 0.0231, 0.0344, 0.0344, 0.03, 0.0344, 0, 0, 0.0281};
    return eType < std::size(CONSTANTS) ? CONSTANTS[eType] : 0;
}

bool IsLevel(const TargetT& oTarget)
{
    return std::hypot(oTarget.dInclineLong, oTarget.dInclineCross) <= MAX_TILT;
}

unsigned long Datum(RetCodeT lCode)
{
    return static_cast<unsigned long>(lCode);
}
} // namespace

TargetT InstrumentT::Look() const
{
    const std::lock_guard oGuard(m_oMutex);
    return ReadTarget(m_strFollowed);
}

void InstrumentT::Follow(const std::string& strPrism)
{
    const std::lock_guard oGuard(m_oMutex);
    m_strFollowed = strPrism;
}

SimulatedTmcC::SimulatedTmcC(InstrumentT& oInstrument)
    : m_oInstrument(oInstrument),
      m_oAngleTimer(oInstrument.oWorker, [this] { OnAngle(); }),
      m_oDistanceTimer(oInstrument.oWorker, [this] { OnDistance(); })
{}

void SimulatedTmcC::Stop()
{
    stopDist(false);
    stopAngle();
}

template <class T>
RetCodeT SimulatedTmcC::Get(T ConfigT::*pMember, T& oValue) const
{
    const std::lock_guard oGuard(m_oMutex);
    oValue = m_oConfig.*pMember;
    return RC_OK;
}

template <class T>
RetCodeT SimulatedTmcC::Set(T ConfigT::*pMember, const T& oValue)
{
    const std::lock_guard oGuard(m_oMutex);
    m_oConfig.*pMember = oValue;
    return RC_OK;
}

// --- Angles and inclination

RetCodeT SimulatedTmcC::startAngle()
{
    {
        const std::lock_guard oGuard(m_oMutex);
        if (std::exchange(m_bAnglesOn, true))
            return RC_OK;
    }
    m_oAngleTimer.start(1, std::max(1, m_oInstrument.oTiming.iAngleCycle));
    return RC_OK;
}

RetCodeT SimulatedTmcC::stopAngle()
{
    m_oAngleTimer.stop();
    const std::lock_guard oGuard(m_oMutex);
    m_bAnglesOn = false;
    return RC_OK;
}

void SimulatedTmcC::OnAngle()
{
    const TargetT oTarget = m_oInstrument.Look();
    if (!oTarget.bConnected)
        return;
    uint16_t unHandle;
    RetCodeT lCode;
    {
        const std::lock_guard oGuard(m_oMutex);
        unHandle = AddRecord(oTarget);
        lCode = m_oRecords.back().lCode;
    }
    NotifyChanges(oTarget);
    m_oMeasSubject.Notify(unHandle, Datum(lCode));
}

void SimulatedTmcC::NotifyChanges(const TargetT& oTarget)
{
    const uint16_t unFace = oTarget.oSight.IsFace2();
    bool bFace, bIncline;
    uint16_t unIncline;
    {
        const std::lock_guard oGuard(m_oMutex);
        unIncline = InclineState(oTarget);
        bFace = std::exchange(m_unFace, unFace) != unFace;
        bIncline = std::exchange(m_unInclineState, unIncline) != unIncline;
    }
    if (bFace)
        m_oFaceSubject.Notify(unFace, 0);
    if (bIncline)
        m_oInclineSubject.Notify(unIncline, 0);
}

// 0 off, 1 good, 2 out of range.
uint16_t SimulatedTmcC::InclineState(const TargetT& oTarget) const
{
    if (!m_oConfig.oSwitch.eInclineCorr)
        return 0;
    return IsLevel(oTarget) ? 1 : 2;
}

uint16_t SimulatedTmcC::AddRecord(const TargetT& oTarget)
{
    static constexpr double JITTER[] = {0, 1e-7, 0, -1e-7};
    const double dJitter = JITTER[m_uiJitter++ % 4];
    m_unLastHandle = m_unLastHandle >= NEWEST - 1 ? 1 : m_unLastHandle + 1;
    const uint16_t unState = InclineState(oTarget);
    m_oRecords.push_back({.unHandle = m_unLastHandle,
                          .unInclineState = unState,
                          .lCode = unState == 2 ? TMC_ANGLE_NO_FULL_CORRECTION : RC_OK,
                          .dHz = WrapAngle(oTarget.oSight.dHz + dJitter),
                          .dV = std::abs(oTarget.oSight.dV + dJitter),
                          .dInclineLong = oTarget.dInclineLong + dJitter,
                          .dInclineCross = oTarget.dInclineCross + dJitter,
                          .oHeld = m_oHeld});
    if (m_oRecords.size() > MAX_RECORDS)
        m_oRecords.pop_front();
    return m_unLastHandle;
}

RetCodeT SimulatedTmcC::MeasAngleOfAim(double& dHz, double& dV, double& dLength, double& dCross)
{
    const TargetT oTarget = m_oInstrument.Look();
    if (!oTarget.bConnected)
        return CPI::RC_FAILED;
    dHz = oTarget.oSight.dHz;
    dV = oTarget.oSight.dV;
    dLength = oTarget.dInclineLong;
    dCross = oTarget.dInclineCross;
    return RC_OK;
}

uint16_t SimulatedTmcC::getFace()
{
    return m_oInstrument.Look().oSight.IsFace2();
}

uint16_t SimulatedTmcC::getInclineState()
{
    const TargetT oTarget = m_oInstrument.Look();
    const std::lock_guard oGuard(m_oMutex);
    return InclineState(oTarget);
}

bool SimulatedTmcC::getInclineResult(uint16_t, double& dLength, double& dCross)
{
    double dHz, dV;
    return MeasAngleOfAim(dHz, dV, dLength, dCross) == RC_OK;
}

RetCodeT SimulatedTmcC::setAutoModeOnlyFastInc(bool bOn)
{
    return Set(&ConfigT::bFastInclineOnly, bOn);
}

RetCodeT SimulatedTmcC::getAutoModeOnlyFastInc(bool& bOn)
{
    return Get(&ConfigT::bFastInclineOnly, bOn);
}

// --- Lights

RetCodeT SimulatedTmcC::setLightMode(TMC::LightT eLight, TMC::LightModeT eMode)
{
    if (eMode > TMC::LM_ON)
        return CPI::RC_INVALID_VALUE;
    if (getLightMode(eLight) == TMC::LM_NOT_AVAILABLE)
        return CPI::RC_NOT_OFFERED;
    {
        const std::lock_guard oGuard(m_oMutex);
        m_aeLights[eLight] = eMode;
    }
    m_oLightSubject.Notify(static_cast<unsigned short>(eLight), eMode);
    return RC_OK;
}

TMC::LightModeT SimulatedTmcC::getLightMode(TMC::LightT eLight)
{
    const DevicesT& oDevices = m_oInstrument.oDevices;
    const bool abFitted[] = {oDevices.bLaserPointer, oDevices.bGuideLight, oDevices.bLaserGuide, true, true};
    if (eLight >= std::size(abFitted) || !abFitted[eLight])
        return TMC::LM_NOT_AVAILABLE;
    const std::lock_guard oGuard(m_oMutex);
    return m_aeLights[eLight];
}

// --- Distances

RetCodeT SimulatedTmcC::startDist()
{
    m_oDistanceTimer.stop();
    const TargetT oTarget = m_oInstrument.Look();
    if (!oTarget.bConnected) {
        m_oInstrument.fnCheckConnection();
        return CPI::RC_FAILED;
    }
    int iDuration;
    bool bRecognises;
    {
        const std::lock_guard oGuard(m_oMutex);
        m_eRun = RUN_DISTANCE;
        m_eRunProgram = m_oConfig.eProgram;
        m_vecAveraged.clear();
        iDuration = std::max(1, Duration(m_oConfig.eProgram, m_oInstrument.oTiming));
        bRecognises = Recognises(m_oConfig.eProgram);
    }
    if (bRecognises)
        CentreOn(oTarget.strPrism);
    m_oDistanceTimer.start(iDuration, iDuration);
    return RC_OK;
}

RetCodeT SimulatedTmcC::stopDist(bool bClear)
{
    m_oDistanceTimer.stop();
    const std::lock_guard oGuard(m_oMutex);
    m_eRun = RUN_NOTHING;
    m_oTestValue.reset();
    if (bClear) {
        m_oHeld = {};
        if (!m_oRecords.empty())
            m_oRecords.back().oHeld = {};
    }
    return RC_OK;
}

EDM_MODE SimulatedTmcC::GetProgram() const
{
    return m_eRun == RUN_DISTANCE ? m_eRunProgram : m_oConfig.eProgram;
}

bool SimulatedTmcC::Recognises(EDM_MODE eProgram) const
{
    return m_oConfig.eQtk && Kind(eProgram) == PRISM;
}

std::optional<double> SimulatedTmcC::SlopeTo(const TargetT& oTarget) const
{
    return Kind(GetProgram()) == REFLECTORLESS ? oTarget.odSurface : oTarget.odPrism;
}

double SimulatedTmcC::GridScale() const
{
    const TMC_PPM_CORR& oPpm = m_oConfig.oPpm;
    return 1 + (oPpm.dPpmI + oPpm.dPpmR + oPpm.dPpmP) * 1e-6;
}

RetCodeT SimulatedTmcC::CheckDistance(const TargetT& oTarget) const
{
    const std::optional<double> odSlope = SlopeTo(oTarget);
    const EDM_MODE eProgram = GetProgram();
    if (!oTarget.bConnected)
        return CPI::RC_FAILED;
    if (!odSlope)
        return EDM_NO_SIGNAL;
    if (oTarget.dSignal < 5)
        return EDM_SIGNAL_WEAK;
    if (oTarget.dSignal > 100)
        return EDM_SIGNAL_TOO_STRONG;
    if (m_oConfig.dMaxDistance > 0 && *odSlope > m_oConfig.dMaxDistance)
        return EDM_NOT_ALLOWED;
    if (*odSlope > Range(eProgram, m_oInstrument.oDevices.uiReflectorlessClass))
        return EDM_OUT_OF_RANGE;
    return InclineState(oTarget) == 2 ? TMC_NO_FULL_CORRECTION : RC_OK;
}

// Corrects the slope distance of now for the air, averages it where the program says so, and holds the result.
void SimulatedTmcC::HoldDistance(const TargetT& oTarget)
{
    const double dSlope = *SlopeTo(oTarget) * (1 + m_oConfig.oPpm.dPpmA * 1e-6);
    if (Mode(GetProgram()) != AVERAGE)
        m_vecAveraged.clear();
    m_vecAveraged.push_back(dSlope);

    const auto dCount = static_cast<double>(m_vecAveraged.size());
    double dMean = 0, dSquares = 0;
    for (const double d : m_vecAveraged)
        dMean += d / dCount;
    for (const double d : m_vecAveraged)
        dSquares += (d - dMean) * (d - dMean);
    m_oHeld.oReduced = ReduceSlope(dMean, oTarget.oSight.dV, m_oConfig.oRefraction);
    m_oHeld.dVariance = dCount > 1 ? dSquares / (dCount - 1) : 0;
    m_oHeld.unCount = static_cast<uint16_t>(m_vecAveraged.size());
}

void SimulatedTmcC::OnDistance()
{
    TargetT oTarget = m_oInstrument.Look();
    if (!oTarget.bConnected)
        m_oInstrument.fnCheckConnection();
    uint16_t unHandle;
    RetCodeT lCode;
    bool bGoesOn;
    {
        const std::lock_guard oGuard(m_oMutex);
        if (m_eRun == RUN_NOTHING)
            return;
        if (m_eRun != RUN_DISTANCE) {
            OnTest(oTarget);
            unHandle = AddRecord(oTarget);
            lCode = RC_OK;
            bGoesOn = true;
        } else {
            const EDM_MODE eProgram = GetProgram();
            if (oTarget.bConnected && IsContinuous(eProgram) && m_oInstrument.bLocked &&
                (!SlopeTo(oTarget) || !m_oInstrument.bOnTarget))
                return; // goes on when the telescope stands on the followed prism again
            if (Recognises(eProgram) && !IsContinuous(eProgram) && !oTarget.bAimedAt)
                oTarget.odPrism.reset(); // it has moved since it was centred
            lCode = CheckDistance(oTarget);
            const bool bUsable = lCode == RC_OK || lCode == TMC_NO_FULL_CORRECTION;
            m_oHeld = {.dV = oTarget.oSight.dV, .eProgram = eProgram, .lCode = lCode, .bMeasured = true};
            if (bUsable)
                HoldDistance(oTarget);
            bGoesOn = bUsable && (IsContinuous(eProgram) ||
                                  (Mode(eProgram) == AVERAGE && m_vecAveraged.size() < m_oConfig.unAverageLimit));
            unHandle = AddRecord(oTarget);
            if (!bGoesOn)
                m_eRun = RUN_NOTHING;
        }
    }
    if (!bGoesOn)
        m_oDistanceTimer.stop();
    m_oDistSubject.Notify(unHandle, Datum(lCode));
}

bool SimulatedTmcC::IsTrackDistance()
{
    const std::lock_guard oGuard(m_oMutex);
    return m_eRun == RUN_DISTANCE && IsContinuous(m_eRunProgram);
}

bool SimulatedTmcC::IsDistanceMeasurementRunning()
{
    const std::lock_guard oGuard(m_oMutex);
    return m_eRun == RUN_DISTANCE;
}

RetCodeT SimulatedTmcC::StartTest(RunT eRun)
{
    m_oDistanceTimer.stop();
    {
        const std::lock_guard oGuard(m_oMutex);
        m_eRun = eRun;
        m_oTestValue.reset();
    }
    const int iPeriod = std::max(1, m_oInstrument.oTiming.iEdmTest);
    m_oDistanceTimer.start(iPeriod, iPeriod);
    return RC_OK;
}

void SimulatedTmcC::OnTest(const TargetT& oTarget)
{
    m_oTestValue = m_eRun == RUN_FREQUENCY ? 1.0e8 : SlopeTo(oTarget) ? oTarget.dSignal : 0;
}

bool SimulatedTmcC::getEdmResult(double& dValue)
{
    const std::lock_guard oGuard(m_oMutex);
    dValue = m_oTestValue.value_or(0);
    return m_oTestValue.has_value();
}

RetCodeT SimulatedTmcC::setHandDist(double dHorizontal)
{
    if (!(dHorizontal > 0) || !std::isfinite(dHorizontal))
        return CPI::RC_INVALID_VALUE;
    const TargetT oTarget = m_oInstrument.Look();
    const std::lock_guard oGuard(m_oMutex);
    const ReducedT oReduced = ReduceHorizontal(dHorizontal / GridScale(), oTarget.oSight.dV, m_oConfig.oRefraction);
    if (!std::isfinite(oReduced.dSlope))
        return CPI::RC_INVALID_VALUE;
    m_oHeld = {.oReduced = oReduced,
               .dV = oTarget.oSight.dV,
               .unCount = 1,
               .eProgram = m_oConfig.eProgram,
               .bMeasured = true,
               .bByHand = true};
    if (m_oRecords.empty())
        AddRecord(oTarget);
    m_oRecords.back().oHeld = m_oHeld;
    return RC_OK;
}

RetCodeT SimulatedTmcC::getAvgInfo(TMC_DIST_AVERAGE& oInfo)
{
    const std::lock_guard oGuard(m_oMutex);
    if (!m_oHeld.IsValid())
        return CPI::RC_INVALID_VALUE;
    oInfo = {};
    oInfo.unAvgCnt = m_oHeld.unCount;
    oInfo.dAvgDist = m_oHeld.oReduced.dSlope;
    oInfo.dVarianzDist = m_oHeld.dVariance;
    return RC_OK;
}

// --- Records

// The simulated telescope jumps: what is stored right after a turn must not have the direction of the cycle before.
bool SimulatedTmcC::HasTurned(const TargetT& oTarget) const
{
    return oTarget.bConnected && !m_oRecords.empty() &&
           !IsSameReading({m_oRecords.back().dHz, m_oRecords.back().dV}, oTarget.oSight);
}

uint16_t SimulatedTmcC::getLastMeasHandle()
{
    const TargetT oTarget = m_oInstrument.Look();
    std::unique_lock oLock(m_oMutex);
    if (!m_bAnglesOn || !HasTurned(oTarget))
        return m_unLastHandle;
    const uint16_t unHandle = AddRecord(oTarget);
    oLock.unlock();
    NotifyChanges(oTarget);
    return unHandle;
}

const SimulatedTmcC::RecordT* SimulatedTmcC::FindRecord(uint16_t unHandle) const
{
    if (unHandle == NEWEST)
        return &m_oRecords.back();
    const auto oFound = std::find_if(m_oRecords.rbegin(), m_oRecords.rend(),
                                     [=](const RecordT& oRecord) { return oRecord.unHandle == unHandle; });
    return oFound == m_oRecords.rend() ? nullptr : &*oFound;
}

RetCodeT SimulatedTmcC::getMeasurement(bool bRunning, uint16_t unHandle, TMC::TMC_INTERFACE_MEASURMENT_DATA& oData)
{
    const TargetT oTarget = m_oInstrument.Look();
    if (unHandle == NEWEST && oTarget.bConnected)
        NotifyChanges(oTarget);
    const std::lock_guard oGuard(m_oMutex);
    // Without the stream, or ahead of it, nobody else makes a record of now.
    if (unHandle == NEWEST && (!m_bAnglesOn || m_oRecords.empty() || HasTurned(oTarget)))
        AddRecord(oTarget);
    const RecordT* poRecord = FindRecord(unHandle);
    if (!poRecord)
        return CPI::RC_INVALID_VALUE;

    const HeldT& oHeld = poRecord->oHeld;
    double dV = poRecord->dV;
    ReducedT oReduced = oHeld.oReduced;
    if (oHeld.IsValid()) {
        const ReducedT oNow = ReduceHorizontal(oReduced.dHorizontal, dV, m_oConfig.oRefraction);
        // Near the zenith the jitter alone would change a slope distance that follows the vertical angle.
        if (bRunning && std::isfinite(oNow.dSlope) && !IsSameReading({0, dV}, {0, oHeld.dV}))
            oReduced = oNow;
        else
            dV = oHeld.dV;
    }
    const EDM_MODE eProgram = oHeld.bMeasured ? oHeld.eProgram : m_oConfig.eProgram;
    const bool bFace2 = DirectionT{poRecord->dHz, dV}.IsFace2();
    oData = {};
    oData.Ang = {.bValid = true,
                 .RetCode = poRecord->lCode,
                 .dHz = poRecord->dHz,
                 .dV = dV,
                 .bHzCorrected = m_oConfig.oSwitch.eCollimationCorr != 0,
                 .bIsLeftRotating = false,
                 .eFace = bFace2};
    oData.Inc = {.IncState = poRecord->unInclineState,
                 .dLength = poRecord->dInclineLong,
                 .dCross = poRecord->dInclineCross,
                 .bIsInclineCalc = poRecord->unInclineState == 1,
                 .bIsInclineOff = poRecord->unInclineState == 0};
    oData.Edm = {.fReflectorHeight = static_cast<float>(m_oConfig.oHeight.dHr),
                 .fReflectorConst = static_cast<float>(m_oConfig.dPrismConstant),
                 .eEdmKind = static_cast<uint16_t>(Kind(eProgram)),
                 .eEDMMode = static_cast<uint16_t>(Mode(eProgram))};
    oData.Ata = {.eQtkMode = static_cast<uint16_t>(!m_oConfig.eQtk   ? 0
                                                   : m_oConfig.eLock ? 2
                                                                     : 1),
                 .bValid = m_oInstrument.oDevices.bQtk};
    const TMC_OFFSETDIST& oOffset = m_oConfig.oOffset;
    oData.Offset = {.bValid = true,
                    .dLengthVal = oOffset.dLengthVal,
                    .dCrossVal = oOffset.dCrossVal,
                    .dHeightVal = oOffset.dHeightVal};
    oData.Acc = {.dAbsDistAcc = m_oConfig.dAbsAccuracy, .dRelDistAcc = m_oConfig.dRelAccuracy};
    oData.Dist.RetCode = oHeld.lCode;
    if (!oHeld.IsValid())
        return RC_OK;

    const TMC_STATION& oStation = m_oConfig.oStation;
    const double dHorizontal = oReduced.dHorizontal * GridScale();
    const double dHeightDiff = oStation.dHi + oReduced.dHeightDiff - m_oConfig.oHeight.dHr;
    oData.Dist = {.bNewDistance = true,
                  .bHandSlopeDist = oHeld.bByHand,
                  .RetCode = oHeld.lCode,
                  .dSD = oReduced.dSlope,
                  .dHDiff = dHeightDiff,
                  .dHD = dHorizontal,
                  .eDistBeep = 0,
                  .unAvgInfoCnt = oHeld.unCount,
                  .dAvgInfoVarianzDist = oHeld.dVariance};
    const double dAzimuth = poRecord->dHz + m_oConfig.dDeltaAzimuth + (bFace2 ? std::numbers::pi : 0);
    const double dAhead = dHorizontal + oOffset.dLengthVal * GridScale(), dRight = oOffset.dCrossVal * GridScale();
    oData.Coord = {.bValid = true,
                   .dE = oStation.dE0 + dAhead * std::sin(dAzimuth) + dRight * std::cos(dAzimuth),
                   .dN = oStation.dN0 + dAhead * std::cos(dAzimuth) - dRight * std::sin(dAzimuth),
                   .dH = oStation.dH0 + dHeightDiff + oOffset.dHeightVal};
    return RC_OK;
}

// --- Configuration

RetCodeT SimulatedTmcC::getStation(TMC_STATION& oStation)
{
    return Get(&ConfigT::oStation, oStation);
}
RetCodeT SimulatedTmcC::setStation(const TMC_STATION& oStation)
{
    return Set(&ConfigT::oStation, oStation);
}
RetCodeT SimulatedTmcC::getAtmCorr(TMC_ATMOS_TEMPERATURE& oAtmosphere)
{
    return Get(&ConfigT::oAtmosphere, oAtmosphere);
}

RetCodeT SimulatedTmcC::setAtmCorr(const TMC_ATMOS_TEMPERATURE& oAtmosphere)
{
    double dPpm;
    if (!getMath().atmCorr(oAtmosphere.dPressure, oAtmosphere.dDryTemperature, oAtmosphere.dWetTemperature, dPpm))
        return CPI::RC_INVALID_VALUE;
    const std::lock_guard oGuard(m_oMutex);
    m_oConfig.oAtmosphere = oAtmosphere;
    m_oConfig.oPpm.dPpmA = dPpm;
    return RC_OK;
}

RetCodeT SimulatedTmcC::setGeomProjection(const TMC_GEOM_PROJECTION& oProjection)
{
    double dPpm;
    if (!getMath().geomProjection(oProjection.dProjectionSpace, oProjection.dProjectionScale, oProjection.dEarthRadius,
                                  dPpm))
        return CPI::RC_INVALID_VALUE;
    const std::lock_guard oGuard(m_oMutex);
    m_oConfig.oPpm.dPpmP = dPpm;
    return RC_OK;
}

RetCodeT SimulatedTmcC::setRefractiveCorr(const TMC_REFRACTION& oRefraction)
{
    return Set(&ConfigT::oRefraction, oRefraction);
}
RetCodeT SimulatedTmcC::getDistPpm(TMC_PPM_CORR& oPpm)
{
    return Get(&ConfigT::oPpm, oPpm);
}
RetCodeT SimulatedTmcC::setDistPpm(const TMC_PPM_CORR& oPpm)
{
    return Set(&ConfigT::oPpm, oPpm);
}
RetCodeT SimulatedTmcC::setAngleHzOffset(double dOffset)
{
    return Set(&ConfigT::dHzOffset, dOffset);
}
RetCodeT SimulatedTmcC::getAngleHzOffset(double& dOffset)
{
    return Get(&ConfigT::dHzOffset, dOffset);
}
RetCodeT SimulatedTmcC::setDeltaAzimut(double dDelta)
{
    return Set(&ConfigT::dDeltaAzimuth, dDelta);
}
RetCodeT SimulatedTmcC::setPrismCorr(double dConstant)
{
    return Set(&ConfigT::dPrismConstant, dConstant);
}

// The types 0 and 8 are the user's own, whose constant came before.
RetCodeT SimulatedTmcC::setPrismType(TMC_AIM_TYPE eType)
{
    return eType == 0 || eType == 8 ? RC_OK : Set(&ConfigT::dPrismConstant, PrismConstant(eType));
}

RetCodeT SimulatedTmcC::setAbsDistAcc(double dMetres)
{
    return Set(&ConfigT::dAbsAccuracy, dMetres);
}
RetCodeT SimulatedTmcC::getAbsDistAcc(double& dMetres)
{
    return Get(&ConfigT::dAbsAccuracy, dMetres);
}
RetCodeT SimulatedTmcC::setRelDistAcc(double dPpm)
{
    return Set(&ConfigT::dRelAccuracy, dPpm);
}
RetCodeT SimulatedTmcC::getRelDistAcc(double& dPpm)
{
    return Get(&ConfigT::dRelAccuracy, dPpm);
}

RetCodeT SimulatedTmcC::setEdmMode(EDM_MODE eProgram)
{
    const bool bPrism = Kind(eProgram) == PRISM;
    return bPrism || m_oInstrument.oDevices.uiReflectorlessClass > 0 ? Set(&ConfigT::eProgram, eProgram)
                                                                     : CPI::RC_NOT_OFFERED;
}

RetCodeT SimulatedTmcC::setAvgCounterLimit(uint16_t unLimit)
{
    return Set(&ConfigT::unAverageLimit, unLimit);
}
RetCodeT SimulatedTmcC::setHeight(const TMC_HEIGHT& oHeight)
{
    return Set(&ConfigT::oHeight, oHeight);
}
RetCodeT SimulatedTmcC::setQtkStatus(ON_OFF_TYPE eState)
{
    return Set(&ConfigT::eQtk, eState);
}
void SimulatedTmcC::SetLockStatus(ON_OFF_TYPE eState)
{
    Set(&ConfigT::eLock, eState);
}
RetCodeT SimulatedTmcC::getAngSwitch(TMC_ANG_SWITCH& oSwitch)
{
    return Get(&ConfigT::oSwitch, oSwitch);
}

RetCodeT SimulatedTmcC::setAngSwitch(const TMC_ANG_SWITCH& oSwitch)
{
    Set(&ConfigT::oSwitch, oSwitch);
    NotifyChanges(m_oInstrument.Look());
    return RC_OK;
}

RetCodeT SimulatedTmcC::setOffsetDist(const TMC_OFFSETDIST& oOffset)
{
    return Set(&ConfigT::oOffset, oOffset);
}
void SimulatedTmcC::SetMaxDistance(double dMetres)
{
    Set(&ConfigT::dMaxDistance, dMetres);
}

// --- Determination of the instrument errors: one measurement in each face

RetCodeT SimulatedTmcC::adjInit()
{
    const std::lock_guard oGuard(m_oMutex);
    m_ooAdjustSight.reset();
    m_ooDetermined.reset();
    return RC_OK;
}

RetCodeT SimulatedTmcC::adjMeasurePoint(bool& bComplete)
{
    JobsC::TurnC oTurn(m_oInstrument.oJobs);
    if (const RetCodeT lCode = oTurn.Wait(m_oInstrument.oTiming.iFineAdjust); lCode != RC_OK)
        return lCode;
    const TargetT oTarget = m_oInstrument.Look();
    if (!oTarget.bConnected)
        return CPI::RC_FAILED;
    if (!IsLevel(oTarget))
        return TMC_ANGLE_NO_FULL_CORRECTION;
    const std::lock_guard oGuard(m_oMutex);
    if (const auto ooFirst = std::exchange(m_ooAdjustSight, oTarget.oSight))
        m_ooDetermined = DetermineErrors(m_oErrors, *ooFirst, oTarget.oSight);
    bComplete = m_ooDetermined.has_value();
    return RC_OK;
}

RetCodeT SimulatedTmcC::adjGet(double& dHzCollimation, double& dTiltingAxis, double& dVIndex, double& dLength,
                               double& dCross)
{
    const std::lock_guard oGuard(m_oMutex);
    if (!m_ooDetermined)
        return CPI::RC_INVALID_VALUE;
    const AxisErrorsT& o = *m_ooDetermined;
    std::tie(dHzCollimation, dTiltingAxis, dVIndex, dLength, dCross) =
        std::tie(o.dHzCollimation, o.dTiltingAxis, o.dVIndex, o.dLength, o.dCross);
    return RC_OK;
}

RetCodeT SimulatedTmcC::adjSet(double dHzCollimation, double dTiltingAxis, double dVIndex, double dLength,
                               double dCross)
{
    const std::lock_guard oGuard(m_oMutex);
    m_ooDetermined = m_oErrors = {dHzCollimation, dTiltingAxis, dVIndex, dLength, dCross};
    return RC_OK;
}

} // namespace SEN
