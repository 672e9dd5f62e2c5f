#pragma once

#include "Baselink/Task.h"

#include <memory>

namespace UTL {
class CommandI;
}

namespace GUI {
class StopFirmwareI;

// The screen thread. OnTaskStart must not wait for the user: it posts such steps
class DesktopTaskC : public BSS::TSK::TaskC {
public:
    DesktopTaskC();

protected:
    // Overridden by the application framework's task
    void OnTaskStart() override;
    void OnTaskEnd() override;

    // OnTaskStart, the message loop until stop, OnTaskEnd
    void main() override;
};

// The toolkit as part of the system; its own thread only waits
class SubSystemC : public BSS::TSK::TaskC {
public:
    enum PlatformT { PF_TotalStation = 0, PF_Gnss = 1, PF_None = 2 };
    SubSystemC();

    // A total station until set
    static PlatformT GetPlatform();
    static void SetPlatform(PlatformT);

    // Screen thread; goes with the desktop task
    static void SetStopFirmwareHandler(std::unique_ptr<StopFirmwareI>);
    static StopFirmwareI* GetStopFirmwareHandler();

    // Keys and touch are dropped, but ON/OFF
    static void EnableUserInputLock(bool);

    // Off: touches are dropped
    static void EnableTouchScreen(bool);

    // Kinds 0 to 4 of RSC::Beep; any thread
    static void SetLocalBeepCommand(short kind, std::unique_ptr<UTL::CommandI>);

    // Paints everything anew
    static void LocalScreenRefresh();
};

// How the toolkit switches the instrument off
class StopFirmwareI {
public:
    virtual ~StopFirmwareI() = default;

    // Only the main menu runs and no message is open
    virtual bool IsStopAllowed() const;

    // ON/OFF key: force false
    virtual void StopFirmware(bool force) = 0;

    virtual bool IsFirmwareStopping() const { return m_bStopping; }

    // Tells that a request to switch off has come to nothing: it was refused, or the user has said no
    static OBS::SubjectC* GetStaysOnSubject();

    virtual void PowerOff() = 0;
    virtual void Suspend() = 0;
    virtual void OnRestart() = 0;

    // Closes all applications, from the top, unasked
    void PrepareForStop();

protected:
    bool m_bSuspend = false;
    bool m_bStopping = false;
};
} // namespace GUI
