#include "Common/Veltrak/Projects/ProjectScreens.h"

#include "Appframe/Data/JobComboBox.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/Veltrak/Projects/JobList.h"
#include "Common/Veltrak/Projects/JobPage.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/Texts.h"

namespace VK {
namespace {
ProjectManagerC& Projects()
{
    return *ProjectManagerC::Instance();
}

class ProjectJobsDialogC : public GUI::StandardDialogC {
public:
    explicit ProjectJobsDialogC(const ProjectInfoC& jobs) : StandardDialogC(APPL_Road), m_oJobs(jobs)
    {
        using Usage = ABL::JobHelperC;
        SetHelpTok(T::ProjectHelp);
        Add(m_oJobs.dataJob, std::make_unique<ABL::JobComboBoxC>(Usage::JUT_DataJob), Text(TXT::FixpointJob));
        Add(m_oJobs.measJob, std::make_unique<ABL::JobComboBoxC>(Usage::JUT_MeasJob), Text(T::MeasJob));
        InsertEmptyLineHalf();
        for (const auto& variant : Configs().GetConfigs())
            Add(m_oJobs.designJobs[variant->GetApplId()], *variant);
        Add(m_oJobs.dtmJob, std::make_unique<ABL::DTMJobComboBoxC>(), Text(T::DtmJob));
    }

    // Also when the page was never shown
    const ProjectInfoC& GetJobs()
    {
        for (const auto& [job, line] : m_aoLines)
            *job = line->GetJob();
        return m_oJobs;
    }

private:
    template <class... Args>
    void Add(JobT& job, Args&&... args)
    {
        auto line = std::make_unique<JobComboLineC>(std::forward<Args>(args)..., job);
        line->SetId(static_cast<long>(m_aoLines.size()) + 1);
        m_oObserver.Attach(line->GetSubject());
        m_aoLines.emplace_back(&job, AddCtrl(std::move(line)));
    }

    // The list of one line may have renamed the job of another.
    void OnLine(unsigned short event, unsigned long)
    {
        if (event != GUI::NC_ON_LIST_CLOSED)
            return;
        for (const auto& [job, line] : m_aoLines)
            line->ShowJob();
    }

    ProjectInfoC m_oJobs;
    std::vector<std::pair<JobT*, JobComboLineC*>> m_aoLines;
    OBS::MultipleObserverC m_oObserver{&ProjectJobsDialogC::OnLine, this};
};

// A new project where the description has no name, else the open one
class ProjectControllerC : public GUI::ControllerC {
public:
    ProjectControllerC(const JobDescriptionT& project, const ProjectInfoC& jobs, bool choosesJob = false)
        : m_bNew(project.job.name.empty())
    {
        SetTxtApplicationId(APPL_Road);
        SetTitleStr(m_bNew ? Text(T::NewProjectTitle) : Text(T::EditProjectTitle) + L": " + project.job.name);
        m_poPages = m_bNew || choosesJob ? AddDialog(0, std::make_unique<GUI::TabbedDialogC>(APPL_Road), true)
                                         : AddDialog(0, std::make_unique<RoadTabbedDialogC>(CTL_EditProject), true);
        m_poGeneral = m_poPages->AddPage(std::make_unique<JobPageDialogC>(project, JOB_Project, T::ProjectHelp),
                                         T::ProjectGeneralTab);
        m_poJobs = m_poPages->AddPage(std::make_unique<ProjectJobsDialogC>(jobs), T::JobsTab);
        if (choosesJob)
            m_poPages->SelectPage(1);
        SetFunctionKey(F1, m_bNew ? TXT::STORE : T::StoreKey, [this] { Store(); });
    }

private:
    void Store()
    {
        if (!m_poPages->TakeInput() || !m_poGeneral->CheckName(*m_poPages))
            return;
        const JobDescriptionT project = m_poGeneral->GetDescription();
        const ProjectInfoC& jobs = m_poJobs->GetJobs();
        if (!(m_bNew ? Projects().AddNewProject(project, jobs) : Projects().UpdateProject(project, jobs)))
            return;
        if (!m_bNew)
            WriteRoadHeader();
        Close(EC_KEY_CONT);
    }

    const bool m_bNew;
    GUI::TabbedDialogC* m_poPages;
    JobPageDialogC* m_poGeneral;
    ProjectJobsDialogC* m_poJobs;
};

// It begins with the design that is worked with now.
std::unique_ptr<GUI::ControllerC> CreateNewProjectController()
{
    ProjectInfoC jobs = ProjectInfoC::OfActiveJobs();
    for (const auto& variant : Configs().GetConfigs()) {
        if (const JobConfigI& design = variant->GetJobConfig(); FindJob(design.GetJob(), design.GetJobSubKind()))
            jobs.designJobs[variant->GetApplId()] = design.GetJob();
    }
    const DeviceT device =
        Projects().GetItems().empty() ? ABL::AppSystemInfoC::GetDefaultDevice() : Projects().GetDevice();
    return std::make_unique<ProjectControllerC>(JobDescriptionT{{{}, device}, {}, {}}, jobs);
}
} // namespace

std::unique_ptr<GUI::ControllerC> CreateEditProjectController(bool choosesJob)
{
    if (!Projects().ReadProjectInfo())
        return nullptr;
    return std::make_unique<ProjectControllerC>(Projects().GetDescription(), Projects().GetProjectInfo(), choosesJob);
}

ProjectMgmtControllerC::ProjectMgmtControllerC() : m_oBefore(Projects().GetSelection())
{
    SetTxtApplicationId(APPL_Road);
    Projects().ReadProjects();
    m_poList = AddDialog(0, std::make_unique<LastUsedListDialogC>(m_oProjects), true);
    m_poList->SetHelpTok(T::ProjectListHelp);
    SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
    SetFunctionKey(F2, TXT::NEW, [this] { GUI::Open(*this, CTL_NewProject, CreateNewProjectController()); });
    SetFunctionKey(F3, TXT::EDIT, [this] { GUI::Open(*this, CTL_EditProject, CreateEditProjectController()); });
    SetFunctionKey(F4, TXT::DEL, [this] { m_poList->AskToDelete(Text(T::Project)); });
    Show();
}

void ProjectMgmtControllerC::Show()
{
    SetTitleStr(GetDeviceTitle(Text(T::Projects), Projects().GetDevice()));
    m_poList->RefreshControls();
    const auto other = GetOtherDevice(Projects().GetDevice());
    if (!other || CPI::HasProperty(CCF::PROP_ROAD_EDITION))
        return;
    SetFunctionKey(F6, TXT::DEVCE, [this, other] {
        Projects().SetDevice(*other);
        Show();
    });
}

void ProjectMgmtControllerC::OnActiveControllerClosed(long id, long code)
{
    DestroyController(id);
    code == EC_KEY_QUIT ? void(Close(code)) : Show();
}

void ProjectMgmtControllerC::OnControllerClosed(long code)
{
    if (code == EC_KEY_ESC)
        Projects().SetSelection(m_oBefore);
    if (code != EC_KEY_QUIT)
        Projects().ReadProjectInfo();
}
} // namespace VK
