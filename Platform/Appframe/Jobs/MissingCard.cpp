#include "Appframe/Jobs/MissingCard.h"

#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Jobs/OpenJob.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Resources.h"
#include "Jobstore/DbError.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"

namespace ABL {
namespace {
bool IsMissing(const JobIdT& job)
{
    return !job.IsNull() && !(AppSystemInfoC::GetAvailableDevices() & job.device);
}
} // namespace

bool MemoryCardExecTesterC::CanExecute() const
{
    if (!DefaultExecuteTesterC::CanExecute())
        return false;
    const bool isInserted = AppSystemInfoC::GetAvailableDevices() & AppSystemInfoC::DEV_Card;
    if (!isInserted && !MessagesDisabled())
        ShowMessage(MSG::NoCard);
    return isInserted;
}

bool IsMeasJobOnMissingCard()
{
    const auto job = AppSystemInfoC::GetActiveJobId(JobHelperC::JUT_MeasJob);
    return IsMissing(job) || (job.device == AppSystemInfoC::DEV_Card && !AppSystemInfoC::GetMeasJobDatabase(false));
}

MsgDefC GetMissingCardMessage()
{
    MsgDefC message(MSG::NoCard, 0);
    message.SetResultMask(GUI::MessageDialogC::MBR_OK);
    return message;
}

void ShowMissingCardMessage()
{
    ShowMessage(GetMissingCardMessage());
}

void TellJobError(const ODM::DbErrorC& error, GUI::MessageDialogC::MessageTypeT type, unsigned long number)
{
    using ErrorT = ODM::DbErrorC;
    using S = AppSystemInfoC;
    const bool isClosed = error.GetKind() == ErrorT::EK_DatabaseClosed;
    if (error.GetKind() == ErrorT::EK_Removed && !(S::GetAvailableDevices() & S::DEV_Card))
        ShowMissingCardMessage();
    else if ((isClosed || error.GetKind() == ErrorT::EK_Removed) && !CheckMeasJobIsThere())
        return;
    else if (isClosed && S::GetActiveJobId(JobHelperC::JUT_MeasJob).device == S::DEV_Card) // in another job of its name
        ShowMessage(MSG::ReadAnew, S::GetMeasJobDbInfo()->GetJobName());
    else
        ShowMessageBox(type, number, DBErrorMsgInfoC(error));
}

bool CheckMeasJobIsThere()
{
    const auto job = AppSystemInfoC::GetActiveJobId(JobHelperC::JUT_MeasJob);
    if (IsMissing(job)) {
        ShowMissingCardMessage();
        return false;
    }
    if (job.IsNull() || AppSystemInfoC::GetMeasJobDatabase(false))
        return true;
    TellNotOpened(AppSystemInfoC::GetMeasJobDbInfo()->GetJobName(), job.device);
    return false;
}

bool CheckJobIsThere(const ODM::DbDatabaseC* job)
{
    using S = AppSystemInfoC;
    const auto open = job ? FindOpenJob(job) : nullptr;
    if (job && !(open && IsMissing(open->GetId())))
        return true;
    if (S::GetAvailableDevices() & S::DEV_Card)
        ShowMessage(MSG::JobNotOpened, RSC::LoadTxt(0, TXT::Job));
    else
        ShowMissingCardMessage();
    return false;
}
} // namespace ABL
