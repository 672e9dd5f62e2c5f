#pragma once

#include "Common/Inverses/Inverse.h"
#include "Registry/Commands.h"
#include "Screenkit/Lines.h"

namespace COG {
// All that is said about inverses stands among the texts of coordinate geometry.
inline constexpr unsigned long INVERSE_TEXTS = CMD::Cogo;

// Two lines with these ids follow the user's coordinate order.
enum InverseLineT : long {
    ID_Easting = 90,
    ID_Northing,
    ID_Bearing,
    ID_HorizDist,
    ID_DiffHeight,
    ID_SlopeDist,
    ID_Grade
};

// What an inverse gives, as lines that only show it. Those that are not valid are empty.
std::vector<GUI::LineT> DescribeInverse(const InverseT&, unsigned short distanceLabel);

// Adds these lines to a page of any application.
void AddInverseLines(GUI::StandardDialogC&, const InverseT&, unsigned short distanceLabel);

// The values of another inverse in the same lines
void ShowInverse(GUI::StandardDialogC&, const InverseT&);
} // namespace COG
