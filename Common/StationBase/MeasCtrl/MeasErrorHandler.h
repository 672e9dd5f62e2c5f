#pragma once

#include "Baselink/ReturnCode.h"
#include "Screenkit/MessageDialog.h"
#include "Toolbox/Text.h"

namespace ABL {
class MsgDefC;
}

namespace WBL {
// Knows the message of each error, what can be answered to it, and what follows
class MeasErrorHandlerC {
public:
    using AnswerT = GUI::MessageDialogC::MessageBoxResultT;

    enum MeasErrorT : long {
        ME_Unknown = 0,
        ME_None = 1,
        ME_Busy = 2,
        ME_Distance = 3,
        ME_Range = 4,
        ME_Boomerang = 5,
        ME_Timeout = 6,
        ME_Weak = 7,
        ME_MultiTarget = 8,
        ME_Fluctuation = 9,
        ME_Unsteady = 10,
        ME_Noise = 11,
        ME_SignalNoise = 12,
        ME_Strong = 13,
        ME_NoAngles = 14,
        ME_Tilt = 15,
        ME_NoFullCorrection = 16,
        ME_Search = 17,
        ME_NoTarget = 18,
        ME_NoPrismWideRange = 19,
        ME_Automation = 20,
        ME_LockLost = 21,
        ME_LockRegained = 22,
        ME_Motor = 23,
        ME_Accuracy = 24,
        ME_Detent = 25,
        ME_Background = 26,
        ME_NotPrecise = 27,
        ME_NotAllowed = 28,
        ME_UserAbort = 29,

        // What was measured cannot be stored
        ME_NotLocked = 30,
        ME_TelescopeMoved = 31,
        ME_NotReady = 32,
        ME_WrongFace = 33,
        ME_NoDistance = 34,
        ME_ShotLost = 35
    };
    enum MeasErrorSourceT : long {
        MS_Sensor = 1,
        MS_Distance = 2,
        MS_Lock = 3,
        MS_Positioning = 4,
        MS_Search = 5,
        MS_Inclination = 6,
        MS_MeasData = 7
    };

    // HK_None: the next handler is asked
    enum HandlingKindT : long {
        HK_None = 0,
        HK_Handled = 1,
        HK_Declined = 2,
        HK_Retry = 3,
        HK_LockHandled = 4,
        HK_NoError = 5
    };

    MeasErrorHandlerC();
    virtual ~MeasErrorHandlerC(); // detaches

    MeasErrorHandlerC(const MeasErrorHandlerC&) = delete;
    MeasErrorHandlerC& operator=(const MeasErrorHandlerC&) = delete;

    // A second call does nothing.
    void Attach();
    void Detach();

    static MeasErrorT GetMeasError(RetCodeT);
    virtual HandlingKindT HandleMeasError(MeasErrorT, MeasErrorSourceT, unsigned long datum);

    // Searches as the prism-search settings say
    virtual HandlingKindT HandleLossOfLockError();

protected:
    // Shows a message, whose dialog has its answers and keys, and waits for the user. An override may answer for him:
    // an answer such as MBR_TimeOut repeats nothing.
    virtual AnswerT ShowError(const ABL::MsgDefC&, GUI::MessageDialogC&);

    // With a key to the electronic level
    void ShowMsgIncline(unsigned long message);

    AnswerT ShowMsgNoPrismFoundWideRange();

private:
    AnswerT Show(const ABL::MsgDefC&);
    HandlingKindT AskForRetry(unsigned long message);
    HandlingKindT ShowDistanceMeterError(unsigned long number);
    HandlingKindT ShowSearchError(RetCodeT);
    HandlingKindT ShowPlainMessage(MeasErrorT);
    void SearchAtLastPoint();

    bool m_bAttached = false;
};

// As the remote commands number it
void ConvertSensorError(RetCodeT, StringC& module, unsigned long& number, bool& isError);
} // namespace WBL
