#include "Applications/WMX/SetsOfAngles/ErrorHandler.h"

#include "Applications/WMX/SetsOfAngles/Screens.h"
#include "Screenkit/Desktop.h"

namespace SOA {
// RETRY goes on with the same measurement. A key of the message's own means that somebody is there.
SoaMeasErrorHandlerC::AnswerT SoaMeasErrorHandlerC::ShowError(const ABL::MsgDefC& message, GUI::MessageDialogC& dialog)
{
    auto answer = AnswerT::MBR_TimeOut;
    if (const short seconds = m_oModel.GetSecondsForErrors(); seconds != 0) {
        dialog.SetAutoClose(seconds);
        answer = dialog.Execute();
    } else {
        GUI::DesktopC::MessageShow(message.GetText(), GUI::MessageDialogC::MT_Warning, true);
    }
    const bool hasOwnKey = answer == AnswerT::MBR_None && dialog.GetResultAsFK() != GUI::FunctionKeyI::FK_NONE;
    m_bRemeasure = hasOwnKey || answer == AnswerT::MBR_OK;
    m_bHandled = answer != AnswerT::MBR_Retry;
    return answer;
}
} // namespace SOA
