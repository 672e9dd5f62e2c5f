#include "Appframe/Data/JobComboBox.h"

#include "Appframe/Jobs/OpenJob.h"
#include "Appframe/Shell/ComboLineFactory.h"
#include "Appframe/Shell/Ids.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Resources.h"
#include "Jobstore/DbError.h"
#include "Registry/Lines.h"
#include "Registry/Texts.h"
#include "Registry/Texts603.h"
#include "Screenkit/Controls/ComboLine.h"
#include "Toolbox/Log.h"

namespace ABL {
namespace {
constexpr long SubKindData = 0;
constexpr long SubKindTerrainModel = 7;
enum ColumnT : short { CO_Name = 0, CO_Date = 1, CO_Active = 2 };

long SubKindOf(int usage)
{
    return usage == JobHelperC::JUT_DTMJob ? SubKindTerrainModel : SubKindData;
}

const ODM::DbDatabaseInfoC* ActiveJob(int usage)
{
    switch (usage) {
    case JobHelperC::JUT_DataJob:
        return AppSystemInfoC::GetDataJobDbInfo();
    case JobHelperC::JUT_DTMJob:
        return AppSystemInfoC::GetDTMJobDbInfo();
    default:
        return AppSystemInfoC::GetMeasJobDbInfo();
    }
}

bool RefuseToDelete(const StringC& job, unsigned short reason)
{
    using M = GUI::MessageDialogC;
    ShowMessage(MsgDefC(M::MT_Error, 101, 0, reason, NO_TOKEN, M::MBR_OK, job));
    return false;
}

// As the measurement job, or by a program
bool TellUse(const StringC& job, unsigned short use)
{
    using M = GUI::MessageDialogC;
    ShowMessage(
        MsgDefC(M::MT_Error, 101, DATA_TEXTS, TXT603::JobInUse, NO_TOKEN, M::MBR_OK, job, RSC::LoadTxt(0, use)));
    return false;
}

// A line that chooses the active job of a usage
template <int Usage, unsigned short Label>
class JobLineC : public GUI::ComboLineCtrlC {
public:
    JobLineC() : ComboLineCtrlC(IC_ComboBoxDyn)
    {
        GetTextCtrl()->SetTextTok(Label, 0);
        if constexpr (Usage == JobHelperC::JUT_DTMJob)
            SetInputCtrl(std::make_unique<DTMJobComboBoxC>(), IC_ComboBoxDyn);
        else
            SetInputCtrl(std::make_unique<JobComboBoxC>(Usage), IC_ComboBoxDyn);
    }
};
ComboLineFactoryC<JobLineC<JobHelperC::JUT_DataJob, TXT::FixpointJob>, LIN::DataJob, NO_TOKEN> s_oDataJobLine;
ComboLineFactoryC<JobLineC<JobHelperC::JUT_DTMJob, TXT::DTMJob>, LIN::TerrainModelJob, NO_TOKEN> s_oDtmJobLine;
ComboLineFactoryC<JobLineC<JobHelperC::JUT_MeasJob, TXT::Job>, LIN::MeasurementJob, NO_TOKEN> s_oMeasJobLine;
} // namespace

DatabaseListIteratorC::DatabaseListIteratorC(AppSystemInfoC::eDevicesT device, long, long subKind)
    : m_eDevice(device), m_lSubKind(subKind)
{}

void DatabaseListIteratorC::EnsureRead() const
{
    if (std::exchange(m_bRead, true))
        return;
    m_vecJobs.clear();
    try {
        ODM::DbConnectionC connection;
        ConnectToJobs(connection, m_eDevice);
        for (auto& entry : connection.ListDatabases()) {
            if (entry.info.GetSubKind() != m_lSubKind)
                continue;
            const auto name = entry.info.GetJobName();
            const auto file = UTL::FromUtf8(entry.info.GetDatabaseName());
            m_vecJobs.push_back({std::move(entry), name, file});
        }
    } catch (const ODM::DbErrorC& error) {
        UTL_LOG_EXCEPTION(error.GetKind(), error.GetErrorString());
    }
    for (auto& job : m_vecJobs) {
        const auto hasSameName = [&](const JobT& other) {
            return UTL::Compare(other.info.GetJobName(), job.info.GetJobName(), true) == 0;
        };
        if (std::ranges::count_if(m_vecJobs, hasSameName) > 1)
            job.text += L" (" + job.file + L")";
    }
}

unsigned long DatabaseListIteratorC::GetItemCount() const
{
    EnsureRead();
    return m_vecJobs.size();
}

const StringC& DatabaseListIteratorC::GetText(unsigned long index) const
{
    EnsureRead();
    return m_vecJobs.at(index).text;
}

const StringC& DatabaseListIteratorC::GetUniqueStr() const
{
    static const StringC none;
    const auto* const entry = GetEntry();
    return entry ? entry->file : none;
}

bool DatabaseListIteratorC::SearchUnique(const StringC& file, bool)
{
    EnsureRead();
    const auto found = std::ranges::find(m_vecJobs, file, &JobT::file);
    if (found == m_vecJobs.end())
        return false;
    SetIndex(static_cast<unsigned long>(found - m_vecJobs.begin()));
    return true;
}

bool DatabaseListIteratorC::Search(const StringC& text, bool nearest)
{
    if (IndexListIteratorC::Search(text, false))
        return true;
    const auto found = std::ranges::find_if(
        m_vecJobs, [&](const JobT& job) { return UTL::Compare(job.info.GetJobName(), text, true) == 0; });
    if (found == m_vecJobs.end())
        return nearest && IndexListIteratorC::Search(text, true);
    SetIndex(static_cast<unsigned long>(found - m_vecJobs.begin()));
    return true;
}

void DatabaseListIteratorC::Refresh()
{
    const StringC current = GetUniqueStr();
    m_bRead = false;
    SearchUnique(current, false);
}

AppSystemInfoC::eDevicesT DatabaseListIteratorC::GetDevice() const
{
    return m_eDevice;
}

void DatabaseListIteratorC::SetDevice(AppSystemInfoC::eDevicesT device)
{
    m_eDevice = device;
    m_bRead = false;
    SetIndex(0);
}

DatabaseListIteratorC::JobT* DatabaseListIteratorC::GetEntry() const
{
    return IsEmpty() ? nullptr : &m_vecJobs[Position()];
}

JobIdT DatabaseListIteratorC::GetJobId() const
{
    const auto* const entry = GetEntry();
    return entry ? JobIdT{m_eDevice, entry->info.GetDatabaseName()} : JobIdT();
}

ODM::DbDatabaseInfoC* DatabaseListIteratorC::GetDbDatabaseInfo()
{
    auto* const entry = GetEntry();
    return entry ? &entry->info : nullptr;
}

ODM::DbJobC* DatabaseListIteratorC::GetDbJob()
{
    auto* const entry = GetEntry();
    return entry ? &entry->job : nullptr;
}

bool DatabaseListIteratorC::IsActive(int usage)
{
    const auto job = GetJobId();
    return !job.IsNull() && job == AppSystemInfoC::GetActiveJobId(usage);
}

bool DatabaseListIteratorC::CheckUnused()
{
    constexpr std::pair<int, unsigned short> USES[] = {{JobHelperC::JUT_MeasJob, TXT::Job},
                                                       {JobHelperC::JUT_DataJob, TXT::FixpointJob},
                                                       {JobHelperC::JUT_DTMJob, TXT::DTMJob}};
    for (const auto& [usage, name] : USES) {
        if (IsActive(usage))
            return TellUse(GetElementStr(), name);
    }
    return true;
}

bool DatabaseListIteratorC::DeleteAt(unsigned long index)
{
    const auto job = m_vecJobs.at(index).info;
    if (!CheckUnused())
        return false;
    try {
        ODM::DbConnectionC connection;
        ConnectToJobs(connection, m_eDevice);
        connection.RemoveDatabase(job);
    } catch (const ODM::DbErrorC& error) {
        UTL_LOG_EXCEPTION(error.GetKind(), error.GetErrorString());
        if (error.GetKind() == ODM::DbErrorC::EK_Locked)
            return TellUse(job.GetJobName(), TXT::Programs);
        return RefuseToDelete(job.GetJobName(), TXT::JobNotDeleted);
    }
    m_bRead = false;
    return true;
}

DatabaseDynListC::DatabaseDynListC(AppSystemInfoC::eDevicesT device, long jobKind, long subKind)
    : DatabaseDynListC(nullptr)
{
    m_poOwned = std::make_unique<DatabaseListIteratorC>(device, jobKind, subKind);
    m_poJobs = m_poOwned.get();
    SetIterator(m_poJobs);
}

DatabaseDynListC::DatabaseDynListC(DatabaseListIteratorC* jobs) : m_poJobs(jobs)
{
    SetCols({TXT::Name, TXT::Date, TXT::Active}, {{{CO_Name, 170}, {CO_Date, 85}, {CO_Active, 55}}});
    if (jobs)
        SetIterator(jobs);
}

ODM::DbDatabaseInfoC* DatabaseDynListC::GetSelectedDatabaseInfo()
{
    return m_poJobs->GetDbDatabaseInfo();
}

ODM::DbJobC* DatabaseDynListC::GetSelectedDBJob()
{
    return m_poJobs->GetDbJob();
}

ODM::DbJobC* DatabaseDynListC::GetSelectedDbJob()
{
    return m_poJobs->GetDbJob();
}

ODM::DbConnectionC* DatabaseDynListC::GetSelectedDBConnection()
{
    try {
        m_poConnection = std::make_unique<ODM::DbConnectionC>();
        ConnectToJobs(*m_poConnection, m_poJobs->GetDevice());
    } catch (const ODM::DbErrorC& error) {
        UTL_LOG_EXCEPTION(error.GetKind(), error.GetErrorString());
        m_poConnection.reset();
    }
    return m_poConnection.get();
}

bool DatabaseDynListC::GetRow(GUI::ListIteratorC*, GUI::RowC* row)
{
    const auto* const job = m_poJobs->GetDbDatabaseInfo();
    if (!job)
        return false;
    row->SetCellStr(CO_Name, m_poJobs->GetElementStr());
    row->SetCellStr(CO_Date, GUI::EditDateCtrlC::Date2String(job->GetCreationTime(), false));
    if (m_poJobs->IsActive(JobHelperC::JUT_MeasJob))
        row->SetCellTok(CO_Active, TXT::Yes, 0);
    return true;
}

JobComboBoxC::JobComboBoxC(long subKind,
                           std::function<std::unique_ptr<GUI::ControllerC>(DatabaseListIteratorC&)> makeList)
    : ManagedComboBoxC(&m_oJobs, [this, makeList] { return makeList(m_oJobs); }),
      m_iUsage(JobHelperC::JUT_None),
      m_oJobs(AppSystemInfoC::GetDefaultDevice(), 0, subKind),
      m_oListObserver([this](unsigned short, unsigned long) { OnListChanged(); })
{
    m_oListObserver.Attach(ODM::DbConnectionC::GetListSubject());
}

JobComboBoxC::JobComboBoxC(int usage)
    : JobComboBoxC(SubKindOf(usage), [usage](DatabaseListIteratorC& jobs) {
          return std::make_unique<JobManagementControllerC>(jobs.GetDevice(), SubKindOf(usage), true, &jobs);
      })
{
    m_iUsage = usage;
    SelectActiveJob(usage);
}

void JobComboBoxC::SelectActiveJob(int usage)
{
    if (const auto* const active = ActiveJob(usage))
        Show({*active, AppSystemInfoC::GetActiveJobId(usage).device});
}

bool JobComboBoxC::Show(const JobChoiceT& job)
{
    if (!job.IsNone() && SelectJob(job.info, job.device))
        return true;
    if (job.IsNone() || (AppSystemInfoC::GetAvailableDevices() & job.device))
        return false;
    m_oAbsent = job;
    SetSelectedText(job.info.GetJobName());
    return true;
}

// The choice stays while its card is out, and is found again with the card.
void JobComboBoxC::OnListChanged()
{
    const JobChoiceT chosen = !IsTextShown() || IsAbsentShown() ? GetChoice() : JobChoiceT();
    const bool isOut = !(AppSystemInfoC::GetAvailableDevices() & chosen.device);
    const bool wasOut = IsAbsentShown();
    Refresh(true);
    if (chosen.IsNone() || isOut == wasOut)
        return;
    Show(chosen);
    NotifyUser(GUI::NC_ON_SELECTION_CHANGED); // who has opened it opens it again
}

GUI::TableDialogC* JobComboBoxC::OpenTable()
{
    m_oBeforeList = GetChoice().GetId();
    m_eDeviceBeforeList = m_oJobs.GetDevice();
    return ManagedComboBoxC::OpenTable();
}

// The former choice is found again on its own device only.
void JobComboBoxC::OnActiveControllerClosed(long id, long code)
{
    const bool isOtherDevice = m_oJobs.GetDevice() != m_eDeviceBeforeList;
    if (isOtherDevice && code != EC_KEY_CONT)
        m_oJobs.SetDevice(m_eDeviceBeforeList);
    ManagedComboBoxC::OnActiveControllerClosed(id, code);
    // Its namesake in the other memory is another job, though it reads the same.
    const auto now = GetChoice().GetId();
    if (now.device != m_oBeforeList.device && now.file == m_oBeforeList.file)
        ChangedByUser();
}

bool JobComboBoxC::SelectJob(const ODM::DbDatabaseInfoC& job, AppSystemInfoC::eDevicesT device)
{
    const auto former = m_oJobs.GetDevice();
    if (device != former)
        m_oJobs.SetDevice(device);
    const auto& file = job.GetDatabaseName();
    if (file.empty() ? m_oJobs.Search(job.GetJobName(), false) : m_oJobs.SearchUnique(UTL::FromUtf8(file), false))
        return SetSelectedStr(StringC(m_oJobs.GetElementStr()), false);
    if (device != former)
        m_oJobs.SetDevice(former);
    return false;
}

bool JobComboBoxC::IsAbsentShown() const
{
    return m_oAbsent && IsTextShown() && GetSelectedStr() == m_oAbsent->info.GetJobName();
}

ODM::DbDatabaseInfoC* JobComboBoxC::GetSelectedDatabaseInfo()
{
    if (IsAbsentShown())
        return &m_oAbsent->info;
    return IsNoneSelected() ? nullptr : m_oJobs.GetDbDatabaseInfo();
}

AppSystemInfoC::eDevicesT JobComboBoxC::GetSelectedDevice() const
{
    return IsAbsentShown() ? m_oAbsent->device : m_oJobs.GetDevice();
}

JobChoiceT JobComboBoxC::GetChoice()
{
    const auto* const job = GetSelectedDatabaseInfo();
    return job ? JobChoiceT{*job, GetSelectedDevice()} : JobChoiceT();
}

bool JobComboBoxC::ValidateActivate()
{
    return GetSelectedDatabaseInfo() != nullptr;
}

bool JobComboBoxC::Activate()
{
    const auto* const job = GetSelectedDatabaseInfo();
    return job && (AppSystemInfoC::GetAvailableDevices() & GetSelectedDevice()) &&
           AppSystemInfoC::SetActiveJob(m_iUsage, *job, GetSelectedDevice());
}

bool JobComboBoxC::ActivateMeasJob(const ODM::DbDatabaseInfoC& job, AppSystemInfoC::eDevicesT device)
{
    return AppSystemInfoC::SetActiveJob(JobHelperC::JUT_MeasJob, job, device);
}

bool JobComboBoxC::ActivateDataJob(const ODM::DbDatabaseInfoC& job, AppSystemInfoC::eDevicesT device)
{
    return AppSystemInfoC::SetActiveJob(JobHelperC::JUT_DataJob, job, device);
}

DTMJobComboBoxC::DTMJobComboBoxC() : JobComboBoxC(JobHelperC::JUT_DTMJob)
{
    const bool hasJob = AppSystemInfoC::GetDTMJobDbInfo() != nullptr;
    SetNoneOption(true);
    if (!hasJob)
        SelectNone();
}

bool DTMJobComboBoxC::ValidateActivate()
{
    return true;
}

bool DTMJobComboBoxC::Activate()
{
    const auto* const job = GetSelectedDatabaseInfo();
    return ActivateDTMJob(job ? *job : ODM::DbDatabaseInfoC(), GetSelectedDevice());
}

bool DTMJobComboBoxC::ActivateDTMJob(const ODM::DbDatabaseInfoC& job, AppSystemInfoC::eDevicesT device)
{
    return AppSystemInfoC::SetActiveJob(JobHelperC::JUT_DTMJob, job, device);
}
} // namespace ABL
