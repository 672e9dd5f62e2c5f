#include "Shapecalc/TerrainModel.h"

#include "Shapecalc/Envelope.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Polycurve.h"
#include "Shapecalc/Stream.h"
#include "Shapecalc/TriangleMesh.h"

#include <unordered_map>

namespace GMP {
using MeshT = TriangleMeshC;

namespace {
Point3DC MakePoint(const MeshT::NodeC& node)
{
    Point3DC point(node.x, node.y, node.z);
    point.SetID(node.id);
    return point;
}
} // namespace

bool TriangleC::Contains(const VertexC& vertex) const
{
    return m_poMesh && m_poMesh->Contains(m_uIndex, vertex);
}

ResultT TriangleC::GetNodes(Point3DC& a, Point3DC& b, Point3DC& c) const
{
    if (IsEmpty())
        return E_EMPTY;
    const auto& corners = m_poMesh->triangles[m_uIndex];
    a = MakePoint(m_poMesh->nodes[corners[0]]);
    b = MakePoint(m_poMesh->nodes[corners[1]]);
    c = MakePoint(m_poMesh->nodes[corners[2]]);
    return 0;
}

ResultT TriangleC::GetEdges(std::array<TriangleEdgeC, 3>& edges) const
{
    if (IsEmpty())
        return E_EMPTY;
    const auto& corners = m_poMesh->triangles[m_uIndex];
    for (unsigned i = 0; i < 3; ++i) {
        const unsigned side = 2 - i;
        edges[i].m_oFrom = MakePoint(m_poMesh->nodes[corners[(side + 1) % 3]]);
        edges[i].m_oTo = MakePoint(m_poMesh->nodes[corners[side]]);
        edges[i].m_oTriangle = *this;
        edges[i].m_uSide = side;
    }
    return 0;
}

ResultT TriangleEdgeC::GetLeftTriangle(TriangleC& neighbour) const
{
    const auto& mesh = m_oTriangle.m_poMesh;
    if (!mesh)
        return E_EMPTY;
    const std::uint32_t index =
        mesh->neighbours.empty() ? MeshT::NONE : mesh->neighbours[m_oTriangle.m_uIndex][m_uSide];
    if (index == MeshT::NONE)
        return E_NO_RESULT;
    neighbour.m_uIndex = index;
    neighbour.m_poMesh = mesh;
    return 0;
}

ResultT TriangleC::DropPoint(const VertexC& vertex, double& height, bool extend, TriangleC* found) const
{
    if (IsEmpty() || std::isnan(vertex.GetX() + vertex.GetY()))
        return E_EMPTY;
    if (!extend && !Contains(vertex))
        return E_NO_RESULT;
    height = m_poMesh->GetHeight(m_uIndex, vertex);
    if (found)
        *found = *this;
    return 0;
}

ResultT TriangleC::QueryNormal(VectorC& normal) const
{
    Point3DC a, b, c;
    if (const ResultT result = GetNodes(a, b, c); result != 0)
        return result;
    const VectorC u(a, b), v(a, c);
    normal = VectorC(u.GetY() * v.GetZ() - u.GetZ() * v.GetY(), u.GetZ() * v.GetX() - u.GetX() * v.GetZ(),
                     u.GetX() * v.GetY() - u.GetY() * v.GetX())
                 .Normalized();
    return 0;
}

TerrainModelC::TerrainModelC(const SpatialReferencePtrT& reference)
    : GeometryC(reference), m_poMesh(std::make_shared<MeshT>())
{}

ResultT TerrainModelC::SetTriangles(Point3DCollectionC nodes, std::vector<std::array<std::uint32_t, 3>> triangles)
{
    const auto mesh = std::make_shared<MeshT>();
    mesh->nodes.reserve(nodes.size());
    for (const Point3DC& node : nodes)
        mesh->nodes.push_back({node.GetX(), node.GetY(), node.GetZ(), node.GetID()});
    Point3DCollectionC().swap(nodes); // the grid needs the memory
    mesh->triangles = std::move(triangles);
    const ResultT result = mesh->Complete();
    if (result == 0)
        m_poMesh = mesh;
    return result;
}

void TerrainModelC::SetEmpty()
{
    m_poMesh = std::make_shared<MeshT>();
}

std::uint32_t TerrainModelC::GetTriangleCount() const
{
    return static_cast<std::uint32_t>(m_poMesh->triangles.size());
}

ResultT TerrainModelC::GetTriangle(std::uint32_t index, TriangleC& triangle) const
{
    if (index >= GetTriangleCount())
        return E_NO_RESULT;
    triangle.m_poMesh = m_poMesh;
    triangle.m_uIndex = index;
    return 0;
}

bool TerrainModelC::HasTriangleTopology() const
{
    return !m_poMesh->neighbours.empty();
}

ResultT TerrainModelC::BuildTriangleTopology()
{
    if (IsEmpty())
        return E_EMPTY;
    if (HasTriangleTopology())
        return 0;
    const auto mesh = std::make_shared<MeshT>(*m_poMesh);
    if (!mesh->Connect())
        return E_DEGENERATE;
    m_poMesh = mesh;
    return 0;
}

ResultT TerrainModelC::GetTriangleByPos(const VertexC& position, TriangleC& triangle, bool search) const
{
    if (IsEmpty() || std::isnan(position.GetX() + position.GetY()))
        return E_EMPTY;
    if (triangle.m_poMesh == m_poMesh) {
        if (triangle.Contains(position))
            return 0;
        if (HasTriangleTopology()) {
            for (const std::uint32_t next : m_poMesh->neighbours[triangle.m_uIndex]) {
                if (next != MeshT::NONE && m_poMesh->Contains(next, position))
                    return triangle.m_uIndex = next, 0;
            }
        }
    }
    const std::uint32_t index = search ? m_poMesh->Find(position) : MeshT::NONE;
    return index == MeshT::NONE ? E_NO_RESULT : GetTriangle(index, triangle);
}

ResultT TerrainModelC::DropPoint(const VertexC& position, double& height, bool, TriangleC* found) const
{
    if (found) {
        const ResultT result = GetTriangleByPos(position, *found);
        return result == 0 ? found->DropPoint(position, height) : result;
    }
    if (IsEmpty() || std::isnan(position.GetX() + position.GetY()))
        return E_EMPTY;
    const std::uint32_t index = m_poMesh->Find(position);
    if (index == MeshT::NONE)
        return E_NO_RESULT;
    height = m_poMesh->GetHeight(index, position);
    return 0;
}

ResultT TerrainModelC::GetBoundary(Area2DC& boundary) const
{
    if (!HasTriangleTopology())
        return IsEmpty() ? E_EMPTY : E_NO_RESULT;
    const MeshT& mesh = *m_poMesh;
    std::unordered_multimap<std::uint32_t, std::uint32_t> sides; // from node to node
    for (std::uint32_t i = 0; i < GetTriangleCount(); ++i) {
        for (unsigned side = 0; side < 3; ++side) {
            if (mesh.neighbours[i][side] == MeshT::NONE)
                sides.emplace(mesh.triangles[i][side], mesh.triangles[i][(side + 1) % 3]);
        }
    }
    std::vector<Area2DC> rings;
    while (!sides.empty()) {
        Area2DC ring(GetSpatialReference());
        for (auto it = sides.begin(); it != sides.end();) {
            const auto [from, to] = *it;
            sides.erase(it);
            ring.AddSegment(LineC(MakePoint(mesh.nodes[from]), MakePoint(mesh.nodes[to])));
            it = sides.find(to);
        }
        rings.push_back(std::move(ring));
    }
    // The outside first
    std::vector<std::pair<double, const Area2DC*>> order;
    for (const Area2DC& ring : rings)
        order.emplace_back(-ring.GetArea(), &ring);
    std::stable_sort(order.begin(), order.end(), [](auto& a, auto& b) { return a.first < b.first; });
    boundary.SetEmpty();
    boundary.SetSpatialReference(GetSpatialReference());
    for (const auto& [area, ring] : order)
        boundary.AddPath(*ring->GetPath(0));
    return 0;
}

ResultT TerrainModelC::GetClosestDistance(const Point3DC& point, double& distance, Dimension dim) const
{
    double height = 0;
    const ResultT result = DropPoint(point, height);
    if (result != 0 || dim == DIM_SPACE)
        return result != 0 ? result : E_NO_RESULT;
    if (dim == DIM_HEIGHT && std::isnan(point.GetZ()))
        return E_EMPTY;
    distance = dim == DIM_PLAN ? 0 : std::abs(point.GetZ() - height);
    return 0;
}

ResultT TerrainModelC::GetEnvelope(EnvelopeC& envelope) const
{
    if (IsEmpty())
        return E_EMPTY;
    const Plan::BoxC& box = m_poMesh->GetBox();
    envelope.SetSpatialReference(GetSpatialReference());
    envelope.SetCoords(box.xMin, box.yMin, box.xMax, box.yMax);
    return 0;
}

ResultT TerrainModelC::Remap(const PointMapC& map)
{
    if (IsEmpty())
        return E_EMPTY;
    const auto mesh = std::make_shared<MeshT>(*m_poMesh);
    for (auto& node : mesh->nodes) {
        VertexC image(node.x, node.y, node.z);
        if (const ResultT result = map.apply(image); result != 0)
            return result;
        image.GetCoords(node.x, node.y, node.z);
    }
    if (const ResultT result = mesh->Complete(); result != 0)
        return result;
    if (HasTriangleTopology() && !mesh->Connect())
        return E_DEGENERATE;
    m_poMesh = mesh;
    return 0;
}

void TerrainModelC::Save(std::vector<std::byte>& out) const
{
    const MeshT& mesh = *m_poMesh;
    out.reserve(out.size() + 32 + mesh.nodes.size() * Stream::VERTEX_SIZE + mesh.triangles.size() * 12);
    Stream::PutHeader(out, *this);
    Stream::Put(out, static_cast<std::uint32_t>(mesh.nodes.size()));
    Stream::Put(out, GetTriangleCount());
    Stream::Put(out, HasTriangleTopology());
    for (const auto& node : mesh.nodes) {
        for (const double value : {node.x, node.y, node.z})
            Stream::Put(out, value);
        Stream::Put(out, node.id);
    }
    for (const auto& corners : mesh.triangles) {
        for (const std::uint32_t corner : corners)
            Stream::Put(out, corner);
    }
}

ResultT TerrainModelC::Load(std::span<const std::byte>& in)
{
    return Stream::LoadInto(*this, in, [](TerrainModelC& model, auto& rest) {
        std::uint32_t nodeCount = 0, triangleCount = 0;
        bool bTopology = false;
        if (!Stream::TakeAll(rest, nodeCount, triangleCount, bTopology) ||
            nodeCount * std::uint64_t(Stream::VERTEX_SIZE) + triangleCount * std::uint64_t(12) > rest.size())
            return false;
        const auto mesh = std::make_shared<MeshT>();
        mesh->nodes.resize(nodeCount);
        for (auto& node : mesh->nodes)
            Stream::TakeAll(rest, node.x, node.y, node.z, node.id);
        mesh->triangles.resize(triangleCount);
        for (auto& corners : mesh->triangles)
            Stream::TakeAll(rest, corners[0], corners[1], corners[2]);
        if (mesh->Complete() != 0 || (bTopology && !mesh->Connect()))
            return false;
        model.m_poMesh = mesh;
        return true;
    });
}
} // namespace GMP
