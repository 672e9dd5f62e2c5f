#include "Shapecalc/TriangleMesh.h"

namespace GMP {
using namespace Plan;

namespace {
// Metres by which a position may miss a triangle: positions on an edge belong to both sides.
constexpr double EDGE = 1e-9;

// Metres beyond which there is no place, only damage
constexpr double FARTHEST = 1e12;
} // namespace

ResultT TriangleMeshC::Complete()
{
    std::size_t kept = 0;
    for (CornersT corners : triangles) {
        for (const std::uint32_t corner : corners) {
            if (corner >= nodes.size())
                return E_DEGENERATE;
            const NodeC& node = nodes[corner];
            if (std::isnan(node.x + node.y + node.z))
                return E_EMPTY;
            if (std::abs(node.x) > FARTHEST || std::abs(node.y) > FARTHEST)
                return E_DEGENERATE;
        }
        const NodeC &a = nodes[corners[0]], &b = nodes[corners[1]], &c = nodes[corners[2]];
        const double area = GetSpan(a, b, c.x, c.y);
        const double longest = std::max(
            {std::hypot(b.x - a.x, b.y - a.y), std::hypot(c.x - b.x, c.y - b.y), std::hypot(a.x - c.x, a.y - c.y)});
        if (std::abs(area) <= EDGE * longest)
            continue;
        if (area < 0)
            std::swap(corners[1], corners[2]);
        triangles[kept++] = corners;
    }
    triangles.resize(kept);
    triangles.shrink_to_fit();
    neighbours.clear();
    BuildGrid();
    return 0;
}

std::uint32_t TriangleMeshC::GetColumn(double x) const
{
    return static_cast<std::uint32_t>(std::clamp((x - m_oBox.xMin) / m_dCell, 0.0, m_uColumns - 1.0));
}
std::uint32_t TriangleMeshC::GetRow(double y) const
{
    return static_cast<std::uint32_t>(std::clamp((y - m_oBox.yMin) / m_dCell, 0.0, m_uRows - 1.0));
}

// Row by row only the cells that the triangle reaches: long thin ones would fill too many otherwise.
template <class Visit>
void TriangleMeshC::VisitCells(const CornersT& corners, Visit&& visit) const
{
    const NodeC* p[] = {&nodes[corners[0]], &nodes[corners[1]], &nodes[corners[2]]};
    const double margin = 2 * EDGE + 1e-15 * (std::abs(p[0]->x) + std::abs(p[0]->y));
    const double low = std::min({p[0]->y, p[1]->y, p[2]->y}) - margin;
    const double high = std::max({p[0]->y, p[1]->y, p[2]->y}) + margin;
    for (std::uint32_t row = GetRow(low), last = GetRow(high); row <= last; ++row) {
        const double bottom = std::max(m_oBox.yMin + row * m_dCell - margin, low);
        const double top = std::min(m_oBox.yMin + (row + 1) * m_dCell + margin, high);
        double left = std::numeric_limits<double>::infinity(), right = -left;
        for (int i = 0; i < 3; ++i) {
            const NodeC &a = *p[i], &b = *p[(i + 1) % 3];
            if (a.y >= bottom && a.y <= top)
                left = std::min(left, a.x), right = std::max(right, a.x);
            for (const double y : {bottom, top}) {
                if ((a.y < y) == (b.y < y))
                    continue;
                const double x = a.x + (b.x - a.x) * ((y - a.y) / (b.y - a.y));
                left = std::min(left, x), right = std::max(right, x);
            }
        }
        if (left > right)
            continue;
        for (std::uint32_t column = GetColumn(left - margin), end = GetColumn(right + margin); column <= end; ++column)
            visit(static_cast<std::size_t>(row) * m_uColumns + column);
    }
}

void TriangleMeshC::BuildGrid()
{
    m_oBox = BoxC();
    m_aCells.clear();
    m_aItems.clear();
    if (triangles.empty())
        return;
    for (const CornersT& corners : triangles) {
        for (const std::uint32_t corner : corners)
            m_oBox.Add(VecC{nodes[corner].x, nodes[corner].y});
    }
    const double width = m_oBox.xMax - m_oBox.xMin, height = m_oBox.yMax - m_oBox.yMin;
    const double count = static_cast<double>(triangles.size());
    m_dCell = std::max({std::sqrt(width * height / count), width / count, height / count});
    for (;; m_dCell *= 2) {
        m_uColumns = static_cast<std::uint32_t>(width / m_dCell) + 1;
        m_uRows = static_cast<std::uint32_t>(height / m_dCell) + 1;
        m_aCells.assign(static_cast<std::size_t>(m_uColumns) * m_uRows + 2, 0);
        const std::size_t limit = 8 * triangles.size() + 64;
        std::size_t total = 0;
        for (const CornersT& corners : triangles) {
            VisitCells(corners, [&](std::size_t cell) { ++m_aCells[cell + 2], ++total; });
            if (total > limit)
                break;
        }
        if (total <= limit || m_aCells.size() <= 3) {
            m_aItems.resize(total);
            break;
        }
    }
    for (std::size_t i = 1; i < m_aCells.size(); ++i)
        m_aCells[i] += m_aCells[i - 1];
    for (std::uint32_t i = 0; i < triangles.size(); ++i)
        VisitCells(triangles[i], [&](std::size_t cell) { m_aItems[m_aCells[cell + 1]++] = i; });
    m_aCells.pop_back();
}

bool TriangleMeshC::Connect()
{
    // The sides that leave from each node
    struct SideC {
        std::uint32_t low, high, triangle, side;
    };
    std::vector<std::uint32_t> starts(nodes.size() + 2, 0);
    const auto getSide = [&](std::uint32_t triangle, std::uint32_t side) {
        const std::uint32_t a = triangles[triangle][side], b = triangles[triangle][(side + 1) % 3];
        return SideC{std::min(a, b), std::max(a, b), triangle, side};
    };
    const auto count = static_cast<std::uint32_t>(triangles.size());
    for (std::uint32_t i = 0; i < count; ++i) {
        for (std::uint32_t side = 0; side < 3; ++side)
            ++starts[getSide(i, side).low + 2];
    }
    for (std::size_t i = 1; i < starts.size(); ++i)
        starts[i] += starts[i - 1];
    std::vector<std::uint32_t> sides(3 * static_cast<std::size_t>(count));
    for (std::uint32_t i = 0; i < count; ++i) {
        for (std::uint32_t side = 0; side < 3; ++side)
            sides[starts[getSide(i, side).low + 1]++] = 3 * i + side;
    }
    std::vector<CornersT> found(count, {NONE, NONE, NONE});
    for (std::size_t node = 0; node < nodes.size(); ++node) {
        const auto begin = sides.begin() + starts[node], end = sides.begin() + starts[node + 1];
        const auto other = [&](std::uint32_t side) { return getSide(side / 3, side % 3).high; };
        std::sort(begin, end, [&](auto a, auto b) { return other(a) < other(b); });
        for (auto it = begin; it != end;) {
            const auto next = std::find_if(it, end, [&](auto side) { return other(side) != other(*it); });
            if (next - it > 2)
                return false;
            if (next - it == 2) {
                found[it[0] / 3][it[0] % 3] = it[1] / 3;
                found[it[1] / 3][it[1] % 3] = it[0] / 3;
            }
            it = next;
        }
    }
    neighbours = std::move(found);
    return true;
}

bool TriangleMeshC::Contains(std::uint32_t triangle, const VertexC& v) const
{
    const CornersT& corners = triangles[triangle];
    for (int i = 0; i < 3; ++i) {
        const NodeC &a = nodes[corners[i]], &b = nodes[corners[(i + 1) % 3]];
        const double span = GetSpan(a, b, v.GetX(), v.GetY());
        if (!(span >= 0) && !(span >= -EDGE * std::hypot(b.x - a.x, b.y - a.y)))
            return false;
    }
    return true;
}

double TriangleMeshC::GetHeight(std::uint32_t triangle, const VertexC& v) const
{
    const CornersT& corners = triangles[triangle];
    const NodeC &a = nodes[corners[0]], &b = nodes[corners[1]], &c = nodes[corners[2]];
    const double area = GetSpan(a, b, c.x, c.y);
    const double toB = GetSpan(c, a, v.GetX(), v.GetY()) / area, toC = GetSpan(a, b, v.GetX(), v.GetY()) / area;
    return a.z + toB * (b.z - a.z) + toC * (c.z - a.z);
}

std::uint32_t TriangleMeshC::Find(const VertexC& v) const
{
    const double x = v.GetX(), y = v.GetY();
    if (!(x >= m_oBox.xMin - EDGE && x <= m_oBox.xMax + EDGE && y >= m_oBox.yMin - EDGE && y <= m_oBox.yMax + EDGE))
        return NONE;
    const std::size_t cell = static_cast<std::size_t>(GetRow(y)) * m_uColumns + GetColumn(x);
    for (std::uint32_t i = m_aCells[cell]; i < m_aCells[cell + 1]; ++i) {
        if (Contains(m_aItems[i], v))
            return m_aItems[i];
    }
    return NONE;
}
} // namespace GMP
