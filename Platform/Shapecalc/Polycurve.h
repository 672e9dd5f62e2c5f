#pragma once

#include "Shapecalc/CurveIndex.h"
#include "Shapecalc/Geometry.h"
#include "Shapecalc/Segment.h"

#include <memory>
#include <vector>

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
class PathC : public RefCountC, public SegmentCollectionC, private SegmentOwnerI {
public:
    PathC() = default;
    PathC(const PathC& other);
    PathC& operator=(const PathC& other);
    ~PathC() override;

    unsigned GetSegmentCount() const override { return static_cast<unsigned>(m_aSegments.size()); }
    ResultT GetSegment(unsigned index, RefCountPtrC<SegmentC>& segment) const override;

    // For a quick look; the index must exist.
    const SegmentC& operator[](std::size_t index) const { return *m_aSegments[index]; }

    // E_DEGENERATE when the element starts more than 1 mm from the path's end
    ResultT AddSegment(const SegmentC& segment) override;

    double GetLength() const { return m_aStarts.back(); }

    // Where an element begins, along the path; for the number of elements the path's length
    double GetStartDistance(unsigned index) const
    {
        return m_aStarts[std::min<std::size_t>(index, m_aSegments.size())];
    }
    const Point3DC& GetFromPoint() const;
    const Point3DC& GetToPoint() const;

private:
    friend class PolycurveC;
    friend class Area2DC;
    friend class MultipointCurveC;

    void SegmentChanged(std::size_t index) override;
    bool Continues(const SegmentC& segment) const;
    void Append(RefCountPtrC<SegmentC> segment);
    void Clear();

    // The element at a distance; at a joint the following one
    std::size_t FindSegment(double distance) const;

    // Positive when the path runs counter-clockwise
    double GetSignedArea() const;

    CurveIndexC::SegmentsT m_aSegments;

    // Where each element begins, and the length
    std::vector<double> m_aStarts = {0};
    CurveIndexC m_oIndex;
};

class PolycurveC : public GeometryC, public SegmentCollectionC {
public:
    explicit PolycurveC(const SpatialReferencePtrT& reference = nullptr);
    PolycurveC(const PolycurveC& other);
    PolycurveC& operator=(const PolycurveC& other);
    PolycurveC& operator=(PolycurveC&& other) noexcept;

    // Elements are counted over all paths, lengths leave gaps out.
    unsigned GetSegmentCount() const override;
    ResultT GetSegment(unsigned index, RefCountPtrC<SegmentC>& segment) const override;

    // Continues the last path or begins a new one, when the element starts more than 1 mm from its end.
    ResultT AddSegment(const SegmentC& segment) override;

    unsigned GetPathCount() const { return static_cast<unsigned>(m_paPaths->size()); }
    const PathC* GetPath(unsigned index) const;
    void AddPath(const PathC& path);
    double GetLength() const;
    const Point3DC& GetFromPoint() const;
    const Point3DC& GetToPoint() const;
    double GetFromDir() const;
    double GetToDir() const;
    ResultT GetSegmentAtDistance(double distance, RefCountPtrC<SegmentC>& segment, unsigned& index,
                                 double& startDistance) const;

    // Both as in SegmentC. Outside a corner the corner itself is the foot.
    ResultT ComputePointAlongCurve(double distance, double offset, Point3DC& point, int projectionType = PT_CURVE,
                                   int extension = SE_NONE, double* direction = nullptr,
                                   double* radius = nullptr) const;
    ResultT ProjectPointToCurve(const Point3DC& point, int projectionType, Point3DC& foot, int extension = SE_NONE,
                                double* along = nullptr, double* offset = nullptr, double* direction = nullptr) const;

    bool IsEmpty() const override { return GetSegmentCount() == 0; }
    void SetEmpty() override { m_paPaths->clear(); }
    void SetSpatialReference(const SpatialReferencePtrT& reference) override;
    void Save(std::vector<std::byte>& out) const override;
    ResultT GetClosestDistance(const Point3DC& point, double& distance, Dimension dim) const override;
    ResultT GetEnvelope(EnvelopeC& envelope) const override;

protected:
    ResultT Remap(const PointMapC& map) override;

    // Whether paths have a corner where their end meets their start
    virtual bool IsClosed() const { return false; }

    void SavePaths(std::vector<std::byte>& out) const;
    bool LoadPaths(std::span<const std::byte>& in);

private:
    friend class Polyline3DC;
    using PathsT = std::vector<RefCountPtrC<PathC>>;

    // A path, and where it begins along the whole
    struct PlaceC {
        const PathC* path;
        double start;
    };
    PlaceC FindPath(double distance) const;
    ResultT ComputeAtX(double x, double offset, Point3DC& point, int extension, double* direction,
                       double* radius) const;
    ResultT ProjectAlongY(const Point3DC& point, Point3DC& foot, int extension, double* along, double* offset,
                          double* direction) const;
    const SegmentC* FindAtX(double x, double& start) const;
    const SegmentC* GetEndSegment(bool last) const;

    // Shared by a polyline in space and its plan
    std::shared_ptr<PathsT> m_paPaths;
};

class Polyline2DC : public PolycurveC {
public:
    explicit Polyline2DC(const SpatialReferencePtrT& reference = nullptr) : PolycurveC(reference) {}
    TypeT GetGeometryType() const override { return GT_POLYLINE2D; }
    RefCountPtrC<GeometryBaseC> Clone() const override { return new Polyline2DC(*this); }
    ResultT Load(std::span<const std::byte>& in) override;

private:
    friend class Polyline3DC;
};

// Its own elements are the plan. The profile has the distance from the start as x and the height as y.
class Polyline3DC : public PolycurveC {
public:
    explicit Polyline3DC(const SpatialReferencePtrT& reference = nullptr);
    Polyline3DC(const Polyline3DC& other);
    Polyline3DC& operator=(const Polyline3DC& other);
    Polyline3DC& operator=(Polyline3DC&& other) noexcept;

    // The live parts, never null and always the same objects
    RefCountPtrC<Polyline2DC> GetHorizontalAlignment() const { return m_poPlan; }
    RefCountPtrC<Polyline2DC> GetVerticalAlignment() const { return m_poProfile; }

    TypeT GetGeometryType() const override { return GT_POLYLINE3D; }
    RefCountPtrC<GeometryBaseC> Clone() const override { return new Polyline3DC(*this); }
    void SetEmpty() override;
    void SetSpatialReference(const SpatialReferencePtrT& reference) override;
    void Save(std::vector<std::byte>& out) const override;
    ResultT Load(std::span<const std::byte>& in) override;

protected:
    ResultT Remap(const PointMapC& map) override;

private:
    RefCountPtrC<Polyline2DC> m_poPlan;
    RefCountPtrC<Polyline2DC> m_poProfile;
};

// The rings of an area: the first outside, the others round holes
class RingCollectionC {
public:
    virtual ~RingCollectionC() = default;
    virtual unsigned GetCount() const = 0;
    virtual const PathC* GetRing(unsigned index) const = 0;

    // Without the holes, never negative
    virtual double GetArea() const = 0;
};

// Every path is a closed ring
class Area2DC : public PolycurveC, public RingCollectionC {
public:
    explicit Area2DC(const SpatialReferencePtrT& reference = nullptr) : PolycurveC(reference) {}
    unsigned GetCount() const override { return GetPathCount(); }
    const PathC* GetRing(unsigned index) const override { return GetPath(index); }
    double GetArea() const override;
    double GetPerimeter() const { return GetLength(); }

    TypeT GetGeometryType() const override { return GT_AREA2D; }
    RefCountPtrC<GeometryBaseC> Clone() const override { return new Area2DC(*this); }
    ResultT Load(std::span<const std::byte>& in) override;

protected:
    bool IsClosed() const override { return true; }
};
} // namespace GMP
