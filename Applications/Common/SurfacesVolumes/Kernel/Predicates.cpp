#include "Applications/Common/SurfacesVolumes/Kernel/Predicates.h"

#include <algorithm>
#include <numeric>
#include <ranges>

namespace TRI {
namespace {
struct VectorT {
    VectorT(const PlaceT& from, const PlaceT& to)
        : x(static_cast<double>(to.x - from.x)), y(static_cast<double>(to.y - from.y))
    {}
    double Dot(const VectorT& other) const { return x * other.x + y * other.y; }
    double Cross(const VectorT& other) const { return x * other.y - y * other.x; }

    double x, y;
};

// Appends the corners that turn right, without the last point.
void AddHalfHull(std::vector<int>& hull, std::span<const PlaceT> places, auto&& order)
{
    const auto begin = hull.size();
    for (const int next : order) {
        while (hull.size() >= begin + 2 && Orientation(places[hull.end()[-2]], places[hull.back()], places[next]) >= 0)
            hull.pop_back();
        hull.push_back(next);
    }
    hull.pop_back();
}
} // namespace

std::vector<PlaceT> ToPlaces(std::span<const NodeC> nodes)
{
    constexpr double LARGEST = 1e11; // its steps are still whole numbers in a double
    std::vector<PlaceT> places;
    places.reserve(nodes.size());
    for (const auto& [x, y, z] : nodes) {
        if (!(std::abs(x) < LARGEST && std::abs(y) < LARGEST && std::abs(z) < LARGEST))
            throw TriangulationErrorC{TriangulationErrorC::InvalidArgument};
        places.push_back({std::llround(x / GRID), std::llround(y / GRID)});
    }
    return places;
}

// A doubtful case counts as outside, so every flip is a gain and flipping ends.
bool IsInCircle(const PlaceT& a, const PlaceT& b, const PlaceT& c, const PlaceT& p)
{
    constexpr double RELATIVE_ERROR = 2e-15;
    const VectorT u(p, a), v(p, b), w(p, c);
    const auto size = [](const VectorT& s, const VectorT& t) { return std::abs(s.x * t.y) + std::abs(s.y * t.x); };
    const double uu = u.Dot(u), vv = v.Dot(v), ww = w.Dot(w);
    const double determinant = uu * v.Cross(w) + vv * w.Cross(u) + ww * u.Cross(v);
    return determinant > 0 && determinant > RELATIVE_ERROR * (uu * size(v, w) + vv * size(w, u) + ww * size(u, v));
}

BesideT LookBeside(const PlaceT& a, const PlaceT& b, const PlaceT& p)
{
    const VectorT side(a, b), toPoint(a, p);
    const double length = std::sqrt(side.Dot(side));
    return {side.Dot(toPoint) / length, side.Cross(toPoint) / length};
}

std::vector<int> SortDistinct(std::span<const PlaceT> places)
{
    const auto placeOf = [&](int index) { return places[index]; };
    std::vector<int> order(places.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, {}, placeOf);
    order.erase(std::ranges::unique(order, {}, placeOf).begin(), order.end());
    return order;
}

std::vector<int> ComputeConvexHull(std::span<const PlaceT> places, std::span<const int> sorted)
{
    if (sorted.size() < 3)
        return {sorted.begin(), sorted.end()};
    std::vector<int> hull;
    AddHalfHull(hull, places, sorted);
    AddHalfHull(hull, places, sorted | std::views::reverse);
    const auto southEast = [&](int index) { return std::pair(places[index].y, -places[index].x); };
    std::ranges::rotate(hull, std::ranges::min_element(hull, {}, southEast));
    return hull;
}

bool IsFreeOfCrossings(std::span<const PlaceT> polygon)
{
    std::vector<std::pair<PlaceT, PlaceT>> sides; // each from its western end
    for (std::size_t i = 0; i < polygon.size(); ++i)
        sides.emplace_back(std::minmax(polygon[i], polygon[(i + 1) % polygon.size()]));
    std::ranges::sort(sides);
    for (auto side = sides.begin(); side != sides.end(); ++side) {
        for (auto other = side + 1; other != sides.end() && other->first < side->second; ++other) {
            if (SegmentsCross(side->first, side->second, other->first, other->second))
                return false;
        }
    }
    return true;
}
} // namespace TRI
