#pragma once

#include "Applications/Common/SurfacesVolumes/Kernel/Predicates.h"

#include <array>

namespace TRI {
// Indexes of nodes, counter-clockwise
using TriangleT = std::array<int, 3>;

// A Delaunay triangulation while it is being made. A triangle is three consecutive directed edges; nodes are indexes of
// the places, which must outlive it.
class MeshC {
public:
    // The hull as ComputeConvexHull gives it, and all distinct nodes, with the hull's
    MeshC(std::span<const PlaceT>, std::span<const int> hull, std::span<const int> nodes);

    // Makes the sides of the closed polygon edges, and answers the triangles within. Throws EdgeMeetsBoundary when a
    // side crosses another or passes through a node.
    std::vector<TriangleT> CutOut(std::span<const int> polygon);

private:
    static constexpr int NONE = -1;
    struct EdgeT {
        int from;
        int twin = NONE; // the same edge in the neighbour triangle
        bool isConstrained = false;
    };
    using EndsT = std::pair<int, int>;

    static int Next(int edge) { return edge % 3 == 2 ? edge - 2 : edge + 1; }
    static int Previous(int edge) { return edge % 3 == 0 ? edge + 2 : edge - 1; }
    int From(int edge) const { return m_vecEdges[edge].from; }
    int To(int edge) const { return From(Next(edge)); }
    int Apex(int edge) const { return From(Previous(edge)); }
    int Twin(int edge) const { return m_vecEdges[edge].twin; }
    int Turn(int a, int b, int c) const { return Orientation(m_oPlaces[a], m_oPlaces[b], m_oPlaces[c]); }
    bool Cross(EndsT, EndsT) const;
    int CountEdges() const { return static_cast<int>(m_vecEdges.size()); }

    int AddTriangle(int a, int b, int c);
    void SetFrom(int edge, int node);
    void Link(int edge, int twin);
    void Flip(int edge);
    bool IsIllegal(int edge) const;
    void LegalizeAll();

    int Locate(int node, int start) const;
    void InsertNode(int node, int edge);
    void SplitTriangle(int edge, int node);
    void SplitEdge(int edge, int node);
    int SplitHalf(int edge, int node);

    template <class F>
    int FindAround(int node, const F& isWanted) const;
    int FindEdge(EndsT) const;
    std::vector<EndsT> FindCrossedEdges(EndsT side) const;
    void ConstrainEdge(EndsT side);
    std::vector<bool> FindOutside() const;

    const std::span<const PlaceT> m_oPlaces;
    std::vector<EdgeT> m_vecEdges;

    // For each node one edge that leaves it
    std::vector<int> m_vecLeaving;

    // Edges that wait to be legalised
    std::vector<int> m_vecSuspects;
};
} // namespace TRI
