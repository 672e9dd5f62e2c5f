#pragma once

#include <optional>

namespace SDI {
class WMXCorrectionDataC;
}

// From a slope distance, such as the mean of several sets, to the grid.
namespace MAT {
struct ReductionT {
    // The coefficient k; with 0 only the curvature of the earth counts
    double refraction = 0;

    // Scales the horizontal distance, never the height
    double ppm = 0;

    // Neither curvature nor refraction, as the instrument computes while refraction is switched off
    bool isFlat = false;
};

// In the flag of a correction record: refraction was switched off.
constexpr unsigned long CF_RefractionOff = 4;

// The record's coefficient and switch, and the sum of its height, projection and individual ppm
ReductionT GetReduction(const SDI::WMXCorrectionDataC&);

struct ReducedDistanceT {
    double horizDist = 0;

    // From the instrument's axis to the reflector: add the instrument height, take off the reflector height.
    double heightDiff = 0;
};

// With curvature and refraction, in either face. The slope distance holds the atmospheric correction already.
ReducedDistanceT ReduceDistance(double slopeDist, double zenith, const ReductionT&);

// Where that line of sight reaches a horizontal distance; nothing when it never does, as straight up.
std::optional<double> GetSlopeDistance(double horizDist, double zenith, const ReductionT&);
} // namespace MAT
