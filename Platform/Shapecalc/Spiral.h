#pragma once

#include "Shapecalc/Geometry.h"
#include "Shapecalc/Segment.h"

namespace GMP {
class BlossC;
class ClothoidC;
class Parabola3C;
class Point3DC;
class SpiralC;
} // namespace GMP

namespace GMP {
enum SpiralSubTypeT { SST_ENTRY = 0, SST_EXIT = 1, SST_ENTRY_TWO_RADII = 2, SST_EXIT_TWO_RADII = 3 };
class SpiralC : public SegmentC {
public:
    explicit SpiralC(const SpatialReferencePtrT& = nullptr);
    ResultT Create() override;
    ResultT CreateEntry(const Point3DC& from, double direction, double radius, double length, bool clockwise);
    ResultT CreateEntry(const Point3DC& from, double direction, double startRadius, double endRadius, double length,
                        bool clockwise);
    ResultT CreateEntry(const Point3DC& from, const Point3DC& to, double radius, double length, bool clockwise);
    ResultT CreateEntry(const Point3DC& from, const Point3DC& to, double startRadius, double endRadius, double length,
                        bool clockwise);
    ResultT CreateExit(const Point3DC& from, double direction, double radius, double length, bool clockwise);
    ResultT CreateExit(const Point3DC& from, double direction, double startRadius, double endRadius, double length,
                       bool clockwise);
    ResultT CreateExit(const Point3DC& from, const Point3DC& to, double radius, double length, bool clockwise);
    ResultT CreateExit(const Point3DC& from, const Point3DC& to, double startRadius, double endRadius, double length,
                       bool clockwise);

    // End tangents' intersection, no height
    SpiralSubTypeT GetSpiralSubType() const;
    bool IsClockwise() const;
    const Point3DC& GetPIPoint() const;

    // NaN at a straight end
    ResultT CalcRadiusAtDist(double& radius, double distance) const;
};

class ClothoidC : public SpiralC {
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
    ResultT Create() override;
    explicit ClothoidC(const SpatialReferencePtrT& = nullptr);
};

// Cubic parabola
class Parabola3C : public SpiralC {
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
    ResultT Create() override;
    explicit Parabola3C(const SpatialReferencePtrT& = nullptr);
};

class BlossC : public SpiralC {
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
    ResultT Create() override;
    explicit BlossC(const SpatialReferencePtrT& = nullptr);
};
} // namespace GMP
