#include "Applications/WMX/RefPlane/ScanGrid.h"

#include <utility>

namespace REP {
namespace {
std::uint64_t CountPlaces(double extent, double spacing)
{
    constexpr double TOLERANCE = 0.0001;
    return static_cast<std::uint64_t>((std::abs(extent) + TOLERANCE) / spacing) + 1;
}
} // namespace

std::uint64_t ScanGridT::GetColumns() const
{
    return CountPlaces(corner2.x - corner1.x, spacingX);
}

std::uint64_t ScanGridT::GetRows() const
{
    return CountPlaces(corner2.z - corner1.z, spacingZ);
}

VecT ScanGridT::GetPoint(std::uint64_t index) const
{
    const auto columns = GetColumns();
    const auto row = index / columns;
    const auto column = row % 2 == 0 ? index % columns : columns - 1 - index % columns;
    return corner1 + VecT{std::copysign(double(column) * spacingX, corner2.x - corner1.x), 0,
                          std::copysign(double(row) * spacingZ, corner2.z - corner1.z)};
}

void ScanClockC::OnPoint(std::uint64_t done, std::uint64_t all, TimeT now)
{
    if (done == 1)
        m_oStart = now;
    else
        m_oDuration = (now - m_oStart) * (double(all - 1) / double(done - 1));
}

void ScanClockC::Continue(TimeT now)
{
    m_oStart += now - std::exchange(m_oPause, {}).value_or(now);
}

std::optional<std::chrono::seconds> ScanClockC::GetRemaining(TimeT now) const
{
    using std::chrono::seconds;
    if (!m_oDuration)
        return {};
    return std::max(seconds(0), std::chrono::round<seconds>(*m_oDuration - (m_oPause.value_or(now) - m_oStart)));
}
} // namespace REP
