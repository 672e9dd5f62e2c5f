#include "Common/Veltrak/Design/RoadStringline.h"

#include "Common/Veltrak/Design/CrossSection.h"
#include "Common/Veltrak/Measuring/RoadModel.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Shapecalc/Line.h"

namespace VK {
using namespace RCL;

namespace {
bool IsExtension(ExtStatusT status)
{
    return status == EXT_START || status == EXT_END;
}

// In space as far as heights are known: where a road crosses itself or winds up, another level may be as near in plan.
double GetWayTo(const Intersect3DResultC& crossing, const GMP::LineC& cut)
{
    const double aside = crossing.GetOffsetHz().GetDbl();
    const double up = crossing.GetBasePt().GetZ() - cut.GetFromPoint().GetZ();
    return std::hypot(aside, std::isnan(up) ? 0 : up);
}

// The way on to where a place is meant to be, but no farther than pegs stand beside a road
double GetWayAlong(const DoubleC& from, const DoubleC& meant)
{
    constexpr double FARTHEST_PEG = 50;
    const DoubleC way = from - meant;
    return way.IsValid() ? std::min(std::abs(way.GetDbl()), FARTHEST_PEG) : 0;
}

// Of a roundabout: it goes on where it begins, so nothing leads beyond its ends.
bool IsClosed(const StringlineC& line)
{
    constexpr double SAME_PLACE = 0.01;
    const GMP::VertexC &start = line.GetPolyline()->GetFromPoint(), &end = line.GetPolyline()->GetToPoint();
    return std::hypot(end.GetX() - start.GetX(), end.GetY() - start.GetY()) < SAME_PLACE;
}

// Lines that end together are cut one by one: beyond an end by less than its station is rounded, a crossing is the end.
void TakeEnd(Intersect3DResultC& crossing, const StringlineC& line)
{
    constexpr double ROUNDED = 1e-4;
    const double along = crossing.GetDistance2D().GetDbl();
    if (IsExtension(crossing.GetExtStatus(ALIGNMENT_HZ)) && along > -ROUNDED &&
        along < line.GetLength2D(ALIGNMENT_HZ).GetDbl() + ROUNDED)
        crossing.SetExtStatus(EXT_ON_PATH, ALIGNMENT_HZ);
}

template <class Item>
void KeepOnly(CollectionC<Item>& items, unsigned index)
{
    const Item kept = items[index];
    items.RemoveAll();
    items.Add(kept);
}

void Clear(Project3DResultC& result, AlignmentT alignment, BaseProjT base)
{
    const double none = GMP::GetQuietNAN4Double();
    const GMP::VertexC point = result.GetBasePt(base);
    if (alignment == ALIGNMENT_HZ) {
        result.SetBasePt({none, none, point.GetZ()}, base);
        result.SetDistance2D({}, base);
    } else {
        result.SetBasePt({point.GetX(), point.GetY(), none}, base);
        result.SetDistance3D({}, base);
    }
    result.SetDirection({}, alignment, base);
    result.SetRadius({}, alignment, base);
    result.SetSegmentType(SEG_NONE, alignment, base);
    result.SetSubSegmentType(SEG_NONE, alignment, base);

    // Each offset is measured square to its own alignment.
    if ((alignment == ALIGNMENT_HZ) == (base == BASE_PROJ_HZ))
        result.SetOffset({}, alignment);
}
} // namespace

void RoadStringlineC::UseExtensions(bool use)
{
    InvalidatePolyline3DInfo();
    DeactivateExtStatus();
    StringlineC::UseExtensions(use);
}

SectionC::NodeT RoadStringlineC::CutStringline(const GMP::LineC& cut, bool useCache, const DoubleC& near)
{
    if (cut.IsEmpty())
        return nullptr;
    InfosT fresh;
    InfosT& infos = useCache ? m_oLastCut : fresh;
    IntersectionsT crossings;
    GMP::RefCountPtrC<Intersect3DResultC> crossing;
    if (Intersect(cut, infos, crossings) > 0) {
        const bool isClosed = IsClosed(*this);
        const auto nearest = std::ranges::min_element(crossings, {}, [&](const auto& each) {
            const bool isBeyond = each->GetExtStatus(ALIGNMENT_HZ) != EXT_ON_PATH;
            return std::tuple(isBeyond && isClosed, GetWayTo(*each, cut) + GetWayAlong(each->GetDistance2D(), near),
                              isBeyond);
        });
        crossing = *nearest;
        TakeEnd(*crossing, *this);
        KeepOnly(infos, static_cast<unsigned>(nearest - crossings.begin()));
    }
    using S = CrossSectionNodeC::SymbolT;
    const bool isCut = crossing && crossing->GetExtStatus(ALIGNMENT_HZ) == EXT_ON_PATH &&
                       crossing->GetExtStatus(ALIGNMENT_VT) == EXT_ON_PATH;
    return GMP::MakeRef<CrossSectionNodeC>(isCut ? S::Normal : S::Hidden, GMP::RefCountPtrC<StringlineC>(this),
                                           crossing);
}

void RoadStringlineC::AskForExtension(bool plan, bool profile, bool isSetoutLine)
{
    using K = GUI::FunctionKeyI;
    GUI::MessageDialogC question(APPL_Road);
    ABL::MsgDefC(isSetoutLine ? M::ExtendLine : M::ExtendSecondLine).ApplyTo(question);
    if (plan)
        question.SetFunctionKey(K::F1, {T::ExtendPlanKey, APPL_Road});
    if (plan && profile)
        question.SetFunctionKey(K::F2, {T::ExtendBothKey, APPL_Road});
    if (profile)
        question.SetFunctionKey(K::F3, {T::ExtendProfileKey, APPL_Road});
    question.SetFunctionKey(K::F4, {T::ExtendNoneKey, APPL_Road});
    question.Execute();
    const auto key = question.GetResultAsFK();
    if (plan)
        m_aoAnswers[ALIGNMENT_HZ].isAccepted = key == K::F1 || key == K::F2;
    if (profile)
        m_aoAnswers[ALIGNMENT_VT].isAccepted = key == K::F2 || key == K::F3;
}

void RoadStringlineC::HandleProjPtExtStatus(Project3DResultC& result, bool isSetoutLine)
{
    // Where an alignment is left, unless the user knows of it
    const auto takeNews = [&](AlignmentT alignment) {
        const ExtStatusT status = result.GetExtStatus(alignment, BASE_PROJ_HZ);
        AnswerT& answer = m_aoAnswers[alignment];
        if ((!IsExtension(status) && status != EXT_GAP) || GetRoadModel().IsSilent() ||
            (IsContinuousMeasureModeActive() && status == answer.reported))
            return EXT_ON_PATH;
        answer = {.reported = status};
        return status;
    };
    const ExtStatusT plan = takeNews(ALIGNMENT_HZ), profile = takeNews(ALIGNMENT_VT);
    if (IsExtension(plan) ? AreExtensionsUsed() : IsExtension(profile))
        AskForExtension(IsExtension(plan), IsExtension(profile), isSetoutLine);
    if (plan == EXT_GAP || profile == EXT_GAP)
        ABL::ShowMessage(plan != EXT_GAP ? M::InProfileGap : profile != EXT_GAP ? M::InPlanGap : M::InBothGaps);

    const auto isUsable = [&](AlignmentT alignment) {
        const ExtStatusT status = result.GetExtStatus(alignment, BASE_PROJ_HZ);
        return status == EXT_ON_PATH || (IsExtension(status) && m_aoAnswers[alignment].isAccepted);
    };
    for (const AlignmentT alignment : {ALIGNMENT_HZ, ALIGNMENT_VT}) {
        if (!isUsable(ALIGNMENT_HZ) || !isUsable(alignment))
            Clear(result, alignment, BASE_PROJ_HZ);
        if (result.GetExtStatus(alignment, BASE_PROJ_VT) != EXT_ON_PATH)
            Clear(result, alignment, BASE_PROJ_VT);
    }
}

GMP::RefCountPtrC<Compute3DResultC> GetPlaceAt(const StringlineC& line, const DoubleC& distance)
{
    GMP::RefCountPtrC<Polyline3DInfoI> info;
    GMP::RefCountPtrC<Compute3DResultC> place;
    line.ComputePointAlongCurve2D(distance, 0, 0, info, place);
    return place;
}

GMP::RefCountPtrC<Compute3DResultC> GetPlaceOnProfile(const StringlineC& line, const DoubleC& distance3D)
{
    GMP::RefCountPtrC<Polyline3DInfoI> info;
    GMP::RefCountPtrC<Compute3DResultC> place;
    line.ComputePointAlongCurve3D(distance3D, 0, 0, info, place);
    return place;
}

GMP::LineC GetCutLineAt(const StringlineC& line, const DoubleC& distance)
{
    GMP::LineC cut;
    const auto place = GetPlaceAt(line, distance);
    if (place && place->GetExtStatus(ALIGNMENT_HZ, BASE_PROJ_HZ) == EXT_ON_PATH)
        cut.Create(GMP::Point3DC(place->GetBasePt(BASE_PROJ_HZ)),
                   place->GetDirection(ALIGNMENT_HZ, BASE_PROJ_HZ).GetDbl() - std::numbers::pi / 2, 1000);
    return cut;
}

GMP::RefCountPtrC<Project3DResultC> GetFootOn(const StringlineC& line, const GMP::VertexC& point, const DoubleC& near)
{
    InfosT infos;
    ProjectionsT feet;
    if (!std::isnan(point.GetX() + point.GetY()))
        line.ProjectPointToCurve(GMP::Point3DC(point), infos, feet);
    const bool isOnLine = GetClosestProjection(infos, feet, near) > 0 && feet[0] &&
                          feet[0]->GetExtStatus(ALIGNMENT_HZ, BASE_PROJ_HZ) == EXT_ON_PATH;
    return isOnLine ? feet[0] : nullptr;
}

double GetWayToLine(const Project3DResultC& foot, const Polyline3DInfoI& place)
{
    constexpr unsigned ELEMENT = 0;
    const double aside = std::abs(foot.GetOffset(ALIGNMENT_HZ).GetDbl());
    const ExtStatusT status = foot.GetExtStatus(ALIGNMENT_HZ, BASE_PROJ_HZ);
    if (!IsExtension(status))
        return aside;
    const DoubleC start = place.GetStartDistance(ALIGNMENT_HZ, ELEMENT, BASE_PROJ_HZ);
    const DoubleC end = status == EXT_START ? start + place.GetLength(ALIGNMENT_HZ, ELEMENT, BASE_PROJ_HZ) : start;
    return std::hypot(aside, (foot.GetDistance2D(BASE_PROJ_HZ) - end).GetDbl());
}

unsigned GetClosestProjection(InfosT& infos, ProjectionsT& results, const DoubleC& distance, const DoubleC& last)
{
    constexpr double AS_LONG = 0.01;
    if (infos.GetCount() != results.GetCount()) {
        infos.RemoveAll();
        results.RemoveAll();
    }
    if (results.IsEmpty())
        return 0;
    const auto getSize = [](const DoubleC& value) { return value.IsValid() ? std::abs(value.GetDbl()) : 0; };
    std::vector<double> ways;
    for (unsigned i = 0; i < results.GetCount(); ++i) {
        const double way =
            GetWayToLine(*results[i], *infos[i]) + GetWayAlong(results[i]->GetDistance2D(BASE_PROJ_HZ), distance);
        ways.push_back(std::isnan(way) ? std::numeric_limits<double>::infinity() : way);
    }
    const double least = *std::ranges::min_element(ways);
    const auto rank = [&](unsigned i) {
        const Project3DResultC& foot = *results[i];
        const bool isBeyond = IsExtension(foot.GetExtStatus(ALIGNMENT_HZ, BASE_PROJ_HZ));
        const double away =
            getSize(last.IsValid() ? foot.GetDistance2D(BASE_PROJ_HZ) - last : foot.GetOffset(ALIGNMENT_VT));
        return std::tuple(ways[i] > least + AS_LONG, isBeyond, away, ways[i]);
    };
    unsigned best = 0;
    for (unsigned i = 1; i < results.GetCount(); ++i) {
        if (rank(i) < rank(best))
            best = i;
    }
    KeepOnly(infos, best);
    KeepOnly(results, best);
    return 1;
}

ProjectionsT GetProjectResultCollection(const IntersectionsT& crossings)
{
    ProjectionsT feet;
    for (const auto& crossing : crossings) {
        const auto foot = GMP::MakeRef<Project3DResultC>();
        foot->SetBasePt(crossing->GetBasePt(), BASE_PROJ_HZ);
        foot->SetDistance2D(crossing->GetDistance2D(), BASE_PROJ_HZ);
        foot->SetDistance3D(crossing->GetDistance3D(), BASE_PROJ_HZ);
        foot->SetOffset(-crossing->GetOffsetHz(), ALIGNMENT_HZ);
        for (const AlignmentT a : {ALIGNMENT_HZ, ALIGNMENT_VT}) {
            foot->SetDirection(crossing->GetDirection(a), a, BASE_PROJ_HZ);
            foot->SetRadius(crossing->GetRadius(a), a, BASE_PROJ_HZ);
            foot->SetSegmentType(crossing->GetSegmentType(a), a, BASE_PROJ_HZ);
            foot->SetSubSegmentType(crossing->GetSubSegmentType(a), a, BASE_PROJ_HZ);
            foot->SetExtStatus(crossing->GetExtStatus(a), a, BASE_PROJ_HZ);
        }
        feet.Add(foot);
    }
    return feet;
}
} // namespace VK
