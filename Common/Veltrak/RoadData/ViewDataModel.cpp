#include "Common/Veltrak/RoadData/ViewDataModel.h"

#include "Common/Veltrak/Shell/Ground.h"

namespace VK {
ViewDataModelC::ViewDataModelC(const RoadLayerPtrT& layer, const RCL::ChainageC& chainage)
    : m_poLayer(layer), m_oChainage(chainage)
{
    Recut();
}

bool ViewDataModelC::Step(const RCL::DoubleC& distance)
{
    if (!m_poLayer->IncrementChainage(m_oChainage, distance, true))
        return false;
    m_poLayer->CutAtChainage(m_oChainage, *m_poSection);
    return true;
}

void ViewDataModelC::Recut()
{
    m_poLayer->CutAtChainage(m_oChainage, *m_poSection);
}

std::vector<ViewDataModelC::NodeT> ViewDataModelC::GetLines(bool needsHeight) const
{
    const double corridor = GetHzWorkingCorridor();
    auto lines = m_poSection->GetNodes();
    std::erase_if(lines, [&](const NodeT& node) {
        return HasStringlineCutFailed(node, needsHeight) || !IsInCorridor(node->GetOffset(), corridor);
    });
    return lines;
}

unsigned long ViewDataModelC::ChooseLine(const std::vector<NodeT>& lines, unsigned long wantedId) const
{
    for (const unsigned long id : {wantedId, m_poLayer->GetCentrelineId()}) {
        if (std::ranges::any_of(lines, [id](const NodeT& line) { return line->GetUniqueId() == id; }))
            return id;
    }
    return lines.empty() ? 0 : lines.front()->GetUniqueId();
}

RCL::DoubleC ViewDataModelC::GetHeight(const NodeT& line)
{
    return HasStringlineCutFailed(line, true) ? RCL::DoubleC() : line->GetHeight();
}

RCL::DoubleC ViewDataModelC::GetHeightDifference(const NodeT& line) const
{
    return GetHeight(line) - GetHeight(m_poSection->FindNode(m_poLayer->GetCentrelineId()));
}

RCL::DoubleC ViewDataModelC::GetOffset(const NodeT& line) const
{
    return line->GetUniqueId() == m_poLayer->GetCentrelineId() ? RCL::DoubleC(0) : line->GetOffset();
}
} // namespace VK
