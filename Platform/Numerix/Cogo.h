#pragma once

#include "Numerix/Inverse.h"
#include "Numerix/ResultCode.h"

// Lines, arcs and intersections. Offsets are positive to the right of the direction of travel. Every length given or
// returned is of the distance kind, as Inverse tells it between the same points: along a line at the heights between
// its ends, from a new point at the height of the first one given. Only an arc has one scale, that of its chord.
// Outputs are local grid positions without height that keep their other metadata.
namespace MAT {

// RC_OK; RC_SAME when start and end coincide; RC_NO_SOLUTION for an empty position. along may lie outside the line.
ResultT CalcLineBase(SDI::PositionC& base, double& along, double& offset, double& length, double& azimuth,
                     const SDI::PositionC& start, const SDI::PositionC& end, const SDI::PositionC& point,
                     DistanceKindT kind);
ResultT CalcLineOffset(SDI::PositionC& point, double& length, double& azimuth, const SDI::PositionC& start,
                       const SDI::PositionC& end, double along, double offset, DistanceKindT kind);

// Arc by start, end and signed radius (positive = clockwise, to the right); never more than half a circle. along runs
// in the direction of travel: negative before the start, more than the arc length beyond the end. RC_OK; RC_SAME when
// points coincide; RC_NO_SOLUTION when the radius is too small or the point is the centre.
ResultT CalcArcBase(SDI::PositionC& base, SDI::PositionC& centre, double& along, double& offset,
                    const SDI::PositionC& start, const SDI::PositionC& end, double radius, const SDI::PositionC& point,
                    DistanceKindT kind);
ResultT CalcArcOffset(SDI::PositionC& point, SDI::PositionC& centre, SDI::PositionC& base, const SDI::PositionC& start,
                      const SDI::PositionC& end, double radius, double along, double offset, DistanceKindT kind);
// Arc through three points; the radius is an output, signed as above. RC_NO_SOLUTION when they lie on one line.
ResultT CalcArcBase(SDI::PositionC& base, SDI::PositionC& centre, double& radius, double& along, double& offset,
                    const SDI::PositionC& start, const SDI::PositionC& second, const SDI::PositionC& end,
                    const SDI::PositionC& point, DistanceKindT kind);
ResultT CalcArcOffset(SDI::PositionC& point, SDI::PositionC& centre, double& radius, const SDI::PositionC& start,
                      const SDI::PositionC& second, const SDI::PositionC& end, double along, double offset,
                      DistanceKindT kind);

// LE_FORWARD: each line counts only from its point forward.
enum LineExtensionT { LE_FORWARD = 0, LE_BOTH = 1 };

// An offset moves the line and its start to the right. RC_OK, or RC_NO_SOLUTION for parallel lines.
ResultT IntersectLineLine(SDI::PositionC& point, const SDI::PositionC& p1, const SDI::PositionC& p2, double azimuth1,
                          double azimuth2, double offset1, double offset2, int extension, DistanceKindT kind);

// RC_TWO_SOLUTIONS, the first met along the azimuth first; RC_ONE_SOLUTION: both outputs are the same point;
// RC_NO_SOLUTION: both are empty.
ResultT IntersectLineCircle(SDI::PositionC& point1, SDI::PositionC& point2, const SDI::PositionC& p1,
                            const SDI::PositionC& centre, double radius, double azimuth, double offset, int extension,
                            DistanceKindT kind);
// The first point lies to the right of p1 → p2. RC_SAME: both circles have one centre.
ResultT IntersectCircleCircle(SDI::PositionC& point1, SDI::PositionC& point2, const SDI::PositionC& p1,
                              const SDI::PositionC& p2, double radius1, double radius2, DistanceKindT kind);
} // namespace MAT
