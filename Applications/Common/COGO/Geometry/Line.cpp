#include "Applications/Common/COGO/Geometry/Line.h"

#include "Numerix/Angle.h"
#include "Numerix/Cogo.h"

#include <numbers>

namespace COG {
namespace {
// A point on the line counts as left of it.
double GetOffsetBearing(const LineT& line, double offset)
{
    return MAT::AdjustAngle(line.azimuth + (offset > 0 ? 1 : -1) * std::numbers::pi / 2);
}

PositionC GetPoint(const LineT& line, double along, double offset)
{
    PositionC point;
    double length = 0, azimuth = 0;
    Check(MAT::CalcLineOffset(point, length, azimuth, line.start, line.end, along, offset, line.kind));
    return WithHeightOf(point, line.start);
}
} // namespace

LineT LineByPoints(const PositionC& start, const PositionC& end, KindT kind)
{
    return {start, end, kind, CalcAzimuth(start, end), CalcDistance(start, end, kind)};
}

LineT LineByAzimuth(const PositionC& start, double azimuth, double length, KindT kind)
{
    if (!(length > 0))
        throw FaultT{};
    PositionC end;
    Check(MAT::Traverse(end, start, length, azimuth, false, 0, kind));
    return {start, end, kind, MAT::AdjustAngle(azimuth), length};
}

FootT Project(const LineT& line, const PositionC& point)
{
    FootT foot{.base = {}, .point = point};
    double length = 0, azimuth = 0;
    Check(
        MAT::CalcLineBase(foot.base, foot.along, foot.offset, length, azimuth, line.start, line.end, point, line.kind));
    foot.base = WithHeightOf(foot.base, line.start);
    foot.bearing = GetOffsetBearing(line, foot.offset);
    return foot;
}

FootT SetOff(const LineT& line, double along, double offset)
{
    return {GetPoint(line, along, 0), GetPoint(line, along, offset), along, offset, GetOffsetBearing(line, offset)};
}
} // namespace COG
