#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Resources.h"
#include "Common/StationBase/MeasCtrl/GridScale.h"
#include "Common/StationBase/SetupAppl/SetupHelper.h"
#include "Common/StationBase/SetupAppl/SetupModel.h"
#include "Jobstore/DbMeasurement.h"
#include "Numerix/Angle.h"
#include "Numerix/Inverse.h"
#include "Numerix/Measurement.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Toolbox/Angles.h"

#include <cmath>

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

bool SetupModelC::CalcInverse(const PositionC& from, const PositionC& to)
{
    inverse = MAT::Inverse(from, to);
    return inverse.HasDirection() || inverse.HasHeight();
}

// Each distance was measured with a scale of its own; together they have that of the station.
SDI::WMXMeasDataC SetupModelC::GetMeasAtStation(const SetupTargetT& target) const
{
    auto meas = target.oMeasData;
    if (m_odStationPpm && !target.oMeasurement.IsNull())
        ABL::TransactionManagerC::RunRead([&] {
            const auto& correction = target.oMeasurement->GetWMXCorrection();
            const double ppm = correction.IsNull() ? 0 : MAT::GetReduction(correction->GetWMXCorrectionData()).ppm;
            meas.SetHorizontalDistance(meas.GetHorizontalDistance() * (1 + *m_odStationPpm * 1e-6) / (1 + ppm * 1e-6));
            return true;
        });
    return meas;
}

std::vector<MAT::MeasuredTargetT> SetupModelC::PrepareTargets(bool position)
{
    std::vector<MAT::MeasuredTargetT> targets;
    for (auto& each : m_oTargets) {
        const bool takesPart = position ? each.HasPosition() : each.HasHeight();
        each.nCalcIndex = takesPart ? static_cast<short>(targets.size()) : short{-1};
        if (takesPart)
            targets.push_back({MAT::ReduceToPoint(GetMeasAtStation(each)), each.oTargetPosition});
    }
    return targets;
}

void SetupModelC::StoreResiduals(bool position)
{
    for (auto& each : m_oTargets) {
        if (each.nCalcIndex < 0)
            continue;
        const auto& residuals = result.residuals.at(static_cast<std::size_t>(each.nCalcIndex));
        const auto height = position ? each.residuals.height : residuals.height;
        if (position)
            each.residuals = residuals;
        each.residuals.height = height;
    }
}

// The transformation knows no limits; its residuals are held to those of the adjustment.
void SetupModelC::FlagResiduals()
{
    const auto config = ReadSetupSettings();
    for (auto& target : m_oTargets) {
        const double across = target.residuals.direction.value * target.oMeasData.GetHorizontalDistance();
        target.residuals.direction.overLimit = std::abs(across) > config.dPosAccTarget;
        target.residuals.distance.overLimit = std::abs(target.residuals.distance.value) > config.dPosAccTarget;
        target.residuals.height.overLimit = std::abs(target.residuals.height.value) > config.dHtAccTarget;
    }
}

bool SetupModelC::HasEnoughTargets() const
{
    const auto used = CountTargets(false, false);
    const auto distances = std::ranges::count_if(m_oTargets, [](const SetupTargetT& target) {
        return target.eUse != SetupTargetT::TU_None && target.oMeasData.IsSlopeDistValid();
    });
    return menu.method == ME_OriHeightTransfer ? used >= 1 : used >= 3 || (used == 2 && distances >= 1);
}

void SetupModelC::ClearResult()
{
    static_cast<MAT::FreeStationT&>(result) = {.position = m_oInstrumentSetup.GetStationPosition(),
                                               .setup = m_oInstrumentSetup};
    result.state = 0;
    result.hasHeight = false;
    for (auto& each : m_oTargets)
        each.residuals = {};
    UpdateResultFlags();
}

double SetupModelC::GetOrientationChange() const
{
    if (!m_bOrientationAvailable)
        return 0;
    return MAT::CalcDirectionDifference(m_oInstrumentSetup.GetHorizOrientationCorrection(),
                                        result.setup.GetHorizOrientationCorrection());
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
    const bool hasResult = result.state > 0;
    const bool usesScale = ReadSetupSettings().bUseScale && distances > 0;
    if (menu.method == ME_OriHeightTransfer) {
        m_bHzResidualsAvailable = directions >= 2 && hasResult;
        m_bPosResidualsAvailable = false;
        m_bHeightResidualsAvailable = heights > 1 && result.hasHeight;
        m_bScaleAvailable = usesScale && hasResult;
        m_bStationHeightAvailable = heights > 0 && result.hasHeight;
    } else {
        const long observations = directions + distances;
        const long unknowns = usesScale ? 4 : 3;
        m_bHzResidualsAvailable = m_bPosResidualsAvailable = observations > unknowns && hasResult;
        m_bHeightResidualsAvailable = observations >= unknowns && heights > 1 && result.hasHeight;
        m_bScaleAvailable = usesScale && observations >= unknowns && hasResult;
        m_bStationHeightAvailable = result.hasHeight;
    }
    m_bOrientationAvailable = directions > 0 && hasResult;
}

bool SetupModelC::CalcLocalResection()
{
    constexpr double MIN_ANGLE = 15 * UTL::GON;
    ClearResult();
    auto targets = PrepareTargets(true);
    if (targets.size() < 2) {
        Tell(MSG::TooFewTargets);
        return false;
    }
    auto& [first, origin] = targets[0];
    auto& [second, axis] = targets[1];
    if (std::abs(MAT::CalcDirectionDifference(first.GetHorizontalAngle(), second.GetHorizontalAngle())) < MIN_ANGLE) {
        Tell(MSG::SetupNotComputed);
        return false;
    }
    const auto base = MAT::Inverse(origin, axis);
    if (!base.HasDirection()) {
        TellFailure(base.code);
        return false;
    }

    result.localBase = base.horizDist;
    const bool isNorthing = ReadSetupSettings().nLocalResDefine == 0;
    origin = MakeLocal(origin, 0, 0);
    axis = MakeLocal(axis, isNorthing ? base.horizDist : 0, isNorthing ? 0 : base.horizDist);
    MAT::FreeStationT& found = result;
    const auto code = MAT::CalcFreeStationHelmert(
        found, targets, {.position = PositionC(SDI::LOCAL_GRID, {}), .setup = m_oInstrumentSetup}, false);
    if (code != MAT::RC_ONE_SOLUTION) {
        TellFailure(code);
        return false;
    }

    StoreResiduals(true);
    result.state = 1;
    const double stationHeight = station.enteredHeight.value_or(-first.GetHeightDiff());
    result.position.GetCoords().SetOrd3(stationHeight);
    for (auto& each : m_oTargets) {
        if (each.nCalcIndex < 0)
            continue;
        const auto& [meas, known] = targets.at(static_cast<std::size_t>(each.nCalcIndex));
        each.oTargetPosition = known;
        each.oTargetPosition.GetCoords().SetOrd3(stationHeight + meas.GetHeightDiff());
    }
    result.hasHeight = true;
    UpdateResultFlags();
    return true;
}

void SetupModelC::CalcResection(bool show)
{
    const auto targets = PrepareTargets(true);
    const auto config = ReadSetupSettings();
    MAT::FreeStationOptionsT options{.what = MAT::FS_ORIENTATION, .accuracy = config.dPosAccTarget};
    if (menu.method == ME_Resection)
        options.what |= MAT::FS_POSITION;
    if (config.bUseScale)
        options.what |= MAT::FS_SCALE;
    if (targets.size() >= 3)
        options.weighting = static_cast<int>(result.weighting);
    result.position.SetCRS(SDI::LOCAL_GRID);

    std::vector<MAT::FreeStationT> found;
    const auto code = MAT::CalcFreeStation(found, targets, result, options);
    result.state = static_cast<short>(found.size());
    if (!found.empty()) {
        static_cast<MAT::FreeStationT&>(result) = result.prefersFirst ? found.front() : found.back();
        StoreResiduals(true);
    }
    if (!show)
        return;
    if (result.state == 2)
        Tell(MSG::SecondSolution);
    else if (result.state == 0)
        TellFailure(code);
}

void SetupModelC::CalcHelmert(bool show)
{
    const auto targets = PrepareTargets(true);
    result.position.GetCRS().SetSystemKind(CrsC::SK_Grid);
    result.position.GetCRS().SetDatumKind(CrsC::DK_Local);
    MAT::FreeStationT& found = result;
    const auto code = MAT::CalcFreeStationHelmert(found, targets, found, ReadSetupSettings().bUseScale);
    result.state = code == MAT::RC_ONE_SOLUTION ? 1 : 0;
    if (result.state == 1)
        StoreResiduals(true);
    else if (show)
        TellFailure(code);
}

// Without a computed height the station keeps the one that it has.
void SetupModelC::RestoreStationHeight()
{
    const auto& former = m_oInstrumentSetup.GetStationPosition();
    result.position.GetCoords().SetOrd3(former.GetHeight());
    result.position.GetCRS().SetHeightKind(former.GetCRS().GetHeightKind());
    auto quality = result.position.GetQuality();
    auto matrix = quality.GetQMatrix();
    matrix.SetQ33(former.GetQuality().GetQMatrix().GetQ33());
    quality.SetQMatrix(matrix);
    result.position.SetQuality(quality);
}

void SetupModelC::CalcHeight(const MAT::HeightOptionsT& options)
{
    const auto targets = PrepareTargets(false);
    MAT::FreeStationT& found = result;
    result.hasHeight = MAT::TransferHeight(found, targets, found, options) == MAT::RC_ONE_SOLUTION;
    if (result.hasHeight)
        StoreResiduals(false);
    else
        RestoreStationHeight();
}

// Where the instrument stands tells the scale of its distances, so the first result gives that of the second.
void SetupModelC::Calculate(bool show)
{
    m_odStationPpm.reset();
    if (IsScaleComputed()) {
        CalculateOnce(false);
        if (result.state > 0 || result.hasHeight)
            m_odStationPpm = MAT::GetReduction(GetCorrectionAt(result.position)).ppm;
    }
    CalculateOnce(show);
    m_odStationPpm.reset();
}

void SetupModelC::CalculateOnce(bool show)
{
    const auto config = ReadSetupSettings();
    const MAT::HeightOptionsT heights{.limit = config.dHtAccTarget,
                                      .weighting = CountTargets(false, true) > 2 ? static_cast<int>(result.weighting)
                                                                                 : MAT::WM_LEAST_SQUARES};
    switch (menu.method) {
    case ME_HelmertResection:
        ClearResult();
        CalcHelmert(show);
        if (result.state > 0)
            CalcHeight({.exponent = config.nHelmertHtWeighting == 1 ? 2 : 1});
        FlagResiduals();
        break;
    case ME_Resection:
        ClearResult();
        CalcResection(show);
        if (result.state > 0)
            CalcHeight(heights);
        break;
    case ME_OriHeightTransfer:
        ClearResult();
        if (CountTargets(true, false) > 0)
            CalcResection(show);
        CalcHeight(heights);
        break;
    default:
        return UpdateResultFlags();
    }
    UpdateResultFlags();
    if (show && (result.state > 0 || result.hasHeight))
        CheckResultQuality();
}

void SetupModelC::CheckResultQuality()
{
    const auto config = ReadSetupSettings();
    const auto& matrix = result.position.GetQuality().GetQMatrix();
    bool isGood = true;
    const auto check = [&](bool isOverLimit, unsigned long message) {
        if (!isOverLimit)
            return;
        Tell(message);
        isGood = false;
    };
    check(menu.method != ME_OriHeightTransfer &&
              std::sqrt(matrix.GetQ11() + matrix.GetQ22()) > 2 * config.dPosAccTarget,
          MSG::StationInaccurate);
    check(m_bOrientationAvailable && result.setup.GetHorizOrientationStdDev() > 2 * config.dHzAccOri,
          MSG::OrientationInaccurate);
    check(result.hasHeight && std::sqrt(matrix.GetQ33()) > 2 * config.dHtAccTarget, MSG::StationHeightInaccurate);
    if (std::abs(result.scale - 1) > 0.001)
        Tell(MSG::ScaleSuspect);
    if (!isGood)
        return;

    const auto tellWhenAny = [this](unsigned long message, const auto& isOverLimit) {
        if (std::ranges::any_of(m_oTargets, [&](const SetupTargetT& target) {
                return target.eUse != SetupTargetT::TU_None && isOverLimit(target);
            }))
            Tell(message);
    };
    if (menu.method != ME_OriHeightTransfer)
        tellWhenAny(MSG::DistanceResidualTooLarge, [](const SetupTargetT& target) {
            return target.HasPosition() && target.residuals.distance.overLimit;
        });
    tellWhenAny(MSG::DirectionResidualTooLarge, [](const SetupTargetT& target) {
        return target.HasPosition() && target.residuals.direction.overLimit;
    });
    if (result.hasHeight)
        tellWhenAny(MSG::HeightResidualTooLarge,
                    [](const SetupTargetT& target) { return target.HasHeight() && target.residuals.height.overLimit; });
}
} // namespace WBL
