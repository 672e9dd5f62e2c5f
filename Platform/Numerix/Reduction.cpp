#include "Numerix/Reduction.h"

#include "Obsrecords/WMXCorrectionData.h"

#include <cmath>

namespace MAT {
ReductionT GetReduction(const SDI::WMXCorrectionDataC& correction)
{
    return {correction.GetRefractionCoefficient(),
            correction.GetHeightReductionPPM() + correction.GetProjectionPPM() + correction.GetIndividualPPM(),
            (correction.GetCorrectionFlag() & CF_RefractionOff) != 0};
}

ReducedDistanceT ReduceDistance(double slopeDist, double zenith, const ReductionT& reduction)
{
    constexpr double EARTH_RADIUS = 6378137;
    const double curvature = reduction.isFlat ? 0 : 1 / EARTH_RADIUS;
    const double k = reduction.refraction;
    const double up = slopeDist * std::cos(zenith);
    const double level = std::abs(slopeDist * std::sin(zenith)) * (1 - up * (1 - k / 2) * curvature);
    return {level * (1 + reduction.ppm * 1e-6), up + level * level * (1 - k) * curvature / 2};
}
} // namespace MAT
