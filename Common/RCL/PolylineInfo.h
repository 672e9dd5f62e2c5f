#pragma once

#include "Common/RCL/SegmentInfo.h"
#include "Shapecalc/Polycurve.h"

namespace RCL {
// A path of an alignment and the cursor on it. Distances and x count from the path's start.
class PathInfoC {
public:
    bool SetPath(const GMP::RefCountPtrC<const GMP::PathC>& path);

    const SegmentInfoC& GetSegment() const { return m_oSegment; }
    bool HasPath() const { return bool(m_poPath); }
    double GetStartDirection() const;
    double GetEndDirection() const;
    const GMP::Point3DC& GetStartPoint() const { return m_poPath->GetFromPoint(); }
    const GMP::Point3DC& GetEndPoint() const { return m_poPath->GetToPoint(); }
    double GetLength() const { return m_poPath->GetLength(); }
    double GetWidth() const { return GetEndPoint().GetX() - GetStartPoint().GetX(); }

    // Of the segment under the cursor
    unsigned GetIndex() const { return m_uIndex; }
    double GetStartDistance() const { return m_poPath->GetStartDistance(m_uIndex); }
    double GetStartX() const;

    bool IsFirst() const { return m_poPath && m_uIndex == 0 && m_oSegment.IsFirst(); }
    bool IsLast() const { return m_poPath && m_uIndex + 1 >= m_poPath->GetSegmentCount() && m_oSegment.IsLast(); }
    bool MoveFirst(bool toEnd = false);
    bool MoveNext();
    bool MovePrevious();
    bool MoveTo(const IndexPointC& position);

    ProjectStatusT Project(const GMP::Point3DC& point, ProjectResultPtrT& result) const;
    void ComputeAtDistance(const DoubleC& distance, const DoubleC& offset, ComputeResultPtrT& result);
    void ComputeAtX(const DoubleC& x, const DoubleC& offset, ComputeResultPtrT& result);
    unsigned Intersect(const GMP::LineC& line, IntersectionsT& results) const;

private:
    bool TakeSegment(unsigned index, bool toEnd);
    template <class EndsBefore>
    unsigned FindIndex(EndsBefore endsBefore) const;

    GMP::RefCountPtrC<const GMP::PathC> m_poPath;
    SegmentInfoC m_oSegment;
    unsigned m_uIndex = 0;
};

// Walks an alignment from element to element, and on beyond it: before the start and after the end lies a straight
// extension of a million metres, between two paths a straight gap line, which has no length in distances along the
// alignment. A freshly set alignment stands on the start extension.
class PolylineInfoC {
public:
    static constexpr double EXTENSION = 1e6;

    // Absolute: x is read off the paths. Else the gaps between the paths of a profile don't count in x.
    explicit PolylineInfoC(bool absoluteX = false) : m_bAbsoluteX(absoluteX) {}

    bool SetPolyline(const GMP::RefCountPtrC<const GMP::PolycurveC>& polyline);
    void Clear() { *this = PolylineInfoC(m_bAbsoluteX); }

    const GMP::RefCountPtrC<const GMP::PolycurveC>& GetPolyline() const { return m_poPolyline; }
    const PathInfoC& GetPath() const { return m_oPath; }
    const SegmentInfoC& GetSegment() const { return m_oPath.GetSegment(); }
    const SubSegmentInfoC& GetSubSegment() const { return GetSegment().GetSubSegment(); }
    unsigned GetPathCount() const { return m_poPolyline ? m_poPolyline->GetPathCount() : 0; }
    double GetLength() const { return m_poPolyline ? m_poPolyline->GetLength() : GMP::GetQuietNAN4Double(); }

    // 0 when there is no alignment
    ExtStatusT GetExtStatus() const { return m_eStatus; }

    // Of the path under the cursor; on a gap the one before it
    unsigned GetIndex() const { return m_uIndex; }
    double GetPathStartDistance() const { return m_dStart; }
    double GetPathStartX() const { return m_dStartX; }
    // By how much the x of the path's own points is larger than the x counted here: the gaps that don't count
    double GetSkippedX() const { return m_oPath.HasPath() ? m_oPath.GetStartPoint().GetX() - m_dStartX : 0; }

    // Along the alignment to the start and the end of the element under the cursor
    double GetElementStart() const;
    double GetElementEnd() const { return GetElementStart() + GetSubSegment().GetLength(); }

    ElementPositionC GetPosition() const;
    IndexPointC MakeIndexPoint() const;

    bool IsFirst() const { return m_eStatus == EXT_START; }
    bool IsLast() const { return m_eStatus == EXT_END; }

    // Onto the start extension or the end extension
    bool MoveFirst(bool toEnd = false);

    // A failed move leaves the cursor where it was; a failed MoveTo clears it.
    bool MoveNext();
    bool MovePrevious();
    bool MoveTo(const IndexPointC& position);

    // Distances and x are those of the alignment. Computing moves the cursor to the element that answers.
    ProjectStatusT Project(const GMP::Point3DC& point, ProjectResultPtrT& result) const;
    void ComputeAtDistance(const DoubleC& distance, const DoubleC& offset, ComputeResultPtrT& result);
    void ComputeAtX(const DoubleC& x, const DoubleC& offset, ComputeResultPtrT& result);
    unsigned Intersect(const GMP::LineC& line, IntersectionsT& results) const;

private:
    GMP::RefCountPtrC<const GMP::PathC> MakePath(ExtStatusT status, unsigned index) const;
    bool StepTo(ExtStatusT status, unsigned index, bool toEnd);
    void FinishResult(BaseResultC& result) const;

    // Of that end of what is under the cursor
    double GetTolerance(bool atEnd) const;
    double KeepOnPath(double place, double length) const;

    GMP::RefCountPtrC<const GMP::PolycurveC> m_poPolyline;
    PathInfoC m_oPath;
    unsigned m_uIndex = 0;
    double m_dStart = GMP::GetQuietNAN4Double();
    double m_dStartX = GMP::GetQuietNAN4Double();
    ExtStatusT m_eStatus = EXT_NONE;
    bool m_bAbsoluteX;
};
} // namespace RCL
