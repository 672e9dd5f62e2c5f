#include "Common/StationBase/Config/AngleWindows.h"

#include "NimboCore/Settings/UserConfigs.h"
#include "Numerix/Angle.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace WBL {
namespace {
constexpr double HALF_CIRCLE = std::numbers::pi, FULL_CIRCLE = 2 * std::numbers::pi, ROUNDING = 1e-12;

CirclesT InFace1(CirclesT direction)
{
    if (direction.v <= HALF_CIRCLE)
        return direction;
    return {MAT::AdjustAngle(direction.hz + HALF_CIRCLE), FULL_CIRCLE - direction.v};
}

bool IsOnCircle(double angle)
{
    return angle >= 0 && angle <= FULL_CIRCLE;
}

double Clockwise(double from, double to)
{
    return to >= from ? to - from : to - from + FULL_CIRCLE;
}

bool Contains(const AngleRangeT& range, double angle)
{
    return Clockwise(range.begin, angle) <= Clockwise(range.begin, range.end);
}

// From the begin of the one, when that lies in the other, to whichever end comes first
std::optional<AngleRangeT> OverlapAtBegin(const AngleRangeT& one, const AngleRangeT& other)
{
    if (!Contains(other, one.begin))
        return std::nullopt;
    const bool endsFirst = Clockwise(one.begin, one.end) <= Clockwise(one.begin, other.end);
    return AngleRangeT{one.begin, endsFirst ? one.end : other.end};
}

double DistanceTo(const AngleRangeT& range, double angle)
{
    return Contains(range, angle) ? 0 : std::min(Clockwise(angle, range.begin), Clockwise(range.end, angle));
}

double StepLength(bool inFeet)
{
    constexpr double FOOT = 0.3048;
    return inFeet ? STEP_FEET * FOOT : STEP_METRES;
}
} // namespace

WindowT WindowFromCorners(CirclesT first, CirclesT second)
{
    first = InFace1(first);
    second = InFace1(second);
    const double width = Clockwise(first.hz, second.hz);
    return {{MAT::AdjustAngle(first.hz + width / 2), (first.v + second.v) / 2}, width, std::abs(second.v - first.v)};
}

WindowT WindowFromCentre(const WindowT& window, CirclesT centre)
{
    centre = InFace1(centre);
    return {centre, window.width, std::min({window.height, 2 * centre.v, 2 * (HALF_CIRCLE - centre.v)})};
}

WindowT GetZsWindow(const NCF::PrismSearchConfigC& search)
{
    return {{search.GetWorkingAreaCenterHz(), search.GetWorkingAreaCenterV()},
            search.GetWorkingAreaRangeHz(),
            search.GetWorkingAreaRangeV()};
}

std::optional<CornersT> CornersOf(const WindowT& window)
{
    const auto& [hz, v] = window.centre;
    const double upper = v - window.height / 2, lower = v + window.height / 2;
    const double zenith = v < HALF_CIRCLE ? 0 : HALF_CIRCLE;
    const bool isDefined = window.width > 0 && window.height > 0;
    if (!isDefined || !IsOnCircle(hz) || !IsOnCircle(window.width) || !IsOnCircle(v) ||
        !(upper >= zenith - ROUNDING && lower <= zenith + HALF_CIRCLE + ROUNDING))
        return std::nullopt;
    return CornersT{{MAT::AdjustAngle(hz - window.width / 2), std::max(upper, zenith)},
                    {MAT::AdjustAngle(hz + window.width / 2), lower}};
}

AngleRangeT CommonRange(AngleRangeT first, AngleRangeT second, double present)
{
    const auto isAllRound = [](const AngleRangeT& range) { return range.end - range.begin > FULL_CIRCLE - ROUNDING; };
    if (isAllRound(first) || isAllRound(second))
        return isAllRound(first) ? second : first;
    const auto one = OverlapAtBegin(first, second), other = OverlapAtBegin(second, first);
    if (one && other)
        return DistanceTo(*one, present) <= DistanceTo(*other, present) ? *one : *other;
    return one ? *one : other.value_or(AngleRangeT{present, present});
}

long NearestDistanceStep(double metres, bool inFeet)
{
    return metres > 0 ? std::lround(std::min<double>(metres / StepLength(inFeet), DISTANCE_STEPS)) : 0;
}

double DistanceOfStep(long step, bool inFeet)
{
    return step == 0 ? -1 : static_cast<double>(step) * StepLength(inFeet);
}
} // namespace WBL
