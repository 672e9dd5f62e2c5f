#pragma once

#include "Screenkit/Application.h"
#include "Screenkit/MessageDialog.h"
#include "Screenkit/Timer.h"

#include <functional>

namespace MLK {
// Runs the function in the screen thread, after the time and then at the period given to SetTimerMs.
class ActionTimerC : public GUI::TimerC {
public:
    explicit ActionTimerC(std::function<void()> action) : m_fnAction(std::move(action)) {}

private:
    void OnTimer() override { m_fnAction(); }

    const std::function<void()> m_fnAction;
};

struct ShownMessageT {
    GUI::MessageDialogC::MessageTypeT type = GUI::MessageDialogC::MT_Note;
    unsigned long number = 0;
    StringC text;
    double mjd = 0;
};

// An application that a peer works: it hears of every message box, and leaves the sub-pixel mode of the target
// recognition before it ends.
class LinkApplicationC : public GUI::ApplicationC {
public:
    // Never asks or refuses; the application ends up to two seconds later.
    bool Close(long code, bool byUser = false) override;
    bool IsClosing() const { return m_oCloseCode.has_value(); }

    // For the peer, who cannot answer message boxes: aborts them, drops what is being typed, and runs the action when
    // they have gone. What the user has opened above the application stays.
    void AfterMessages(std::function<void()> action);

    // Nothing else runs, so the instrument can be switched off with it.
    static bool IsAlone();

protected:
    // Releases the lock where that is in the way; gives up after ten retries.
    void SetSubPixelMode(bool on);

    void OnInitApplication() override;
    void OnApplicationClosed(long code) override;
    void Suspend() override;
    void Resume() override;

    // Not of notes in the message line
    virtual void OnMessageShown(const ShownMessageT&) = 0;

    // Close has been called: stop what holds the lock.
    virtual void OnClosing() = 0;

private:
    void TrySubPixelMode();
    void TryWaitingActions();
    void OnDesktopEvent(unsigned short event, unsigned long handle);

    std::optional<long> m_oCloseCode;
    bool m_bSubPixel = false;
    int m_iRetries = 0;
    std::vector<std::function<void()>> m_vecWaiting;
    ActionTimerC m_oSubPixelTimer{[this] { TrySubPixelMode(); }};
    ActionTimerC m_oWaitingTimer{[this] { TryWaitingActions(); }};
    OBS::ObserverC m_oDesktopObserver{&LinkApplicationC::OnDesktopEvent, this};
};
} // namespace MLK
