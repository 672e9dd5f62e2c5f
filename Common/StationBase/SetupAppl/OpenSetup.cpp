#include "Common/StationBase/SetupAppl/SetupApp.h"

namespace WBL {
// Until the setup application is there, no setup waits for targets; its own answer takes precedence.
__attribute__((weak)) bool HasOpenDynamicSetupSession(ODM::DbDatabaseC*)
{
    return false;
}
} // namespace WBL
