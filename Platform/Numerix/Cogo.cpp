#include "Numerix/Cogo.h"

#include "Numerix/Angle.h"
#include "Numerix/GridPoint.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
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

// The positions of a calculation. A length of the distance kind is one on the grid times the factor of its line. That
// of the line from the first position to the one with the index serves for what has no line of its own, as an arc.
class FrameC {
public:
    ResultT Read(std::initializer_list<const SDI::PositionC*> positions, std::size_t factorIndex, DistanceKindT kind)
    {
        m_eKind = kind;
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

    // The place at the height of a position of the calculation
    GridPointT At(const VectorT& place, std::size_t level) const
    {
        GridPointT point = m_aoPoints[level];
        point.north = m_aoPoints.front().north + place.north;
        point.east = m_aoPoints.front().east + place.east;
        return point;
    }

    // So far on the grid along the line from the first position to the second one, which rises evenly between them
    GridPointT OnLine(double along) const
    {
        const GridPointT &start = m_aoPoints[0], &end = m_aoPoints[1];
        const VectorT line = (*this)[1];
        const double part = along / line.GetLength();
        GridPointT point = At(line * part, start.HasHeight() ? 0 : 1);
        if (start.HasHeight() && end.HasHeight())
            point.height = std::lerp(start.height, end.height, std::clamp(part, 0.0, 1.0));
        return point;
    }

    // Of the line between two places. Where the coordinate system has none it is 1, and the code tells why.
    double GetFactor(const GridPointT& from, const GridPointT& to)
    {
        double factor = 1;
        if (const ResultT code = GetDistanceFactor(factor, m_eKind, from, to); code != RC_OK)
            m_eCode = code;
        return factor;
    }

    // Of a line to the right of that one, at its height there
    double GetOffsetFactor(double along, double offset)
    {
        const GridPointT foot = OnLine(along);
        const VectorT aside = (*this)[1].GetRight() * (offset / (*this)[1].GetLength());
        GridPointT beside = foot;
        beside.north += aside.north;
        beside.east += aside.east;
        return GetFactor(foot, beside);
    }

    // The radius about a position of the calculation that reaches the place; new places lie at the first one's height
    double ToGridRadius(double radius, std::size_t centre, const VectorT& place)
    {
        return radius / GetFactor(m_aoPoints[centre], At(place, 0));
    }

    // The offset of a place from the line through a position of the calculation, at the height of that
    double ToGridOffset(double offset, std::size_t start, const VectorT& direction, const VectorT& place)
    {
        const VectorT foot = (*this)[start] + direction * Dot(place - (*this)[start], direction);
        return offset / GetFactor(At(foot, start), At(place, start));
    }
    ResultT GetCode() const { return m_eCode; }

    void Write(SDI::PositionC& position, const VectorT& point) const
    {
        WriteGridPoint(position, m_aoPoints.front().north + point.north, m_aoPoints.front().east + point.east);
    }

private:
    std::vector<GridPointT> m_aoPoints;
    DistanceKindT m_eKind = DK_GRID;
    double m_dFactor = 1;
    ResultT m_eCode = RC_OK;
};

// How long a given length is on the grid depends, a little, on where it leads: so many steps find both.
constexpr int STEPS = 4;

double FindGridLength(double length, const std::function<double(double gridLength)>& getFactor)
{
    double found = length;
    for (int step = 0; step < STEPS; ++step)
        found = length / getFactor(found);
    return found;
}

// Two lengths that lead to one place, as the radii of two circles
using LengthsT = std::array<double, 2>;
using SolveT = std::function<std::vector<VectorT>(const LengthsT& onGrid)>;

// Each solution with the lengths as they are on the grid there
std::vector<VectorT> Settle(const LengthsT& start, const SolveT& solve,
                            const std::function<LengthsT(const VectorT& place)>& measure)
{
    std::vector<VectorT> places = solve(start);
    for (std::size_t i = 0; i < places.size(); ++i) {
        for (int step = 0; step < STEPS; ++step) {
            const std::vector<VectorT> better = solve(measure(places[i]));
            if (better.size() != places.size())
                break; // they only touch
            places[i] = better[i];
        }
    }
    return places;
}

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
    const double alongFactor = frame.GetFactor(frame.At({}, 0), frame.OnLine(gridAlong));
    const double offsetFactor = frame.GetOffsetFactor(gridAlong, Cross(direction, frame[2]));
    if (frame.GetCode() != RC_OK)
        return frame.GetCode();
    along = gridAlong * alongFactor;
    offset = Cross(direction, frame[2]) * offsetFactor;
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
    const double gridAlong =
        FindGridLength(along, [&](double found) { return frame.GetFactor(frame.At({}, 0), frame.OnLine(found)); });
    const double gridOffset =
        FindGridLength(offset, [&](double found) { return frame.GetOffsetFactor(gridAlong, found); });
    if (frame.GetCode() != RC_OK)
        return frame.GetCode();
    const VectorT direction = line * (1 / gridLength);
    length = frame.FromGrid(gridLength);
    azimuth = line.GetAzimuth();
    frame.Write(point, direction * gridAlong + direction.GetRight() * gridOffset);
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

// New points lie at the height of the first one given.
ResultT IntersectLineLine(SDI::PositionC& point, const SDI::PositionC& p1, const SDI::PositionC& p2, double azimuth1,
                          double azimuth2, double offset1, double offset2, int extension, DistanceKindT kind)
{
    FrameC frame;
    if (const ResultT code = frame.Read({&p1, &p2}, 1, kind); code != RC_OK)
        return code;
    const std::array<VectorT, 2> directions{ToVector(azimuth1), ToVector(azimuth2)};
    const double cross = Cross(directions[0], directions[1]);
    if (!(std::abs(cross) > 1e-12))
        return RC_NO_SOLUTION;
    const auto solve = [&](const LengthsT& offsets) -> std::vector<VectorT> {
        const VectorT start1 = directions[0].GetRight() * offsets[0];
        const VectorT start2 = frame[1] + directions[1].GetRight() * offsets[1];
        const double along1 = Cross(start2 - start1, directions[1]) / cross;
        const double along2 = Cross(start2 - start1, directions[0]) / cross;
        if (!std::isfinite(along1) || (extension == LE_FORWARD && (along1 < -TOUCH || along2 < -TOUCH)))
            return {};
        return {start1 + directions[0] * along1};
    };
    const auto measure = [&](const VectorT& place) {
        return LengthsT{frame.ToGridOffset(offset1, 0, directions[0], place),
                        frame.ToGridOffset(offset2, 1, directions[1], place)};
    };
    const auto places = Settle({frame.ToGrid(offset1), frame.ToGrid(offset2)}, solve, measure);
    if (places.empty() || frame.GetCode() != RC_OK)
        return places.empty() ? ResultT{RC_NO_SOLUTION} : frame.GetCode();
    frame.Write(point, places.front());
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
    const auto solve = [&](const LengthsT& lengths) -> std::vector<VectorT> {
        const VectorT start = direction.GetRight() * lengths[0];
        const double gridRadius = lengths[1];
        const double along = Dot(frame[1] - start, direction);
        const double aside = std::abs(Cross(direction, frame[1] - start));
        if (gridRadius > 0 && std::abs(aside - gridRadius) <= TOUCH)
            return {start + direction * along};
        if (!(aside < gridRadius) || !std::isfinite(gridRadius))
            return {};
        const double half = std::sqrt((gridRadius - aside) * (gridRadius + aside));
        return {start + direction * (along - half), start + direction * (along + half)};
    };
    const auto measure = [&](const VectorT& place) {
        return LengthsT{frame.ToGridOffset(offset, 0, direction, place), frame.ToGridRadius(radius, 1, place)};
    };
    auto places = Settle({frame.ToGrid(offset), frame.ToGrid(radius)}, solve, measure);
    if (frame.GetCode() != RC_OK)
        return frame.GetCode();
    if (extension == LE_FORWARD)
        std::erase_if(places, [&](const VectorT& place) { return Dot(place, direction) < -TOUCH; });
    return WriteSolutions(point1, point2, places, frame);
}

ResultT IntersectCircleCircle(SDI::PositionC& point1, SDI::PositionC& point2, const SDI::PositionC& p1,
                              const SDI::PositionC& p2, double radius1, double radius2, DistanceKindT kind)
{
    FrameC frame;
    if (const ResultT code = frame.Read({&p1, &p2}, 1, kind); code != RC_OK)
        return code;
    const VectorT base = frame[1];
    const double length = base.GetLength();
    if (length < SAME_PLACE) {
        WriteSolutions(point1, point2, {}, frame);
        return RC_SAME;
    }
    const VectorT direction = base * (1 / length);
    const auto solve = [&](const LengthsT& radii) -> std::vector<VectorT> {
        const auto [a, b] = radii;
        if (!(a > 0 && b > 0 && std::isfinite(a) && std::isfinite(b)))
            return {};
        const double along = (length + (a - b) * (a + b) / length) / 2;
        // Above 0 the circles cross, at 0 they touch from outside or from inside.
        const double overlap = std::min(a + b - length, length - std::abs(a - b));
        if (std::abs(overlap) <= TOUCH)
            return {direction * std::copysign(a, along)};
        if (overlap < 0)
            return {};
        const VectorT aside = direction.GetRight() * std::sqrt(std::max((a - along) * (a + along), 0.0));
        return {direction * along + aside, direction * along - aside};
    };
    const auto measure = [&](const VectorT& place) {
        return LengthsT{frame.ToGridRadius(radius1, 0, place), frame.ToGridRadius(radius2, 1, place)};
    };
    const auto places = Settle({frame.ToGrid(radius1), frame.ToGrid(radius2)}, solve, measure);
    return frame.GetCode() != RC_OK ? frame.GetCode() : WriteSolutions(point1, point2, places, frame);
}
} // namespace MAT
