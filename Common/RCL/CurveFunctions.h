#pragma once

#include "Common/RCL/Collection.h"
#include "Common/RCL/Double.h"
#include "Common/RCL/Results.h"
#include "Shapecalc/Segment.h"

namespace GMP {
class CircularArcC;
class LineC;
} // namespace GMP

namespace RCL {
using IntersectionsT = CollectionC<GMP::RefCountPtrC<IntersectResultC>>;

// Where a point lies relative to an element
enum ProjectStatusT { PS_NONE = 0, PS_ON_ELEMENT = 1, PS_BEFORE = 2, PS_AFTER = 4 };

// Curves. Radii are positive for right-hand curves and crests, NaN where straight.

double GetRadiusAtDist(const GMP::RefCountPtrC<GMP::SegmentC>& element, double distance);

// The arc whose chord lies the sagitta away from it; NaN when there is none
double CalcArcLengthForSagitta(double radius, double sagitta);
double CalcParabolaChordLength(double sagitta, double length, double gradeIn, double gradeOut);

// Where the end tangents of a transition curve intersect; else false and an empty point
bool GetSegmentPIPoint(GMP::Point3DC& pi, const GMP::RefCountPtrC<GMP::SegmentC>& element);

// The kind of a transition curve by its sub-type, SEG_UNKNOWN for all other elements
SegmentTypeT GetSpiralSegmentType(const GMP::RefCountPtrC<GMP::SegmentC>& element);

// Missing coordinates are the same as missing ones.
bool IsSameVertex(const GMP::VertexC& a, const GMP::VertexC& b);

// Feet. Offsets are positive to the right; `along` is brought onto the element when the foot lies on it within the
// tolerance.

ProjectStatusT ProjectPointToSegment(const GMP::VertexC& from, const GMP::VertexC& to, const GMP::VertexC& point,
                                     double& along, double& offset, double* direction, double* length,
                                     double tolerance);
ProjectStatusT ProjectPointToArc(const GMP::CircularArcC& arc, const GMP::VertexC& point, double* along, double* offset,
                                 double* direction, GMP::VertexC* foot, double* arcLength, double tolerance);

// Intersections with a line that has no ends. The results' offsets are places on that line.

// False for parallel lines and for lines without length
bool IntersectLines(double x1, double y1, double x2, double y2, double x3, double y3, double x4, double y4, double& x,
                    double& y);

// Two points in the order of the line; a tangent has none.
bool IntersectCircleWithLine(const GMP::VertexC& from, const GMP::VertexC& to, const GMP::VertexC& centre,
                             double radius, GMP::VertexC& first, GMP::VertexC& second);

void IntersectLineWithLine(const GMP::LineC& line, const GMP::LineC& element, IntersectionsT& results);
void IntersectLineWithArc(const GMP::LineC& line, const GMP::CircularArcC& element, IntersectionsT& results);

// Clothoids, cubic parabolas and Bloss curves
void IntersectLineWithTransition(const GMP::LineC& line, const GMP::RefCountPtrC<GMP::SegmentC>& element,
                                 IntersectionsT& results);
} // namespace RCL
