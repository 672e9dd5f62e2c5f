#pragma once

#include "Baselink/ReturnCode.h"

namespace BSS::TIM {
class GpsTimeC;
class ModJulC;
class RateC;
class YmdhmsC;
struct SysTimeC;
} // namespace BSS::TIM
namespace CPI {
class ModjulC;
}

namespace BSS::TIM {
// (chosen)
enum TimeBaseT { TIMEBASE_LOCAL = 0, TIMEBASE_UTC = 1, TIMEBASE_GPS = 2 };

// Ms since the program started, monotonic
struct SysTimeC {
    static unsigned long getSysTime();
};

// At most one sample per interval
class RateC {
public:
    explicit RateC(unsigned long ulMs);

    // True for the first, then once the interval has passed
    bool isNextSample(unsigned long ulNow);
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
    void setTimeBase(TimeBaseT);
    TimeBaseT getTimeBase() const;

    // Sets the instrument's clock
    RetCodeT makeToCurrentTime();
};

// Modified Julian date and time
class ModJulC {
public:
    double m_dMjd = 0.0;
    TimeBaseT m_eTimeBase = TIMEBASE_LOCAL;
    void setFromLocalTime();
    bool toTimeBase(TimeBaseT);
    void setFromYmdhms(const YmdhmsC&);
    YmdhmsC getYmdhms() const;
};
class GpsTimeC {
public:
    explicit GpsTimeC(const ModJulC&);
    unsigned short getWeek() const;
    double getSeconds() const;
};
} // namespace BSS::TIM
namespace CPI {
class ModjulC : public BSS::TIM::ModJulC {
public:
    void SetFromLocalTime();
    BSS::TIM::YmdhmsC GetYmdhms() const;
    double GetMjd() const;
};
} // namespace CPI
