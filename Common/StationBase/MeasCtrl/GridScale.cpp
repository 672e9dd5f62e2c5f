#include "Common/StationBase/MeasCtrl/GridScale.h"

#include "NimboCore/Wpi/Config.h"
#include "Numerix/Inverse.h"

#include <cmath>

namespace WBL {
double GetGridScale()
{
    WPI::CorrectionC correction;
    if (!correction.Get())
        return 1;
    const double ppm =
        double{correction.GetHeightReductionPPM()} + correction.GetProjectionPPM() + correction.GetIndividualPPM();
    return 1 + ppm * 1e-6;
}

SightT CalcSight(const SDI::PositionC& station, const SDI::PositionC& target, double instrumentHeight,
                 double reflectorHeight)
{
    SightT sight{};
    double inGrid = 0, heightDiff = 0;
    sight.code = MAT::Inverse(sight.azimuth, sight.zenith, sight.slopeDist, inGrid, heightDiff, station, target,
                              MAT::DK_GRID, instrumentHeight, reflectorHeight);
    if (sight.code != MAT::RC_POSITION_HEIGHT && sight.code != MAT::RC_POSITION)
        return sight;
    const double level = inGrid / GetGridScale();
    const double rise = sight.code == MAT::RC_POSITION ? 0 : heightDiff + reflectorHeight - instrumentHeight;
    sight.zenith = std::atan2(level, rise);
    sight.slopeDist = std::hypot(level, rise);
    return sight;
}
} // namespace WBL
