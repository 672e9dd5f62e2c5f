#include "Common/StationBase/SystemTime.h"

namespace WBL {
bool SetSystemTime(TimeBaseT base, const YmdhmsT& time)
{
    BSS::TIM::YmdhmsC now;
    now.m_unYear = time.year;
    now.m_ucMonth = time.month;
    now.m_ucDay = time.day;
    now.m_ucHour = time.hour;
    now.m_ucMinute = time.minute;
    now.m_ucSecond = time.second;
    now.setTimeBase(base);
    return now.makeToCurrentTime() == RC_OK;
}
} // namespace WBL
