#include "Numerix/GridPoint.h"

#include "Unitswap/Converter.h"
#include "Unitswap/Error.h"

#include <cmath>

namespace MAT {
using SDI::CrsC;

namespace {
std::function<double()> s_fnScaleInForce = [] { return 1.0; };
} // namespace

ResultT ReadGridPoint(GridPointT& point, const SDI::PositionC& position)
{
    const CrsC& crs = position.GetCRS();
    point = {};
    if (crs.GetSystemKind() == CrsC::SK_None)
        return RC_OK;

    const bool isLocalGrid = crs.GetSystemKind() == CrsC::SK_Grid && crs.GetDatumKind() != CrsC::DK_WGS84;
    if (!isLocalGrid && crs.GetSystemKind() != CrsC::SK_Vertical) {
        try {
            SDI::PositionC converted;
            CVT::ActiveCoordSysC().Convert2LocalGridPosition(position, converted);
            return ReadGridPoint(point, converted);
        } catch (const CVT::ErrorC& error) {
            return FromConversionError(error);
        }
    }

    point.north = position.GetNorth();
    point.east = position.GetEast();
    point.height = position.GetHeight();
    point.heightKind = crs.GetHeightKind();
    const bool hasPlan = isLocalGrid && std::isfinite(point.north) && std::isfinite(point.east);
    const bool hasHeight = (!isLocalGrid || point.heightKind != CrsC::HK_None) && std::isfinite(point.height);
    point.dimensions = 2 * hasPlan + hasHeight;
    return RC_OK;
}

ResultT ReadPlanPoint(GridPointT& point, const SDI::PositionC& position)
{
    const ResultT result = ReadGridPoint(point, position);
    return result == RC_OK && !point.HasPlan() ? ResultT{RC_NO_SOLUTION} : result;
}

ResultT ReadWgs84Point(GridPointT& point, const SDI::PositionC& position)
{
    point = {};
    if (position.GetNumOfDimensions() < 2)
        return ReadGridPoint(point, position);
    try {
        SDI::PositionC geodetic;
        CVT::ActiveCoordSysC().Convert2WGS84EllipsoidalPosition(position, geodetic);
        point = {geodetic.GetNorth(), geodetic.GetEast(), geodetic.GetHeight(), geodetic.GetCRS().GetHeightKind(),
                 geodetic.GetNumOfDimensions()};
        return RC_OK;
    } catch (const CVT::ErrorC& error) {
        return FromConversionError(error);
    }
}

void WriteGridPoint(SDI::PositionC& position, double north, double east)
{
    WriteGridPoint(position, north, east, 0, CrsC::HK_None);
}

void WriteGridPoint(SDI::PositionC& position, double north, double east, double height, CrsC::HeightKindT kind)
{
    position.SetCoords(SDI::CoordinatePointC(north, east, height));
    position.SetCRS(CrsC(CrsC::SK_Grid, CrsC::DK_Local, kind));
}

std::optional<double> GetHeightDifference(const GridPointT& from, const GridPointT& to)
{
    const bool sameKind =
        from.heightKind == to.heightKind || from.heightKind == CrsC::HK_None || to.heightKind == CrsC::HK_None;
    if (!from.HasHeight() || !to.HasHeight() || !sameKind)
        return std::nullopt;
    return to.height - from.height;
}

void GetRadiusAndHeight(double& radius, double& height, const GridPointT& point)
{
    SDI::PositionC position;
    WriteGridPoint(position, point.north, point.east, point.height,
                   point.HasHeight() ? point.heightKind : CrsC::HK_None);
    CVT::ConverterC converter = CVT::ActiveCoordSysC();
    SDI::PositionC geodetic;
    try {
        converter.Convert2LocalEllipsoidalPosition(position, geodetic);
    } catch (const CVT::ErrorC& error) {
        // No undulation there: the orthometric height is near enough for a radius.
        if (error.GetKind() != CVT::ErrorC::EK_NO_GEOID && error.GetKind() != CVT::ErrorC::EK_GEOID_FILE)
            throw;
        converter.SetGeoidModel(nullptr);
        converter.Convert2LocalEllipsoidalPosition(position, geodetic);
    }
    const CVT::EllipsoidC& ellipsoid = *converter.GetRefEllipsoid();
    const double e2 = ellipsoid.GetFlattening() * (2 - ellipsoid.GetFlattening());
    const double sinLat = std::sin(geodetic.GetCoords().GetOrd1());
    radius = ellipsoid.GetSemiMajorAxis() * std::sqrt(1 - e2) / (1 - e2 * sinLat * sinLat);
    height = geodetic.GetHeight();
}

void SetScaleInForce(std::function<double()> scale)
{
    s_fnScaleInForce = std::move(scale);
}

ResultT GetDistanceFactor(double& factor, DistanceKindT kind, const GridPointT& from, const GridPointT& to)
{
    factor = 1;
    if (kind == DK_GRID)
        return RC_OK;
    try {
        const CVT::ActiveCoordSysC system;
        GridPointT middle = from.HasHeight() ? from : to;
        middle.north = (from.north + to.north) / 2;
        middle.east = (from.east + to.east) / 2;
        if (from.HasHeight() && to.HasHeight())
            middle.height = (from.height + to.height) / 2;
        const double scale =
            (system.GetGridScaleFactor(from.north, from.east) +
             4 * system.GetGridScaleFactor(middle.north, middle.east) + system.GetGridScaleFactor(to.north, to.east)) /
            6;
        double result = 1 / scale;
        if (kind == DK_GROUND) {
            double radius = 0, height = 0;
            GetRadiusAndHeight(radius, height, middle);
            result *= (radius + height) / radius;
        }
        factor = result;
        return RC_OK;
    } catch (const CVT::ErrorC& error) {
        const bool noSystem =
            error.GetKind() == CVT::ErrorC::EK_NO_SET || error.GetKind() == CVT::ErrorC::EK_INCOMPLETE_SET;
        if (!noSystem)
            return FromConversionError(error);
        if (kind == DK_GROUND)
            factor = 1 / s_fnScaleInForce();
        return RC_OK;
    }
}
} // namespace MAT
