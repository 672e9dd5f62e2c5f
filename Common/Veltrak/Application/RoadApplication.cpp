#include "Common/Veltrak/Application/RoadApplication.h"

#include "Appframe/Shell/ControllerFactory.h"
#include "Common/StationBase/MeasCtrl/BeginPanel.h"
#include "Common/Veltrak/Application/SetupStep.h"
#include "Common/Veltrak/Projects/JobConfig.h"
#include "Common/Veltrak/Projects/ProjectManager.h"
#include "Common/Veltrak/Projects/TaskList.h"
#include "Common/Veltrak/Setout/SetoutMethod.h"
#include "Common/Veltrak/Settings/ConfigMenu.h"
#include "Common/Veltrak/Settings/ConfigModels.h"
#include "Common/Veltrak/Shell/Screens.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Common/Veltrak/Wizard/ObjectWizardModel.h"
#include "Jobstore/DbDatabase.h"
#include "Registry/Messages.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/HourGlas.h"

namespace VK {
namespace {
// What is staked without a task can't be resumed.
bool HasLastTask()
{
    ProjectManagerC& projects = *ProjectManagerC::Instance();
    projects.ReadProjects();
    if (!projects.ReadProjectInfo())
        return false;
    const ProjectInfoC& project = projects.GetProjectInfo();
    const ConfigI* const variant = Configs().GetConfigByApplId(project.lastApplId);
    const auto* const wizard =
        variant ? ModelManagerC::Get<ObjectWizardModelC>(variant->GetActiveModelId(ActiveModelT::ObjectWizard))
                : nullptr;
    return wizard && wizard->HasTasks(project.lastSetoutType);
}

// The jobs are the project's, so it has no line for them.
class BeginControllerC : public WBL::WMXBeginPanelControllerC {
public:
    explicit BeginControllerC(GUI::ApplicationC* application) : WMXBeginPanelControllerC(application)
    {
        SetTxtApplicationId(APPL_Road);
        ModifyConfig(CI_Setup, CI_MeasJob);
        SetTitleTok(APPL_Road, remapToken2SensorType(T::BeginTitle));
        SetFunctionKey(F2, TXT::CONF, [this] { Configure(); });
        SetFunctionKey(F4, T::ResumeKey, [this] { ResumeTask(); });
    }

private:
    void OnControllerActivated() override
    {
        WMXBeginPanelControllerC::OnControllerActivated();
        EnableFunctionKey(F4, HasLastTask());
    }

    // The settings are those of the set that the panel shows.
    void Configure()
    {
        if (ABL::BeginPanelControllerC::Activate())
            GUI::Open(*this, CTL_ConfigMenu, std::make_unique<ConfigMenuControllerC>());
    }

    // With the reflector shown, and after the same look at the setup as CONT takes
    void ResumeTask()
    {
        if (Activate())
            Close(EC_Resume);
    }

    // The user may want to resume after it.
    void OnSetupClosed(unsigned short, unsigned long) override {}
};

bool IsManualSlopeActive()
{
    return GetObjectKind(Configs().GetActiveSetoutType()) == ObjectKindT::ManualSlope;
}

bool HasSlopeStep()
{
    const SlopeMethodT method = Configs().GetActiveRoadConfigModel()->m_eSlopeMethod;
    return method != SlopeMethodT::CatchPoint && method != SlopeMethodT::SurfacePeg;
}

// What these two fail in is told.
bool ActivateLastProject()
{
    ProjectManagerC& projects = *ProjectManagerC::Instance();
    if (projects.ReadProjectInfo() && Configs().SetActiveConfig(projects.GetProjectInfo().lastApplId))
        return projects.ActivateProject();
    ABL::ShowMessage(M::TaskNotLoaded);
    return false;
}

bool LoadLastTask()
{
    const GUI::HourGlasC busy;
    if (!ActivateLastProject())
        return false;
    Configs().GetActiveConfig()->GetSetoutMethodContainer().SetActiveSetoutMethod(
        ProjectManagerC::Instance()->GetProjectInfo().lastSetoutType);
    auto& wizard = *Configs().GetActiveObjectWizardModel();
    wizard.Init();
    wizard.LoadAllTasks();
    const auto tasks = wizard.GetTasks(SortOrderT::ByLastUse);
    if (Configs().GetActiveSetoutMethod() && !tasks.empty() && wizard.LoadTask(tasks.front().taskId))
        return true;
    wizard.TellWhyNotLoaded();
    return false;
}

std::unique_ptr<GUI::ControllerC> CreateScreen(ControllerIdT id)
{
    switch (id) {
    case CTL_Setup:
        return std::make_unique<SetupControllerC>();
    case CTL_TaskList:
        return std::make_unique<TaskMgmtControllerC>();
    case CTL_Define:
        return Configs().GetActiveConfig()->CreateDefineController();
    case CTL_Measure:
        return Configs().GetActiveConfig()->CreateMeasController();
    default:
        return ABL::ControllerFactoryContainerC::CreateController(id);
    }
}
} // namespace

RoadApplicationC::RoadApplicationC()
{
    SetTxtApplicationId(APPL_Road);
    SetCaptionTok(remapToken2SensorType(T::Caption));
}

StringC RoadApplicationC::GetCaptionStr() const
{
    const auto* const variant = Configs().GetActiveConfig();
    return variant && variant->GetApplId() != APPL_Road
               ? GUI::TextT(variant->GetApplInfo().nameTok).Resolve(variant->GetApplId())
               : ApplicationC::GetCaptionStr();
}

void RoadApplicationC::OnInitApplication()
{
    AddController(CTL_Begin, std::make_unique<BeginControllerC>(this), true);
}

void RoadApplicationC::Suspend()
{
    ApplicationC::Suspend();
    auto* const variant = Configs().GetActiveConfig();
    for (auto* const job : {variant ? variant->GetJobConfig().GetJobDatabase() : nullptr,
                            ProjectManagerC::Instance()->GetProjectInfo().GetDTMJobDatabase()})
    {
        if (job)
            m_oDesignObserver.Attach(job->GetSubject());
    }
}

// 0: the job was opened anew
void RoadApplicationC::OnJobChanged(unsigned short kind, unsigned long)
{
    m_bDesignChanged = m_bDesignChanged || kind == 0 || kind == ODM::RK_Feature || kind == ODM::RK_Road;
}

// A road that was corrected meanwhile is the one to go on with.
void RoadApplicationC::Resume()
{
    m_oDesignObserver.Detach();
    const long screen = GetActiveControllerID();
    const bool isSetOut = screen != CTL_Begin && screen != CTL_Setup && screen != CTL_TaskList;
    const auto gone = isSetOut ? ReloadDesign() : std::nullopt;
    ApplicationC::Resume();
    if (!gone)
        return;
    GUI::DesktopC::Post([name = *gone] { ABL::ShowMessage(MSG::DeletedMeanwhile, name); });
    GetActiveController()->Close(EC_DesignGone);
}

// When it has changed; answers the name of what is gone.
std::optional<StringC> RoadApplicationC::ReloadDesign()
{
    auto* const wizard = Configs().GetActiveObjectWizardModel();
    return std::exchange(m_bDesignChanged, false) && wizard ? wizard->ReloadObjects() : std::nullopt;
}

void RoadApplicationC::OnActiveControllerClosed(long id, long code)
{
    if (code == EC_KEY_QUIT || (code == EC_KEY_ESC && id == CTL_Begin))
        return void(Close(code));

    // The card may have been changed while the begin panel was shown.
    if (id == CTL_Begin)
        ProjectManagerC::Instance()->ReadProjects();
    const bool goesOn = code == EC_KEY_CONT     ? OnContinue(id)
                        : code == EC_KEY_ESC    ? OnEscape(id)
                        : code == EC_DesignGone ? Open(CTL_Setup)
                                                : code == EC_Resume && ResumeLastTask();
    if (!goesOn)
        SetActiveController(id);
    else if (id != CTL_Begin)
        DestroyController(id);
}

bool RoadApplicationC::Open(ControllerIdT id)
{
    return GUI::Open(*this, id, CreateScreen(id));
}

bool RoadApplicationC::OnContinue(long id)
{
    switch (id) {
    case CTL_Begin:
        return Open(CTL_Setup);
    case CTL_Setup:
        return BeginSetout();
    case CTL_TaskList:
        return BeginTask();
    case CTL_ManualSlope:
        return Open(HasSlopeStep() ? CTL_SetoutSlope : CTL_Measure);
    case CTL_SetoutSlope:
        return Open(CTL_Measure);
    default:
        return false;
    }
}

bool RoadApplicationC::OnEscape(long id)
{
    switch (id) {
    case CTL_Setup:
        return SetActiveController(CTL_Begin);
    case CTL_TaskList:
    case CTL_Define:
        return Open(CTL_Setup);
    case CTL_Measure:
    case CTL_ManualSlope:
        return Open(CTL_TaskList);
    case CTL_SetoutSlope:
        return Open(CTL_ManualSlope);
    default:
        return false;
    }
}

bool RoadApplicationC::ResumeLastTask()
{
    if (!LoadLastTask() || !BeginTask())
        return false;
    ProjectManagerC::Instance()->UpdateLastUsedTime();
    return true;
}

bool RoadApplicationC::BeginSetout()
{
    auto* const method = Configs().GetActiveSetoutMethod();
    auto* const wizard = Configs().GetActiveObjectWizardModel();
    if (!method || !wizard)
        return false;
    m_bDesignChanged = false;
    wizard->Init();
    method->Init();
    method->GetSetoutModel()->InitSetoutData();
    if (Configs().GetActiveConfig()->GetMode() == ModeT::Tasks)
        return Open(CTL_TaskList);

    const GUI::HourGlasC busy;
    const bool needsDtm = method->GetSetoutType() == ST_CheckDtm;
    wizard->SetTaskTemporary(true);
    if (needsDtm ? wizard->GetDTMFromDb() : wizard->GetLayerFromDb())
        return Open(CTL_Define);
    ABL::ShowMessage(needsDtm ? M::DtmNotLoaded : M::LayerNotLoaded);
    return false;
}

// The set-out values are as the task has left them. While it was being made, its road may have changed.
bool RoadApplicationC::BeginTask()
{
    if (const auto gone = ReloadDesign()) {
        ABL::ShowMessage(MSG::DeletedMeanwhile, *gone);
        return false;
    }
    Configs().GetActiveSetoutMethod()->Init();
    return Open(IsManualSlopeActive() ? CTL_ManualSlope : CTL_Measure);
}
} // namespace VK
