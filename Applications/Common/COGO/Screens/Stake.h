#pragma once

#include "Applications/Common/COGO/Shell/Model.h"

namespace COG {
struct StakeT {
    StringC pointId;
    PositionC position;

    // The point is in the job already: the staked one gets the stake-out's prefix or suffix.
    bool isStored = false;
};

// The stake-out for one point, ready to run. Null: it is not installed, and the user has been told.
std::unique_ptr<GUI::ControllerC> MakeStakeout(const StakeT&);

// When it has closed: it has stored a point.
bool WasStaked(const GUI::ControllerC& stakeout);

// In the caller's transaction
void MarkStaked(const PointRefT&);
} // namespace COG
