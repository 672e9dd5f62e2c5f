#pragma once

#include "Appframe/Config.h"
#include "Baselink/Device.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Model.h"
#include "Screenkit/StandardDialog.h"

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
// Baud rate, parity, data and stop bits, flow control
class RS232ConnConfigDlgC : public GUI::StandardDialogC {
public:
    explicit RS232ConnConfigDlgC(CCF::ITF::DeviceProxyC*);
};

// Channel (and frequency when the proxy has one) of any radio
class ConfigRadioChannelDlgC : public GUI::StandardDialogC {
public:
    explicit ConfigRadioChannelDlgC(CCF::ITF::RadioProxyC*);
    void OnDialogClosed(long code) override;

    // Kept for derived dialogs
    CCF::ITF::RadioProxyC* GetDevice() const;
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
};

// Phone numbers, PIN, network
class ConfInterfDeviceGsmControllerC : public ConfigControllerC {
public:
    explicit ConfInterfDeviceGsmControllerC(CCF::ITF::PhoneProxyC*);
};

using ConfInterfDeviceCdmaControllerC = ConfInterfDeviceGsmControllerC;
using ConfInterfDeviceTdmaControllerC = ConfInterfDeviceGsmControllerC;

class ConfigRS232ModelC : public ConfigModelC {
public:
    void SetPortNum(unsigned char);
    void SetDevice(const CCF::ITF::DevicePtrT&, long = 0);
};

// The serial parameters as a screen
class ConfigRS232ControllerC : public ConfigControllerC {
public:
    explicit ConfigRS232ControllerC(ConfigRS232ModelC*);
};

// 0 … 2; controller id 428: address, mask, port
class ConfigIPPortModelC : public ConfigModelC {
public:
    void SetNETPort(long);
};

// read-only view of the same values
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
    void SetNETPort(long);
};

// Address of the network port
class StatusDeviceEthControllerC : public GUI::ControllerC {
public:
    StatusDeviceEthControllerC();
};
} // namespace ABL
