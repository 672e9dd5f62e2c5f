#include "Applications/WMX/VeltrakRail/RailLayer.h"

#include "Applications/WMX/VeltrakRail/Config.h"
#include "Common/RCL/Functions.h"

namespace VKR {
using namespace RCL;

namespace {
// The offset where it counts: on the line or less than a metre before it, and near enough for a rail
DoubleC Accept(const DoubleC& offset, ExtStatusT status, const DoubleC& distance)
{
    constexpr double FARTHEST = 2;
    const bool isBeside = status == EXT_ON_PATH || (status == EXT_START && distance > -1);
    return isBeside && RCL_Abs(offset) < FARTHEST ? offset : DoubleC();
}

DoubleC GetOffsetOf(const GMP::VertexC& point, const StringlineC& centreline)
{
    InfosT infos;
    VK::ProjectionsT feet;
    centreline.ProjectPointToCurve(GMP::Point3DC(point), infos, feet);
    if (VK::GetClosestProjection(infos, feet) == 0)
        return {};
    return Accept(feet[0]->GetOffset(ALIGNMENT_HZ), feet[0]->GetExtStatus(ALIGNMENT_HZ, BASE_PROJ_HZ),
                  feet[0]->GetDistance2D(BASE_PROJ_HZ));
}

// At the rail's start, else at the centreline's, else at the first tenth of the rail that has one
DoubleC FindOffset(VK::RoadStringlineC& rail, const StringlineC& centreline)
{
    constexpr int STEPS = 10;
    DoubleC offset = GetOffsetOf(rail.GetPolyline()->GetFromPoint(), centreline);
    if (const auto node = offset.IsValid() ? nullptr : rail.CutStringline(VK::GetCutLineAt(centreline, 0), false))
        offset = Accept(node->GetOffset(), node->GetExtStatus(ALIGNMENT_HZ), node->GetDistance2D());
    for (int step = 1; step <= STEPS && !offset.IsValid(); ++step) {
        const GMP::LineC across = VK::GetCutLineAt(rail, rail.GetLength2D(ALIGNMENT_HZ) * step / STEPS);
        if (!across.IsEmpty())
            offset = GetOffsetOf(across.GetFromPoint(), centreline);
    }
    return offset;
}
} // namespace

bool RailLayerC::CheckTrackDefinition(bool useChainageLine)
{
    m_ulTrackType = TT_Invalid;
    m_ulLeftRail = m_ulRightRail = 0;
    if (!GetCentreline())
        return false;
    unsigned long chainageLine = GetCentrelineId();
    std::vector<VK::RoadStringlineC*> rails;
    for (const auto& line : GetStringlines()) {
        if (line->GetUniqueId() == GetCentrelineId())
            continue;
        if (line->IsInLayerSurface())
            rails.push_back(&*line);
        else if (useChainageLine)
            chainageLine = line->GetUniqueId();
    }
    if (rails.size() >= 2 && !FindRails(*rails[0], *rails[1]))
        return false;
    m_ulTrackType = GetCentreline()->Has3DGeometry() ? TT_Centreline3D : TT_Centreline2D;
    if (chainageLine != GetCentrelineId())
        m_ulTrackType |= TT_ChainageLine;
    if (rails.size() >= 2)
        m_ulTrackType |= TT_TwoRails;
    SetChainageStringlineId(chainageLine);
    return true;
}

bool RailLayerC::FindRails(VK::RoadStringlineC& first, VK::RoadStringlineC& second)
{
    const DoubleC apart = FindOffset(second, *GetCentreline()) - FindOffset(first, *GetCentreline());
    if (!apart.IsValid())
        return false;
    m_ulLeftRail = (apart >= 0 ? first : second).GetUniqueId();
    m_ulRightRail = (apart >= 0 ? second : first).GetUniqueId();
    return true;
}

GMP::RefCountPtrC<VK::RoadStringlineC> RailLayerC::GetRail(RailT rail) const
{
    if (rail == RailT::None)
        return nullptr;
    const unsigned long id = rail == RailT::Left    ? m_ulLeftRail
                             : rail == RailT::Right ? m_ulRightRail
                                                    : GetCentrelineId();
    return GetStringlineById(id).Cast<VK::RoadStringlineC>();
}

TrackInputT RailLayerC::MakeInput(const std::function<SectionC::NodeT(VK::RoadStringlineC&)>& getNode) const
{
    const auto getPoint = [&](RailT rail) {
        const auto line = GetRail(rail);
        return VK::GetSectionPoint(line ? getNode(*line) : nullptr);
    };
    TrackInputT input;
    input.centre = getPoint(RailT::Centre);
    if (CheckStatusTrack(TT_TwoRails))
        input.rails = {getPoint(RailT::Left), getPoint(RailT::Right)};
    return input;
}

TrackInputT RailLayerC::ReadTrack(const VK::CrossSectionC& section) const
{
    return MakeInput([&](const auto& line) { return section.FindNode(line.GetUniqueId()); });
}

TrackInputT RailLayerC::CutTrack(const GMP::LineC& cut) const
{
    return MakeInput([&](auto& line) { return line.CutStringline(cut, false); });
}

GMP::RefCountPtrC<LayerC> RailLoaderC::LoadLayer(ODM::DbDatabaseC* database, const ODM::DbFeatureRefC& feature,
                                                 const char* path) const
{
    const auto layer = LoaderC::LoadLayer(database, feature, path);
    if (const auto track = layer.Cast<RailLayerC>())
        track->CheckTrackDefinition(GetSettings().m_bUseChainageCL);
    return layer;
}
} // namespace VKR
