#pragma once

#include "Screenkit/FunctionKey.h"
#include "Screenkit/MessageDialog.h"
#include "Toolbox/Text.h"

#include <functional>
#include <memory>

namespace GUI {
class ControllerC;
class DesktopC;
class MeasIconsSwitcherC;
} // namespace GUI
namespace OBS {
class SubjectC;
}
namespace UTL {
class CommandI;
}

namespace GUI {
class DesktopC {
public:
    // Datum: handle for GetModalDialogMessage
    enum : unsigned short { NC_ON_MODAL_DLG_MESSAGE = 1 };

    // All functions are static
    static DesktopC* Instance();

    // Message line: any thread; painted before the call returns when made in the screen thread
    // Empty text clears
    static void MessageShow(const StringC& text, short type, bool timed);

    static void MessageShow(unsigned short tok, unsigned long appl, short type, bool timed);

    // Status icons: any thread
    static void IconStatusSet(short icon, unsigned short code);
    static unsigned short IconStatusGet(short icon, short kind = 2);

    static void UpdateFunctionKeys();

    // The definition in force
    static FKDef FKDefinitionGet(short key);

    // In the object that supplies it
    static void FKDisable(short key);
    static void FKEnable(short key);

    // 0 PROG, 1 USER
    static void SetFixKeyCommand(short key, std::unique_ptr<UTL::CommandI>);

    // Innermost running controller that is not a tab page
    static ControllerC* GetCurrentController();

    static OBS::SubjectC* GetSubject();
    static bool GetModalDialogMessage(unsigned long handle, MessageDialogC::MessageTypeT&, unsigned long& number,
                                      StringC& text, double& mjdShown);

    // Any thread: runs in the screen thread
    static void Post(std::function<void()>);

    // A loop inside the call; false: time ran out or stopped
    static bool RunModal(const std::function<bool()>& isDone, long timeoutMs = -1);

    static bool IsModalActive();
    static bool IsInEditMode();

    // Looks into the waiting input; asking takes the ESC out
    static bool IsESCPending();
};

// What a tap on a status icon runs
class MeasIconsSwitcherC {
    // 1 GNSS icons, 2 total-station icons
public:
    static void SetIconCommand(short icon, std::unique_ptr<UTL::CommandI>, short kind);
};
} // namespace GUI
