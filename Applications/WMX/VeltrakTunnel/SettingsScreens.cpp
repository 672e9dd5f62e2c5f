// The road's pages of settings as the tunnel has them, and that of the scan
#include "Appframe/Shell/ControllerFactory.h"
#include "Applications/WMX/VeltrakTunnel/Settings.h"
#include "Applications/WMX/VeltrakTunnel/Texts.h"
#include "Common/Veltrak/Settings/RoadConfigScreens.h"

namespace VKT {
namespace {
class TunnelConfigGeneralDlgC : public VK::GeneralPageDialogC {
public:
    TunnelConfigGeneralDlgC() : GeneralPageDialogC(GetSettings()) {}

private:
    enum : long { ID_ExtraOffset = 50, ID_OffsetSign, ID_JumboMode };

    std::vector<long> GetLineIds() const override
    {
        return {ID_Orientation, ID_StakeMode,   ID_Guidance,   ID_OffsetRange,
                ID_UpdateAngle, ID_ExtraOffset, ID_OffsetSign, ID_JumboMode};
    }

    std::unique_ptr<L> CreateCtrl(long id) override
    {
        TunnelSettingsT& s = GetSettings();
        if (id == ID_ExtraOffset)
            return MakeNoYesLine(T::UsesReflectorRadius, s.m_bProfileExtraOffset);
        if (id == ID_OffsetSign)
            return MakeChoice(
                Own(T::OffsetSign), &s.m_eOffsetSign,
                {Own(T::Clockwise, OffsetSignT::Clockwise), Own(T::Anticlockwise, OffsetSignT::Anticlockwise)});
        if (id == ID_JumboMode)
            return MakeChoice(Own(T::JumboMode), &s.m_eJumboMode,
                              {VK::Choice(VK::T::None, JumboModeT::None), Own(T::JumboAlongAxis, JumboModeT::AlongAxis),
                               Own(T::JumboAtAngles, JumboModeT::AtAngles)});
        auto line = GeneralPageDialogC::CreateCtrl(id);
        if (id == ID_Orientation) {
            for (const VK::OrientateT aboveGround : {VK::OrientateT::North, VK::OrientateT::Movement})
                line->GetComboBoxInputCtrl()->RemoveItem(static_cast<long>(aboveGround));
        }
        return line;
    }
};

class TunnelConfigCheckDlgC : public VK::CheckPageDialogC {
public:
    TunnelConfigCheckDlgC() : CheckPageDialogC(GetSettings()) {}

private:
    static constexpr long ID_ProfileTolerance = 50;

    std::vector<long> GetLineIds() const override
    {
        return {ID_QualityCheck,     ID_ChainageLimit, ID_OffsetLimit, ID_UpperHeightLimit, ID_LowerHeightLimit,
                ID_ProfileTolerance, ID_PositionLimit, ID_Beep,        ID_BeepDistance};
    }

    std::unique_ptr<L> CreateCtrl(long id) override
    {
        if (id == ID_ProfileTolerance)
            return MakeDistance(Own(T::ProfileTolerance), &GetSettings().m_dProfileTolerance, 0, m_oSettings.MAX_LIMIT);
        auto line = CheckPageDialogC::CreateCtrl(id);
        if (id == ID_QualityCheck)
            line->GetComboBoxInputCtrl()->AddItemTok(T::CheckProfileOffset, APPL_Tunnel,
                                                     static_cast<long>(VK::QualityCheckT::Profile));
        return line;
    }

    void FollowChoices() override
    {
        CheckPageDialogC::FollowChoices();
        VK::EnableLine(*this, ID_ProfileTolerance,
                       GetChoice<VK::QualityCheckT>(ID_QualityCheck) == VK::QualityCheckT::Profile);
    }
};

class TunnelConfigScanDlgC : public VK::ConfigPageC {
public:
    TunnelConfigScanDlgC() : ConfigPageC(PANEL_ConfigScan) {}

private:
    enum : long {
        ID_Mode = 1,
        ID_Range = 3,
        ID_ChainageLimit,
        ID_Attempts,
        ID_ToleranceMode,
        ID_Tolerance,
        ID_Outlier
    };

    std::vector<long> GetLineIds() const override
    {
        return {ID_Mode, ID_Range, ID_ChainageLimit, ID_Attempts, ID_ToleranceMode, ID_Tolerance, ID_Outlier};
    }

    std::unique_ptr<L> CreateCtrl(long id) override
    {
        using enum ScanToleranceModeT;
        TunnelConfigModelC& s = GetSettings();
        switch (id) {
        case ID_Mode:
            return MakeChoice(Own(T::ScanMode), &s.m_eScanMode,
                              {Own(T::Vertical, ScanModeT::Vertical), Own(T::Tilted, ScanModeT::Tilted)});
        case ID_Range:
            return MakeChoice(
                Own(T::RangeInput), &s.m_eScanDisplayMode,
                {Own(T::ByDistance, ScanRangeInputT::Distance), Own(T::ByChainage, ScanRangeInputT::Chainage)});
        case ID_ChainageLimit:
            return MakeDistance(Own(T::ChainageLimit), &s.m_dScanChainLimit, s.MIN_LIMIT, s.MAX_LIMIT);
        case ID_Attempts:
            return MakeAttemptsLine();
        case ID_ToleranceMode:
            return MakeChoice(Own(T::ToleranceMode), &s.m_eScanToleranceMode,
                              {Own(T::NoCheck, NoCheck), Own(T::Reject, Reject), Own(T::WarnAndStore, WarnAndStore),
                               Own(T::WarnAndReject, WarnAndReject)});
        case ID_Tolerance:
            return MakeDistance(Own(T::Tolerance), &s.m_dScanTolerance, s.MIN_LIMIT, s.MAX_LIMIT);
        default:
            return MakeOutlierLine();
        }
    }

    static std::unique_ptr<L> MakeAttemptsLine()
    {
        auto line = MakeChoice(Own(T::PositionAttempts), &GetSettings().m_unScanPositionAttempts, {});
        for (long attempts = 2; attempts <= 10; ++attempts)
            line->GetComboBoxInputCtrl()->AddItemStr(std::to_wstring(attempts), attempts - 2);
        return line;
    }

    static std::unique_ptr<L> MakeOutlierLine()
    {
        TunnelSettingsT& s = GetSettings();
        auto line = GUI::MakeLine(
            {.kind = L::IC_Distance, .label = Own(T::OutlierLimit), .min = 0.001, .max = 1000, .emptyAllowed = true});
        line->Bind(
            [&s](L& shown) { s.HasOutlierLimit() ? void(shown.SetValueStd(s.m_dScanOutlierLimit)) : shown.SetEmpty(); },
            [&s](L& typed) { s.m_dScanOutlierLimit = typed.IsEmpty() ? 0 : typed.GetValueStd(); });
        return line;
    }
};

class TunnelConfigCtrlC : public VK::RoadConfigControllerC {
public:
    TunnelConfigCtrlC() : RoadConfigControllerC(MODEL_Settings) {}

private:
    void OnInitController() override
    {
        SetTitleTok(APPL_Tunnel, T::SettingsTitle);
        AddPage(std::make_unique<TunnelConfigGeneralDlgC>(), APPL_Road, VK::T::GeneralTab);
        AddPage(std::make_unique<TunnelConfigCheckDlgC>(), APPL_Road, VK::T::CheckTab);
        AddPage(std::make_unique<TunnelConfigScanDlgC>(), APPL_Tunnel, T::ScanTab);
        AddPage(CreateDlg(VK::PANEL_ConfigInfo), APPL_Road, VK::T::InfoTab);
        AddPage(std::make_unique<ABL::AppConfigLogPageC>(&GetSettings()), 0, TXT::Logfile);
    }
};

ABL::ControllerFactoryC<TunnelConfigCtrlC, CTL_Settings> s_oFactory;
} // namespace
} // namespace VKT
