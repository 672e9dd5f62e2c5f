#include "Common/RCL/Results.h"

#include "Common/RCL/CurveFunctions.h"

namespace RCL {
void Base3DC::SetElement(const BaseResultC& result, AlignmentT a)
{
    direction.Set(result.GetDirection(), a);
    radius.Set(result.GetRadius(), a);
    segmentType.Set(result.GetSegmentType(), a);
    subSegmentType.Set(result.GetSubSegmentType(), a);
    extStatus.Set(result.GetExtStatus(), a);
}

bool Base3DC::operator==(const Base3DC& other) const
{
    const auto isSame = [&](AlignmentT a) {
        return IsEqualOrBothInvalid(direction.Get(a), other.direction.Get(a)) &&
               IsEqualOrBothInvalid(radius.Get(a), other.radius.Get(a)) &&
               segmentType.Get(a) == other.segmentType.Get(a) && subSegmentType.Get(a) == other.subSegmentType.Get(a) &&
               extStatus.Get(a) == other.extStatus.Get(a);
    };
    return IsSameVertex(basePt, other.basePt) && isSame(ALIGNMENT_HZ) && isSame(ALIGNMENT_VT) &&
           IsEqualOrBothInvalid(distance2D, other.distance2D) && IsEqualOrBothInvalid(distance3D, other.distance3D);
}

const Base3DC& PlacesResultC::At(BaseProjT b) const
{
    static const Base3DC oNone;
    return IsValid(b) ? m_aPlaces[b] : oNone;
}

bool Project3DResultC::operator==(const Project3DResultC& other) const
{
    return IsEqualOrBothInvalid(GetOffset(ALIGNMENT_HZ), other.GetOffset(ALIGNMENT_HZ)) &&
           IsEqualOrBothInvalid(GetOffset(ALIGNMENT_VT), other.GetOffset(ALIGNMENT_VT)) && HaveSamePlaces(other);
}

bool Intersect3DResultC::operator==(const Intersect3DResultC& other) const
{
    return IsEqualOrBothInvalid(m_oOffsetHz, other.m_oOffsetHz) && m_oPlace == other.m_oPlace;
}
} // namespace RCL
