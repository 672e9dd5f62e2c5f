#pragma once

#include "Baselink/System.h"
#include "Baselink/Task.h"

#include <memory>

namespace WBL {
// Brings the station base layer into the firmware: made before mainFirmware(), on the same thread.
class WBLFactoryC : public CMN::SubSysFactoryI {
public:
    // Registers as sub-system factory 0, and leaves
    WBLFactoryC();
    ~WBLFactoryC() override;
    WBLFactoryC(const WBLFactoryC&) = delete;
    WBLFactoryC& operator=(const WBLFactoryC&) = delete;

    BSS::TSK::SysComponentContainerC* createSubSys() override;
    BSS::TSK::SysComponentContainerC* getSubSys() override;
    void removeSubSys() override;

private:
    std::unique_ptr<BSS::TSK::SysComponentContainerC> m_poSubSys;
};

// Factory and mainFirmware() in one
extern "C" int StartSystem();

// stopFirmware()
extern "C" void StopSystem();
} // namespace WBL
