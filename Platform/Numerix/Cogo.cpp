#include "Numerix/Cogo.h"

#include "Numerix/Angle.h"
#include "Numerix/GridPoint.h"

#include <array>
#include <cmath>
#include <numbers>
#include <vector>

namespace MAT {
namespace {
constexpr double TOUCH = 1e-8; // circles and lines this near touch (metres)

// Northing and easting relative to the first point of the calculation: large coordinates keep their digits.
struct VectorT {
    double north = 0;
    double east = 0;

    VectorT operator+(const VectorT& b) const { return {north + b.north, east + b.east}; }
    VectorT operator-(const VectorT& b) const { return {north - b.north, east - b.east}; }
    VectorT operator*(double factor) const { return {north * factor, east * factor}; }
    double GetLength() const { return std::hypot(north, east); }
    VectorT GetRight() const { return {-east, north}; }
    double GetAzimuth() const { return AdjustAngle(std::atan2(east, north)); }
};

double Dot(const VectorT& a, const VectorT& b)
{
    return a.north * b.north + a.east * b.east;
}

// Positive when b points to the right of a.
double Cross(const VectorT& a, const VectorT& b)
{
    return a.north * b.east - a.east * b.north;
}

VectorT ToVector(double azimuth)
{
    return {std::cos(azimuth), std::sin(azimuth)};
}

// The positions of a calculation. Lengths of the distance kind are grid lengths times the factor, which is that of the
// line from the first position to the one with the index.
class FrameC {
public:
    ResultT Read(std::initializer_list<const SDI::PositionC*> positions, std::size_t factorIndex, DistanceKindT kind)
    {
        for (const SDI::PositionC* position : positions) {
            GridPointT& point = m_aoPoints.emplace_back();
            if (const ResultT code = ReadPlanPoint(point, *position); code != RC_OK)
                return code;
        }
        return GetDistanceFactor(m_dFactor, kind, m_aoPoints.front(), m_aoPoints[factorIndex]);
    }
    VectorT operator[](std::size_t index) const
    {
        const GridPointT& origin = m_aoPoints.front();
        return {m_aoPoints[index].north - origin.north, m_aoPoints[index].east - origin.east};
    }
    double ToGrid(double length) const { return length / m_dFactor; }
    double FromGrid(double length) const { return length * m_dFactor; }
    void Write(SDI::PositionC& position, const VectorT& point) const
    {
        WriteGridPoint(position, m_aoPoints.front().north + point.north, m_aoPoints.front().east + point.east);
    }

private:
    std::vector<GridPointT> m_aoPoints;
    double m_dFactor = 1;
};

struct ArcT {
    VectorT centre;
    double radius = 0; // on the grid, positive
    double turn = 1;   // 1 clockwise, −1 counter-clockwise
    double start = 0;  // azimuth from the centre
    double sweep = 0;  // in the direction of travel, 0 … 2π
};

ArcT MakeArc(const VectorT& start, const VectorT& end, const VectorT& centre, double turn)
{
    ArcT arc{.centre = centre, .radius = (start - centre).GetLength(), .turn = turn};
    arc.start = (start - centre).GetAzimuth();
    arc.sweep = AdjustAngle(turn * ((end - centre).GetAzimuth() - arc.start));
    return arc;
}

ResultT MakeArc(ArcT& arc, const VectorT& start, const VectorT& end, double signedRadius)
{
    const VectorT chord = end - start;
    const double half = chord.GetLength() / 2;
    if (2 * half < SAME_PLACE)
        return RC_SAME;
    const double radius = std::abs(signedRadius);
    if (signedRadius == 0 || !(radius >= half - TOUCH) || !std::isfinite(radius))
        return RC_NO_SOLUTION;
    const double turn = signedRadius > 0 ? 1 : -1;
    const double height = std::sqrt(std::max(radius * radius - half * half, 0.0));
    arc = MakeArc(start, end, start + chord * 0.5 + chord.GetRight() * (turn * height / (2 * half)), turn);
    return RC_OK;
}

ResultT MakeArc(ArcT& arc, const VectorT& start, const VectorT& second, const VectorT& end)
{
    const VectorT a = second - start, b = end - start;
    const double longest = std::max({a.GetLength(), b.GetLength(), (end - second).GetLength()});
    if (a.GetLength() < SAME_PLACE || b.GetLength() < SAME_PLACE || (end - second).GetLength() < SAME_PLACE)
        return RC_SAME;
    const double cross = Cross(a, b);
    if (std::abs(cross) / longest < SAME_PLACE)
        return RC_NO_SOLUTION;
    const VectorT centre = start + (a.GetRight() * -Dot(b, b) + b.GetRight() * Dot(a, a)) * (-0.5 / cross);
    arc = MakeArc(start, end, centre, cross > 0 ? 1 : -1);
    return RC_OK;
}

ResultT ProjectOntoArc(SDI::PositionC& base, SDI::PositionC& centre, double& along, double& offset, const ArcT& arc,
                       const VectorT& point, const FrameC& frame)
{
    const VectorT ray = point - arc.centre;
    const double distance = ray.GetLength();
    if (distance < SAME_PLACE)
        return RC_NO_SOLUTION;
    // The gap of the circle belongs half to the start and half to the end.
    const double before = (2 * std::numbers::pi - arc.sweep) / 2;
    double angle = arc.turn * (ray.GetAzimuth() - arc.start);
    AdjustAngle(angle, -before, 2 * std::numbers::pi - before);
    along = frame.FromGrid(angle * arc.radius);
    offset = frame.FromGrid(arc.turn * (arc.radius - distance));
    frame.Write(base, arc.centre + ray * (arc.radius / distance));
    frame.Write(centre, arc.centre);
    return RC_OK;
}

// The foot on the arc and the point beside it.
std::array<VectorT, 2> SetOffFromArc(const ArcT& arc, double along, double offset)
{
    const VectorT ray = ToVector(arc.start + arc.turn * along / arc.radius);
    return {arc.centre + ray * arc.radius, arc.centre + ray * (arc.radius - arc.turn * offset)};
}

// Two points, one or none into both outputs.
ResultT WriteSolutions(SDI::PositionC& point1, SDI::PositionC& point2, const std::vector<VectorT>& solutions,
                       const FrameC& frame)
{
    if (solutions.empty()) {
        for (SDI::PositionC* point : {&point1, &point2}) {
            point->SetCRS(SDI::CrsC());
            point->SetCoords(SDI::CoordinatePointC());
        }
        return RC_NO_SOLUTION;
    }
    frame.Write(point1, solutions.front());
    frame.Write(point2, solutions.back());
    return solutions.size() == 2 ? RC_TWO_SOLUTIONS : RC_ONE_SOLUTION;
}
} // namespace

ResultT CalcLineBase(SDI::PositionC& base, double& along, double& offset, double& length, double& azimuth,
                     const SDI::PositionC& start, const SDI::PositionC& end, const SDI::PositionC& point,
                     DistanceKindT kind)
{
    FrameC frame;
    if (const ResultT code = frame.Read({&start, &end, &point}, 1, kind); code != RC_OK)
        return code;
    const VectorT line = frame[1];
    const double gridLength = line.GetLength();
    if (gridLength < SAME_PLACE)
        return RC_SAME;
    const VectorT direction = line * (1 / gridLength);
    const double gridAlong = Dot(frame[2], direction);
    along = frame.FromGrid(gridAlong);
    offset = frame.FromGrid(Cross(direction, frame[2]));
    length = frame.FromGrid(gridLength);
    azimuth = line.GetAzimuth();
    frame.Write(base, direction * gridAlong);
    return RC_OK;
}

ResultT CalcLineOffset(SDI::PositionC& point, double& length, double& azimuth, const SDI::PositionC& start,
                       const SDI::PositionC& end, double along, double offset, DistanceKindT kind)
{
    FrameC frame;
    if (const ResultT code = frame.Read({&start, &end}, 1, kind); code != RC_OK)
        return code;
    const VectorT line = frame[1];
    const double gridLength = line.GetLength();
    if (gridLength < SAME_PLACE)
        return RC_SAME;
    if (!std::isfinite(along) || !std::isfinite(offset))
        return RC_NO_SOLUTION;
    const VectorT direction = line * (1 / gridLength);
    length = frame.FromGrid(gridLength);
    azimuth = line.GetAzimuth();
    frame.Write(point, direction * frame.ToGrid(along) + direction.GetRight() * frame.ToGrid(offset));
    return RC_OK;
}

ResultT CalcArcBase(SDI::PositionC& base, SDI::PositionC& centre, double& along, double& offset,
                    const SDI::PositionC& start, const SDI::PositionC& end, double radius, const SDI::PositionC& point,
                    DistanceKindT kind)
{
    FrameC frame;
    ArcT arc;
    if (const ResultT code = frame.Read({&start, &end, &point}, 1, kind); code != RC_OK)
        return code;
    if (const ResultT code = MakeArc(arc, frame[0], frame[1], frame.ToGrid(radius)); code != RC_OK)
        return code;
    return ProjectOntoArc(base, centre, along, offset, arc, frame[2], frame);
}

ResultT CalcArcOffset(SDI::PositionC& point, SDI::PositionC& centre, SDI::PositionC& base, const SDI::PositionC& start,
                      const SDI::PositionC& end, double radius, double along, double offset, DistanceKindT kind)
{
    FrameC frame;
    ArcT arc;
    if (const ResultT code = frame.Read({&start, &end}, 1, kind); code != RC_OK)
        return code;
    if (const ResultT code = MakeArc(arc, frame[0], frame[1], frame.ToGrid(radius)); code != RC_OK)
        return code;
    if (!std::isfinite(along) || !std::isfinite(offset))
        return RC_NO_SOLUTION;
    const auto [foot, beside] = SetOffFromArc(arc, frame.ToGrid(along), frame.ToGrid(offset));
    frame.Write(point, beside);
    frame.Write(centre, arc.centre);
    frame.Write(base, foot);
    return RC_OK;
}

ResultT CalcArcBase(SDI::PositionC& base, SDI::PositionC& centre, double& radius, double& along, double& offset,
                    const SDI::PositionC& start, const SDI::PositionC& second, const SDI::PositionC& end,
                    const SDI::PositionC& point, DistanceKindT kind)
{
    FrameC frame;
    ArcT arc;
    if (const ResultT code = frame.Read({&start, &second, &end, &point}, 2, kind); code != RC_OK)
        return code;
    if (const ResultT code = MakeArc(arc, frame[0], frame[1], frame[2]); code != RC_OK)
        return code;
    const ResultT code = ProjectOntoArc(base, centre, along, offset, arc, frame[3], frame);
    if (code == RC_OK)
        radius = frame.FromGrid(arc.turn * arc.radius);
    return code;
}

ResultT CalcArcOffset(SDI::PositionC& point, SDI::PositionC& centre, double& radius, const SDI::PositionC& start,
                      const SDI::PositionC& second, const SDI::PositionC& end, double along, double offset,
                      DistanceKindT kind)
{
    FrameC frame;
    ArcT arc;
    if (const ResultT code = frame.Read({&start, &second, &end}, 2, kind); code != RC_OK)
        return code;
    if (const ResultT code = MakeArc(arc, frame[0], frame[1], frame[2]); code != RC_OK)
        return code;
    if (!std::isfinite(along) || !std::isfinite(offset))
        return RC_NO_SOLUTION;
    radius = frame.FromGrid(arc.turn * arc.radius);
    frame.Write(point, SetOffFromArc(arc, frame.ToGrid(along), frame.ToGrid(offset))[1]);
    frame.Write(centre, arc.centre);
    return RC_OK;
}

ResultT IntersectLineLine(SDI::PositionC& point, const SDI::PositionC& p1, const SDI::PositionC& p2, double azimuth1,
                          double azimuth2, double offset1, double offset2, int extension, DistanceKindT kind)
{
    FrameC frame;
    if (const ResultT code = frame.Read({&p1, &p2}, 1, kind); code != RC_OK)
        return code;
    const VectorT direction1 = ToVector(azimuth1), direction2 = ToVector(azimuth2);
    const VectorT start1 = direction1.GetRight() * frame.ToGrid(offset1);
    const VectorT start2 = frame[1] + direction2.GetRight() * frame.ToGrid(offset2);
    const double cross = Cross(direction1, direction2);
    if (!(std::abs(cross) > 1e-12))
        return RC_NO_SOLUTION;
    const double along1 = Cross(start2 - start1, direction2) / cross;
    const double along2 = Cross(start2 - start1, direction1) / cross;
    if (!std::isfinite(along1) || (extension == LE_FORWARD && (along1 < -TOUCH || along2 < -TOUCH)))
        return RC_NO_SOLUTION;
    frame.Write(point, start1 + direction1 * along1);
    return RC_OK;
}

ResultT IntersectLineCircle(SDI::PositionC& point1, SDI::PositionC& point2, const SDI::PositionC& p1,
                            const SDI::PositionC& centre, double radius, double azimuth, double offset, int extension,
                            DistanceKindT kind)
{
    FrameC frame;
    if (const ResultT code = frame.Read({&p1, &centre}, 1, kind); code != RC_OK)
        return code;
    const VectorT direction = ToVector(azimuth);
    const VectorT start = direction.GetRight() * frame.ToGrid(offset);
    const double gridRadius = frame.ToGrid(radius);
    const double along = Dot(frame[1] - start, direction);
    const double aside = std::abs(Cross(direction, frame[1] - start));

    std::vector<double> solutions;
    if (gridRadius > 0 && std::abs(aside - gridRadius) <= TOUCH) {
        solutions = {along};
    } else if (aside < gridRadius && std::isfinite(gridRadius)) {
        const double half = std::sqrt((gridRadius - aside) * (gridRadius + aside));
        solutions = {along - half, along + half};
    }
    std::vector<VectorT> points;
    for (const double solution : solutions)
        if (extension != LE_FORWARD || solution >= -TOUCH)
            points.push_back(start + direction * solution);
    return WriteSolutions(point1, point2, points, frame);
}

ResultT IntersectCircleCircle(SDI::PositionC& point1, SDI::PositionC& point2, const SDI::PositionC& p1,
                              const SDI::PositionC& p2, double radius1, double radius2, DistanceKindT kind)
{
    FrameC frame;
    if (const ResultT code = frame.Read({&p1, &p2}, 1, kind); code != RC_OK)
        return code;
    const VectorT base = frame[1];
    const double length = base.GetLength();
    const double a = frame.ToGrid(radius1), b = frame.ToGrid(radius2);
    if (length < SAME_PLACE) {
        WriteSolutions(point1, point2, {}, frame);
        return RC_SAME;
    }

    std::vector<VectorT> points;
    if (a > 0 && b > 0 && std::isfinite(a) && std::isfinite(b)) {
        const VectorT direction = base * (1 / length);
        const double along = (length + (a - b) * (a + b) / length) / 2;
        // Above 0 the circles cross, at 0 they touch from outside or from inside.
        const double overlap = std::min(a + b - length, length - std::abs(a - b));
        if (std::abs(overlap) <= TOUCH) {
            points = {direction * std::copysign(a, along)};
        } else if (overlap > 0) {
            const VectorT aside = direction.GetRight() * std::sqrt(std::max((a - along) * (a + along), 0.0));
            points = {direction * along + aside, direction * along - aside};
        }
    }
    return WriteSolutions(point1, point2, points, frame);
}
} // namespace MAT
