#pragma once

#include "Screenkit/Controls/ManagedComboBox.h"

namespace GUI {
// A choice of ids. Typing enters a whole one, as in other fields, instead of searching by its first letters: until it is
// taken the selection stays, and one that no entry has is refused. A second tap marks the id; the arrow opens the list.
class IdComboBoxC : public ManagedComboBoxC {
public:
    // What to tell the user about an id that is not in the list
    using RefusalT = std::function<StringC(const StringC& id)>;

    IdComboBoxC(ListIteratorC*, std::function<std::unique_ptr<ControllerC>()> makeScreen, RefusalT);
    ~IdComboBoxC() override;

    bool IsEditing() const override;
    bool EndEdit() override;
    void OnFocusLost() override;
    bool OnKeyPress(wchar_t key, bool pressed) override;
    bool OnMouseClick(bool inside, bool penDown, const PointT&) override;

protected:
    void Paint(CanvasC&) override;

private:
    class TypedIdC;

    bool Select(const StringC& id);

    const RefusalT m_fnRefusal;
    const std::unique_ptr<TypedIdC> m_poTyped;
};
} // namespace GUI
