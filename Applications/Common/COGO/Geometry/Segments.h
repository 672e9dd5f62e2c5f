#pragma once

#include "Applications/Common/COGO/Geometry/Arc.h"
#include "Applications/Common/COGO/Geometry/Line.h"

#include <variant>
#include <vector>

namespace COG {
inline constexpr long MAX_SEGMENTS = 1000;

using CurveT = std::variant<LineT, ArcT>;

double GetLength(const CurveT&);

// Equal pieces of a line or arc, from its start on
struct SegmentsT {
    // The shorter last one included
    long number = 0;
    double length = 0;

    // Of the last one; 0 when it is as long as the others
    double remainder = 0;
};

SegmentsT DivideByNumber(double total, long number);

// A remainder below 0.1 mm is none.
SegmentsT DivideByLength(double total, double length);

// The angle at the centre is taken along the arc; one above the arc's own gives one segment.
SegmentsT DivideByAngle(const ArcT&, double angle);

// Where the segments meet, and the ends when asked for. Heights run evenly from the start to the end.
std::vector<PositionC> GetSegmentPoints(const CurveT&, const SegmentsT&, bool withStart, bool withEnd);
} // namespace COG
