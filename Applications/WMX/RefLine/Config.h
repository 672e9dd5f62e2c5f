#pragma once

#include "Applications/WMX/Stakeout/Config.h"
#include "Registry/Commands.h"
#include "Screenkit/Controls/EditUnits.h"

namespace REF {
inline constexpr unsigned long APPLICATION = CMD::ReferenceLine;
SDI::VersionInfoC GetVersion();

// An instrument with fewer tasks, keys and lines
bool IsReduced();

// One whose points are in WGS 84; it has archives of its own.
bool IsRover();

using STO::YesNoT;
using ChainageFormatT = GUI::EditDistanceCtrlC::DisplayFormatT;

enum class HeightUseT { Reference = 0, StartPoint = 1, Terrain = 2 };
enum class TYPE_KeyPointsGroupT { Main = 1, WithCorners = 2, WithArcPoints = 3, All = 4 };
enum class TYPE_VerticalKeyPointsGroupT { None = 0, All = 1 };
enum class TYPE_AutoNextModeT { Stay = 0, Previous = 1, Next = 2 };
enum class TYPE_TangentExtensionT { Back = 0, Forward = 1 };

// Beside those of the stake-out
struct RefSettingsT {
    HeightUseT m_eHeightUse = HeightUseT::StartPoint;
    YesNoT m_eChainageUse = YesNoT::No;
    ChainageFormatT m_eChainageFormat = GUI::EditDistanceCtrlC::DF_Distance;

    // Of polylines
    TYPE_KeyPointsGroupT m_eKeyPointsGroup = TYPE_KeyPointsGroupT::WithCorners;
    TYPE_VerticalKeyPointsGroupT m_eVerticalKeyPointsGroup = TYPE_VerticalKeyPointsGroupT::All;
    TYPE_AutoNextModeT m_eAutoNext = TYPE_AutoNextModeT::Next;
    TYPE_TangentExtensionT m_eTangentExtension = TYPE_TangentExtensionT::Back;
    YesNoT m_eDensifyCurve = YesNoT::No;
    double m_dSmallRadius = 20;
    double m_dCurveIncrement = 5;

    // The results are shown after each point.
    YesNoT m_eConfirmStake = YesNoT::Yes;

    bool UsesChainage() const { return m_eChainageUse == YesNoT::Yes; }
};

// The stake-out's own use of the terrain model and its height offset stay off: the reference gives the heights.
class ConfigModelC : public STO::ConfigModelC, public RefSettingsT {
public:
    ConfigModelC();

protected:
    void SetDefaults() override;
    void Fields(ABL::FieldsC&) override;
    void SetFixedDefaults() override;

private:
    void InstrumentFields(ABL::FieldsC&);
};

class ConfigControllerC : public ABL::AppConfigControllerC {
public:
    // Only at the begin can the heights be taken from elsewhere, or all be set to its default.
    explicit ConfigControllerC(ConfigModelC&, bool isAtBegin = false);
    bool IsDtmJobUsed() const override { return GetModelAs<ConfigModelC>()->m_eHeightUse == HeightUseT::Terrain; }
};
} // namespace REF
