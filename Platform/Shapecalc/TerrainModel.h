#pragma once

#include "Shapecalc/Geometry.h"
#include "Shapecalc/Point3D.h"

#include <array>
#include <memory>
#include <vector>

namespace GMP {
class Area2DC;
class TriangleEdgeC;
class TriangleMeshC;

// Value: small handle on a triangle of a model, or empty. It shares the triangles and outlives the model.
class TriangleC {
public:
    bool IsEmpty() const { return !m_poMesh; }
    void SetEmpty() { m_poMesh.reset(); }
    bool operator==(const TriangleC& other) const
    {
        return m_poMesh == other.m_poMesh && (IsEmpty() || m_uIndex == other.m_uIndex);
    }

    // In plan, edges included
    bool Contains(const VertexC& vertex) const;

    ResultT GetNodes(Point3DC& a, Point3DC& b, Point3DC& c) const;

    // Clockwise, so that the neighbour lies to the left
    ResultT GetEdges(std::array<TriangleEdgeC, 3>& edges) const;

    // `extend`: also outside the triangle, on its plane
    ResultT DropPoint(const VertexC& vertex, double& height, bool extend = false, TriangleC* found = nullptr) const;

    // Unit, upwards
    ResultT QueryNormal(VectorC& normal) const;

private:
    friend class TerrainModelC;
    friend class TriangleEdgeC;
    std::shared_ptr<const TriangleMeshC> m_poMesh;
    std::uint32_t m_uIndex = 0;
};

class TriangleEdgeC {
public:
    const Point3DC& GetFromPoint() const { return m_oFrom; }
    const Point3DC& GetToPoint() const { return m_oTo; }

    // E_NO_RESULT on the boundary and without topology
    ResultT GetLeftTriangle(TriangleC& neighbour) const;

private:
    friend class TriangleC;
    Point3DC m_oFrom;
    Point3DC m_oTo;
    TriangleC m_oTriangle;
    unsigned m_uSide = 0;
};

// Heights over an area as triangles; holes are allowed.
class TerrainModelC : public GeometryC {
public:
    explicit TerrainModelC(const SpatialReferencePtrT& reference = nullptr);

    // Triangles without plan area are dropped. An index out of range gives E_DEGENERATE.
    ResultT SetTriangles(Point3DCollectionC nodes, std::vector<std::array<std::uint32_t, 3>> triangles);
    std::uint32_t GetTriangleCount() const;
    ResultT GetTriangle(std::uint32_t index, TriangleC& triangle) const;

    // Neighbours and boundary need the topology, heights don't.
    bool HasTriangleTopology() const;

    // Fails when an edge has more than two triangles
    ResultT BuildTriangleTopology();

    // Begins with the triangle passed in. Search false: only that one and its neighbours
    ResultT GetTriangleByPos(const VertexC& position, TriangleC& triangle, bool search = true) const;

    // `found` may hold the last triangle, where the search begins. The model knows no heights outside itself.
    ResultT DropPoint(const VertexC& position, double& height, bool extend = false, TriangleC* found = nullptr) const;

    ResultT GetBoundary(Area2DC& boundary) const;

    TypeT GetGeometryType() const override { return GT_TERRAIN_MODEL; }
    bool IsEmpty() const override { return GetTriangleCount() == 0; }
    void SetEmpty() override;
    RefCountPtrC<GeometryBaseC> Clone() const override { return new TerrainModelC(*this); }
    void Save(std::vector<std::byte>& out) const override;
    ResultT Load(std::span<const std::byte>& in) override;

    // In plan 0 over the model; the height above or below it
    ResultT GetClosestDistance(const Point3DC& point, double& distance, Dimension dim) const override;
    ResultT GetEnvelope(EnvelopeC& envelope) const override;

protected:
    ResultT Remap(const PointMapC& map) override;

private:
    // Replaced as a whole when it changes: handles and copies keep what they have.
    std::shared_ptr<const TriangleMeshC> m_poMesh;
};
} // namespace GMP
