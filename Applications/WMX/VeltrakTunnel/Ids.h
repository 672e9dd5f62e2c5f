#pragma once

#include "Common/Veltrak/Setout/Values.h"
#include "Common/Veltrak/Shell/Ids.h"

// The numbers by which the road application and the parts of the tunnel know each other
namespace VKT {
using VK::APPL_Road;
using VK::APPL_Tunnel;

enum SetoutTypeT : long { ST_StakeFace = 51, ST_StakeProfile = 52, ST_CheckProfile = 551, ST_ScanProfile = 553 };

enum ModelIdT : unsigned long {
    MODEL_Settings = 12,
    MODEL_Task = 13,
    MODEL_Scan = 14,
    MODEL_Check = 15,
    MODEL_Stake = 16
};

enum ControllerIdT : unsigned short { CTL_Settings = 2100, CTL_Limits = 2102, CTL_Turn = 2103, CTL_Edit = 2105 };

// Of the tunnel settings: one of those that the road does not have has changed
constexpr unsigned short EV_TunnelSettings = 5100;

constexpr long PANEL_ShiftTunnel = 205, PANEL_ConfigScan = 207;
constexpr long JOB_Tunnel = 3;

// The types of the application records of stored points. Angular limits have that of the scan.
enum RecordTypeT : unsigned long {
    RECORD_Scan = 10131,
    RECORD_CheckProfile = 10132,
    RECORD_StakeProfile = 10133,
    RECORD_StakeFace = 10134
};

// Archives in the configuration set
enum ArchiveKeyT : unsigned long {
    KEY_Jumbo = 6,
    KEY_EditorPage = 7,
    KEY_ProfileColumns = 8,
    KEY_PointColumns = 9,
    KEY_Settings = 10130
};

// The road's set-out values, and those of the tunnel
namespace VAL {
using namespace VK::VAL;

enum TunnelValueIdT : long {
    // The measured point against the design profile. The foot counts from the profile's origin.
    DistAlongProfile = 329,
    ProfileOffset = 330,
    ProfileElement = 331,
    ElementFraction = 332,
    ProfileFoot = 335,
    DistFromTop = 337,
    AxisOffset = 343,
    AxisHeight = 344,
    ProfileBehindName = 327,
    ProfileAheadName = 328,

    // Of the point on the centreline that the measured one lies square to in space
    SquareChainage = 333,
    SquareHeight = 334,

    // Check
    ReflectorRadius = 301,

    // Stake
    DefinedDistAlong = 323,
    DefinedProfileOffset = 324,
    DefinedElement = 325,
    DefinedFraction = 326,
    DefinedDistFromTop = 336,
    InstrumentChainage = 340,
    JumboAlpha = 341,
    JumboBeta = 342,
    JumboHz = 345,
    JumboV = 346,
    JumboOffset = 347,

    // Scan. The station's offset and height count from the shifted centreline.
    StationChainage = 304,
    UserChainage = 305,
    BackChainage = 307,
    ForwardChainage = 308,
    BackDistance = 310,
    BackInterval = 311,
    ForwardDistance = 313,
    ForwardInterval = 314,
    ScanAzimuth = 318,
    StationOffset = 319,
    StationHeight = 320
};
} // namespace VAL
} // namespace VKT
