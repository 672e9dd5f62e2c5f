#pragma once

#include "Applications/Common/COGO/Geometry/Points.h"

namespace COG {
// It goes on beyond both ends.
struct LineT {
    PositionC start;
    PositionC end;
    KindT kind = MAT::DK_GRID;
    double azimuth = 0;
    double length = 0;
};

LineT LineByPoints(const PositionC& start, const PositionC& end, KindT);

// Its end has no height.
LineT LineByAzimuth(const PositionC& start, double azimuth, double length, KindT);

FootT Project(const LineT&, const PositionC& point);
FootT SetOff(const LineT&, double along, double offset);
} // namespace COG
