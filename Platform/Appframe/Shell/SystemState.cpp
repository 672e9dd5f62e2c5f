#include "Appframe/Shell/SystemState.h"

#include "Screenkit/Application.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/MenuDialog.h"

namespace ABL {
namespace {
bool s_bShutDownActive = false;

std::map<std::pair<unsigned long, unsigned long>, unsigned short>& LastSelected()
{
    static std::map<std::pair<unsigned long, unsigned long>, unsigned short> map;
    return map;
}
} // namespace

SystemStateC* SystemStateC::Instance()
{
    static SystemStateC instance;
    return &instance;
}

bool SystemStateC::ShowBeginPanel(const GUI::ApplicationC* application)
{
    return !GUI::AppMgntC::GetProgramBelow(application);
}

bool SystemStateC::IsGuiInEditMode()
{
    return GUI::DesktopC::IsInEditMode();
}

bool SystemStateC::IsModalDialogActive()
{
    return GUI::DesktopC::IsModalActive();
}

bool SystemStateC::IsESCPending()
{
    return GUI::DesktopC::IsESCPending();
}

void SystemStateC::SetApplShutDownActive(bool on)
{
    s_bShutDownActive = on;
}

bool SystemStateC::ShutDownApplIsActive()
{
    return s_bShutDownActive;
}

MenuStateC::MenuStateC(GUI::MenuDialogC* menu, unsigned long applicationNumber, unsigned long key)
    : m_poMenu(menu), m_oKey(applicationNumber, key)
{}

void MenuStateC::LoadLastSelected()
{
    const auto found = LastSelected().find(m_oKey);
    if (m_poMenu && found != LastSelected().end() && m_poMenu->IsMenuItemEnabled(found->second))
        m_poMenu->SetSelected(found->second);
}

void MenuStateC::StoreLastSelected()
{
    if (m_poMenu)
        LastSelected()[m_oKey] = m_poMenu->GetSelected();
}

void MenuStateC::Cleanup()
{
    LastSelected().clear();
}

// Never destroyed: libraries may observe them until the program ends.
OBS::SubjectC* GetSystemStartSubject()
{
    static auto* const subject = new OBS::SubjectC;
    return subject;
}

OBS::SubjectC* GetApplicationSubject()
{
    static auto* const subject = new OBS::SubjectC;
    return subject;
}

OBS::SubjectC* GetConfigSubject()
{
    static auto* const subject = new OBS::SubjectC;
    return subject;
}
} // namespace ABL
