#pragma once

#include "Shapecalc/Geometry.h"
#include "Shapecalc/Point3D.h"

#include <vector>

namespace GMP {
class SegmentC;

// Told when an element that it holds changes its shape
class SegmentOwnerI {
public:
    virtual void SegmentChanged(std::size_t index) = 0;

protected:
    ~SegmentOwnerI() = default;
};

// One element of a polyline. Directions count from the x axis, radii are positive for right-hand curves.
class SegmentC : public GeometryC {
public:
    explicit SegmentC(const SpatialReferencePtrT& reference = nullptr)
        : GeometryC(reference), m_oFrom(reference), m_oTo(reference)
    {}

    // Recompute from the defining values; E_EMPTY when there are none
    virtual ResultT Create() = 0;

    const Point3DC& GetFromPoint() const { return m_oFrom; }
    const Point3DC& GetToPoint() const { return m_oTo; }

    // Rebuild the element between its ends; it becomes empty where that is not possible.
    virtual void SetFromPoint(const Point3DC& p);
    virtual void SetToPoint(const Point3DC& p);

    // NaN when empty
    virtual double GetLength() const { return m_dLength; }

    virtual double GetFromDir() const { return m_dFromDir; }
    virtual double GetToDir() const { return m_dToDir; }

    // NaN where the curve is straight
    virtual double GetFromRadius() const { return GetQuietNAN4Double(); }
    virtual double GetToRadius() const { return GetQuietNAN4Double(); }

    // The point at a distance from the start, moved to the right by the offset
    virtual ResultT ComputePointAlongCurve(double distance, double offset, Point3DC& point,
                                           int projectionType = PT_CURVE, int extension = SE_NONE,
                                           double* direction = nullptr, double* radius = nullptr) const;

    // The nearest perpendicular foot. Where it lies beyond the allowed range, only `offset` is answered.
    virtual ResultT ProjectPointToCurve(const Point3DC& point, int projectionType, Point3DC& foot,
                                        int extension = SE_NONE, double* along = nullptr, double* offset = nullptr,
                                        double* direction = nullptr) const;

    // All intersections in their order along this element, `along` being their distances on it. Touching is none.
    ResultT Intersect(const SegmentC& other, Point3DCollectionC& points, int extension = SE_NONE,
                      std::vector<double>* along = nullptr) const;

    // From the start to the end, positive to the left; NaN when the element does not turn one way only
    virtual double GetTurn() const { return 0; }

    // What the line from the start point to a point that walks the element covers, positive to the left
    virtual double GetSweptArea() const;

    bool IsEmpty() const override { return std::isnan(m_dLength); }
    void SetEmpty() override;
    void SetSpatialReference(const RefCountPtrC<SpatialReferenceC>& reference) override;
    ResultT GetClosestDistance(const Point3DC& point, double& distance, Dimension dim) const override;
    ResultT GetEnvelope(EnvelopeC& envelope) const override;

protected:
    // A place on the curve; x and y count from the start point, the curvature is positive to the left
    struct PlaceC {
        double x = 0;
        double y = 0;
        double direction = 0;
        double curvature = 0;
    };

    // Within the element; beyond its ends where ContinuesOn
    virtual PlaceC GetPlace(double along) const = 0;
    virtual bool ContinuesOn() const { return false; }

    // Pieces of equal length of which none turns more than about a quarter radian
    virtual unsigned GetPieceCount() const { return 1; }

    // Where the element has corners, as distances from the start
    virtual std::vector<double> GetCorners() const { return {}; }

    // The nearest foot on the element itself of a point relative to the start point
    virtual bool FindFoot(double x, double y, double& along, double& offset) const;

    // The same with feet beyond the ends where the extension allows them. Else answers only the offset, for its side.
    virtual ResultT FindExtendedFoot(double x, double y, int extension, double& along, double& offset) const;

    // Where the element has this x, between two distances
    virtual bool FindX(double x, double low, double high, double& along) const;

    // Puts a shape between the end points that are already set; false empties it.
    virtual bool Refit() = 0;

    // Whether a distance lies on the element or on the extension
    bool Reaches(double along, int extension) const;

    // Stores what all elements have, and tells the polyline.
    void SetEnds(const Point3DC& from, const Point3DC& to);
    void SetShape(double length, double fromDir, double toDir);
    void ClearShape() { SetShape(GetQuietNAN4Double(), GetQuietNAN4Double(), GetQuietNAN4Double()); }

    // The height lies between those of the ends.
    virtual double GetHeight(double along) const;

    // A point of the element
    Point3DC MakePoint(const PlaceC& place, double along, double offset) const;

private:
    friend class CurveIndexC;
    friend class IntersectionC;
    friend class PathC;
    friend class PolycurveC;

    // The polyline that holds the element. A copy belongs to nobody.
    struct OwnerC {
        SegmentOwnerI* owner = nullptr;
        std::size_t index = 0;
        OwnerC() = default;
        OwnerC(const OwnerC&) {}
        OwnerC& operator=(const OwnerC&) { return *this; }
    };

    void SetEnd(Point3DC& end, const Point3DC& p);
    PlaceC GetExtendedPlace(double along, int extension) const;

    bool FindExtendedX(double x, int extension, double& along) const;

    Point3DC m_oFrom;
    Point3DC m_oTo;
    double m_dLength = GetQuietNAN4Double();
    double m_dFromDir = GetQuietNAN4Double();
    double m_dToDir = GetQuietNAN4Double();
    OwnerC m_oOwner;
};
} // namespace GMP
