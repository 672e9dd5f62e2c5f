#pragma once

#include "Baselink/Device.h"
#include "Toolbox/Observer.h"

namespace GUI {
class FunctionKeyEventI;
}

namespace ABL {
// Dials and hangs up the device in use, and keeps one function key: CONEC or DISCO, hidden without such a device. A
// phone or gateway is told by modem commands on its port; a network port is opened and closed.
class ConnectGsmImplC {
public:
    enum UsedDeviceT { UD_None = 0, UD_Phone = 1, UD_Gateway = 2, UD_NetPort = 3 };

    void SetControledFk(GUI::FunctionKeyEventI* owner, long keyIndex);

    // Empty, or one that makes no connections: none
    void UseDevice(const CCF::ITF::DevicePtrT&, unsigned char port);

    UsedDeviceT GetUsedDevice() const { return m_eUsedDevice; }
    bool IsConnected() const;

    // Both wait for the device. False: the user has been told why not, or has pressed ESC
    bool Connect();
    bool DisConnect();
    bool Disconnect() { return DisConnect(); }

    void UpdateFunktionKeys();

private:
    bool Dial();
    bool HangUp();
    bool SwitchNetPort(bool on);

    CCF::ITF::DevicePtrT m_oDevice;
    unsigned char m_ucPort = 0;
    UsedDeviceT m_eUsedDevice = UD_None;
    GUI::FunctionKeyEventI* m_poKeyOwner = nullptr;
    short m_sKey = 0;
    OBS::ObserverC m_oStateObserver{&ConnectGsmImplC::UpdateFunktionKeys, this};
};

class ConnectGsmC : public ConnectGsmImplC {
public:
    // The device of the real-time link, while that is on
    void UseRealTimeConfigForPort();
};
} // namespace ABL
