#include "Common/RCL/Polyline3DInfo.h"

namespace RCL {
namespace {
enum LevelT : unsigned { ELEMENT = 0, SEGMENT = 1, PATH = 2, ALIGNMENT = 3 };

const GMP::Point3DC& GetEmptyPoint()
{
    static const GMP::Point3DC oEmpty;
    return oEmpty;
}

// Asks the place for what stands at a level; without a place or level it answers `missing`.
template <class T, class Element, class Segment, class Path, class Alignment>
T Ask(const PolylineInfoC* info, unsigned level, T missing, Element element, Segment segment, Path path,
      Alignment alignment)
{
    if (!info || info->GetExtStatus() == EXT_NONE)
        return missing;
    switch (level) {
    case ELEMENT:
        return element(info->GetSubSegment());
    case SEGMENT:
        return segment(*info->GetSegment().GetSegment());
    case PATH:
        return path(info->GetPath());
    case ALIGNMENT:
        return alignment(*info->GetPolyline());
    default:
        return missing;
    }
}
} // namespace

Polyline3DInfoC::Polyline3DInfoC(const GMP::Polyline3DC& polyline, bool absoluteX)
    : m_aInfos{{PolylineInfoC(absoluteX), PolylineInfoC(absoluteX)},
               {PolylineInfoC(absoluteX), PolylineInfoC(absoluteX)}}
{
    const GMP::RefCountPtrC<GMP::Polyline2DC> aAlignments[] = {polyline.GetHorizontalAlignment(),
                                                               polyline.GetVerticalAlignment()};
    for (const AlignmentT a : {ALIGNMENT_HZ, ALIGNMENT_VT}) {
        m_aInfos[a][BASE_PROJ_HZ].SetPolyline(GMP::RefCountPtrC<const GMP::PolycurveC>(aAlignments[a]));
        m_aInfos[a][BASE_PROJ_VT] = m_aInfos[a][BASE_PROJ_HZ];
    }
}

const PolylineInfoC* Polyline3DInfoC::Find(AlignmentT a, BaseProjT b) const
{
    const bool bExists = (a == ALIGNMENT_HZ || a == ALIGNMENT_VT) && (b == BASE_PROJ_HZ || b == BASE_PROJ_VT);
    return bExists ? &m_aInfos[a][b] : nullptr;
}

DoubleC Polyline3DInfoC::GetStartDirection(AlignmentT a, unsigned level, BaseProjT b) const
{
    return Ask(
        Find(a, b), level, DoubleC(), [](auto& e) { return DoubleC(e.GetStartDirection()); },
        [](auto& s) { return DoubleC(s.GetFromDir()); }, [](auto& p) { return DoubleC(p.GetStartDirection()); },
        [](auto& l) { return DoubleC(l.GetFromDir()); });
}
DoubleC Polyline3DInfoC::GetEndDirection(AlignmentT a, unsigned level, BaseProjT b) const
{
    return Ask(
        Find(a, b), level, DoubleC(), [](auto& e) { return DoubleC(e.GetEndDirection()); },
        [](auto& s) { return DoubleC(s.GetToDir()); }, [](auto& p) { return DoubleC(p.GetEndDirection()); },
        [](auto& l) { return DoubleC(l.GetToDir()); });
}

DoubleC Polyline3DInfoC::GetStartRadius(AlignmentT a, unsigned level, BaseProjT b) const
{
    const PolylineInfoC* info = Find(a, b);
    return info && level <= ALIGNMENT ? DoubleC(info->GetSubSegment().GetStartRadius()) : DoubleC();
}
DoubleC Polyline3DInfoC::GetEndRadius(AlignmentT a, unsigned level, BaseProjT b) const
{
    const PolylineInfoC* info = Find(a, b);
    return info && level <= ALIGNMENT ? DoubleC(info->GetSubSegment().GetEndRadius()) : DoubleC();
}

unsigned Polyline3DInfoC::GetElementType(AlignmentT a, unsigned level, BaseProjT b) const
{
    return Ask(
        Find(a, b), level, 0U, [](auto& e) { return e.GetElementType(); },
        [](auto& s) { return unsigned(s.GetGeometryType()); }, [](auto&) { return 0U; },
        [](auto& l) { return unsigned(l.GetGeometryType()); });
}
SegmentTypeT Polyline3DInfoC::GetSegmentType(AlignmentT a, BaseProjT b) const
{
    const PolylineInfoC* info = Find(a, b);
    return info ? info->GetSegment().GetSegmentType() : SEG_UNKNOWN;
}
SegmentTypeT Polyline3DInfoC::GetSubSegmentType(AlignmentT a, BaseProjT b) const
{
    const PolylineInfoC* info = Find(a, b);
    return info ? info->GetSubSegment().GetSubSegmentType() : SEG_UNKNOWN;
}

const GMP::Point3DC& Polyline3DInfoC::GetStartPoint(AlignmentT a, unsigned level, BaseProjT b) const
{
    return *Ask(
        Find(a, b), level, &GetEmptyPoint(), [](auto& e) { return &e.GetStartPoint(); },
        [](auto& s) { return &s.GetFromPoint(); }, [](auto& p) { return &p.GetStartPoint(); },
        [](auto& l) { return &l.GetFromPoint(); });
}
const GMP::Point3DC& Polyline3DInfoC::GetEndPoint(AlignmentT a, unsigned level, BaseProjT b) const
{
    return *Ask(
        Find(a, b), level, &GetEmptyPoint(), [](auto& e) { return &e.GetEndPoint(); },
        [](auto& s) { return &s.GetToPoint(); }, [](auto& p) { return &p.GetEndPoint(); },
        [](auto& l) { return &l.GetToPoint(); });
}

DoubleC Polyline3DInfoC::GetStartDistance(AlignmentT a, unsigned level, BaseProjT b) const
{
    if (a == ALIGNMENT_HZ)
        return Ask(
            Find(a, b), level, DoubleC(), [&](auto&) { return DoubleC(Get(a, b).GetElementStart()); },
            [&](auto&) { return DoubleC(Get(a, b).GetPathStartDistance() + Get(a, b).GetPath().GetStartDistance()); },
            [&](auto&) { return DoubleC(Get(a, b).GetPathStartDistance()); }, [](auto&) { return DoubleC(0); });
    const auto atSegment = [&] { return Get(a, b).GetPathStartX() + Get(a, b).GetPath().GetStartX(); };
    return Ask(
        Find(a, b), level, DoubleC(), [&](auto&) { return DoubleC(atSegment() + Get(a, b).GetSegment().GetStartX()); },
        [&](auto&) { return DoubleC(atSegment()); }, [&](auto&) { return DoubleC(Get(a, b).GetPathStartX()); },
        [](auto& l) { return DoubleC(l.GetFromPoint().GetX()); });
}

DoubleC Polyline3DInfoC::GetStartDistance3D(unsigned level, BaseProjT b) const
{
    constexpr AlignmentT a = ALIGNMENT_VT;
    return Ask(
        Find(a, b), level, DoubleC(), [&](auto&) { return DoubleC(Get(a, b).GetElementStart()); },
        [&](auto&) { return DoubleC(Get(a, b).GetPathStartDistance() + Get(a, b).GetPath().GetStartDistance()); },
        [&](auto&) { return DoubleC(Get(a, b).GetPathStartDistance()); }, [](auto&) { return DoubleC(0); });
}

DoubleC Polyline3DInfoC::GetLength(AlignmentT a, unsigned level, BaseProjT b) const
{
    const auto getLength = [](auto& e) { return DoubleC(e.GetLength()); };
    return Ask(Find(a, b), level, DoubleC(), getLength, getLength, getLength, getLength);
}

ExtStatusT Polyline3DInfoC::GetExtStatus(AlignmentT a, BaseProjT b) const
{
    const PolylineInfoC* info = Find(a, b);
    return info ? info->GetExtStatus() : EXT_NONE;
}

unsigned Polyline3DInfoC::GetIndex(AlignmentT a, unsigned level, BaseProjT b) const
{
    const PolylineInfoC* info = Find(a, b);
    if (!info || level > PATH)
        return 0;
    return level == ELEMENT   ? info->GetSegment().GetIndex()
           : level == SEGMENT ? info->GetPath().GetIndex()
                              : info->GetIndex();
}

bool Polyline3DInfoC::IsFirst(AlignmentT a, unsigned level, BaseProjT b) const
{
    return Ask(
        Find(a, b), level, false, [](auto& e) { return e.HasElement(); },
        [&](auto&) { return Get(a, b).GetSegment().IsFirst(); }, [](auto& p) { return p.IsFirst(); },
        [&](auto&) { return Get(a, b).IsFirst(); });
}
bool Polyline3DInfoC::IsLast(AlignmentT a, unsigned level, BaseProjT b) const
{
    return Ask(
        Find(a, b), level, false, [](auto& e) { return e.HasElement(); },
        [&](auto&) { return Get(a, b).GetSegment().IsLast(); }, [](auto& p) { return p.IsLast(); },
        [&](auto&) { return Get(a, b).IsLast(); });
}
} // namespace RCL
