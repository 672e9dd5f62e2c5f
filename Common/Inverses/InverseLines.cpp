#include "Common/Inverses/InverseLines.h"

#include "Registry/Texts.h"
#include "Registry/Texts10020.h"

#include <numbers>

namespace COG {
namespace T = TXT10020;
using L = GUI::ComboLineCtrlC;

std::vector<GUI::LineT> DescribeInverse(const InverseT& inverse, unsigned short distanceLabel)
{
    const auto shown = [](long id, L::InputControlT kind, unsigned short label, bool isValid, double value) {
        return GUI::LineT{.id = id,
                          .kind = kind,
                          .label = GUI::TextT(label).Resolve(INVERSE_TEXTS),
                          .value = {[=] { return isValid ? value : NAN; }, [](double) {}},
                          .state = L::CS_FocusUnable};
    };
    using std::numbers::pi;
    const bool hasPosition = inverse.hasPosition;
    std::vector lines{
        shown(ID_Bearing, L::IC_Bearing, TXT::Azimuth, inverse.HasBearing(), inverse.bearing),
        shown(ID_HorizDist, L::IC_Distance, distanceLabel, hasPosition, inverse.horizDist),
        shown(ID_DiffHeight, L::IC_Distance, T::DeltaHeight, inverse.hasHeight, inverse.diffHeight),
        shown(ID_SlopeDist, L::IC_Distance, T::SlopeDistance, inverse.HasSlope(), inverse.slopeDist),
        shown(ID_Grade, L::IC_Grade, T::Grade, inverse.HasSlope(), inverse.isSamePlace ? pi / 2 : inverse.grade),
        shown(ID_Easting, L::IC_Distance, T::DeltaEasting, hasPosition, inverse.diffEasting),
        shown(ID_Northing, L::IC_Distance, T::DeltaNorthing, hasPosition, inverse.diffNorthing)};
    lines.front().bearingLabel = {T::Bearing, INVERSE_TEXTS};
    return lines;
}

void AddInverseLines(GUI::StandardDialogC& page, const InverseT& inverse, unsigned short distanceLabel)
{
    page.InsertEmptyLineHalf();
    for (GUI::LineT line : DescribeInverse(inverse, distanceLabel)) {
        if (line.id == ID_Easting)
            page.InsertEmptyLineHalf();
        line.value = {}; // else each refresh would bring back this inverse
        AddLine(page, line);
    }
    page.SetEastNorthLines(GetLine(page, ID_Easting), GetLine(page, ID_Northing));
    ShowInverse(page, inverse);
}

void ShowInverse(GUI::StandardDialogC& page, const InverseT& inverse)
{
    for (const auto& line : DescribeInverse(inverse, 0))
        line.value.load(*GetLine(page, line.id));
}
} // namespace COG
