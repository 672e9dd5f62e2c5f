#pragma once

#include "Common/RCL/Chainage.h"
#include "Toolbox/Text.h"

#include <array>

// What a task says. Lengths are grid values; the numbers of the enumerations are stored.
namespace VK {
// Level: the one shift of a terrain model
enum class ShiftT { None, Linear, Constant, Smooth, Level, TwoArcs };

// Outside the range of a shift there is no point, the shift of the nearer end, or no shift.
enum class BeforeAfterT { Refused, Continued, Unshifted };
enum class TaskStakeModeT { WithHeight, PlanOnly };
enum class RefHingeLineT { Left, Right };
enum class LineT { Left, Middle, Right, Second };

struct ShiftRangeT {
    RCL::ChainageC chainageBegin, chainageEnd;
    double shiftBegin = 0, shiftEnd = 0;
    BeforeAfterT beforeAfter = BeforeAfterT::Refused;
};

// One member for each step of the wizard
struct TaskDataC {
    struct StartT {
        StringC name;
        bool isCentrelineTask = false;
        bool useZigZag = false;
        ShiftT shiftHoriz = ShiftT::None, shiftVert = ShiftT::None;
    } start;

    unsigned layerIndex = 0;

    // By LineT; 0: none
    std::array<unsigned long, 4> lineIds{};

    struct DefineT {
        TaskStakeModeT stakeMode = TaskStakeModeT::WithHeight;
        RefHingeLineT refHingeLine = RefHingeLineT::Left;
        bool expandEndSlope = true;
        bool useMinMax = false;
        RCL::ChainageC chainageMin, chainageMax;
        unsigned dtmIndex = 0;
        double shiftVertDtm = 0;
    } define;

    struct SlopeT {
        double railOverBatterCut = 0, railOverGroundCut = 0, railOverBatterFill = 0, railOverGroundFill = 0;
        double refOffset = 0, travellerHeight = 0;
    } slope;

    ShiftRangeT horiz, vert;
};
} // namespace VK
