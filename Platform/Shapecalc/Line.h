#pragma once

#include "Shapecalc/Geometry.h"
#include "Shapecalc/Segment.h"

namespace GMP {
class LineC;
class Point3DC;
} // namespace GMP

namespace GMP {
class LineC : public SegmentC {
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
    explicit LineC(const SpatialReferencePtrT& = nullptr);
    LineC(const Point3DC& from, const Point3DC& to);
    ResultT Create() override;
    ResultT Create(const Point3DC& from, const Point3DC& to);
    ResultT Create(const Point3DC& from, double direction, double distance, double inclination = 0.0);
    double GetDirection() const;
};
} // namespace GMP
