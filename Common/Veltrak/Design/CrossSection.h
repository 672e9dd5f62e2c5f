#pragma once

#include "Common/RCL/Section.h"

namespace VK {
class CrossSectionNodeC : public RCL::SectionNodeC {
public:
    // How the plot draws it. Marked: an end of the selected edges. Extra: what a method adds.
    enum class SymbolT { Hidden, Normal, Marked, Selected, Extra };

    // Symbol first, then as a constructor of the base
    template <class... Args>
    explicit CrossSectionNodeC(SymbolT symbol, const Args&... args) : SectionNodeC(args...), m_eSymbol(symbol)
    {}

    // Of no stringline
    CrossSectionNodeC(const RCL::DoubleC& offset, const RCL::DoubleC& height, SymbolT symbol)
        : SectionNodeC(nullptr, offset, height), m_eSymbol(symbol)
    {}

    SymbolT GetSymbol() const { return m_eSymbol; }
    void SetSymbol(SymbolT symbol) { m_eSymbol = symbol; }

private:
    SymbolT m_eSymbol;
};

struct EdgeStyleT {
    // 0 is not drawn, 2 is selected
    short width = 1;

    // A grey level; 0 is black
    unsigned char colour = 0;

    // None: straight. Positive: a clockwise arc.
    double radius = GMP::GetQuietNAN4Double();
};

class CrossSectionEdgeC : public RCL::SectionEdgeC {
public:
    CrossSectionEdgeC(const NodeT& from, const NodeT& to, const EdgeStyleT& style = {})
        : SectionEdgeC(from, to), m_oStyle(style)
    {}

    CrossSectionEdgeC(const RCL::DoubleC& fromOffset, const RCL::DoubleC& fromHeight, const RCL::DoubleC& toOffset,
                      const RCL::DoubleC& toHeight, const EdgeStyleT& style = {})
        : SectionEdgeC(fromOffset, fromHeight, toOffset, toHeight), m_oStyle(style)
    {}

    short GetWidth() const { return m_oStyle.width; }
    void SetWidth(short width) { m_oStyle.width = width; }
    unsigned char GetColour() const { return m_oStyle.colour; }
    double GetRadius() const { return m_oStyle.radius; }

    // The one selected edge has a marker above it.
    bool HasMarker() const { return m_bMarker; }
    void SetMarker(bool marker) { m_bMarker = marker; }

protected:
    // Null when an end has no value or the radius is too small
    GMP::SegmentC* CreateGeometry() const override;

private:
    EdgeStyleT m_oStyle;
    bool m_bMarker = false;
};

enum class SelectionTypeT { None, Node, Edge, Crown, Layer };

// A layer at one chainage, with what a method adds for the plot and with the user's selection. A selection that is
// refused leaves the former one. Ids are those of the stringlines.
class CrossSectionC : public RCL::SectionC {
public:
    bool IsEmpty() const override;
    void SetEmpty() override;

    // Appends an edge from each node of the surface inside the working corridor to the next.
    void CreateEdges() override;

    std::vector<NodeT> GetNodes() const;
    std::vector<EdgeT> GetEdges() const;

    // Null unless the line has exactly one
    NodeT FindNode(unsigned long id) const;

    void AddAdditionalNode(const NodeT& node) { m_apoAdditionalNodes.push_back(node); }
    void AddAdditionalEdge(const EdgeT& edge) { m_apoAdditionalEdges.push_back(edge); }
    const std::vector<NodeT>& GetAdditionalNodes() const { return m_apoAdditionalNodes; }
    const std::vector<EdgeT>& GetAdditionalEdges() const { return m_apoAdditionalEdges; }
    void RemoveAdditionalNodes() { m_apoAdditionalNodes.clear(); }
    void RemoveAdditionalEdges() { m_apoAdditionalEdges.clear(); }

    // Of the node, the edge, or the crown's first edge
    unsigned GetSelectedIndex() const { return m_uSelected; }

    bool SelectNode(unsigned long id);
    bool SelectEdge(unsigned long fromId, unsigned long toId);
    bool SelectCrown(unsigned long firstId, unsigned long middleId, unsigned long lastId);
    bool SelectLayer();
    void DeselectAll();

    // To the neighbour of the same kind; nodes that are not drawn are passed over
    bool SelectNext() { return Select(m_eSelection, FindNeighbour(1)); }
    bool SelectPrev() { return Select(m_eSelection, FindNeighbour(-1)); }
    bool IsAtBegin() const { return !FindNeighbour(-1); }
    bool IsAtEnd() const { return !FindNeighbour(1); }

    // Null, or none, with a selection of another kind
    NodeT GetSelectedNode() const;
    EdgeT GetSelectedEdge() const;

    // One for an edge, two for a crown, all for the layer
    std::vector<EdgeT> GetSelectedEdges() const;

private:
    std::optional<unsigned> FindNodeIndex(unsigned long id) const;
    std::optional<unsigned> FindEdges(const std::vector<unsigned long>& ids) const;
    std::optional<unsigned> FindNeighbour(int step) const;
    bool Select(SelectionTypeT, std::optional<unsigned> index);
    void Mark(bool selected);

    std::vector<NodeT> m_apoAdditionalNodes;
    std::vector<EdgeT> m_apoAdditionalEdges;
    SelectionTypeT m_eSelection = SelectionTypeT::None;
    unsigned m_uSelected = 0;
};

// There is no node, or its line does not reach the section in plan, or in the profile where the height is needed.
bool HasStringlineCutFailed(const RCL::SectionC::NodeT& node, bool needsHeight);

// The surface runs through its line there.
bool IsInSurface(const RCL::SectionC::NodeT& node);

bool IsInCorridor(const RCL::DoubleC& offset, double corridor);
} // namespace VK
