#pragma once

#include "Common/PointPairs/Pairs.h"
#include "Screenkit/Controller.h"

namespace PPR {
// Tokens of the application's texts; the unit is added to the last three.
struct ResidualTextsT {
    unsigned long application;
    int title, help;
    int pointColumn, eastColumn, northColumn, heightColumn;
};

// The residuals that the pairs hold, with marks at the largest and at those over their limit. Opens on the worst pair;
// the list keeps the row that it is left on. CONT closes.
class ResidualControllerC : public GUI::ControllerC {
public:
    // The list outlives the screen.
    ResidualControllerC(const ResidualTextsT&, PairListT&, const ResidualsT& limits);
};
} // namespace PPR
