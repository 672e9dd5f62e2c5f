#pragma once

#include "Shapecalc/Segment.h"

namespace GMP {
class CircularArcC : public SegmentC {
public:
    explicit CircularArcC(const SpatialReferencePtrT& reference = nullptr) : SegmentC(reference) {}
    ResultT Create() override;

    // Original format 1. Both ends' distances from the centre may differ by the tolerance; equal ends: full circle.
    ResultT Create(const Point3DC& from, const Point3DC& to, const Point3DC& centre, bool clockwise, double tolerance);

    // 2: at most half a circle; the radius's sign does not count
    ResultT Create(const Point3DC& from, const Point3DC& to, double radius, bool clockwise);

    // 4: through a point between the ends
    ResultT Create(const Point3DC& from, const Point3DC& mid, const Point3DC& to);

    // 5: fitted into the tangents a–pi–b, which give it its ends
    ResultT Create(const Point3DC& a, const Point3DC& pi, const Point3DC& b, double radius);

    // Negative when counter-clockwise
    double GetRadius() const { return IsEmpty() || m_bClockwise ? m_dRadius : -m_dRadius; }
    bool IsClockwise() const { return m_bClockwise; }
    const Point3DC& GetCenterPoint() const { return m_oCentre; }

    // (0, 2π]
    double GetCentralAngle() const { return m_dAngle; }

    // The point given in format 4, else empty
    const Point3DC& GetMidPoint() const { return m_oMid; }

    // Whether the end tangents intersect; not from half a circle on
    ResultT CalculatePI() { return m_oPi.IsEmpty() ? E_NO_RESULT : 0; }
    const Point3DC& GetPIPoint() const { return m_oPi; }

    // 0 when empty
    int GetOriginalFormat() const { return m_iFormat; }

    TypeT GetGeometryType() const override { return GT_ARC; }
    void SetEmpty() override;
    void SetSpatialReference(const RefCountPtrC<SpatialReferenceC>& reference) override;
    RefCountPtrC<GeometryBaseC> Clone() const override;
    void Save(std::vector<std::byte>& out) const override;
    ResultT Load(std::span<const std::byte>& in) override;
    double GetFromRadius() const override { return GetRadius(); }
    double GetToRadius() const override { return GetRadius(); }
    double GetTurn() const override { return m_bClockwise ? -m_dAngle : m_dAngle; }
    double GetSweptArea() const override;

protected:
    ResultT Remap(const PointMapC& map) override;
    PlaceC GetPlace(double along) const override;
    bool ContinuesOn() const override { return true; }
    unsigned GetPieceCount() const override;
    bool FindFoot(double x, double y, double& along, double& offset) const override;
    ResultT FindExtendedFoot(double x, double y, int extension, double& along, double& offset) const override;
    bool Refit() override;

private:
    // Sets ends and shape; the definition is the caller's.
    void Build(const Point3DC& from, const Point3DC& to, double radius, bool clockwise, double fromDir, double angle);
    ResultT BuildFromRadius(const Point3DC& from, const Point3DC& to, double radius, bool clockwise, bool large);
    ResultT BuildThrough(const Point3DC& from, const Point3DC& mid, const Point3DC& to);

    // The angle from the start to the foot, (−π, π], and the offset; false for the centre
    bool FindOnCircle(double x, double y, double& angle, double& offset) const;

    double m_dRadius = GetQuietNAN4Double();
    double m_dAngle = GetQuietNAN4Double();
    double m_dTolerance = 0;
    int m_iFormat = 0;
    bool m_bClockwise = false;
    Point3DC m_oCentre;
    Point3DC m_oMid;
    Point3DC m_oPi;

    // The image of the arc's middle after projecting: in other coordinates an arc is no circle, this brings it back.
    VertexC m_oImage;
};
} // namespace GMP
