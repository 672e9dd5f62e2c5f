#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"

#include <cstddef>
#include <functional>

namespace BSS::HAL {
class CommonNvRamControllerC;
class EFIControllerC;
class HardwareControllerC;
class HardwareOptionsChangeAdaptorI;
class MeasEngControllerC;
class MemDeviceControllerC;
class NvRamFileC;
class SimulationC;
struct BatteryConditionsT;
struct CountryCodeC;
struct OSConfigC;
} // namespace BSS::HAL
namespace CIO::BEE {
class CommonBeepControllerC;
}
namespace OBS {
class SubjectC;
}

namespace BSS::HAL {
class MemDeviceControllerC {
public:
    bool isAvailable(unsigned short unMemory) const;
    unsigned long long getFreeSpace(unsigned short unMemory) const;

    // Event = memory number, datum 1 inserted, 0 removed
    OBS::SubjectC* getSubject();
};

// What the instrument knows of itself
class CommonNvRamControllerC {
public:
    RetCodeT getSensorType(char (&szText)[21]) const;
    RetCodeT getSerialNo(unsigned long&) const;
    RetCodeT getEquipmentNo(char (&szText)[21]) const;
};

// non-volatile memory: a small file in folder (2, 110)
class NvRamFileC {
public:
    // Missing bytes read as 0xFF
    NvRamFileC(const char* szName, std::size_t unSize);

    RetCodeT read(std::size_t unOffset, void*, std::size_t unLength) const;

    // Saved when it returns
    RetCodeT write(std::size_t unOffset, const void*, std::size_t unLength);
};

// GNSS measurement engine; the simulator makes none
class MeasEngControllerC : public TSK::SysComponentC {};

struct BatteryConditionsT {
    unsigned char ucSource;
    unsigned short unLevelPercent[2];
};
class EFIControllerC {
public:
    RetCodeT GetBatteryConditions(BatteryConditionsT&);
    RetCodeT SetPreferentialBattery(unsigned char);
};
class HardwareOptionsChangeAdaptorI {
public:
    virtual ~HardwareOptionsChangeAdaptorI();
    virtual void newHardwareOptions(unsigned long ulBits) = 0;
};
class HardwareControllerC : public TSK::SysComponentC {
public:
    MemDeviceControllerC& getMemDeviceController();
    CommonNvRamControllerC& getNvRamController();
    EFIControllerC* getEFIController();
    OBS::SubjectC* getBatterySubject();

    // Null removes it
    void setHardwareOptionsChangeAdaptor(HardwareOptionsChangeAdaptorI*);
};

// 1 here; 2 would be an on-board system with suspend
struct OSConfigC {
    static unsigned char getOperatingSystem();
};

struct CountryCodeC {
    static void setCode(unsigned long);
    static unsigned long getCode();
};

// The host's hand on the simulated instrument
class SimulationC {
public:
    static SimulationC& Instance();

    // Before the start
    void SetInstrument(unsigned short unSensorType, unsigned long ulSerialNumber, bool bColour, bool bRobotics);

    // Fitted or not; before the start
    void SetInternalMemory(bool);

    // Any time
    void InsertCard(bool);
    void AttachRemoteControl(bool);
    void PressTriggerKey();

    // Event 1 card, 2 remote control, 3 trigger key; datum 1 or 0
    OBS::SubjectC* GetSubject();
};
} // namespace BSS::HAL
namespace CIO::BEE {
// The instrument's loudspeaker
class CommonBeepControllerC {
public:
    // Mode 0 off, 1 soft, 2 loud
    RetCodeT setBeepMode(unsigned short unKind, unsigned short unMode);

    void beepNormal();
    void beepLong();
    void beepInfo();
    void beepAlarm();
    void beepNormalLoud();

    // The host plays it; BEEPOFF sets none
    static void SetSound(std::function<void(unsigned short unKind, unsigned short unMode)>);
};
} // namespace CIO::BEE
