#include "Applications/Common/COGO/Geometry/Boundary.h"

#include "Numerix/GridPoint.h"

namespace COG {
namespace {
struct EdgeT {
    PlaceT from, to;
    size_t index;

    double West() const { return std::min(from.real(), to.real()); }
    double East() const { return std::max(from.real(), to.real()); }
    double South() const { return std::min(from.imag(), to.imag()); }
    double North() const { return std::max(from.imag(), to.imag()); }

    bool Touches(PlaceT place) const
    {
        return std::abs(from + (to - from) * FindNearest(from, to, place) - place) < MAT::SAME_PLACE;
    }

    // The ends of the other lie on both sides of this one's line.
    bool Parts(const EdgeT& other) const
    {
        const auto direction = (to - from) / std::abs(to - from);
        const double a = Cross(direction, other.from - from), b = Cross(direction, other.to - from);
        return std::min(a, b) < -MAT::SAME_PLACE / 2 && std::max(a, b) > MAT::SAME_PLACE / 2;
    }
};

bool Meet(const EdgeT& a, const EdgeT& b)
{
    if (a.South() > b.North() + MAT::SAME_PLACE || b.South() > a.North() + MAT::SAME_PLACE)
        return false;
    return (a.Parts(b) && b.Parts(a)) || a.Touches(b.from) || a.Touches(b.to) || b.Touches(a.from) || b.Touches(a.to);
}

PlaceT CalcCentroid(const std::vector<VertexT>& ring)
{
    const auto origin = ring.front().place;
    PlaceT moment;
    double sum = 0;
    for (size_t i = 2; i < ring.size(); ++i) {
        const auto a = ring[i - 1].place - origin, b = ring[i].place - origin;
        moment += Cross(a, b) * (a + b);
        sum += Cross(a, b);
    }
    return origin + moment / (3 * sum);
}
} // namespace

double FindNearest(PlaceT a, PlaceT b, PlaceT place)
{
    return a == b ? 0 : std::clamp(((place - a) / (b - a)).real(), 0.0, 1.0);
}

PositionC BoundaryT::ToPosition(const VertexT& vertex) const
{
    PositionC position;
    if (std::isnan(vertex.height))
        MAT::WriteGridPoint(position, vertex.place.imag(), vertex.place.real());
    else
        MAT::WriteGridPoint(position, vertex.place.imag(), vertex.place.real(), vertex.height, heightKind);
    return position;
}

double CalcArea(const std::vector<VertexT>& ring)
{
    double sum = 0;
    for (size_t i = 2; i < ring.size(); ++i)
        sum += Cross(ring[i - 1].place - ring[0].place, ring[i].place - ring[0].place);
    return std::abs(sum) / 2;
}

// From west to east, so that only edges side by side are compared
void CheckBoundaryCrossing(const BoundaryT& boundary)
{
    constexpr double LEAST_AREA = 0.0001;
    const auto& ring = boundary.vertices;
    std::vector<EdgeT> edges;
    for (size_t i = 0; i < ring.size(); ++i)
        edges.push_back({ring[i].place, ring[(i + 1) % ring.size()].place, i});
    std::ranges::sort(edges, {}, &EdgeT::West);
    for (auto a = edges.begin(); a != edges.end(); ++a) {
        for (auto b = a + 1; b != edges.end() && b->West() <= a->East() + MAT::SAME_PLACE; ++b) {
            const size_t apart = std::max(a->index, b->index) - std::min(a->index, b->index);
            if (apart != 1 && apart != ring.size() - 1 && Meet(*a, *b))
                throw FaultT{FaultT::BadBoundary};
        }
    }
    if (!(CalcArea(ring) >= LEAST_AREA))
        throw FaultT{FaultT::BadBoundary};
}

double CalcScaleFactor(const BoundaryT& boundary, KindT kind)
{
    constexpr PlaceT REACH{50, 50};
    const auto centroid = CalcCentroid(boundary.vertices);
    const double height = boundary.vertices.front().height;
    const auto from = boundary.ToPosition({centroid - REACH, height});
    const auto to = boundary.ToPosition({centroid + REACH, height});
    return CalcDistance(from, to) / CalcDistance(from, to, kind);
}
} // namespace COG
