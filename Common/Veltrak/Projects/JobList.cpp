#include "Common/Veltrak/Projects/JobList.h"

#include "Appframe/Data/JobComboBox.h"
#include "Common/LineToolkit/Screens/RoadJobs.h"
#include "Common/Veltrak/RoadData/ViewEditData.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/PanelInfo.h"
#include "Common/Veltrak/Shell/Screens.h"
#include "Common/Veltrak/Shell/Texts.h"

namespace VK {
namespace {
// The design jobs of a variant: DATA shows and edits them, also their names.
class RoadJobManagementControllerC : public GTK::RoadJobManagementControllerC {
public:
    RoadJobManagementControllerC(ConfigI& variant, ABL::DatabaseListIteratorC& jobs)
        : GTK::RoadJobManagementControllerC(jobs, variant.GetJobConfig().GetJobSubKind(),
                                            {.canEdit = false,
                                             .listTitle = variant.GetPanelInfo().GetTitleStr(PANEL_DesignJobs),
                                             .listHelp = Text(T::RoadJobsHelp),
                                             .theJob = variant.GetJobConfig().GetJobNoun()}),
          m_oVariant(variant)
    {
        SetFunctionKey(F5, {T::DataKey, APPL_Road}, [this] {
            GUI::Open(*this, CTL_RoadData, std::make_unique<ViewEditDataControllerC>(m_oVariant, GetSelected()));
        });
        ShowSelected();
    }

private:
    JobT GetSelected() const
    {
        const auto* const job = m_oJobs.GetDbDatabaseInfo();
        return job ? JobT{job->GetJobName(), m_oJobs.GetDevice(), job->GetDatabaseName()} : JobT();
    }

    void ShowSelected() { ShowJobs(StringC(m_oJobs.GetElementStr())); }

    bool DeleteSelected() override
    {
        JobConfigI& design = m_oVariant.GetJobConfig();
        const bool isInUse = design.GetOpenJob() && design.GetJob() == GetSelected();
        if (isInUse)
            design.Close();
        const bool isDeleted = GTK::RoadJobManagementControllerC::DeleteSelected();
        if (!isDeleted && isInUse)
            design.Open();
        return isDeleted;
    }

    // The job may have got another name.
    void OnActiveControllerClosed(long id, long code) override
    {
        const StringC file = UTL::FromUtf8(static_cast<ViewEditDataControllerC*>(GetController(id))->GetJob().file);
        DestroyController(id);
        if (code == EC_KEY_QUIT)
            return void(Close(code));
        m_oJobs.Refresh();
        m_oJobs.SearchUnique(file, false);
        ShowSelected();
    }

    ConfigI& m_oVariant;
};

std::unique_ptr<ABL::JobComboBoxC> MakeDesignChoice(ConfigI& variant)
{
    return std::make_unique<ABL::JobComboBoxC>(variant.GetJobConfig().GetJobSubKind(), [&variant](auto& jobs) {
        return std::make_unique<RoadJobManagementControllerC>(variant, jobs);
    });
}

bool IsThere(DeviceT device)
{
    return std::ranges::count(GetDevices(), device) > 0;
}

// False: it is not there, and only its name is shown
bool Select(ABL::JobComboBoxC& jobs, const JobT& job)
{
    ODM::DbDatabaseInfoC wanted;
    wanted.SetJobName(job.name);
    for (const auto& file : {job.file, std::string()}) {
        wanted.SetDatabaseName(file);
        if (jobs.SelectJob(wanted, job.device))
            return true;
    }
    jobs.SetSelectedText(job.name);
    return false;
}
} // namespace

JobComboLineC::JobComboLineC(ConfigI& variant, const JobT& job)
    : JobComboLineC(MakeDesignChoice(variant), variant.GetJobConfig().GetJobLabel(), job)
{}

JobComboLineC::JobComboLineC(std::unique_ptr<ABL::JobComboBoxC> jobs, const StringC& label, const JobT& job)
    : ComboLineCtrlC(IC_ComboBoxDyn), m_poJobs(jobs.get()), m_oJob(job)
{
    GetTextCtrl()->SetTextStr(label);
    SetInputCtrl(std::move(jobs), IC_ComboBoxDyn);
    SetEmptyAllowed(true);
    m_oObserver.Attach(GetSubject());
    if (job.name.empty())
        m_poJobs->SelectNone();
    if (job.name.empty() || Select(*m_poJobs, job))
        TakeSelection();
    if (m_oJob.name.empty() && !m_poJobs->IsNoneSelected())
        m_poJobs->SetSelectedText(Text(TXT::NoneChosen));
}

JobT JobComboLineC::GetJob() const
{
    return {FindName().value_or(m_oJob.name), m_oJob.device, m_oJob.file};
}

void JobComboLineC::ShowJob()
{
    m_poJobs->Refresh(true);
    if (!m_oJob.name.empty())
        Select(*m_poJobs, GetJob());
}

void JobComboLineC::TakeSelection()
{
    const auto* const chosen = m_poJobs->GetSelectedDatabaseInfo();
    m_oDatabase = chosen ? std::optional(*chosen) : std::nullopt;
    m_oJob = chosen ? JobT{chosen->GetJobName(), m_poJobs->GetSelectedDevice(), chosen->GetDatabaseName()}
                    : JobT{{}, m_poJobs->GetSelectedDevice()};
}

std::optional<StringC> JobComboLineC::FindName() const
{
    if (!m_oDatabase || !IsThere(m_oJob.device))
        return std::nullopt;
    ABL::DatabaseListIteratorC jobs(m_oJob.device, 0, m_oDatabase->GetSubKind());
    for (unsigned long i = 0; jobs.SetPosition(i); ++i) {
        const auto& job = *jobs.GetDbDatabaseInfo();
        if (job.GetDatabaseName() == m_oDatabase->GetDatabaseName() &&
            job.GetCreationTime() == m_oDatabase->GetCreationTime())
            return job.GetJobName();
    }
    return std::nullopt;
}

// A job that the user has deleted in the list gives way to the row that is selected there.
void JobComboLineC::OnChoice(unsigned short event, unsigned long code)
{
    const auto isDeleted = [this] { return m_oDatabase && IsThere(m_oJob.device) && !FindName(); };
    if (event == GUI::NC_ON_SELECTION_CHANGED ||
        (event == GUI::NC_ON_LIST_CLOSED &&
         (code == GUI::FunctionKeyI::EC_KEY_CONT || m_oJob.name.empty() || isDeleted())))
        TakeSelection();
}
} // namespace VK
