#include "Applications/Common/COGO/Geometry/Segments.h"

#include <cmath>

namespace COG {
namespace {
constexpr double LEAST_LENGTH = 0.0001;

// Height per length; level unless both ends have heights that can be compared
double GetGrade(PositionC start, PositionC end, double length)
{
    const bool isKnown = HasHeight(start) && start.GetCRS().GetHeightKind() == end.GetCRS().GetHeightKind();
    return isKnown ? (end.GetHeight() - start.GetHeight()) / length : 0;
}

PositionC GetPointAt(const auto& curve, double along)
{
    auto point = SetOff(curve, along, 0).base;
    if (HasHeight(point))
        point.GetCoords().SetOrd3(point.GetHeight() + along * GetGrade(curve.start, curve.end, curve.length));
    return point;
}
} // namespace

double GetLength(const CurveT& curve)
{
    return std::visit([](const auto& any) { return any.length; }, curve);
}

SegmentsT DivideByNumber(double total, long number)
{
    if (number < 1 || number > MAX_SEGMENTS)
        throw FaultT{FaultT::TooManySegments};
    return {number, total / static_cast<double>(number)};
}

SegmentsT DivideByLength(double total, double length)
{
    if (!(length > 0))
        throw FaultT{length == 0 ? FaultT::ZeroDistance : FaultT::Failed};
    const double number = std::max(std::ceil((total - LEAST_LENGTH) / length), 1.0);
    if (number > MAX_SEGMENTS || length < LEAST_LENGTH)
        throw FaultT{FaultT::TooManySegments};
    const double last = total - (number - 1) * length;
    return {std::lround(number), length, length - last < LEAST_LENGTH ? 0 : last};
}

SegmentsT DivideByAngle(const ArcT& arc, double angle)
{
    if (!(angle > 0))
        throw FaultT{FaultT::NoAngle};
    return DivideByLength(arc.length, std::min(angle * std::abs(arc.radius), arc.length));
}

std::vector<PositionC> GetSegmentPoints(const CurveT& curve, const SegmentsT& segments, bool withStart, bool withEnd)
{
    const auto pointAt = [&](double along) {
        return std::visit([=](const auto& any) { return GetPointAt(any, along); }, curve);
    };
    std::vector<PositionC> points;
    for (long i = withStart ? 0 : 1; i < segments.number; ++i)
        points.push_back(pointAt(static_cast<double>(i) * segments.length));
    if (withEnd)
        points.push_back(pointAt(GetLength(curve)));
    return points;
}
} // namespace COG
