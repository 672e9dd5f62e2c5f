#pragma once

#include "Common/LineToolkit/Geometry/ReferenceGeometry.h"

namespace GTK {
// Which points along a reference are staked
struct DesignSettingsT {
    double offset = 0;

    // Points lie at its multiples; 0 or less: there are none
    double increment = 1;

    // Sums of TYPE_DesignPointT: the kinds in plan and in the profile that are wanted
    std::uint32_t filter = Kinds::ALL;
    std::uint32_t verticalFilter = Kinds::ALL;

    // Arcs up to the small radius have an increment of their own.
    bool densify = false;
    double smallRadius = 1;
    double curveIncrement = 1;

    // The chainage of a corner counts along the element after it.
    bool useForwardTangent = false;
};

// Vertices, corners, centres and middles of arcs, and the points that the profile gives, in their order along the
// reference. One that is both in plan and in the profile stands once. Those that the offset does not allow are left
// out.
std::vector<GtkDesignPointC> ComputeKeyPoints(const GtkReferenceGeometryC&, const DesignSettingsT&);

// The first wanted point at a multiple of the increment that lies between two chainages, looking from the one to the
// other. The limit may be infinite.
std::optional<GtkDesignPointC> FindIncrementedPoint(const GtkReferenceGeometryC&, const DesignSettingsT&, double from,
                                                    double limit);
} // namespace GTK
