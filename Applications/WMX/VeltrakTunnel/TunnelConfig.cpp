// The tunnel as a variant of the road application
#include "Appframe/Shell/CommandFactory.h"
#include "Applications/WMX/VeltrakTunnel/MeasController.h"
#include "Applications/WMX/VeltrakTunnel/Records.h"
#include "Applications/WMX/VeltrakTunnel/ScanMethod.h"
#include "Applications/WMX/VeltrakTunnel/Screens.h"
#include "Applications/WMX/VeltrakTunnel/Settings.h"
#include "Applications/WMX/VeltrakTunnel/StakeMethods.h"
#include "Applications/WMX/VeltrakTunnel/Texts.h"
#include "Common/Veltrak/Measuring/ExtrasMenu.h"
#include "Common/Veltrak/Projects/JobConfig.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/PanelInfo.h"
#include "Registry/Commands.h"

namespace VKT {
using VK::Configs;
using VK::MenuConfigC;

namespace {
class PanelInfoC : public VK::PanelInfoC {
    StringC GetTitleStr(long panel) const override
    {
        constexpr long ALL = 0;
        constexpr std::tuple<long, long, unsigned short> TITLES[] = {
            {VK::PANEL_Measure, ST_StakeFace, T::StakeFaceTitle},
            {VK::PANEL_Measure, ST_StakeProfile, T::StakeProfileTitle},
            {VK::PANEL_Measure, ST_CheckProfile, T::CheckProfileTitle},
            {VK::PANEL_Measure, ST_ScanProfile, T::ScanProfileTitle},
            {VK::PANEL_ChangeElement, ST_StakeFace, T::StakeFaceExtras},
            {VK::PANEL_ChangeElement, ST_StakeProfile, T::StakeProfileExtras},
            {VK::PANEL_ChangeElement, ST_ScanProfile, T::ScanExtras},
            {VK::PANEL_TaskList, ALL, T::TasksTitle},
            {VK::PANEL_DesignJobs, ALL, T::JobsTitle},
            {PANEL_ShiftTunnel, ALL, T::TunnelShiftTitle}};
        for (const auto& [id, type, title] : TITLES) {
            if (id == panel && (type == ALL || type == Configs().GetActiveSetoutType()))
                return Own.Load(title);
        }
        return VK::PanelInfoC::GetTitleStr(panel);
    }
};

// All lines but the centreline are profiles.
class TunnelPanelInfoViewEditC : public VK::PanelInfoViewEditC {
    StringC GetTitleStr() const override { return Own.Load(T::TunnelDataTitle); }
    StringC GetNumStringlineStr() const override { return Own.Load(T::ProfileCount); }
    unsigned GetNumStringline(const RCL::LayerC& layer) const override
    {
        return std::max(layer.GetStringlineCount(), 1U) - 1;
    }
    bool IsLayerPageVisible() const override { return false; }
    bool IsLinesPageVisible() const override { return false; }
};

class TunnelJobConfig : public VK::JobConfigI {
    StringC GetJobLabel() const override { return Own.Load(T::TunnelJob); }
    long GetJobSubKind() const override { return JOB_Tunnel; }
    std::unique_ptr<VK::DbJobInfoAccessorC> CreateJobInfoAccessor() const override
    {
        return std::make_unique<TunnelDbJobInfoAccessorC>();
    }
};

class TunnelConfigC : public VK::ConfigI {
public:
    TunnelConfigC() : ConfigI(GetApplicationNameTok(), APPL_Tunnel)
    {
        m_oMethods.AddSetoutMethod(std::make_unique<StakeFaceMethodC>());
        m_oMethods.AddSetoutMethod(std::make_unique<StakeProfMethodC>());
        m_oMethods.AddSetoutMethod(std::make_unique<ScanProfileMethodC>());
        m_oMethods.AddSetoutMethod(std::make_unique<CheckProfileMethodC>());
    }

    const RCL::LoaderC& GetLoader() const override { return m_oLoader; }
    VK::JobConfigI& GetJobConfig() override { return m_oJob; }
    VK::SetoutMethodContainerC& GetSetoutMethodContainer() override { return m_oMethods; }
    const VK::PanelInfoC& GetPanelInfo() const override { return m_oPanels; }
    const VK::PanelInfoViewEditC& GetPanelInfoViewEdit() const override { return m_oViewEdit; }
    bool IsStandardModeAvailable() const override { return true; }

    MenuConfigC GetConfigMenuConfig() const override { return {{CTL_Settings, T::SettingsEntry, APPL_Tunnel}}; }

    MenuConfigC GetStakeMenuConfig() const override
    {
        return {{ST_StakeFace, T::StakeFaceMethod, APPL_Tunnel}, {ST_StakeProfile, T::StakeProfileMethod, APPL_Tunnel}};
    }

    MenuConfigC GetCheckMenuConfig() const override
    {
        return {{ST_CheckProfile, T::CheckProfileMethod, APPL_Tunnel},
                {ST_ScanProfile, T::ScanProfileMethod, APPL_Tunnel}};
    }

    unsigned long GetActiveModelId(VK::ActiveModelT which) const override
    {
        return which == VK::ActiveModelT::Config ? MODEL_Settings : MODEL_Task;
    }

    std::unique_ptr<GUI::ControllerC> CreateMeasController() const override
    {
        return Configs().GetActiveSetoutType() == ST_ScanProfile ? CreateScanScreen()
                                                                 : std::make_unique<TunnelMeasControllerC>();
    }

    std::unique_ptr<GUI::ControllerC> CreateDefineController() const override { return CreateDefineScreen(); }

private:
    TunnelLoaderC m_oLoader;
    TunnelJobConfig m_oJob;
    PanelInfoC m_oPanels;
    TunnelPanelInfoViewEditC m_oViewEdit;
    VK::SetoutMethodContainerC m_oMethods;
};

bool HasJumboCheck()
{
    const JumboModeT mode = GetSettings().m_eJumboMode;
    return Configs().GetActiveSetoutType() == ST_StakeFace &&
           (mode == JumboModeT::AtAngles || (mode == JumboModeT::AlongAxis && GetTask().m_oJumbo.isChecked));
}

// Along the axis it is POSIT that finds the angles.
bool CanCheckJumbo()
{
    const VK::SetoutModelC& values = GetValues();
    return values.GetChainage(VAL::CurrentChainage).IsValid() && values.GetChainage(VAL::DefinedChainage).IsValid() &&
           (GetSettings().m_eJumboMode == JumboModeT::AtAngles || values.GetDouble(VAL::JumboAlpha).IsValid());
}

void CheckJumboPosition()
{
    dynamic_cast<StakeModelC&>(GetValues()).m_bJumboCheckRequested = true;
}

VK::ExtraCommandC s_oCheckJumbo({CMD::CheckJumbo, T::CheckJumbo, APPL_Tunnel, CheckJumboPosition, HasJumboCheck,
                                 CanCheckJumbo});
VK::ExtraCommandC s_oProfilesEditor({CMD::EditProfiles, T::ProfilesEditor, APPL_Tunnel,
                                     [] { ABL::RunController(CreateProfilesEditor, CMD::EditProfiles); },
                                     [] { return Configs().GetActiveSetoutType() == ST_ScanProfile; }});

VK::ConfigFactoryC<TunnelConfigC, APPL_Tunnel> s_oConfig;
VK::ModelFactoryC<TunnelConfigModelC, MODEL_Settings> s_oSettings;
VK::ModelFactoryC<TaskObjectWizardModelC, MODEL_Task> s_oTask;
VK::ModelFactoryC<ScanModelC, MODEL_Scan> s_oScan;
VK::ModelFactoryC<CheckModelC, MODEL_Check> s_oCheck;
VK::ModelFactoryC<StakeModelC, MODEL_Stake> s_oStake;
} // namespace
} // namespace VKT
