#pragma once

#include "Applications/Common/SurfacesVolumes/Kernel/Mesh.h"

#include <iosfwd>

namespace TRI {
struct StatisticsT {
    std::size_t m_ulTriangles = 0;
    double m_dArea2D = 0, m_dArea3D = 0;
    double m_dPerimeter2D = 0, m_dPerimeter3D = 0;
    double m_dMaxSide2D = 0, m_dMaxSide3D = 0;
    double m_dMinX = 0, m_dMaxX = 0, m_dMinY = 0, m_dMaxY = 0, m_dMinZ = 0, m_dMaxZ = 0;

    // Above height 0
    double m_dVolume = 0;

    bool operator==(const StatisticsT&) const = default;
};

// The parts of a volume: what lies above a height, and what lies below it, which is negative
struct CutFillT {
    double above = 0;
    double below = 0;

    double GetNet() const { return above + below; }
};

// The constrained Delaunay triangulation of points within their boundary. The points are rounded to the grid.
class TriangulationC {
public:
    // The boundary names points by index, in either sense of rotation; without one it is the convex hull. A point on
    // one of its sides becomes a node of it. Throws TriangulationErrorC.
    explicit TriangulationC(std::span<const NodeC> points, std::span<const int> boundary = {});

    // All points as given, also those that no triangle has
    const std::vector<NodeC>& GetNodes() const { return m_vecNodes; }
    const std::vector<TriangleT>& GetTriangles() const { return m_vecTriangles; }
    const std::vector<int>& GetBoundaryNodes() const { return m_vecBoundary; }

    // Of the triangles
    std::size_t GetNumberOfNodes() const { return (m_vecTriangles.size() + m_vecBoundary.size()) / 2 + 1; }

    // Points left out: those at the place of an earlier one, and those outside the boundary
    std::size_t GetNumberOfDuplicates() const { return m_vecNodes.size() - m_ulDistinct; }
    std::size_t GetNumberOutside() const { return m_ulDistinct - GetNumberOfNodes(); }

    StatisticsT GetStatistics() const;
    CutFillT GetCutFill(double height) const;

    // Between the surface and the one that the nodes of its boundary span: a stockpile above its foot
    double GetVolumeToBoundaryBase() const;

private:
    std::vector<NodeC> m_vecNodes;
    std::vector<TriangleT> m_vecTriangles;
    std::vector<int> m_vecBoundary;
    std::size_t m_ulDistinct = 0;
};

// A drawing with one face for each triangle, in a unit of so many metres
void WriteDxf(const TriangulationC&, std::ostream&, double unit);
} // namespace TRI
