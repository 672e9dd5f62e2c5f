#include "Numerix/FreeStation.h"

#include "Numerix/Angle.h"
#include "Numerix/GridPoint.h"
#include "Numerix/Measurement.h"
#include "Numerix/StationAdjustment.h"
#include "Numerix/Statistics.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace MAT {
namespace {
using SDI::CrsC;
using SDI::WMXMeasDataC;
using QualityT = SDI::CoordinateQualityC;

constexpr double DEFAULT_ACCURACY = 0.025;

// So steep a line of sight has no horizontal direction, unless a distance says how far aside it leads.
constexpr double STEEP = 0.01; // radians

// The error of a height grows with the distance. Up to here those of meter and mark are as large.
constexpr double LEVEL_RANGE = 50; // metres

// The targets of a plan calculation, relative to the first: large coordinates keep all digits.
struct SightsT {
    std::vector<SightT> sights;
    std::vector<std::size_t> indices; // of the targets
    GridPointT origin;
};

ResultT ReadSights(SightsT& result, const std::vector<MeasuredTargetT>& targets)
{
    bool apart = false;
    for (std::size_t i = 0; i < targets.size(); ++i) {
        const WMXMeasDataC& observed = targets[i].meas;
        GridPointT target;
        if (const ResultT code = ReadPlanPoint(target, targets[i].known); code != RC_OK)
            return code == RC_NO_SOLUTION ? ResultT{RC_REJECTED} : code;
        if (i == 0)
            result.origin = target;
        const double north = target.north - result.origin.north, east = target.east - result.origin.east;
        apart |= std::hypot(north, east) > SAME_PLACE;
        if (!observed.IsHorizontalAngleValid())
            continue;
        if (!GetHorizontalDistance(observed) && observed.IsVerticalAngleValid() &&
            std::abs(std::sin(observed.GetVerticalAngle())) < STEEP)
            continue;
        const SightT sight{north, east, GetFaceOne(observed).horizontal, GetHorizontalDistance(observed)};
        if (!std::isfinite(sight.direction + sight.distance.value_or(0)))
            return RC_REJECTED;
        result.sights.push_back(sight);
        result.indices.push_back(i);
    }
    return targets.size() > 1 && !apart ? RC_REJECTED : RC_OK;
}

// Changes the known standard deviations of some ordinates and keeps the others.
void SetVariances(SDI::PositionC& position, unsigned long status, const SDI::QMatrixC& variances)
{
    const QualityT& old = position.GetQuality();
    const float oldVariance = old.GetMeanError() * old.GetMeanError();
    const auto keep = [&](float cofactor) { return cofactor * oldVariance; };
    const SDI::QMatrixC& q = old.GetQMatrix();
    const SDI::QMatrixC merged =
        status == QualityT::QS_Position
            ? SDI::QMatrixC(variances.GetQ11(), variances.GetQ12(), 0, variances.GetQ22(), 0, keep(q.GetQ33()))
            : SDI::QMatrixC(keep(q.GetQ11()), keep(q.GetQ12()), 0, keep(q.GetQ22()), 0, variances.GetQ33());
    position.SetQuality(QualityT(old.GetStatus() | status, merged, 1));
}

FreeStationT MakeStation(const FreeStationT& start, const AdjustedStationT& result, const SightsT& sights,
                         std::size_t targets, int what, double limit)
{
    FreeStationT found = start;
    auto& setup = found.setup;
    if (what & FS_POSITION) {
        found.position.GetCoords().SetOrd1(sights.origin.north + result.station.north);
        found.position.GetCoords().SetOrd2(sights.origin.east + result.station.east);
        const SDI::QMatrixC variances(static_cast<float>(result.varianceNorth),
                                      static_cast<float>(result.varianceNorthEast), 0,
                                      static_cast<float>(result.varianceEast), 0, 0);
        SetVariances(found.position, QualityT::QS_Position, variances);
        setup.SetStationCenteringPositionAccuracy(
            static_cast<float>(std::sqrt(result.varianceNorth + result.varianceEast)));
    }
    setup.SetHorizOrientationCorrection(
        AdjustAngle(setup.GetHorizOrientationCorrection() + result.station.orientation));
    setup.SetHorizOrientationStdDev(result.orientationDeviation);
    found.scale = result.station.scale;

    found.residuals.assign(targets, {});
    for (std::size_t k = 0; k < sights.sights.size(); ++k) {
        const SightResidualT residual = GetResidual(sights.sights[k], result.station);
        found.residuals[sights.indices[k]] = {
            .direction = {residual.direction, std::abs(residual.direction) * residual.length > limit},
            .distance = {residual.distance, std::abs(residual.distance) > limit},
            .east = residual.east,
            .north = residual.north};
    }
    return found;
}

struct HeightsT {
    std::vector<double> heights, distances;
    std::vector<std::size_t> indices;
    CrsC::HeightKindT kind = CrsC::HK_Orthometric;
};

// The station height by each target that has one.
ResultT ReadHeights(HeightsT& result, const std::vector<MeasuredTargetT>& targets, double instrumentHeight)
{
    for (std::size_t i = 0; i < targets.size(); ++i) {
        GridPointT target;
        if (const ResultT code = ReadGridPoint(target, targets[i].known); code != RC_OK)
            return code;
        const WMXMeasDataC& observed = targets[i].meas;
        const std::optional<double> difference = GetGroundHeightDiff(observed, instrumentHeight);
        const std::optional<double> level = GetHorizontalDistance(observed);
        if (!target.HasHeight() || !difference || !level)
            continue;
        const double rise = *difference - instrumentHeight + static_cast<double>(observed.GetReflectorHeight());
        if (result.heights.empty() && target.heightKind != CrsC::HK_None)
            result.kind = target.heightKind;
        result.heights.push_back(target.height - *difference);
        result.distances.push_back(std::max(std::hypot(*level, rise), LEVEL_RANGE));
        result.indices.push_back(i);
    }
    return result.heights.empty() ? RC_TOO_FEW : RC_OK;
}

} // namespace

ResultT CalcFreeStation(std::vector<FreeStationT>& result, const std::vector<MeasuredTargetT>& targets,
                        const FreeStationT& start, const FreeStationOptionsT& options)
{
    SightsT sights;
    if (const ResultT code = ReadSights(sights, targets); code != RC_OK)
        return code;
    const double accuracy = options.accuracy > 0 ? options.accuracy : DEFAULT_ACCURACY;
    const StationT from{.north = start.position.GetNorth() - sights.origin.north,
                        .east = start.position.GetEast() - sights.origin.east};
    std::vector<AdjustedStationT> found;
    const ResultT code = AdjustStation(found, sights.sights, from, options.what | FS_ORIENTATION, accuracy,
                                       options.weighting == WM_ROBUST);
    if (code != RC_ONE_SOLUTION && code != RC_TWO_SOLUTIONS)
        return code;
    std::vector<FreeStationT> stations;
    for (const AdjustedStationT& station : found)
        stations.push_back(MakeStation(start, station, sights, targets.size(), options.what, accuracy));
    result = std::move(stations);
    return code;
}

ResultT CalcFreeStationHelmert(FreeStationT& result, const std::vector<MeasuredTargetT>& targets,
                               const FreeStationT& start, bool withScale)
{
    SightsT sights;
    if (const ResultT code = ReadSights(sights, targets); code != RC_OK)
        return code;
    AdjustedStationT found;
    if (const ResultT code = TransformStation(found, sights.sights, withScale); code != RC_OK)
        return code;
    result = MakeStation(start, found, sights, targets.size(), FS_POSITION, HUGE_VAL);
    return RC_ONE_SOLUTION;
}

ResultT TransferHeight(FreeStationT& result, const std::vector<MeasuredTargetT>& targets, const FreeStationT& start,
                       const HeightOptionsT& options)
{
    HeightsT heights;
    const auto instrumentHeight = static_cast<double>(start.setup.GetInstrumentHeight());
    if (const ResultT code = ReadHeights(heights, targets, instrumentHeight); code != RC_OK)
        return code;

    const bool isRobust = options.weighting == WM_ROBUST;
    const std::size_t size = heights.heights.size();
    std::vector<double> weights(size), factors(size, 1.0), differences(size);
    double mean = 0, s0 = 0, deviation = 0;
    for (int step = 0; step < (isRobust ? 20 : 1); ++step) {
        for (std::size_t i = 0; i < size; ++i)
            weights[i] = factors[i] * std::pow(heights.distances[i], -options.exponent);
        const double before = mean;
        const ResultT code = CalcStatisticValues(static_cast<unsigned>(size), heights.heights.data(), weights.data(),
                                                 differences.data(), mean, s0, deviation);
        if (code != RC_OK)
            return RC_REJECTED;
        if (step > 0 && std::abs(mean - before) < 0.0001)
            break;
        const double sigma = options.limit > 0 ? options.limit : DEFAULT_ACCURACY;
        for (std::size_t i = 0; i < size; ++i)
            factors[i] = std::min(1.0, 2 * sigma / std::max(std::abs(differences[i]), 1e-12));
    }

    FreeStationT found = start;
    found.residuals.resize(targets.size());
    for (auto& residual : found.residuals)
        residual.height = {};
    for (std::size_t i = 0; i < size; ++i)
        found.residuals[heights.indices[i]].height = {differences[i],
                                                      options.limit > 0 && std::abs(differences[i]) > options.limit};
    found.position.GetCoords().SetOrd3(mean);
    if (found.position.GetCRS().GetHeightKind() == CrsC::HK_None)
        found.position.GetCRS().SetHeightKind(heights.kind);
    SetVariances(found.position, QualityT::QS_Ord3,
                 SDI::QMatrixC(0, 0, 0, 0, 0, static_cast<float>(deviation * deviation)));
    result = std::move(found);
    return RC_ONE_SOLUTION;
}
} // namespace MAT
