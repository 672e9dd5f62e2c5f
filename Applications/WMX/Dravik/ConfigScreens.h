#pragma once

#include "Applications/WMX/Dravik/Config.h"
#include "Common/MessageLink/LinkApplication.h"

namespace DVK {
class MachinePcC;
class TiepointCheckC;

// The settings, with tie-point check and machine configuration. The machine PC cannot work while they are open, so they
// close by themselves when nobody uses them.
class ConfigControllerC : public ABL::AppConfigControllerC {
public:
    ConfigControllerC(ConfigModelC&, MachinePcC&, TiepointCheckC&);

private:
    enum ChildT : long { CTL_Extended = 0, CTL_Machine = 1, CTL_TieResult = 2 };

    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    void OnActiveControllerClosed(long id, long code) override;

    void AskMachineConfiguration();
    void TestTiePoint(const TolerancesT&);
    void ShowTieResult(bool isDue);
    void RestartInactivityTimer();
    void OnInactivityTimeout();

    TiepointCheckC& m_oCheck;
    MLK::ActionTimerC m_oInactivityTimer{[this] { OnInactivityTimeout(); }};
    OBS::ObserverC m_oInputObserver{&ConfigControllerC::RestartInactivityTimer, this};
};
} // namespace DVK
