#pragma once

#include "Shapecalc/Geometry.h"

namespace GMP {
class PlaneC;
class Point3DC;
class VectorC;
} // namespace GMP

namespace GMP {
// Point and unit normal; derivable
class PlaneC : public GeometryC {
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
    explicit PlaneC(const SpatialReferencePtrT& = nullptr);

    ResultT Create(const Point3DC& point, const VectorC& normal);
    ResultT QueryNormal(VectorC& normal) const;
    const Point3DC& GetFromPoint() const;
    virtual ResultT ProjectPointToPlane(const Point3DC& point, Point3DC& foot) const;
};
} // namespace GMP
