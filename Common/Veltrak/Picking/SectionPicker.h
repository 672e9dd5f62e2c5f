#pragma once

#include "Common/Veltrak/Design/CrossSection.h"
#include "Common/Veltrak/Shell/Screens.h"

namespace VK {
class PlotDrawCtrlC;
using SectionPtrT = GMP::RefCountPtrC<CrossSectionC>;

// A node is the middle line, an edge the left and the right one. 0: none
struct PickedLinesT {
    unsigned long left = 0, middle = 0, right = 0;
    bool operator==(const PickedLinesT&) const = default;
};

// A plot in which the user picks a node, an edge or a crown by keys and pen, and zooms. It gives its dialog F2 to F5
// and SHIFT F3. The selection is the section's.
class SectionPickerC {
public:
    // `onPicked` runs after each choice of the user.
    SectionPickerC(GUI::StandardDialogC&, SectionPtrT, SelectionTypeT, std::function<void()> onPicked);

    // In OnInitDialog, with its content rectangle, below so many lines. Without keys the plot only shows.
    void AddPlot(GUI::RectT area, int linesAbove, bool canPick = true);

    // For a plot that only shows
    void AddZoomKeys();

    // False, and the selection stays: the section has no such element
    bool Select(const PickedLinesT&);

    // The element next to the centreline
    bool SelectInnermost();

    PickedLinesT GetLines() const;
    StringC GetName(unsigned long lineId) const;

    // The keys pass over the edge with this index.
    void SkipEdge(std::optional<unsigned> index) { m_oSkipped = index; }

    // Draws, and enables the keys.
    void Show();
    void Fit();
    void CenterOnSelection();

private:
    bool CanStep(int step) const;
    void Step(int step);
    void Zoom(double factor);
    bool SelectNear(double offset, double height);
    bool SelectCrownAt(unsigned firstEdge);
    void OnPicked();

    GUI::StandardDialogC& m_oDialog;
    const SectionPtrT m_poSection;
    const SelectionTypeT m_eKind;
    const std::function<void()> m_fnOnPicked;
    std::optional<unsigned> m_oSkipped;
    PlotDrawCtrlC* m_poPlot = nullptr;
};

// What the active method works on
SelectionTypeT GetSelectionKind();

// With the hinge that they propose; lines that it has already keep the user's.
void GiveLinesToTask(const PickedLinesT&, const CrossSectionC&);

// With nodes of its own and nothing selected, to pick in without marking the original
SectionPtrT CopySection(const CrossSectionC&);
} // namespace VK
