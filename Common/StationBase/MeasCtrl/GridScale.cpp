#include "Common/StationBase/MeasCtrl/GridScale.h"

#include "NimboCore/Wpi/Config.h"
#include "Numerix/Inverse.h"
#include "Numerix/Reduction.h"

#include <cmath>

namespace WBL {
double GetGridScale()
{
    WPI::CorrectionC correction;
    return correction.Get() ? 1 + MAT::GetReduction(correction).ppm * 1e-6 : 1;
}

SDI::WMXCorrectionDataC ToRecord(const NCF::CorrectionConfigC& correction)
{
    SDI::WMXCorrectionDataC record = correction;
    record.ModifyCorrectionFlag(correction.GetRefractionMode() ? 0 : MAT::CF_RefractionOff,
                                correction.GetRefractionMode() ? MAT::CF_RefractionOff : 0);
    return record;
}

SightT CalcSight(const SDI::PositionC& station, const SDI::PositionC& target, double instrumentHeight,
                 double reflectorHeight)
{
    const auto inGrid =
        MAT::Inverse(station, target, {.instrumentHeight = instrumentHeight, .reflectorHeight = reflectorHeight});
    if (!inGrid.HasDirection())
        return {inGrid.code, inGrid.azimuth, inGrid.zenith, inGrid.slopeDist};
    const double level = inGrid.horizDist / GetGridScale();
    const double rise = inGrid.HasSlope() ? inGrid.heightDiff + reflectorHeight - instrumentHeight : 0;
    return {inGrid.code, inGrid.azimuth, std::atan2(level, rise), std::hypot(level, rise)};
}
} // namespace WBL
