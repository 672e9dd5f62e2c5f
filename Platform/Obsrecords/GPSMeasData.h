#pragma once

#include <compare>

namespace SDI {
class GPSAntHeightC;
class GPSMeasDataC;
class GPSTimeC;
} // namespace SDI

namespace SDI {

// GPS week and milliseconds, or a duration
class GPSTimeC {
public:
    GPSTimeC();
    explicit GPSTimeC(long long milliseconds);
    long long getAsMilliseconds() const;
    GPSTimeC absDiff(const GPSTimeC& other) const;
    friend GPSTimeC operator+(const GPSTimeC&, const GPSTimeC&);
    auto operator<=>(const GPSTimeC&) const = default;
};

class GPSAntHeightC {
public:
    // Metres; slope: measured along the slope
    double GetHeight(bool& slope) const;
    double GetHeight() const;

    void SetHeight(double height, bool slope);
};

class GPSMeasDataC {
public:
    const GPSTimeC& GetTime() const;
    void SetTime(const GPSTimeC&);
    const GPSTimeC& GetOccupationTime() const;
    void SetOccupationTime(const GPSTimeC&);
    const GPSAntHeightC& GetAntHeight() const;
    void SetAntHeight(const GPSAntHeightC&);

    // Unique id in the job, 0 none
    unsigned long GetReferenceStationId() const;
    void SetReferenceStationId(unsigned long id);
};

// Name used by the common status controller
using GnssMeasDataC = GPSMeasDataC;
} // namespace SDI
