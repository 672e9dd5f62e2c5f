#pragma once

#include "Baselink/Task.h"

namespace SUP {
class SupervisorControllerC;
}

namespace SUP {
class SupervisorControllerC : public BSS::TSK::SysComponentC {
public:
    void requestPowerDownMode(int iMode);
    void requestPowerDownTime(unsigned long ulMilliseconds);
    void observeSubject(BSS::TSK::SubjectC*);
};
} // namespace SUP
