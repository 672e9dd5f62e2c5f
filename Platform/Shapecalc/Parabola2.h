#pragma once

#include "Shapecalc/Segment.h"

namespace GMP {
// Vertical parabola in a profile, K = x length / change of slope
class Parabola2C : public SegmentC {
public:
    explicit Parabola2C(const SpatialReferencePtrT& reference = nullptr) : SegmentC(reference) {}
    ResultT Create() override;

    // K: sag positive, crest negative
    ResultT Create(const Point3DC& from, const Point3DC& to, double parameter);

    // Slopes. The ends stay as given.
    ResultT Create(const Point3DC& from, const Point3DC& to, double gradeIn, double gradeOut);

    // Starts along from–pi, ends in to
    ResultT Create(const Point3DC& from, const Point3DC& pi, const Point3DC& to);

    // X length, centred on pi in the grades a–pi–b
    ResultT Create(const Point3DC& a, const Point3DC& pi, const Point3DC& b, double length);

    double GetParameter() const { return m_dParameter; }
    double GetGradeIn() const { return m_dGradeIn; }
    double GetGradeOut() const { return m_dGradeOut; }
    ResultT CalculatePI() { return m_oPi.IsEmpty() ? E_NO_RESULT : 0; }
    const Point3DC& GetPIPoint() const { return m_oPi; }

    TypeT GetGeometryType() const override { return GT_PARABOLA2; }
    RefCountPtrC<GeometryBaseC> Clone() const override { return new Parabola2C(*this); }
    void Save(std::vector<std::byte>& out) const override;
    ResultT Load(std::span<const std::byte>& in) override;
    void SetEmpty() override;

    // By curvature, positive on a crest
    double GetFromRadius() const override { return GetRadius(m_dGradeIn); }
    double GetToRadius() const override { return GetRadius(m_dGradeOut); }
    double GetTurn() const override { return GetToDir() - GetFromDir(); }

protected:
    ResultT Remap(const PointMapC& map) override;
    PlaceC GetPlace(double along) const override;
    unsigned GetPieceCount() const override;
    bool FindX(double x, double low, double high, double& along) const override;
    bool Refit() override;

private:
    double GetRadius(double slope) const;

    // Along the curve from the start to an x counted from there
    double GetCurveLength(double x) const;
    double GetWidth() const { return GetToPoint().GetX() - GetFromPoint().GetX(); }

    double m_dParameter = GetQuietNAN4Double();
    double m_dGradeIn = GetQuietNAN4Double();
    double m_dGradeOut = GetQuietNAN4Double();
    Point3DC m_oPi;
};
} // namespace GMP
