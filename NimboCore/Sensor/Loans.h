#pragma once

#include "Baselink/Loan.h"

// Parts of the measurement settings for an application to borrow. It sets and activates its values as usual afterwards.
namespace WPI {
// For every kind of distance measurement
void BorrowReflectorHeight(CCF::LoanC&);

// For a target that is not the user's pole: reflector height and target offsets are borrowed, and are 0 in force.
void PutPoleAway(CCF::LoanC&);

// The prism or the laser's spot is the point: neither has a height or an offset.
bool IsPoleAway();

// Kind and mode of distance measurement, target recognition, the reflector in use and its height. Reflectors that are
// stored or deleted meanwhile stay so.
void BorrowDistanceSettings(CCF::LoanC&);
} // namespace WPI
