#pragma once

#include "Shapecalc/Geometry.h"

namespace GMP {
class MultipointC;
class Point3DC;
} // namespace GMP

namespace GMP {
// Points with an enabled flag, in order
class MultipointC : public GeometryC {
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
    explicit MultipointC(const SpatialReferencePtrT& = nullptr);

    void AddPoint(const Point3DC& point, bool enabled = true);
    void RemovePoint(unsigned index);
    void SetPoint(unsigned index, const Point3DC& point);
    unsigned GetPointCount() const;
    unsigned GetEnabledPointCount() const;
    ResultT GetPoint(unsigned index, Point3DC& point) const;
    bool IsEnabled(unsigned index) const;
    void SetEnabled(unsigned index, bool enabled);
};
} // namespace GMP
