#pragma once

#include "Sensorik/Nimbo/Field/Direction.h"

#include <limits>
#include <numbers>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// What stands around the instrument, seen from its telescope. Directions are readings in face I, lengths metres.
namespace SEN {

struct PrismT {
    std::string strName;
    DirectionT oDirection;
    double dSlope;
};

// A plane without end, given by its nearest point.
struct WallT {
    DirectionT oDirection;
    double dDistance;
};

// A straight round tube, closed by a flat face and without end the other way.
struct TubeT {
    DirectionT oAxis;   // towards the face
    double dRight, dUp; // from the instrument to the axis, at right angles to it
    double dRadius;
    double dFace; // along the axis; negative when the instrument stands beyond the face
};

struct FieldT {
    std::vector<PrismT> vecPrisms;
    std::optional<WallT> ooWall;
    std::optional<TubeT> ooTube;

    bool IsEmpty() const { return vecPrisms.empty() && !ooWall && !ooTube; }
};

// Where a search looks: so wide and so high around its centre, in either face.
struct SearchWindowT {
    DirectionT oCentre{0, std::numbers::pi / 2};
    double dWidth = 2 * std::numbers::pi, dHeight = std::numbers::pi;
    double dNearest = 0, dFarthest = std::numeric_limits<double>::infinity();

    bool Holds(DirectionT, double dSlope) const;
};

// The way of a search round the standing axis, from a reading in face I.
struct SweepT {
    double dFromHz;
    bool bClockwise;
};

// The functions that answer a prism point into the field; null: there is none.
const PrismT* FindPrism(const FieldT&, std::string_view strName);

// The one nearest to the line of sight, when it is within 1 gon.
const PrismT* PrismInSight(const FieldT&, DirectionT oSight);

// The one that the crosshair stands on.
const PrismT* PrismAimedAt(const FieldT&, DirectionT oSight);

// The one in the window that is nearest to the line of sight.
const PrismT* NearestPrism(const FieldT&, const SearchWindowT&, DirectionT oSight);

// From the edge of the window that is nearer to the line of sight towards the other one.
SweepT SweepFromEdge(const SearchWindowT&, DirectionT oSight);

// The first one in the window that the sweep meets in a full turn. Prisms above each other come from the top down. A
// sweep that begins on a prism is given it, and meets it last.
const PrismT* NextPrism(const FieldT&, const SearchWindowT&, SweepT, const PrismT* poBegunOn = nullptr);

// Slope distance to the first surface on the line of sight.
std::optional<double> FirstHit(const FieldT&, DirectionT oSight);

// The same field after the circle readings have grown by the angle.
FieldT Turned(FieldT, double dAngle);

} // namespace SEN
