#include "Common/RCL/PolylineInfo.h"

#include "Common/RCL/Functions.h"
#include "Shapecalc/Line.h"

namespace RCL {
using GMP::GetQuietNAN4Double;
using GMP::PathC;
using GMP::Point3DC;
using GMP::RefCountPtrC;
using GMP::SegmentC;

namespace {
// Metres by which rounding may carry a place beyond the end of its path. At the ends of the line its stations are what
// counts, which are stored in 1/10000 m.
constexpr double SAME = 1e-7, SAME_END = 1e-4;
} // namespace

bool PathInfoC::SetPath(const RefCountPtrC<const PathC>& path)
{
    PathInfoC info;
    info.m_poPath = path;
    if (!path || !info.MoveFirst())
        return false;
    *this = std::move(info);
    return true;
}

bool PathInfoC::TakeSegment(unsigned index, bool toEnd)
{
    RefCountPtrC<SegmentC> segment;
    SegmentInfoC info;
    if (!m_poPath || m_poPath->GetSegment(index, segment) != 0 || !info.SetSegment(segment) ||
        (toEnd && !info.MoveFirst(true)))
        return false;
    m_oSegment = std::move(info);
    m_uIndex = index;
    return true;
}

// The first segment that does not end before a place, else the last
template <class EndsBefore>
unsigned PathInfoC::FindIndex(EndsBefore endsBefore) const
{
    unsigned low = 0, high = m_poPath->GetSegmentCount() - 1;
    while (low < high) {
        const unsigned middle = (low + high) / 2;
        if (endsBefore(middle))
            low = middle + 1;
        else
            high = middle;
    }
    return low;
}

double PathInfoC::GetStartDirection() const
{
    RefCountPtrC<SegmentC> segment;
    return m_poPath && m_poPath->GetSegment(0, segment) == 0 ? segment->GetFromDir() : GetQuietNAN4Double();
}
double PathInfoC::GetEndDirection() const
{
    RefCountPtrC<SegmentC> segment;
    return m_poPath && m_poPath->GetSegment(m_poPath->GetSegmentCount() - 1, segment) == 0 ? segment->GetToDir()
                                                                                           : GetQuietNAN4Double();
}

double PathInfoC::GetStartX() const
{
    return m_oSegment.GetSegment()->GetFromPoint().GetX() - GetStartPoint().GetX();
}

bool PathInfoC::MoveFirst(bool toEnd)
{
    return m_poPath && m_poPath->GetSegmentCount() > 0 &&
           TakeSegment(toEnd ? m_poPath->GetSegmentCount() - 1 : 0, toEnd);
}

bool PathInfoC::MoveNext()
{
    return m_oSegment.MoveNext() || TakeSegment(m_uIndex + 1, false);
}

bool PathInfoC::MovePrevious()
{
    return m_oSegment.MovePrevious() || (m_uIndex > 0 && TakeSegment(m_uIndex - 1, true));
}

bool PathInfoC::MoveTo(const IndexPointC& position)
{
    return TakeSegment(static_cast<unsigned>(position.segmentIndex), false) && m_oSegment.MoveTo(position);
}

ProjectStatusT PathInfoC::Project(const Point3DC& point, ProjectResultPtrT& result) const
{
    const ProjectStatusT status = m_oSegment.Project(point, result);
    if (result)
        result->SetDistance(result->GetDistance() + GetStartDistance());
    return status;
}

void PathInfoC::ComputeAtDistance(const DoubleC& distance, const DoubleC& offset, ComputeResultPtrT& result)
{
    result.Reset();
    if (!distance.IsValid() || !m_poPath)
        return;
    const double along = distance.GetDbl();
    if (along < GetStartDistance() || along > m_poPath->GetStartDistance(m_uIndex + 1))
        TakeSegment(FindIndex([&](unsigned i) { return m_poPath->GetStartDistance(i + 1) < along; }), false);
    m_oSegment.ComputeAtDistance(along - GetStartDistance(), offset, result);
    if (result)
        result->SetDistance(result->GetDistance() + GetStartDistance());
}

void PathInfoC::ComputeAtX(const DoubleC& x, const DoubleC& offset, ComputeResultPtrT& result)
{
    result.Reset();
    if (!x.IsValid() || !m_poPath)
        return;
    const double at = x.GetDbl(), origin = GetStartPoint().GetX();
    if (at < GetStartX() || at > m_oSegment.GetSegment()->GetToPoint().GetX() - origin)
        TakeSegment(FindIndex([&](unsigned i) { return (*m_poPath)[i].GetToPoint().GetX() - origin < at; }), false);
    m_oSegment.ComputeAtX(at - GetStartX(), offset, result);
    if (result)
        result->SetDistance(result->GetDistance() + GetStartDistance());
}

unsigned PathInfoC::Intersect(const GMP::LineC& line, IntersectionsT& results) const
{
    const unsigned count = m_oSegment.Intersect(line, results);
    for (const auto& result : results)
        result->SetDistance(result->GetDistance() + GetStartDistance());
    return count;
}

bool PolylineInfoC::SetPolyline(const RefCountPtrC<const GMP::PolycurveC>& polyline)
{
    if (polyline && polyline == m_poPolyline)
        return m_eStatus != EXT_NONE;
    m_poPolyline = polyline;
    return MoveFirst();
}

// The path of a place; extensions and gaps get one of their own, with a single line.
RefCountPtrC<const PathC> PolylineInfoC::MakePath(ExtStatusT status, unsigned index) const
{
    if (index >= GetPathCount())
        return nullptr;
    const PathC* path = m_poPolyline->GetPath(index);
    if (status == EXT_ON_PATH)
        return path;
    Point3DC from, to;
    if (status == EXT_START) {
        to = m_poPolyline->GetFromPoint();
        RCL_Traverse(to, m_poPolyline->GetFromDir(), -EXTENSION, 0, from);
    } else if (status == EXT_END) {
        from = m_poPolyline->GetToPoint();
        RCL_Traverse(from, m_poPolyline->GetToDir(), EXTENSION, 0, to);
    } else if (index + 1 < GetPathCount()) {
        from = path->GetToPoint();
        to = m_poPolyline->GetPath(index + 1)->GetFromPoint();
    }
    const auto extension = GMP::MakeRef<PathC>();
    return extension->AddSegment(GMP::LineC(from, to)) == 0 ? extension : nullptr;
}

bool PolylineInfoC::StepTo(ExtStatusT status, unsigned index, bool toEnd)
{
    PathInfoC path;
    if (!path.SetPath(MakePath(status, index)) || (toEnd && !path.MoveFirst(true)))
        return false;
    m_oPath = std::move(path);
    m_eStatus = status;
    m_uIndex = index;
    return true;
}

bool PolylineInfoC::MoveFirst(bool toEnd)
{
    const unsigned count = GetPathCount();
    if (!StepTo(toEnd ? EXT_END : EXT_START, toEnd && count > 0 ? count - 1 : 0, false)) {
        Clear();
        return false;
    }
    m_dStart = toEnd ? m_poPolyline->GetLength() : -EXTENSION;
    m_dStartX = m_oPath.GetStartPoint().GetX();
    if (toEnd && !m_bAbsoluteX) {
        m_dStartX = m_poPolyline->GetFromPoint().GetX();
        for (unsigned i = 0; i < count; ++i)
            m_dStartX +=
                m_poPolyline->GetPath(i)->GetToPoint().GetX() - m_poPolyline->GetPath(i)->GetFromPoint().GetX();
    }
    return true;
}

bool PolylineInfoC::MoveNext()
{
    if (!m_poPolyline || m_eStatus == EXT_END || m_eStatus == EXT_NONE)
        return false;
    if (m_oPath.MoveNext())
        return true;
    const ExtStatusT left = m_eStatus;
    const double length = m_oPath.GetLength(), width = m_oPath.GetWidth();
    if (left == EXT_ON_PATH) {
        if (!StepTo(m_uIndex + 1 < GetPathCount() ? EXT_GAP : EXT_END, m_uIndex, false))
            return false;
        m_dStart += length;
        m_dStartX += width;
    } else {
        if (!StepTo(EXT_ON_PATH, left == EXT_START ? 0 : m_uIndex + 1, false))
            return false;
        if (left == EXT_START) {
            m_dStart = 0;
            m_dStartX = m_oPath.GetStartPoint().GetX();
        }
    }
    if (m_bAbsoluteX)
        m_dStartX = m_oPath.GetStartPoint().GetX();
    return true;
}

bool PolylineInfoC::MovePrevious()
{
    if (!m_poPolyline || m_eStatus == EXT_START || m_eStatus == EXT_NONE)
        return false;
    if (m_oPath.MovePrevious())
        return true;
    if (m_eStatus == EXT_ON_PATH) {
        const bool bFirst = m_uIndex == 0;
        if (!StepTo(bFirst ? EXT_START : EXT_GAP, bFirst ? 0 : m_uIndex - 1, false))
            return false;
        if (bFirst) {
            m_dStart = -EXTENSION;
            m_dStartX -= m_oPath.GetWidth();
        }
    } else {
        if (!StepTo(EXT_ON_PATH, m_uIndex, true))
            return false;
        m_dStart -= m_oPath.GetLength();
        m_dStartX -= m_oPath.GetWidth();
    }
    if (m_bAbsoluteX)
        m_dStartX = m_oPath.GetStartPoint().GetX();
    return true;
}

bool PolylineInfoC::MoveTo(const IndexPointC& position)
{
    if (!StepTo(position.extStatus, static_cast<unsigned>(position.pathIndex), false) || !m_oPath.MoveTo(position)) {
        Clear();
        return false;
    }
    m_dStart = position.pathStart;
    m_dStartX = m_oPath.GetStartPoint().GetX();
    if (!m_bAbsoluteX) {
        m_dStartX = m_eStatus == EXT_START ? m_dStartX : m_poPolyline->GetFromPoint().GetX();
        const unsigned before = m_eStatus == EXT_START ? 0 : m_uIndex + (m_eStatus == EXT_ON_PATH ? 0 : 1);
        for (unsigned i = 0; i < before; ++i)
            m_dStartX +=
                m_poPolyline->GetPath(i)->GetToPoint().GetX() - m_poPolyline->GetPath(i)->GetFromPoint().GetX();
    }
    return true;
}

double PolylineInfoC::GetElementStart() const
{
    if (m_eStatus == EXT_NONE)
        return GetQuietNAN4Double();
    return m_dStart + m_oPath.GetStartDistance() + GetSegment().GetStartDistance();
}

ElementPositionC PolylineInfoC::GetPosition() const
{
    return {static_cast<std::int32_t>(m_uIndex), static_cast<std::int32_t>(m_oPath.GetIndex()),
            static_cast<std::int32_t>(GetSegment().GetIndex()), m_eStatus};
}

IndexPointC PolylineInfoC::MakeIndexPoint() const
{
    return {GetPosition(), m_dStart, m_oPath.GetStartDistance(), GetSegment().GetStartDistance()};
}

void PolylineInfoC::FinishResult(BaseResultC& result) const
{
    result.SetExtStatus(m_eStatus);
    result.SetDistance(m_eStatus == EXT_GAP ? DoubleC(m_dStart) : result.GetDistance() + m_dStart);
}

ProjectStatusT PolylineInfoC::Project(const Point3DC& point, ProjectResultPtrT& result) const
{
    const ProjectStatusT status = m_oPath.Project(point, result);
    if (result)
        FinishResult(*result);
    return status;
}

double PolylineInfoC::GetTolerance(bool atEnd) const
{
    const bool isAtGap =
        m_eStatus == EXT_GAP || (m_eStatus == EXT_ON_PATH && m_uIndex != (atEnd ? GetPathCount() - 1 : 0));
    return isAtGap ? SAME : SAME_END;
}

double PolylineInfoC::KeepOnPath(double place, double length) const
{
    return m_eStatus == EXT_ON_PATH ? std::fmax(0, std::fmin(place, length)) : place;
}

void PolylineInfoC::ComputeAtDistance(const DoubleC& distance, const DoubleC& offset, ComputeResultPtrT& result)
{
    result.Reset();
    if (!distance.IsValid() || !offset.IsValid() || m_eStatus == EXT_NONE)
        return;
    // The ends belong to the paths; a gap has no length.
    const double along = distance.GetDbl();
    const auto isBefore = [&] {
        const double same = GetTolerance(false);
        return m_eStatus == EXT_GAP || m_eStatus == EXT_END ? along <= m_dStart + same : along < m_dStart - same;
    };
    const auto isAfter = [&] {
        const double end = m_dStart + m_oPath.GetLength(), same = GetTolerance(true);
        return m_eStatus == EXT_GAP || (m_eStatus == EXT_START ? along >= end - same : along > end + same);
    };
    while (isBefore() && m_oPath.MoveFirst() && MovePrevious()) {
    }
    while (isAfter() && m_oPath.MoveFirst(true) && MoveNext()) {
    }
    m_oPath.ComputeAtDistance(KeepOnPath(along - m_dStart, m_oPath.GetLength()), offset, result);
    if (result)
        FinishResult(*result);
}

void PolylineInfoC::ComputeAtX(const DoubleC& x, const DoubleC& offset, ComputeResultPtrT& result)
{
    result.Reset();
    if (!x.IsValid() || !offset.IsValid() || m_eStatus == EXT_NONE)
        return;
    const double at = x.GetDbl();
    // A place where a gap or an extension begins belongs to the path beside it.
    const auto isBefore = [&] {
        const double same = GetTolerance(false);
        return m_eStatus == EXT_GAP || m_eStatus == EXT_END ? at <= m_dStartX + same : at < m_dStartX - same;
    };
    const auto isAfter = [&] {
        const double end = m_dStartX + (m_eStatus == EXT_GAP && !m_bAbsoluteX ? 0 : m_oPath.GetWidth());
        const double same = GetTolerance(true);
        return m_eStatus == EXT_START || m_eStatus == EXT_GAP ? at >= end - same : at > end + same;
    };
    while (isBefore() && m_oPath.MoveFirst() && MovePrevious()) {
    }
    while (isAfter() && m_oPath.MoveFirst(true) && MoveNext()) {
    }
    m_oPath.ComputeAtX(KeepOnPath(at - m_dStartX, m_oPath.GetWidth()), offset, result);
    if (result)
        FinishResult(*result);
}

unsigned PolylineInfoC::Intersect(const GMP::LineC& line, IntersectionsT& results) const
{
    const unsigned count = m_oPath.Intersect(line, results);
    for (const auto& result : results)
        FinishResult(*result);
    return count;
}
} // namespace RCL
