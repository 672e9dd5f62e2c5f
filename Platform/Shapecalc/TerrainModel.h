#pragma once

#include "Shapecalc/Geometry.h"
#include "Shapecalc/Point3D.h"

#include <array>
#include <cstdint>
#include <vector>

namespace GMP {
class Area2DC;
class TerrainModelC;
class TriangleC;
class TriangleEdgeC;
} // namespace GMP

namespace GMP {
// Value: small handle on a triangle of a model, or empty
class TriangleC {
public:
    // In plan, edges included
    bool IsEmpty() const;
    void SetEmpty();
    bool operator==(const TriangleC&) const;
    bool Contains(const VertexC& vertex) const;

    ResultT GetNodes(Point3DC& a, Point3DC& b, Point3DC& c) const;
    ResultT GetEdges(std::array<TriangleEdgeC, 3>& edges) const;
    ResultT DropPoint(const VertexC& vertex, double& height, bool extend = false, TriangleC* found = nullptr) const;

    // Unit, upwards
    ResultT QueryNormal(VectorC& normal) const;
};

class TriangleEdgeC {
public:
    const Point3DC& GetFromPoint() const;
    const Point3DC& GetToPoint() const;
    ResultT GetLeftTriangle(TriangleC& neighbour) const;
};
class TerrainModelC : public GeometryC {
public:
    TypeT GetGeometryType() const override;
    GMP::RefCountPtrC<GMP::GeometryBaseC> Clone() const override;
    void Save(std::vector<std::byte>&) const override;
    ResultT Load(std::span<const std::byte>&) override;
    ResultT Move(const TranslationC&) override;
    ResultT Rotate(const RotationC&, const Point3DC* centre = nullptr) override;
    ResultT Transform(const TransformationC&) override;
    bool IsEmpty() const override;
    void SetEmpty() override;
    explicit TerrainModelC(const SpatialReferencePtrT& = nullptr);
    ResultT SetTriangles(Point3DCollectionC nodes, std::vector<std::array<std::uint32_t, 3>> triangles);
    std::uint32_t GetTriangleCount() const;
    ResultT GetTriangle(std::uint32_t index, TriangleC& triangle) const;
    bool HasTriangleTopology() const;
    ResultT BuildTriangleTopology();

    // Search false: only the triangle passed in and its neighbours
    ResultT GetTriangleByPos(const VertexC& position, TriangleC& triangle, bool search = true) const;

    ResultT DropPoint(const VertexC& position, double& height, bool extend = false, TriangleC* found = nullptr) const;
    ResultT GetBoundary(Area2DC& boundary) const;
};
} // namespace GMP
