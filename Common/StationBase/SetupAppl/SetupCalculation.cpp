#include "Appframe/Shell/Message.h"
#include "Baselink/Resources.h"
#include "Common/StationBase/SetupAppl/SetupHelper.h"
#include "Common/StationBase/SetupAppl/SetupModel.h"
#include "Numerix/Angle.h"
#include "Numerix/Inverse.h"
#include "Numerix/Measurement.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"

#include <cmath>
#include <numbers>

namespace WBL {
namespace {
using SDI::CrsC;
using SDI::PositionC;

void Tell(unsigned long message)
{
    ABL::ShowMessage(ABL::MsgDefC(message, 0));
}

void TellFailure(MAT::ResultT result)
{
    const bool isTooFew = result == MAT::RC_TOO_FEW || result == MAT::RC_NO_CONVERGENCE || result == MAT::RC_SINGULAR;
    Tell(isTooFew ? MSG::TooFewTargets : MSG::SetupNotComputed);
}

WPI::CorrectionC ReadCorrection()
{
    WPI::CorrectionC correction;
    correction.Get();
    return correction;
}

PositionC MakeLocal(const PositionC& known, double north, double east)
{
    PositionC local(SDI::LOCAL_GRID, {north, east, 0});
    local.SetQuality(known.GetQuality());
    local.SetInstrumentGroup(PositionC::IG_TotalStation);
    local.SetCoordinateClass(PositionC::CC_Measured);
    local.SetCoordinateSubClass(PositionC::CSC_TotalStation);
    local.SetCoordinateSourcePos(PositionC::CS_SetupLocal);
    local.SetCoordinateSourceHgt(PositionC::CS_SetupLocal);
    return local;
}
} // namespace

StringC SetupTargetT::GetUseText() const
{
    if (eUse == TU_None)
        return RSC::LoadTxt(0, TXT::NO);
    return eUse == TU_3D ? L"3D" : eUse == TU_2D ? L"2D" : L"1D";
}

bool SetupModelC::CalcInverse(const PositionC& station, const PositionC& target)
{
    const auto result = MAT::Inverse(m_dInverseAzimuth, m_dInverseResult2, m_dInverseSlopeDistance,
                                     m_dInverseHzDistance, m_dInverseHeightDifference, station, target);
    m_dInverseAzimuth = MAT::AdjustAngle(m_dInverseAzimuth);
    m_bHzAvailable = m_bDistanceAvailable = result == MAT::RC_POSITION_HEIGHT || result == MAT::RC_POSITION;
    m_bHeightAvailable = result == MAT::RC_POSITION_HEIGHT || result == MAT::RC_HEIGHT_ONLY;
    if (result == MAT::RC_POSITION)
        m_dInverseHeightDifference = 0;
    return m_bHzAvailable || m_bHeightAvailable;
}

void SetupModelC::PrepareTargets(bool position)
{
    short slot = 0;
    for (auto& target : m_oTargets) {
        const bool takesPart = position ? target.HasPosition() : target.HasHeight();
        target.nCalcIndex = -1;
        if (!takesPart || static_cast<std::size_t>(slot) == MAX_TARGETS)
            continue;
        m_aoTargetMeas[slot] = MAT::ReduceToPoint(target.oMeasData);
        m_aoTargetPos[slot] = target.oTargetPosition;
        target.nCalcIndex = slot++;
    }
}

void SetupModelC::StoreResiduals(bool position)
{
    for (auto& target : m_oTargets) {
        const auto slot = target.nCalcIndex;
        if (slot < 0)
            continue;
        if (!position) {
            target.oResidualHeight = m_aoResidualHeight[slot];
            continue;
        }
        target.oResidualHz = m_aoResidualHz[slot];
        target.oResidualDist = m_aoResidualDist[slot];
        target.dDeltaEast = m_adDeltaEast[slot];
        target.dDeltaNorth = m_adDeltaNorth[slot];
    }
}

// The transformation knows no limits; its residuals are held to those of the adjustment.
void SetupModelC::FlagResiduals()
{
    const auto config = ReadSetupSettings();
    for (auto& target : m_oTargets) {
        const double across = target.oResidualHz.value * target.oMeasData.GetHorizontalDistance();
        target.oResidualHz.overLimit = std::abs(across) > config.dPosAccTarget;
        target.oResidualDist.overLimit = std::abs(target.oResidualDist.value) > config.dPosAccTarget;
        target.oResidualHeight.overLimit = std::abs(target.oResidualHeight.value) > config.dHtAccTarget;
    }
}

bool SetupModelC::HasEnoughTargets() const
{
    const auto used = CountTargets(false, false);
    const auto distances = std::ranges::count_if(m_oTargets, [](const SetupTargetT& target) {
        return target.eUse != SetupTargetT::TU_None && target.oMeasData.IsSlopeDistValid();
    });
    return m_lMethod == ME_OriHeightTransfer ? used >= 1 : used >= 3 || (used == 2 && distances >= 1);
}

void SetupModelC::ClearResult()
{
    m_nResultState = 0;
    m_bHeightsComputed = false;
    m_dScale = 1;
    m_oStationPosition = m_oInstrumentSetup.GetStationPosition();
    m_oSetupData = m_oInstrumentSetup;
    for (auto& target : m_oTargets) {
        target.oResidualHz = target.oResidualDist = target.oResidualHeight = {};
        target.dDeltaEast = target.dDeltaNorth = 0;
    }
    m_aoResidualHz = m_aoResidualDist = m_aoResidualHeight = {};
    m_adDeltaEast = m_adDeltaNorth = {};
    UpdateResultFlags();
}

double SetupModelC::GetOrientationChange() const
{
    if (!m_bOrientationAvailable)
        return 0;
    return MAT::CalcDirectionDifference(m_oInstrumentSetup.GetHorizOrientationCorrection(),
                                        m_oSetupData.GetHorizOrientationCorrection());
}

short SetupModelC::CountTargets(bool position, bool height) const
{
    return static_cast<short>(std::ranges::count_if(m_oTargets, [&](const SetupTargetT& target) {
        if (!position && !height)
            return target.eUse != SetupTargetT::TU_None;
        return position && !height ? target.HasPosition() : target.HasHeight();
    }));
}

void SetupModelC::UpdateResultFlags()
{
    long directions = 0;
    long distances = 0;
    long heights = 0;
    for (auto& target : m_oTargets) {
        target.eUseCalculated = target.eUse;
        directions += target.HasPosition();
        distances += target.HasPosition() && target.oMeasData.IsHorizontalDistValid();
        heights += target.HasHeight() && target.oMeasData.IsHorizontalDistValid();
    }
    const bool hasResult = m_nResultState > 0;
    const bool usesScale = ReadSetupSettings().bUseScale && distances > 0;
    if (m_lMethod == ME_OriHeightTransfer) {
        m_bHzResidualsAvailable = directions >= 2 && hasResult;
        m_bPosResidualsAvailable = false;
        m_bHeightResidualsAvailable = heights > 1 && m_bHeightsComputed;
        m_bScaleAvailable = usesScale && hasResult;
        m_bStationHeightAvailable = heights > 0 && m_bHeightsComputed;
    } else {
        const long observations = directions + distances;
        const long unknowns = usesScale ? 4 : 3;
        m_bHzResidualsAvailable = m_bPosResidualsAvailable = observations > unknowns && hasResult;
        m_bHeightResidualsAvailable = observations >= unknowns && heights > 1 && m_bHeightsComputed;
        m_bScaleAvailable = usesScale && observations >= unknowns && hasResult;
        m_bStationHeightAvailable = m_bHeightsComputed;
    }
    m_bOrientationAvailable = directions > 0 && hasResult;
}

bool SetupModelC::CalcLocalResection()
{
    constexpr double MIN_ANGLE = 15 * std::numbers::pi / 200;
    ClearResult();
    PrepareTargets(true);
    m_nTargetsUsed = CountTargets(true, false);
    if (m_nTargetsUsed < 2) {
        Tell(MSG::TooFewTargets);
        return false;
    }
    const double angle = std::abs(
        MAT::CalcDirectionDifference(m_aoTargetMeas[0].GetHorizontalAngle(), m_aoTargetMeas[1].GetHorizontalAngle()));
    if (angle < MIN_ANGLE) {
        Tell(MSG::SetupNotComputed);
        return false;
    }

    double azimuth = 0;
    double zenith = 0;
    double slope = 0;
    double heightDiff = 0;
    auto result =
        MAT::Inverse(azimuth, zenith, slope, m_dLocalBaseDistance, heightDiff, m_aoTargetPos[0], m_aoTargetPos[1]);
    if (result != MAT::RC_POSITION && result != MAT::RC_POSITION_HEIGHT) {
        TellFailure(result);
        return false;
    }

    const bool isNorthing = ReadSetupSettings().nLocalResDefine == 0;
    m_aoTargetPos[0] = MakeLocal(m_aoTargetPos[0], 0, 0);
    m_aoTargetPos[1] =
        MakeLocal(m_aoTargetPos[1], isNorthing ? m_dLocalBaseDistance : 0, isNorthing ? 0 : m_dLocalBaseDistance);
    m_oStationPosition = PositionC(SDI::LOCAL_GRID, {});
    result = MAT::CalcFreeStationHelmert(
        m_oStationPosition, m_oSetupData, m_aoResidualHz.data(), m_aoResidualDist.data(), m_aoResidualHeight.data(),
        m_adDeltaEast.data(), m_adDeltaNorth.data(), m_dScale, m_aoTargetMeas.data(), m_aoTargetPos.data(),
        static_cast<unsigned>(m_nTargetsUsed), m_oInstrumentSetup, MAT::FS_POSITION | MAT::FS_ORIENTATION, 1);
    StoreResiduals(true);
    if (result != MAT::RC_ONE_SOLUTION) {
        TellFailure(result);
        return false;
    }

    m_nResultState = 1;
    const double stationHeight = m_bStationHeightEntered ? m_dEnteredStationHeight : -m_aoTargetMeas[0].GetHeightDiff();
    m_oStationPosition.GetCoords().SetOrd3(stationHeight);
    for (auto& target : m_oTargets) {
        if (target.nCalcIndex < 0)
            continue;
        target.oTargetPosition = m_aoTargetPos[target.nCalcIndex];
        target.oTargetPosition.GetCoords().SetOrd3(stationHeight + m_aoTargetMeas[target.nCalcIndex].GetHeightDiff());
    }
    m_bHeightsComputed = true;
    UpdateResultFlags();
    return true;
}

void SetupModelC::CalcResection(bool show)
{
    PrepareTargets(true);
    const auto config = ReadSetupSettings();
    int what = MAT::FS_ORIENTATION;
    if (m_lMethod == ME_Resection)
        what |= MAT::FS_POSITION;
    if (config.bUseScale)
        what |= MAT::FS_SCALE;
    m_oStationPosition.SetCRS(SDI::LOCAL_GRID);
    m_nTargetsUsed = CountTargets(true, false);

    auto station2 = m_oStationPosition;
    auto setup2 = m_oSetupData;
    std::array<double, MAX_TARGETS> east2{};
    std::array<double, MAX_TARGETS> north2{};
    const auto result = MAT::CalcFreeStation(
        m_oStationPosition, station2, m_oSetupData, setup2, m_aoResidualHz.data(), m_aoResidualDist.data(),
        m_adDeltaEast.data(), east2.data(), m_adDeltaNorth.data(), north2.data(), m_dScale, m_aoTargetMeas.data(),
        m_aoTargetPos.data(), static_cast<unsigned>(m_nTargetsUsed), ReadCorrection(), m_oInstrumentSetup,
        config.dPosAccTarget, what, m_nTargetsUsed >= 3 ? static_cast<int>(m_lWeighting) : MAT::WM_LEAST_SQUARES,
        MAT::OT_REDUCED, MAT::RH_STATION);
    if (result == MAT::RC_TWO_SOLUTIONS && !m_bPreferFirstSolution) {
        m_oStationPosition = station2;
        m_oSetupData = setup2;
        m_adDeltaEast = east2;
        m_adDeltaNorth = north2;
    }
    StoreResiduals(true);
    m_nResultState = result == MAT::RC_ONE_SOLUTION ? 1 : result == MAT::RC_TWO_SOLUTIONS ? 2 : 0;
    if (!show)
        return;
    if (m_nResultState == 2)
        Tell(MSG::SecondSolution);
    else if (m_nResultState == 0)
        TellFailure(result);
}

void SetupModelC::CalcHelmert(bool show, bool heightPass, const SDI::WMXSetupDataC& start)
{
    const auto config = ReadSetupSettings();
    PrepareTargets(!heightPass);
    int what = MAT::FS_POSITION | MAT::FS_ORIENTATION;
    if (heightPass)
        what = MAT::FS_HEIGHT;
    else if (config.bUseScale)
        what |= MAT::FS_SCALE;
    m_oStationPosition.GetCRS().SetSystemKind(CrsC::SK_Grid);
    m_oStationPosition.GetCRS().SetDatumKind(CrsC::DK_Local);
    m_nTargetsUsed = CountTargets(!heightPass, heightPass);

    const auto startSetup = start;
    const auto result = MAT::CalcFreeStationHelmert(
        m_oStationPosition, m_oSetupData, m_aoResidualHz.data(), m_aoResidualDist.data(), m_aoResidualHeight.data(),
        m_adDeltaEast.data(), m_adDeltaNorth.data(), m_dScale, m_aoTargetMeas.data(), m_aoTargetPos.data(),
        static_cast<unsigned>(m_nTargetsUsed), startSetup, what, static_cast<int>(config.nHelmertHtWeighting));
    StoreResiduals(!heightPass);
    const bool isDone = result == MAT::RC_ONE_SOLUTION;
    if (heightPass) {
        m_bHeightsComputed = isDone;
        if (!isDone)
            RestoreStationHeight();
    } else {
        m_nResultState = isDone ? 1 : 0;
    }
    if (show && !isDone)
        TellFailure(result);
}

// Without a computed height the station keeps the one that it has.
void SetupModelC::RestoreStationHeight()
{
    const auto& former = m_oInstrumentSetup.GetStationPosition();
    m_oStationPosition.GetCoords().SetOrd3(former.GetHeight());
    m_oStationPosition.GetCRS().SetHeightKind(former.GetCRS().GetHeightKind());
    auto quality = m_oStationPosition.GetQuality();
    auto matrix = quality.GetQMatrix();
    matrix.SetQ33(former.GetQuality().GetQMatrix().GetQ33());
    quality.SetQMatrix(matrix);
    m_oStationPosition.SetQuality(quality);
}

void SetupModelC::CalcHeightTransfer()
{
    PrepareTargets(false);
    const auto count = CountTargets(false, true);
    const auto result = MAT::TransferHeight(
        m_oStationPosition, m_aoResidualHeight.data(), m_aoTargetMeas.data(), m_aoTargetPos.data(),
        static_cast<unsigned>(count), ReadCorrection(), m_oInstrumentSetup, ReadSetupSettings().dHtAccTarget,
        count > 2 ? static_cast<int>(m_lWeighting) : MAT::WM_LEAST_SQUARES, MAT::OT_REDUCED, MAT::RH_STATION);
    StoreResiduals(false);
    m_bHeightsComputed = result == MAT::RC_ONE_SOLUTION;
    if (!m_bHeightsComputed)
        RestoreStationHeight();
}

void SetupModelC::Calculate(bool show)
{
    switch (m_lMethod) {
    case ME_HelmertResection:
        ClearResult();
        CalcHelmert(show, false, m_oInstrumentSetup);
        if (m_nResultState > 0)
            CalcHelmert(false, true, m_oSetupData);
        FlagResiduals();
        break;
    case ME_Resection:
        ClearResult();
        CalcResection(show);
        if (m_nResultState > 0)
            CalcHeightTransfer();
        break;
    case ME_OriHeightTransfer:
        ClearResult();
        if (CountTargets(true, false) > 0)
            CalcResection(show);
        CalcHeightTransfer();
        break;
    default:
        return UpdateResultFlags();
    }
    UpdateResultFlags();
    if (show && (m_nResultState > 0 || m_bHeightsComputed))
        CheckResultQuality();
}

void SetupModelC::CheckResultQuality()
{
    const auto config = ReadSetupSettings();
    const auto& matrix = m_oStationPosition.GetQuality().GetQMatrix();
    bool isGood = true;
    const auto check = [&](bool isOverLimit, unsigned long message) {
        if (!isOverLimit)
            return;
        Tell(message);
        isGood = false;
    };
    check(m_lMethod != ME_OriHeightTransfer && std::sqrt(matrix.GetQ11() + matrix.GetQ22()) > 2 * config.dPosAccTarget,
          MSG::StationInaccurate);
    check(m_bOrientationAvailable && m_oSetupData.GetHorizOrientationStdDev() > 2 * config.dHzAccOri,
          MSG::OrientationInaccurate);
    check(m_bHeightsComputed && std::sqrt(matrix.GetQ33()) > 2 * config.dHtAccTarget, MSG::StationHeightInaccurate);
    if (std::abs(m_dScale - 1) > 0.001)
        Tell(MSG::ScaleSuspect);
    if (!isGood)
        return;

    const auto tellWhenAny = [this](unsigned long message, const auto& isOverLimit) {
        if (std::ranges::any_of(m_oTargets, [&](const SetupTargetT& target) {
                return target.eUse != SetupTargetT::TU_None && isOverLimit(target);
            }))
            Tell(message);
    };
    if (m_lMethod != ME_OriHeightTransfer)
        tellWhenAny(MSG::DistanceResidualTooLarge,
                    [](const SetupTargetT& target) { return target.HasPosition() && target.oResidualDist.overLimit; });
    tellWhenAny(MSG::DirectionResidualTooLarge,
                [](const SetupTargetT& target) { return target.HasPosition() && target.oResidualHz.overLimit; });
    if (m_bHeightsComputed)
        tellWhenAny(MSG::HeightResidualTooLarge,
                    [](const SetupTargetT& target) { return target.HasHeight() && target.oResidualHeight.overLimit; });
}
} // namespace WBL
