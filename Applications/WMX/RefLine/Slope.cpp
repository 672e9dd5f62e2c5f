#include "Applications/WMX/RefLine/Slope.h"

namespace REF {
namespace {
bool IsLeft(SlopeTypeT type)
{
    return type == SlopeTypeT::LeftDown || type == SlopeTypeT::LeftUp;
}
} // namespace

bool SlopeT::IsOnItsSide(ValueC offset) const
{
    return offset && (IsLeft(type) ? *offset < 0 : *offset > 0);
}

SlopeValuesT CalcSlopeValues(const SlopeT& slope, ValueC offset, ValueC height)
{
    if (!slope.isUsed)
        return {};
    SlopeValuesT values{.offset = Difference(offset, slope.hingeOffset),
                        .height = Difference(height, slope.hingeHeight)};
    if (!offset || !height)
        return values;
    const double outwards = IsLeft(slope.type) ? -*values.offset : *values.offset;
    const double rises = slope.type == SlopeTypeT::LeftUp || slope.type == SlopeTypeT::RightUp ? 1 : -1;
    values.distance = std::hypot(outwards, *values.height);
    values.grade = outwards == 0 ? 0 : std::atan2(rises * *values.height, std::abs(outwards));
    values.cutFill = rises * std::tan(slope.grade) * outwards - *values.height;
    values.distanceToReference = std::hypot(*offset, *height);
    return values;
}
} // namespace REF
