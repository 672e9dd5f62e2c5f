#include "Common/Veltrak/Projects/JobList.h"

#include "Appframe/Jobs/JobComboBox.h"
#include "Common/Veltrak/Projects/JobPage.h"
#include "Common/Veltrak/RoadData/ViewEditData.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/PanelInfo.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Registry/Messages.h"
#include "Screenkit/TableDialog.h"

namespace VK {
namespace {
// The design jobs of a variant on either device. The row on which it closes with CONT is the line's choice.
class RoadJobManagementControllerC : public GUI::ControllerC {
public:
    RoadJobManagementControllerC(ConfigI& variant, ABL::DatabaseListIteratorC& jobs)
        : m_oVariant(variant), m_oJobs(jobs)
    {
        enum : short { CO_Name, CO_Date };
        SetTxtApplicationId(APPL_Road);
        auto* const dialog = AddDialog(0, std::make_unique<GUI::TableDialogC>(APPL_Road), true);
        dialog->SetHelpTok(T::RoadJobsHelp);
        dialog->SetAcceptKey(F1);
        m_poTable = dialog->AddTable(std::make_unique<GUI::ListDynCtrlC>());
        m_poTable->SetCols({T::Name, T::Date}, {{{CO_Name, 180}, {CO_Date, 108, GUI::ListConfigColsC::AL_RIGHT}}});
        m_poTable->SetRows(jobs, [](ABL::DatabaseListIteratorC& rows, GUI::RowC& row) {
            row.SetCellStr(CO_Name, rows.GetElementStr());
            row.SetCellStr(CO_Date,
                           GUI::EditDateCtrlC::Date2String(rows.GetDbDatabaseInfo()->GetCreationTime(), false));
        });
        SetFunctionKey(F1, TXT::CONT_6222, [this] { Close(EC_KEY_CONT); });
        SetFunctionKey(F4, TXT::DEL, [this] { Delete(); });
        SetFunctionKey(F5, T::DataKey, [this] {
            OpenScreen(*this, CTL_RoadData, std::make_unique<ViewEditDataControllerC>(m_oVariant, GetSelected()));
        });
        Show();
    }

private:
    JobT GetSelected() const { return {m_oJobs.GetElementStr(), m_oJobs.GetDevice()}; }

    void Show()
    {
        const bool isCard = m_oJobs.GetDevice() == ABL::AppSystemInfoC::DEV_Card;
        SetTitleStr(
            GetDeviceTitle(m_oVariant.GetPanelInfo().GetTitleStr(isCard ? PANEL_JobsOnCard : PANEL_JobsInternal),
                           m_oJobs.GetDevice()));
        m_poTable->Refresh(false);
        EnableFunctionKey(F4, !m_oJobs.IsEmpty());
        EnableFunctionKey(F5, !m_oJobs.IsEmpty());
        if (const auto other = GetOtherDevice(m_oJobs.GetDevice())) {
            SetFunctionKey(F6, GetDeviceKeyTok(*other), [this, other] {
                m_oJobs.SetDevice(*other);
                Show();
            });
        }
    }

    void Delete()
    {
        if (ABL::ShowMessage(MSG::AskDelete, Text(T::RoadJobToDelete) + L" " + GetSelected().name) !=
            GUI::MessageDialogC::MBR_Yes)
            return;
        JobConfigI& design = m_oVariant.GetJobConfig();
        const bool isInUse = design.GetOpenJob() && design.GetJob() == GetSelected();
        if (isInUse)
            design.Close();
        if (!m_oJobs.Delete() && isInUse)
            design.Open();
        Show();
    }

    // The job may have got another name.
    void OnActiveControllerClosed(long id, long code) override
    {
        const StringC name = static_cast<ViewEditDataControllerC*>(GetController(id))->GetJob().name;
        DestroyController(id);
        if (code == EC_KEY_QUIT)
            return void(Close(code));
        m_oJobs.Refresh();
        m_oJobs.Search(name, false);
        Show();
    }

    ConfigI& m_oVariant;
    ABL::DatabaseListIteratorC& m_oJobs;
    GUI::ListDynCtrlC* m_poTable;
};

std::unique_ptr<ABL::JobComboBoxC> MakeDesignChoice(ConfigI& variant)
{
    return std::make_unique<ABL::JobComboBoxC>(variant.GetJobConfig().GetJobSubKind(), [&variant](auto& jobs) {
        return std::make_unique<RoadJobManagementControllerC>(variant, jobs);
    });
}
} // namespace

JobComboLineC::JobComboLineC(ConfigI& variant, const JobT& job)
    : JobComboLineC(MakeDesignChoice(variant), variant.GetJobConfig().GetJobLabel(), job)
{}

JobComboLineC::JobComboLineC(std::unique_ptr<ABL::JobComboBoxC> jobs, const StringC& label, const JobT& job)
    : ComboLineCtrlC(IC_ComboBoxDyn), m_poJobs(jobs.get())
{
    GetTextCtrl()->SetTextStr(label);
    SetInputCtrl(std::move(jobs), IC_ComboBoxDyn);
    SetEmptyAllowed(true);
    ODM::DbDatabaseInfoC wanted;
    wanted.SetJobName(job.name);
    if (job.name.empty()) {
        m_poJobs->SelectNone();
    } else if (!m_poJobs->SelectJob(wanted, job.device)) {
        m_poJobs->SetSelectedText(job.name);
        m_oMissing = job;
    }
}

JobT JobComboLineC::GetJob() const
{
    if (m_oMissing && !GetChangedByUser())
        return *m_oMissing;
    const auto* const chosen = m_poJobs->GetSelectedDatabaseInfo();
    return {chosen ? chosen->GetJobName() : StringC(), m_poJobs->GetSelectedDevice()};
}
} // namespace VK
