#include "Applications/Common/Trellan/Road/Road.h"

namespace VKE {
namespace {
GTK::AdjustT ToAdjust(bool movesAll)
{
    return movesAll ? GTK::AdjustT::MoveAll : GTK::AdjustT::KeepRadius;
}
} // namespace

const GTK::GtkReference2DC& RoadT::Get(ChainT chain) const
{
    return chain == ChainT::Plan ? alignment : alignment.GetProfile();
}

GTK::GtkReference2DC& RoadT::Get(ChainT chain)
{
    return chain == ChainT::Plan ? alignment : alignment.GetProfile();
}

bool RoadT::IsBegun(ChainT chain) const
{
    const GMP::Point3DC start = GetJoint(chain, 0);
    return !Get(chain).IsEmpty() || start.GetX() != 0 || start.GetY() != 0;
}

double RoadT::GetChainage(ChainT chain, std::size_t index) const
{
    return chain == ChainT::Plan ? alignment.GetSegmentChainage(index)
                                 : alignment.GetStartChainage() + GetJoint(chain, index).GetX();
}

GMP::Point3DC RoadT::GetJoint(ChainT chain, std::size_t index) const
{
    const auto& elements = Get(chain);
    const GMP::VertexC joint = elements.IsEmpty() ? (chain == ChainT::Plan ? planStart : profileStart)
                               : index == 0       ? elements.GetStartPoint()->GetVertex()
                                                  : elements.GetSegment(index - 1)->GetToPoint().GetVertex();
    return {joint.GetX(), joint.GetY()};
}

bool RoadT::SetStartChainage(double chainage)
{
    if (IsBegun(ChainT::Profile))
        profileStart = {profileStart.GetX() + alignment.GetStartChainage() - chainage, profileStart.GetY()};
    const bool isMoved = alignment.GetProfile().TransformSegments({alignment.GetStartChainage() - chainage, 0}, 0);
    alignment.SetStartChainage(chainage);
    return isMoved;
}

bool RoadT::MoveStart(ChainT chain, const GMP::VertexC& start, bool movesAll)
{
    (chain == ChainT::Plan ? planStart : profileStart) = start;
    auto& elements = Get(chain);
    if (elements.IsEmpty())
        return true;
    if (movesAll)
        return elements.TransformSegments(GMP::Plan::Between(*elements.GetStartPoint(), start), 0);
    return elements.ReshapeSegment(0, GMP::Point3DC(start), GTK::GetBearing(*elements.GetSegment(0), GTK::EndT::Start));
}

bool RoadT::Insert(ChainT chain, std::size_t index, const GMP::SegmentC& element, bool movesAll)
{
    auto& elements = Get(chain);
    return index == elements.GetSegmentCount() ? elements.AddSegment(element)
                                               : elements.InsertSegment(element, index, ToAdjust(movesAll));
}

bool RoadT::Replace(ChainT chain, std::size_t index, const GMP::SegmentC& element, bool movesAll)
{
    return Get(chain).ReplaceSegment(index, element, ToAdjust(movesAll));
}

bool RoadT::Remove(ChainT chain, std::size_t index, bool movesAll)
{
    (chain == ChainT::Plan ? planStart : profileStart) = GetJoint(chain, 0).GetVertex();
    return Get(chain).RemoveSegment(index, ToAdjust(movesAll));
}

std::pair<double, double> RoadT::GetRange() const
{
    const double start = alignment.GetStartChainage(), end = alignment.GetEndChainage();
    const std::size_t count = alignment.GetProfile().GetSegmentCount();
    if (count == 0)
        return {start, end};
    return {std::max(start, GetChainage(ChainT::Profile, 0)), std::min(end, GetChainage(ChainT::Profile, count))};
}

double RoadT::FitIntoRange(double chainage) const
{
    const auto [low, high] = GetRange();
    const double inside = std::min(std::max(chainage, low), high);
    return std::abs(chainage - inside) <= GAP_TOLERANCE ? inside : chainage;
}

std::optional<std::size_t> RoadT::CheckXSectionsChainage() const
{
    const auto [low, high] = GetRange();
    for (std::size_t i = 0; i < sections.assignments.size(); ++i)
        if (const double at = sections.assignments[i].station;
            at <= low - GTK::TOLERANCE || at >= high + GTK::TOLERANCE)
            return i;
    return std::nullopt;
}
} // namespace VKE
