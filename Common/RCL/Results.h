#pragma once

#include "Common/RCL/Double.h"
#include "Common/RCL/Types.h"
#include "Shapecalc/Point3D.h"

#include <array>

namespace RCL {
// What one alignment, taken as a plane curve, answers at a place
class BaseResultC : public GMP::RefCountC {
public:
    const GMP::VertexC& GetBasePt() const { return m_oBasePt; }
    void SetBasePt(const GMP::VertexC& value) { m_oBasePt = value; }
    const DoubleC& GetDirection() const { return m_oDirection; }
    void SetDirection(const DoubleC& value) { m_oDirection = value; }
    const DoubleC& GetRadius() const { return m_oRadius; }
    void SetRadius(const DoubleC& value) { m_oRadius = value; }
    SegmentTypeT GetSegmentType() const { return m_eSegmentType; }
    void SetSegmentType(SegmentTypeT value) { m_eSegmentType = value; }
    SegmentTypeT GetSubSegmentType() const { return m_eSubSegmentType; }
    void SetSubSegmentType(SegmentTypeT value) { m_eSubSegmentType = value; }
    ExtStatusT GetExtStatus() const { return m_eExtStatus; }
    void SetExtStatus(ExtStatusT value) { m_eExtStatus = value; }

    // Along the alignment
    const DoubleC& GetDistance() const { return m_oDistance; }
    void SetDistance(const DoubleC& value) { m_oDistance = value; }

private:
    GMP::VertexC m_oBasePt;
    DoubleC m_oDirection;
    DoubleC m_oRadius;
    DoubleC m_oDistance;
    SegmentTypeT m_eSegmentType = SEG_UNKNOWN;
    SegmentTypeT m_eSubSegmentType = SEG_UNKNOWN;
    ExtStatusT m_eExtStatus = EXT_NONE;
};

// A point at a distance
class ComputeResultC : public BaseResultC {
public:
    const GMP::VertexC& GetOffsetPt() const { return m_oOffsetPt; }
    void SetOffsetPt(const GMP::VertexC& value) { m_oOffsetPt = value; }

private:
    GMP::VertexC m_oOffsetPt;
};

// A foot; the offset is that of the projected point, positive to the right
class ProjectResultC : public BaseResultC {
public:
    const DoubleC& GetOffset() const { return m_oOffset; }
    void SetOffset(const DoubleC& value) { m_oOffset = value; }

private:
    DoubleC m_oOffset;
};

// A crossing; the offset is the place on the crossing line, from its start
class IntersectResultC : public ProjectResultC {};

// A value for each alignment; asked for another one, it answers the empty value and keeps what it has.
template <class T>
class PerAlignmentC {
public:
    explicit PerAlignmentC(const T& empty = T()) : m_aValues{empty, empty, empty} {}
    const T& Get(AlignmentT a) const { return m_aValues[IsValid(a) ? a : 2]; }
    void Set(const T& value, AlignmentT a)
    {
        if (IsValid(a))
            m_aValues[a] = value;
    }

private:
    static bool IsValid(AlignmentT a) { return a == ALIGNMENT_HZ || a == ALIGNMENT_VT; }
    std::array<T, 3> m_aValues;
};

// A place on a stringline in space
class Base3DC {
public:
    GMP::VertexC basePt;
    PerAlignmentC<DoubleC> direction;
    PerAlignmentC<DoubleC> radius;
    PerAlignmentC<SegmentTypeT> segmentType{SEG_UNKNOWN};
    PerAlignmentC<SegmentTypeT> subSegmentType{SEG_UNKNOWN};
    PerAlignmentC<ExtStatusT> extStatus{EXT_NONE};
    DoubleC distance2D; // along the plan
    DoubleC distance3D; // along the profile's curve

    // Takes over direction, radius, types and status of one alignment.
    void SetElement(const BaseResultC& result, AlignmentT a);
    bool operator==(const Base3DC& other) const;
};

// Results that hold a place for each way of projecting. Another way answers empty values and changes nothing.
class PlacesResultC : public GMP::RefCountC {
public:
    const GMP::VertexC& GetBasePt(BaseProjT b) const { return At(b).basePt; }
    const DoubleC& GetDirection(AlignmentT a, BaseProjT b) const { return At(b).direction.Get(a); }
    const DoubleC& GetRadius(AlignmentT a, BaseProjT b) const { return At(b).radius.Get(a); }
    SegmentTypeT GetSegmentType(AlignmentT a, BaseProjT b) const { return At(b).segmentType.Get(a); }
    SegmentTypeT GetSubSegmentType(AlignmentT a, BaseProjT b) const { return At(b).subSegmentType.Get(a); }
    ExtStatusT GetExtStatus(AlignmentT a, BaseProjT b) const { return At(b).extStatus.Get(a); }
    const DoubleC& GetDistance2D(BaseProjT b) const { return At(b).distance2D; }
    const DoubleC& GetDistance3D(BaseProjT b) const { return At(b).distance3D; }

    void SetBasePt(const GMP::VertexC& value, BaseProjT b) { Set(b, &Base3DC::basePt, value); }
    void SetDirection(const DoubleC& value, AlignmentT a, BaseProjT b) { Set(b, &Base3DC::direction, value, a); }
    void SetRadius(const DoubleC& value, AlignmentT a, BaseProjT b) { Set(b, &Base3DC::radius, value, a); }
    void SetSegmentType(SegmentTypeT value, AlignmentT a, BaseProjT b) { Set(b, &Base3DC::segmentType, value, a); }
    void SetSubSegmentType(SegmentTypeT value, AlignmentT a, BaseProjT b)
    {
        Set(b, &Base3DC::subSegmentType, value, a);
    }
    void SetExtStatus(ExtStatusT value, AlignmentT a, BaseProjT b) { Set(b, &Base3DC::extStatus, value, a); }
    void SetDistance2D(const DoubleC& value, BaseProjT b) { Set(b, &Base3DC::distance2D, value); }
    void SetDistance3D(const DoubleC& value, BaseProjT b) { Set(b, &Base3DC::distance3D, value); }

    // Takes over direction, radius, types and status of one alignment.
    void SetElement(const BaseResultC& element, AlignmentT a, BaseProjT b)
    {
        if (IsValid(b))
            m_aPlaces[b].SetElement(element, a);
    }

    // Where the point has no height offset, both ways of projecting lead to the same place.
    void CopyPlanToProfile() { m_aPlaces[BASE_PROJ_VT] = m_aPlaces[BASE_PROJ_HZ]; }

protected:
    const Base3DC& At(BaseProjT b) const;
    bool HaveSamePlaces(const PlacesResultC& other) const { return m_aPlaces == other.m_aPlaces; }

private:
    static bool IsValid(BaseProjT b) { return b == BASE_PROJ_HZ || b == BASE_PROJ_VT; }

    template <class T>
    void Set(BaseProjT b, T Base3DC::*member, const T& value)
    {
        if (IsValid(b))
            m_aPlaces[b].*member = value;
    }
    template <class T>
    void Set(BaseProjT b, PerAlignmentC<T> Base3DC::*member, const T& value, AlignmentT a)
    {
        if (IsValid(b))
            (m_aPlaces[b].*member).Set(value, a);
    }

    std::array<Base3DC, 2> m_aPlaces;
};

// A point along a stringline
class Compute3DResultC : public PlacesResultC {
public:
    // The point at the requested offsets from the base point
    const GMP::VertexC& GetOffsetPt() const { return m_oOffsetPt; }
    void SetOffsetPt(const GMP::VertexC& value) { m_oOffsetPt = value; }

private:
    GMP::VertexC m_oOffsetPt;
};

// A projection onto a stringline. The offsets are those of the projected point: positive to the right, and above the
// profile.
class Project3DResultC : public PlacesResultC {
public:
    const DoubleC& GetOffset(AlignmentT a) const { return m_oOffset.Get(a); }
    void SetOffset(const DoubleC& value, AlignmentT a) { m_oOffset.Set(value, a); }

    // Two invalid values are the same here.
    bool operator==(const Project3DResultC& other) const;

private:
    PerAlignmentC<DoubleC> m_oOffset;
};

// An intersection of a stringline with a line
class Intersect3DResultC : public GMP::RefCountC {
public:
    const GMP::VertexC& GetBasePt() const { return m_oPlace.basePt; }
    const DoubleC& GetDirection(AlignmentT a) const { return m_oPlace.direction.Get(a); }
    const DoubleC& GetRadius(AlignmentT a) const { return m_oPlace.radius.Get(a); }
    SegmentTypeT GetSegmentType(AlignmentT a) const { return m_oPlace.segmentType.Get(a); }
    SegmentTypeT GetSubSegmentType(AlignmentT a) const { return m_oPlace.subSegmentType.Get(a); }
    ExtStatusT GetExtStatus(AlignmentT a) const { return m_oPlace.extStatus.Get(a); }
    const DoubleC& GetDistance2D() const { return m_oPlace.distance2D; }
    const DoubleC& GetDistance3D() const { return m_oPlace.distance3D; }

    // From the crossing line's start to the intersection
    const DoubleC& GetOffsetHz() const { return m_oOffsetHz; }

    void SetBasePt(const GMP::VertexC& value) { m_oPlace.basePt = value; }
    void SetDirection(const DoubleC& value, AlignmentT a) { m_oPlace.direction.Set(value, a); }
    void SetRadius(const DoubleC& value, AlignmentT a) { m_oPlace.radius.Set(value, a); }
    void SetSegmentType(SegmentTypeT value, AlignmentT a) { m_oPlace.segmentType.Set(value, a); }
    void SetSubSegmentType(SegmentTypeT value, AlignmentT a) { m_oPlace.subSegmentType.Set(value, a); }
    void SetExtStatus(ExtStatusT value, AlignmentT a) { m_oPlace.extStatus.Set(value, a); }
    void SetDistance2D(const DoubleC& value) { m_oPlace.distance2D = value; }
    void SetDistance3D(const DoubleC& value) { m_oPlace.distance3D = value; }
    void SetOffsetHz(const DoubleC& value) { m_oOffsetHz = value; }

    // Takes over direction, radius, types and status of one alignment.
    void SetElement(const BaseResultC& element, AlignmentT a) { m_oPlace.SetElement(element, a); }

    // Two invalid values are the same here.
    bool operator==(const Intersect3DResultC& other) const;

private:
    Base3DC m_oPlace;
    DoubleC m_oOffsetHz;
};

// One point of the chords that follow a stringline
class ChordedPointC : public GMP::RefCountC {
public:
    double GetEasting() const { return m_dEasting; }
    void SetEasting(double value) { m_dEasting = value; }
    double GetNorthing() const { return m_dNorthing; }
    void SetNorthing(double value) { m_dNorthing = value; }
    double GetHeight() const { return m_dHeight; }
    void SetHeight(double value) { m_dHeight = value; }
    double GetChainage() const { return m_dChainage; }
    void SetChainage(double value) { m_dChainage = value; }
    unsigned long GetPathIndex() const { return m_ulPathIndex; }
    void SetPathIndex(unsigned long value) { m_ulPathIndex = value; }

private:
    double m_dEasting = GMP::GetQuietNAN4Double();
    double m_dNorthing = GMP::GetQuietNAN4Double();
    double m_dHeight = GMP::GetQuietNAN4Double();
    double m_dChainage = GMP::GetQuietNAN4Double();
    unsigned long m_ulPathIndex = 0;
};
} // namespace RCL
