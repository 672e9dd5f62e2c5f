#pragma once

#include "Baselink/System.h"

namespace BSS::TSK {
class SysComponentContainerC;
}
namespace WBL {
class WBLFactoryC;
}

namespace WBL {
// Made before mainFirmware(), on the same thread
class WBLFactoryC : public CMN::SubSysFactoryI {
public:
    // Registers as sub-system factory 0, and leaves
    WBLFactoryC();
    ~WBLFactoryC() override;

    BSS::TSK::SysComponentContainerC* createSubSys() override;
    BSS::TSK::SysComponentContainerC* getSubSys() override;
    void removeSubSys() override;
};

// Factory and mainFirmware() in one
extern "C" int StartSystem();

// stopFirmware()
extern "C" void StopSystem();
} // namespace WBL
