#pragma once

namespace OBS {
class SubjectC;
}
namespace WPI {
class MeasDataC;
}

// How the sensor is: its connection, compensator, motors and lock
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

// Ask: message 2011, which leads to the connection settings
bool CheckSensorConnection(bool ask);

// False: not usable, and the user was told
bool CheckCompensator();

// False: measured while the tilt was beyond the range of the compensator
bool IsFullyCorrected(const WPI::MeasDataC&);

CompensatorStatusT GetCompensatorStatus();

// (status, 0); null without firmware
OBS::SubjectC* GetCompensatorStatusSubjectHandle();

// The telescope turns by itself.
bool HasMotors();

AutomationStateT GetAutomationState();
bool LockIn();
bool LockOut();
} // namespace WBL
