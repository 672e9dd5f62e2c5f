#pragma once

#include "Shapecalc/Geometry.h"
#include "Shapecalc/Segment.h"

namespace GMP {
class Parabola2C;
class Point3DC;
} // namespace GMP

namespace GMP {
// Vertical parabola in a profile, K = x length / change of slope
class Parabola2C : public SegmentC {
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
    explicit Parabola2C(const SpatialReferencePtrT& = nullptr);

    ResultT Create() override;

    // K: sag positive, crest negative
    ResultT Create(const Point3DC& from, const Point3DC& to, double parameter);

    // Slopes
    ResultT Create(const Point3DC& from, const Point3DC& to, double gradeIn, double gradeOut);

    // Starts along from–pi, ends in to
    ResultT Create(const Point3DC& from, const Point3DC& pi, const Point3DC& to);

    // X length, centred on pi in the grades a–pi–b
    ResultT Create(const Point3DC& a, const Point3DC& pi, const Point3DC& b, double length);

    double GetParameter() const;
    double GetGradeIn() const;
    double GetGradeOut() const;
    ResultT CalculatePI();
    const Point3DC& GetPIPoint() const;
};
} // namespace GMP
