#pragma once

#include "Baselink/Device.h"
#include "Baselink/Task.h"

namespace NCF::DAT {
// Owns the instrument's device list, the file "list.dev".
class DatManagerC : public BSS::TSK::SysComponentContainerC {
public:
    RetCodeT init(BSS::TSK::StartModeT) override;

    // Null before init.
    CDT::FIL::DeviceListC* getDeviceList() const { return m_poDeviceList.get(); }

private:
    std::unique_ptr<CDT::FIL::DeviceListC> m_poDeviceList;
};
} // namespace NCF::DAT
