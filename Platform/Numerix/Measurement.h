#pragma once

#include "Obsrecords/WMXMeasData.h"

#include <optional>

// What a measurement says when it is turned to face I.
namespace MAT {

struct FaceOneT {
    double horizontal = 0;
    double zenith = 0;
};

bool IsFaceTwo(const SDI::WMXMeasDataC& meas);
FaceOneT GetFaceOne(const SDI::WMXMeasDataC& meas);

// The record's own, else slope · sin V. None without a distance.
std::optional<double> GetHorizontalDistance(const SDI::WMXMeasDataC& meas);

// From ground to ground: the record's own, else from distance and zenith angle. None without them.
std::optional<double> GetGroundHeightDiff(const SDI::WMXMeasDataC& meas, double instrumentHeight);

// From the ground to the grid, as the horizontal distance says; 1 without a slope distance. Good for lengths of some
// metres, such as the offsets of a target: these are typed as they are measured on the ground.
double GetDistanceScale(const SDI::WMXMeasDataC& meas);

// The measurement to the point itself, where offsets say that it lies beside the reflector: direction, horizontal
// distance and height difference take them in. Unchanged without a distance.
SDI::WMXMeasDataC ReduceToPoint(const SDI::WMXMeasDataC& meas);
} // namespace MAT
