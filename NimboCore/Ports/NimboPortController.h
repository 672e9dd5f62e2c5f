#pragma once

#include "Baselink/Interface.h"
#include "NimboCore/Ports/Deadline.h"
#include "NimboCore/Ports/GpsMode.h"

namespace NCF {
class SensorTypePropertiesC;
}
namespace NIO {
class NioControllerC;
}

namespace NCF::ITF {
// The ports of the communication side cover.
class KBXPortAccessorI {
public:
    static constexpr unsigned char HOTSHOE_PORT = 2, BLUETOOTH_PORT = 3, ANTENNA_PORT = 4;

    virtual ~KBXPortAccessorI() = default;
    virtual unsigned char getKBXBluetoothPort() const { return BLUETOOTH_PORT; }
    virtual unsigned char getKBXAntennaPort() const { return ANTENNA_PORT; }
    virtual unsigned char getKBXHotshoePort() const { return HOTSHOE_PORT; }
};

enum PortRoleT : unsigned char {
    ROLE_PLAIN = 0,
    ROLE_ANTENNA = 1,
    ROLE_HOTSHOE = 2,
    ROLE_BLUETOOTH = 3,
    ROLE_HIDDEN = 32
};

// The ports of an ordinary instrument, 0 to 5 serial and 6 to 8 network. It always has 0 and 1; the others come with
// the side cover, whose three serial ports have power only while they are needed.
class NimboPortControllerC : public CCF::ITF::CommonPortControllerC,
                             public WmxPortControllerFunctionsI,
                             public KBXPortAccessorI {
public:
    // When a port has power
    enum UsageT {
        AS_IT_IS = 0,
        WITH_DEVICE = 1,
        WITH_INTERFACE = 2, // and a device
        WITH_GNSS = 3,      // an interface and a device, unless the GNSS mode is off
        VIA_ANTENNA = 4,    // an interface, and a device or the antenna
        SWITCHED_ON = 5,    // as WITH_DEVICE
        SWITCHED_OFF = 6
    };

    // The board, which may be null, beeps when an accessory comes or goes.
    NimboPortControllerC(BSS::TSK::TaskC&, const SensorTypePropertiesC&, NIO::NioControllerC*);

    RetCodeT stop(BSS::TSK::StopModeT) override;
    void setupPorts() override;
    void enablePorts() override;

    // Those that the side cover has and that are not enabled yet.
    RetCodeT enableKBXPorts();

    // The antenna's port takes no interface.
    RetCodeT conflictCheck(unsigned char ucPort, CDV::InterfaceKindT) override;

    RetCodeT synchronizeDeviceConnected(CCF::ITF::AbstractPortC*, unsigned char& ucDeviceId) override;
    void handleInterfaceChanged(unsigned char ucPort, bool bAdded) override;
    RetCodeT handleDeviceDetectionEvent(unsigned char ucPort, unsigned char ucDeviceId,
                                        unsigned char ucStatus) override;

    // Gives the port power or takes it, by its usage and this device.
    void updatePortPower(unsigned char ucPort, unsigned char ucDeviceId);

    // On: power for any device that is there; off: none. RC_NOT_AVAILABLE without hot shoe, or for another port.
    RetCodeT setPortUsage(unsigned char ucPort, bool bOn);

    // Of an enabled port of the side cover, else RC_NOT_AVAILABLE. Its power follows.
    RetCodeT setUsageCode(unsigned char ucPort, UsageT);

    // The device of the hot shoe sits on the antenna.
    void setKBXComPortViaZephAntenna(bool bOn);

    // Milliseconds; negative: the antenna is never switched off.
    void setZephAntennaOffDelay(long lDelay);

    // RC_NOT_AVAILABLE without hot shoe. With GPS_ON the flag hands the antenna's line to a field controller.
    RetCodeT setRemoteZephStationMode(long lMode, bool bRemote);
    bool isAntennaLineDetached() const { return m_bAntennaLineDetached; }

    RetCodeT setGpsMode(long lMode) override { return setRemoteZephStationMode(lMode, false); }
    bool isZephAntennaAttached() override { return m_bAntennaAttached; }
    bool getGpsMode() override { return m_lGpsMode == GPS_ON; }

private:
    CCF::ITF::AbstractPortC* FindAccessoryPort(unsigned char ucPort) const;
    UsageT GetUsualUsage(unsigned char ucPort) const;
    bool IsPowerDue(const CCF::ITF::AbstractPortC&, unsigned char ucDeviceId) const;
    void SwitchPower(CCF::ITF::AbstractPortC&, bool bOn, unsigned char ucDeviceId);
    void UpdatePower(unsigned char ucPort);
    void UpdateAllPower();
    void OnAccessory(CCF::ITF::AbstractPortC&, unsigned char ucDeviceId, bool bAttached);
    bool ChangeGpsMode(long lMode);
    void Linger();
    void SwitchAntennaOff();
    void WakeAntenna();

    const SensorTypePropertiesC& m_oProperties;
    NIO::NioControllerC* const m_poBoard;
    std::array<UsageT, ANTENNA_PORT + 1> m_aeUsage{};
    UsageT m_eHotshoeUsage = WITH_INTERFACE;
    long m_lOffDelay = 0;
    std::atomic<long> m_lGpsMode = GPS_OFF;
    std::atomic<bool> m_bAntennaAttached = false, m_bAntennaLineDetached = false;
    DeadlineC m_oWakeUp, m_oAntennaOff;

    // Hot shoe and Bluetooth stay off for a moment, so that their device starts anew.
    DeadlineC m_oHotshoeRest, m_oBluetoothRest;
};
} // namespace NCF::ITF
