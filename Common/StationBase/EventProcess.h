#pragma once

#include "Screenkit/Timer.h"
#include "Toolbox/Observer.h"

namespace WBL {
// What the instrument does by itself, whatever screen is open: it switches off when asked to, passes on warnings, and
// locks its keyboard while a computer works with it. Lives in the screens' task.
class EventProcessC {
public:
    EventProcessC();

private:
    void OnInstrumentEvent(unsigned short event, unsigned long);
    void OnDevice(unsigned short event, unsigned long isAttached);
    void OnAntennaAttached();
    void OnSystemStart();
    void OnRemoteApplication(unsigned short application, unsigned long);
    void OnRemoteCommand();
    void OnRemoteTimer();

    GUI::TimerC m_oRemoteTimer;
    bool m_bLocked = false;

    // Since the last remote command
    int m_nRemoteMessages = 0;

    OBS::ObserverC m_oInstrumentObserver{&EventProcessC::OnInstrumentEvent, this};
    OBS::ObserverC m_oDeviceObserver{&EventProcessC::OnDevice, this};
    OBS::ObserverC m_oSystemStartObserver{&EventProcessC::OnSystemStart, this};
    OBS::ObserverC m_oRemoteApplicationObserver{&EventProcessC::OnRemoteApplication, this};
    OBS::ObserverC m_oRemoteCommandObserver{&EventProcessC::OnRemoteCommand, this};
    OBS::ObserverC m_oRemoteTimerObserver{&EventProcessC::OnRemoteTimer, this};
};
} // namespace WBL
