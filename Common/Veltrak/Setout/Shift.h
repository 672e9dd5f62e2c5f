#pragma once

#include "Common/Veltrak/Wizard/TaskData.h"

namespace VK {
// By which a task moves its design at one chainage: to the right, and up
struct ShiftsT {
    RCL::DoubleC horizontal, vertical;

    bool IsValid() const { return horizontal.IsValid() && vertical.IsValid(); }
};

// At `along` metres after the beginning of a range of that length. No value where the task has no shift to give.
RCL::DoubleC CalcShift(ShiftT, const ShiftRangeT&, const RCL::DoubleC& along, const RCL::DoubleC& length);
} // namespace VK
