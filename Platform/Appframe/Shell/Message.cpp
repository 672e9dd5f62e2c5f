#include "Appframe/Shell/Message.h"

#include "Appframe/Shell/Ids.h"
#include "Baselink/Resources.h"
#include "Jobstore/DbError.h"
#include "Registry/MessageTable.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Registry/Texts603.h"
#include "Screenkit/Desktop.h"
#include "Unitswap/Error.h"

namespace ABL {
namespace {
const Registry::MessageT* FindMessage(unsigned long number)
{
    const auto* const found = std::ranges::lower_bound(Registry::Messages, number, {}, &Registry::MessageT::number);
    return found != std::end(Registry::Messages) && found->number == number ? found : nullptr;
}
} // namespace

MsgArgC::MsgArgC() = default;
MsgArgC::MsgArgC(const StringC& text) : m_oText(text) {}
MsgArgC::MsgArgC(const wchar_t* text) : m_oText(text ? text : L"") {}
MsgArgC::MsgArgC(long number) : m_oText(std::to_wstring(number)) {}

MsgDefC::MsgDefC(unsigned long number, unsigned long textApplId, MsgArgC a1, MsgArgC a2, MsgArgC a3)
    : m_ulNumber(number)
{
    StringC text;
    if (const auto* const message = FindMessage(number)) {
        m_eType = static_cast<GUI::MessageDialogC::MessageTypeT>(message->type);
        m_ulAnswers = message->answers;
        text = message->text;
    } else
        text = LoadText(textApplId, number);
    m_oText = UTL::Format(text, a1.GetText(), a2.GetText(), a3.GetText());
}

StringC MsgDefC::LoadText(unsigned long textApplId, unsigned long token)
{
    StringC text;
    if (token != NO_TOKEN && !RSC::LoadTxt(text, textApplId, token))
        text = RSC::LoadTxt(0, token);
    return text;
}

GUI::MessageDialogC::MessageTypeT MsgDefC::GetMessageType() const
{
    return m_eType;
}

const StringC& MsgDefC::GetText() const
{
    return m_oText;
}

const StringC& MsgDefC::GetHelpText() const
{
    return m_oHelpText;
}

unsigned long MsgDefC::GetResultMask() const
{
    return m_ulAnswers;
}

void MsgDefC::SetResultMask(unsigned long answers)
{
    m_ulAnswers = answers;
}

bool MsgDefC::ApplyTo(GUI::MessageDialogC& dialog) const
{
    dialog.SetMessageTitle(m_eType, m_ulNumber);
    dialog.SetMessageStr(m_oText);
    if (!m_oHelpText.empty())
        dialog.SetHelpStr(m_oHelpText);
    dialog.SetResultMask(m_ulAnswers);
    return !m_oText.empty();
}

MsgInfoC::MsgInfoC(const StringC& text) : m_oText(text) {}

MsgInfoC::~MsgInfoC() = default;

StringC MsgInfoC::GetText(GUI::MessageDialogC::MessageTypeT, unsigned long) const
{
    return m_oText;
}

namespace {
// What the user can do something about is said in words, the rest has a number.
StringC GetErrorText(const ODM::DbErrorC& error)
{
    using E = ODM::DbErrorC;
    static const std::map<long, unsigned short> Texts = {{E::EK_Locked, TXT603::JobBusy},
                                                         {E::EK_NotFound, TXT603::StorageGone},
                                                         {E::EK_StorageFull, TXT603::StorageFull},
                                                         {E::EK_NewerVersion, TXT603::JobNewer},
                                                         {E::EK_WriteProtected, TXT603::StorageProtected},
                                                         {E::EK_Io, TXT603::StorageGone},
                                                         {E::EK_Removed, TXT603::StorageGone}};
    if (error.GetKind() == E::EK_Damaged)
        return RSC::LoadTxt(0, TXT::JobDamaged);
    const auto found = Texts.find(error.GetKind());
    return found != Texts.end() ? RSC::LoadTxt(DATA_TEXTS, found->second)
                                : UTL::Format(RSC::LoadTxt(0, TXT::JobError), error.GetKind());
}
} // namespace

DBErrorMsgInfoC::DBErrorMsgInfoC(const ODM::DbErrorC& error) : MsgInfoC(GetErrorText(error)) {}

CvtErrorMsgInfoC::CvtErrorMsgInfoC(const CVT::ErrorC& error) : MsgInfoC(UTL::FromUtf8(error.what())) {}

AnswerT ShowMessage(const MsgDefC& message)
{
    return ShowMessageAutoClose(message, -1, AnswerT::MBR_None);
}

AnswerT ShowMessage(MSG::MessageT number, MsgArgC a1, MsgArgC a2, MsgArgC a3)
{
    return ShowMessage(MsgDefC(number, 0, a1, a2, a3));
}

bool IsConfirmed(MSG::MessageT number, MsgArgC a1, MsgArgC a2, MsgArgC a3)
{
    return ShowMessage(number, a1, a2, a3) == AnswerT::MBR_Yes;
}

bool MayLoseChanges()
{
    using M = GUI::MessageDialogC;
    return ShowMessage(MSG::AskLeaveInput) == M::MBR_Yes;
}

bool MayLoseInput(const GUI::BaseDialogC& dialog)
{
    return !dialog.IsChangedByUser() || MayLoseChanges();
}

void ShowNote(const GUI::TextT& text)
{
    GUI::DesktopC::MessageShow(text.Resolve(), GUI::MessageDialogC::MT_Note, true);
}

bool TellIfNotStored(bool isStored)
{
    if (!isStored)
        ShowMessage(MSG::SettingsNotStored);
    return isStored;
}

AnswerT ShowMessageAutoClose(const MsgDefC& message, short seconds, AnswerT onTimeout)
{
    if (seconds == 0)
        return onTimeout;
    GUI::MessageDialogC dialog;
    message.ApplyTo(dialog);
    if (seconds > 0)
        dialog.SetAutoClose(seconds, onTimeout);
    return dialog.Execute();
}

AnswerT ShowMessageBox(GUI::MessageDialogC::MessageTypeT type, unsigned long number, const MsgInfoC& info)
{
    GUI::MessageDialogC dialog;
    dialog.SetMessageTitle(type, number);
    dialog.SetMessageStr(info.GetText(type, number));
    dialog.SetResultMask(AnswerT::MBR_OK);
    dialog.Execute();
    return AnswerT::MBR_OK;
}
} // namespace ABL
