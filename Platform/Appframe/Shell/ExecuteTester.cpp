#include "Appframe/Shell/ExecuteTester.h"

#include "Appframe/Shell/Message.h"
#include "Registry/Messages.h"
#include "Screenkit/Application.h"

namespace ABL {
namespace {
// Answers false and says why, unless messages are disabled.
bool Refuse(const UTL::ExecuteTesterI& tester, unsigned long message)
{
    if (!tester.MessagesDisabled())
        ShowMessage(MsgDefC(message, 0));
    return false;
}
} // namespace

bool DefaultExecuteTesterC::CanExecute() const
{
    return !GUI::AppMgntC::IsAppRunning(GetCommandId()) || Refuse(*this, MSG::ProgramIsOpen);
}

bool CnfSetMgmtExecTesterC::CanExecute() const
{
    if (!DefaultExecuteTesterC::CanExecute())
        return false;
    return !GUI::AppMgntC::GetProgramBelow(nullptr) || Refuse(*this, MSG::CloseProgramFirst);
}

} // namespace ABL
