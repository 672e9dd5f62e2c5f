#pragma once

#include "Common/RCL/Types.h"
#include "Shapecalc/RefCount.h"

#include <cstdint>

namespace RCL {
// An element of an alignment by its place in the order of paths, elements and chords
struct ElementPositionC {
    std::int32_t pathIndex = 0; // on a gap the path before it
    std::int32_t segmentIndex = 0;
    std::int32_t subSegmentIndex = 0;
    ExtStatusT extStatus = EXT_NONE;

    // Same indices, whatever the status
    bool HasSameIndices(const ElementPositionC& other) const
    {
        return pathIndex == other.pathIndex && segmentIndex == other.segmentIndex &&
               subSegmentIndex == other.subSegmentIndex;
    }

    // The order in which an alignment runs through its elements
    bool operator<(const ElementPositionC& other) const;
};

// A remembered element, from which a search along the alignment may start
struct IndexPointC : ElementPositionC {
    double pathStart = 0;       // along the alignment
    double segmentStart = 0;    // along the path
    double subSegmentStart = 0; // along the segment

    // Along the alignment to the start of the element
    double GetDistance() const { return pathStart + segmentStart + subSegmentStart; }
};

// In plan: where the element starts, or where tangents meet between two index points. All points of an alignment
// make a chain of chords round it.
struct IndexPointHzC : IndexPointC {
    double x = 0;
    double y = 0;
};

// In the profile: x, the distance along the plan, in the same three steps
struct IndexPointVtC : IndexPointC {
    double pathStartX = 0;
    double segmentStartX = 0;
    double subSegmentStartX = 0;

    double GetX() const { return pathStartX + segmentStartX + subSegmentStartX; }
};

// A corner of the convex polygon round an alignment
struct PerimeterPointC {
    double x = GMP::GetQuietNAN4Double();
    double y = GMP::GetQuietNAN4Double();
};

// A stretch of an alignment, from an index point to just before an end position
class AreaOfInterestC {
public:
    AreaOfInterestC() = default;
    AreaOfInterestC(const IndexPointHzC& from, const ElementPositionC& to) : start(from), end(to) {}
    bool Contains(const ElementPositionC& position) const;

    IndexPointHzC start;
    ElementPositionC end;
};
} // namespace RCL
