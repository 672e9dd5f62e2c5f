#pragma once

#include <compare>

namespace SDI {

// GPS time in milliseconds, or a duration.
class GPSTimeC {
public:
    GPSTimeC() = default;
    explicit GPSTimeC(long long milliseconds) : m_llMilliseconds(milliseconds) {}
    long long getAsMilliseconds() const { return m_llMilliseconds; }
    GPSTimeC absDiff(const GPSTimeC& other) const
    {
        return GPSTimeC(*this < other ? other.m_llMilliseconds - m_llMilliseconds
                                      : m_llMilliseconds - other.m_llMilliseconds);
    }
    friend GPSTimeC operator+(const GPSTimeC& a, const GPSTimeC& b)
    {
        return GPSTimeC(a.m_llMilliseconds + b.m_llMilliseconds);
    }
    auto operator<=>(const GPSTimeC&) const = default;

private:
    long long m_llMilliseconds = 0;
};

class GPSAntHeightC {
public:
    // Metres; slope: measured along the slope.
    double GetHeight(bool& slope) const
    {
        slope = m_bSlope;
        return m_dHeight;
    }
    double GetHeight() const { return m_dHeight; }
    void SetHeight(double height, bool slope)
    {
        m_dHeight = height;
        m_bSlope = slope;
    }
    bool operator==(const GPSAntHeightC&) const = default;

private:
    double m_dHeight = 0;
    bool m_bSlope = false;
};

// One GNSS measurement. The epoch of its position is GetTime() + GetOccupationTime().
class GPSMeasDataC {
public:
    const GPSTimeC& GetTime() const { return m_oTime; }
    void SetTime(const GPSTimeC& value) { m_oTime = value; }
    const GPSTimeC& GetOccupationTime() const { return m_oOccupationTime; }
    void SetOccupationTime(const GPSTimeC& value) { m_oOccupationTime = value; }
    const GPSAntHeightC& GetAntHeight() const { return m_oAntHeight; }
    void SetAntHeight(const GPSAntHeightC& value) { m_oAntHeight = value; }
    // Unique id in the job, 0 none.
    unsigned long GetReferenceStationId() const { return m_ulReferenceStationId; }
    void SetReferenceStationId(unsigned long value) { m_ulReferenceStationId = value; }
    bool operator==(const GPSMeasDataC&) const = default;

private:
    GPSTimeC m_oTime;
    GPSTimeC m_oOccupationTime;
    GPSAntHeightC m_oAntHeight;
    unsigned long m_ulReferenceStationId = 0;
};

using GnssMeasDataC = GPSMeasDataC;
} // namespace SDI
