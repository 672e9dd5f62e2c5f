#include "Numerix/FreeStation.h"

#include "Numerix/Angle.h"
#include "Numerix/GridPoint.h"
#include "Numerix/Measurement.h"
#include "Numerix/StationAdjustment.h"
#include "Numerix/Statistics.h"
#include "Obsrecords/Position.h"
#include "Obsrecords/WMXMeasData.h"
#include "Obsrecords/WMXSetupData.h"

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

// The values that a calculation is asked to use: for OT_SLOPE the record without its reduced values.
WMXMeasDataC GetObserved(const WMXMeasDataC& meas, int observationType)
{
    WMXMeasDataC result = meas;
    if (observationType == OT_SLOPE && meas.IsSlopeDistValid())
        result.ModifyMeasurementStatus(0, WMXMeasDataC::MS_HorizontalDistance | WMXMeasDataC::MS_HeightDiff);
    return result;
}

// The targets of a plan calculation, relative to the first: large coordinates keep all digits.
struct SightsT {
    std::vector<SightT> sights;
    std::vector<unsigned> indices; // of the measurements
    GridPointT origin;
};

ResultT ReadSights(SightsT& result, const WMXMeasDataC* meas, const SDI::PositionC* targets, unsigned count,
                   int observationType)
{
    bool apart = false;
    for (unsigned i = 0; i < count; ++i) {
        GridPointT target;
        if (const ResultT code = ReadPlanPoint(target, targets[i]); code != RC_OK)
            return code == RC_NO_SOLUTION ? ResultT{RC_REJECTED} : code;
        if (i == 0)
            result.origin = target;
        const double north = target.north - result.origin.north, east = target.east - result.origin.east;
        apart |= std::hypot(north, east) > SAME_PLACE;
        if (!meas[i].IsHorizontalAngleValid())
            continue;
        const WMXMeasDataC observed = GetObserved(meas[i], observationType);
        if (!GetHorizontalDistance(observed) && observed.IsVerticalAngleValid() &&
            std::abs(std::sin(observed.GetVerticalAngle())) < STEEP)
            continue;
        const SightT sight{north, east, GetFaceOne(observed).horizontal, GetHorizontalDistance(observed)};
        if (!std::isfinite(sight.direction + sight.distance.value_or(0)))
            return RC_REJECTED;
        result.sights.push_back(sight);
        result.indices.push_back(i);
    }
    return count > 1 && !apart ? RC_REJECTED : RC_OK;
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

void WriteStation(SDI::PositionC& position, SDI::WMXSetupDataC& setup, const AdjustedStationT& result,
                  const GridPointT& origin, const SDI::WMXSetupDataC& startSetup, int what)
{
    if (what & FS_POSITION) {
        position.GetCoords().SetOrd1(origin.north + result.station.north);
        position.GetCoords().SetOrd2(origin.east + result.station.east);
        const SDI::QMatrixC variances(static_cast<float>(result.varianceNorth),
                                      static_cast<float>(result.varianceNorthEast), 0,
                                      static_cast<float>(result.varianceEast), 0, 0);
        SetVariances(position, QualityT::QS_Position, variances);
        setup.SetStationCenteringPositionAccuracy(
            static_cast<float>(std::sqrt(result.varianceNorth + result.varianceEast)));
    }
    setup.SetHorizOrientationCorrection(
        AdjustAngle(startSetup.GetHorizOrientationCorrection() + result.station.orientation));
    setup.SetHorizOrientationStdDev(result.orientationDeviation);
}

struct ResidualsT {
    ResidualT* direction;
    ResidualT* distance;
    double* east;
    double* north;
};

void WriteResiduals(const ResidualsT& target, const SightsT& sights, const StationT& station, unsigned count,
                    double limit)
{
    for (unsigned i = 0; i < count; ++i) {
        if (target.direction)
            target.direction[i] = {};
        if (target.distance)
            target.distance[i] = {};
        target.east[i] = target.north[i] = 0;
    }
    for (std::size_t k = 0; k < sights.sights.size(); ++k) {
        const unsigned i = sights.indices[k];
        const SightResidualT residual = GetResidual(sights.sights[k], station);
        if (target.direction)
            target.direction[i] = {residual.direction, std::abs(residual.direction) * residual.length > limit};
        if (target.distance)
            target.distance[i] = {residual.distance, std::abs(residual.distance) > limit};
        target.east[i] = residual.east;
        target.north[i] = residual.north;
    }
}

struct HeightsT {
    std::vector<double> heights, distances;
    std::vector<unsigned> indices;
    CrsC::HeightKindT kind = CrsC::HK_Orthometric;
};

// The station height by each target that has one.
ResultT ReadHeights(HeightsT& result, const WMXMeasDataC* meas, const SDI::PositionC* targets, unsigned count,
                    double instrumentHeight, int observationType)
{
    for (unsigned i = 0; i < count; ++i) {
        GridPointT target;
        if (const ResultT code = ReadGridPoint(target, targets[i]); code != RC_OK)
            return code;
        const WMXMeasDataC observed = GetObserved(meas[i], observationType);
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

// Weighted mean of the heights into the station. Limit 0: none.
ResultT MeanHeight(SDI::PositionC& station, ResidualT* residuals, const HeightsT& heights, unsigned count,
                   double exponent, double limit, bool robust)
{
    const std::size_t size = heights.heights.size();
    std::vector<double> weights(size), factors(size, 1.0), differences(size);
    double mean = 0, s0 = 0, deviation = 0;
    for (int step = 0; step < (robust ? 20 : 1); ++step) {
        for (std::size_t i = 0; i < size; ++i)
            weights[i] = factors[i] * std::pow(heights.distances[i], -exponent);
        const double before = mean;
        const ResultT code = CalcStatisticValues(static_cast<unsigned>(size), heights.heights.data(), weights.data(),
                                                 differences.data(), mean, s0, deviation);
        if (code != RC_OK)
            return RC_REJECTED;
        if (step > 0 && std::abs(mean - before) < 0.0001)
            break;
        const double sigma = limit > 0 ? limit : DEFAULT_ACCURACY;
        for (std::size_t i = 0; i < size; ++i)
            factors[i] = std::min(1.0, 2 * sigma / std::max(std::abs(differences[i]), 1e-12));
    }

    for (unsigned i = 0; residuals && i < count; ++i)
        residuals[i] = {};
    for (std::size_t i = 0; residuals && i < size; ++i)
        residuals[heights.indices[i]] = {differences[i], limit > 0 && std::abs(differences[i]) > limit};
    station.GetCoords().SetOrd3(mean);
    if (station.GetCRS().GetHeightKind() == CrsC::HK_None)
        station.GetCRS().SetHeightKind(heights.kind);
    SetVariances(station, QualityT::QS_Ord3, SDI::QMatrixC(0, 0, 0, 0, 0, static_cast<float>(deviation * deviation)));
    return RC_ONE_SOLUTION;
}
} // namespace

ResultT CalcFreeStation(SDI::PositionC& station, SDI::PositionC& station2, SDI::WMXSetupDataC& setup,
                        SDI::WMXSetupDataC& setup2, ResidualT* hz, ResidualT* dist, double* east, double* east2,
                        double* north, double* north2, double& scale, const WMXMeasDataC* meas,
                        const SDI::PositionC* targets, unsigned count, const SDI::WMXCorrectionDataC& /*corrections*/,
                        const SDI::WMXSetupDataC& startSetup, double targetAccuracy, int what, int weighting,
                        int observationType, int /*referenceHeight*/)
{
    SightsT sights;
    if (const ResultT code = ReadSights(sights, meas, targets, count, observationType); code != RC_OK)
        return code;
    const double accuracy = targetAccuracy > 0 ? targetAccuracy : DEFAULT_ACCURACY;
    const StationT start{.north = station.GetNorth() - sights.origin.north,
                         .east = station.GetEast() - sights.origin.east};
    std::vector<AdjustedStationT> found;
    const ResultT code =
        AdjustStation(found, sights.sights, start, what | FS_ORIENTATION, accuracy, weighting == WM_ROBUST);
    if (code != RC_ONE_SOLUTION && code != RC_TWO_SOLUTIONS)
        return code;

    if (code == RC_TWO_SOLUTIONS) {
        station2.SetCRS(station.GetCRS());
        station2.GetCoords().SetOrd3(station.GetHeight());
        WriteStation(station2, setup2, found[1], sights.origin, startSetup, what);
        WriteResiduals({nullptr, nullptr, east2, north2}, sights, found[1].station, count, accuracy);
    }
    WriteStation(station, setup, found[0], sights.origin, startSetup, what);
    WriteResiduals({hz, dist, east, north}, sights, found[0].station, count, accuracy);
    scale = what & FS_SCALE ? found[0].station.scale : 1;
    return code;
}

ResultT CalcFreeStationHelmert(SDI::PositionC& station, SDI::WMXSetupDataC& setup, ResidualT* hz, ResidualT* dist,
                               ResidualT* height, double* east, double* north, double& scale, const WMXMeasDataC* meas,
                               const SDI::PositionC* targets, unsigned count, const SDI::WMXSetupDataC& startSetup,
                               int what, int heightWeighting)
{
    if (!(what & FS_POSITION)) {
        HeightsT heights;
        const double instrumentHeight = static_cast<double>(startSetup.GetInstrumentHeight());
        if (const ResultT code = ReadHeights(heights, meas, targets, count, instrumentHeight, OT_REDUCED);
            code != RC_OK)
            return code;
        return MeanHeight(station, height, heights, count, heightWeighting == 1 ? 2 : 1, 0, false);
    }

    SightsT sights;
    if (const ResultT code = ReadSights(sights, meas, targets, count, OT_REDUCED); code != RC_OK)
        return code;
    AdjustedStationT found;
    if (const ResultT code = TransformStation(found, sights.sights, (what & FS_SCALE) != 0); code != RC_OK)
        return code;
    WriteStation(station, setup, found, sights.origin, startSetup, what);
    WriteResiduals({hz, dist, east, north}, sights, found.station, count, HUGE_VAL);
    scale = found.station.scale;
    return RC_ONE_SOLUTION;
}

ResultT TransferHeight(SDI::PositionC& station, ResidualT* height, const WMXMeasDataC* meas,
                       const SDI::PositionC* targets, unsigned count, const SDI::WMXCorrectionDataC& /*corrections*/,
                       const SDI::WMXSetupDataC& setup, double heightLimit, int weighting, int observationType,
                       int /*referenceHeight*/)
{
    HeightsT heights;
    const double instrumentHeight = static_cast<double>(setup.GetInstrumentHeight());
    if (const ResultT code = ReadHeights(heights, meas, targets, count, instrumentHeight, observationType);
        code != RC_OK)
        return code;
    return MeanHeight(station, height, heights, count, 2, heightLimit, weighting == WM_ROBUST);
}
} // namespace MAT
