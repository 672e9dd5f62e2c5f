#include "Applications/Common/COGO/Records/Records.h"

#include "Applications/Common/COGO/Geometry/Points.h"

namespace COG {
// What cannot be converted is left out of the record, or recorded as it is.
void PointKeysT::Write(const SDI::PositionC& position)
{
    const auto grid = Try([&] { return ToGrid(position); }).value_or(position);
    East = grid.GetEast();
    North = grid.GetNorth();
    if (grid.GetNumOfDimensions() < 3)
        return;
    if (const auto height = FindHeight(grid, SDI::CrsC::HK_Orthometric))
        OrthoHeight = *height;
    if (const auto height = FindHeight(grid, SDI::CrsC::HK_Ellipsoidal))
        EllipsHeight = *height;
}

void PointKeysT::Write(const StringC& id, const SDI::PositionC& position)
{
    Id = id;
    Write(position);
}
} // namespace COG
