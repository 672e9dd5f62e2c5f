#pragma once

#include "Shapecalc/Plan.h"
#include "Shapecalc/Point3D.h"

#include <array>
#include <cstdint>
#include <vector>

namespace GMP {
// The triangles of a terrain model with a grid that finds them. Corners run counter-clockwise.
class TriangleMeshC {
public:
    static constexpr std::uint32_t NONE = 0xFFFFFFFF;
    struct NodeC {
        double x, y, z;
        std::uint32_t id;
    };
    using CornersT = std::array<std::uint32_t, 3>;

    std::vector<NodeC> nodes;
    std::vector<CornersT> triangles;

    // [i]: over the side from corner i to the next; empty without topology
    std::vector<CornersT> neighbours;

    // Turns clockwise triangles round, drops those without area and builds the grid.
    ResultT Complete();

    // False when an edge has more than two triangles
    bool Connect();

    bool Contains(std::uint32_t triangle, const VertexC& v) const;
    double GetHeight(std::uint32_t triangle, const VertexC& v) const;

    // NONE outside the model
    std::uint32_t Find(const VertexC& v) const;

    const Plan::BoxC& GetBox() const { return m_oBox; }

private:
    // What the corner to the left of a side spans with it, double the area
    double GetSpan(const NodeC& a, const NodeC& b, double x, double y) const
    {
        return (b.x - a.x) * (y - a.y) - (b.y - a.y) * (x - a.x);
    }
    void BuildGrid();
    template <class Visit>
    void VisitCells(const CornersT& corners, Visit&& visit) const;
    std::uint32_t GetColumn(double x) const;
    std::uint32_t GetRow(double y) const;

    // The triangles of cell i are m_aItems[m_aCells[i]] … m_aItems[m_aCells[i + 1] - 1].
    Plan::BoxC m_oBox;
    double m_dCell = 1;
    std::uint32_t m_uColumns = 0;
    std::uint32_t m_uRows = 0;
    std::vector<std::uint32_t> m_aCells;
    std::vector<std::uint32_t> m_aItems;
};
} // namespace GMP
