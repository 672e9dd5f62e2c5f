#pragma once

#include "Numerix/ResultCode.h"

namespace SDI {
class PositionC;
class WMXMeasDataC;
} // namespace SDI

// A position in the local grid is used as it is; any other is first brought there with the active coordinate system
// (RC_CONVERSION … RC_NO_COORDSYS when that fails). Outputs are local grid positions and keep their other metadata.
namespace MAT {

// Grid, reference ellipsoid, or ground at the mean height of the two points. Without projection or ellipsoid in the
// active coordinate system the ground has the scale in force (GridPoint.h), and the others are the grid distance.
enum DistanceKindT { DK_GRID = 0, DK_ELLIPSOID_WGS84 = 1, DK_ELLIPSOID = 2, DK_GROUND = 4 };
// Local grid, or the geodesic on WGS 84.
enum ComputeOnT { CO_LOCAL = 0, CO_WGS84 = 1 };

struct InverseOptionsT {
    DistanceKindT kind = DK_GRID;
    double instrumentHeight = 0;
    double reflectorHeight = 0;
    ComputeOnT on = CO_LOCAL;
};

// What could not be computed is 0; without heights the line is level.
struct InverseT {
    ResultT code = RC_NO_SOLUTION;
    double azimuth = 0, zenith = 0, slopeDist = 0, horizDist = 0, heightDiff = 0;

    // The points lie apart in plan; and both have a height too.
    bool HasDirection() const { return code == RC_POSITION || code == RC_POSITION_HEIGHT; }
    bool HasSlope() const { return code == RC_POSITION_HEIGHT; }

    // Also of points at one place, or with nothing but heights
    bool hasHeightDiff = false;
    bool HasHeight() const { return hasHeightDiff; }
};

// From one position to another. The height difference runs from ground to ground, zenith angle and slope distance from
// the instrument to the reflector.
// RC_POSITION_HEIGHT: all values; RC_POSITION: plan only; RC_HEIGHT_ONLY: only the height difference; RC_SAME: same
// plan position; RC_NO_SOLUTION: a position is empty.
InverseT Inverse(const SDI::PositionC& from, const SDI::PositionC& to, const InverseOptionsT& = {});
// The same into variables; answers the code.
ResultT Inverse(double& azimuth, double& zenith, double& slopeDist, double& horizDist, double& heightDiff,
                const SDI::PositionC& from, const SDI::PositionC& to, DistanceKindT kind = DK_GRID,
                double instrumentHeight = 0, double reflectorHeight = 0, ComputeOnT on = CO_LOCAL);
// As a measurement in face I; its status tells the valid values.
ResultT Inverse(SDI::WMXMeasDataC& result, const SDI::PositionC& from, const SDI::PositionC& to,
                double azimuthCorrection, double instrumentHeight, double reflectorHeight);

// The point at a distance along an azimuth; a negative distance goes backwards. RC_POSITION_HEIGHT or RC_POSITION;
// RC_HEIGHT_ONLY: the start has only a height; RC_NOT_A_NUMBER: distance or azimuth; RC_NO_SOLUTION: the start is
// empty.
ResultT Traverse(SDI::PositionC& point, const SDI::PositionC& from, double horizDist, double azimuth, bool withHeight,
                 double heightDiff, DistanceKindT kind = DK_GRID);
// The measured point: the output stands third here. RC_NO_SOLUTION without a distance.
ResultT Traverse(const SDI::PositionC& station, const SDI::WMXMeasDataC& meas, SDI::PositionC& point,
                 double azimuthCorrection, double instrumentHeight);

// RC_SAME, RC_DIFFERENT, or RC_NO_COORDINATES when a coordinate is missing. Dimension 1: plan, 2: plan and height.
// Rule 0: distance in plan, 1: each ordinate.
ResultT SamePosition(const SDI::PositionC& a, const SDI::PositionC& b, int dimension, int rule, double tolPos,
                     double tolHeight);

// Height of a target by distance and zenith angle, with curvature and refraction. The unit is that of ConvertAngle.
// RC_POSITION_HEIGHT, or RC_NO_SOLUTION when the station has no height.
ResultT TrigonometricLeveling(double& height, const SDI::PositionC& station, double horizDist, double vertAngle,
                              double instrumentHeight, double reflectorHeight, int angleUnit, double earthRadius,
                              double refraction);

// Parts per million by which a distance on the ground changes on its way to the grid. Outputs are 0 on failure.
ResultT CalcGeometricPPM(const SDI::PositionC& position, double& projectionPpm, double& heightPpm, double& totalPpm);
} // namespace MAT
