#pragma once

#include "Shapecalc/Geometry.h"
#include "Shapecalc/Segment.h"

namespace GMP {
class CircularArcC;
class Point3DC;
} // namespace GMP

namespace GMP {
class CircularArcC : public SegmentC {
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
    explicit CircularArcC(const SpatialReferencePtrT& = nullptr);
    ResultT Create() override;

    // Original format 1
    ResultT Create(const Point3DC& from, const Point3DC& to, const Point3DC& centre, bool clockwise, double tolerance);

    // 2
    ResultT Create(const Point3DC& from, const Point3DC& to, double radius, bool clockwise);

    // 4
    ResultT Create(const Point3DC& from, const Point3DC& mid, const Point3DC& to);

    // 5, fitted into the tangents a–pi–b
    ResultT Create(const Point3DC& a, const Point3DC& pi, const Point3DC& b, double radius);

    // (0, 2π]
    double GetRadius() const;
    bool IsClockwise() const;
    const Point3DC& GetCenterPoint() const;
    double GetCentralAngle() const;

    const Point3DC& GetMidPoint() const;
    ResultT CalculatePI();
    const Point3DC& GetPIPoint() const;
    int GetOriginalFormat() const;
};
} // namespace GMP
