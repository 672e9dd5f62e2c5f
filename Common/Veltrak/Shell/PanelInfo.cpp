#include "Common/Veltrak/Shell/PanelInfo.h"

#include "Common/RCL/Layer.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/ObjectKinds.h"
#include "Common/Veltrak/Shell/Texts.h"

namespace VK {
namespace {
constexpr unsigned short NONE = GUI::TextT::NoToken;

struct PanelT {
    long id;
    unsigned short title;
    unsigned short help;
};

constexpr PanelT PANELS[] = {{PANEL_WizardStart, T::WizardStartTitle, T::WizardStartHelp},
                             {PANEL_WizardView, T::WizardViewTitle, T::WizardViewHelp},
                             {PANEL_WizardSelect, T::WizardSelectTitle, T::WizardSelectHelp},
                             {PANEL_WizardMap, T::WizardSelectTitle, T::WizardSelectHelp},
                             {PANEL_MapSelect, T::WizardSelectTitle, T::WizardSelectHelp},
                             {PANEL_LineList, T::LineListTitle, T::LineListHelp},
                             {PANEL_WizardDefine, T::WizardDefineTitle, T::WizardDefineHelp},
                             {PANEL_WizardSlope, T::WizardSlopeTitle, T::WizardSlopeHelp},
                             {PANEL_ShiftHoriz, T::ShiftTitle, T::ShiftHelp},
                             {PANEL_ShiftVert, T::ShiftTitle, T::ShiftHelp},
                             {PANEL_ProjectConfig, T::ProjectSettingsTitle, NONE},
                             {PANEL_ProjectGeneral, T::ProjectSettingsTitle, T::ProjectGeneralHelp},
                             {PANEL_ProjectPosit, T::ProjectSettingsTitle, T::PositHelp},
                             {PANEL_RoadConfig, T::RoadSettingsTitle, NONE},
                             {PANEL_ConfigGeneral, T::RoadSettingsTitle, T::GeneralPageHelp},
                             {PANEL_ConfigCheck, T::RoadSettingsTitle, T::CheckPageHelp},
                             {PANEL_ConfigInfo, T::RoadSettingsTitle, T::InfoPageHelp},
                             {PANEL_ConfigLog, T::RoadSettingsTitle, NONE},
                             {PANEL_ConfigMenu, TXT::Configuration, T::ConfigMenuHelp},
                             {PANEL_PositMenu, T::PositMenuTitle, T::PositMenuHelp},
                             {PANEL_EditMask, T::InfoPageTitle, TXT::DisplayMaskHelp},
                             {PANEL_DtmHeights, T::DtmHeightsTitle, T::DtmHeightsHelp},
                             {PANEL_Scope, T::ScopeTitle, T::PickHelp},
                             {PANEL_ProjectList, NONE, T::ProjectListHelp},
                             {PANEL_ProjectPage, T::EditProjectTitle, T::ProjectHelp},
                             {PANEL_ProjectJobs, T::EditProjectTitle, T::ProjectHelp},
                             {PANEL_ManualSlope, T::ManualSlopeTitle, T::ManualSlopeHelp},
                             {PANEL_SurfacePeg, T::SurfacePegTitle, T::SurfacePegHelp},
                             {PANEL_CurrentSlope, T::CurrentSlopeTitle, T::CurrentSlopeHelp},
                             {PANEL_ReferenceShift, T::ReferenceShiftTitle, T::ReferenceShiftHelp},
                             {PANEL_ReferenceShiftPlot, T::ReferenceShiftTitle, T::ReferenceShiftHelp},
                             {PANEL_Box, T::BoxTitle, T::BoxHelp},
                             {PANEL_LayerInfo, T::LayerInfoTitle, T::LayerInfoHelp},
                             {PANEL_Methods, T::MethodsTitle, T::MethodsHelp},
                             {PANEL_DesignJobs, T::RoadJobsTitle, NONE},
                             {PANEL_Tangent, T::TangentTitle, T::TangentHelp}};

PanelT FindPanel(long id)
{
    const long type = Configs().GetActiveSetoutType();
    const ObjectInfoT& object = GetObjectInfo(type);
    const unsigned short measuring = IsCheckType(type) ? object.checkTitle : object.stakeTitle;
    const PanelT ofMethod[] = {{PANEL_Measure, measuring, NONE},
                               {PANEL_MeasGeneral, measuring, object.generalHelp},
                               {PANEL_MeasStake, measuring, IsCheckType(type) ? NONE : object.stakeHelp},
                               {PANEL_MeasInfo, measuring, object.infoHelp},
                               {PANEL_MeasPlot, measuring, object.plotHelp},
                               {PANEL_MeasMask, measuring, NONE},
                               {PANEL_ChangeElement, object.changeTitle, T::PickHelp},
                               {PANEL_TaskList, object.tasksTitle, T::TaskListHelp},
                               {PANEL_Define, NONE, object.defineHelp},
                               {PANEL_ElementList, object.pickTitle, T::ElementListHelp},
                               {PANEL_ElementPlot, object.pickTitle, T::ElementPlotHelp},
                               {PANEL_ElementMap, object.pickTitle, T::ElementPlotHelp},
                               {PANEL_ElementSelection, object.pickTitle, NONE}};
    for (const auto panels : {std::span<const PanelT>(PANELS), std::span<const PanelT>(ofMethod)}) {
        if (const auto found = std::ranges::find(panels, id, &PanelT::id); found != panels.end())
            return *found;
    }
    return {id, NONE, NONE};
}

const PanelInfoC& GetPanelInfo()
{
    const auto* const active = Configs().GetActiveConfig();
    return (active ? active : Configs().GetConfigByApplId(APPL_Road))->GetPanelInfo();
}
} // namespace

StringC PanelInfoC::GetTitleStr(long panelId) const
{
    return Text(FindPanel(panelId).title);
}

StringC PanelInfoC::GetHelpStr(long panelId) const
{
    return Text(FindPanel(panelId).help);
}

StringC PanelInfoViewEditC::GetTitleStr() const
{
    return Text(T::RoadDataTitle);
}

StringC PanelInfoViewEditC::GetNumStringlineStr() const
{
    return Text(T::LineCount);
}

unsigned PanelInfoViewEditC::GetNumStringline(const RCL::LayerC& layer) const
{
    return layer.GetStringlineCount();
}

StringC PanelInfoViewEditC::GetChainagePromptStr(const RCL::LayerC&) const
{
    return Text(T::Centreline);
}

StringC PanelInfoViewEditC::GetChainagePageStr(const RCL::LayerC&) const
{
    return Text(T::CentrelineTab);
}

StringC GetDialogTitleStr(long panelId)
{
    return GetPanelInfo().GetTitleStr(panelId);
}

StringC GetDialogHelpStr(long panelId)
{
    return GetPanelInfo().GetHelpStr(panelId);
}

void SetPanel(GUI::BaseDialogC& dialog, long panelId)
{
    dialog.SetId(panelId);
    dialog.SetTxtApplicationId(APPL_Road);
    dialog.SetTitleStr(GetDialogTitleStr(panelId));
    dialog.SetHelpStr(GetDialogHelpStr(panelId));
}
} // namespace VK
