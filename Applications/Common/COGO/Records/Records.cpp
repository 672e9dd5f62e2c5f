#include "Applications/Common/COGO/Records/Records.h"

#include "Unitswap/Converter.h"
#include "Unitswap/Error.h"

namespace COG {
namespace {
// What cannot be converted is left out of the record, or recorded as it is.
bool Convert(const auto& convert)
{
    try {
        return convert();
    } catch (const CVT::ErrorC&) {
        return false;
    }
}
} // namespace

void PointKeysT::Write(const SDI::PositionC& position)
{
    const CVT::ActiveCoordSysC system;
    auto grid = position;
    Convert([&] {
        system.Convert2LocalGridPosition(position, grid);
        return true;
    });
    East = grid.GetEast();
    North = grid.GetNorth();
    if (grid.GetNumOfDimensions() < 3)
        return;
    if (auto copy = grid; Convert([&] { return system.Transform2OrthoHgt(copy); }))
        OrthoHeight = copy.GetHeight();
    if (auto copy = grid; Convert([&] { return system.Transform2EllipsHgt(copy); }))
        EllipsHeight = copy.GetHeight();
}

void PointKeysT::Write(const StringC& id, const SDI::PositionC& position)
{
    Id = id;
    Write(position);
}
} // namespace COG
