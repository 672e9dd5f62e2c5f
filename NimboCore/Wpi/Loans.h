#pragma once

#include "Baselink/Loan.h"

// Parts of the measurement settings for an application to borrow. It sets and activates its values as usual afterwards.
namespace WPI {
// For every kind of distance measurement
void BorrowReflectorHeight(CCF::LoanC&);

// Kind and mode of distance measurement, target recognition, the reflector in use and its height. Reflectors that are
// stored or deleted meanwhile stay so.
void BorrowDistanceSettings(CCF::LoanC&);
} // namespace WPI
