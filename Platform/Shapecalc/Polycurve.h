#pragma once

#include "Shapecalc/Geometry.h"
#include "Toolbox/RefCounter.h"

namespace GMP {
class Area2DC;
class PathC;
class Point3DC;
class PolycurveC;
class Polyline2DC;
class Polyline3DC;
class RingCollectionC;
class SegmentC;
class SegmentCollectionC;
} // namespace GMP

namespace GMP {
// Reached by dynamic_cast from any polyline or area
class SegmentCollectionC {
public:
    virtual ~SegmentCollectionC() = default;

    virtual unsigned GetSegmentCount() const = 0;

    // Shared, not a copy
    virtual ResultT GetSegment(unsigned index, RefCountPtrC<SegmentC>& segment) const = 0;

    // Copies, appends
    virtual ResultT AddSegment(const SegmentC& segment) = 0;
};

// Ordered elements without gap; a path got from a polyline may be held in a RefCountPtrC
class PathC : public RefCountC, public SegmentCollectionC {
public:
    unsigned GetSegmentCount() const override;
    ResultT GetSegment(unsigned index, RefCountPtrC<SegmentC>& segment) const override;
    ResultT AddSegment(const SegmentC& segment) override;
    double GetLength() const;
    const Point3DC& GetFromPoint() const;
    const Point3DC& GetToPoint() const;
};
class PolycurveC : public GeometryC, public SegmentCollectionC {
public:
    explicit PolycurveC(const SpatialReferencePtrT& = nullptr);
    unsigned GetSegmentCount() const override;
    ResultT GetSegment(unsigned index, RefCountPtrC<SegmentC>& segment) const override;
    ResultT AddSegment(const SegmentC& segment) override;
    unsigned GetPathCount() const;
    const PathC* GetPath(unsigned index) const;
    void AddPath(const PathC& path);
    double GetLength() const;
    const Point3DC& GetFromPoint() const;
    const Point3DC& GetToPoint() const;
    double GetFromDir() const;
    double GetToDir() const;
    ResultT GetSegmentAtDistance(double distance, RefCountPtrC<SegmentC>& segment, unsigned& index,
                                 double& startDistance) const;
    ResultT ComputePointAlongCurve(double distance, double offset, Point3DC& point, int projectionType = PT_CURVE,
                                   int extension = SE_NONE,
                                   // Both as in SegmentC
                                   double* direction = nullptr, double* radius = nullptr) const;

    ResultT ProjectPointToCurve(const Point3DC& point, int projectionType, Point3DC& foot, int extension = SE_NONE,
                                double* along = nullptr, double* offset = nullptr, double* direction = nullptr) const;
};
class Polyline2DC : public PolycurveC {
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
    explicit Polyline2DC(const SpatialReferencePtrT& = nullptr);
};

// Its own elements are the plan
class Polyline3DC : public PolycurveC {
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
    explicit Polyline3DC(const SpatialReferencePtrT& = nullptr);

    RefCountPtrC<Polyline2DC> GetHorizontalAlignment() const;
    RefCountPtrC<Polyline2DC> GetVerticalAlignment() const;
};

// Every path is a closed ring
class Area2DC : public PolycurveC {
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
    explicit Area2DC(const SpatialReferencePtrT& = nullptr);

    const RingCollectionC& GetRingCollection() const;
    double GetArea() const;
    double GetPerimeter() const;
};
class RingCollectionC {
public:
    unsigned GetCount() const;
    const PathC* GetRing(unsigned index) const;
    double GetArea() const;
};
} // namespace GMP
