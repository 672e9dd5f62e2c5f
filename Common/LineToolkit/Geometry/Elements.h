#pragma once

#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Plan.h"

#include <optional>

// Single elements of a reference: lines, arcs, clothoids, cubic parabolas, Bloss curves and, in profiles, parabolas.
// Bearings count clockwise from north, offsets are positive to the right.
namespace GTK {
// Metres within which two lengths are the same
inline constexpr double TOLERANCE = 0.0001;

// Radians within which two elements are tangent
inline constexpr double TANGENT_TOLERANCE = 5e-6;

// An element in a reference is never changed, only replaced: whoever holds one may keep it.
using SegmentPtrT = GMP::RefCountPtrC<const GMP::SegmentC>;

enum class EndT { Start, End };

struct RadiusT {
    double radius; // positive
    bool clockwise;
};

// Within the tolerance, whatever rounding has done to it
bool IsSame(double a, double b);

bool IsLine(const GMP::SegmentC&);
const GMP::CircularArcC* AsArc(const GMP::SegmentC&);
bool IsLineOrArc(const GMP::SegmentC&);

// In plan
double GetDistance(const GMP::VertexC&, const GMP::VertexC&);

const GMP::Point3DC& GetPoint(const GMP::SegmentC&, EndT);
double GetBearing(const GMP::SegmentC&, EndT);

// Empty for lines, parabolas of profiles and the straight end of a spiral
std::optional<RadiusT> GetRadiusAtEnd(const GMP::SegmentC&, EndT);

// From the end of one to the start of the other, (−π, π], positive to the right
double GetDeflection(const GMP::SegmentC& before, const GMP::SegmentC& after);

// Of lines and arcs only; false for the others
bool CheckTangency(const GMP::SegmentC& before, const GMP::SegmentC& after);

// The offset reaches the centre of an arc, or goes beyond it.
bool IsBeyondCentre(const GMP::SegmentC&, double offset);

// A piece of the tangent at one end, between two distances from that end; without heights
GMP::LineC MakeTangent(const GMP::SegmentC&, EndT, double from, double to);

// Of a point from one end, along the tangent there and to the right of it
struct AlongAndOffsetT {
    double along;
    double offset;
};
AlongAndOffsetT MeasureFromTangent(const GMP::SegmentC&, EndT, const GMP::VertexC&);

// Where the two elements meet when both are moved by the offset; lines and arcs, which go on beyond their ends
std::optional<GMP::Point3DC> IntersectOffsetElements(const GMP::SegmentC& before, const GMP::SegmentC& after,
                                                     double offset);

// Same kind, ends and shape within the tolerance, in plan
bool IsSameElement(const GMP::SegmentC&, const GMP::SegmentC&);

// The element from a new start to its old end. With a bearing an arc or parabola takes its radius from that; without,
// it keeps it. Null: it cannot be, as with every spiral.
SegmentPtrT Reshape(const GMP::SegmentC&, const GMP::Point3DC& start, std::optional<double> bearing);

// Turned clockwise about a point, then shifted. A parabola stays upright: it begins with the turned grade and ends
// with it, a little beside where its turned end would be. Null: it cannot be.
SegmentPtrT MoveElement(const GMP::SegmentC&, const GMP::VertexC& pivot, double turn, GMP::Plan::VecC shift);
} // namespace GTK
