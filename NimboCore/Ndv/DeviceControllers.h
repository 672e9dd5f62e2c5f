#pragma once

#include "Baselink/Interface.h"
#include "Baselink/ReturnCode.h"

namespace NDV::COM {
class RadioDravelControllerC;
class RadioMarnelControllerC;
class Wavegrip15ControllerC;
class Wavegrip6271ControllerC;
} // namespace NDV::COM

namespace NDV::COM {
class RadioDravelControllerC : public CDV::COM::DevControllerC {
public:
    using DevControllerC::DevControllerC;
    RetCodeT startSwitchToCommandMode() override;
    RetCodeT endSwitchToCommandMode() override;
    RetCodeT switchToDataMode() override;
    void setCommandMode(bool);
    bool isInCommandMode() const;
};
class RadioMarnelControllerC : public CDV::COM::DevControllerC {
public:
    using DevControllerC::DevControllerC;
    RetCodeT startSwitchToCommandMode() override, endSwitchToCommandMode() override, switchToDataMode() override;
};

// Radio handles: the base's behaviour
class Wavegrip6271ControllerC : public CDV::COM::DevControllerC {
public:
    using DevControllerC::DevControllerC;
};

class Wavegrip15ControllerC : public CDV::COM::DevControllerC {
public:
    using DevControllerC::DevControllerC;
};
} // namespace NDV::COM
