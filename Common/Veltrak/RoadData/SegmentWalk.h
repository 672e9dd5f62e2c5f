#pragma once

#include "Common/Veltrak/Design/RoadLayer.h"
#include "Common/Veltrak/RoadData/PlaceLines.h"

namespace VK {
// Goes from element to element of a line's plan or profile. A gap between two paths counts as one, and so does what
// lies before the start and beyond the end.
class SegmentWalkC {
public:
    // Begins where the section has met the line. Without a node, or such an alignment, there is nothing to walk.
    SegmentWalkC(const RoadLayerC&, const RCL::SectionC::NodeT&, RCL::AlignmentT);

    RCL::ExtStatusT GetStatus() const { return m_aoElements[m_unAt].status; }
    bool HasNext() const { return m_unAt + 1 < m_aoElements.size(); }
    bool HasPrevious() const { return m_unAt > 0; }
    void NextSegment() { m_unAt += HasNext(); }
    void PreviousSegment() { m_unAt -= HasPrevious(); }

    // Of a gap only the points; nothing on the open side before the start and beyond the end
    PlaceT GetPlace(bool atStart) const;

    // Of that place on the layer's chainage line, on the grid
    RCL::ChainageC GetChainage(bool atStart) const;

private:
    // Distances along the alignment, just inside the elements on which its ends lie; NaN: open
    struct ElementT {
        RCL::ExtStatusT status;
        double start, end;
    };

    void ListElements();
    void GoTo(const RCL::SectionNodeC&);
    GMP::RefCountPtrC<RCL::Compute3DResultC> Compute(bool atStart) const;

    const RCL::LayerC::StringlineT m_poLine, m_poCentreline, m_poChainageLine;
    const RCL::AlignmentT m_eAlignment;
    std::vector<ElementT> m_aoElements;
    std::size_t m_unAt = 0;
};
} // namespace VK
