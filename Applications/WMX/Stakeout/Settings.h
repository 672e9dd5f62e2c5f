#pragma once

#include "Registry/Commands.h"
#include "Toolbox/Text.h"

namespace STO {
inline constexpr unsigned long APPLICATION = CMD::Stakeout;

enum class YesNoT { Yes = 0, No = 1 };

// Which way is forward on the stake page
enum class OrientationT {
    North = 0,
    MovingDirection = 1, // along the line of sight, with an arrow to the point
    FromStation = 7,
    ToStation = 8,
    South = 9,
    Reference = 11
};

enum class StakeModeT { Polar = 0, Orthogonal = 1, OrthogonalToo = 2 };
enum class VisualGuidesT { Off = 0, Arrows = 1, Graphics = 2, ArrowsAndGraphics = 3 };
enum class AutoPosT { Hz = 0, HzAndV = 1, Off = 2 };
enum class StorePtIdT { Same = 0, Prefix = 1, Suffix = 2 };

struct SettingsT {
    OrientationT m_eOrientation = OrientationT::FromStation;

    // Beyond a limit the user is asked before the point is stored.
    YesNoT m_ePosCheck = YesNoT::No;
    YesNoT m_eHtCheck = YesNoT::No;
    double m_dPosLimit = 0.05;
    double m_dHtLimit = 0.05;

    YesNoT m_eBeepNearPt = YesNoT::No;
    double m_dBeepDist = 0.5;

    // The design height has a line on the stake page.
    bool m_bEditHeight = false;

    // The design height is that of the terrain model, and the position is not checked.
    bool m_bDtmUse = false;

    // Added to the design height
    double m_dHtOffset = 0;

    StorePtIdT m_eStorePtIdMethod = StorePtIdT::Same;
    StringC m_strIndivPrefix{};

    StakeModeT m_eStakeMode = StakeModeT::Orthogonal;
    VisualGuidesT m_eVisualGuides = VisualGuidesT::Graphics;
    AutoPosT m_eAutoPos = AutoPosT::Off;

    // After a distance the differences follow the telescope.
    YesNoT m_eAngleUpdate = YesNoT::Yes;

    // Angle and distance are of use only along the line of sight.
    bool IsPolar() const;
    bool HasArrows() const;
    bool HasGraphics() const;

    // With the prefix or suffix, in 16 characters: the end of the id is kept.
    StringC MakeStoreId(const StringC& id) const;
};
} // namespace STO
