#pragma once

#include "Applications/Common/COGO/Geometry/Fault.h"
#include "Common/Inverses/Inverse.h"
#include "Numerix/Inverse.h"
#include "Obsrecords/Position.h"

// The calculations of this room work on positions of the local grid, in metres and radians, and throw a FaultT when
// there is no answer. Lengths are of the distance kind; offsets are positive to the right.
namespace COG {
using SDI::PositionC;
using KindT = MAT::DistanceKindT;

inline bool HasHeight(const PositionC& position)
{
    return position.GetNumOfDimensions() % 2 == 1;
}

// Any position with plan coordinates, in the local grid of the active coordinate system
PositionC ToGrid(const PositionC&);

// The same, with an orthometric height where the coordinate system can give one
PositionC ToOrthometricGrid(const PositionC&);

// None: it has no height, or the coordinate system cannot give one of this kind
std::optional<double> FindHeight(PositionC, SDI::CrsC::HeightKindT);

// At the height of the other, or without height when that has none
PositionC WithHeightOf(const PositionC& position, const PositionC& other);

// Gives both heights the same kind. False: they differ, and the coordinate system cannot convert them.
bool MatchHeightKinds(PositionC& a, PositionC& b);

// Between positions of any reference system, also heights alone. A failed conversion is laid to the field of its point.
InverseT CalcInverse(PositionC from, PositionC to, KindT, long fromField = NO_FIELD, long toField = NO_FIELD);

// Between two places that must differ
double CalcAzimuth(const PositionC& from, const PositionC& to);

double CalcDistance(const PositionC& from, const PositionC& to, KindT = MAT::DK_GRID);

// At the height of the start
PositionC CalcTraverse(const PositionC& from, double azimuth, double distance, double offset = 0, KindT = MAT::DK_GRID);

// A point beside a line or arc, and its foot on it. What is computed lies at the height of the start.
struct FootT {
    PositionC base;
    PositionC point;

    // From the start; negative before it
    double along = 0;
    double offset = 0;

    // From the base to the point
    double bearing = 0;
};
} // namespace COG
