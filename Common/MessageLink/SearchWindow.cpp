#include "Common/MessageLink/SearchWindow.h"

#include "NimboCore/Sensor/Config.h"
#include "Numerix/Angle.h"
#include "Toolbox/Log.h"

namespace MLK {
using MAT::AdjustAngle;

bool IsSameSight(DirectionT a, DirectionT b)
{
    constexpr double SAME = 0.01 * GON;
    return std::abs(MAT::CalcDirectionDifference(a.hz, b.hz)) < SAME &&
           std::abs(MAT::CalcDirectionDifference(a.v, b.v)) < SAME;
}

WindowT WindowAround(DirectionT sight)
{
    return {sight.hz - 50 * GON, sight.hz + 51 * GON, sight.v - 20 * GON, sight.v + 20 * GON};
}

WindowT GetWorkingArea(const WPI::PrismSearchConfigC& config, double maxRangeV)
{
    // The borders of a full circle would coincide.
    constexpr double FULL = 399.999 * GON;
    const double halfHz = std::min(config.GetWorkingAreaRangeHz(), FULL) / 2;
    const double halfV = std::min({config.GetWorkingAreaRangeV(), maxRangeV, FULL}) / 2;
    const double hz = config.GetWorkingAreaCenterHz();
    const double v = config.GetWorkingAreaCenterV();
    return {hz - halfHz, hz + halfHz, v - halfV, v + halfV};
}

void SetWorkingArea(WPI::PrismSearchConfigC& config, const WindowT& window)
{
    const double rangeHz = AdjustAngle(window.right - window.left);
    const double rangeV = AdjustAngle(window.lower - window.upper);
    const DirectionT centre{AdjustAngle(window.left + rangeHz / 2), AdjustAngle(window.upper + rangeV / 2)};
    UTL_LOG(UTL::LL_DEBUG, "Temp ZS Window: dCenterHz=%f dCenterV=%f dRangeHz=%f dRangeV=%f\n", centre.hz, centre.v,
            rangeHz, rangeV);
    config.SetWorkingAreaMode(true);
    config.SetWorkingAreaCenterHz(centre.hz);
    config.SetWorkingAreaCenterV(centre.v);
    config.SetWorkingAreaRangeHz(rangeHz);
    config.SetWorkingAreaRangeV(rangeV);
}

WindowT SweepC::Next(DirectionT telescope, const std::function<WindowT(DirectionT)>& choose)
{
    telescope = {AdjustAngle(telescope.hz), AdjustAngle(telescope.v)};
    if (std::exchange(m_bBegun, true)) {
        m_oBehind = telescope;
        (m_bLeftFollows ? m_oWindow.left : m_oWindow.right) = telescope.hz;
        return m_oWindow;
    }
    const auto [left, right, upper, lower] = choose(telescope);
    const auto apart = [&](double border) { return std::abs(MAT::CalcDirectionDifference(border, telescope.hz)); };
    m_oStart = telescope;
    m_oWindow = {AdjustAngle(left), AdjustAngle(right), AdjustAngle(upper), AdjustAngle(lower)};
    m_bLeftFollows = apart(right) > apart(left);
    return m_oWindow;
}

bool SweepC::IsBack(DirectionT telescope) const
{
    return m_oBehind && IsSameSight(*m_oBehind, telescope);
}
} // namespace MLK
