#pragma once

#include "Screenkit/MessageDialog.h"
#include "Toolbox/Text.h"

namespace ABL {
class CvtErrorMsgInfoC;
class DBErrorMsgInfoC;
class MsgArgC;
class MsgDefC;
class MsgInfoC;
} // namespace ABL
namespace CVT {
class ErrorC;
}
namespace ODM {
class DbErrorC;
}

namespace ABL {
// A number becomes text
class MsgArgC {
public:
    MsgArgC();
    MsgArgC(const StringC&);
    MsgArgC(const wchar_t*);
    MsgArgC(long);
};

class MsgDefC {
public:
    // Message of the framework's table
    MsgDefC(unsigned long number, unsigned long textApplId, MsgArgC a1 = {}, MsgArgC a2 = {}, MsgArgC a3 = {});
    // An application's own message
    template <class... Args>
    MsgDefC(GUI::MessageDialogC::MessageTypeT type, unsigned long number, unsigned long textApplId,
            unsigned short textTok, unsigned short helpTok, unsigned long answers, const Args&... args);
    GUI::MessageDialogC::MessageTypeT GetMessageType() const;
    unsigned long GetMessageNumber() const;

    // Arguments filled in
    const StringC& GetText() const;

    // Empty: no help
    const StringC& GetHelpText() const;

    unsigned long GetResultMask() const;
    void SetResultMask(unsigned long);

    // Title, text, help and answers; the caller may then add keys
    bool ApplyTo(GUI::MessageDialogC& dialog) const;
};

// Text supplied by the caller for ShowMessageBox
class MsgInfoC {
public:
    explicit MsgInfoC(const StringC& text);
    virtual ~MsgInfoC();
    virtual StringC GetText(GUI::MessageDialogC::MessageTypeT type, unsigned long number) const;
};
class DBErrorMsgInfoC : public MsgInfoC {
public:
    explicit DBErrorMsgInfoC(const ODM::DbErrorC& error);
};
class CvtErrorMsgInfoC : public MsgInfoC {
public:
    explicit CvtErrorMsgInfoC(const CVT::ErrorC& error);
};

using AnswerT = GUI::MessageDialogC::MessageBoxResultT;
AnswerT ShowMessage(const MsgDefC& message);

// 0: not shown, answers onTimeout; -1: no time-out
AnswerT ShowMessageAutoClose(const MsgDefC& message, short seconds, AnswerT onTimeout);

// Answer OK
AnswerT ShowMessageBox(GUI::MessageDialogC::MessageTypeT type, unsigned long number, const MsgInfoC& info);
} // namespace ABL
