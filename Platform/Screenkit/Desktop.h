#pragma once

#include "Screenkit/FunctionKey.h"
#include "Screenkit/MessageDialog.h"
#include "Toolbox/Observer.h"
#include "Toolbox/Text.h"

#include <functional>
#include <memory>

namespace UTL {
class CommandI;
}

namespace GUI {
class ControllerC;

// The screen as a whole. May be called as DesktopC::F() or DesktopC::Instance()->F(); without a running desktop the
// functions do nothing and answer 0.
class DesktopC {
public:
    // Datum: handle for GetModalDialogMessage
    enum : unsigned short { NC_ON_MODAL_DLG_MESSAGE = 1 };

    static DesktopC* Instance();

    // Message line, any thread; painted before the call returns when made in the screen thread. Empty text clears. A
    // timed one goes after 5 seconds or with the next key, others with the screen
    static void MessageShow(const StringC& text, short type, bool timed);
    static void MessageShow(unsigned short tok, unsigned long appl, short type, bool timed);

    // Status icons that are not the sensor's; their codes: minutes since midnight + 1; 1 inserted; 1 open; 1 numbers,
    // 2 letters
    enum IconT : short { ICON_CLOCK = 5, ICON_CARD = 6, ICON_JOB = 7, ICON_INPUT = 9 };

    // Status icons: any thread. Code 0 shows nothing, 10 an empty frame
    static void IconStatusSet(short icon, unsigned short code);
    static unsigned short IconStatusGet(short icon, short kind = 2);

    static void UpdateFunctionKeys();

    // The definition in force
    static FKDef FKDefinitionGet(short key);

    // In the object that supplies it
    static void FKDisable(short key);

    // 0 PROG, 1 USER
    static void SetFixKeyCommand(short key, std::unique_ptr<UTL::CommandI>);

    // Innermost running controller that is not a tab page
    static ControllerC* GetCurrentController();

    // Tells of every message box and every note
    static OBS::SubjectC* GetSubject();

    // One of the last 16; false: another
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

    // The help text of the active dialog, if it has one
    static void ShowHelp();

private:
    friend class MessageDialogC;

    static void NoteMessage(MessageDialogC::MessageTypeT, unsigned long number, const StringC& text);
};

// What a tap on a status icon runs
class MeasIconsSwitcherC {
public:
    // Kind 1: GNSS icons, 2: total-station icons
    static void SetIconCommand(short icon, std::unique_ptr<UTL::CommandI>, short kind);
};
} // namespace GUI
