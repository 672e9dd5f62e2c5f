#pragma once

#include "Applications/Common/COGO/Geometry/Points.h"

#include <optional>

namespace COG {
// It goes on around its circle beyond both ends.
struct ArcT {
    PositionC start{};
    PositionC end{};

    // Between them, when the arc was given by it: only such an arc can be longer than half a circle
    std::optional<PositionC> second{};

    KindT kind = MAT::DK_GRID;

    // Positive when the arc turns clockwise
    double radius = 0;

    // At the height of the start
    PositionC centre{};

    double length = 0;

    bool IsClockwise() const { return radius > 0; }
};

ArcT ArcByPoints(const PositionC& start, const PositionC& second, const PositionC& end, KindT);
ArcT ArcByRadius(const PositionC& start, const PositionC& end, double signedRadius, KindT);

// Two tangents that meet in the vertex, each with a further point on it
struct TangentsT {
    PositionC back;
    PositionC vertex;
    PositionC forward;

    // By which the direction of travel turns at the vertex; positive to the right
    double GetDeflection() const;
};

enum class ArcSizeT { Radius, Length, Chord };

// From the back tangent to the forward one. Its ends take their heights from the tangents' grades.
ArcT ArcByTangents(const TangentsT&, ArcSizeT, double size, KindT);

FootT Project(const ArcT&, const PositionC& point);

// At most once around the circle
FootT SetOff(const ArcT&, double along, double offset);
} // namespace COG
