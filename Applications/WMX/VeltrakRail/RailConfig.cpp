// Adds the rail to the road application: its methods, information lines and extras
#include "Applications/WMX/VeltrakRail/Measuring.h"
#include "Applications/WMX/VeltrakRail/RailMethod.h"
#include "Applications/WMX/VeltrakRail/Records.h"
#include "Applications/WMX/VeltrakRail/Task.h"
#include "Applications/WMX/VeltrakRail/Texts.h"
#include "Common/Veltrak/Measuring/ExtrasMenu.h"
#include "Common/Veltrak/Measuring/LineFactory.h"
#include "Common/Veltrak/Projects/JobConfig.h"
#include "Common/Veltrak/Setout/Extras.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/PanelInfo.h"
#include "Registry/Commands.h"
#include "Registry/Texts10040.h"

namespace VKR {
namespace {
using namespace RAIL;
using namespace VK::VAL;
using K = VK::RoadComboLineC::KindT;
using Line = VK::ValueLineC::DefinitionT;
using Extra = VK::ExtraCommandC::DefinitionT;

VK::ValueLineC s_aoLines[] = {Line{APPL_Rail, LowerRailHeightDiff, K::Height, T::LowerRailHeightDiff},
                              Line{APPL_Rail, LowerRailHeight, K::Height, T::LowerRailHeight},
                              Line{APPL_Rail, ActualCant, K::Height, T::ActualCant},
                              Line{APPL_Rail, DesignCant, K::Height, T::DesignCant},
                              Line{APPL_Rail, SelectedOffset, K::Ground, T::RailOffset},
                              Line{APPL_Rail, SelectedHeightDiff, K::Height, T::RailHeightDiff},
                              Line{APPL_Rail, CantOffset, K::Ground, T::CantOffset},
                              Line{APPL_Rail, CantHeightDiff, K::Height, T::CantHeightDiff},
                              Line{APPL_Rail, TaskName, K::Text, T::RailTask},
                              Line{APPL_Rail, RailName, K::Text, T::RailName},
                              Line{APPL_Rail, DefinedCant, K::Height, T::DefinedCant},
                              Line{APPL_Rail, PendulumLength, K::Height, T::PendulumLength},
                              Line{APPL_Rail, DefinedPendulumOffset, K::Ground, T::DefinedPendulumOffset},
                              Line{APPL_Rail, PendulumOffset, K::Ground, T::PendulumOffset},
                              Line{APPL_Rail, DefinedPendulumAngle, K::Angle, T::DefinedPendulumAngle},
                              Line{APPL_Rail, PendulumAngle, K::Angle, T::PendulumAngle}};

bool CanMeasureSecondPoint()
{
    const RailSetoutModelC* const values = GetActiveRailModel();
    return values && !values->GetCalculateActualSuperElevation() && !std::isnan(values->GetPt3D(FirstCantPoint).GetZ());
}

void Measure2ndPtSuperElev()
{
    if (RailSetoutModelC* const values = GetActiveRailModel())
        values->SetCalculateActualSuperElevation(true);
}

VK::ExtraCommandC s_aoExtras[] = {
    Extra{CMD::PreviousChainage, TXT10040::PreviousChainage, VK::APPL_Road, VK::DecrementChainage,
          [] { return !VK::Configs().IsCheckSetoutActive(); },
          [] { return GetActiveRailModel() && GetActiveRailModel()->GetChainage(DefinedChainage).IsValid(); }},
    Extra{CMD::MeasureSuperElevation, T::SecondCantPoint, APPL_Rail, Measure2ndPtSuperElev,
          [] { return VK::Configs().IsCheckSetoutActive(); }, CanMeasureSecondPoint}};

struct MethodT {
    long type;
    unsigned short nameTok;
    std::vector<long> roadLines, railLines, defaultLines;
    std::vector<unsigned long> extras;
};

std::vector<MethodT> GetMethods()
{
    return {
        {ST_StakeTrack,
         T::StakeTrack,
         {DeltaOffset,
          DeltaHeight,
          DeltaChainage,
          CurrentChainage,
          CentrelineHeightDiff,
          CentrelineHeight,
          CentrelineRadius,
          CentrelineElement,
          CentrelineOffset,
          CentrelineTangent,
          ToTangentPoint,
          ToVerticalTangentPoint,
          CentrelineGrade,
          DirectionToPoint,
          DistanceToPoint,
          DesignEasting,
          DesignNorthing,
          DesignHeight,
          MeasuredEasting,
          MeasuredNorthing,
          MeasuredHeight,
          CurrentDesignEasting,
          CurrentDesignNorthing,
          CurrentDesignHeight,
          Quality3D},
         {LowerRailHeightDiff, LowerRailHeight, DesignCant, SelectedOffset, SelectedHeightDiff, CantOffset,
          CantHeightDiff, TaskName, RailName, DefinedCant, PendulumLength, DefinedPendulumOffset, DefinedPendulumAngle,
          PendulumOffset, PendulumAngle},
         {TaskName, RailName, CurrentChainage, SelectedOffset, SelectedHeightDiff, LowerRailHeightDiff, LowerRailHeight,
          DesignCant, CantOffset, CantHeightDiff, DesignEasting, DesignNorthing, DesignHeight},
         {CMD::DtmHeights, CMD::EqualiseChainage, CMD::PreviousChainage, CMD::StakeJobPoint}},
        {ST_CheckTrack,
         T::CheckTrack,
         {DeltaHeight,       CurrentChainage,      CentrelineHeightDiff,  CentrelineHeight,    CentrelineRadius,
          CentrelineElement, CentrelineOffset,     CentrelineTangent,     ToTangentPoint,      ToVerticalTangentPoint,
          CentrelineGrade,   DirectionToPoint,     DistanceToPoint,       MeasuredEasting,     MeasuredNorthing,
          MeasuredHeight,    CurrentDesignEasting, CurrentDesignNorthing, CurrentDesignHeight, Quality3D},
         {LowerRailHeightDiff, LowerRailHeight, ActualCant, DesignCant, SelectedOffset, SelectedHeightDiff, CantOffset,
          CantHeightDiff, TaskName, RailName, PendulumLength, PendulumOffset, PendulumAngle},
         {TaskName, RailName, CurrentChainage, SelectedOffset, SelectedHeightDiff, LowerRailHeightDiff, LowerRailHeight,
          ActualCant, DesignCant, CantOffset, CantHeightDiff, MeasuredEasting, MeasuredNorthing, MeasuredHeight},
         {CMD::DtmHeights, CMD::MeasureSuperElevation}}};
}

std::unique_ptr<RailSetoutMethodI> MakeMethod(const MethodT& method)
{
    VK::MenuConfigC lines, extras;
    for (const long id : method.roadLines)
        lines.push_back(VK::InfoPageConfigC::GetRoadLine(id));
    for (const long id : method.railLines)
        lines.push_back({.id = id, .applId = APPL_Rail});
    for (const unsigned long command : method.extras)
        extras.push_back({.id = static_cast<long>(command)});
    return std::make_unique<RailSetoutMethodI>(
        std::make_unique<VK::InfoPageConfigC>(method.type, method.nameTok, lines, method.defaultLines), extras);
}

unsigned short GetMeasuringTitle()
{
    const RailSetoutModelC* const values = GetActiveRailModel();
    if (!VK::Configs().IsCheckSetoutActive())
        return T::StakeTitle;
    return values && values->GetCalculateActualSuperElevation() ? T::SecondCantPointTitle : T::CheckTitle;
}

class RailPanelInfoC : public VK::PanelInfoC {
    StringC GetTitleStr(long panelId) const override
    {
        const std::pair<long, unsigned short> titles[] = {{VK::PANEL_RoadConfig, T::SettingsTitle},
                                                          {VK::PANEL_Measure, GetMeasuringTitle()},
                                                          {VK::PANEL_ChangeElement, T::ExtrasTitle},
                                                          {VK::PANEL_TaskList, T::TasksTitle},
                                                          {VK::PANEL_DesignJobs, T::RailJobs}};
        for (const auto& [id, token] : titles) {
            if (id == panelId)
                return Own.Load(token);
        }
        return PanelInfoC::GetTitleStr(panelId);
    }
};

class RailPanelInfoViewEditC : public VK::PanelInfoViewEditC {
    static bool HasChainageLine(const RCL::LayerC& layer)
    {
        const auto* const track = dynamic_cast<const RailLayerC*>(&layer);
        return track && track->CheckStatusTrack(RailLayerC::TT_ChainageLine);
    }

    StringC GetTitleStr() const override { return Own.Load(T::RailDataTitle); }

    StringC GetChainagePromptStr(const RCL::LayerC& layer) const override
    {
        return HasChainageLine(layer) ? Own.Load(T::ChainageLine) : PanelInfoViewEditC::GetChainagePromptStr(layer);
    }

    StringC GetChainagePageStr(const RCL::LayerC& layer) const override
    {
        return HasChainageLine(layer) ? Own.Load(T::ChainageLineTab) : PanelInfoViewEditC::GetChainagePageStr(layer);
    }

    bool IsLayerPageVisible() const override { return false; }
};

class RailJobConfig : public VK::JobConfigI {
    StringC GetJobLabel() const override { return Own.Load(T::RailJob); }
    long GetJobSubKind() const override { return JOB_Rail; }

    std::unique_ptr<VK::DbJobInfoAccessorC> CreateJobInfoAccessor() const override
    {
        return std::make_unique<RailDbJobInfoAccessorC>();
    }
};

class RailConfigC : public VK::ConfigI {
public:
    RailConfigC() : ConfigI(T::Rail, APPL_Rail)
    {
        for (const MethodT& method : GetMethods())
            m_oMethods.AddSetoutMethod(MakeMethod(method));
    }

    const RCL::LoaderC& GetLoader() const override { return m_oLoader; }
    VK::JobConfigI& GetJobConfig() override { return m_oJob; }
    VK::SetoutMethodContainerC& GetSetoutMethodContainer() override { return m_oMethods; }
    const VK::PanelInfoC& GetPanelInfo() const override { return m_oPanels; }
    const VK::PanelInfoViewEditC& GetPanelInfoViewEdit() const override { return m_oDataPanels; }
    VK::MenuConfigC GetConfigMenuConfig() const override { return {{CTL_Config, T::SettingsEntry, APPL_Rail}}; }
    VK::MenuConfigC GetStakeMenuConfig() const override { return {{ST_StakeTrack, T::StakeMethod, APPL_Rail}}; }
    VK::MenuConfigC GetCheckMenuConfig() const override { return {{ST_CheckTrack, T::CheckMethod, APPL_Rail}}; }
    std::unique_ptr<GUI::ControllerC> CreateMeasController() const override { return CreateMeasuringScreen(); }
    std::unique_ptr<GUI::ControllerC> CreateDefineController() const override { return CreateDefineScreen(); }
    bool IsStandardModeAvailable() const override { return true; }

    unsigned long GetActiveModelId(VK::ActiveModelT which) const override
    {
        return which == VK::ActiveModelT::Config ? MODEL_Config : MODEL_Task;
    }

private:
    RailLoaderC m_oLoader;
    RailJobConfig m_oJob;
    VK::SetoutMethodContainerC m_oMethods;
    RailPanelInfoC m_oPanels;
    RailPanelInfoViewEditC m_oDataPanels;
};

VK::ConfigFactoryC<RailConfigC, APPL_Rail> s_oConfig;
} // namespace
} // namespace VKR
