#pragma once

#include "Shapecalc/RefCount.h"
#include "Shapecalc/SpatialReference.h" // the default arguments below need the whole class

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <vector>

namespace GMP {
class EnvelopeC;
class Point3DC;
class RotationC;
class TransformationC;
class TranslationC;
class VertexC;

using ResultT = std::int32_t;

// The geometry or an argument is empty or NaN
inline constexpr ResultT E_EMPTY = ResultT(0x80140201);

// Spatial reference missing or of the wrong kind
inline constexpr ResultT E_REFERENCE = ResultT(0x80140210);

// The values define no such element (points coincide or lie on one line, radius too small)
inline constexpr ResultT E_DEGENERATE = ResultT(0x80140212);

// No foot point, no intersection, distance beyond the element
inline constexpr ResultT E_NO_RESULT = ResultT(0x80140213);

// Projecting failed
inline constexpr ResultT E_CONVERSION = ResultT(0x80140214);

// Distances along the x axis (profiles) or along the curve
enum ProjectionTypeT { PT_X_AXIS = 0, PT_CURVE = 2 };

// Where distances and feet beyond the ends count
enum SegmentExtensionT {
    SE_NONE = 0,
    // Straight on along the end tangents
    SE_TANGENT_BOTH = 1,
    SE_TANGENT_BEFORE = 2,
    SE_TANGENT_AFTER = 3,
    // On along the element's own line or circle
    SE_CURVE_BOTH = 4,
    SE_CURVE_BEFORE = 5,
    SE_CURVE_AFTER = 6
};

// Saving and loading, for the job database
class PersistStreamC {
public:
    virtual ~PersistStreamC() = default;

    // Appends
    virtual void Save(std::vector<std::byte>& out) const = 0;

    // Takes its bytes off the front. On failure the object stays as it was.
    virtual ResultT Load(std::span<const std::byte>& in) = 0;
};

// In place; rotation about the centre, or about the origin when it is null
class TransformC {
public:
    virtual ~TransformC() = default;
    virtual ResultT Move(const TranslationC& t) = 0;
    virtual ResultT Rotate(const RotationC& r, const Point3DC* centre = nullptr) = 0;
    virtual ResultT Transform(const TransformationC& t) = 0;
};

class GeometryBaseC : public RefCountC, public PersistStreamC, public TransformC {
public:
    enum TypeT {
        GT_UNKNOWN = 0,
        GT_POINT = 1,
        GT_MULTIPOINT = 2,
        GT_ENVELOPE = 3,
        GT_POLYLINE2D = 4,
        GT_POLYLINE3D = 5,
        GT_AREA2D = 6,
        GT_LINE = 8,
        GT_ARC = 9,
        GT_CLOTHOID = 10,
        GT_PARABOLA2 = 11,
        GT_PARABOLA3 = 12,
        GT_MULTIPOINT_CURVE = 13,
        GT_PLANE = 14,
        GT_TERRAIN_MODEL = 15,
        GT_BLOSS = 19
    };

    virtual TypeT GetGeometryType() const = 0;
    virtual bool IsEmpty() const = 0;

    // Keeps the spatial reference
    virtual void SetEmpty() = 0;

    virtual RefCountPtrC<GeometryBaseC> Clone() const = 0;
};

// A change of coordinates, by which elements rebuild themselves
struct PointMapC {
    std::function<ResultT(VertexC&)> apply;

    // The plan's scale when all shapes in plan stay similar, else NaN
    double scale = GetQuietNAN4Double();
    bool mirrored = false;

    // For profiles, which hold heights without places
    double heightScale = 1;
    double heightShift = 0;
};

using SpatialReferencePtrT = RefCountPtrC<SpatialReferenceC>;
class GeometryC : public GeometryBaseC {
public:
    explicit GeometryC(const SpatialReferencePtrT& reference = nullptr);
    enum Dimension { DIM_HEIGHT = 0, DIM_PLAN = 1, DIM_SPACE = 2 };
    const RefCountPtrC<SpatialReferenceC>& GetSpatialReference() const { return m_poReference; }

    // Leaves the coordinates
    virtual void SetSpatialReference(const RefCountPtrC<SpatialReferenceC>& reference);

    virtual ResultT GetClosestDistance(const Point3DC& point, double& distance, Dimension dim) const;
    virtual ResultT GetEnvelope(EnvelopeC& envelope) const;

    // One metre in the units of the coordinates
    double GetMetre() const;

    // Re-expresses the geometry in the target's coordinates. Without a set the active one serves.
    virtual ResultT Project(const RefCountPtrC<SpatialReferenceC>& target, const GeoTransformationSetC* set);

    ResultT Move(const TranslationC& t) override;
    ResultT Rotate(const RotationC& r, const Point3DC* centre = nullptr) override;
    ResultT Transform(const TransformationC& t) override;

protected:
    // Replaces the defining points by their images; unchanged on failure.
    virtual ResultT Remap(const PointMapC& map) = 0;
    static ResultT RemapPart(GeometryC& part, const PointMapC& map) { return part.Remap(map); }

private:
    SpatialReferencePtrT m_poReference;
};
std::vector<std::byte> SaveGeometry(const GeometryBaseC& geometry);

// Empty pointer when the data are not valid
RefCountPtrC<GeometryBaseC> LoadGeometry(std::span<const std::byte> data);
} // namespace GMP
