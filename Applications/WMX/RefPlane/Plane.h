#pragma once

#include "Shapecalc/Transformation.h"

#include <cmath>
#include <optional>
#include <span>

namespace REP {
// East, north and height; in plane coordinates X, Y and Z
struct VecT {
    double x = 0, y = 0, z = 0;

    bool operator==(const VecT&) const = default;
    VecT operator+(const VecT& o) const { return {x + o.x, y + o.y, z + o.z}; }
    VecT operator-(const VecT& o) const { return {x - o.x, y - o.y, z - o.z}; }
    VecT operator*(double factor) const { return {x * factor, y * factor, z * factor}; }
    double Dot(const VecT& o) const { return x * o.x + y * o.y + z * o.z; }
    VecT Cross(const VecT& o) const { return {y * o.z - z * o.y, z * o.x - x * o.z, x * o.y - y * o.x}; }
    double Length() const { return std::hypot(x, y, z); }
};

// A plane in the local grid with its own coordinates. Y runs along the normal. X is level and runs to the right for who
// looks along Y, Z runs up the plane; on a horizontal plane X runs east.
class REP_PlaneC {
public:
    bool operator==(const REP_PlaneC&) const = default;

    // The best plane through the points; through two, the vertical one. None: they lie within 0.1 mm of one line
    static std::optional<REP_PlaneC> Create(std::span<const VecT> points);

    // The normal points away from that point, so its side is the negative one. A point on a floor, such as the mark
    // below the instrument, stands for the side above. False: it lies on a steeper plane
    bool SetBackside(const VecT&);

    // The foot of that point gets these plane coordinates.
    void SetPlaneCoordSysOrigin(const VecT&, double x, double z);

    // Moves the plane along its normal. Its coordinates stay where they are.
    void SetOffset(double metres) { m_dOffset = metres; }

    // Within 1°
    bool IsHorizontal() const;
    bool IsVertical() const;

    // At right angles, positive along the normal
    double GetDistance(const VecT& point) const { return Convert2PlaneCoords(point).y - m_dOffset; }

    // Positive above the plane; none when that is vertical
    std::optional<double> GetHeightDiff(const VecT&) const;

    VecT Convert2PlaneCoords(const VecT&) const;
    VecT Convert2InstrumentCoords(const VecT&) const;

    // None: the line of sight runs along the plane or away from it
    std::optional<VecT> Intersection(const VecT& telescope, double azimuth, double zenith) const;

    // The plane as seen from its negative side: x and y are X and Z, z is the distance towards the viewer.
    GMP::TransformationC GetMapViewTrafo() const;

private:
    REP_PlaneC(const VecT& point, const VecT& normal);
    void SetNormal(const VecT&);

    // On the plane without its offset, and its plane coordinates
    VecT m_oOrigin;
    VecT m_oOriginCoords;

    VecT m_oAxisX;
    VecT m_oNormal;
    VecT m_oAxisZ;
    double m_dOffset = 0;
};

struct DeviationsT {
    // The root of the mean square
    double standard = 0;

    // With its sign; of equal ones the first
    double largest = 0;
};

// None below four points, which always fit
std::optional<DeviationsT> CalcDeviations(const REP_PlaneC&, std::span<const VecT> points);
} // namespace REP
