#pragma once

#include "Appframe/Settings/Config.h"
#include "Baselink/Device.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Model.h"
#include "Screenkit/StandardDialog.h"
#include "Toolbox/Text.h"

namespace ABL {
class ConfInterfDeviceGsmControllerC;
class ConfigIPPortModelC;
class ConfigRS232ControllerC;
class ConfigRS232ModelC;
class ConfigRadioChannelDlgC;
class RS232ConnConfigDlgC;
class StatusDeviceCtrlC;
class StatusDeviceEthControllerC;
class StatusDeviceEthModelC;
class ZephrelayConnConfigDlgC;
} // namespace ABL

namespace ABL {
// Shows the serial parameters of a device. CONT writes them back
class RS232ConnConfigDlgC : public GUI::StandardDialogC {
public:
    explicit RS232ConnConfigDlgC(CCF::ITF::DeviceProxyC*);
    void UpdateData() override;

protected:
    const CCF::ITF::DevicePtrT& GetProxy() const { return m_oDevice; }

private:
    CCF::ITF::DevicePtrT m_oDevice;
    CDV::PortSettingsT m_oSettings;
};

// Channel of any radio
class ConfigRadioChannelDlgC : public GUI::StandardDialogC {
public:
    explicit ConfigRadioChannelDlgC(CCF::ITF::RadioProxyC*);
    void OnDialogClosed(long code) override;

    // Kept for derived dialogs
    CCF::ITF::RadioProxyC* GetDevice() const { return m_oDevice.Get(); }

private:
    UTL::RefPtrC<CCF::ITF::RadioProxyC> m_oDevice;
    long m_lChannel = 1;
};

using TolcrestConfigRadioDlgC = ConfigRadioChannelDlgC;
using Sorren3AConfigRadioDlgC = ConfigRadioChannelDlgC;
using Sorren3ARxoTxoConfigRadioDlgC = ConfigRadioChannelDlgC;
using ArvaleConfigRadioDlgC = ConfigRadioChannelDlgC;
using Fenix3RConfigRadioDlgC = ConfigRadioChannelDlgC;
using ModemConfigRadioDlgC = ConfigRadioChannelDlgC;

// Address of the gateway
class ZephrelayConnConfigDlgC : public GUI::StandardDialogC {
public:
    explicit ZephrelayConnConfigDlgC(CCF::ITF::DeviceProxyC*, long = 0);
    void UpdateData() override;

private:
    StringC m_strDevice;
    StringC m_strAddress;
    long m_lPort = 0;
};

// Phone number and PIN
class ConfInterfDeviceGsmControllerC : public ConfigControllerC {
public:
    explicit ConfInterfDeviceGsmControllerC(CCF::ITF::PhoneProxyC*);
};

using ConfInterfDeviceCdmaControllerC = ConfInterfDeviceGsmControllerC;
using ConfInterfDeviceTdmaControllerC = ConfInterfDeviceGsmControllerC;

class ConfigRS232ModelC : public ConfigModelC {
public:
    void SetPortNum(unsigned char port) { m_ucPort = port; }
    void SetDevice(const CCF::ITF::DevicePtrT& device, long = 0) { m_oDevice = device; }
    const CCF::ITF::DevicePtrT& GetDevice() const { return m_oDevice; }

    // The device's own; without one 115200 8N1
    CDV::PortSettingsT m_oSettings;
    bool LoadConfigData() override;
    bool StoreConfigData() override;

private:
    unsigned char m_ucPort = 0;
    CCF::ITF::DevicePtrT m_oDevice;
};

// The serial parameters as a screen
class ConfigRS232ControllerC : public ConfigControllerC {
public:
    explicit ConfigRS232ControllerC(ConfigRS232ModelC*);
};

// The network port 0 … 2; controller id 428 shows and edits address, mask and port
class ConfigIPPortModelC : public ConfigModelC {
public:
    void SetNETPort(long port) { m_lNetPort = port; }
    StringC m_strAddress = L"0.0.0.0";
    StringC m_strMask = L"255.255.255.0";
    long m_lPort = 0;
    bool LoadConfigData() override;
    bool StoreConfigData() override;

private:
    long m_lNetPort = 0;
};

// Read-only view of the same values
class StatusDeviceCtrlC : public GUI::ControllerC {
public:
    explicit StatusDeviceCtrlC(CCF::ITF::DeviceProxyC*);
};

using StatusDeviceRS232CtrlC = StatusDeviceCtrlC;
using StatusDeviceGsmCtrlC = StatusDeviceCtrlC;
using StatusDeviceZephrelayCtrlC = StatusDeviceCtrlC;
using StatusDeviceRadioCtrlC = StatusDeviceCtrlC;
using StatusDeviceSorren3ARadioCtrlC = StatusDeviceCtrlC;
using StatusDeviceArvaleRadioCtrlC = StatusDeviceCtrlC;
using StatusDeviceFenix3RRadioCtrlC = StatusDeviceCtrlC;
class StatusDeviceEthModelC : public GUI::ModelC {
public:
    void SetNETPort(long port) { m_lNetPort = port; }
    long GetNETPort() const { return m_lNetPort; }

private:
    long m_lNetPort = 0;
};

// Address of the network port
class StatusDeviceEthControllerC : public GUI::ControllerC {
public:
    StatusDeviceEthControllerC();
    void OnControllerActivated() override;
};
} // namespace ABL
