#include "Applications/WMX/Brinmor/SearchModes.h"

#include "NimboCore/Sensor/Config.h"
#include "Numerix/Angle.h"

namespace BMR {
using MLK::GON;

bool IsKnown(SearchModeT mode)
{
    using enum SearchModeT;
    constexpr SearchModeT KNOWN[] = {AroundSight, WorkingArea, FullTurn, FullTurnRight, FullTurnLeft, NextPrism};
    return std::ranges::count(KNOWN, mode) != 0;
}

bool IsFullTurn(SearchModeT mode)
{
    return mode >= SearchModeT::FullTurn && mode <= SearchModeT::FullTurnLeft;
}

bool IsToTheRight(double fromHz, double toHz)
{
    return MAT::CalcDirectionDifference(fromHz, toHz) >= 0;
}

// A sweep starts at the nearer border: that lies 0.01 gon behind the telescope, the other one 0.02 gon.
MLK::WindowT GetSearchWindow(SearchModeT mode, MLK::DirectionT telescope, const WPI::PrismSearchConfigC& config,
                             std::optional<bool> toTheRight)
{
    const auto [hz, v] = telescope;
    const double upper = v - 20 * GON, lower = v + 15 * GON;
    if (mode == SearchModeT::WorkingArea)
        return MLK::GetWorkingArea(config);
    if (!IsFullTurn(mode))
        return MLK::WindowAround(telescope);
    if (toTheRight.value_or(mode != SearchModeT::FullTurnLeft))
        return {hz - 0.01 * GON, hz - 0.02 * GON, upper, lower};
    return {hz + 0.02 * GON, hz + 0.01 * GON, upper, lower};
}
} // namespace BMR
