#include "Appframe/Jobs/MissingCard.h"

#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Resources.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"

namespace ABL {
bool IsMeasJobOnMissingCard()
{
    using S = AppSystemInfoC;
    JobHelperC job;
    return !(S::GetAvailableDevices() & S::DEV_Card) && job.Open(JobHelperC::JUT_MeasJob) &&
           job.GetDatabaseDevice() == S::DEV_Card;
}

void ShowMissingCardMessage()
{
    MsgDefC message(MSG::NoCard, 0);
    message.SetResultMask(GUI::MessageDialogC::MBR_OK);
    ShowMessage(message);
}

bool CheckJobIsThere(const ODM::DbDatabaseC* job)
{
    using S = AppSystemInfoC;
    if (job && (job != S::GetMeasJobDatabase(true) || !IsMeasJobOnMissingCard()))
        return true;
    if (S::GetAvailableDevices() & S::DEV_Card)
        ShowMessage(MSG::JobNotOpened, RSC::LoadTxt(0, TXT::Job));
    else
        ShowMissingCardMessage();
    return false;
}
} // namespace ABL
