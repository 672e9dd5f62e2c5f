#pragma once

#include "Shapecalc/Geometry.h"

namespace GMP {
// A rectangle along the axes, edges included. Empty by default, with NaN for all values.
class EnvelopeC : public GeometryC {
public:
    explicit EnvelopeC(const SpatialReferencePtrT& reference = nullptr) : GeometryC(reference) {}
    EnvelopeC(double xMin, double yMin, double xMax, double yMax) { SetCoords(xMin, yMin, xMax, yMax); }

    // Brings swapped limits into order; any NaN empties the envelope.
    void SetCoords(double xMin, double yMin, double xMax, double yMax);

    double GetXMin() const { return m_dXMin; }
    double GetYMin() const { return m_dYMin; }
    double GetXMax() const { return m_dXMax; }
    double GetYMax() const { return m_dYMax; }
    double GetXCenter() const { return m_dXMin + GetWidth() / 2; }
    double GetYCenter() const { return m_dYMin + GetHeight() / 2; }
    double GetWidth() const { return m_dXMax - m_dXMin; }
    double GetHeight() const { return m_dYMax - m_dYMin; }
    ResultT Union(const EnvelopeC& other);
    ResultT Union(const VertexC& vertex);
    bool Overlaps(const EnvelopeC& other) const;
    bool Contains(const VertexC& vertex) const;

    TypeT GetGeometryType() const override { return GT_ENVELOPE; }
    bool IsEmpty() const override { return std::isnan(m_dXMin); }
    void SetEmpty() override;
    RefCountPtrC<GeometryBaseC> Clone() const override;
    void Save(std::vector<std::byte>& out) const override;
    ResultT Load(std::span<const std::byte>& in) override;

    // In plan only; 0 inside
    ResultT GetClosestDistance(const Point3DC& point, double& distance, Dimension dim) const override;
    ResultT GetEnvelope(EnvelopeC& envelope) const override;

protected:
    ResultT Remap(const PointMapC& map) override;

private:
    double m_dXMin = GetQuietNAN4Double();
    double m_dYMin = GetQuietNAN4Double();
    double m_dXMax = GetQuietNAN4Double();
    double m_dYMax = GetQuietNAN4Double();
};
} // namespace GMP
