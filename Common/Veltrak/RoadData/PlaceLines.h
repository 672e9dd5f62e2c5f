#pragma once

#include "Common/RCL/Double.h"
#include "Common/RCL/Types.h"
#include "Common/Veltrak/Shell/Screens.h"
#include "Shapecalc/Point3D.h"

namespace VK {
// A place on a line, with what its plan or its profile does there
struct PlaceT {
    GMP::VertexC point;

    // From the x axis, counter-clockwise
    RCL::DoubleC direction;

    // Positive to the right, and on a crest
    RCL::DoubleC radius;
    RCL::SegmentTypeT type = RCL::SEG_UNKNOWN;
};

// The lines of a page that show one: coordinates, direction or grade, radius and kind of element
class PlaceLinesC {
public:
    explicit PlaceLinesC(GUI::StandardDialogC&);
    void Show(const PlaceT&, RCL::AlignmentT);

private:
    L *m_poEast, *m_poNorth, *m_poHeight, *m_poDirection, *m_poGrade, *m_poRadius, *m_poType;
};
} // namespace VK
