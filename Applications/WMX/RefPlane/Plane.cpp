#include "Applications/WMX/RefPlane/Plane.h"

#include "Numerix/Matrix.h"
#include "Toolbox/Angles.h"

#include <algorithm>
#include <numbers>

namespace REP {
namespace {
constexpr double ON_LINE = 0.0001;
constexpr VecT UP{0, 0, 1};

VecT Unit(const VecT& v)
{
    return v * (1 / v.Length());
}

VecT GetCentroid(std::span<const VecT> points)
{
    VecT sum;
    for (const VecT& point : points)
        sum = sum + (point - points.front());
    return points.front() + sum * (1.0 / double(points.size()));
}

// The directions in which the points spread least and most
std::optional<std::pair<VecT, VecT>> FindPrincipalAxes(std::span<const VecT> points, const VecT& centroid)
{
    MAT::MatrixC scatter(3, 3);
    for (const VecT& point : points) {
        const VecT reduced = point - centroid;
        const double v[] = {reduced.x, reduced.y, reduced.z};
        for (unsigned row = 0; row < 3; ++row)
            for (unsigned col = 0; col < 3; ++col)
                scatter(row, col) += v[row] * v[col];
    }
    std::vector<double> values;
    MAT::MatrixC axes;
    if (!scatter.CalcEigenvalueSym(values, axes))
        return {};
    return std::pair(VecT{axes(0, 0), axes(1, 0), axes(2, 0)}, VecT{axes(0, 2), axes(1, 2), axes(2, 2)});
}

bool AreOnLine(std::span<const VecT> points, const VecT& through, const VecT& direction)
{
    return std::ranges::all_of(points,
                               [&](const VecT& p) { return (p - through).Cross(direction).Length() <= ON_LINE; });
}

// The rotation whose matrix has these rows. Where the turn about x is undetermined, that about z makes up for it.
GMP::RotationC MakeRotation(const VecT& first, const VecT& second, const VecT& third)
{
    const double aboutX = std::atan2(-third.y, third.z);
    const VecT turned{0, std::cos(aboutX), std::sin(aboutX)};
    return {aboutX, std::atan2(third.x, std::hypot(third.y, third.z)),
            std::atan2(first.Dot(turned), second.Dot(turned))};
}
} // namespace

std::optional<REP_PlaneC> REP_PlaneC::Create(std::span<const VecT> points)
{
    if (points.size() < 2)
        return {};
    const VecT centroid = GetCentroid(points);
    if (AreOnLine(points, centroid, UP))
        return {};
    if (points.size() == 2)
        return REP_PlaneC(centroid, Unit((points[1] - points[0]).Cross(UP)));
    const auto axes = FindPrincipalAxes(points, centroid);
    if (!axes || AreOnLine(points, centroid, axes->second))
        return {};
    return REP_PlaneC(centroid, axes->first);
}

REP_PlaneC::REP_PlaneC(const VecT& point, const VecT& normal) : m_oOrigin(point)
{
    SetNormal(normal);
}

void REP_PlaneC::SetNormal(const VecT& normal)
{
    m_oNormal = normal;
    const VecT northOrSouth{0, normal.z < 0 ? 1.0 : -1.0, 0};
    m_oAxisX = Unit(normal.Cross(IsHorizontal() ? northOrSouth : UP));
    m_oAxisZ = m_oAxisX.Cross(normal);
}

bool REP_PlaneC::SetBackside(const VecT& point)
{
    // Metres: nearer to the plane than this, the noise of the points would decide on which side one lies.
    constexpr double ON_PLANE = 0.05;
    const double steepestFloor = std::numbers::sqrt2 / 2;
    double side = GetDistance(point);
    if (std::abs(side) <= ON_PLANE) {
        if (std::abs(m_oNormal.z) < steepestFloor)
            return false;
        side = m_oNormal.z;
    }
    if (side > 0)
        SetNormal(m_oNormal * -1);
    return true;
}

void REP_PlaneC::SetPlaneCoordSysOrigin(const VecT& point, double x, double z)
{
    m_oOrigin = point - m_oNormal * Convert2PlaneCoords(point).y;
    m_oOriginCoords = {x, 0, z};
}

bool REP_PlaneC::IsHorizontal() const
{
    return std::abs(m_oNormal.z) > std::cos(1 * UTL::DEGREE);
}

bool REP_PlaneC::IsVertical() const
{
    return std::abs(m_oNormal.z) <= std::sin(1 * UTL::DEGREE);
}

std::optional<double> REP_PlaneC::GetHeightDiff(const VecT& point) const
{
    if (IsVertical())
        return {};
    return GetDistance(point) / m_oNormal.z;
}

VecT REP_PlaneC::Convert2PlaneCoords(const VecT& point) const
{
    const VecT reduced = point - m_oOrigin;
    return m_oOriginCoords + VecT{reduced.Dot(m_oAxisX), reduced.Dot(m_oNormal), reduced.Dot(m_oAxisZ)};
}

VecT REP_PlaneC::Convert2InstrumentCoords(const VecT& coords) const
{
    const VecT reduced = coords - m_oOriginCoords;
    return m_oOrigin + (m_oAxisX * reduced.x + m_oNormal * reduced.y + m_oAxisZ * reduced.z);
}

std::optional<VecT> REP_PlaneC::Intersection(const VecT& telescope, double azimuth, double zenith) const
{
    // 0.6 mgon: no instrument tells that from parallel.
    constexpr double PARALLEL = 1e-5;
    const VecT sight{std::sin(azimuth) * std::sin(zenith), std::cos(azimuth) * std::sin(zenith), std::cos(zenith)};
    const double approach = sight.Dot(m_oNormal);
    if (!(std::abs(approach) > PARALLEL))
        return {};
    const double range = -GetDistance(telescope) / approach;
    if (range < 0)
        return {};
    return telescope + sight * range;
}

GMP::TransformationC REP_PlaneC::GetMapViewTrafo() const
{
    const VecT shift = Convert2PlaneCoords({});
    return {{shift.x, shift.z, m_dOffset - shift.y}, MakeRotation(m_oAxisX, m_oAxisZ, m_oNormal * -1)};
}

std::optional<DeviationsT> CalcDeviations(const REP_PlaneC& plane, std::span<const VecT> points)
{
    if (points.size() < 4)
        return {};
    double squares = 0;
    double largest = 0;
    for (const VecT& point : points) {
        const double distance = plane.GetDistance(point);
        squares += distance * distance;
        if (std::abs(distance) > std::abs(largest))
            largest = distance;
    }
    return DeviationsT{std::sqrt(squares / double(points.size())), largest};
}
} // namespace REP
