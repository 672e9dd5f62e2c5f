#pragma once

#include "Common/RCL/Double.h"
#include "Common/RCL/PolylineInfo.h"
#include "Common/RCL/Types.h"
#include "Shapecalc/Point3D.h"

namespace RCL {
// Where on a stringline a result lies, for each alignment and way of projecting. Given back to the next call it lets
// that start near by.
//
// Levels: 0 the chord or element, 1 its segment, 2 its path, 3 the whole alignment. What does not exist is answered by
// an invalid value, an empty point, 0 or false.
class Polyline3DInfoI : public GMP::RefCountC {
public:
    virtual DoubleC GetStartDirection(AlignmentT a, unsigned level, BaseProjT b) const = 0;
    virtual DoubleC GetEndDirection(AlignmentT a, unsigned level, BaseProjT b) const = 0;

    // Of the element, whatever the level
    virtual DoubleC GetStartRadius(AlignmentT a, unsigned level, BaseProjT b) const = 0;
    virtual DoubleC GetEndRadius(AlignmentT a, unsigned level, BaseProjT b) const = 0;

    // The geometry's type number
    virtual unsigned GetElementType(AlignmentT a, unsigned level, BaseProjT b) const = 0;
    virtual SegmentTypeT GetSegmentType(AlignmentT a, BaseProjT b) const = 0;
    virtual SegmentTypeT GetSubSegmentType(AlignmentT a, BaseProjT b) const = 0;
    virtual const GMP::Point3DC& GetStartPoint(AlignmentT a, unsigned level, BaseProjT b) const = 0;
    virtual const GMP::Point3DC& GetEndPoint(AlignmentT a, unsigned level, BaseProjT b) const = 0;

    // Along the plan; in the profile the x
    virtual DoubleC GetStartDistance(AlignmentT a, unsigned level, BaseProjT b) const = 0;

    // Along the profile's curve
    virtual DoubleC GetStartDistance3D(unsigned level, BaseProjT b) const = 0;

    virtual DoubleC GetLength(AlignmentT a, unsigned level, BaseProjT b) const = 0;
    virtual ExtStatusT GetExtStatus(AlignmentT a, BaseProjT b) const = 0;
    virtual unsigned GetIndex(AlignmentT a, unsigned level, BaseProjT b) const = 0;
    virtual bool IsFirst(AlignmentT a, unsigned level, BaseProjT b) const = 0;
    virtual bool IsLast(AlignmentT a, unsigned level, BaseProjT b) const = 0;
};

class Polyline3DInfoC : public Polyline3DInfoI {
public:
    // On the start extensions of both alignments
    Polyline3DInfoC(const GMP::Polyline3DC& polyline, bool absoluteX);

    // Null when there is no such place
    const PolylineInfoC* Find(AlignmentT a, BaseProjT b) const;
    const PolylineInfoC& Get(AlignmentT a, BaseProjT b) const { return m_aInfos[a][b]; }
    void Set(AlignmentT a, BaseProjT b, const PolylineInfoC& info) { m_aInfos[a][b] = info; }

    // The point projected last, and the intersection found last
    GMP::VertexC lastPoint;
    GMP::VertexC lastIntersection;

    DoubleC GetStartDirection(AlignmentT a, unsigned level, BaseProjT b) const override;
    DoubleC GetEndDirection(AlignmentT a, unsigned level, BaseProjT b) const override;
    DoubleC GetStartRadius(AlignmentT a, unsigned level, BaseProjT b) const override;
    DoubleC GetEndRadius(AlignmentT a, unsigned level, BaseProjT b) const override;
    unsigned GetElementType(AlignmentT a, unsigned level, BaseProjT b) const override;
    SegmentTypeT GetSegmentType(AlignmentT a, BaseProjT b) const override;
    SegmentTypeT GetSubSegmentType(AlignmentT a, BaseProjT b) const override;
    const GMP::Point3DC& GetStartPoint(AlignmentT a, unsigned level, BaseProjT b) const override;
    const GMP::Point3DC& GetEndPoint(AlignmentT a, unsigned level, BaseProjT b) const override;
    DoubleC GetStartDistance(AlignmentT a, unsigned level, BaseProjT b) const override;
    DoubleC GetStartDistance3D(unsigned level, BaseProjT b) const override;
    DoubleC GetLength(AlignmentT a, unsigned level, BaseProjT b) const override;
    ExtStatusT GetExtStatus(AlignmentT a, BaseProjT b) const override;
    unsigned GetIndex(AlignmentT a, unsigned level, BaseProjT b) const override;
    bool IsFirst(AlignmentT a, unsigned level, BaseProjT b) const override;
    bool IsLast(AlignmentT a, unsigned level, BaseProjT b) const override;

private:
    PolylineInfoC m_aInfos[2][2];
};
} // namespace RCL
