#pragma once

#include "Shapecalc/Segment.h"

#include <memory>

namespace GMP {
class PathC;

// Straight pieces from point to point. Repeated points are kept and give no piece.
class MultipointCurveC : public SegmentC {
public:
    explicit MultipointCurveC(const SpatialReferencePtrT& reference = nullptr) : SegmentC(reference) {}

    // First and last become from and to point
    ResultT Create(const Point3DCollectionC& all);
    ResultT Create() override;

    // The height counts too: the first and the last piece have it.
    void SetFromPoint(const Point3DC& p) override;
    void SetToPoint(const Point3DC& p) override;

    // The inner points only
    unsigned GetPointCount() const { return static_cast<unsigned>(m_aInner.size()); }
    ResultT GetPoint(unsigned index, Point3DC& point) const;

    TypeT GetGeometryType() const override { return GT_MULTIPOINT_CURVE; }
    RefCountPtrC<GeometryBaseC> Clone() const override { return new MultipointCurveC(*this); }
    void Save(std::vector<std::byte>& out) const override;
    ResultT Load(std::span<const std::byte>& in) override;
    void SetEmpty() override;
    void SetSpatialReference(const RefCountPtrC<SpatialReferenceC>& reference) override;
    double GetTurn() const override { return GetQuietNAN4Double(); }
    double GetSweptArea() const override;
    ResultT GetEnvelope(EnvelopeC& envelope) const override;

protected:
    ResultT Remap(const PointMapC& map) override;
    PlaceC GetPlace(double along) const override;
    unsigned GetPieceCount() const override;
    std::vector<double> GetCorners() const override;
    double GetHeight(double along) const override;
    bool FindFoot(double x, double y, double& along, double& offset) const override;
    bool FindX(double x, double low, double high, double& along) const override;
    bool Refit() override;

private:
    Point3DCollectionC GetAllPoints() const;

    Point3DCollectionC m_aInner;

    // Never changed once built, so that copies may share it
    std::shared_ptr<const PathC> m_poPieces;
};
} // namespace GMP
