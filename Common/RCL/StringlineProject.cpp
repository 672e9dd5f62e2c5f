#include "Common/RCL/Functions.h"
#include "Common/RCL/Stringline.h"

#include <numbers>

namespace RCL {
using GMP::Point3DC;
using GMP::RefCountPtrC;

namespace {
// The direction at a corner of the element on its other side
double GetOtherDirection(PolylineInfoC info, bool start)
{
    while ((start ? info.MovePrevious() : info.MoveNext()) && info.GetSubSegment().GetLength() == 0) {
    }
    return start ? info.GetSubSegment().GetEndDirection() : info.GetSubSegment().GetStartDirection();
}
} // namespace

ProjectResultPtrT MakeCornerResult(const PolylineInfoC& info, const Point3DC& point, bool start)
{
    const SubSegmentInfoC& element = info.GetSubSegment();
    const SegmentInfoC& segment = info.GetSegment();
    const Point3DC& vertex = start ? element.GetStartPoint() : element.GetEndPoint();
    const bool bInner = segment.GetSegmentType() == SEG_MULTIPOINT && !(start ? segment.IsFirst() : segment.IsLast());
    const auto result = GMP::MakeRef<ProjectResultC>();
    result->SetBasePt({vertex.GetX(), vertex.GetY()});
    result->SetDistance(start ? info.GetElementStart() : info.GetElementEnd());
    result->SetSegmentType(bInner ? SEG_MULTIPOINT : SEG_CORNER);
    result->SetSubSegmentType(SEG_CORNER);
    result->SetExtStatus(EXT_ON_PATH);
    double distance = 0, direction = 0;
    RCL_RectToPolar(point, vertex, &direction, &distance);
    const double tangent = start ? element.GetStartDirection() : element.GetEndDirection();
    // Outside a sharp corner the point may lie on the wrong side of one element, but never of both together.
    const bool bRight = std::sin(direction - tangent) + std::sin(direction - GetOtherDirection(info, start)) < 0;
    direction += bRight ? std::numbers::pi / 2 : -std::numbers::pi / 2;
    RCL_RectifyAngleZeroToTwoPi(direction);
    result->SetDirection(direction);
    result->SetOffset(bRight ? distance : -distance);
    return result;
}

namespace {
// Remembers how the point lay to the elements passed, to notice the corners that it lies outside of.
class CornerWatchC {
public:
    explicit CornerWatchC(ProjectStatusT status = PS_NONE, ExtStatusT ext = EXT_NONE) : m_eStatus(status), m_eExt(ext)
    {}

    // The foot of the point on the element, or at the corner between the last element and this one. Only corners
    // between elements of paths count where `pathsOnly` says so.
    ProjectResultPtrT Project(const PolylineInfoC& info, const Point3DC& point, bool forward, bool pathsOnly = true)
    {
        ProjectResultPtrT result;
        status = info.Project(point, result);
        if (info.GetSubSegment().GetLength() == 0)
            return result; // tells nothing, and hides no corner
        const bool bPassed =
            forward ? m_eStatus == PS_AFTER && status == PS_BEFORE : m_eStatus == PS_BEFORE && status == PS_AFTER;
        const bool bPaths = m_eExt == EXT_ON_PATH && info.GetExtStatus() == EXT_ON_PATH;
        if (!result && bPassed && (bPaths || !pathsOnly))
            result = MakeCornerResult(info, point, forward);
        m_eStatus = status;
        m_eExt = info.GetExtStatus();
        return result;
    }

    ProjectStatusT status = PS_NONE; // of the last projection

private:
    ProjectStatusT m_eStatus;
    ExtStatusT m_eExt;
};
} // namespace

ProjectResultPtrT ProjectNearby(PolylineInfoC& info, const Point3DC& point)
{
    if (info.GetExtStatus() == EXT_NONE)
        return nullptr;
    CornerWatchC watch;
    for (bool bForward = true;;) {
        if (const auto result = watch.Project(info, point, bForward, false))
            return result;
        const bool bStraight = info.GetSubSegment().GetLength() == 0;
        if (watch.status != PS_BEFORE && watch.status != PS_AFTER && !bStraight)
            return nullptr;
        if (!bStraight)
            bForward = watch.status == PS_AFTER;
        if (bForward ? !info.MoveNext() : !info.MovePrevious())
            return nullptr;
    }
}

// One call of StringlineC::ProjectPointToCurve
class ProjectionC {
public:
    ProjectionC(const StringlineC& line, const Point3DC& point) : m_rLine(line), m_oPoint(point) {}

    void FollowHints(const InfosT& hints)
    {
        for (const auto& hint : hints) {
            if (m_rLine.IsOwn(hint))
                Follow(hint.Cast<Polyline3DInfoC>());
        }
        DropExtensions();
    }

    void SearchAll()
    {
        // On a long alignment many bends far away are square to any point: nobody looks for those.
        constexpr double FAR = 5000;
        double nearest = 0;
        m_rLine.m_poPolyline->GetClosestDistance(m_oPoint, nearest, GMP::GeometryC::DIM_PLAN);
        for (const AreaOfInterestC& area : m_rLine.m_oIndexPoints.FindProjectionAreas(m_oPoint, FAR + 2 * nearest)) {
            PolylineInfoC info = m_rLine.m_oStart;
            if (!info.MoveTo(area.start))
                continue;
            // The element before tells whether the point lies outside the first corner.
            info.MovePrevious();
            CornerWatchC watch;
            for (bool bFirst = true; bFirst || area.Contains(info.GetPosition()); bFirst = false) {
                Store(watch.Project(info, m_oPoint, true), info, nullptr);
                if (!info.MoveNext())
                    break;
            }
        }
        DropExtensions();
    }

    unsigned Finish(InfosT& infos, CollectionC<RefCountPtrC<Project3DResultC>>& results)
    {
        for (const FoundC& found : m_aFound) {
            const auto info = found.hint ? GMP::MakeRef<Polyline3DInfoC>(*found.hint) : m_rLine.MakeInfo();
            if (!info)
                continue;
            info->Set(ALIGNMENT_HZ, BASE_PROJ_HZ, found.place);
            info->lastPoint = m_oPoint;
            infos.Add(RefCountPtrC<Polyline3DInfoI>(info));
            results.Add(MakeResult(*found.foot, *info));
        }
        return results.GetCount();
    }

    bool HasFound() const { return !m_aFound.empty(); }

private:
    struct FoundC {
        ProjectResultPtrT foot;
        PolylineInfoC place;
        RefCountPtrC<Polyline3DInfoC> hint;
    };

    bool Store(const ProjectResultPtrT& foot, const PolylineInfoC& place, const RefCountPtrC<Polyline3DInfoC>& hint)
    {
        if (!foot)
            return false;
        // A foot on a joint is found on both elements: it counts once, and on a path rather than beside it.
        const auto isSame = [&](const FoundC& other) {
            constexpr double SAME = 1e-7;
            const auto &a = foot->GetBasePt(), &b = other.foot->GetBasePt();
            return std::abs(a.GetX() - b.GetX()) < SAME && std::abs(a.GetY() - b.GetY()) < SAME &&
                   std::abs(foot->GetDistance().GetDbl() - other.foot->GetDistance().GetDbl()) < SAME;
        };
        const auto same = std::find_if(m_aFound.begin(), m_aFound.end(), isSame);
        if (same == m_aFound.end())
            m_aFound.push_back({foot, place, hint});
        else if (same->place.GetExtStatus() != EXT_ON_PATH && place.GetExtStatus() == EXT_ON_PATH)
            *same = {foot, place, hint};
        return true;
    }

    // Walks out from the place of the last answer, always on the side that has walked the shorter way.
    void Follow(const RefCountPtrC<Polyline3DInfoC>& hint)
    {
        const PolylineInfoC& start = hint->Get(ALIGNMENT_HZ, BASE_PROJ_HZ);
        CornerWatchC watch;
        if (Store(watch.Project(start, m_oPoint, true), start, hint))
            return;
        const ProjectStatusT status = watch.status;
        const ExtStatusT ext = start.GetExtStatus();
        struct SideC {
            PolylineInfoC info;
            CornerWatchC watch;
            bool canMove;
            double walked = 0;
        };
        SideC ahead{start, CornerWatchC(status, ext), false}, back{start, CornerWatchC(status, ext), false};
        ahead.canMove = ahead.info.MoveNext();
        back.canMove = back.info.MovePrevious();
        for (bool bAhead = status != PS_BEFORE;;
             bAhead = ahead.canMove && (!back.canMove || back.walked >= ahead.walked)) {
            if (!ahead.canMove && !back.canMove)
                return;
            bAhead = bAhead ? ahead.canMove : !back.canMove;
            SideC& side = bAhead ? ahead : back;
            if (Store(side.watch.Project(side.info, m_oPoint, bAhead), side.info, hint)) {
                const ExtStatusT reached = side.info.GetExtStatus();
                if ((ext == EXT_ON_PATH || ext == EXT_GAP) && (reached == EXT_START || reached == EXT_END))
                    SearchFarEnd(reached, hint);
                return;
            }
            side.walked += side.info.GetSubSegment().GetLength();
            side.canMove = bAhead ? side.info.MoveNext() : side.info.MovePrevious();
        }
    }

    // An alignment that comes back on itself may pass the point at its other end too: look as far as the point moved.
    void SearchFarEnd(ExtStatusT reached, const RefCountPtrC<Polyline3DInfoC>& hint)
    {
        const bool bBack = reached == EXT_START;
        PolylineInfoC info = bBack ? m_rLine.m_oEnd : m_rLine.m_oStart;
        const double moved = RCL_RectToPolar(m_oPoint, hint->lastPoint, nullptr);
        CornerWatchC watch;
        for (double walked = 0; walked < moved;) {
            if (Store(watch.Project(info, m_oPoint, !bBack), info, hint))
                return;
            if (info.GetSubSegment().GetLength() > 0 && watch.status != (bBack ? PS_BEFORE : PS_AFTER))
                return;
            if (info.GetExtStatus() == EXT_ON_PATH || info.GetExtStatus() == EXT_GAP)
                walked += info.GetSubSegment().GetLength();
            if (bBack ? !info.MovePrevious() : !info.MoveNext())
                return;
        }
    }

    void DropExtensions()
    {
        if (!m_rLine.AreExtensionsUsed())
            std::erase_if(m_aFound, [](const FoundC& found) { return found.place.IsFirst() || found.place.IsLast(); });
    }

    RefCountPtrC<Project3DResultC> MakeResult(const ProjectResultC& foot, Polyline3DInfoC& info) const
    {
        const auto result = GMP::MakeRef<Project3DResultC>();
        GMP::VertexC base(foot.GetBasePt().GetX(), foot.GetBasePt().GetY());
        result->SetBasePt(base, BASE_PROJ_HZ);
        result->SetDistance2D(foot.GetDistance(), BASE_PROJ_HZ);
        result->SetOffset(foot.GetOffset(), ALIGNMENT_HZ);
        result->SetElement(foot, ALIGNMENT_HZ, BASE_PROJ_HZ);
        if (!m_rLine.Has3DGeometry() || foot.GetExtStatus() == EXT_GAP)
            return result;
        DoubleC x;
        if (const auto profile = m_rLine.ComputeProfile(info, foot.GetDistance(), 0, x)) {
            base.SetZ(profile->GetBasePt().GetY());
            result->SetBasePt(base, BASE_PROJ_HZ);
            result->SetDistance3D(profile->GetDistance(), BASE_PROJ_HZ);
            result->SetElement(*profile, ALIGNMENT_VT, BASE_PROJ_HZ);
        }
        // In a profile the right-hand side is below.
        if (const auto square = m_rLine.ProjectOntoProfile(info, x, m_oPoint.GetZ(), *result))
            result->SetOffset(-square->GetOffset(), ALIGNMENT_VT);
        return result;
    }

    const StringlineC& m_rLine;
    const Point3DC& m_oPoint;
    std::vector<FoundC> m_aFound;
};

unsigned StringlineC::ProjectPointToCurve(const Point3DC& point, InfosT& infos,
                                          CollectionC<RefCountPtrC<Project3DResultC>>& results) const
{
    results.RemoveAll();
    const InfosT hints = infos;
    infos.RemoveAll();
    if (std::isnan(point.GetX() + point.GetY()) || !m_poPolyline)
        return 0;
    ProjectionC projection(*this, point);
    projection.FollowHints(hints);
    if (!projection.HasFound())
        projection.SearchAll();
    return projection.Finish(infos, results);
}
} // namespace RCL
