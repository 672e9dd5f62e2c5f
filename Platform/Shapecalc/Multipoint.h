#pragma once

#include "Shapecalc/Geometry.h"
#include "Shapecalc/Point3D.h"

namespace GMP {
// Points with an enabled flag, in order. An index past the end changes nothing.
class MultipointC : public GeometryC {
public:
    explicit MultipointC(const SpatialReferencePtrT& reference = nullptr) : GeometryC(reference) {}
    void AddPoint(const Point3DC& point, bool enabled = true);
    void RemovePoint(unsigned index);
    void SetPoint(unsigned index, const Point3DC& point);
    unsigned GetPointCount() const { return static_cast<unsigned>(m_aItems.size()); }
    unsigned GetEnabledPointCount() const;
    ResultT GetPoint(unsigned index, Point3DC& point) const;
    bool IsEnabled(unsigned index) const { return index < m_aItems.size() && m_aItems[index].enabled; }
    void SetEnabled(unsigned index, bool enabled);

    TypeT GetGeometryType() const override { return GT_MULTIPOINT; }
    bool IsEmpty() const override { return m_aItems.empty(); }
    void SetEmpty() override { m_aItems.clear(); }
    RefCountPtrC<GeometryBaseC> Clone() const override { return new MultipointC(*this); }
    void Save(std::vector<std::byte>& out) const override;
    ResultT Load(std::span<const std::byte>& in) override;
    ResultT GetClosestDistance(const Point3DC& point, double& distance, Dimension dim) const override;
    ResultT GetEnvelope(EnvelopeC& envelope) const override;

protected:
    ResultT Remap(const PointMapC& map) override;

private:
    struct ItemC {
        Point3DC point;
        bool enabled = true;
    };
    std::vector<ItemC> m_aItems;
};
} // namespace GMP
