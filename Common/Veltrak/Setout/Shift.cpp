#include "Common/Veltrak/Setout/Shift.h"

namespace VK {
using RCL::DoubleC;

namespace {
// How far the first of two equal arcs, which together move a line by `change`, has left its tangent
double GetArcRise(double along, double length, double change)
{
    const double curvature = 4 * change / (length * length + change * change);
    return curvature * along * along / (1 + std::sqrt(1 - std::pow(curvature * along, 2)));
}
} // namespace

DoubleC CalcShift(ShiftT kind, const ShiftRangeT& range, const DoubleC& along, const DoubleC& length)
{
    if (kind == ShiftT::None)
        return 0;
    if (!along.IsValid() || !length.IsValid())
        return {};
    if (along < 0 || along > length) {
        if (range.beforeAfter == BeforeAfterT::Continued)
            return along < 0 || kind == ShiftT::Constant ? range.shiftBegin : range.shiftEnd;
        return range.beforeAfter == BeforeAfterT::Unshifted ? 0 : DoubleC();
    }
    const double x = along.GetDbl(), whole = length.GetDbl(), change = range.shiftEnd - range.shiftBegin;
    const DoubleC part = along / length;
    switch (kind) {
    case ShiftT::Constant:
        return range.shiftBegin;
    case ShiftT::Linear:
        return range.shiftBegin + change * part;
    case ShiftT::Smooth:
        return range.shiftBegin + change * part * part * (3 - 2 * part);
    case ShiftT::TwoArcs:
        return x <= whole / 2 ? range.shiftBegin + GetArcRise(x, whole, change)
                              : range.shiftEnd - GetArcRise(whole - x, whole, change);
    default:
        return {};
    }
}
} // namespace VK
