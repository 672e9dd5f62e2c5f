#pragma once

#include "Shapecalc/Segment.h"

namespace GMP {
class LineC : public SegmentC {
public:
    explicit LineC(const SpatialReferencePtrT& reference = nullptr) : SegmentC(reference) {}
    LineC(const Point3DC& from, const Point3DC& to) { Create(from, to); }
    ResultT Create() override;

    // Equal points give a line of length 0 with direction 3π/2
    ResultT Create(const Point3DC& from, const Point3DC& to);

    // Horizontal distance, negative runs backwards; the end gets its height by the tangent of the inclination.
    ResultT Create(const Point3DC& from, double direction, double distance, double inclination = 0.0);

    double GetDirection() const { return GetFromDir(); }

    TypeT GetGeometryType() const override { return GT_LINE; }
    RefCountPtrC<GeometryBaseC> Clone() const override;
    void Save(std::vector<std::byte>& out) const override;
    ResultT Load(std::span<const std::byte>& in) override;
    double GetSweptArea() const override { return 0; }

protected:
    ResultT Remap(const PointMapC& map) override;
    PlaceC GetPlace(double along) const override;
    bool FindFoot(double x, double y, double& along, double& offset) const override;
    bool FindX(double x, double low, double high, double& along) const override;
    ResultT FindExtendedFoot(double x, double y, int extension, double& along, double& offset) const override;
    bool Refit() override;

private:
    double m_dUnitX = 0;
    double m_dUnitY = 0;
};
} // namespace GMP
