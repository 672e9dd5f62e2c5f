#pragma once

#include "Common/RCL/Stringline.h"

#include <vector>

namespace RCL {
// Where a stringline crosses a section: x is the offset from the centreline, y the height. Either may be missing.
class SectionNodeC : public GMP::RefCountC {
public:
    SectionNodeC() : SectionNodeC(nullptr, nullptr) {}

    // From a crossing; id, number, name and surface are the stringline's.
    SectionNodeC(const GMP::RefCountPtrC<StringlineC>& line, const GMP::RefCountPtrC<Intersect3DResultC>& crossing);

    // Without a crossing
    SectionNodeC(const GMP::RefCountPtrC<StringlineC>& line, const DoubleC& offset, const DoubleC& height);

    // In the layer surface, and on the alignments in as far as it has values. The crossing is not used.
    SectionNodeC(const StringC& name, unsigned long id, unsigned long sequenceNumber, const DoubleC& offset,
                 const DoubleC& height, const GMP::RefCountPtrC<Intersect3DResultC>& crossing);

    const StringC& GetName() const { return m_strName; }

    // Of the stringline
    unsigned long GetUniqueId() const { return m_ulUniqueId; }
    unsigned long GetSequenceNumber() const { return m_ulSequenceNumber; }
    bool IsInLayerSurface() const { return m_bInLayerSurface; }

    const GMP::VertexC& GetGeometry() const { return m_oVertex; }
    const DoubleC& GetOffset() const { return m_poCrossing->GetOffsetHz(); }
    DoubleC GetHeight() const { return m_oVertex.GetY(); }

    const GMP::VertexC& GetBasePt() const { return m_poCrossing->GetBasePt(); }
    const DoubleC& GetDirection(AlignmentT a) const { return m_poCrossing->GetDirection(a); }
    const DoubleC& GetRadius(AlignmentT a) const { return m_poCrossing->GetRadius(a); }
    SegmentTypeT GetSegmentType(AlignmentT a) const { return m_poCrossing->GetSegmentType(a); }
    SegmentTypeT GetSubSegmentType(AlignmentT a) const { return m_poCrossing->GetSubSegmentType(a); }
    const DoubleC& GetDistance2D() const { return m_poCrossing->GetDistance2D(); }
    const DoubleC& GetDistance3D() const { return m_poCrossing->GetDistance3D(); }
    ExtStatusT GetExtStatus(AlignmentT a) const { return m_poCrossing->GetExtStatus(a); }

private:
    void TakeLine(const GMP::RefCountPtrC<StringlineC>& line);

    unsigned long m_ulUniqueId = 0;
    unsigned long m_ulSequenceNumber = 0;
    bool m_bInLayerSurface = false;
    GMP::VertexC m_oVertex;
    StringC m_strName;
    GMP::RefCountPtrC<Intersect3DResultC> m_poCrossing;
};

// What connects two nodes: a straight line, unless a derived class makes something else.
class SectionEdgeC : public GMP::RefCountC {
public:
    using NodeT = GMP::RefCountPtrC<SectionNodeC>;

    SectionEdgeC() = default;
    SectionEdgeC(const NodeT& from, const NodeT& to) : m_poFrom(from), m_poTo(to) {}
    SectionEdgeC(const DoubleC& fromOffset, const DoubleC& fromHeight, const DoubleC& toOffset,
                 const DoubleC& toHeight);

    const NodeT& GetFromNode() const { return m_poFrom; }
    const NodeT& GetToNode() const { return m_poTo; }

    // The geometry made before stays.
    void SetFromNode(const NodeT& node) { m_poFrom = node; }
    void SetToNode(const NodeT& node) { m_poTo = node; }

    // Made at the first call; null while a node is missing
    const GMP::RefCountPtrC<GMP::SegmentC>& GetGeometry() const;

protected:
    virtual GMP::SegmentC* CreateGeometry() const;

private:
    NodeT m_poFrom;
    NodeT m_poTo;
    mutable GMP::RefCountPtrC<GMP::SegmentC> m_poGeometry;
};

// A road layer across the alignment at one chainage. Copies share nodes and edges.
class SectionC : public GMP::RefCountC {
public:
    using NodeT = GMP::RefCountPtrC<SectionNodeC>;
    using EdgeT = GMP::RefCountPtrC<SectionEdgeC>;

    virtual bool IsEmpty() const { return m_aNodes.empty() && m_aEdges.empty(); }
    virtual void SetEmpty();

    // For derived classes, which know what belongs together
    virtual void CreateEdges() {}

    bool AddNode(const NodeT& node);
    bool ReplaceNode(unsigned index, const NodeT& node);
    void AddEdge(const EdgeT& edge) { m_aEdges.push_back(edge); }
    void RemoveEdges();

    // With flags only the nodes on both alignments, or those in the layer surface
    unsigned GetNodeCount(bool validOnly = false, bool surfaceOnly = false) const;
    bool GetNode(unsigned index, NodeT& node) const;
    unsigned GetNode(unsigned long uniqueId, CollectionC<NodeT>& nodes) const;
    unsigned GetEdgeCount() const { return static_cast<unsigned>(m_aEdges.size()); }
    bool GetEdge(unsigned index, EdgeT& edge) const;

    // The edges in a row, as they were at the first call; RemoveEdges and SetEmpty drop it.
    const GMP::RefCountPtrC<GMP::Polyline2DC>& GetGeometry() const;

    // Nearest by offset alone, or by offset and height
    bool GetClosestNode(const DoubleC& offset, const DoubleC& height, BaseProjT base, NodeT& node,
                        unsigned& index) const;
    bool GetClosestEdge(const DoubleC& offset, const DoubleC& height, BaseProjT base, EdgeT& edge,
                        unsigned& index) const;

    // Refused when a node has none
    bool SortBySequenceNumber();

    // Nodes without offset come last.
    bool SortByOffset();

protected:
    bool AreSequenceNumbersValid() const;

private:
    bool FindEdgeAtOffset(double offset, unsigned& index) const;
    bool FindNearestEdge(const GMP::Point3DC& point, unsigned& index) const;

    std::vector<NodeT> m_aNodes;
    std::vector<EdgeT> m_aEdges;
    mutable GMP::RefCountPtrC<GMP::Polyline2DC> m_poGeometry;
};
} // namespace RCL
