#pragma once

#include "Appframe/Settings/CommonPortCheck.h"
#include "Appframe/Settings/Config.h"
#include "Screenkit/ComboLine.h"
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
    InterfacesDialogC();
    GUI::ListMultiColCtrlC* GetListCtrl() { return GetTable(); }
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
    InterfacesDialogC* GetInterfacesDialog() const { return m_poDialog; }

private:
    InterfacesDialogC* m_poDialog;
    OBS::ObserverC m_oRowObserver;
};

// Two lines: port, and the device on it (read-only)
class EditPortDeviceCtrlC {
public:
    EditPortDeviceCtrlC();
    ~EditPortDeviceCtrlC();
    void AddToDialog(GUI::StandardDialogC*);
    void SetCtrlState(long);

    // Whom the port is for
    void SetInterfaceConfigID(unsigned short);

    // CommonPortCheckC::PortTypeT: which ports are offered; at first all
    void SetPortType(long);

    void SetPort(unsigned char);
    unsigned char GetPort() const;
    CommonPortCheckC::PortTypeT GetPortType(unsigned char port) const { return CommonPortCheckC::GetPortType(port); }

    // Null: none
    UTL::RefPtrC<CCF::ITF::DeviceProxyC> GetDevice() const;

    // Runs the port check; false: message shown
    bool CheckInput();

    // Give it the screen's configuration set
    ConfigModelC* GetConfigModel();

    // Keys CTRL and DEVCE of the dialog; the screens behind them set up and choose the device
    void EnableF4OnParent(long deviceMgntConfig, bool);
    void EnableF5OnParent(long deviceMgntConfig, bool);

private:
    void OfferPorts();
    void ShowDevice();

    GUI::StandardDialogC* m_poDialog = nullptr;
    GUI::ComboLineCtrlC* m_poPort = nullptr;
    GUI::ComboLineCtrlC* m_poDevice = nullptr;
    UTL::RefPtrC<ConfigModelC> m_poModel;
    long m_lPortType = CommonPortCheckC::PT_Unknown;
    unsigned short m_unInterfaceId = 0;
    OBS::ObserverC m_oPortObserver;
};

// Always false in the simulator
struct BluetoothCtrlC {
    static bool IsBluetoothDetected(unsigned char) { return false; }
};

struct BluetoothConnectionStateC {
    static BluetoothConnectionStateC* Instance();
    static void Cleanup() {}
};

// Dials and hangs up the device in use; labels one function key. The simulator has no phone line: it never connects
class ConnectGsmImplC {
public:
    enum UsedDeviceT { UD_None = 0, UD_Phone = 1, UD_Gateway = 2, UD_NetPort = 3 };

    // 8 = SHIFT F3, 9 = SHIFT F4
    void SetControledFk(GUI::FunctionKeyEventI* owner, long keyIndex);

    UsedDeviceT GetUsedDevice() const { return m_eUsedDevice; }
    bool IsConnected() const { return false; }

    // The user is told why not
    bool Connect();
    bool DisConnect() { return true; }
    bool Disconnect() { return DisConnect(); }

    // "CONEC" 7413 or "DISCO" 6027; hidden without device
    void UpdateFunktionKeys();

protected:
    void SetNetPort(long) { m_eUsedDevice = UD_NetPort; }
    void SetNetPortDevice(const UTL::RefPtrC<CCF::ITF::DeviceProxyC>& device) { m_oCurrent = device; }
    UTL::RefPtrC<CCF::ITF::DeviceProxyC> m_oPhone;
    UTL::RefPtrC<CCF::ITF::DeviceProxyC> m_oGateway;
    UTL::RefPtrC<CCF::ITF::DeviceProxyC> m_oCurrent;
    UsedDeviceT m_eUsedDevice = UD_None;

private:
    GUI::FunctionKeyEventI* m_poKeyOwner = nullptr;
    short m_sKey = 0;
};

// Device of the real-time port
class ConnectGsmC : public ConnectGsmImplC {
public:
    void UseRealTimeConfigForPort();
};
} // namespace ABL
