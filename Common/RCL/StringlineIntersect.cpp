#include "Common/RCL/Functions.h"
#include "Common/RCL/Stringline.h"

namespace RCL {
using GMP::RefCountPtrC;

namespace {
constexpr double JOINT = 1e-8; // metres within which a crossing lies on the joint of two elements

bool IsSamePlace(const GMP::VertexC& a, const GMP::VertexC& b, double tolerance)
{
    return std::abs(a.GetX() - b.GetX()) <= tolerance && std::abs(a.GetY() - b.GetY()) <= tolerance;
}
} // namespace

// One call of StringlineC::Intersect
class CrossingC {
public:
    CrossingC(const StringlineC& line, const GMP::LineC& cut) : m_rLine(line), m_rCut(cut) {}

    void FollowHints(const InfosT& hints)
    {
        std::vector<HintC> aHints;
        for (const auto& hint : hints) {
            const auto info = hint.Cast<Polyline3DInfoC>();
            if (m_rLine.IsOwn(hint))
                aHints.push_back({info, info->Get(ALIGNMENT_HZ, BASE_PROJ_HZ)});
        }
        // A far end that is crossed too becomes one more hint.
        for (std::size_t i = 0; i < aHints.size(); ++i) {
            const HintC hint = aHints[i];
            if (const auto other = Follow(hint))
                aHints.push_back({hint.info, *other});
        }
        DropExtensions();
    }

    void SearchAll()
    {
        for (const AreaOfInterestC& area : m_rLine.m_oIndexPoints.FindIntersectionAreas(m_rCut)) {
            PolylineInfoC info = m_rLine.m_oStart;
            if (!info.MoveTo(area.start))
                continue;
            do
                Store(info, nullptr);
            while (info.MoveNext() && area.Contains(info.GetPosition()));
        }
        DropExtensions();
    }

    unsigned Finish(InfosT& infos, CollectionC<RefCountPtrC<Intersect3DResultC>>& results)
    {
        for (const FoundC& found : m_aFound) {
            const auto info = found.hint ? GMP::MakeRef<Polyline3DInfoC>(*found.hint) : m_rLine.MakeInfo();
            if (!info)
                continue;
            info->Set(ALIGNMENT_HZ, BASE_PROJ_HZ, found.place);
            const auto result = MakeResult(*found.crossing, *info);
            info->lastIntersection = result->GetBasePt();
            infos.Add(RefCountPtrC<Polyline3DInfoI>(info));
            results.Add(result);
        }
        return results.GetCount();
    }

    bool HasFound() const { return !m_aFound.empty(); }

private:
    using InfoPtrT = RefCountPtrC<Polyline3DInfoC>;
    struct HintC {
        InfoPtrT info;
        PolylineInfoC start;
    };
    struct FoundC {
        RefCountPtrC<IntersectResultC> crossing;
        PolylineInfoC place;
        InfoPtrT hint;
    };

    // A crossing on the joint of two elements counts once, and on the path rather than on an extension or a gap.
    bool Store(const PolylineInfoC& place, const InfoPtrT& hint)
    {
        IntersectionsT crossings;
        if (place.Intersect(m_rCut, crossings) == 0)
            return false;
        PolylineInfoC info = place;
        if (info.GetExtStatus() != EXT_ON_PATH)
            MoveOntoPath(info, crossings);
        for (const auto& crossing : crossings) {
            const auto same = std::find_if(m_aFound.begin(), m_aFound.end(), [&](const FoundC& other) {
                return IsSamePlace(other.crossing->GetBasePt(), crossing->GetBasePt(), 2 * JOINT) &&
                       (other.crossing->GetDistance() - crossing->GetDistance()).GetDbl() < 1e-6 &&
                       (crossing->GetDistance() - other.crossing->GetDistance()).GetDbl() < 1e-6;
            });
            if (same == m_aFound.end())
                m_aFound.push_back({crossing, info, hint});
            else if (same->place.GetExtStatus() != EXT_ON_PATH && info.GetExtStatus() == EXT_ON_PATH)
                *same = {crossing, info, hint};
        }
        return true;
    }

    void MoveOntoPath(PolylineInfoC& info, IntersectionsT& crossings) const
    {
        for (const bool bNext : {false, true}) {
            PolylineInfoC beside = info;
            IntersectionsT others;
            if (!(bNext ? beside.MoveNext() : beside.MovePrevious()) || beside.Intersect(m_rCut, others) == 0)
                continue;
            for (const auto& other : others) {
                if (!IsSamePlace(other->GetBasePt(), crossings[0]->GetBasePt(), JOINT))
                    continue;
                info = beside;
                crossings = others;
                return;
            }
        }
    }

    // Walks out from the last crossing, always on the side that has walked the shorter way. Answers the place at the
    // far end when the line crosses there too.
    std::optional<PolylineInfoC> Follow(const HintC& hint)
    {
        if (Store(hint.start, hint.info))
            return std::nullopt;
        const ExtStatusT ext = hint.start.GetExtStatus();
        PolylineInfoC ahead = hint.start, back = hint.start;
        bool bAhead = ahead.MoveNext(), bBack = back.MovePrevious();
        double walkedAhead = 0, walkedBack = 0;
        while (bAhead || bBack) {
            const bool bNext = bAhead && (!bBack || walkedBack >= walkedAhead);
            PolylineInfoC& info = bNext ? ahead : back;
            if (Store(info, hint.info)) {
                const ExtStatusT reached = info.GetExtStatus();
                const bool bLeft =
                    (ext == EXT_ON_PATH || ext == EXT_GAP) && (reached == EXT_START || reached == EXT_END);
                return bLeft ? FindFarEnd(reached, *hint.info) : std::nullopt;
            }
            (bNext ? walkedAhead : walkedBack) += info.GetSubSegment().GetLength();
            (bNext ? bAhead : bBack) = bNext ? info.MoveNext() : info.MovePrevious();
        }
        return std::nullopt;
    }

    std::optional<PolylineInfoC> FindFarEnd(ExtStatusT reached, const Polyline3DInfoC& hint) const
    {
        const bool bBack = reached == EXT_START;
        PolylineInfoC info = bBack ? m_rLine.m_oEnd : m_rLine.m_oStart;
        const double moved = RCL_RectToPolar(m_aFound.back().crossing->GetBasePt(), hint.lastIntersection, nullptr);
        IntersectionsT crossings;
        for (double walked = 0; walked < moved;) {
            if (info.Intersect(m_rCut, crossings) > 0)
                return info;
            if (info.GetExtStatus() == EXT_ON_PATH || info.GetExtStatus() == EXT_GAP)
                walked += info.GetSubSegment().GetLength();
            if (bBack ? !info.MovePrevious() : !info.MoveNext())
                break;
        }
        return std::nullopt;
    }

    void DropExtensions()
    {
        if (!m_rLine.AreExtensionsUsed())
            std::erase_if(m_aFound, [](const FoundC& found) { return found.place.IsFirst() || found.place.IsLast(); });
    }

    RefCountPtrC<Intersect3DResultC> MakeResult(const IntersectResultC& crossing, Polyline3DInfoC& info) const
    {
        const auto result = GMP::MakeRef<Intersect3DResultC>();
        GMP::VertexC base(crossing.GetBasePt().GetX(), crossing.GetBasePt().GetY());
        result->SetDistance2D(crossing.GetDistance());
        result->SetOffsetHz(crossing.GetOffset());
        result->SetElement(crossing, ALIGNMENT_HZ);
        DoubleC x;
        if (const auto profile =
                m_rLine.Has3DGeometry() ? m_rLine.ComputeProfile(info, crossing.GetDistance(), 0, x) : nullptr) {
            base.SetZ(profile->GetBasePt().GetY());
            result->SetDistance3D(profile->GetDistance());
            result->SetElement(*profile, ALIGNMENT_VT);
        }
        result->SetBasePt(base);
        return result;
    }

    const StringlineC& m_rLine;
    const GMP::LineC& m_rCut;
    std::vector<FoundC> m_aFound;
};

unsigned StringlineC::Intersect(const GMP::LineC& line, InfosT& infos,
                                CollectionC<RefCountPtrC<Intersect3DResultC>>& results) const
{
    results.RemoveAll();
    const InfosT hints = infos;
    infos.RemoveAll();
    if (line.IsEmpty() || !(line.GetLength() > 0) || !m_poPolyline)
        return 0;
    CrossingC crossing(*this, line);
    crossing.FollowHints(hints);
    if (!crossing.HasFound())
        crossing.SearchAll();
    return crossing.Finish(infos, results);
}
} // namespace RCL
