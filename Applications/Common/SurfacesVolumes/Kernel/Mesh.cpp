#include "Applications/Common/SurfacesVolumes/Kernel/Mesh.h"

#include <algorithm>
#include <bit>
#include <deque>
#include <random>

namespace TRI {
namespace {
using ErrorT = TriangulationErrorC;

// The bits of x and y in turn: places with near keys are mostly near each other.
std::uint64_t Interleave(std::uint64_t x, std::uint64_t y)
{
    std::uint64_t key = 0;
    for (int bit = 0; bit < 16; ++bit)
        key |= (x >> bit & 1) << 2 * bit | (y >> bit & 1) << (2 * bit + 1);
    return key;
}

// In rounds of growing random samples, which keeps the flips few; within a round from neighbour to neighbour, which
// keeps the walks short. The same points always come in the same order.
std::vector<int> OrderForInsertion(std::span<const PlaceT> places, std::span<const int> nodes)
{
    const auto [west, east] = std::ranges::minmax(places, {}, &PlaceT::x);
    const auto [south, north] = std::ranges::minmax(places, {}, &PlaceT::y);
    const auto cell = std::max(east.x - west.x, north.y - south.y) / 0xFFFF + 1;
    std::mt19937_64 random;
    std::vector<std::pair<std::uint64_t, int>> keyed;
    for (const int node : nodes) {
        const std::uint64_t round = 32 - std::countr_zero(random()) / 2;
        const auto key = Interleave((places[node].x - west.x) / cell, (places[node].y - south.y) / cell);
        keyed.emplace_back(round << 32 | key, node);
    }
    std::ranges::sort(keyed);
    std::vector<int> order;
    for (const auto& [key, node] : keyed)
        order.push_back(node);
    return order;
}
} // namespace

MeshC::MeshC(std::span<const PlaceT> places, std::span<const int> hull, std::span<const int> nodes)
    : m_oPlaces(places), m_vecLeaving(places.size(), NONE)
{
    m_vecEdges.reserve(6 * nodes.size());
    for (std::size_t i = 2; i < hull.size(); ++i) {
        const int edge = AddTriangle(hull[0], hull[i], hull[i - 1]);
        if (edge > 0)
            Link(edge + 2, edge - 3);
    }
    LegalizeAll();
    int last = hull[0];
    for (const int node : OrderForInsertion(places, nodes)) {
        if (m_vecLeaving[node] != NONE)
            continue;
        InsertNode(node, Locate(node, m_vecLeaving[last]));
        last = node;
    }
}

// --- Topology

// Answers its first edge.
int MeshC::AddTriangle(int a, int b, int c)
{
    for (const int node : {a, b, c}) {
        m_vecLeaving[node] = CountEdges();
        m_vecEdges.push_back({node});
    }
    return CountEdges() - 3;
}

void MeshC::SetFrom(int edge, int node)
{
    m_vecEdges[edge].from = node;
    m_vecLeaving[node] = edge;
}

void MeshC::Link(int edge, int twin)
{
    m_vecEdges[edge].twin = twin;
    if (twin != NONE)
        m_vecEdges[twin].twin = edge;
}

// The edge and its twin become outer sides of the quadrilateral; the edges before them are the new diagonal.
void MeshC::Flip(int edge)
{
    const int twin = Twin(edge), before = Previous(edge), twinBefore = Previous(twin);
    const auto takeOver = [this](int heir, const EdgeT& side) {
        m_vecLeaving[To(heir)] = Next(heir);
        SetFrom(heir, side.from);
        Link(heir, side.twin);
        m_vecEdges[heir].isConstrained = side.isConstrained;
    };
    takeOver(edge, m_vecEdges[twinBefore]);
    takeOver(twin, m_vecEdges[before]);
    Link(before, twinBefore);
    m_vecEdges[before].isConstrained = m_vecEdges[twinBefore].isConstrained = false;
}

bool MeshC::IsIllegal(int edge) const
{
    return Twin(edge) != NONE && !m_vecEdges[edge].isConstrained &&
           IsInCircle(m_oPlaces[From(edge)], m_oPlaces[To(edge)], m_oPlaces[Apex(edge)], m_oPlaces[Apex(Twin(edge))]);
}

void MeshC::LegalizeAll()
{
    for (int first = 0; first < CountEdges(); ++first) {
        for (m_vecSuspects.push_back(first); !m_vecSuspects.empty();) {
            const int edge = m_vecSuspects.back(), twin = Twin(edge);
            m_vecSuspects.pop_back();
            if (!IsIllegal(edge))
                continue;
            Flip(edge);
            m_vecSuspects.insert(m_vecSuspects.end(), {edge, Next(edge), twin, Next(twin)});
        }
    }
}

// --- Nodes

// Walks to the node's triangle. When the node lies on one of its edges, that is the one answered.
int MeshC::Locate(int node, int start) const
{
    for (int edge = start, steps = 0; edge != NONE && steps <= CountEdges(); ++steps) {
        int found = edge, beyond = NONE;
        for (const int side : {Next(edge), Previous(edge), edge}) {
            const int turn = Turn(From(side), To(side), node);
            if (turn == 0)
                found = side;
            if (turn < 0) {
                beyond = side;
                break;
            }
        }
        if (beyond == NONE)
            return found;
        edge = Twin(beyond);
    }
    throw ErrorT{ErrorT::Inconsistent};
}

// The suspects are the edges that have the new node as their apex.
void MeshC::InsertNode(int node, int edge)
{
    Turn(From(edge), To(edge), node) == 0 ? SplitEdge(edge, node) : SplitTriangle(edge, node);
    while (!m_vecSuspects.empty()) {
        const int suspect = m_vecSuspects.back(), twin = Twin(suspect);
        m_vecSuspects.pop_back();
        if (!IsIllegal(suspect))
            continue;
        Flip(suspect);
        m_vecSuspects.push_back(suspect);
        m_vecSuspects.push_back(Next(twin));
    }
}

void MeshC::SplitTriangle(int edge, int node)
{
    const int next = Next(edge), previous = Previous(edge);
    const int second = AddTriangle(To(edge), Apex(edge), node);
    const int third = AddTriangle(Apex(edge), From(edge), node);
    Link(second, Twin(next));
    Link(third, Twin(previous));
    SetFrom(previous, node);
    Link(next, second + 2);
    Link(second + 1, third + 2);
    Link(third + 1, previous);
    m_vecSuspects = {edge, second, third};
}

void MeshC::SplitEdge(int edge, int node)
{
    const int twin = Twin(edge);
    const int rest = SplitHalf(edge, node);
    if (twin == NONE)
        return;
    Link(edge, SplitHalf(twin, node));
    Link(twin, rest);
}

// The edge now ends at the node. Answers the edge that goes on from there, in a new triangle.
int MeshC::SplitHalf(int edge, int node)
{
    const int next = Next(edge);
    const int rest = AddTriangle(node, To(edge), Apex(edge));
    Link(rest + 1, Twin(next));
    SetFrom(next, node);
    Link(next, rest + 2);
    m_vecSuspects.insert(m_vecSuspects.end(), {Previous(edge), rest + 1});
    return rest;
}

// --- The boundary

bool MeshC::Cross(EndsT a, EndsT b) const
{
    return SegmentsCross(m_oPlaces[a.first], m_oPlaces[a.second], m_oPlaces[b.first], m_oPlaces[b.second]);
}

// Among the edges that leave the node. At the hull the turn goes on the other way round.
template <class F>
int MeshC::FindAround(int node, const F& isWanted) const
{
    const int start = m_vecLeaving[node];
    int edge = start;
    do {
        if (isWanted(edge))
            return edge;
        edge = Twin(Previous(edge));
    } while (edge != NONE && edge != start);
    for (edge = edge == NONE ? Twin(start) : NONE; edge != NONE; edge = Twin(Next(edge))) {
        if (isWanted(Next(edge)))
            return Next(edge);
    }
    return NONE;
}

// In either direction
int MeshC::FindEdge(EndsT ends) const
{
    const int edge = FindAround(ends.first, [&](int e) { return To(e) == ends.second || Apex(e) == ends.second; });
    return edge == NONE || To(edge) == ends.second ? edge : Previous(edge);
}

std::vector<MeshC::EndsT> MeshC::FindCrossedEdges(EndsT side) const
{
    const auto isCrossed = [&](int edge) { return Cross(side, {From(edge), To(edge)}); };
    const int first = FindAround(side.first, [&](int edge) { return isCrossed(Next(edge)); });
    std::vector<EndsT> crossed;
    for (int edge = first == NONE ? NONE : Next(first); edge != NONE && !m_vecEdges[edge].isConstrained;) {
        crossed.emplace_back(From(edge), To(edge));
        const int beyond = Twin(edge);
        if (Apex(beyond) == side.second)
            return crossed;
        edge = isCrossed(Next(beyond)) ? Next(beyond) : isCrossed(Previous(beyond)) ? Previous(beyond) : NONE;
    }
    throw ErrorT{ErrorT::EdgeMeetsBoundary};
}

// Of the edges in the way one is always the diagonal of a convex quadrilateral, and can be flipped.
void MeshC::ConstrainEdge(EndsT side)
{
    std::deque<EndsT> inTheWay;
    if (FindEdge(side) == NONE)
        std::ranges::copy(FindCrossedEdges(side), std::back_inserter(inTheWay));
    for (; !inTheWay.empty(); inTheWay.pop_front()) {
        EndsT ends = inTheWay.front();
        const int edge = FindEdge(ends);
        if (const EndsT diagonal{Apex(edge), Apex(Twin(edge))}; Cross(ends, diagonal)) {
            Flip(edge);
            ends = diagonal;
        }
        if (Cross(ends, side))
            inTheWay.push_back(ends);
    }
    const int edge = FindEdge(side);
    m_vecEdges[edge].isConstrained = true;
    if (Twin(edge) != NONE)
        m_vecEdges[Twin(edge)].isConstrained = true;
}

// By triangle: those that can be reached from the hull without passing a constrained edge
std::vector<bool> MeshC::FindOutside() const
{
    std::vector<bool> isOutside(m_vecEdges.size() / 3);
    std::vector<int> entries;
    for (int edge = 0; edge < CountEdges(); ++edge) {
        if (Twin(edge) == NONE)
            entries.push_back(edge);
    }
    while (!entries.empty()) {
        const int edge = entries.back();
        entries.pop_back();
        if (edge == NONE || m_vecEdges[edge].isConstrained || isOutside[edge / 3])
            continue;
        isOutside[edge / 3] = true;
        entries.insert(entries.end(), {Twin(Next(edge)), Twin(Previous(edge))});
    }
    return isOutside;
}

std::vector<TriangleT> MeshC::CutOut(std::span<const int> polygon)
{
    for (int from = polygon.back(); const int to : polygon)
        ConstrainEdge({std::exchange(from, to), to});
    LegalizeAll();
    const auto isOutside = FindOutside();
    std::vector<TriangleT> triangles;
    for (int edge = 0; edge < CountEdges(); edge += 3) {
        if (!isOutside[edge / 3])
            triangles.push_back({From(edge), To(edge), Apex(edge)});
    }
    return triangles;
}
} // namespace TRI
