#include "Common/LineToolkit/Geometry/Elements.h"

#include "Numerix/Angle.h"
#include "Numerix/Cogo.h"
#include "Obsrecords/Position.h"
#include "Shapecalc/Parabola2.h"
#include "Shapecalc/Transformation.h"

namespace GTK {
namespace {
using GMP::CircularArcC;
using GMP::Parabola2C;
using GMP::Point3DC;
using GMP::SegmentC;
using GMP::Plan::Between;
using GMP::Plan::VecC;
using SDI::PositionC;

VecC Ahead(double bearing)
{
    return {std::sin(bearing), std::cos(bearing)};
}

Point3DC Beside(const Point3DC& point, VecC way)
{
    Point3DC result(point.GetSpatialReference());
    result.SetCoords(point.GetX() + way.x, point.GetY() + way.y, NAN);
    return result;
}

PositionC ToPosition(const GMP::VertexC& point)
{
    using Crs = SDI::CrsC;
    return {Crs(Crs::SK_Grid, Crs::DK_Local, Crs::HK_None), {point.GetY(), point.GetX(), 0}};
}

double GetOffsetRadius(const CircularArcC& arc, double offset)
{
    return std::abs(arc.GetRadius()) + (arc.IsClockwise() ? -offset : offset);
}

template <class ElementT, class... Args>
SegmentPtrT Make(const Args&... args)
{
    const auto element = UTL::MakeRef<ElementT>();
    return element->Create(args...) == 0 ? element : nullptr;
}

SegmentPtrT MakeTangentArc(const Point3DC& start, double bearing, const Point3DC& end)
{
    const VecC chord = Between(start, end);
    const double aside = Ahead(bearing).Right().Dot(chord);
    if (std::abs(aside) <= 1e-9 * chord.Length())
        return nullptr;
    const double radius = chord.Dot(chord) / (2 * aside); // positive to the right
    return Make<CircularArcC>(start, end, Beside(start, Ahead(bearing).Right() * radius), radius > 0, TOLERANCE);
}

double TurnGrade(double grade, double turn)
{
    return std::tan(std::atan(grade) - turn);
}

SegmentPtrT MoveParabola(const Parabola2C& parabola, const GMP::VertexC& pivot, double turn, VecC shift)
{
    const auto chord = MoveElement(GMP::LineC(parabola.GetFromPoint(), parabola.GetToPoint()), pivot, turn, shift);
    if (!chord)
        return nullptr;
    const double in = TurnGrade(parabola.GetGradeIn(), turn), out = TurnGrade(parabola.GetGradeOut(), turn);
    const Point3DC& from = chord->GetFromPoint();
    const double width = chord->GetToPoint().GetX() - from.GetX();
    return Make<Parabola2C>(from, Beside(from, {width, width * (in + out) / 2}), in, out);
}
} // namespace

bool IsSame(double a, double b)
{
    return std::abs(a - b) <= TOLERANCE * (1 + 1e-6);
}

bool IsLine(const SegmentC& element)
{
    return element.GetGeometryType() == SegmentC::GT_LINE;
}

const CircularArcC* AsArc(const SegmentC& element)
{
    return element.GetGeometryType() == SegmentC::GT_ARC ? static_cast<const CircularArcC*>(&element) : nullptr;
}

bool IsLineOrArc(const SegmentC& element)
{
    return IsLine(element) || AsArc(element);
}

double GetDistance(const GMP::VertexC& a, const GMP::VertexC& b)
{
    return Between(a, b).Length();
}

const Point3DC& GetPoint(const SegmentC& element, EndT end)
{
    return end == EndT::Start ? element.GetFromPoint() : element.GetToPoint();
}

double GetBearing(const SegmentC& element, EndT end)
{
    return MAT::SwitchMathSurveyAngle(end == EndT::Start ? element.GetFromDir() : element.GetToDir());
}

std::optional<RadiusT> GetRadiusAtEnd(const SegmentC& element, EndT end)
{
    const double radius = end == EndT::Start ? element.GetFromRadius() : element.GetToRadius();
    if (!std::isfinite(radius) || element.GetGeometryType() == SegmentC::GT_PARABOLA2)
        return std::nullopt;
    return RadiusT{std::abs(radius), radius > 0};
}

double GetDeflection(const SegmentC& before, const SegmentC& after)
{
    return GMP::Plan::NormaliseTurn(before.GetToDir() - after.GetFromDir());
}

bool CheckTangency(const SegmentC& before, const SegmentC& after)
{
    return IsLineOrArc(before) && IsLineOrArc(after) && std::abs(GetDeflection(before, after)) <= TANGENT_TOLERANCE;
}

bool IsBeyondCentre(const SegmentC& element, double offset)
{
    const auto* const arc = AsArc(element);
    return arc && std::abs(offset) >= TOLERANCE && GetOffsetRadius(*arc, offset) <= TOLERANCE;
}

GMP::LineC MakeTangent(const SegmentC& element, EndT end, double from, double to)
{
    const VecC ahead = Ahead(GetBearing(element, end));
    return {Beside(GetPoint(element, end), ahead * from), Beside(GetPoint(element, end), ahead * to)};
}

AlongAndOffsetT MeasureFromTangent(const SegmentC& element, EndT end, const GMP::VertexC& point)
{
    const VecC ahead = Ahead(GetBearing(element, end)), way = Between(GetPoint(element, end), point);
    return {ahead.Dot(way), ahead.Right().Dot(way)};
}

std::optional<Point3DC> IntersectOffsetElements(const SegmentC& before, const SegmentC& after, double offset)
{
    using namespace MAT;
    if (IsBeyondCentre(before, offset) || IsBeyondCentre(after, offset))
        return std::nullopt;
    const auto end = ToPosition(before.GetToPoint()), start = ToPosition(after.GetFromPoint());
    const double in = GetBearing(before, EndT::End), out = GetBearing(after, EndT::Start);
    PositionC corner;
    if (IntersectLineLine(corner, end, start, in, out, offset, offset, LE_BOTH, DK_GRID) != RC_OK)
        return std::nullopt;

    const CircularArcC *a = AsArc(before), *b = AsArc(after);
    const auto centre = [](const CircularArcC* arc) { return ToPosition(arc->GetCenterPoint()); };
    PositionC first = corner, second = corner;
    ResultT found = RC_ONE_SOLUTION;
    if (a && b)
        found = IntersectCircleCircle(first, second, centre(a), centre(b), GetOffsetRadius(*a, offset),
                                      GetOffsetRadius(*b, offset), DK_GRID);
    else if (const auto* const arc = a ? a : b)
        found = IntersectLineCircle(first, second, a ? start : end, centre(arc), GetOffsetRadius(*arc, offset),
                                    a ? out : in, offset, LE_BOTH, DK_GRID);
    if (found != RC_ONE_SOLUTION && found != RC_TWO_SOLUTIONS)
        return std::nullopt;

    const auto away = [&](const PositionC& p) {
        return std::hypot(p.GetEast() - corner.GetEast(), p.GetNorth() - corner.GetNorth());
    };
    const PositionC& nearer = away(second) < away(first) ? second : first;
    Point3DC point(after.GetSpatialReference());
    point.SetCoords(nearer.GetEast(), nearer.GetNorth(), after.GetFromPoint().GetZ());
    return point;
}

bool IsSameElement(const SegmentC& a, const SegmentC& b)
{
    const auto isSamePlace = [](const Point3DC& p, const Point3DC& q) {
        return IsSame(p.GetX(), q.GetX()) && IsSame(p.GetY(), q.GetY());
    };
    const auto middle = [](const SegmentC& element) {
        Point3DC point;
        element.ComputePointAlongCurve(element.GetLength() / 2, 0, point);
        return point;
    };
    return a.GetGeometryType() == b.GetGeometryType() && isSamePlace(a.GetFromPoint(), b.GetFromPoint()) &&
           isSamePlace(a.GetToPoint(), b.GetToPoint()) && (IsLine(a) || isSamePlace(middle(a), middle(b)));
}

SegmentPtrT Reshape(const SegmentC& element, const Point3DC& start, std::optional<double> bearing)
{
    const Point3DC& end = element.GetToPoint();
    if (GetDistance(start, end) < TOLERANCE)
        return nullptr;
    if (IsLine(element))
        return Make<GMP::LineC>(start, end);
    if (const auto* const parabola = dynamic_cast<const Parabola2C*>(&element)) {
        const double width = end.GetX() - start.GetX();
        const double parameter =
            bearing ? width / (parabola->GetGradeOut() - 1 / std::tan(*bearing)) : parabola->GetParameter();
        return std::abs(width / parameter) > 1e-12 ? Make<Parabola2C>(start, end, parameter) : nullptr;
    }
    if (!AsArc(element))
        return nullptr;
    if (bearing)
        return MakeTangentArc(start, *bearing, end);
    const auto arc = UTL::MakeRef<CircularArcC>(*AsArc(element));
    arc->SetFromPoint(start);
    return arc->IsEmpty() ? nullptr : arc;
}

SegmentPtrT MoveElement(const SegmentC& element, const GMP::VertexC& pivot, double turn, VecC shift)
{
    if (const auto* const parabola = dynamic_cast<const Parabola2C*>(&element))
        return MoveParabola(*parabola, pivot, turn, shift);
    const auto moved = element.Clone().Cast<SegmentC>();
    const Point3DC centre(pivot.GetX(), pivot.GetY(), 0);
    const bool isMoved = moved->Rotate({0, 0, turn}, &centre) == 0 && moved->Move({shift.x, shift.y, 0}) == 0;
    return isMoved ? moved : nullptr;
}
} // namespace GTK
