#include "Appframe/Measuring/BeginPanel.h"
#include "Appframe/Shell/Message.h"
#include "Appframe/Shell/PlugIn.h"
#include "Applications/WMX/Stakeout/PointStakeout.h"
#include "Common/StationBase/MeasCtrl/DistanceMeter.h"
#include "Registry/Texts10005.h"

namespace STO {
namespace {
// The begin panel, then the points of the data job
class StakeoutApplicationC : public GUI::ApplicationC {
    using BeginT = ABL::BeginPanelControllerC;
    enum ScreenT : long { CTL_Begin, CTL_Stake };

    void OnInitApplication() override
    {
        SetTxtApplicationId(APPLICATION);
        SetCaptionTok(TXT10005::Caption);
        m_poSettings->LoadConfigData();
        m_poBegin =
            AddController(CTL_Begin,
                          BeginT::Create(this, APPLICATION, TXT10005::BeginTitle, BeginT::CI_DataJob | BeginT::CI_Setup,
                                         std::make_unique<ConfigControllerC>(*m_poSettings)),
                          true);
        if (!m_poBegin)
            return Stake();
        const auto jobs = LastJobsT::Load();
        m_poBegin->SetStakeoutJobLastUsed(jobs.stakeoutJob);
        m_poBegin->SetDtmJobLastUsed(jobs.dtmJob);
    }

    void OnActiveControllerClosed(long id, long code) override
    {
        if (id == CTL_Begin && code == EC_KEY_CONT) {
            const LastJobsT jobs{m_poBegin->GetStakeoutJobLastUsed(), m_poBegin->GetDtmJobLastUsed()};
            ABL::TellIfNotStored(jobs.Store());
            return Stake();
        }
        DestroyController(CTL_Stake);
        if (id == CTL_Stake && code == EC_KEY_ESC && m_poBegin)
            return ShowBeginPanel();
        Close(EC_KEY_CONT);
    }

    // The stake screen may have changed the settings.
    void ShowBeginPanel()
    {
        m_poSettings->LoadConfigData();
        SetActiveController(CTL_Begin);
    }

    void Stake()
    {
        AddController(CTL_Stake, std::make_unique<PointStakeoutControllerC>());
        SetActiveController(CTL_Stake);
    }

    const UTL::RefPtrC<ConfigModelC> m_poSettings = UTL::MakeRef<ConfigModelC>();

    // There is none when another application has called this one.
    BeginT* m_poBegin = nullptr;
};

ABL::PlugInC<StakeoutApplicationC, APPLICATION, WBL::DistanceMeterTesterC> s_oPlugIn(GetVersion());
} // namespace
} // namespace STO

extern "C" unsigned long Start10005(int a, int b)
{
    return STO::s_oPlugIn.Start(a, b);
}
