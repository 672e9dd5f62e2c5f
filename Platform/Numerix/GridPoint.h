#pragma once

#include "Numerix/Inverse.h"
#include "Obsrecords/Position.h"

#include <functional>
#include <optional>

namespace MAT {

// Positions nearer than this are the same (metres).
inline constexpr double SAME_PLACE = 1e-6;

// A position in the local grid, ready for computing.
struct GridPointT {
    double north = 0;
    double east = 0;
    double height = 0;
    SDI::CrsC::HeightKindT heightKind = SDI::CrsC::HK_None;
    int dimensions = 0; // 0 nothing, 1 a height only, 2 plan, 3 plan and height

    bool HasPlan() const { return dimensions >= 2; }
    bool HasHeight() const { return dimensions == 1 || dimensions == 3; }
};

// 0, or 17 … 21 when the active coordinate system cannot bring the position into the local grid.
ResultT ReadGridPoint(GridPointT& point, const SDI::PositionC& position);

// As ReadGridPoint, but RC_NO_SOLUTION without plan coordinates.
ResultT ReadPlanPoint(GridPointT& point, const SDI::PositionC& position);

// Brought to WGS 84: north and east hold latitude and longitude.
ResultT ReadWgs84Point(GridPointT& point, const SDI::PositionC& position);

// Writes local grid coordinates and leaves everything else of the position alone. Without a height its kind is 0.
void WriteGridPoint(SDI::PositionC& position, double north, double east);
void WriteGridPoint(SDI::PositionC& position, double north, double east, double height, SDI::CrsC::HeightKindT kind);

// Both heights, or none, when they cannot be compared.
std::optional<double> GetHeightDifference(const GridPointT& from, const GridPointT& to);

// From the ground to the grid, as the instrument measures now. Who knows it says at the start how to ask; until then 1
void SetScaleInForce(std::function<double()> scale);

// Length of the distance kind / length on the grid for the line between the points. Without a coordinate system the
// distances on the ground have the scale in force.
ResultT GetDistanceFactor(double& factor, DistanceKindT kind, const GridPointT& from, const GridPointT& to);

// Gaussian mean radius of the active ellipsoid and ellipsoidal height at a local grid position. Throws CVT::ErrorC.
void GetRadiusAndHeight(double& radius, double& height, const GridPointT& point);
} // namespace MAT
