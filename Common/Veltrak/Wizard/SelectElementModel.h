#pragma once

#include "Common/Veltrak/Wizard/TaskData.h"
#include "Screenkit/Model.h"

#include <optional>

namespace VK {
// A line that can be chosen. Offset and height are those at the plot chainage, where the list comes from a section.
struct ListItemC {
    // 0: the entry for no second line
    unsigned long uniqueId = 0;
    StringC name;
    RCL::DoubleC offset, height;
};

// The lines that the active method can work on, or the possible second lines, and the choice among them. The choice is
// the task's.
class SelectElementModelC : public GUI::ModelC {
public:
    explicit SelectElementModelC(bool isSecondLineMode) : m_bSecondLine(isSecondLineMode) {}

    RCL::ChainageC GetPlotChainage() const;
    void SetPlotChainage(const RCL::ChainageC&);
    unsigned long GetLineId(LineT) const;
    void SetLineId(LineT, unsigned long id);

    // From left to right, or in the order of the layer
    const std::vector<ListItemC>& GetItems() const { return m_aoItems; }
    std::optional<std::size_t> FindItemByUniqueId(unsigned long id) const;

    // The row of the chosen line: of a slope its left line, of a crown its middle one
    std::optional<std::size_t> GetCurrentRow() const;

    // It has the neighbours that the method needs.
    bool CanSelectRow(std::size_t row) const;

    // With these neighbours. The hinge of a slope becomes its line nearer to the centreline. False: nothing is chosen.
    bool SelectRow(std::optional<std::size_t> row);

    void BuildItemList();

    // Keeps the choice where it can, else takes the centreline or the line nearest to it.
    bool SelectDefaultLines();

    // Cuts the task's section at the plot chainage, then does the two above.
    void UpdateCrossSection(bool invalidate);

    // The ids of the outermost edge of the surface on the side of that offset, left first
    std::optional<std::pair<unsigned long, unsigned long>> FindOuterSurfaceLines(const RCL::DoubleC& offset) const;

private:
    // Of the row that is chosen, how many are needed on either side
    std::size_t GetRowsBefore() const;
    std::size_t GetRowsAfter() const;
    LineT GetCurrentRole() const;
    void ProposeHinge(unsigned long leftId, unsigned long rightId) const;

    const bool m_bSecondLine;
    std::vector<ListItemC> m_aoItems;
};
} // namespace VK
