#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"

#include <atomic>
#include <functional>
#include <map>
#include <string>

namespace BSS::HAL {
class HardwareControllerC;
}
namespace CCF {
class CommonConfiguratorC;
}
namespace KBX {
class CommonSystemControllerC;
}
namespace SDI {
class GPSMeasDataC;
class PositionC;
} // namespace SDI

// Asks the firmware to stop, once per run; returns at once.
void stopFirmware();

// What that does: installed by the system object for each run, empty takes it back. It may be called on any thread.
void setStopFirmware(std::function<void()>);

namespace CMN {
// Makes a layer above the core.
class SubSysFactoryI {
public:
    virtual ~SubSysFactoryI() = default;
    virtual BSS::TSK::SysComponentContainerC* createSubSys() = 0;
    virtual BSS::TSK::SysComponentContainerC* getSubSys() = 0;
    virtual void removeSubSys() = 0;
};

// Layers above the core register here before the start. Not the owner: a factory removes itself when it is destroyed.
class SubSysFactoryContainerC {
public:
    static SubSysFactoryContainerC* getInstance();
    void addSubSysFactory(unsigned short unIndex, SubSysFactoryI*);
    void removeSubSysFactory(unsigned short unIndex);

    // 0 = station base layer; null when there is none.
    SubSysFactoryI* getSubSysFactory(unsigned short unIndex) const;

private:
    mutable std::mutex m_oMutex;
    std::map<unsigned short, SubSysFactoryI*> m_mapFactories;
};

class QuorixControllerI {
public:
    virtual ~QuorixControllerI() = default;

    // A remote command has arrived.
    virtual OBS::SubjectC* getCommandSubject() = 0;

    // Answer to a data record.
    virtual OBS::SubjectC* getAcknowledgeSubject() = 0;
};

// The parts of the running system. All null before the system object exists.
class CommonSystemAccessorC {
public:
    static CCF::CommonConfiguratorC* getCommonConfigurator();
    static KBX::CommonSystemControllerC* getCommonSystemController();
    static BSS::HAL::HardwareControllerC* getCommonHWController();
    static QuorixControllerI* getQuorixController();

    // For the system object; null takes it back.
    static void set(CCF::CommonConfiguratorC*);
    static void set(KBX::CommonSystemControllerC*);
    static void set(BSS::HAL::HardwareControllerC*);
    static void set(QuorixControllerI*);
};
} // namespace CMN
namespace KBX {
class CommonStatusControllerC {
public:
    virtual ~CommonStatusControllerC();

    // 0 none; 3 and 4 lock the keyboard.
    virtual unsigned short getRemoteControllerApp() const;
    virtual void setRemoteControllerApp(unsigned short);

    // Event = the new value.
    OBS::SubjectC* getRemoteControllerAppSubject() { return &m_oRemoteControllerAppSubject; }

    // GNSS positions: 0 = none.
    virtual unsigned short getPositionHandleLast(unsigned short unType) const;
    virtual bool getPosition(unsigned short unHandle, SDI::PositionC&, SDI::GPSMeasDataC&) const;
    OBS::SubjectC* getPositionTypeSubject() { return &m_oPositionTypeSubject; }

private:
    std::atomic<unsigned short> m_unRemoteControllerApp = 0;
    OBS::SubjectC m_oRemoteControllerAppSubject, m_oPositionTypeSubject;
};

// Not 0: the right PIN has not been typed yet.
struct PinDataT {
    unsigned char ucPending = 0;

    // Not 0: there is a PIN
    unsigned char ucInUse = 0;
};

// The PIN that the instrument asks for after it is switched on. It is kept as a salted hash.
class PinControllerC {
public:
    PinControllerC();

    RetCodeT getStatus(PinDataT&);

    // 4 to 6 digits, or empty: no PIN any more. Only while no PIN is pending, else RC_FAILED.
    RetCodeT setPin(const std::string& strPin);

    // RC_FAILED for a wrong one.
    RetCodeT enterPin(const std::string& strPin);

private:
    std::mutex m_oMutex;
    bool m_bPending;
};

namespace SVY {
class SurveyControllerC {
public:
    // RC_NOT_AVAILABLE without a GNSS engine.
    RetCodeT getNumIntervalObs(unsigned long&) { return CPI::RC_NOT_AVAILABLE; }
};
} // namespace SVY

class CommonSystemControllerC : public BSS::TSK::SysComponentC {
public:
    virtual CommonStatusControllerC* getCommonStatusController() = 0;

    // Null: no PIN in use.
    virtual PinControllerC* getPinController() { return nullptr; }

    SVY::SurveyControllerC* getSurveyController() { return &m_oSurveyController; }

    // Timing point, log level LL_TRACE. 200 distance key, 201 distance started, 202 distance received, 203 storing
    // begins, 208 stored, 209 and 210 before and after the distance is shown.
    void idLoggerWithTime(unsigned long ulId, const char* szText = nullptr);

    virtual void suspend() {}
    virtual void wakeup() {}

private:
    SVY::SurveyControllerC m_oSurveyController;
};
} // namespace KBX

// Network ports and the hardware configuration.
namespace BSS {
class BasicSysServiceControllerC : public TSK::SysComponentC {};
} // namespace BSS

// Data files …
namespace CDT {
class DatControllerC : public BSS::TSK::SysComponentC {};
} // namespace CDT

// … and device data: neither has anything to do in the simulator.
namespace CDV {
class DeviceDataControllerC : public BSS::TSK::SysComponentC {};
} // namespace CDV

namespace OAL {
enum HostMessageT : unsigned short {
    HM_START = 1028,
    HM_STOP = 1029,
    HM_FIRMWARE_ENDED = 32774,
    HM_SENSOR_SWITCH = 32780,
    HM_MESSAGE = 32781 // TakeMessages has something
};

// In place of window messages: the host observes, anyone notifies.
OBS::SubjectC& GetHostSubject();

// Something that the user should know and no screen tells, such as a damaged file that was set aside. Logged, and kept
// until the host takes it.
void TellUser(const std::string& strMessage);

// All messages since the last call, one a line; empty = none.
std::string TakeMessages();

struct GuiFrameworkNotificatorC {
    // Both are stopFirmware().
    static void CloseFirmware();
    static void OSShutDown();

    // Passed to the system controller: true suspends, false wakes up.
    static void OSSuspend(bool);
};
} // namespace OAL
