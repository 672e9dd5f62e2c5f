#include "Common/Inverses/Inverse.h"

#include "Numerix/Angle.h"

#include <cmath>
#include <numbers>

namespace COG {
StringC DetermineQuadrant(double bearing)
{
    using std::numbers::pi;
    if (!std::isfinite(bearing))
        return {};
    const double azimuth = MAT::AdjustAngle(bearing);
    return azimuth < pi / 2 ? L"NE" : azimuth < pi ? L"SE" : azimuth < 3 * pi / 2 ? L"SW" : L"NW";
}
} // namespace COG
