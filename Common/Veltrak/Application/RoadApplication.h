#pragma once

#include "Common/Veltrak/Shell/Configuration.h"
#include "Screenkit/Application.h"

namespace VK {
// Leads from screen to screen: begin panel, set-up step, then the define screen, or the task list and measuring. The
// session is its first base, so that the screens go before their models.
class RoadApplicationC : private SessionC, public GUI::ApplicationC {
public:
    RoadApplicationC();

    // Of the variant that is worked with
    StringC GetCaptionStr() const override;

    void Suspend() override;
    void Resume() override;

private:
    void OnInitApplication() override;
    void OnActiveControllerClosed(long id, long code) override;

    // False: the screen that has closed comes back
    bool OnContinue(long id);
    bool OnEscape(long id);
    bool ResumeLastTask();

    bool Open(ControllerIdT);
    bool BeginSetout();
    bool BeginTask();
    std::optional<StringC> ReloadDesign();
    void OnJobChanged(unsigned short kind, unsigned long);

    // Under another application, since they were loaded: its roads or terrain models
    bool m_bDesignChanged = false;
    OBS::MultipleObserverC m_oDesignObserver{&RoadApplicationC::OnJobChanged, this, OBS::UM_IMMEDIATE};
};
} // namespace VK
