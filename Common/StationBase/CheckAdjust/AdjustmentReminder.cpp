#include "Common/StationBase/CheckAdjust/AdjustmentReminder.h"

#include "Appframe/Shell/Message.h"
#include "Appframe/Shell/SystemState.h"
#include "Baselink/Properties.h"
#include "Baselink/Resources.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/StationBase/CheckAdjust/Determination.h"
#include "Common/StationBase/CheckAdjust/Model.h"
#include "Registry/Messages.h"

namespace WBL {
namespace {
using BSS::TIM::ModJulC;

ModJulC GetOldestDate(const NCF::CalibrationConfigC& calibration, bool hasQtk)
{
    std::vector<ModJulC> dates;
    for (const ErrorT error : GetInstrumentErrors(hasQtk))
        dates.push_back(GetErrorInfo(calibration, error).m_Date);
    return std::ranges::min(dates, {}, &ModJulC::m_dMjd);
}

ModJulC AddMonths(const ModJulC& date, int months)
{
    auto calendar = date.getYmdhms();
    const int month = calendar.m_ucMonth - 1 + months;
    calendar.m_unYear = static_cast<unsigned short>(calendar.m_unYear + month / 12);
    calendar.m_ucMonth = static_cast<unsigned char>(month % 12 + 1);
    while (!calendar.isValid() && calendar.m_ucDay > 28)
        --calendar.m_ucDay;
    ModJulC later = date;
    later.setFromYmdhms(calendar);
    return later;
}

void Remind()
{
    if (CCF::HasProperty(CCF::PROP_REMOTE))
        return;
    CheckAndAdjustConfigModelC config;
    config.LoadConfigData();
    const auto* const interval = FindInterval(config.m_nRemindAfter);
    NCF::CalibrationConfigC calibration;
    if (interval && calibration.get() == CPI::RC_OK &&
        IsAdjustmentDue(calibration, HasTargetRecognition(), *interval, GetLocalTime()))
        ABL::ShowMessage(MSG::AdjustmentDue, RSC::LoadTxt(0, interval->text));
}
} // namespace

bool IsAdjustmentDue(const NCF::CalibrationConfigC& calibration, bool hasQtk, const ReminderIntervalT& interval,
                     const ModJulC& now)
{
    const ModJulC oldest = GetOldestDate(calibration, hasQtk);
    return now.m_dMjd >= (interval.months ? AddMonths(oldest, interval.months) : oldest).m_dMjd + interval.days;
}

AdjustmentReminderC::AdjustmentReminderC() : m_oSystemStartObserver([](unsigned short, unsigned long) { Remind(); }) {}

void AdjustmentReminderC::AttachToSystemStart()
{
    m_oSystemStartObserver.Attach(ABL::GetSystemStartSubject());
}

void AdjustmentReminderC::Detach()
{
    m_oSystemStartObserver.Detach();
}
} // namespace WBL
