#pragma once

#include "Shapecalc/Geometry.h"
#include "Shapecalc/Point3D.h"

namespace GMP {
// Point and unit normal; derivable
class PlaneC : public GeometryC {
public:
    explicit PlaneC(const SpatialReferencePtrT& reference = nullptr) : GeometryC(reference) {}

    // The normal keeps its sign.
    ResultT Create(const Point3DC& point, const VectorC& normal);
    ResultT QueryNormal(VectorC& normal) const;
    const Point3DC& GetFromPoint() const { return m_oPoint; }
    virtual ResultT ProjectPointToPlane(const Point3DC& point, Point3DC& foot) const;

    TypeT GetGeometryType() const override { return GT_PLANE; }
    bool IsEmpty() const override { return m_oPoint.IsEmpty(); }
    void SetEmpty() override { m_oPoint.SetEmpty(); }
    RefCountPtrC<GeometryBaseC> Clone() const override { return new PlaneC(*this); }
    void Save(std::vector<std::byte>& out) const override;
    ResultT Load(std::span<const std::byte>& in) override;

    // Perpendicular, vertical or horizontal; never negative
    ResultT GetClosestDistance(const Point3DC& point, double& distance, Dimension dim) const override;

protected:
    ResultT Remap(const PointMapC& map) override;

private:
    // Along the normal, NaN when a coordinate is missing
    double GetHeightAbove(const VertexC& point) const;

    Point3DC m_oPoint;
    VectorC m_oNormal;
};
} // namespace GMP
