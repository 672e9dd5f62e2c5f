#pragma once

#include <chrono>

namespace SOA {
// Of a modified Julian date or a number of days
inline std::chrono::seconds ToSeconds(double days)
{
    return std::chrono::round<std::chrono::seconds>(std::chrono::duration<double, std::chrono::days::period>(days));
}

inline double ToDays(std::chrono::seconds time)
{
    return std::chrono::duration<double, std::chrono::days::period>(time).count();
}

// Monitoring: a set is due at the start and after each interval, the last one at the end or before.
struct ScheduleT {
    std::chrono::seconds start{};
    std::chrono::seconds end{};
    std::chrono::seconds interval{1};

    std::chrono::seconds GetDue(long cycle) const { return start + cycle * interval; }

    // The start must not lie after the end.
    long CountCycles() const { return (end - start) / interval + 1; }

    // How many sets have been due until now
    long CountPassed(std::chrono::seconds now) const
    {
        return now < start ? 0 : std::min<long>((now - start) / interval + 1, CountCycles());
    }
};
} // namespace SOA
