#pragma once

#include "Numerix/ResultCode.h"

namespace SDI {
class PositionC;
class WMXMeasDataC;
} // namespace SDI

namespace MAT {
enum DistanceKindT { DK_GRID = 0, DK_ELLIPSOID_WGS84 = 1, DK_ELLIPSOID = 2, DK_GROUND = 4 };
enum ComputeOnT { CO_LOCAL = 0, CO_WGS84 = 1 };

ResultT Inverse(double& azimuth, double& zenith, double& slopeDist, double& horizDist, double& heightDiff,
                const SDI::PositionC& from, const SDI::PositionC& to, DistanceKindT kind = DK_GRID,
                double instrumentHeight = 0, double reflectorHeight = 0, ComputeOnT on = CO_LOCAL);
ResultT Inverse(SDI::WMXMeasDataC& result, const SDI::PositionC& from, const SDI::PositionC& to,
                double azimuthCorrection, double instrumentHeight, double reflectorHeight);

ResultT Traverse(SDI::PositionC& point, const SDI::PositionC& from, double horizDist, double azimuth, bool withHeight,
                 double heightDiff, DistanceKindT kind = DK_GRID);
ResultT Traverse(const SDI::PositionC& station, const SDI::WMXMeasDataC& meas, SDI::PositionC& point,
                 // The output stands third here
                 double azimuthCorrection, double instrumentHeight);

ResultT SamePosition(const SDI::PositionC& a, const SDI::PositionC& b, int dimension, int rule, double tolPos,
                     double tolHeight);
ResultT TrigonometricLeveling(double& height, const SDI::PositionC& station, double horizDist, double vertAngle,
                              double instrumentHeight, double reflectorHeight, int angleUnit, double earthRadius,
                              double refraction);
ResultT CalcGeometricPPM(const SDI::PositionC& position, double& projectionPpm, double& heightPpm, double& totalPpm);
} // namespace MAT
