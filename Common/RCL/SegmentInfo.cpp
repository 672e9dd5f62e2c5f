#include "Common/RCL/SegmentInfo.h"

#include "Common/RCL/Functions.h"
#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/MultipointCurve.h"

#include <numbers>

namespace RCL {
using GMP::GetQuietNAN4Double;
using GMP::Point3DC;
using GMP::RefCountPtrC;
using GMP::SegmentC;

namespace {
// Metres by which rounding may carry a distance beyond the element that was chosen for it
constexpr double ROUNDING = 1e-6;
// Metres beyond an end within which a foot counts as the end
constexpr double ON_END = 1e-8;

const Point3DC& GetEmptyPoint()
{
    static const Point3DC oEmpty;
    return oEmpty;
}
} // namespace

bool SubSegmentInfoC::SetSegment(RefCountPtrC<SegmentC> element)
{
    m_poElement = std::move(element);
    return HasElement();
}

double SubSegmentInfoC::GetStartDirection() const
{
    return m_poElement ? m_poElement->GetFromDir() : GetQuietNAN4Double();
}
double SubSegmentInfoC::GetEndDirection() const
{
    return m_poElement ? m_poElement->GetToDir() : GetQuietNAN4Double();
}
const Point3DC& SubSegmentInfoC::GetStartPoint() const
{
    return m_poElement ? m_poElement->GetFromPoint() : GetEmptyPoint();
}
const Point3DC& SubSegmentInfoC::GetEndPoint() const
{
    return m_poElement ? m_poElement->GetToPoint() : GetEmptyPoint();
}
double SubSegmentInfoC::GetStartRadius() const
{
    return m_poElement ? m_poElement->GetFromRadius() : GetQuietNAN4Double();
}
double SubSegmentInfoC::GetEndRadius() const
{
    return m_poElement ? m_poElement->GetToRadius() : GetQuietNAN4Double();
}
double SubSegmentInfoC::GetLength() const
{
    return m_poElement ? m_poElement->GetLength() : GetQuietNAN4Double();
}

SegmentTypeT SubSegmentInfoC::GetSubSegmentType() const
{
    switch (GetElementType()) {
    case 0:
        return SEG_NONE;
    case SegmentC::GT_LINE:
        return SEG_LINE;
    case SegmentC::GT_ARC:
        return SEG_ARC;
    case SegmentC::GT_PARABOLA2:
        return SEG_VERTICAL_PARABOLA;
    default:
        return GetSpiralSegmentType(m_poElement);
    }
}

ProjectStatusT SubSegmentInfoC::Project(const Point3DC& point, ProjectResultPtrT& result) const
{
    result.Reset();
    if (!m_poElement || point.IsEmpty())
        return PS_NONE;
    double along = 0, offset = 0, direction = 0;
    GMP::VertexC foot;
    ProjectStatusT status = PS_ON_ELEMENT;
    const unsigned type = GetElementType();
    if (type == SegmentC::GT_LINE) {
        status = ProjectPointToSegment(GetStartPoint(), GetEndPoint(), point, along, offset, nullptr, nullptr, ON_END);
        direction = GetStartDirection();
        if (status == PS_ON_ELEMENT)
            RCL_Traverse(GetStartPoint(), direction, along, 0, foot);
    } else if (type == SegmentC::GT_ARC) {
        const auto& arc = static_cast<const GMP::CircularArcC&>(*m_poElement);
        status = ProjectPointToArc(arc, point, &along, &offset, &direction, &foot, nullptr, ON_END);
    } else if (type == SegmentC::GT_MULTIPOINT_CURVE) {
        return PS_NONE;
    } else if (Point3DC place; m_poElement->ProjectPointToCurve(point, GMP::PT_CURVE, place, GMP::SE_NONE, &along,
                                                                &offset, &direction) == 0)
    {
        foot.SetCoords(place.GetX(), place.GetY(), GetQuietNAN4Double());
    } else {
        // The flatter end tells best which side the point is on.
        const double start = std::abs(GetStartRadius()), end = std::abs(GetEndRadius());
        if (std::isnan(start) && std::isnan(end))
            return PS_NONE;
        const bool bStart = std::isnan(start) || end < start;
        double towards = 0;
        RCL_RectToPolar(point, bStart ? GetStartPoint() : GetEndPoint(), &towards);
        const double turn = RCL_DeflectionAngle(bStart ? GetStartDirection() : GetEndDirection(), towards);
        return std::abs(turn) > std::numbers::pi / 2 ? PS_BEFORE : PS_AFTER;
    }
    if (status != PS_ON_ELEMENT)
        return status;
    result = GMP::MakeRef<ProjectResultC>();
    result->SetBasePt(foot);
    result->SetDistance(along);
    result->SetOffset(offset);
    result->SetDirection(direction);
    result->SetRadius(GetRadiusAtDist(m_poElement, along));
    result->SetSubSegmentType(GetSubSegmentType());
    return status;
}

void SubSegmentInfoC::ComputeAtDistance(const DoubleC& distance, const DoubleC& offset, ComputeResultPtrT& result) const
{
    result.Reset();
    if (!m_poElement || !distance.IsValid() || !offset.IsValid())
        return;
    double along = distance.GetDbl(), direction = 0, radius = 0;
    if (along >= -ROUNDING && along <= GetLength() + ROUNDING)
        along = std::clamp(along, 0.0, GetLength());
    Point3DC point;
    if (m_poElement->ComputePointAlongCurve(along, 0, point, GMP::PT_CURVE, GMP::SE_NONE, &direction, &radius) != 0)
        return;
    result = GMP::MakeRef<ComputeResultC>();
    result->SetBasePt(point);
    result->SetDistance(along);
    result->SetDirection(direction);
    result->SetRadius(radius);
    result->SetSubSegmentType(GetSubSegmentType());
    GMP::VertexC aside = point;
    if (offset != 0.0)
        RCL_Traverse(point, direction, 0, offset.GetDbl(), aside);
    result->SetOffsetPt(aside);
}

void SubSegmentInfoC::ComputeAtX(const DoubleC& x, const DoubleC& offset, ComputeResultPtrT& result) const
{
    result.Reset();
    if (!m_poElement || !x.IsValid() || !offset.IsValid())
        return;
    const double from = GetStartPoint().GetX(), to = GetEndPoint().GetX();
    double at = from + x.GetDbl(), along = 0, direction = 0;
    if (at >= std::min(from, to) - ROUNDING && at <= std::max(from, to) + ROUNDING)
        at = std::clamp(at, std::min(from, to), std::max(from, to));
    Point3DC point;
    if (m_poElement->ProjectPointToCurve(Point3DC(at, 0), GMP::PT_X_AXIS, point, GMP::SE_NONE, &along, nullptr,
                                         &direction) != 0)
        return;
    result = GMP::MakeRef<ComputeResultC>();
    result->SetBasePt(point);
    result->SetDistance(along);
    result->SetDirection(direction);
    result->SetRadius(GetRadiusAtDist(m_poElement, along));
    result->SetSubSegmentType(GetSubSegmentType());
    GMP::VertexC above = point;
    above.SetY(point.GetY() + offset.GetDbl());
    result->SetOffsetPt(above);
}

unsigned SubSegmentInfoC::Intersect(const GMP::LineC& line, IntersectionsT& results) const
{
    results.RemoveAll();
    if (line.IsEmpty())
        return 0;
    switch (GetElementType()) {
    case SegmentC::GT_LINE:
        IntersectLineWithLine(line, static_cast<const GMP::LineC&>(*m_poElement), results);
        break;
    case SegmentC::GT_ARC:
        IntersectLineWithArc(line, static_cast<const GMP::CircularArcC&>(*m_poElement), results);
        break;
    default:
        IntersectLineWithTransition(line, m_poElement, results);
    }
    return results.GetCount();
}

bool SegmentInfoC::SetSegment(const RefCountPtrC<SegmentC>& segment)
{
    if (segment && segment == m_poSegment)
        return true;
    m_poSegment = segment;
    return MoveFirst();
}

unsigned SegmentInfoC::GetChordCount() const
{
    if (m_poSegment->GetGeometryType() != SegmentC::GT_MULTIPOINT_CURVE)
        return 0;
    return static_cast<const GMP::MultipointCurveC&>(*m_poSegment).GetPointCount() + 1;
}

Point3DC SegmentInfoC::GetChordEnd(unsigned index) const
{
    Point3DC point;
    if (static_cast<const GMP::MultipointCurveC&>(*m_poSegment).GetPoint(index, point) != 0)
        point = m_poSegment->GetToPoint();
    return point;
}

bool SegmentInfoC::FindNextChord(const Point3DC& from, unsigned first, unsigned& index) const
{
    for (index = first; index < GetChordCount(); ++index) {
        if (RCL_RectToPolar(GetChordEnd(index), from, nullptr) > 0)
            return true;
    }
    return false;
}

// The chord before the current one ends where that one begins.
bool SegmentInfoC::FindPreviousStart(unsigned& index, Point3DC& from) const
{
    const Point3DC to = m_oSub.GetStartPoint();
    for (index = m_uIndex; index-- > 0;) {
        if (RCL_RectToPolar(GetChordEnd(index), to, nullptr) > 0)
            return from = GetChordEnd(index), true;
    }
    from = m_poSegment->GetFromPoint();
    return RCL_RectToPolar(from, to, nullptr) > 0;
}

bool SegmentInfoC::SetChord(const Point3DC& from, unsigned index, double start)
{
    const auto chord = GMP::MakeRef<GMP::LineC>(from, GetChordEnd(index));
    m_uIndex = index;
    m_dStart = start;
    return m_oSub.SetSegment(chord);
}

SegmentTypeT SegmentInfoC::GetSegmentType() const
{
    if (!m_poSegment)
        return SEG_NONE;
    return GetChordCount() > 0 ? SEG_MULTIPOINT : m_oSub.GetSubSegmentType();
}

double SegmentInfoC::GetStartX() const
{
    return m_poSegment ? m_oSub.GetStartPoint().GetX() - m_poSegment->GetFromPoint().GetX() : GetQuietNAN4Double();
}

bool SegmentInfoC::IsFirst() const
{
    unsigned index = 0;
    Point3DC from;
    return m_oSub.HasElement() && (GetChordCount() == 0 || !FindPreviousStart(index, from));
}

bool SegmentInfoC::IsLast() const
{
    unsigned index = 0;
    return m_oSub.HasElement() && (GetChordCount() == 0 || !FindNextChord(m_oSub.GetEndPoint(), m_uIndex + 1, index));
}

bool SegmentInfoC::MoveFirst(bool toEnd)
{
    if (!m_poSegment) {
        Clear();
        return false;
    }
    const unsigned count = GetChordCount();
    if (count == 0) {
        m_uIndex = 0;
        m_dStart = 0;
        return m_oSub.SetSegment(m_poSegment);
    }
    if (!toEnd) {
        unsigned index = 0;
        const bool bAny = FindNextChord(m_poSegment->GetFromPoint(), 0, index);
        return SetChord(m_poSegment->GetFromPoint(), bAny ? index : count - 1, 0);
    }
    // The last chord ends with the curve.
    m_uIndex = count;
    m_oSub.SetSegment(GMP::MakeRef<GMP::LineC>(m_poSegment->GetToPoint(), m_poSegment->GetToPoint()));
    unsigned index = 0;
    Point3DC from;
    if (!FindPreviousStart(index, from))
        return MoveFirst(false);
    FindNextChord(from, index + 1, index);
    SetChord(from, index, 0);
    m_dStart = m_poSegment->GetLength() - m_oSub.GetLength();
    return true;
}

bool SegmentInfoC::MoveNext()
{
    unsigned index = 0;
    if (!m_oSub.HasElement() || GetChordCount() == 0 || !FindNextChord(m_oSub.GetEndPoint(), m_uIndex + 1, index))
        return false;
    const Point3DC from = m_oSub.GetEndPoint();
    return SetChord(from, index, m_dStart + m_oSub.GetLength());
}

bool SegmentInfoC::MovePrevious()
{
    unsigned index = 0;
    Point3DC from;
    if (!m_oSub.HasElement() || GetChordCount() == 0 || !FindPreviousStart(index, from))
        return false;
    const double end = m_dStart;
    // `index` wraps to −1 when the chord begins at the curve's start.
    FindNextChord(from, index + 1, index);
    SetChord(from, index, 0);
    m_dStart = index == 0 ? 0 : end - m_oSub.GetLength();
    return true;
}

bool SegmentInfoC::MoveTo(const IndexPointC& position)
{
    const unsigned count = m_poSegment ? GetChordCount() : 0;
    const auto index = static_cast<unsigned>(position.subSegmentIndex);
    if (!m_poSegment || index >= std::max(count, 1U))
        return false;
    if (count == 0)
        return MoveFirst();
    // Back from the chord's end to where it begins
    m_uIndex = index;
    m_oSub.SetSegment(GMP::MakeRef<GMP::LineC>(GetChordEnd(index), GetChordEnd(index)));
    unsigned before = 0;
    Point3DC from;
    return FindPreviousStart(before, from) && SetChord(from, index, position.subSegmentStart);
}

ProjectStatusT SegmentInfoC::Project(const Point3DC& point, ProjectResultPtrT& result) const
{
    const ProjectStatusT status = m_oSub.Project(point, result);
    if (result) {
        result->SetDistance(result->GetDistance() + m_dStart);
        result->SetSegmentType(GetSegmentType());
    }
    return status;
}

void SegmentInfoC::ComputeAtDistance(const DoubleC& distance, const DoubleC& offset, ComputeResultPtrT& result)
{
    result.Reset();
    if (!distance.IsValid() || !m_poSegment)
        return;
    const double along = distance.GetDbl();
    while (along < m_dStart && MovePrevious()) {
    }
    while (along > m_dStart + m_oSub.GetLength() && MoveNext()) {
    }
    m_oSub.ComputeAtDistance(along - m_dStart, offset, result);
    if (result) {
        result->SetDistance(result->GetDistance() + m_dStart);
        result->SetSegmentType(GetSegmentType());
    }
}

void SegmentInfoC::ComputeAtX(const DoubleC& x, const DoubleC& offset, ComputeResultPtrT& result)
{
    result.Reset();
    if (!x.IsValid() || !m_poSegment)
        return;
    const double at = x.GetDbl(), origin = m_poSegment->GetFromPoint().GetX();
    while (at < GetStartX() && MovePrevious()) {
    }
    while (at > m_oSub.GetEndPoint().GetX() - origin && MoveNext()) {
    }
    m_oSub.ComputeAtX(at - GetStartX(), offset, result);
    if (result) {
        result->SetDistance(result->GetDistance() + m_dStart);
        result->SetSegmentType(GetSegmentType());
    }
}

unsigned SegmentInfoC::Intersect(const GMP::LineC& line, IntersectionsT& results) const
{
    const unsigned count = m_oSub.Intersect(line, results);
    for (const auto& result : results) {
        result->SetDistance(result->GetDistance() + m_dStart);
        result->SetSegmentType(GetSegmentType());
    }
    return count;
}
} // namespace RCL
