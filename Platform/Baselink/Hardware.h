#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"

#include <atomic>
#include <cstddef>
#include <functional>
#include <string>

namespace BSS::HAL {
// The instrument's memories by number: 0 internal, 1 memory card, 2 system, 3 application memory.
class MemDeviceControllerC {
public:
    bool isAvailable(unsigned short unMemory) const;

    // Bytes; 0 for a memory that is not there.
    unsigned long long getFreeSpace(unsigned short unMemory) const;

    // Event = memory number, datum 1 inserted, 0 removed.
    OBS::SubjectC* getSubject();
};

// What the instrument knows of itself. Texts are cut to the buffer.
class CommonNvRamControllerC {
public:
    // The sensor-type code as text.
    RetCodeT getSensorType(char (&szText)[21]) const;
    RetCodeT getSerialNo(unsigned long&) const;
    RetCodeT getEquipmentNo(char (&szText)[21]) const;
};

// Non-volatile memory: a small file in folder (2, 110). Several objects may use the same one.
class NvRamFileC {
public:
    // Missing bytes read as 0xFF.
    NvRamFileC(const char* szName, std::size_t unSize);

    // RC_INVALID_VALUE beyond the size.
    RetCodeT read(std::size_t unOffset, void*, std::size_t unLength) const;

    // Saved when it returns.
    RetCodeT write(std::size_t unOffset, const void*, std::size_t unLength);

private:
    bool Fits(std::size_t unOffset, std::size_t unLength) const;
    std::string GetPath() const;
    std::string Load(const std::string& strPath) const;

    const std::string m_strName;
    const std::size_t m_unSize;
};

// GNSS measurement engine; the simulator makes none.
class MeasEngControllerC : public TSK::SysComponentC {};

struct BatteryConditionsT {
    unsigned char ucSource;           // 1 internal battery, 2 external
    unsigned short unLevelPercent[2]; // internal, external; 0 = none
};

class EFIControllerC {
public:
    RetCodeT GetBatteryConditions(BatteryConditionsT&);

    // RC_INVALID_VALUE for a source that is not there.
    RetCodeT SetPreferentialBattery(unsigned char ucSource);

private:
    std::atomic<unsigned char> m_ucPreferred = 1;
};

class HardwareOptionsChangeAdaptorI {
public:
    virtual ~HardwareOptionsChangeAdaptorI();
    virtual void newHardwareOptions(unsigned long ulBits) = 0;
};

// Bits of the hardware options.
inline constexpr unsigned long OPTION_BLUETOOTH = 0x08, OPTION_HOTSHOE = 0x10;

class HardwareControllerC : public TSK::SysComponentC {
public:
    HardwareControllerC();

    MemDeviceControllerC& getMemDeviceController() { return m_oMemories; }
    CommonNvRamControllerC& getNvRamController() { return m_oNvRam; }
    EFIControllerC* getEFIController() { return &m_oBatteries; }

    // Null removes it.
    void setHardwareOptionsChangeAdaptor(HardwareOptionsChangeAdaptorI*);

    // Tells the adaptor, if there is one.
    void notifyHardwareOptions(unsigned long ulBits);

private:
    MemDeviceControllerC m_oMemories;
    CommonNvRamControllerC m_oNvRam;
    EFIControllerC m_oBatteries;
    TSK::MutexC m_oMutex;
    HardwareOptionsChangeAdaptorI* m_poAdaptor = nullptr;
    OBS::ObserverC m_oHostObserver;
};

struct OSConfigC {
    // 1 unless a test has set 2, an on-board system with suspend.
    static unsigned char getOperatingSystem();
    static void setOperatingSystem(unsigned char);
};

struct CountryCodeC {
    static void setCode(unsigned long);
    static unsigned long getCode();
};

// The host's hand on the simulated instrument.
class SimulationC {
public:
    static SimulationC& Instance();

    // Before the start.
    void SetInstrument(unsigned short unSensorType, unsigned long ulSerialNumber, bool bColour, bool bRobotics);

    // Fitted or not; before the start.
    void SetInternalMemory(bool bFitted) { m_bInternalMemory = bFitted; }

    // Any time.
    void InsertCard(bool bInserted);
    void PressTriggerKey();

    // Kept in the settings, as the cover. Whatever sits on the hot shoe brings a side cover where the instrument has
    // none; with the last one it goes.
    void AttachRemoteControl(bool bAttached);
    enum HotshoeUnitT { GNSS_ANTENNA, REMOTE_CONTROL };
    void PutOnHotshoe(HotshoeUnitT, bool bAttached);
    static bool IsOnHotshoe(HotshoeUnitT);

    // Kept in the settings. A running instrument has the cover's ports when this returns, and keeps them until it is
    // switched off.
    void FitSideCover(bool bBluetooth, bool bHotshoe);

    // Event 1 card, 2 remote control, 3 trigger key: datum 1 or 0. Event 4 side cover: its option bits.
    OBS::SubjectC* GetSubject() { return &m_oSubject; }

    // What the instrument's own code asks.
    unsigned short GetSensorType() const { return m_unSensorType; }
    unsigned long GetSerialNumber() const { return m_ulSerialNumber; }
    bool IsColour() const { return m_bColour; }
    bool HasRobotics() const { return m_bRobotics; }
    static bool IsRemoteControlAttached() { return IsOnHotshoe(REMOTE_CONTROL); }
    bool IsMemoryAvailable(unsigned short unMemory) const;
    OBS::SubjectC* GetMemorySubject() { return &m_oMemorySubject; }

private:
    SimulationC() = default;

    std::atomic<unsigned short> m_unSensorType = 60;
    std::atomic<unsigned long> m_ulSerialNumber = 0;
    std::atomic<bool> m_bColour = true, m_bRobotics = false;
    std::atomic<bool> m_bInternalMemory = true, m_bCard = true;
    OBS::SubjectC m_oSubject, m_oMemorySubject;
};
} // namespace BSS::HAL
namespace CIO::BEE {
// Kinds of beeps.
enum BeepT : unsigned short {
    BT_KEY = 0,
    BT_NORMAL = 1,
    BT_LONG = 2,
    BT_INFO = 3,
    BT_ALARM = 4,
    BT_SECTOR_1 = 5,
    BT_SECTOR_2 = 6,
    BT_TOUCH = 7
};

// The instrument's loudspeaker: all objects share it.
class CommonBeepControllerC {
public:
    // Mode 0 off, 1 soft, 2 loud. RC_INVALID_VALUE for another kind or mode.
    RetCodeT setBeepMode(unsigned short unKind, unsigned short unMode);

    void beep(unsigned short unKind);
    void beepNormal() { beep(BT_NORMAL); }
    void beepLong() { beep(BT_LONG); }
    void beepInfo() { beep(BT_INFO); }
    void beepAlarm() { beep(BT_ALARM); }

    // Whatever the mode.
    void beepNormalLoud();

    // The host plays it, on the thread that beeps; an empty function is silence.
    static void SetSound(std::function<void(unsigned short unKind, unsigned short unMode)>);
};
} // namespace CIO::BEE
