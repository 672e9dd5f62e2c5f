#pragma once

#include "Shapecalc/Segment.h"

namespace GMP {
enum SpiralSubTypeT { SST_ENTRY = 0, SST_EXIT = 1, SST_ENTRY_TWO_RADII = 2, SST_EXIT_TWO_RADII = 3 };

// A transition curve: the curvature grows from start to end (entry) or falls (exit). Radii and length are positive,
// signs of radii don't count. Between two points the shape is scaled to meet both, by a thousandth at most.
class SpiralC : public SegmentC {
public:
    explicit SpiralC(const SpatialReferencePtrT& reference = nullptr) : SegmentC(reference) {}
    ResultT Create() override;
    ResultT CreateEntry(const Point3DC& from, double direction, double radius, double length, bool clockwise);
    ResultT CreateEntry(const Point3DC& from, double direction, double startRadius, double endRadius, double length,
                        bool clockwise);
    ResultT CreateEntry(const Point3DC& from, const Point3DC& to, double radius, double length, bool clockwise);
    ResultT CreateEntry(const Point3DC& from, const Point3DC& to, double startRadius, double endRadius, double length,
                        bool clockwise);
    ResultT CreateExit(const Point3DC& from, double direction, double radius, double length, bool clockwise);
    ResultT CreateExit(const Point3DC& from, double direction, double startRadius, double endRadius, double length,
                       bool clockwise);
    ResultT CreateExit(const Point3DC& from, const Point3DC& to, double radius, double length, bool clockwise);
    ResultT CreateExit(const Point3DC& from, const Point3DC& to, double startRadius, double endRadius, double length,
                       bool clockwise);

    SpiralSubTypeT GetSpiralSubType() const { return m_oShape.subType; }
    bool IsClockwise() const { return m_oShape.clockwise; }

    // Where the end tangents intersect, without height; empty when they don't
    const Point3DC& GetPIPoint() const { return m_oPi; }

    // The curve's true radius, NaN at a straight end
    ResultT CalcRadiusAtDist(double& radius, double distance) const;

    void SetEmpty() override;
    void SetSpatialReference(const RefCountPtrC<SpatialReferenceC>& reference) override;
    void Save(std::vector<std::byte>& out) const override;
    ResultT Load(std::span<const std::byte>& in) override;
    double GetFromRadius() const override { return GetSigned(m_oShape.startRadius); }
    double GetToRadius() const override { return GetSigned(m_oShape.endRadius); }
    double GetTurn() const override;

protected:
    ResultT Remap(const PointMapC& map) override;
    PlaceC GetPlace(double along) const override;
    unsigned GetPieceCount() const override { return m_uPieces; }
    bool Refit() override;

private:
    // What defines the form; a straight end has no radius.
    struct ShapeC {
        SpiralSubTypeT subType = SST_ENTRY;
        double startRadius = GetQuietNAN4Double();
        double endRadius = GetQuietNAN4Double();
        double length = GetQuietNAN4Double();
        bool clockwise = false;
    };

    ResultT BuildFromDirection(const Point3DC& from, double direction, const ShapeC& shape);
    ResultT BuildBetween(const Point3DC& from, const Point3DC& to, const ShapeC& shape);
    bool Prepare(const ShapeC& shape);
    ResultT Take(const SpiralC& built);
    void Complete(double direction, double scale);
    double GetSigned(double radius) const { return m_oShape.clockwise ? radius : -radius; }

    // In the curve's own frame: from the origin along x, turning to the left
    PlaceC GetOwnPlace(double along) const;
    PlaceC GetCubicPlace(double along) const;
    PlaceC GetParabolaPlace(double distance) const;
    double GetAngle(double along) const;
    double GetCurvature(double along) const;

    ShapeC m_oShape;
    Point3DC m_oPi;
    double m_dScale = 1;

    // The curvature as a polynomial of the part of the length; the cubic parabola takes it for its second derivative.
    double m_aCurvature[4] = {};
    bool m_bCubic = false;
    unsigned m_uPieces = 1;

    // Places at equal distances in the own frame, from which the rest is integrated
    std::vector<PlaceC> m_aNodes;
};

class ClothoidC : public SpiralC {
public:
    explicit ClothoidC(const SpatialReferencePtrT& reference = nullptr) : SpiralC(reference) {}
    TypeT GetGeometryType() const override { return GT_CLOTHOID; }
    RefCountPtrC<GeometryBaseC> Clone() const override { return new ClothoidC(*this); }
};

// Cubic parabola over the tangent at the flatter end
class Parabola3C : public SpiralC {
public:
    explicit Parabola3C(const SpatialReferencePtrT& reference = nullptr) : SpiralC(reference) {}
    TypeT GetGeometryType() const override { return GT_PARABOLA3; }
    RefCountPtrC<GeometryBaseC> Clone() const override { return new Parabola3C(*this); }
};

class BlossC : public SpiralC {
public:
    explicit BlossC(const SpatialReferencePtrT& reference = nullptr) : SpiralC(reference) {}
    TypeT GetGeometryType() const override { return GT_BLOSS; }
    RefCountPtrC<GeometryBaseC> Clone() const override { return new BlossC(*this); }
};
} // namespace GMP
