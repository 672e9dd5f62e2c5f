#pragma once

#include "Shapecalc/Geometry.h"

#include <cstdint>
#include <vector>

namespace GMP {
// Value; empty = x and y NaN
class VertexC {
public:
    VertexC() = default;
    VertexC(double x, double y, double z = GetQuietNAN4Double()) : m_dX(x), m_dY(y), m_dZ(z) {}
    VertexC(const VertexC&) = default;
    VertexC& operator=(const VertexC&) = default;
    double GetX() const { return m_dX; }
    double GetY() const { return m_dY; }
    double GetZ() const { return m_dZ; }
    void SetX(double x) { m_dX = x; }
    void SetY(double y) { m_dY = y; }
    void SetZ(double z) { m_dZ = z; }
    void SetCoords(double x, double y, double z) { m_dX = x, m_dY = y, m_dZ = z; }
    void GetCoords(double& x, double& y, double& z) const { x = m_dX, y = m_dY, z = m_dZ; }

    // Unique id of the job point, 0 none
    std::uint32_t GetID() const { return m_uId; }
    void SetID(std::uint32_t id) { m_uId = id; }

    virtual bool IsEmpty() const { return std::isnan(m_dX) && std::isnan(m_dY); }
    virtual void SetEmpty() { *this = VertexC(); }
    virtual ~VertexC() = default;

private:
    double m_dX = GetQuietNAN4Double();
    double m_dY = GetQuietNAN4Double();
    double m_dZ = GetQuietNAN4Double();
    std::uint32_t m_uId = 0;
};

class Point3DC : public GeometryC, public VertexC {
public:
    explicit Point3DC(const SpatialReferencePtrT& reference = nullptr) : GeometryC(reference) {}
    Point3DC(double x, double y, double z = GetQuietNAN4Double()) : VertexC(x, y, z) {}
    explicit Point3DC(const VertexC& vertex) : VertexC(vertex) {}
    const VertexC& GetVertex() const { return *this; }
    bool IsEmpty() const override { return VertexC::IsEmpty(); }
    void SetEmpty() override { VertexC::SetEmpty(); }

    TypeT GetGeometryType() const override { return GT_POINT; }
    RefCountPtrC<GeometryBaseC> Clone() const override;
    void Save(std::vector<std::byte>& out) const override;
    ResultT Load(std::span<const std::byte>& in) override;
    ResultT GetClosestDistance(const Point3DC& point, double& distance, Dimension dim) const override;
    ResultT GetEnvelope(EnvelopeC& envelope) const override;

protected:
    ResultT Remap(const PointMapC& map) override;
};
using Point3DCollectionC = std::vector<Point3DC>;

// Value
class VectorC {
public:
    VectorC(double x = 0, double y = 0, double z = 0) : m_dX(x), m_dY(y), m_dZ(z) {}
    VectorC(const VertexC& from, const VertexC& to);
    double GetX() const { return m_dX; }
    double GetY() const { return m_dY; }
    double GetZ() const { return m_dZ; }
    double GetLength() const;

    // Components NaN for length 0
    VectorC Normalized() const;

    // Clockwise from +y, [0, 2π); NaN for a vertical vector
    double GetAzimuth() const;

    // Angle from +z, 0 … π; NaN for length 0 or a missing height
    double GetInclination() const;

private:
    double m_dX;
    double m_dY;
    double m_dZ;
};
} // namespace GMP
