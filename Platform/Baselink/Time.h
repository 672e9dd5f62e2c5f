#pragma once

#include "Baselink/ReturnCode.h"

#include <optional>

namespace BSS::TIM {
// GPS time is UTC + 18 s.
enum TimeBaseT { TIMEBASE_LOCAL = 0, TIMEBASE_UTC = 1, TIMEBASE_GPS = 2 };

// Milliseconds since the program started, monotonic.
struct SysTimeC {
    static unsigned long getSysTime();
};

// At most one sample per interval.
class RateC {
public:
    explicit RateC(unsigned long ulMs) : m_ulInterval(ulMs) {}

    // True for the first, then once the interval has passed.
    bool isNextSample(unsigned long ulNow);

private:
    unsigned long m_ulInterval;
    std::optional<unsigned long> m_oulLast;
};

class YmdhmsC {
public:
    unsigned short m_unYear = 0;
    unsigned char m_ucMonth = 0;
    unsigned char m_ucDay = 0;
    unsigned char m_ucHour = 0;
    unsigned char m_ucMinute = 0;
    unsigned char m_ucSecond = 0;
    unsigned char m_ucHundredths = 0;

    void setTimeBase(TimeBaseT eTimeBase) { m_eTimeBase = eTimeBase; }
    TimeBaseT getTimeBase() const { return m_eTimeBase; }

    bool isValid() const;

    // Sets the instrument's clock until the firmware stops; the computer's stays as it is. RC_INVALID_VALUE for a date
    // or time that does not exist.
    RetCodeT makeToCurrentTime();

private:
    TimeBaseT m_eTimeBase = TIMEBASE_LOCAL;
};

// Modified Julian date and time.
class ModJulC {
public:
    double m_dMjd = 0.0;
    TimeBaseT m_eTimeBase = TIMEBASE_LOCAL;

    // The instrument's clock.
    void setFromLocalTime();

    // False, and unchanged, for a date that the computer's time zone does not reach.
    bool toTimeBase(TimeBaseT);

    void setFromYmdhms(const YmdhmsC&);

    // Rounded to hundredths of a second.
    YmdhmsC getYmdhms() const;
};

class GpsTimeC {
public:
    explicit GpsTimeC(const ModJulC&);
    unsigned short getWeek() const { return m_unWeek; }
    double getSeconds() const { return m_dSeconds; }

private:
    unsigned short m_unWeek = 0;
    double m_dSeconds = 0.0;
};

// Local time is so many minutes ahead of UTC; nothing = the computer's time zone, with its summer time.
void SetTimeZone(std::optional<long> olMinutes);

// Minutes that the computer's time is ahead of UTC now.
long GetComputerTimeZone();

// The instrument's clock shows the computer's time again.
void ResetClock();
} // namespace BSS::TIM
namespace CPI {
class ModjulC : public BSS::TIM::ModJulC {
public:
    void SetFromLocalTime() { setFromLocalTime(); }
    BSS::TIM::YmdhmsC GetYmdhms() const { return getYmdhms(); }
    double GetMjd() const { return m_dMjd; }
};
} // namespace CPI
