#include "Screenkit/Controls/IdComboBox.h"

#include "Screenkit/Controls/EditCtrl.h"
#include "Screenkit/Controls/Field.h"
#include "Screenkit/Keys.h"

namespace GUI {
// What is typed over the choice; it stands empty between two edits
class IdComboBoxC::TypedIdC : public EditStringCtrlC {
public:
    using TakeT = std::function<bool(const StringC& id)>;

    explicit TypedIdC(TakeT take) : m_fnTake(std::move(take)) { SetEmptyAllowed(true); }

private:
    bool ReadText(const StringC& text, ValueT&) const override { return m_fnTake(UTL::Trim(text)); }

    const TakeT m_fnTake;
};

IdComboBoxC::IdComboBoxC(ListIteratorC* iterator, std::function<std::unique_ptr<ControllerC>()> makeScreen,
                         RefusalT refusal)
    : ManagedComboBoxC(iterator, std::move(makeScreen)),
      m_fnRefusal(std::move(refusal)),
      m_poTyped(std::make_unique<TypedIdC>([this](const StringC& id) { return id.empty() || Select(id); }))
{}

IdComboBoxC::~IdComboBoxC() = default;

bool IdComboBoxC::Select(const StringC& id)
{
    const bool wasChanged = GetChangedByUser();
    const bool isFound = SetSelectedStr(id, false);
    if (isFound)
        SetChangedByUser(wasChanged);
    else
        TellRefused(m_fnRefusal(id));
    return isFound;
}

bool IdComboBoxC::IsEditing() const
{
    return m_poTyped->IsEditing();
}

bool IdComboBoxC::EndEdit()
{
    const auto getSelection = [this] { return std::pair(IsNoneSelected(), GetSelectedStr(true)); };
    const auto former = getSelection();
    if (!m_poTyped->EndEdit())
        return false;
    if (getSelection() != former)
        ChangedByUser();
    return true;
}

void IdComboBoxC::OnFocusLost()
{
    m_poTyped->CancelEdit();
}

bool IdComboBoxC::OnKeyPress(wchar_t key, bool pressed)
{
    const bool isEnd = key == KEY_ENTER || key == KEY_UP || key == KEY_DOWN;
    if (IsEditing())
        return isEnd ? pressed && EndEdit() && key != KEY_ENTER : m_poTyped->OnKeyPress(key, pressed);
    return IsCharacter(key) && GetCtrlState() == CS_ReadWrite ? m_poTyped->OnKeyPress(key, pressed)
                                                              : ManagedComboBoxC::OnKeyPress(key, pressed);
}

bool IdComboBoxC::OnMouseClick(bool inside, bool penDown, const PointT& point)
{
    if (!inside || !penDown || GetCtrlState() != CS_ReadWrite)
        return true;
    if (IsOnArrow(point))
        return EndEdit() && ManagedComboBoxC::OnMouseClick(inside, penDown, point);
    if (IsEditing())
        return m_poTyped->OnMouseClick(inside, penDown, point);
    if (!HasFocus())
        return true;
    m_poTyped->SetString(IsTextShown() ? StringC() : GetSelectedStr());
    m_poTyped->MarkAll();
    m_poTyped->SetEmpty(); // the same id typed anew is looked up, too
    return false;
}

void IdComboBoxC::Paint(CanvasC& canvas)
{
    if (!IsEditing())
        return ManagedComboBoxC::Paint(canvas);
    m_poTyped->SetSize(GetSize());
    PaintAll(*m_poTyped, canvas);
    PaintFieldArrow(canvas, GetSize(), Theme::LABEL);
}
} // namespace GUI
