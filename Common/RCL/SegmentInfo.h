#pragma once

#include "Common/RCL/CurveFunctions.h"
#include "Common/RCL/IndexPoint.h"
#include "Common/RCL/Results.h"
#include "Shapecalc/Segment.h"

namespace RCL {
using ComputeResultPtrT = GMP::RefCountPtrC<ComputeResultC>;
using ProjectResultPtrT = GMP::RefCountPtrC<ProjectResultC>;

// One element, and the questions that an alignment asks it: a line, a curve, or one chord of a multipoint curve.
// Without an element it answers NaN, empty points and no results. Results carry no extension status yet.
class SubSegmentInfoC {
public:
    // True when there is an element now
    bool SetSegment(GMP::RefCountPtrC<GMP::SegmentC> element);

    bool HasElement() const { return bool(m_poElement); }
    double GetStartDirection() const;
    double GetEndDirection() const;
    const GMP::Point3DC& GetStartPoint() const;
    const GMP::Point3DC& GetEndPoint() const;

    // NaN where the end is straight
    double GetStartRadius() const;
    double GetEndRadius() const;

    double GetLength() const;

    // The geometry's type number, 0 without an element
    unsigned GetElementType() const { return m_poElement ? m_poElement->GetGeometryType() : 0; }
    SegmentTypeT GetSubSegmentType() const;

    // A result only when the foot lies on the element
    ProjectStatusT Project(const GMP::Point3DC& point, ProjectResultPtrT& result) const;

    // No result when the distance, or the x, lies beyond the element. Both count from the element's start. In a profile
    // the offset is a height.
    void ComputeAtDistance(const DoubleC& distance, const DoubleC& offset, ComputeResultPtrT& result) const;
    void ComputeAtX(const DoubleC& x, const DoubleC& offset, ComputeResultPtrT& result) const;

    // All crossings with a line without ends; answers their number
    unsigned Intersect(const GMP::LineC& line, IntersectionsT& results) const;

private:
    GMP::RefCountPtrC<GMP::SegmentC> m_poElement;
};

// A segment of a path and the cursor on it: the chords of a multipoint curve are elements of their own, any other
// segment has one. Distances and x count from the segment's start.
class SegmentInfoC {
public:
    bool SetSegment(const GMP::RefCountPtrC<GMP::SegmentC>& segment);
    void Clear() { *this = SegmentInfoC(); }

    const SubSegmentInfoC& GetSubSegment() const { return m_oSub; }
    const GMP::RefCountPtrC<GMP::SegmentC>& GetSegment() const { return m_poSegment; }
    SegmentTypeT GetSegmentType() const;

    // Of the chord under the cursor
    unsigned GetIndex() const { return m_uIndex; }
    double GetStartDistance() const { return m_dStart; }
    double GetStartX() const;

    bool IsFirst() const;
    bool IsLast() const;

    // A failed move leaves the cursor where it was.
    bool MoveFirst(bool toEnd = false);
    bool MoveNext();
    bool MovePrevious();
    bool MoveTo(const IndexPointC& position);

    ProjectStatusT Project(const GMP::Point3DC& point, ProjectResultPtrT& result) const;
    void ComputeAtDistance(const DoubleC& distance, const DoubleC& offset, ComputeResultPtrT& result);
    void ComputeAtX(const DoubleC& x, const DoubleC& offset, ComputeResultPtrT& result);
    unsigned Intersect(const GMP::LineC& line, IntersectionsT& results) const;

private:
    // A chord ends at each inner point and at the curve's end; repeated points make none.
    GMP::Point3DC GetChordEnd(unsigned index) const;
    unsigned GetChordCount() const;
    bool SetChord(const GMP::Point3DC& from, unsigned index, double start);
    bool FindNextChord(const GMP::Point3DC& from, unsigned first, unsigned& index) const;
    bool FindPreviousStart(unsigned& index, GMP::Point3DC& from) const;

    GMP::RefCountPtrC<GMP::SegmentC> m_poSegment;
    SubSegmentInfoC m_oSub;
    unsigned m_uIndex = 0;
    double m_dStart = GMP::GetQuietNAN4Double();
};
} // namespace RCL
