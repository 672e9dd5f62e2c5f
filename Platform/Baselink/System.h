#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"

#include <string>

namespace BSS {
class BasicSysServiceControllerC;
}
namespace BSS::HAL {
class HardwareControllerC;
}
namespace CCF {
class CommonConfiguratorC;
}
namespace CDT {
class DatControllerC;
}
namespace CDV {
class DeviceDataControllerC;
}
namespace CMN {
class CommonSystemAccessorC;
class QuorixControllerI;
class SubSysFactoryContainerC;
class SubSysFactoryI;
} // namespace CMN
namespace KBX {
class CommonStatusControllerC;
class CommonSystemControllerC;
class PinControllerC;
struct PinDataT;
} // namespace KBX
namespace KBX::SVY {
class SurveyControllerC;
}
namespace OAL {
struct GuiFrameworkNotificatorC;
}
namespace OBS {
class SubjectC;
}
namespace SDI {
class GPSMeasDataC;
class PositionC;
} // namespace SDI

// Asks the firmware to stop; returns at once
void stopFirmware();

namespace CMN {
class SubSysFactoryI {
public:
    virtual ~SubSysFactoryI() = default;
    virtual BSS::TSK::SysComponentContainerC* createSubSys() = 0;
    virtual BSS::TSK::SysComponentContainerC* getSubSys() = 0;
    virtual void removeSubSys() = 0;
};

// Layers above the core register here before the start
class SubSysFactoryContainerC {
public:
    static SubSysFactoryContainerC* getInstance();
    void addSubSysFactory(unsigned short unIndex, SubSysFactoryI*);
    void removeSubSysFactory(unsigned short unIndex);

    // 0 = station base layer
    SubSysFactoryI* getSubSysFactory(unsigned short unIndex) const;
};

// A remote command has arrived
class QuorixControllerI {
public:
    virtual ~QuorixControllerI() = default;
    virtual OBS::SubjectC* getCommandSubject() = 0;

    // Answer to a data record
    virtual OBS::SubjectC* getAcknowledgeSubject() = 0;
};

// All null before the system object exists
class CommonSystemAccessorC {
public:
    static CCF::CommonConfiguratorC* getCommonConfigurator();
    static KBX::CommonSystemControllerC* getCommonSystemController();
    static BSS::HAL::HardwareControllerC* getCommonHWController();
    static QuorixControllerI* getQuorixController();

    // For the system object; null takes it back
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

    // 0 none; 3, 4 lock the keyboard
    virtual unsigned short getRemoteControllerApp() const;
    virtual void setRemoteControllerApp(unsigned short);

    // Event = the new value
    OBS::SubjectC* getRemoteControllerAppSubject();

    // GNSS positions: 0 = none
    virtual unsigned short getPositionHandleLast(unsigned short unType) const;

    virtual bool getPosition(unsigned short unHandle, SDI::PositionC&, SDI::GPSMeasDataC&) const;
    OBS::SubjectC* getPositionTypeSubject();
};

// Not 0: the right PIN has not been typed yet
struct PinDataT {
    unsigned char ucPending = 0;
};

class PinControllerC {
public:
    RetCodeT getStatus(PinDataT&);
    RetCodeT setPin(const std::string& strPin);
    RetCodeT enterPin(const std::string& strPin);
};

// RC_NOT_AVAILABLE without a GNSS engine
namespace SVY {
class SurveyControllerC {
public:
    RetCodeT getNumIntervalObs(unsigned long&);
};
} // namespace SVY

class CommonSystemControllerC : public BSS::TSK::SysComponentC {
public:
    virtual CommonStatusControllerC* getCommonStatusController() = 0;

    // Null: no PIN in use
    virtual PinControllerC* getPinController();

    SVY::SurveyControllerC* getSurveyController();

    // Timing point, log level LL_TRACE
    void idLoggerWithTime(unsigned long ulId, const char* szText = nullptr);

    virtual void suspend();
    virtual void wakeup();
};
} // namespace KBX

// Network ports and the hardware configuration
namespace BSS {
class BasicSysServiceControllerC : public TSK::SysComponentC {};
} // namespace BSS

// Data files …
namespace CDT {
class DatControllerC : public BSS::TSK::SysComponentC {};
} // namespace CDT

// … and device data: neither has anything to do in the simulator
namespace CDV {
class DeviceDataControllerC : public BSS::TSK::SysComponentC {};
} // namespace CDV

namespace OAL {
enum HostMessageT : unsigned short {
    HM_START = 1028,
    HM_STOP = 1029,
    HM_FIRMWARE_ENDED = 32774,
    HM_SENSOR_SWITCH = 32780
};

// In place of window messages: the host observes, anyone notifies
OBS::SubjectC& GetHostSubject();

// The first two are stopFirmware()
struct GuiFrameworkNotificatorC {
    static void CloseFirmware(), OSShutDown(), OSSuspend(bool);
};
} // namespace OAL
