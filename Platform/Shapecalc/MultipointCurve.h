#pragma once

#include "Shapecalc/Geometry.h"
#include "Shapecalc/Point3D.h"
#include "Shapecalc/Segment.h"

namespace GMP {
class MultipointCurveC;
}

namespace GMP {
// Straight pieces
class MultipointCurveC : public SegmentC {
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
    explicit MultipointCurveC(const SpatialReferencePtrT& = nullptr);

    // First and last become from and to point
    ResultT Create() override;
    ResultT Create(const Point3DCollectionC& all);

    // The inner points only
    unsigned GetPointCount() const;
    ResultT GetPoint(unsigned index, Point3DC& point) const;
};
} // namespace GMP
