#pragma once

#include "Applications/Common/Trellan/Alignment/ElementKinds.h"

namespace VKE {
// Edits the element at an index of its chain, or makes a new one that goes there. It closes with CONT when the road
// has it.
class ElementControllerC : public MethodEditorC {
public:
    ElementControllerC(VKEditorModelC&, const ElementKindT&, std::size_t index, bool isNew);

private:
    ValuesC Reset() override;
    std::optional<ValuesC> Compute(std::size_t method, const ValuesC&) override;
    bool Accept() override;
    void Draw() override { DrawChain(m_oKind.chain, m_poElement); }

    bool IsStored(const GMP::SegmentC&, const ValuesC&) const;
    bool IsEndCoordAccepted() const;

    const ElementKindT& m_oKind;
    const std::size_t m_unIndex;

    // Null for a new one
    const SegmentPtrT m_poStored;
    SegmentPtrT m_poElement;
};

// Whether the elements from that index on move as a block. Asks only when there are some; empty: the user gives up
std::optional<bool> ConfirmFollowingAdjustment(const GTK::GtkReference2DC&, std::size_t first);

// As VKEditorModelC::Change; the edit answers false when the elements behind cannot be fitted.
bool ChangeChain(VKEditorModelC&, const std::function<bool(RoadT&)>& edit);

// Chainage and place of the start of the plan, or chainage and height of the start of the profile
std::unique_ptr<GUI::ControllerC> MakeStartPointController(VKEditorModelC&, ChainT);
} // namespace VKE
