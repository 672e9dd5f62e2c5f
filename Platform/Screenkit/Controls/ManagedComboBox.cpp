#include "Screenkit/Controls/ManagedComboBox.h"

namespace GUI {
namespace {
constexpr long SCREEN = 0;
}

ManagedComboBoxC::ManagedComboBoxC(ListIteratorC* iterator, std::function<std::unique_ptr<ControllerC>()> makeScreen)
    : ComboBoxDynCtrlC(0, 0, 0, iterator), m_fnMakeScreen(std::move(makeScreen))
{}

TableDialogC* ManagedComboBoxC::OpenTable()
{
    DestroyController(SCREEN);
    if (auto* const screen = AddController(SCREEN, m_fnMakeScreen())) {
        screen->SetInComboBoxMode();
        SetActiveController(SCREEN);
    }
    return nullptr;
}

void ManagedComboBoxC::OnActiveControllerClosed(long, long code)
{
    OnListClosed(code);
}
} // namespace GUI
