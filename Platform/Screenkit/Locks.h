#pragma once

namespace GUI {
// While one exists, the station setup must not be started from elsewhere. Screen thread.
class LockSetupCmdExecuteC {
public:
    LockSetupCmdExecuteC() { ++s_iCount; }
    ~LockSetupCmdExecuteC() { --s_iCount; }
    LockSetupCmdExecuteC(const LockSetupCmdExecuteC&) = delete;
    LockSetupCmdExecuteC& operator=(const LockSetupCmdExecuteC&) = delete;
    static bool IsLocked() { return s_iCount > 0; }

private:
    static int s_iCount;
};

// The same for the choice of the coordinate system
class LockCoordSysCmdExecuteC {
public:
    LockCoordSysCmdExecuteC() { ++s_iCount; }
    ~LockCoordSysCmdExecuteC() { --s_iCount; }
    LockCoordSysCmdExecuteC(const LockCoordSysCmdExecuteC&) = delete;
    LockCoordSysCmdExecuteC& operator=(const LockCoordSysCmdExecuteC&) = delete;
    static bool IsLocked() { return s_iCount > 0; }

private:
    static int s_iCount;
};
} // namespace GUI
