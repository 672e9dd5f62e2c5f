#pragma once

#include "Common/Veltrak/Design/RoadLayer.h"

namespace VK {
// A layer at one chainage, as the view shows it. All values are on the grid.
class ViewDataModelC {
public:
    using NodeT = RCL::SectionC::NodeT;

    ViewDataModelC(const RoadLayerPtrT&, const RCL::ChainageC&);

    const RoadLayerC& GetLayer() const { return *m_poLayer; }
    const RCL::ChainageC& GetChainage() const { return m_oChainage; }
    const GMP::RefCountPtrC<CrossSectionC>& GetCrossSection() const { return m_poSection; }

    // False, and the user is told, beyond either end of the chainage line
    bool Step(const RCL::DoubleC& distance);

    // Searches each line anew.
    void Recut();

    // The lines that the section cuts inside the working corridor, in the order of the section
    std::vector<NodeT> GetLines(bool needsHeight) const;

    // The wanted line if it is there, else the centreline, else the first; 0 without lines
    unsigned long ChooseLine(const std::vector<NodeT>& lines, unsigned long wantedId) const;

    // No value where the line has no profile here
    static RCL::DoubleC GetHeight(const NodeT&);

    // Above the centreline
    RCL::DoubleC GetHeightDifference(const NodeT&) const;

    // Exactly 0 for the centreline
    RCL::DoubleC GetOffset(const NodeT&) const;

private:
    const RoadLayerPtrT m_poLayer;
    RCL::ChainageC m_oChainage;
    const GMP::RefCountPtrC<CrossSectionC> m_poSection = GMP::MakeRef<CrossSectionC>();
};
} // namespace VK
