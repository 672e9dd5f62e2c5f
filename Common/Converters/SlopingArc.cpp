#include "Common/Converters/SlopingArc.h"

namespace EXP {
// The middle of the arc and that of its chord are at one height, with the sagitta s between them. So the plane holds the
// chord, of length c in space, and the level line from the arc's middle to its centre; the radius is s / 2 + c² / 8s.
TiltedCircleT::TiltedCircleT(const GMP::VertexC& from, const GMP::VertexC& to, const GMP::VertexC& centreInPlan,
                             double turn)
{
    const GMP::VertexC middle = GetPointOnArc(from, to, centreInPlan, turn, 0.5);
    const GMP::VectorC chord(from, to);
    const double radiusInPlan = std::hypot(from.GetX() - centreInPlan.GetX(), from.GetY() - centreInPlan.GetY());
    const double inX = (centreInPlan.GetX() - middle.GetX()) / radiusInPlan;
    const double inY = (centreInPlan.GetY() - middle.GetY()) / radiusInPlan;
    const double rise = turn > 0 ? chord.GetZ() : -chord.GetZ();
    const double sagitta = 2 * radiusInPlan * std::pow(std::sin(turn / 4), 2);
    plane = {-inY * rise, inX * rise, std::hypot(chord.GetX(), chord.GetY())};
    radius = sagitta / 2 + std::pow(chord.GetLength(), 2) / (8 * sagitta);
    centre = plane.WorldToObject({middle.GetX() + inX * radius, middle.GetY() + inY * radius, middle.GetZ()});
}

double TiltedCircleT::GetDistance(const GMP::VertexC& point) const
{
    const GMP::VectorC way(centre, plane.WorldToObject(point));
    return std::hypot(std::hypot(way.GetX(), way.GetY()) - radius, way.GetZ());
}

// Heights run as r · tilt · sin φ: over a turn of φ they leave the even climb by up to r · tilt · φ² / 8.
double GetLongestTurn(double radius, double tilt)
{
    return std::sqrt(8 * ARC_TOLERANCE / (radius * tilt));
}
} // namespace EXP
