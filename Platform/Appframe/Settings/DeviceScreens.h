#pragma once

#include "Appframe/Settings/Config.h"
#include "Baselink/Device.h"

namespace ABL {
// What there is to set on a device, and to see in its status
enum class DeviceScreenT { Serial, Radio, Wireless, Phone, Gateway, NetPort };

// The settings of one device. They belong to the device, whichever configuration set puts it on a port.
class DeviceModelC : public ConfigModelC {
public:
    CDV::PortSettingsT m_oPort;
    CDV::LinkSettingsT m_oLink;

    void SetDevice(const CCF::ITF::DevicePtrT& device) { m_oDevice = device; }
    const CCF::ITF::DevicePtrT& GetDevice() const { return m_oDevice; }

    // The network port 0 … 2 in place of a device
    void SetNETPort(long relPort);

    bool LoadConfigData() override;

    // In force at once on the device's port
    bool StoreConfigData() override;

private:
    CCF::ITF::DevicePtrT m_oDevice;
};

// Controller 428 is the one for a network port, which its model is told
class ConfigDeviceControllerC : public ConfigControllerC {
public:
    ConfigDeviceControllerC(const CCF::ITF::DevicePtrT&, DeviceScreenT);
};

// The same values, only shown
class StatusDeviceCtrlC : public GUI::ControllerC {
public:
    StatusDeviceCtrlC(const CCF::ITF::DevicePtrT&, DeviceScreenT);
};
} // namespace ABL
