#pragma once

#include "Screenkit/Timer.h"
#include "Toolbox/Observer.h"

namespace WBL {
// What the instrument does by itself, whatever screen is open: it switches off when asked to, passes on warnings, and
// locks its keyboard while a computer works with it. Lives in the screens' task.
class WblApplicationEventProcessC {
public:
    WblApplicationEventProcessC();

private:
    void OnInstrumentEvent(unsigned short event, unsigned long);
    void OnDevice(unsigned short event, unsigned long isAttached);
    void OnAntennaAttached();
    void OnSystemStart();
    void OnRemoteCommand();
    void OnRemoteTimer();

    GUI::TimerC m_oRemoteTimer;
    bool m_bLocked = false;

    // Since the last remote command
    int m_nRemoteMessages = 0;

    OBS::ObserverC m_oInstrumentObserver{&WblApplicationEventProcessC::OnInstrumentEvent, this};
    OBS::ObserverC m_oDeviceObserver{&WblApplicationEventProcessC::OnDevice, this};
    OBS::ObserverC m_oSystemStartObserver{&WblApplicationEventProcessC::OnSystemStart, this};
    OBS::ObserverC m_oRemoteCommandObserver{&WblApplicationEventProcessC::OnRemoteCommand, this};
    OBS::ObserverC m_oRemoteTimerObserver{&WblApplicationEventProcessC::OnRemoteTimer, this};
};
} // namespace WBL
