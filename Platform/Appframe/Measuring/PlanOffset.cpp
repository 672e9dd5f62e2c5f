#include "Appframe/Measuring/PlanOffset.h"

#include "Unitswap/Converter.h"
#include "Unitswap/Error.h"

#include <ranges>

namespace ABL {
namespace {
// As it was where the coordinate system in force does not lead there
SDI::PositionC ToGrid(const SDI::PositionC& position)
{
    const CVT::ActiveCoordSysC system;
    SDI::PositionC grid;
    try {
        system.Convert2LocalGridPosition(position, grid);
    } catch (const CVT::ErrorC&) {
        return position;
    }
    bool hasHeight = false;
    try {
        hasHeight = system.Transform2OrthoHgt(grid);
    } catch (const CVT::ErrorC&) { // outside the geoid model
    }
    if (!hasHeight)
        grid.GetCRS().SetHeightKind(SDI::CrsC::HK_None);
    return grid;
}
} // namespace

void BringIntoOneSystem(std::vector<SDI::PositionC>& positions)
{
    const auto hasPlan = [](const SDI::PositionC& position) { return position.GetNumOfDimensions() >= 2; };
    auto places = positions | std::views::filter(hasPlan);
    if (std::ranges::adjacent_find(places, std::not_fn(IsSameSystem)) != places.end())
        std::ranges::transform(places, places.begin(), ToGrid);
}

std::optional<double> GetPlanDistance(const SDI::PositionC& a, const SDI::PositionC& b)
{
    std::vector places{a, b};
    BringIntoOneSystem(places);
    if (places[0].GetNumOfDimensions() < 2 || places[1].GetNumOfDimensions() < 2 || !IsSameSystem(places[0], places[1]))
        return std::nullopt;
    const auto offset = GetPlanOffset(places[0], places[1]);
    return std::hypot(offset.north, offset.east);
}
} // namespace ABL
