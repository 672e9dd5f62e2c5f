#pragma once

namespace GUI {
class LockCoordSysCmdExecuteC;
class LockSetupCmdExecuteC;
} // namespace GUI

namespace GUI {
class LockSetupCmdExecuteC {
public:
    LockSetupCmdExecuteC();
    ~LockSetupCmdExecuteC();
    static bool IsLocked();
};
class LockCoordSysCmdExecuteC {
public:
    LockCoordSysCmdExecuteC();
    ~LockCoordSysCmdExecuteC();
    static bool IsLocked();
};
} // namespace GUI
