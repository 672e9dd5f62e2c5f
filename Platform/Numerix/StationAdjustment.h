#pragma once

#include "Numerix/ResultCode.h"

#include <array>
#include <optional>
#include <vector>

// The plane geometry behind the free station, without positions and records.
namespace MAT {

// Nearer to the station's axis a target has no direction of its own.
constexpr double NO_DIRECTION = 0.05; // metres

// A known point with the direction and perhaps the distance measured to it.
struct SightT {
    double north = 0;
    double east = 0;
    double direction = 0;
    std::optional<double> distance;
};

// Azimuth = direction + orientation; known distance = scale · measured distance.
struct StationT {
    double north = 0;
    double east = 0;
    double orientation = 0;
    double scale = 1;
};

struct AdjustedStationT {
    StationT station;
    double squares = 0; // weighted sum of the squared residuals
    // Standard deviations; the position as variances.
    double varianceNorth = 0, varianceNorthEast = 0, varianceEast = 0;
    double orientationDeviation = 0;
};

// Adjusted − observed.
struct SightResidualT {
    double direction = 0; // 0 without a direction
    double distance = 0;
    double north = 0; // position by station and measurement − known position
    double east = 0;
    double length = 0; // of the sight
};
SightResidualT GetResidual(const SightT& sight, const StationT& station);

// Least squares with the bits of CalcFreeStationT; without any distance the scale is 1. One or two stations, the one
// nearer to the start first.
ResultT AdjustStation(std::vector<AdjustedStationT>& result, const std::vector<SightT>& sights, const StationT& start,
                      int what, double targetAccuracy, bool robust);

// Similarity transformation of the polar coordinates of all sights with a distance.
ResultT TransformStation(AdjustedStationT& result, const std::vector<SightT>& sights, bool withScale);
} // namespace MAT
