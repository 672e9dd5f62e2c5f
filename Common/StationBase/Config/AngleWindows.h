#pragma once

#include "Common/StationBase/MeasCtrl/Aiming.h"

#include <optional>

namespace NCF {
class PrismSearchConfigC;
}

// Windows and ranges of directions; all angles in radians.
namespace WBL {
// A part of the sky: its middle, its whole width and height.
struct WindowT {
    CirclesT centre;
    double width = 0, height = 0;
};

struct CornersT {
    CirclesT upperLeft, lowerRight;
};

// Clockwise from the first corner to the second; they may be in either face, and either may be the upper one.
WindowT WindowFromCorners(CirclesT first, CirclesT second);

// The same window round another centre, given in either face; lower where it would reach beyond zenith or nadir.
WindowT WindowFromCentre(const WindowT&, CirclesT centre);

// The one that limits the wide search
WindowT GetZsWindow(const NCF::PrismSearchConfigC&);

// None: the window was never defined, is not on the circles, or reaches into the other face.
std::optional<CornersT> CornersOf(const WindowT&);

// Clockwise from begin to end; through 0 when the end is the smaller.
struct AngleRangeT {
    double begin = 0, end = 0;
};

// What lies in both. Of two such parts the one nearer to the present angle; where there is none, just that angle.
AngleRangeT CommonRange(AngleRangeT, AngleRangeT, double present);

// The distance band of the search goes in steps of 25 m or 75 ft. Step 0 is no limit, which is stored as −1 m.
inline constexpr long DISTANCE_STEPS = 7, STEP_METRES = 25, STEP_FEET = 75;
long NearestDistanceStep(double metres, bool inFeet);
double DistanceOfStep(long step, bool inFeet);
} // namespace WBL
