#pragma once

#include "Common/RCL/Double.h"

#include <optional>
#include <vector>

// Where a scan measures. Its sweep runs from the right wall over the top to the left one, in vertical angles that are
// normalised: those of face II are negative, so that it falls all the way.
namespace VKT {
double NormaliseAngle(double v);

// A part of the sweep, from the greater normalised angle to the smaller
struct SectorT {
    double angleStart = 0, angleEnd = 0;

    // False: nothing is measured in it, also where another sector covers it.
    bool isMeasured = true;
    double angleIncrement = 0, distIncrement = 0;
};

class SweepC {
public:
    // The increments of the measured sectors are positive.
    SweepC(std::vector<SectorT>, bool isByDistance);

    // Empty: there is nothing, or nothing more, to measure
    std::optional<double> GetFirstAngle() const;

    // The distance measured at that angle turns a step along the rock into an angle.
    std::optional<double> GetNextAngle(double v, double slopeDistance) const;

private:
    const SectorT* FindSector(double v) const;
    std::optional<double> FindMeasuredFrom(double v) const;

    std::vector<SectorT> m_aoSectors;
    bool m_bByDistance;
};

// A place that is looked for in every profile, from the centreline
struct ScanPointT {
    double offset, height;
};

// Anticlockwise around the instrument, from below it on
void SortPoints(std::vector<ScanPointT>&, const ScanPointT& instrument);

// Adds points along the straight line from the last to the first.
void FillGap(std::vector<ScanPointT>&, double step);

// One way from the first profile; without both values there is none
struct ScanRangeT {
    RCL::DoubleC end, interval;
};

// The distances along the centreline of the profiles after the sweep: the first one, unless the sweep has measured
// that, then those back, then those ahead. Each range ends with a profile at its end.
std::vector<double> PlanProfiles(double first, bool isFirstMeasured, const ScanRangeT& back, const ScanRangeT& ahead);
} // namespace VKT
