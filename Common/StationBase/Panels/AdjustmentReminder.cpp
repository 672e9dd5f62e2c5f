#include "Common/StationBase/Panels/AdjustmentReminder.h"

#include "Appframe/Shell/SystemState.h"
#include "Baselink/Archive.h"
#include "Baselink/Properties.h"
#include "Baselink/Resources.h"
#include "Baselink/SensorTypeProperties.h"
#include "Baselink/Time.h"
#include "NimboCore/Ncf/SystemConfigs.h"
#include "NimboCore/Wpi/Sensor.h"
#include "Registry/Texts.h"
#include "Screenkit/MessageDialog.h"

namespace WBL {
namespace {
using BSS::TIM::ModJulC;

// Intervals that the user can choose
struct IntervalT {
    short weeks;
    int months;
    unsigned short text;
};
constexpr IntervalT Intervals[] = {{2, 0, TXT::T2Weeks},
                                   {4, 1, TXT::T1Month},
                                   {13, 3, TXT::T3Months},
                                   {26, 6, TXT::T6Months},
                                   {52, 12, TXT::T12Months}};

const IntervalT* GetInterval()
{
    short weeks = 0;
    CPI::ConfigSetArchiveC archive(10100, 1);
    if (archive.Load())
        archive >> weeks;
    const auto* const it =
        std::find_if(std::begin(Intervals), std::end(Intervals), [=](const auto& each) { return each.weeks == weeks; });
    return it == std::end(Intervals) ? nullptr : it;
}

ModJulC GetOldestDate(const NCF::CalibrationConfigC& errors)
{
    std::vector dates{errors.m_CompensatorLongitudinal.m_Date, errors.m_CompensatorTransversal.m_Date,
                      errors.m_HzCollimation.m_Date, errors.m_TiltingAxis.m_Date, errors.m_VerticalIndex.m_Date};
    if (WPI::Sensor()->IsDeviceAvailable(NSC::DEV_TARGET_RECOGNITION)) {
        dates.push_back(errors.m_HorizontalQTK.m_Date);
        dates.push_back(errors.m_VerticalQTK.m_Date);
    }
    return *std::min_element(dates.begin(), dates.end(),
                             [](const ModJulC& a, const ModJulC& b) { return a.m_dMjd < b.m_dMjd; });
}

// The same day of a later month, its last one when it is shorter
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
    constexpr unsigned long MESSAGE = 572;
    const auto* const interval = GetInterval();
    NCF::CalibrationConfigC errors;
    if (CCF::HasProperty(CCF::PROP_REMOTE) || !interval || errors.get() != CPI::RC_OK)
        return;
    const auto oldest = GetOldestDate(errors);
    const double due = interval->months ? AddMonths(oldest, interval->months).m_dMjd : oldest.m_dMjd + 14;
    ModJulC now;
    now.setFromLocalTime();
    if (now.m_dMjd < due)
        return;
    using GUI::MessageDialogC;
    MessageDialogC message;
    message.SetMessageTitle(MessageDialogC::MT_Info, MESSAGE);
    message.SetMessageStr(
        UTL::Format(RSC::LoadTxt(0, TXT::TheLastAdjustmentIsMoreThanPctSOldCheck), RSC::LoadTxt(0, interval->text)));
    message.SetResultMask(MessageDialogC::MBR_OK);
    message.Execute();
}
} // namespace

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
