#pragma once

#include "Shapecalc/Geometry.h"

namespace GMP {
class EnvelopeC;
class VertexC;
} // namespace GMP

namespace GMP {
// Empty by default
class EnvelopeC : public GeometryC {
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
    explicit EnvelopeC(const SpatialReferencePtrT& = nullptr);

    EnvelopeC(double xMin, double yMin, double xMax, double yMax);
    void SetCoords(double xMin, double yMin, double xMax, double yMax);
    double GetXMin() const;
    double GetYMin() const;
    double GetXMax() const;
    double GetYMax() const;
    double GetXCenter() const;
    double GetYCenter() const;
    double GetWidth() const;
    double GetHeight() const;
    ResultT Union(const EnvelopeC& other);
    ResultT Union(const VertexC& vertex);
    bool Overlaps(const EnvelopeC& other) const;
    bool Contains(const VertexC& vertex) const;
};
} // namespace GMP
