#include "Common/RCL/CurveFunctions.h"

#include "Common/RCL/Functions.h"
#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Spiral.h"

namespace RCL {
using GMP::GetQuietNAN4Double;
using GMP::RefCountPtrC;
using GMP::SegmentC;

namespace {
constexpr double ON_ELEMENT = 1e-8; // metres beyond an end that still count as the end

// Keeps `along` between the ends when it lies there within the tolerance.
ProjectStatusT Locate(double& along, double length, double tolerance)
{
    const double margin = std::isnan(tolerance) ? 0 : tolerance;
    if (along < -margin)
        return PS_BEFORE;
    if (along > length + margin)
        return PS_AFTER;
    along = std::clamp(along, 0.0, length);
    return PS_ON_ELEMENT;
}

const GMP::SpiralC* AsSpiral(const RefCountPtrC<SegmentC>& element)
{
    return element ? dynamic_cast<const GMP::SpiralC*>(element.Get()) : nullptr;
}

// The place of a point of the line, counted from its start
double GetPlaceOnLine(const GMP::LineC& line, const GMP::VertexC& point)
{
    double along = 0, offset = 0;
    ProjectPointToSegment(line.GetFromPoint(), line.GetToPoint(), point, along, offset, nullptr, nullptr, 0);
    return along;
}

RefCountPtrC<IntersectResultC> MakeResult(const GMP::LineC& line, const GMP::VertexC& place, double distance,
                                          double direction, SegmentTypeT type)
{
    const auto result = GMP::MakeRef<IntersectResultC>();
    result->SetBasePt({place.GetX(), place.GetY()});
    result->SetDistance(distance);
    result->SetDirection(direction);
    result->SetSegmentType(type);
    result->SetSubSegmentType(type);
    result->SetOffset(GetPlaceOnLine(line, place));
    return result;
}
} // namespace

double GetRadiusAtDist(const RefCountPtrC<SegmentC>& element, double distance)
{
    double radius = GetQuietNAN4Double();
    if (!element || element->IsEmpty() || std::isnan(distance))
        return radius;
    if (const auto* spiral = AsSpiral(element))
        spiral->CalcRadiusAtDist(radius, distance);
    else if (element->GetGeometryType() == SegmentC::GT_ARC)
        radius = element->GetFromRadius();
    else if (GMP::Point3DC point; element->GetGeometryType() == SegmentC::GT_PARABOLA2)
        element->ComputePointAlongCurve(distance, 0, point, GMP::PT_CURVE, GMP::SE_NONE, nullptr, &radius);
    return radius;
}

double CalcArcLengthForSagitta(double radius, double sagitta)
{
    const double r = std::abs(radius);
    return r < 1e-6 || !(sagitta > 0) ? GetQuietNAN4Double() : 2 * r * std::acos(1 - sagitta / r);
}

double CalcParabolaChordLength(double sagitta, double length, double gradeIn, double gradeOut)
{
    const double change = std::abs(gradeIn - gradeOut);
    return change < 1e-10 || !(length > 0) || !(sagitta > 0) ? GetQuietNAN4Double()
                                                             : std::sqrt(8 * length * sagitta / change);
}

bool GetSegmentPIPoint(GMP::Point3DC& pi, const RefCountPtrC<SegmentC>& element)
{
    const auto* spiral = AsSpiral(element);
    if (!spiral || spiral->GetPIPoint().IsEmpty()) {
        pi.SetEmpty();
        return false;
    }
    pi = spiral->GetPIPoint();
    return true;
}

SegmentTypeT GetSpiralSegmentType(const RefCountPtrC<SegmentC>& element)
{
    const auto* spiral = AsSpiral(element);
    if (!spiral || spiral->IsEmpty())
        return SEG_UNKNOWN;
    const SegmentTypeT first = spiral->GetGeometryType() == SegmentC::GT_CLOTHOID    ? SEG_CLOTHOID_0
                               : spiral->GetGeometryType() == SegmentC::GT_PARABOLA3 ? SEG_CUBIC_PARABOLA_0
                                                                                     : SEG_BLOSS_0;
    return static_cast<SegmentTypeT>(int(first) + int(spiral->GetSpiralSubType()));
}

bool IsSameVertex(const GMP::VertexC& a, const GMP::VertexC& b)
{
    return IsEqualOrBothInvalid(a.GetX(), b.GetX()) && IsEqualOrBothInvalid(a.GetY(), b.GetY()) &&
           IsEqualOrBothInvalid(a.GetZ(), b.GetZ());
}

ProjectStatusT ProjectPointToSegment(const GMP::VertexC& from, const GMP::VertexC& to, const GMP::VertexC& point,
                                     double& along, double& offset, double* direction, double* length, double tolerance)
{
    along = offset = GetQuietNAN4Double();
    const double dx = to.GetX() - from.GetX(), dy = to.GetY() - from.GetY(), whole = std::hypot(dx, dy);
    const double px = point.GetX() - from.GetX(), py = point.GetY() - from.GetY();
    if (direction)
        RCL_RectToPolar(to, from, direction);
    if (length)
        *length = whole;
    if (!(whole > 0) || std::isnan(px + py))
        return PS_NONE;
    along = (px * dx + py * dy) / whole;
    offset = (px * dy - py * dx) / whole;
    return Locate(along, whole, tolerance);
}

ProjectStatusT ProjectPointToArc(const GMP::CircularArcC& arc, const GMP::VertexC& point, double* along, double* offset,
                                 double* direction, GMP::VertexC* foot, double* arcLength, double tolerance)
{
    double at = GetQuietNAN4Double(), aside = at, tangent = at;
    GMP::Point3DC base;
    const bool bFound = arc.ProjectPointToCurve(GMP::Point3DC(point), GMP::PT_CURVE, base, GMP::SE_CURVE_BOTH, &at,
                                                &aside, &tangent) == 0;
    const ProjectStatusT status = bFound ? Locate(at, arc.GetLength(), tolerance) : PS_NONE;
    for (const auto& [target, value] : {std::pair(along, at), std::pair(offset, aside), std::pair(direction, tangent),
                                        std::pair(arcLength, arc.GetLength())})
    {
        if (target)
            *target = value;
    }
    if (foot)
        *foot = bFound ? GMP::VertexC(base.GetX(), base.GetY()) : GMP::VertexC();
    return status;
}

bool IntersectLines(double x1, double y1, double x2, double y2, double x3, double y3, double x4, double y4, double& x,
                    double& y)
{
    x = y = GetQuietNAN4Double();
    const double ax = x2 - x1, ay = y2 - y1, bx = x4 - x3, by = y4 - y3, sine = ax * by - ay * bx;
    if (!std::isfinite(x1 + y1 + x3 + y3) || std::isnan(sine) || sine == 0)
        return false;
    const double part = ((x3 - x1) * by - (y3 - y1) * bx) / sine;
    x = x1 + part * ax;
    y = y1 + part * ay;
    return true;
}

bool IntersectCircleWithLine(const GMP::VertexC& from, const GMP::VertexC& to, const GMP::VertexC& centre,
                             double radius, GMP::VertexC& first, GMP::VertexC& second)
{
    first.SetEmpty();
    second.SetEmpty();
    const GMP::VertexC start = from;
    double direction = 0, distance = 0, towards = 0;
    if (!(RCL_RectToPolar(to, from, &direction) > 0))
        return false;
    RCL_RectToPolar(centre, from, &towards, &distance);
    const double turn = distance > 0 ? towards - direction : 0;
    const double middle = distance * std::cos(turn), aside = std::abs(distance * std::sin(turn)), r = std::abs(radius);
    if (!(r > aside))
        return false;
    const double half = std::sqrt((r - aside) * (r + aside));
    RCL_Traverse(start, direction, middle - half, 0, first);
    RCL_Traverse(start, direction, middle + half, 0, second);
    return true;
}

void IntersectLineWithLine(const GMP::LineC& line, const GMP::LineC& element, IntersectionsT& results)
{
    results.RemoveAll();
    const auto &a = line.GetFromPoint(), &b = line.GetToPoint(), &c = element.GetFromPoint(), &d = element.GetToPoint();
    double x = 0, y = 0, along = 0, offset = 0;
    if (!IntersectLines(a.GetX(), a.GetY(), b.GetX(), b.GetY(), c.GetX(), c.GetY(), d.GetX(), d.GetY(), x, y))
        return;
    const GMP::VertexC place(x, y);
    if (ProjectPointToSegment(c, d, place, along, offset, nullptr, nullptr, ON_ELEMENT) == PS_ON_ELEMENT)
        results.Add(MakeResult(line, place, along, element.GetDirection(), SEG_LINE));
}

void IntersectLineWithArc(const GMP::LineC& line, const GMP::CircularArcC& element, IntersectionsT& results)
{
    results.RemoveAll();
    GMP::VertexC places[2];
    if (!IntersectCircleWithLine(line.GetFromPoint(), line.GetToPoint(), element.GetCenterPoint(), element.GetRadius(),
                                 places[0], places[1]))
        return;
    for (const GMP::VertexC& place : places) {
        double along = 0, direction = 0;
        GMP::VertexC foot;
        if (ProjectPointToArc(element, place, &along, nullptr, &direction, &foot, nullptr, ON_ELEMENT) != PS_ON_ELEMENT)
            continue;
        const auto result = MakeResult(line, foot, along, direction, SEG_ARC);
        result->SetRadius(element.GetRadius());
        results.Add(result);
    }
}

void IntersectLineWithTransition(const GMP::LineC& line, const RefCountPtrC<SegmentC>& element, IntersectionsT& results)
{
    results.RemoveAll();
    GMP::Point3DCollectionC places;
    std::vector<double> along;
    const SegmentTypeT type = GetSpiralSegmentType(element);
    if (type == SEG_UNKNOWN || element->Intersect(line, places, GMP::SE_TANGENT_BOTH, &along) != 0)
        return;
    // Both were extended: only what lies on the curve itself counts.
    for (std::size_t i = 0; i < places.size(); ++i) {
        if (Locate(along[i], element->GetLength(), ON_ELEMENT) != PS_ON_ELEMENT)
            continue;
        GMP::Point3DC point;
        double direction = 0;
        element->ComputePointAlongCurve(along[i], 0, point, GMP::PT_CURVE, GMP::SE_NONE, &direction);
        const auto result = MakeResult(line, places[i], along[i], direction, type);
        result->SetRadius(GetRadiusAtDist(element, along[i]));
        results.Add(result);
    }
}
} // namespace RCL
