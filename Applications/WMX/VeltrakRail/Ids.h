#pragma once

#include "Common/Veltrak/Shell/Ids.h"

// The numbers of the rail variant
namespace VKR {
using VK::APPL_Rail;

constexpr long ST_StakeTrack = 101, ST_CheckTrack = 601;
constexpr unsigned long MODEL_Config = 22, MODEL_Task = 23;
constexpr unsigned short CTL_Config = 2300;
constexpr long JOB_Rail = 2;

// On the subject of the rail settings, in this order. Any change of them is also told as EV_Track.
enum EventT : unsigned short { EV_ChainageLine = 5100, EV_SuperElevationMode, EV_ReflectorHeightMode, EV_Track };

// The rail's set-out values. Differences are measured minus design.
namespace RAIL {
enum ValueIdT : long {
    // The measured and the defined chainage, counted along the centreline
    CentrelineChainage = 402,
    DefinedCentrelineChainage = 403,

    // Unique id of the fix point that gave the stake offsets; 0: none
    ChosenFixPoint = 404,

    // The second of two points above the first, over the cant base; left above right
    ActualCant = 405,
    DesignCant = 406,

    // Entered: each rail above a height, and that height
    LeftRailAbove = 407,
    RightRailAbove = 408,
    EnteredHeight = 409,

    LowerRailHeight = 410,
    LowerRailHeightDiff = 411,

    // Against the point that is set out
    SelectedOffset = 412,
    SelectedHeightDiff = 413,

    // Along and above the line over both rail heads
    CantOffset = 414,
    CantHeightDiff = 415,

    LeftRailOffset = 416,
    LeftRailHeightDiff = 417,
    RightRailOffset = 418,
    RightRailHeightDiff = 419,
    MeanHeadHeight = 420,
    TaskName = 421,
    RailName = 422,
    HeadLine = 423,
    FirstCantPoint = 424,
    DefinedCant = 425,
    FirstCantOffset = 426,
    PendulumLength = 427,
    DefinedPendulumOffset = 428,
    DefinedPendulumAngle = 429,
    PendulumOffset = 430,
    PendulumAngle = 431,

    // Where the rails lie in the section without shifts and pendulum
    LeftRailPlace = 432,
    RightRailPlace = 433,
    LeftRailHeight = 434,
    RightRailHeight = 435
};
} // namespace RAIL
} // namespace VKR
