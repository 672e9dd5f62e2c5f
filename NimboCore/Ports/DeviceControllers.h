#pragma once

#include "Baselink/Interface.h"

namespace NDV::COM {
// Radio modems.
class RadioDravelControllerC : public CDV::COM::RadioControllerC {
public:
    using RadioControllerC::RadioControllerC;
};

class RadioMarnelControllerC : public CDV::COM::RadioControllerC {
public:
    using RadioControllerC::RadioControllerC;
};

// Radio handles, which have no command mode.
class Wavegrip6271ControllerC : public CDV::COM::DevControllerC {
public:
    using DevControllerC::DevControllerC;
};

class Wavegrip15ControllerC : public CDV::COM::DevControllerC {
public:
    using DevControllerC::DevControllerC;
};
} // namespace NDV::COM
