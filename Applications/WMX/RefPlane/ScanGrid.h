#pragma once

#include "Applications/WMX/RefPlane/Plane.h"

#include <chrono>
#include <cstdint>

namespace REP {
// The points of a scan, in plane coordinates: rows along X, to and fro, from the first corner towards the second. A row
// or column that passes that corner by no more than 0.1 mm still counts.
struct ScanGridT {
    VecT corner1;
    VecT corner2;
    double spacingX = 0.5;
    double spacingZ = 0.5;

    std::uint64_t GetColumns() const;
    std::uint64_t GetRows() const;
    std::uint64_t GetNoOfGridPoints() const { return GetColumns() * GetRows(); }

    // From 0, in the order of the scan
    VecT GetPoint(std::uint64_t index) const;

    double GetScanArea() const { return std::abs((corner2.x - corner1.x) * (corner2.z - corner1.z)); }
};

// Tells from the pace so far how long a scan will go on. Pauses do not count.
class ScanClockC {
public:
    using TimeT = std::chrono::steady_clock::time_point;

    // After each point: how many are done, of how many
    void OnPoint(std::uint64_t done, std::uint64_t all, TimeT now);
    void Pause(TimeT now) { m_oPause = m_oPause.value_or(now); }
    void Continue(TimeT now);

    // None before the second point; never negative
    std::optional<std::chrono::seconds> GetRemaining(TimeT now) const;

private:
    // When the first point was done, later by all pauses since
    TimeT m_oStart;
    std::optional<TimeT> m_oPause;
    std::optional<std::chrono::duration<double>> m_oDuration;
};
} // namespace REP
