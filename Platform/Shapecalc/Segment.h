#pragma once

#include "Shapecalc/Geometry.h"
#include "Shapecalc/Point3D.h"

#include <vector>

namespace GMP {
class SegmentC;
}

namespace GMP {
class SegmentC : public GeometryC {
public:
    explicit SegmentC(const SpatialReferencePtrT& = nullptr);

    // Recompute from the defining values; E_EMPTY when there are none
    virtual ResultT Create() = 0;

    const Point3DC& GetFromPoint() const;
    const Point3DC& GetToPoint() const;
    virtual void SetFromPoint(const Point3DC& p);
    virtual void SetToPoint(const Point3DC& p);

    // NaN when empty
    virtual double GetLength() const;

    virtual double GetFromDir() const;
    virtual double GetToDir() const;
    virtual double GetFromRadius() const;
    virtual double GetToRadius() const;
    virtual ResultT ComputePointAlongCurve(double distance, double offset, Point3DC& point,
                                           int projectionType = PT_CURVE, int extension = SE_NONE,
                                           double* direction = nullptr, double* radius = nullptr) const;
    virtual ResultT ProjectPointToCurve(const Point3DC& point, int projectionType, Point3DC& foot,
                                        int extension = SE_NONE, double* along = nullptr, double* offset = nullptr,
                                        double* direction = nullptr) const;
    ResultT Intersect(const SegmentC& other, Point3DCollectionC& points, int extension = SE_NONE,
                      std::vector<double>* along = nullptr) const;
};
} // namespace GMP
