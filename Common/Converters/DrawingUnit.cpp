#include "Common/Converters/DrawingUnit.h"

#include "Registry/Texts14051.h"
#include "Unitswap/Unit.h"

namespace EXP {
namespace {
namespace T = TXT14051;

const DrawingUnitT UNITS[] = {
    {1, Unit::IntFoot2M(1) / 12, T::Inches},
    {2, Unit::IntFoot2M(1), T::IntFeet},
    {3, Unit::IntFoot2M(5280), T::IntMiles},
    {4, 0.001, T::Millimetres},
    {5, 0.01, T::Centimetres},
    {6, 1, T::Metres},
    {7, 1000, T::Kilometres},
    {10, Unit::IntFoot2M(3), T::Yards},
    {14, 0.1, T::Decimetres},
    {21, Unit::USFoot2M(1), T::UsFeet},
    {22, Unit::USFoot2M(1) / 12, T::UsInches},
    {23, Unit::USFoot2M(3), T::UsYards},
    {24, Unit::USFoot2M(5280), T::UsMiles},
};
} // namespace

// The two feet differ by two millionths: a metre in the coordinates of a country.
bool DrawingUnitT::Is(double unitInMetres) const
{
    return std::abs(unitInMetres / metres - 1) < 1e-9;
}

const DrawingUnitT* DrawingUnitT::Find(short number)
{
    const auto* const found = std::ranges::find(UNITS, number, &DrawingUnitT::number);
    return found == std::end(UNITS) ? nullptr : found;
}

const DrawingUnitT* DrawingUnitT::FindByMetres(double metres)
{
    const auto* const found = std::ranges::find_if(UNITS, [=](const DrawingUnitT& unit) { return unit.Is(metres); });
    return found == std::end(UNITS) ? nullptr : found;
}
} // namespace EXP
