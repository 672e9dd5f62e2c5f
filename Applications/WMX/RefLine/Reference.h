#pragma once

#include "Applications/WMX/Stakeout/Differences.h"
#include "Shapecalc/Segment.h"

// A line or arc as reference, and points as seen from it. Metres and radians. Distances along count from its start,
// offsets are positive to the right, bearings turn clockwise. A value that cannot be computed is empty.
namespace REF {
using STO::ValueC;

// Empty for NaN, which is what a point without a height has
ValueC Known(double);

// Each: empty when one of them is
ValueC Sum(ValueC, ValueC);
ValueC Difference(ValueC, ValueC);

// How a reference is moved before it is used
struct OffsetsT {
    double offset = 0;

    // Of a line only: towards its end, and clockwise about its moved start
    double shift = 0;
    double rotation = 0;

    double height = 0;

    bool IsAny() const;
};

struct FootT {
    double along;
    double offset;
    GMP::Point3DC point;
};

// A line goes on straight beyond its ends, an arc round its circle.
class ReferenceC {
public:
    explicit ReferenceC(GMP::RefCountPtrC<GMP::SegmentC> lineOrArc) : m_poElement(std::move(lineOrArc)) {}

    // An arc keeps its centre. Empty: the offset reaches that
    std::optional<ReferenceC> Move(const OffsetsT&) const;

    const GMP::RefCountPtrC<GMP::SegmentC>& GetElement() const { return m_poElement; }
    const GMP::Point3DC& GetStart() const { return m_poElement->GetFromPoint(); }
    const GMP::Point3DC& GetEnd() const { return m_poElement->GetToPoint(); }
    double GetLength() const { return m_poElement->GetLength(); }

    // Positive when it curves to the right; empty for a line
    ValueC GetRadius() const { return Known(m_poElement->GetFromRadius()); }

    double GetBearing(double along) const;

    // With the grade from its start to its end
    ValueC GetHeight(double along) const;

    bool IsBeyondCentre(double offset) const;

    // At the height that the reference has there
    GMP::Point3DC GetPoint(double along, double offset) const;

    // The lines of a grid are parallel: across an arc they all run square to its start.
    GMP::Point3DC GetGridPoint(double along, double across) const;

    // Empty for the centre of an arc
    std::optional<FootT> Project(const GMP::Point3DC&) const;

    // From one distance along to another; on a circle the shorter way
    double GetWayAlong(double from, double to) const;

private:
    GMP::RefCountPtrC<GMP::SegmentC> m_poElement;
};

// Where a point lies
struct ReductionT {
    ValueC along{}, toEnd{}, offset{};
    ValueC aboveStart{};

    // To a line in space: from it, negative below it; the part of that in its upright plane; along it to the foot.
    // To an arc: from its point at the same distance along, never negative; how far that is higher; along it.
    ValueC perpendicular{}, perpendicularHeight{}, spatialAlong{};

    // In plan
    ValueC toStartPoint{}, toEndPoint{};
};

// All empty for an empty point
ReductionT Reduce(const ReferenceC&, const GMP::Point3DC&);
} // namespace REF
