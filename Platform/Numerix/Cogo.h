#pragma once

#include "Numerix/Inverse.h"
#include "Numerix/ResultCode.h"

namespace SDI {
class PositionC;
}

namespace MAT {
ResultT CalcLineBase(SDI::PositionC& base, double& along, double& offset, double& length, double& azimuth,
                     const SDI::PositionC& start, const SDI::PositionC& end, const SDI::PositionC& point,
                     DistanceKindT kind);
ResultT CalcLineOffset(SDI::PositionC& point, double& length, double& azimuth, const SDI::PositionC& start,
                       const SDI::PositionC& end, double along, double offset, DistanceKindT kind);

// Arc by start, end and signed radius (positive = clockwise, to the right); never more than half a circle
ResultT CalcArcBase(SDI::PositionC& base, SDI::PositionC& centre, double& along, double& offset,
                    const SDI::PositionC& start, const SDI::PositionC& end, double radius, const SDI::PositionC& point,
                    DistanceKindT kind);
ResultT CalcArcOffset(SDI::PositionC& point, SDI::PositionC& centre, SDI::PositionC& base, const SDI::PositionC& start,
                      const SDI::PositionC& end, double radius, double along, double offset, DistanceKindT kind);
// Arc through three points; radius is an output (signed as above)
ResultT CalcArcBase(SDI::PositionC& base, SDI::PositionC& centre, double& radius, double& along, double& offset,
                    const SDI::PositionC& start, const SDI::PositionC& second, const SDI::PositionC& end,
                    const SDI::PositionC& point, DistanceKindT kind);
ResultT CalcArcOffset(SDI::PositionC& point, SDI::PositionC& centre, double& radius, const SDI::PositionC& start,
                      const SDI::PositionC& second, const SDI::PositionC& end, double along, double offset,
                      DistanceKindT kind);

// 0: each line counts only from its point forward
enum LineExtensionT { LE_FORWARD = 0, LE_BOTH = 1 };

ResultT IntersectLineLine(SDI::PositionC& point, const SDI::PositionC& p1, const SDI::PositionC& p2, double azimuth1,
                          double azimuth2, double offset1, double offset2, int extension, DistanceKindT kind);
ResultT IntersectLineCircle(SDI::PositionC& point1, SDI::PositionC& point2, const SDI::PositionC& p1,
                            const SDI::PositionC& centre, double radius, double azimuth, double offset, int extension,
                            DistanceKindT kind);
ResultT IntersectCircleCircle(SDI::PositionC& point1, SDI::PositionC& point2, const SDI::PositionC& p1,
                              const SDI::PositionC& p2, double radius1, double radius2, DistanceKindT kind);
} // namespace MAT
