#pragma once

#include "Appframe/Shell/MessageId.h"
#include "Screenkit/Controls/TextCtrl.h"
#include "Screenkit/MessageDialog.h"
#include "Toolbox/Text.h"

namespace CVT {
class ErrorC;
}
namespace GUI {
class BaseDialogC;
}
namespace MSG {
enum MessageT : unsigned long; // "Registry/Messages.h"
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
    const StringC& GetText() const { return m_oText; }

private:
    StringC m_oText;
};

class MsgDefC {
public:
    // Message of the framework's table. A number that is not there is a text token of the application, shown as a
    // warning with OK
    MsgDefC(unsigned long number, unsigned long textApplId, MsgArgC a1 = {}, MsgArgC a2 = {}, MsgArgC a3 = {});

    // An application's own message
    template <class... Args>
    MsgDefC(GUI::MessageDialogC::MessageTypeT type, unsigned long number, unsigned long textApplId,
            unsigned short textTok, unsigned short helpTok, unsigned long answers, const Args&... args)
        : m_eType(type),
          m_ulNumber(number),
          m_ulAnswers(answers),
          m_oText(UTL::Format(LoadText(textApplId, textTok), args...)),
          m_oHelpText(LoadText(textApplId, helpTok))
    {}

    template <class... Args>
    explicit MsgDefC(const MessageIdT& id, const Args&... args)
        : MsgDefC(static_cast<GUI::MessageDialogC::MessageTypeT>(id.type), id.number, id.application, id.textToken,
                  id.helpToken, id.answers, args...)
    {}

    GUI::MessageDialogC::MessageTypeT GetMessageType() const;

    // Arguments filled in
    const StringC& GetText() const;

    // Empty: no help
    const StringC& GetHelpText() const;

    unsigned long GetResultMask() const;
    void SetResultMask(unsigned long);

    // Title, text, help and answers; the caller may then add keys
    bool ApplyTo(GUI::MessageDialogC& dialog) const;

private:
    // Empty for token 0xFFFF; tokens that the application does not have are system texts
    static StringC LoadText(unsigned long textApplId, unsigned long token);

    GUI::MessageDialogC::MessageTypeT m_eType = GUI::MessageDialogC::MT_Warning;
    unsigned long m_ulNumber;
    unsigned long m_ulAnswers = GUI::MessageDialogC::MBR_OK;
    StringC m_oText;
    StringC m_oHelpText;
};

// Text supplied by the caller for ShowMessageBox
class MsgInfoC {
public:
    explicit MsgInfoC(const StringC& text);
    virtual ~MsgInfoC();
    virtual StringC GetText(GUI::MessageDialogC::MessageTypeT type, unsigned long number) const;

private:
    StringC m_oText;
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

// Modal; the answer is one of those offered, or none when the firmware stops
AnswerT ShowMessage(const MsgDefC& message);

// The arguments fill the placeholders of its text
template <class... Args>
AnswerT ShowMessage(const MessageIdT& id, const Args&... args)
{
    return ShowMessage(MsgDefC(id, args...));
}

// One of the system: ShowMessage(MSG::NameTaken, name)
AnswerT ShowMessage(MSG::MessageT, MsgArgC a1 = {}, MsgArgC a2 = {}, MsgArgC a3 = {});

// Asks; true when the answer is YES
template <class... Args>
bool IsConfirmed(const MessageIdT& question, const Args&... args)
{
    return ShowMessage(question, args...) == AnswerT::MBR_Yes;
}
bool IsConfirmed(MSG::MessageT, MsgArgC a1 = {}, MsgArgC a2 = {}, MsgArgC a3 = {});

// The user agrees to lose what he has changed
bool MayLoseChanges();

// Nothing was typed, or the user agrees to lose it
bool MayLoseInput(const GUI::BaseDialogC&);

// In the message line
void ShowNote(const GUI::TextT&);

// Says so when settings could not be stored; answers what it was given
bool TellIfNotStored(bool isStored);

// 0: not shown, answers onTimeout; -1: no time-out
AnswerT ShowMessageAutoClose(const MsgDefC& message, short seconds, AnswerT onTimeout);

// Answer OK
AnswerT ShowMessageBox(GUI::MessageDialogC::MessageTypeT type, unsigned long number, const MsgInfoC& info);
} // namespace ABL
