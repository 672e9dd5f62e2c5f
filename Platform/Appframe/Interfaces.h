#pragma once

#include "Appframe/CommonPortCheck.h"
#include "Appframe/Config.h"
#include "Screenkit/TableDialog.h"
#include "Toolbox/RefCounter.h"
#include "Toolbox/Text.h"

namespace ABL {
class ConnectGsmC;
class ConnectGsmImplC;
class EditPortDeviceCtrlC;
class InterfacesControllerC;
class InterfacesDialogC;
struct BluetoothConnectionStateC;
struct BluetoothCtrlC;
} // namespace ABL
namespace CCF::ITF {
class DeviceProxyC;
}
namespace GUI {
class ApplicationC;
class FunctionKeyEventI;
class ListMultiColCtrlC;
class StandardDialogC;
} // namespace GUI

namespace ABL {
// Columns: interface, port, device
class InterfacesDialogC : public GUI::TableDialogC {
public:
    GUI::ListMultiColCtrlC* GetListCtrl();
};

class InterfacesControllerC : public ConfigControllerC {
public:
    // Dialog 0 is the list
    explicit InterfacesControllerC(GUI::ApplicationC* = nullptr);

    virtual void RefreshAll() = 0;

    // Texts of one row
    virtual void GetInterfaceInfo(short id, StringC& name, StringC& port, StringC& device) = 0;

    // F1 CONT, SHIFT F6 QUIT; called when the highlighted row changes
    virtual void UpdateFunctionKeys();

protected:
    void AddInterface(short id);
    void EndInterfaceChanges();
    void RefreshInterface(short id);
};

// Two lines: port, and the device on it (read-only)
class EditPortDeviceCtrlC {
public:
    void AddToDialog(GUI::StandardDialogC*);
    void SetCtrlState(long);

    // Which ports are offered
    void SetInterfaceConfigID(unsigned short);
    void SetPortType(long);

    void SetPort(unsigned char);
    unsigned char GetPort() const;
    CommonPortCheckC::PortTypeT GetPortType(unsigned char) const;
    UTL::RefPtrC<CCF::ITF::DeviceProxyC> GetDevice() const;

    // Runs the port check; false: message shown
    bool CheckInput();

    // Give it the screen's configuration set
    ConfigModelC* GetConfigModel();

    // CTRL, DEVCE
    void EnableF4OnParent(long deviceMgntConfig, bool);
    void EnableF5OnParent(long deviceMgntConfig, bool);
};

// Always false in the simulator
struct BluetoothCtrlC {
    static bool IsBluetoothDetected(unsigned char port);
};

struct BluetoothConnectionStateC {
    static BluetoothConnectionStateC* Instance();
    static void Cleanup();
};

// Dials and hangs up the device in use; labels one function key
class ConnectGsmImplC {
public:
    enum UsedDeviceT { UD_None = 0, UD_Phone = 1, UD_Gateway = 2, UD_NetPort = 3 };

    // 8 = SHIFT F3, 9 = SHIFT F4
    void SetControledFk(GUI::FunctionKeyEventI* owner, long keyIndex);

    UsedDeviceT GetUsedDevice() const;
    bool IsConnected() const;
    bool Connect();
    bool DisConnect();
    bool Disconnect() { return DisConnect(); }

    // "CONEC" 7413 or "DISCO" 6027; hidden without device
    void UpdateFunktionKeys();

protected:
    void SetNetPort(long);
    void SetNetPortDevice(const UTL::RefPtrC<CCF::ITF::DeviceProxyC>&);
    UTL::RefPtrC<CCF::ITF::DeviceProxyC> m_oPhone;
    UTL::RefPtrC<CCF::ITF::DeviceProxyC> m_oGateway;
    UTL::RefPtrC<CCF::ITF::DeviceProxyC> m_oCurrent;
    UsedDeviceT m_eUsedDevice = UD_None;
};

// Device of the real-time port
class ConnectGsmC : public ConnectGsmImplC {
public:
    void UseRealTimeConfigForPort();
};
} // namespace ABL
