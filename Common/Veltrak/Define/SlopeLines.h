#pragma once

#include "Common/Veltrak/Shell/Screens.h"

// The lines that define a manual slope, on the define screen and on the slope's own. They are bound to the active
// set-out model.
namespace VK {
enum SlopeLineIdT : long {
    ID_HingeMode = 10,
    ID_HingeOffset,
    ID_HingeHeight,
    ID_SlopeSide,
    ID_SlopeRatio,
    ID_Dtm = 16
};

// Null for another id. The dialog fills in the hinge modes, by ShowHingeModes.
std::unique_ptr<L> CreateSlopeLine(long id);

// Offers these; one that is not among them becomes the first.
void ShowHingeModes(L&, const std::vector<long>& modes);

// Loads the project's terrain models when they are first asked for.
bool HasDtms();
} // namespace VK
