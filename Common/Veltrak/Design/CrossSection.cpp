#include "Common/Veltrak/Design/CrossSection.h"

#include "Common/RCL/Functions.h"
#include "Common/Veltrak/Shell/Ground.h"
#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Line.h"

namespace VK {
namespace {
using SymbolT = CrossSectionNodeC::SymbolT;

// A node that was not cut stays hidden, whatever is selected.
void Show(const RCL::SectionC::NodeT& node, SymbolT symbol)
{
    const auto own = node.Cast<CrossSectionNodeC>();
    if (own && own->GetSymbol() != SymbolT::Hidden)
        own->SetSymbol(symbol);
}

bool IsDrawn(const RCL::SectionC::NodeT& node, double corridor)
{
    const auto own = node.Cast<CrossSectionNodeC>();
    return own && own->GetSymbol() != SymbolT::Hidden && own->GetHeight().IsValid() &&
           IsInCorridor(own->GetOffset(), corridor);
}

// Empty when none or several pass
template <class Test>
std::optional<unsigned> FindOnly(std::size_t count, Test passes)
{
    auto found = std::views::iota(0U, static_cast<unsigned>(count)) | std::views::filter(passes);
    return std::ranges::distance(found) == 1 ? std::optional(found.front()) : std::nullopt;
}
} // namespace

bool HasStringlineCutFailed(const RCL::SectionC::NodeT& node, bool needsHeight)
{
    if (!node || !node->GetOffset().IsValid() || node->GetExtStatus(RCL::ALIGNMENT_HZ) != RCL::EXT_ON_PATH)
        return true;
    return needsHeight && (!node->GetHeight().IsValid() || node->GetExtStatus(RCL::ALIGNMENT_VT) != RCL::EXT_ON_PATH);
}

bool IsInSurface(const RCL::SectionC::NodeT& node)
{
    return !HasStringlineCutFailed(node, true) && node->IsInLayerSurface();
}

bool IsInCorridor(const RCL::DoubleC& offset, double corridor)
{
    return RCL::RCL_Abs(offset) <= corridor;
}

GMP::SegmentC* CrossSectionEdgeC::CreateGeometry() const
{
    if (!GetFromNode() || !GetToNode())
        return nullptr;
    const GMP::Point3DC from(GetFromNode()->GetGeometry()), to(GetToNode()->GetGeometry());
    if (std::isnan(from.GetX() + from.GetY() + to.GetX() + to.GetY()))
        return nullptr;
    if (std::isnan(GetRadius()))
        return SectionEdgeC::CreateGeometry();
    auto arc = std::make_unique<GMP::CircularArcC>();
    return arc->Create(from, to, std::abs(GetRadius()), GetRadius() > 0) == 0 ? arc.release() : nullptr;
}

bool CrossSectionC::IsEmpty() const
{
    return m_apoAdditionalNodes.empty() && m_apoAdditionalEdges.empty() && SectionC::IsEmpty();
}

void CrossSectionC::SetEmpty()
{
    RemoveAdditionalNodes();
    RemoveAdditionalEdges();
    m_eSelection = SelectionTypeT::None;
    m_uSelected = 0;
    SectionC::SetEmpty();
}

void CrossSectionC::CreateEdges()
{
    const double corridor = GetHzWorkingCorridor();
    NodeT last;
    for (const NodeT& node : GetNodes()) {
        if (!IsInSurface(node) || !IsInCorridor(node->GetOffset(), corridor))
            continue;
        if (last)
            AddEdge(GMP::MakeRef<CrossSectionEdgeC>(last, node));
        last = node;
    }
}

std::vector<RCL::SectionC::NodeT> CrossSectionC::GetNodes() const
{
    std::vector<NodeT> nodes(GetNodeCount());
    for (unsigned i = 0; i < nodes.size(); ++i)
        GetNode(i, nodes[i]);
    return nodes;
}

std::vector<RCL::SectionC::EdgeT> CrossSectionC::GetEdges() const
{
    std::vector<EdgeT> edges(GetEdgeCount());
    for (unsigned i = 0; i < edges.size(); ++i)
        GetEdge(i, edges[i]);
    return edges;
}

std::optional<unsigned> CrossSectionC::FindNodeIndex(unsigned long id) const
{
    const auto nodes = GetNodes();
    return FindOnly(nodes.size(), [&](unsigned i) { return id != 0 && nodes[i]->GetUniqueId() == id; });
}

RCL::SectionC::NodeT CrossSectionC::FindNode(unsigned long id) const
{
    NodeT node;
    if (const auto index = FindNodeIndex(id))
        GetNode(*index, node);
    return node;
}

// The first of the edges that run through these lines one after the other
std::optional<unsigned> CrossSectionC::FindEdges(const std::vector<unsigned long>& ids) const
{
    const auto edges = GetEdges();
    const auto isOf = [](const NodeT& node, unsigned long id) { return id != 0 && node && node->GetUniqueId() == id; };
    return FindOnly(edges.size(), [&](unsigned first) {
        for (std::size_t i = 0; i + 1 < ids.size(); ++i) {
            if (first + i >= edges.size() || !isOf(edges[first + i]->GetFromNode(), ids[i]) ||
                !isOf(edges[first + i]->GetToNode(), ids[i + 1]))
                return false;
        }
        return true;
    });
}

std::optional<unsigned> CrossSectionC::FindNeighbour(int step) const
{
    // A step back from the first gives an index beyond all others.
    unsigned index = m_uSelected + step;
    if (m_eSelection == SelectionTypeT::Node) {
        const double corridor = GetHzWorkingCorridor();
        for (NodeT node; GetNode(index, node); index += step) {
            if (IsDrawn(node, corridor))
                return index;
        }
    }
    const bool isEdge = m_eSelection == SelectionTypeT::Edge && index < GetEdgeCount();
    const bool isCrown = m_eSelection == SelectionTypeT::Crown && index < GetEdgeCount() && index + 1 < GetEdgeCount();
    return isEdge || isCrown ? std::optional(index) : std::nullopt;
}

bool CrossSectionC::SelectNode(unsigned long id)
{
    return Select(SelectionTypeT::Node, FindNodeIndex(id));
}

bool CrossSectionC::SelectEdge(unsigned long fromId, unsigned long toId)
{
    return Select(SelectionTypeT::Edge, FindEdges({fromId, toId}));
}

bool CrossSectionC::SelectCrown(unsigned long firstId, unsigned long middleId, unsigned long lastId)
{
    return Select(SelectionTypeT::Crown, FindEdges({firstId, middleId, lastId}));
}

bool CrossSectionC::SelectLayer()
{
    return !SectionC::IsEmpty() && Select(SelectionTypeT::Layer, 0);
}

bool CrossSectionC::Select(SelectionTypeT type, std::optional<unsigned> index)
{
    if (!index)
        return false;
    DeselectAll();
    m_eSelection = type;
    m_uSelected = *index;
    Mark(true);
    return true;
}

void CrossSectionC::DeselectAll()
{
    Mark(false);
    m_eSelection = SelectionTypeT::None;
}

void CrossSectionC::Mark(bool selected)
{
    const SymbolT end = selected ? SymbolT::Marked : SymbolT::Normal;
    const auto edges = GetSelectedEdges();
    for (const EdgeT& edge : edges) {
        Show(edge->GetFromNode(), end);
        Show(edge->GetToNode(), end);
        if (const auto own = edge.Cast<CrossSectionEdgeC>()) {
            own->SetWidth(selected ? 2 : 1);
            own->SetMarker(selected && m_eSelection == SelectionTypeT::Edge);
        }
    }
    if (m_eSelection == SelectionTypeT::Layer) {
        for (const NodeT& node : GetNodes())
            Show(node, end);
    }
    const bool isCrown = m_eSelection == SelectionTypeT::Crown && !edges.empty();
    Show(isCrown ? edges[0]->GetToNode() : GetSelectedNode(), selected ? SymbolT::Selected : SymbolT::Normal);
}

RCL::SectionC::NodeT CrossSectionC::GetSelectedNode() const
{
    NodeT node;
    if (m_eSelection == SelectionTypeT::Node)
        GetNode(m_uSelected, node);
    return node;
}

RCL::SectionC::EdgeT CrossSectionC::GetSelectedEdge() const
{
    EdgeT edge;
    if (m_eSelection == SelectionTypeT::Edge)
        GetEdge(m_uSelected, edge);
    return edge;
}

std::vector<RCL::SectionC::EdgeT> CrossSectionC::GetSelectedEdges() const
{
    const auto edges = GetEdges();
    if (m_eSelection == SelectionTypeT::Layer)
        return edges;
    const std::size_t count = m_eSelection == SelectionTypeT::Edge ? 1 : m_eSelection == SelectionTypeT::Crown ? 2 : 0;
    if (m_uSelected + count > edges.size())
        return {};
    return {edges.begin() + m_uSelected, edges.begin() + m_uSelected + count};
}
} // namespace VK
