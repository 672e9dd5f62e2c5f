#include "Numerix/Measurement.h"

#include "Numerix/Angle.h"

#include <cmath>
#include <numbers>

namespace MAT {
using SDI::WMXMeasDataC;

bool IsFaceTwo(const WMXMeasDataC& meas)
{
    return meas.GetFaceKind() == WMXMeasDataC::FK_Face2 || meas.GetVerticalAngle() > std::numbers::pi;
}

FaceOneT GetFaceOne(const WMXMeasDataC& meas)
{
    if (!IsFaceTwo(meas))
        return {meas.GetHorizontalAngle(), meas.GetVerticalAngle()};
    return {AdjustAngle(meas.GetHorizontalAngle() - std::numbers::pi), 2 * std::numbers::pi - meas.GetVerticalAngle()};
}

std::optional<double> GetHorizontalDistance(const WMXMeasDataC& meas)
{
    if (meas.IsHorizontalDistValid())
        return meas.GetHorizontalDistance();
    if (meas.IsSlopeDistValid())
        return meas.GetSlopeDistance() * std::sin(GetFaceOne(meas).zenith);
    return std::nullopt;
}

std::optional<double> GetGroundHeightDiff(const WMXMeasDataC& meas, double instrumentHeight)
{
    if (meas.GetMeasurementStatus() & WMXMeasDataC::MS_HeightDiff)
        return meas.GetHeightDiff();
    const double extra = instrumentHeight - static_cast<double>(meas.GetReflectorHeight());
    const double zenith = GetFaceOne(meas).zenith;
    if (meas.IsSlopeDistValid())
        return meas.GetSlopeDistance() * std::cos(zenith) + extra;
    if (meas.IsHorizontalDistValid() && meas.IsVerticalAngleValid() && std::sin(zenith) > 1e-12)
        return meas.GetHorizontalDistance() / std::tan(zenith) + extra;
    return std::nullopt;
}

double GetDistanceScale(const WMXMeasDataC& meas)
{
    constexpr double STEEP = 0.01, MAX_SCALE = 2.5; // so near to the zenith the angle says nothing
    const double sine = std::abs(std::sin(meas.GetVerticalAngle()));
    if (!meas.IsHorizontalDistValid() || !meas.IsSlopeDistValid() || !meas.IsVerticalAngleValid() || sine < STEEP)
        return 1;
    const double scale = meas.GetHorizontalDistance() / (meas.GetSlopeDistance() * sine);
    return scale > 1 / MAX_SCALE && scale < MAX_SCALE ? scale : 1;
}

WMXMeasDataC ReduceToPoint(const WMXMeasDataC& meas)
{
    if (!meas.IsHorizontalDistValid())
        return meas;
    const double scale = GetDistanceScale(meas);
    const double ahead = meas.GetHorizontalDistance() + meas.GetOffsetLength() * scale;
    const double right = meas.GetOffsetRight() * scale;
    WMXMeasDataC result = meas;
    result.SetHorizontalAngle(AdjustAngle(meas.GetHorizontalAngle() + std::atan2(right, ahead)));
    result.SetHorizontalDistance(std::hypot(ahead, right));
    result.SetHeightDiff(meas.GetHeightDiff() + meas.GetOffsetUp());
    result.SetOffsetLength(0);
    result.SetOffsetRight(0);
    result.SetOffsetUp(0);
    return result;
}
} // namespace MAT
