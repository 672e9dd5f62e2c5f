#include "Applications/WMX/VeltrakRail/Config.h"

#include "Appframe/Shell/ControllerFactory.h"
#include "Applications/WMX/VeltrakRail/Texts.h"
#include "Common/Veltrak/Settings/RoadConfigScreens.h"
#include "Common/Veltrak/Shell/Configuration.h"

namespace VKR {
ConfigModelC::ConfigModelC()
{
    constexpr unsigned long VERSION = 5;
    SetApplicationNumber(APPL_Rail);
    SetConfigKey(APPL_Rail);
    SetConfigVersionNumber(VERSION);
    SetOldestConfigVersion(VERSION);
    SetAppName(T::Rail);
}

void ConfigModelC::SetDefaults()
{
    RoadConfigModelC::SetDefaults();
    static_cast<RailSettingsT&>(*this) = {};
}

void ConfigModelC::SetFixedDefaults()
{
    if (VK::IsGnssInstrument())
        m_eReflectorHeightMode = VKR_ReflectorHeightT::Plumbline;
}

void ConfigModelC::Fields(ABL::FieldsC& field)
{
    const auto choice = [&]<class Enum>(Enum& value, Enum last) {
        field.As<short>(value, {.min = 0, .max = static_cast<double>(last)});
    };
    RoadConfigModelC::Fields(field);
    unsigned long key = APPL_Rail;
    field(key);
    if (key != APPL_Rail)
        return;
    field(m_dSuperElevationBase, {.min = MIN_WIDTH, .max = MAX_WIDTH});
    field(m_dNominalGauge, {.min = MIN_WIDTH, .max = MAX_WIDTH});
    choice(m_eChainageMethod, VKR_ChainageMethodT::CentrelinePoint);
    field(m_bStoredOffsetUsed);
    choice(m_eSuperElevationMode, VKR_SuperElevationModeT::None);
    choice(m_eCLHeightMethod, VKR_CentreLineHeightT::LowerRail);
    field(m_bUseChainageCL);
    field(m_bCalcPendDisplacement);
    field(m_dPendulumLength, {.min = 0, .max = MAX_PENDULUM});
    choice(m_eReflectorHeightMode, VKR_ReflectorHeightT::Perpendicular);
}

void ConfigModelC::AnnounceChanges()
{
    const RailSettingsT& now = *this;
    const RailSettingsT before = std::exchange(m_oAnnounced, now);
    Announce(before.m_bUseChainageCL, m_bUseChainageCL, EV_ChainageLine);
    Announce(before.m_eSuperElevationMode, m_eSuperElevationMode, EV_SuperElevationMode);
    Announce(before.m_eReflectorHeightMode, m_eReflectorHeightMode, EV_ReflectorHeightMode);
    Announce(before, now, EV_Track);
    RoadConfigModelC::AnnounceChanges();
}

ConfigModelC& GetSettings()
{
    return *VK::ModelManagerC::Get<ConfigModelC>(MODEL_Config);
}

// --- The screen

namespace {
class ConfigGeneralDlgC : public VK::GeneralPageDialogC {
public:
    using GeneralPageDialogC::GeneralPageDialogC;

private:
    std::vector<long> GetLineIds() const override
    {
        return {ID_Orientation, ID_KnownPoint, ID_StakeMode, ID_Guidance, ID_OffsetRange, ID_UpdateAngle};
    }
};

class ConfigCheckDlgC : public VK::CheckPageDialogC {
public:
    using CheckPageDialogC::CheckPageDialogC;

private:
    std::vector<long> GetLineIds() const override
    {
        return {ID_QualityCheck,     ID_ChainageLimit, ID_OffsetLimit, ID_UpperHeightLimit,
                ID_LowerHeightLimit, ID_PositionLimit, ID_Beep,        ID_BeepDistance};
    }
};

class ConfigRailDlgC : public VK::ConfigPageC {
public:
    static constexpr long PANEL = CTL_Config;
    ConfigRailDlgC() : ConfigPageC(PANEL) {}

private:
    enum LineIdT : long {
        ID_Base = 1,
        ID_Gauge,
        ID_ChainageMethod,
        ID_FixPoints,
        ID_SuperElevation,
        ID_CentrelineHeight,
        ID_UseChainageLine,
        ID_UsePendulum,
        ID_PendulumLength,
        ID_ReflectorHeight
    };

    std::vector<long> GetLineIds() const override
    {
        return {ID_Base,           ID_Gauge,           ID_ChainageMethod,   ID_FixPoints,
                ID_SuperElevation, ID_ReflectorHeight, ID_CentrelineHeight, ID_UseChainageLine,
                ID_UsePendulum,    ID_PendulumLength};
    }

    static std::vector<GUI::ChoiceT> GetReflectorHeights()
    {
        std::vector choices{Own(T::Plumb, VKR_ReflectorHeightT::Plumbline)};
        if (!VK::IsGnssInstrument())
            choices.push_back(Own(T::SquareToRails, VKR_ReflectorHeightT::Perpendicular));
        return choices;
    }

    std::unique_ptr<L> CreateCtrl(long lineId) override
    {
        using Chainage = VKR_ChainageMethodT;
        using Cant = VKR_SuperElevationModeT;
        using Height = VKR_CentreLineHeightT;
        const std::vector<GUI::ChoiceT> noYes{{TXT::No, false}, {TXT::Yes, true}};
        ConfigModelC& s = GetSettings();
        switch (lineId) {
        case ID_Base:
            return MakeDistance(Own(T::SuperElevationBase), &s.m_dSuperElevationBase, s.MIN_WIDTH, s.MAX_WIDTH);
        case ID_Gauge:
            return MakeDistance(Own(T::NominalGauge), &s.m_dNominalGauge, s.MIN_WIDTH, s.MAX_WIDTH);
        case ID_ChainageMethod:
            return MakeChoice(Own(T::ChainageMethod), &s.m_eChainageMethod,
                              {Own(T::OfMeasuredPoint, Chainage::MeasuredPoint),
                               Own(T::OfCentrelinePoint, Chainage::CentrelinePoint)});
        case ID_FixPoints:
            return MakeChoice(Own(T::FixPoint), &s.m_bStoredOffsetUsed,
                              {Own(T::FixPointsUsed, true), Own(T::FixPointsUnused, false)});
        case ID_SuperElevation:
            return MakeChoice(Own(T::SuperElevationMode), &s.m_eSuperElevationMode,
                              {Own(T::CantOfDesign, Cant::Design),
                               Own(T::CantEntered, Cant::Entered),
                               {TXT::None, static_cast<long>(Cant::None)}});
        case ID_CentrelineHeight:
            return MakeChoice(Own(T::HeightMethod), &s.m_eCLHeightMethod,
                              {Own(T::HeightOfGeometry, Height::Geometry), Own(T::HeightOfMean, Height::MeanOfRails),
                               Own(T::HeightOfLowerRail, Height::LowerRail)});
        case ID_UseChainageLine:
            return MakeChoice(Own(T::UseChainageLine), &s.m_bUseChainageCL, noYes);
        case ID_UsePendulum:
            return MakeChoice(Own(T::UsePendulum), &s.m_bCalcPendDisplacement, noYes);
        case ID_PendulumLength:
            return MakeDistance(Own(T::PendulumLength), &s.m_dPendulumLength, 0, s.MAX_PENDULUM);
        default:
            return MakeChoice(TXT::ReflectorHt, &s.m_eReflectorHeightMode, GetReflectorHeights());
        }
    }

    void FollowChoices() override { VK::EnableLine(*this, ID_PendulumLength, GetChoice<bool>(ID_UsePendulum)); }
};

class ConfigCtrlC : public VK::RoadConfigControllerC {
public:
    ConfigCtrlC() : RoadConfigControllerC(MODEL_Config) {}

private:
    std::unique_ptr<GUI::StandardDialogC> CreateDlg(long pageId) override
    {
        if (pageId == VK::PANEL_ConfigGeneral)
            return std::make_unique<ConfigGeneralDlgC>(GetSettings());
        if (pageId == VK::PANEL_ConfigCheck)
            return std::make_unique<ConfigCheckDlgC>(GetSettings());
        return RoadConfigControllerC::CreateDlg(pageId);
    }

    void OnInitController() override
    {
        RoadConfigControllerC::OnInitController();
        SetTitleTok(APPL_Rail, T::SettingsTitle);
        InsertPage(1, std::make_unique<ConfigRailDlgC>(), APPL_Rail, T::RailTab);
    }
};

ABL::ControllerFactoryC<ConfigCtrlC, CTL_Config> s_oScreen;
VK::ModelFactoryC<ConfigModelC, MODEL_Config> s_oModel;
} // namespace
} // namespace VKR
