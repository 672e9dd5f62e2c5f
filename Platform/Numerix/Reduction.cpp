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

namespace {
double GetCurvature(const ReductionT& reduction)
{
    constexpr double EARTH_RADIUS = 6378137;
    return reduction.isFlat ? 0 : 1 / EARTH_RADIUS;
}
} // namespace

ReducedDistanceT ReduceDistance(double slopeDist, double zenith, const ReductionT& reduction)
{
    const double curvature = GetCurvature(reduction);
    const double k = reduction.refraction;
    const double up = slopeDist * std::cos(zenith);
    const double level = std::abs(slopeDist * std::sin(zenith)) * (1 - up * (1 - k / 2) * curvature);
    return {level * (1 + reduction.ppm * 1e-6), up + level * level * (1 - k) * curvature / 2};
}

std::optional<double> GetSlopeDistance(double horizDist, double zenith, const ReductionT& reduction)
{
    const double sine = std::abs(std::sin(zenith));
    const double onGround = horizDist / (1 + reduction.ppm * 1e-6);
    const double shortening = (1 - reduction.refraction / 2) * GetCurvature(reduction) * std::cos(zenith) / sine;
    const double root = 1 - 4 * shortening * onGround;
    if (sine < 1e-12 || root < 0)
        return std::nullopt;
    return 2 * onGround / (1 + std::sqrt(root)) / sine;
}
} // namespace MAT
