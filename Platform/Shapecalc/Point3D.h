#pragma once

#include "Shapecalc/Geometry.h"
#include "Shapecalc/RefCount.h"

#include <cstdint>
#include <vector>

namespace GMP {
class Point3DC;
class VectorC;
class VertexC;
} // namespace GMP

namespace GMP {
// Value; empty = x and y NaN
class VertexC {
public:
    VertexC();
    VertexC(double x, double y, double z = GetQuietNAN4Double());
    double GetX() const;
    double GetY() const;
    double GetZ() const;
    void SetX(double);
    void SetY(double);
    void SetZ(double);
    void SetCoords(double x, double y, double z);
    void GetCoords(double& x, double& y, double& z) const;

    // Unique id of the job point, 0 none
    std::uint32_t GetID() const;
    void SetID(std::uint32_t id);

    virtual bool IsEmpty() const;
    virtual void SetEmpty();
    virtual ~VertexC();
};
class Point3DC : public GeometryC, public VertexC {
public:
    TypeT GetGeometryType() const override;
    GMP::RefCountPtrC<GMP::GeometryBaseC> Clone() const override;
    void Save(std::vector<std::byte>&) const override;
    ResultT Load(std::span<const std::byte>&) override;
    ResultT Move(const TranslationC&) override;
    ResultT Rotate(const RotationC&, const Point3DC* centre = nullptr) override;
    ResultT Transform(const TransformationC&) override;
    explicit Point3DC(const SpatialReferencePtrT& = nullptr);
    Point3DC(double x, double y, double z = GetQuietNAN4Double());
    explicit Point3DC(const VertexC& vertex);
    const VertexC& GetVertex() const;
    bool IsEmpty() const override;
    void SetEmpty() override;
};
using Point3DCollectionC = std::vector<Point3DC>;

// Value
class VectorC {
public:
    VectorC(double x = 0, double y = 0, double z = 0);
    VectorC(const VertexC& from, const VertexC& to);
    double GetX() const;
    double GetY() const;
    double GetZ() const;
    double GetLength() const;
    VectorC Normalized() const;

    // Clockwise from +y, [0, 2π); NaN for a vertical vector
    double GetAzimuth() const;

    // Angle from +z, 0 … π; NaN for length 0 or a missing height
    double GetInclination() const;
};
} // namespace GMP
