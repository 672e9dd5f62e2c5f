#pragma once

#include "Baselink/Config.h"
#include "Baselink/ReturnCode.h"
#include "Baselink/Time.h"
#include "Toolbox/Text.h"

#include <string_view>

namespace OBS {
class SubjectC;
}
namespace WBL {
struct TLK_ModeT;
struct YmdhmsT;
} // namespace WBL
namespace WPI {
class InstrumentSetupC;
class MeasDataC;
} // namespace WPI

namespace WBL {
enum CompensatorStatusT {
    CS_Off = 0,
    CS_InRange = 1,
    CS_Tilt = 2,
    CS_OldValues = 3,
    CS_OutOfRange = 4,
    CS_Unknown = 5
};
enum AutomationStateT {
    AS_Unknown = 0,
    AS_Ready = 1,
    AS_LockedIn = 2,
    AS_Relocking = 3,
    AS_Prediction = 4,
    AS_QtkSearch = 5,
    AS_ZsSearch = 6
};
using TimeBaseT = BSS::TIM::TimeBaseT;
struct YmdhmsT {
    unsigned short year;
    unsigned char month, day, hour, minute, second, further = 0;
};

// remote-control unit: on, number printed at its port
struct TLK_ModeT {
    bool m_bOn = false;
    unsigned short m_unPortNum = 0;
};

// The circle reading of an azimuth in face I, under the setup in force; 0 … 2π. GetCircles (Aiming.h) has both angles
// of the face that the telescope is in.
double ConvertAz2Hz(double azimuth);

// The vertical angle tells the face that the circle was read in.
double ConvertHz2Az(double hz, double v);

double ConvertVAngle2Face1(double v);

// Ask: message 2011, which leads to the connection settings
bool CheckSensorConnection(bool ask);

// False: not usable, and the user was told
bool CheckCompensator();

// False: measured while the tilt was beyond the range of the compensator
bool IsFullyCorrected(const WPI::MeasDataC&);

// (status, 0); null without firmware
CompensatorStatusT GetCompensatorStatus();
OBS::SubjectC* GetCompensatorStatusSubjectHandle();

// The telescope turns by itself.
bool HasMotors();

AutomationStateT GetAutomationState();
bool LockIn();
bool LockOut();

// As the application records of the station base carry it
unsigned long GetFirmwareVersion();

// As the remote commands number it
void ConvertSensorError(RetCodeT, StringC& module, unsigned long& number, bool& isError);

WPI::InstrumentSetupC GetSetupInForce();

// Every new setup goes into force through this; false for null
bool ActivateRemoteWmxIntrumentSetup(WPI::InstrumentSetupC*);

// Control job that the station setup offers next
void SetSetupFixPtJob(const StringC& job);

bool SetSystemTime(TimeBaseT, const YmdhmsT&);
bool WriteToPort(unsigned char port, std::string_view data);

// A numbered moment on the way of a measurement, into the timing log
void LogTime(unsigned long id);
void EnableTLKMode(const CCF::ConfigSetPtrT& = {});
void DisableTLKMode(const CCF::ConfigSetPtrT& = {});

// Get: false and cleared without exactly one unit
bool GetTLKMode(TLK_ModeT&, const CCF::ConfigSetPtrT& = {});
bool SetTLKMode(const TLK_ModeT&, const CCF::ConfigSetPtrT& = {});
} // namespace WBL
