#pragma once

#include "Baselink/Task.h"

#include <atomic>

namespace SUP {
// Switches the instrument off when nobody has used it for a while.
class SupervisorControllerC : public BSS::TSK::SysComponentC {
public:
    RetCodeT start(BSS::TSK::StartModeT) override;
    RetCodeT stop(BSS::TSK::StopModeT) override;

    // 0 switches off after the power-down time; in the other modes the instrument stays on
    void requestPowerDownMode(int iMode);
    void requestPowerDownTime(unsigned long ulMilliseconds);

    // Its notifications count as use, as do notifyActivity()'s calls
    void observeSubject(BSS::TSK::SubjectC*);
    void notifyActivity();

private:
    void Check();

    std::atomic<int> m_iMode = 2;
    std::atomic<unsigned long> m_ulPowerDownTime = 600000, m_ulLastUse = 0;
    BSS::TSK::TaskC m_oTask{"Supervisor"};
    BSS::TSK::TimeServiceRequestC m_oTimer{m_oTask, [this] { Check(); }};
    OBS::MultipleObserverC m_oUseObserver{&SupervisorControllerC::notifyActivity, this, OBS::UM_DIRECT};
};
} // namespace SUP
