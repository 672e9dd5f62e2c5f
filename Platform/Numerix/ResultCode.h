#pragma once

#include <cstdint>

namespace CVT {
class ErrorC;
}

namespace MAT {
using ResultT = std::int32_t;
enum ResultCodeT : ResultT {
    // Line, arc, line intersection, conversion, statistics: done
    RC_OK = 0,
    // Free station: targets unusable (a target without plan position, or all at one place)
    RC_REJECTED = 1,
    // Fewer observations than unknowns
    RC_TOO_FEW = 2,
    // An argument is not a number or out of range (angle helpers, statistics)
    RC_ARGUMENT = 3,
    RC_NO_CONVERGENCE = 4,
    // Station and targets on one circle or one line
    RC_SINGULAR = 5,
    // No intersection, parallel lines, radius too small, empty position
    RC_NO_SOLUTION = 6,
    // Free station, height transfer: success; circle routines: exactly one point
    RC_ONE_SOLUTION = 7,
    RC_TWO_SOLUTIONS = 8,
    // Inverse, traverse: only heights could be used
    RC_HEIGHT_ONLY = 9,
    // Plan result without height
    RC_POSITION = 10,
    RC_POSITION_HEIGHT = 11,
    // Traverse: distance or azimuth is not a number
    RC_NOT_A_NUMBER = 13,
    RC_SAME = 14,
    RC_DIFFERENT = 15,
    RC_NO_COORDINATES = 16,
    // Conversion into the local grid failed, other reason
    RC_CONVERSION = 17,
    RC_OUTSIDE_PROJECTION = 18,
    RC_NO_GEOID = 19,
    RC_NO_CSCS = 20,
    RC_NO_COORDSYS = 21
};
ResultT FromConversionError(const CVT::ErrorC& error);
} // namespace MAT
