#include "Baselink/Time.h"

#include <atomic>
#include <ctime>
#include <limits>

namespace BSS::TIM {
namespace {
constexpr double UNIX_EPOCH = 40587.0; // modified Julian date of 1970-01-01
constexpr double GPS_EPOCH = 44244.0;  // of 1980-01-06
constexpr double DAY = 86400.0;
constexpr double GPS_LEAP_SECONDS = 18.0;

// More than that no calendar shows.
constexpr double MAX_MJD = 3.0e6;

const auto s_oStart = std::chrono::steady_clock::now();

// What the instrument's clock is ahead of the computer's, days.
std::atomic<double> s_dClockOffset = 0.0;

constexpr long COMPUTERS_ZONE = std::numeric_limits<long>::min();
std::atomic<long> s_lZoneMinutes = COMPUTERS_ZONE;

double GetComputerUtc()
{
    const std::chrono::duration<double> oSinceEpoch = std::chrono::system_clock::now().time_since_epoch();
    return UNIX_EPOCH + oSinceEpoch.count() / DAY;
}

// Offset of the computer's time zone, days east of UTC.
std::optional<double> GetComputerZoneAtUtc(double dUtc)
{
    const std::time_t lSeconds = static_cast<std::time_t>(std::floor((dUtc - UNIX_EPOCH) * DAY + 0.005));
    std::tm oLocal{};
    if (!localtime_r(&lSeconds, &oLocal))
        return std::nullopt;
    return oLocal.tm_gmtoff / DAY;
}

std::optional<double> GetZoneAtUtc(double dUtc)
{
    const long lMinutes = s_lZoneMinutes;
    return lMinutes != COMPUTERS_ZONE ? static_cast<double>(lMinutes) * 60 / DAY : GetComputerZoneAtUtc(dUtc);
}

std::optional<double> GetZoneAtLocal(double dLocal)
{
    const std::optional<double> odGuess = GetZoneAtUtc(dLocal);
    return odGuess ? GetZoneAtUtc(dLocal - *odGuess) : odGuess;
}

std::optional<double> ToUtc(double dMjd, TimeBaseT eFrom)
{
    if (eFrom == TIMEBASE_GPS)
        return dMjd - GPS_LEAP_SECONDS / DAY;
    if (eFrom == TIMEBASE_UTC)
        return dMjd;
    const std::optional<double> odZone = GetZoneAtLocal(dMjd);
    return odZone ? std::optional(dMjd - *odZone) : odZone;
}

std::optional<double> FromUtc(double dUtc, TimeBaseT eTo)
{
    if (eTo == TIMEBASE_GPS)
        return dUtc + GPS_LEAP_SECONDS / DAY;
    if (eTo == TIMEBASE_UTC)
        return dUtc;
    const std::optional<double> odZone = GetZoneAtUtc(dUtc);
    return odZone ? std::optional(dUtc + *odZone) : odZone;
}
} // namespace

unsigned long SysTimeC::getSysTime()
{
    const auto oElapsed = std::chrono::steady_clock::now() - s_oStart;
    return static_cast<unsigned long>(std::chrono::duration_cast<std::chrono::milliseconds>(oElapsed).count());
}

bool RateC::isNextSample(unsigned long ulNow)
{
    if (m_oulLast && ulNow - *m_oulLast < m_ulInterval)
        return false;
    m_oulLast = ulNow;
    return true;
}

bool YmdhmsC::isValid() const
{
    using namespace std::chrono;
    return year_month_day(year(m_unYear), month(m_ucMonth), day(m_ucDay)).ok() && m_ucHour < 24 && m_ucMinute < 60 &&
           m_ucSecond < 60 && m_ucHundredths < 100;
}

RetCodeT YmdhmsC::makeToCurrentTime()
{
    if (!isValid())
        return CPI::RC_INVALID_VALUE;
    ModJulC oTime;
    oTime.setFromYmdhms(*this);
    if (!oTime.toTimeBase(TIMEBASE_UTC))
        return CPI::RC_INVALID_VALUE;
    s_dClockOffset = oTime.m_dMjd - GetComputerUtc();
    return RC_OK;
}

void SetTimeZone(std::optional<long> olMinutes)
{
    s_lZoneMinutes = olMinutes.value_or(COMPUTERS_ZONE);
}

long GetComputerTimeZone()
{
    return std::lround(GetComputerZoneAtUtc(GetComputerUtc()).value_or(0) * DAY / 60);
}

void ResetClock()
{
    SetTimeZone(std::nullopt);
    s_dClockOffset = 0.0;
}

void ModJulC::setFromLocalTime()
{
    m_dMjd = GetComputerUtc() + s_dClockOffset;
    m_eTimeBase = TIMEBASE_UTC;
    toTimeBase(TIMEBASE_LOCAL);
}

bool ModJulC::toTimeBase(TimeBaseT eTimeBase)
{
    if (!(std::abs(m_dMjd) < MAX_MJD))
        return false;
    if (eTimeBase == m_eTimeBase)
        return true;
    const std::optional<double> odUtc = ToUtc(m_dMjd, m_eTimeBase);
    const std::optional<double> odMjd = odUtc ? FromUtc(*odUtc, eTimeBase) : odUtc;
    if (!odMjd)
        return false;
    m_dMjd = *odMjd;
    m_eTimeBase = eTimeBase;
    return true;
}

void ModJulC::setFromYmdhms(const YmdhmsC& o)
{
    using namespace std::chrono;
    const sys_days oDay = year_month_day(year(o.m_unYear), month(o.m_ucMonth), day(o.m_ucDay));
    const double dSeconds = o.m_ucHour * 3600.0 + o.m_ucMinute * 60.0 + o.m_ucSecond + o.m_ucHundredths / 100.0;
    m_dMjd = UNIX_EPOCH + static_cast<double>(oDay.time_since_epoch().count()) + dSeconds / DAY;
    m_eTimeBase = o.getTimeBase();
}

YmdhmsC ModJulC::getYmdhms() const
{
    using namespace std::chrono;
    YmdhmsC o;
    o.setTimeBase(m_eTimeBase);
    if (!(std::abs(m_dMjd) < MAX_MJD))
        return o;
    const double dDay = std::floor(m_dMjd);
    const long lHundredths = std::lround((m_dMjd - dDay) * DAY * 100);
    constexpr long PER_DAY = 8640000;
    const year_month_day oDate = sys_days(days(static_cast<long>(dDay - UNIX_EPOCH) + lHundredths / PER_DAY));
    const long lTime = lHundredths % PER_DAY;
    o.m_unYear = static_cast<unsigned short>(static_cast<int>(oDate.year()));
    o.m_ucMonth = static_cast<unsigned char>(static_cast<unsigned>(oDate.month()));
    o.m_ucDay = static_cast<unsigned char>(static_cast<unsigned>(oDate.day()));
    o.m_ucHour = static_cast<unsigned char>(lTime / 360000);
    o.m_ucMinute = static_cast<unsigned char>(lTime / 6000 % 60);
    o.m_ucSecond = static_cast<unsigned char>(lTime / 100 % 60);
    o.m_ucHundredths = static_cast<unsigned char>(lTime % 100);
    return o;
}

GpsTimeC::GpsTimeC(const ModJulC& oTime)
{
    ModJulC oGps = oTime;
    if (!oGps.toTimeBase(TIMEBASE_GPS) || oGps.m_dMjd < GPS_EPOCH)
        return;
    const double dDays = oGps.m_dMjd - GPS_EPOCH;
    const double dWeek = std::floor(dDays / 7);
    m_unWeek = static_cast<unsigned short>(dWeek);
    m_dSeconds = (dDays - dWeek * 7) * DAY;
}
} // namespace BSS::TIM
