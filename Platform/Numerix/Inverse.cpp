#include "Numerix/Inverse.h"

#include "Numerix/Angle.h"
#include "Numerix/GridPoint.h"
#include "Numerix/Measurement.h"
#include "Obsrecords/Position.h"
#include "Obsrecords/WMXMeasData.h"
#include "Unitswap/Converter.h"
#include "Unitswap/Error.h"
#include "Unitswap/Projection.h"

#include <cmath>
#include <geodesic.h>
#include <numbers>

namespace MAT {
namespace {
using SDI::CrsC;
using MeasT = SDI::WMXMeasDataC;

constexpr double PI = std::numbers::pi;
constexpr double DEGREES = 180 / PI;

// Azimuth and distance on the plane.
ResultT ComputeOnGrid(InverseT& result, const GridPointT& from, const GridPointT& to, DistanceKindT kind)
{
    double factor = 1;
    const ResultT code = GetDistanceFactor(factor, kind, from, to);
    result.azimuth = AdjustAngle(std::atan2(to.east - from.east, to.north - from.north));
    result.horizDist = std::hypot(to.east - from.east, to.north - from.north) * factor;
    return code;
}

// Azimuth and distance of the geodesic.
ResultT ComputeOnWgs84(InverseT& result, const GridPointT& from, const GridPointT& to)
{
    geod_geodesic ellipsoid;
    geod_init(&ellipsoid, CVT::WGS84.GetSemiMajorAxis(), CVT::WGS84.GetFlattening());
    double azimuth = 0;
    geod_inverse(&ellipsoid, from.north * DEGREES, from.east * DEGREES, to.north * DEGREES, to.east * DEGREES,
                 &result.horizDist, &azimuth, nullptr);
    result.azimuth = AdjustAngle(azimuth / DEGREES);
    return RC_OK;
}

ResultT Compute(InverseT& result, const SDI::PositionC& fromPosition, const SDI::PositionC& toPosition,
                DistanceKindT kind, double extraHeight, ComputeOnT on)
{
    const auto read = on == CO_WGS84 ? ReadWgs84Point : ReadGridPoint;
    GridPointT from, to;
    if (const ResultT code = read(from, fromPosition); code != RC_OK)
        return code;
    if (const ResultT code = read(to, toPosition); code != RC_OK)
        return code;

    const std::optional<double> heightDiff = GetHeightDifference(from, to);
    result.hasHeightDiff = heightDiff.has_value();
    if (!from.HasPlan() || !to.HasPlan()) {
        result.heightDiff = heightDiff.value_or(0);
        return heightDiff ? RC_HEIGHT_ONLY : RC_NO_SOLUTION;
    }

    const ResultT code = on == CO_WGS84 ? ComputeOnWgs84(result, from, to) : ComputeOnGrid(result, from, to, kind);
    if (code != RC_OK)
        return code;
    if (result.horizDist < SAME_PLACE) {
        result = {.zenith = PI / 2,
                  .slopeDist = std::abs(heightDiff.value_or(0)),
                  .heightDiff = heightDiff.value_or(0),
                  .hasHeightDiff = heightDiff.has_value()};
        if (result.heightDiff != 0)
            result.zenith = result.heightDiff > 0 ? 0 : PI;
        return RC_SAME;
    }
    if (!heightDiff) {
        result.zenith = PI / 2;
        result.slopeDist = result.horizDist;
        return RC_POSITION;
    }
    result.heightDiff = *heightDiff;
    result.zenith = std::atan2(result.horizDist, *heightDiff + extraHeight);
    result.slopeDist = std::hypot(result.horizDist, *heightDiff + extraHeight);
    return RC_POSITION_HEIGHT;
}

bool IsComputed(ResultT code)
{
    return code == RC_POSITION_HEIGHT || code == RC_POSITION || code == RC_HEIGHT_ONLY || code == RC_SAME;
}
} // namespace

InverseT Inverse(const SDI::PositionC& from, const SDI::PositionC& to, const InverseOptionsT& options)
{
    InverseT result;
    const ResultT code =
        Compute(result, from, to, options.kind, options.reflectorHeight - options.instrumentHeight, options.on);
    if (!IsComputed(code))
        result = {};
    result.code = code;
    return result;
}

ResultT Inverse(double& azimuth, double& zenith, double& slopeDist, double& horizDist, double& heightDiff,
                const SDI::PositionC& from, const SDI::PositionC& to, DistanceKindT kind, double instrumentHeight,
                double reflectorHeight, ComputeOnT on)
{
    const InverseT result = Inverse(from, to, {kind, instrumentHeight, reflectorHeight, on});
    azimuth = result.azimuth;
    zenith = result.zenith;
    slopeDist = result.slopeDist;
    horizDist = result.horizDist;
    heightDiff = result.heightDiff;
    return result.code;
}

ResultT Inverse(SDI::WMXMeasDataC& result, const SDI::PositionC& from, const SDI::PositionC& to,
                double azimuthCorrection, double instrumentHeight, double reflectorHeight)
{
    constexpr unsigned long ALL = MeasT::MS_HorizontalAngle | MeasT::MS_VerticalAngle | MeasT::MS_SlopeDistance |
                                  MeasT::MS_HorizontalDistance | MeasT::MS_HeightDiff;
    InverseT inverse;
    const ResultT code = Compute(inverse, from, to, DK_GRID, reflectorHeight - instrumentHeight, CO_LOCAL);
    if (!IsComputed(code))
        inverse = {};

    unsigned long valid = 0;
    if (code == RC_POSITION_HEIGHT)
        valid = ALL;
    else if (code == RC_POSITION)
        valid = MeasT::MS_HorizontalAngle | MeasT::MS_HorizontalDistance;
    else if (code == RC_HEIGHT_ONLY)
        valid = MeasT::MS_HeightDiff;
    else if (code == RC_SAME)
        valid = inverse.heightDiff != 0 ? ALL & ~MeasT::MS_HorizontalAngle
                                        : static_cast<unsigned long>(MeasT::MS_HorizontalDistance);
    result.ModifyMeasurementStatus(valid, ALL & ~valid);
    result.SetHorizontalAngle(valid & MeasT::MS_HorizontalAngle ? AdjustAngle(inverse.azimuth - azimuthCorrection) : 0);
    result.SetVerticalAngle(inverse.zenith);
    result.SetSlopeDistance(inverse.slopeDist);
    result.SetHorizontalDistance(inverse.horizDist);
    result.SetHeightDiff(inverse.heightDiff);
    result.SetFaceKind(MeasT::FK_Face1);
    return code;
}

ResultT Traverse(SDI::PositionC& point, const SDI::PositionC& from, double horizDist, double azimuth, bool withHeight,
                 double heightDiff, DistanceKindT kind)
{
    GridPointT start;
    if (const ResultT code = ReadGridPoint(start, from); code != RC_OK)
        return code;
    if (start.dimensions == 0)
        return RC_NO_SOLUTION;
    const bool hasHeight = withHeight && start.HasHeight() && std::isfinite(heightDiff);
    if (!start.HasPlan()) {
        point.SetCoords(SDI::CoordinatePointC(0, 0, start.height + (hasHeight ? heightDiff : 0)));
        point.SetCRS(CrsC(CrsC::SK_Vertical, CrsC::DK_Local, start.heightKind));
        return RC_HEIGHT_ONLY;
    }
    if (!std::isfinite(horizDist) || !std::isfinite(azimuth))
        return RC_NOT_A_NUMBER;

    // The factor depends on the point, though so little that two steps find it.
    GridPointT end = start;
    double factor = 1;
    for (int step = 0; step < (kind == DK_GRID ? 1 : 3); ++step) {
        end.north = start.north + horizDist / factor * std::cos(azimuth);
        end.east = start.east + horizDist / factor * std::sin(azimuth);
        end.height = start.height + (hasHeight ? heightDiff : 0);
        if (const ResultT code = GetDistanceFactor(factor, kind, start, end); code != RC_OK)
            return code;
    }
    if (!hasHeight) {
        WriteGridPoint(point, end.north, end.east);
        return RC_POSITION;
    }
    WriteGridPoint(point, end.north, end.east, end.height, start.heightKind);
    return RC_POSITION_HEIGHT;
}

ResultT Traverse(const SDI::PositionC& station, const SDI::WMXMeasDataC& meas, SDI::PositionC& point,
                 double azimuthCorrection, double instrumentHeight)
{
    const FaceOneT angles = GetFaceOne(meas);
    const std::optional<double> distance = GetHorizontalDistance(meas);
    if (!distance)
        return RC_NO_SOLUTION;
    const std::optional<double> heightDiff = GetGroundHeightDiff(meas, instrumentHeight);
    return Traverse(point, station, *distance, angles.horizontal + azimuthCorrection, heightDiff.has_value(),
                    heightDiff.value_or(0));
}

ResultT SamePosition(const SDI::PositionC& a, const SDI::PositionC& b, int dimension, int rule, double tolPos,
                     double tolHeight)
{
    enum RuleT { DISTANCE = 0, EACH_ORDINATE = 1 };
    GridPointT first, second;
    if (const ResultT code = ReadGridPoint(first, a); code != RC_OK)
        return code;
    if (const ResultT code = ReadGridPoint(second, b); code != RC_OK)
        return code;
    const std::optional<double> heightDiff = GetHeightDifference(first, second);
    if (!first.HasPlan() || !second.HasPlan() || (dimension == 2 && !heightDiff))
        return RC_NO_COORDINATES;

    const double north = std::abs(second.north - first.north);
    const double east = std::abs(second.east - first.east);
    const double difference = rule == EACH_ORDINATE ? std::max(north, east) : std::hypot(north, east);
    const bool same = difference <= tolPos && (dimension != 2 || std::abs(*heightDiff) <= tolHeight);
    return same ? RC_SAME : RC_DIFFERENT;
}

ResultT TrigonometricLeveling(double& height, const SDI::PositionC& station, double horizDist, double vertAngle,
                              double instrumentHeight, double reflectorHeight, int angleUnit, double earthRadius,
                              double refraction)
{
    GridPointT start;
    if (const ResultT code = ReadGridPoint(start, station); code != RC_OK)
        return code;
    const double zenith = ConvertAngle(vertAngle, 0, angleUnit);
    const double result = start.height + horizDist * std::cos(zenith) / std::sin(zenith) +
                          (1 - refraction) * horizDist * horizDist / (2 * earthRadius) + instrumentHeight -
                          reflectorHeight;
    if (!start.HasHeight() || std::abs(std::sin(zenith)) < 1e-12 || !std::isfinite(result))
        return RC_NO_SOLUTION;
    height = result;
    return RC_POSITION_HEIGHT;
}

ResultT CalcGeometricPPM(const SDI::PositionC& position, double& projectionPpm, double& heightPpm, double& totalPpm)
{
    projectionPpm = heightPpm = totalPpm = 0;
    GridPointT point;
    if (const ResultT code = ReadPlanPoint(point, position); code != RC_OK)
        return code;
    try {
        const double scale = CVT::ActiveCoordSysC().GetGridScaleFactor(point.north, point.east);
        double radius = 0, height = 0;
        GetRadiusAndHeight(radius, height, point);
        projectionPpm = (scale - 1) * 1e6;
        heightPpm = -height * 1e6 / (radius + height);
        totalPpm = projectionPpm + heightPpm;
        return RC_OK;
    } catch (const CVT::ErrorC& error) {
        return FromConversionError(error);
    }
}
} // namespace MAT
