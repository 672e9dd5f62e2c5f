#include "Applications/Common/SurfacesVolumes/Kernel/Triangulation.h"

#include "Common/Converters/DrawingUnit.h"
#include "Common/Converters/Text.h"

#include <algorithm>
#include <ostream>

namespace TRI {
namespace {
using ErrorT = TriangulationErrorC;

// In steps: so far from a line can a point lie that was on it before all were rounded to whole steps, by half the
// diagonal of a step each.
constexpr double ROUNDING = std::numbers::sqrt2;

// In steps of the grid. Most coordinates have three decimals where they come from.
constexpr int MILLIMETRE = 10;

// A node of the outline, at one of its sides
struct StopT {
    std::size_t side;
    BesideT beside;
    int node;

    auto GetNearness() const { return std::pair(node, std::abs(beside.across)); }
    auto GetOrder() const { return std::tuple(side, beside.along, beside.across); }
};

// The distinct places of some points, and their hull
class PlanC {
public:
    explicit PlanC(std::span<const NodeC> points)
        : m_vecPlaces(ToPlaces(points)),
          m_vecSorted(SortDistinct(m_vecPlaces)),
          m_vecHull(ComputeConvexHull(m_vecPlaces, m_vecSorted))
    {
        if (m_vecHull.size() < 3)
            throw ErrorT{ErrorT::TooFewNodes};
    }

    std::size_t CountDistinct() const { return m_vecSorted.size(); }

    bool IsOnOneLine() const
    {
        const auto byPlace = [this](int node) { return m_vecPlaces[node]; };
        const auto byNorth = [this](int node) { return m_vecPlaces[node].y; };
        const auto holdsAll = [this](auto ends) {
            return std::ranges::all_of(m_vecHull, [&](int node) {
                const auto beside = LookBeside(m_vecPlaces[ends.min], m_vecPlaces[ends.max], m_vecPlaces[node]);
                return std::abs(beside.across) <= ROUNDING;
            });
        };
        return holdsAll(std::ranges::minmax(m_vecHull, {}, byPlace)) ||
               holdsAll(std::ranges::minmax(m_vecHull, {}, byNorth));
    }

    // The boundary or the hull, through the nodes that lie on its sides when places are rounded to so many steps of the
    // grid. Left to rounding, these would drop out of the surface or make upright slivers along its edge.
    std::vector<int> MakeOutline(std::span<const int> boundary, int steps) const
    {
        const auto corners = boundary.empty() ? m_vecHull : FindCorners(boundary);
        auto stops = FindOnSides(corners, steps, boundary.empty());
        KeepFeet(stops, IsClockwise(corners) ? 1 : -1, steps);
        for (std::size_t side = 0; side < corners.size(); ++side)
            stops.push_back({side, {.along = -1}, corners[side]});
        std::ranges::sort(stops, {}, &StopT::GetOrder);
        std::vector<int> outline;
        std::ranges::transform(stops, std::back_inserter(outline), &StopT::node);
        return outline;
    }

    std::vector<TriangleT> Triangulate(std::span<const int> outline) const
    {
        return MeshC(m_vecPlaces, m_vecHull, m_vecSorted).CutOut(outline);
    }

private:
    auto FindFrom(const PlaceT& place) const
    {
        return std::ranges::lower_bound(m_vecSorted, place, {}, [this](int node) { return m_vecPlaces[node]; });
    }

    // The nodes at the places of these points
    std::vector<int> FindCorners(std::span<const int> boundary) const
    {
        std::vector<int> corners;
        for (const int point : boundary)
            corners.push_back(*FindFrom(m_vecPlaces.at(point)));
        if (corners.size() < 3 || corners.front() == corners.back() ||
            std::ranges::adjacent_find(corners) != corners.end())
            throw ErrorT{ErrorT::InvalidConstraint};
        return corners;
    }

    bool IsClockwise(std::span<const int> polygon) const
    {
        const auto placeOf = [this](int node) { return m_vecPlaces[node]; };
        const auto count = polygon.size();
        const std::size_t first = std::ranges::min_element(polygon, {}, placeOf) - polygon.begin();
        return Orientation(placeOf(polygon[(first + count - 1) % count]), placeOf(polygon[first]),
                           placeOf(polygon[(first + 1) % count])) < 0;
    }

    // The nodes that are no corners, each at its nearest side. Only corners of the hull may lie on another side.
    std::vector<StopT> FindOnSides(std::span<const int> corners, int steps, bool isHull) const
    {
        std::vector<bool> isCorner(m_vecPlaces.size());
        for (const int corner : corners) {
            if (isCorner[corner])
                throw ErrorT{ErrorT::EdgeMeetsBoundary};
            isCorner[corner] = true;
        }
        std::vector<StopT> stops;
        for (std::size_t side = 0; side < corners.size(); ++side) {
            const PlaceT a = m_vecPlaces[corners[side]], b = m_vecPlaces[corners[(side + 1) % corners.size()]];
            const double length = LookBeside(a, b, b).along;
            const auto end = FindFrom({std::max(a.x, b.x) + 2 * steps, 0});
            for (auto node = FindFrom({std::min(a.x, b.x) - 2 * steps, 0}); node != end; ++node) {
                const BesideT beside = LookBeside(a, b, m_vecPlaces[*node]);
                const double fromEnd = std::min(beside.along, length - beside.along), off = std::abs(beside.across);
                if (fromEnd <= 0 || off > steps * ROUNDING)
                    continue;
                if (!isCorner[*node] && (off <= ROUNDING || fromEnd > GetReach(steps)))
                    stops.push_back({side, beside, *node});
                else if (isCorner[*node] && !isHull && off <= ROUNDING)
                    throw ErrorT{ErrorT::EdgeMeetsBoundary};
            }
        }
        std::ranges::sort(stops, {}, &StopT::GetNearness);
        const auto others = std::ranges::unique(stops, {}, &StopT::node);
        stops.erase(others.begin(), others.end());
        return stops;
    }

    // Two points nearer to each other than this along a side stand above each other, as the foot and the top of a wall.
    static double GetReach(int steps) { return 2 * steps * ROUNDING; }

    // Of those that stand above each other the outermost is the foot; the others belong to the surface.
    static void KeepFeet(std::vector<StopT>& stops, int outwards, int steps)
    {
        std::ranges::sort(stops, {}, &StopT::GetOrder);
        const auto isAbove = [&](const StopT& stop) {
            const auto findFrom = [&](double along) {
                return std::ranges::lower_bound(stops, std::tuple(stop.side, along, 0.), {}, &StopT::GetOrder);
            };
            const std::ranges::subrange near(findFrom(stop.beside.along - GetReach(steps)),
                                             findFrom(stop.beside.along + GetReach(steps)));
            return std::abs(stop.beside.across) > ROUNDING && std::ranges::any_of(near, [&](const StopT& other) {
                       return outwards * other.beside.across > outwards * stop.beside.across;
                   });
        };
        std::vector<StopT> feet;
        std::ranges::remove_copy_if(stops, std::back_inserter(feet), isAbove);
        stops = std::move(feet);
    }

    const std::vector<PlaceT> m_vecPlaces;
    const std::vector<int> m_vecSorted;
    const std::vector<int> m_vecHull;
};

NodeC operator-(const NodeC& a, const NodeC& b)
{
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}

double GetLength2D(const NodeC& v)
{
    return std::sqrt(v.x * v.x + v.y * v.y);
}

double GetLength3D(const NodeC& v)
{
    return std::sqrt(v.x * v.x + v.y * v.y + v.z * v.z);
}

// As long as the triangle's area; its height is the area in plan.
NodeC GetNormal(std::span<const NodeC> nodes, const TriangleT& triangle)
{
    const NodeC u = nodes[triangle[1]] - nodes[triangle[0]], v = nodes[triangle[2]] - nodes[triangle[0]];
    return {(u.y * v.z - u.z * v.y) / 2, (u.z * v.x - u.x * v.z) / 2, (u.x * v.y - u.y * v.x) / 2};
}

// Where the level cuts a triangle, the corner that is alone on its side is a pyramid.
CutFillT SumCutFill(std::span<const NodeC> nodes, std::span<const TriangleT> triangles, double level)
{
    CutFillT sum;
    for (const auto& triangle : triangles) {
        std::array heights{nodes[triangle[0]].z - level, nodes[triangle[1]].z - level, nodes[triangle[2]].z - level};
        std::ranges::sort(heights);
        const auto [low, middle, high] = heights;
        const double area = GetNormal(nodes, triangle).z;
        const double net = area * (low + middle + high) / 3;
        const auto pyramid = [area](double tip, double a, double b) {
            return area * tip / (tip - a) * tip / (tip - b) * tip / 3;
        };
        const double above = low >= 0      ? net
                             : high <= 0   ? 0
                             : middle <= 0 ? pyramid(high, low, middle)
                                           : net - pyramid(low, middle, high);
        sum.above += above;
        sum.below += net - above;
    }
    return sum;
}

void Widen(double& min, double& max, double value)
{
    min = std::min(min, value);
    max = std::max(max, value);
}

} // namespace

TriangulationC::TriangulationC(std::span<const NodeC> points, std::span<const int> boundary)
{
    const PlanC plan(points);
    if (plan.IsOnOneLine())
        throw ErrorT{ErrorT::TooFewNodes};
    for (const auto& [x, y, z] : points)
        m_vecNodes.push_back({RoundToGrid(x), RoundToGrid(y), RoundToGrid(z)});
    m_ulDistinct = plan.CountDistinct();
    const auto triangulate = [&](int steps) {
        m_vecBoundary = plan.MakeOutline(boundary, steps);
        m_vecTriangles = plan.Triangulate(m_vecBoundary);
    };
    try {
        triangulate(MILLIMETRE);
    } catch (const ErrorT&) {
        triangulate(1); // led through the points beside them, sides a few millimetres apart can meet
    }
}

StatisticsT TriangulationC::GetStatistics() const
{
    StatisticsT s{.m_ulTriangles = m_vecTriangles.size(), .m_dVolume = GetCutFill(0).GetNet()};
    const NodeC& any = m_vecNodes[m_vecBoundary.front()];
    s.m_dMinX = s.m_dMaxX = any.x;
    s.m_dMinY = s.m_dMaxY = any.y;
    s.m_dMinZ = s.m_dMaxZ = any.z;
    for (const auto& triangle : m_vecTriangles) {
        const NodeC normal = GetNormal(m_vecNodes, triangle);
        s.m_dArea2D += normal.z;
        s.m_dArea3D += GetLength3D(normal);
        for (int before = triangle.back(); const int corner : triangle) {
            const NodeC& node = m_vecNodes[corner];
            const NodeC side = node - m_vecNodes[std::exchange(before, corner)];
            s.m_dMaxSide2D = std::max(s.m_dMaxSide2D, GetLength2D(side));
            s.m_dMaxSide3D = std::max(s.m_dMaxSide3D, GetLength3D(side));
            Widen(s.m_dMinX, s.m_dMaxX, node.x);
            Widen(s.m_dMinY, s.m_dMaxY, node.y);
            Widen(s.m_dMinZ, s.m_dMaxZ, node.z);
        }
    }
    for (int before = m_vecBoundary.back(); const int corner : m_vecBoundary) {
        const NodeC side = m_vecNodes[corner] - m_vecNodes[std::exchange(before, corner)];
        s.m_dPerimeter2D += GetLength2D(side);
        s.m_dPerimeter3D += GetLength3D(side);
    }
    return s;
}

CutFillT TriangulationC::GetCutFill(double height) const
{
    return SumCutFill(m_vecNodes, m_vecTriangles, RoundToGrid(height));
}

double TriangulationC::GetVolumeToBoundaryBase() const
{
    std::vector<NodeC> foot;
    std::vector<int> outline;
    for (const int node : m_vecBoundary) {
        outline.push_back(static_cast<int>(foot.size()));
        foot.push_back(m_vecNodes[node]);
    }
    const double level = foot.front().z;
    return GetCutFill(level).GetNet() - SumCutFill(foot, PlanC(foot).Triangulate(outline), level).GetNet();
}

void WriteDxf(const TriangulationC& triangulation, std::ostream& file, double unit)
{
    const auto* const declared = EXP::DrawingUnitT::FindByMetres(unit);
    const auto write = [&](int group, double metres) {
        file << ' ' << group << '\n' << EXP::Fixed(metres / unit, EXP::GetDecimals(unit)) << '\n';
    };
    file << "  0\nSECTION\n  2\nHEADER\n  9\n$ACADVER\n  1\nAC1009\n  9\n$INSUNITS\n 70\n"
         << (declared ? declared->number : 0) << "\n  0\nENDSEC\n";
    for (const char* section : {"CLASSES", "TABLES", "BLOCKS"})
        file << "  0\nSECTION\n  2\n" << section << "\n  0\nENDSEC\n";
    file << "  0\nSECTION\n  2\nENTITIES\n";
    for (const auto& [a, b, c] : triangulation.GetTriangles()) {
        file << "  0\n3DFACE\n  8\nTriangulation\n";
        for (int number = 0; const int corner : {a, b, c, c}) {
            const NodeC& node = triangulation.GetNodes()[corner];
            write(10 + number, node.x);
            write(20 + number, node.y);
            write(30 + number++, node.z);
        }
    }
    file << "  0\nENDSEC\n  0\nEOF\n";
}
} // namespace TRI
