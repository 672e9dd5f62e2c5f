#include "Appframe/Jobs/JobComboBox.h"

#include "Appframe/Jobs/OpenJob.h"
#include "Appframe/Lines/ComboLineFactory.h"
#include "Appframe/Shell/Ids.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Resources.h"
#include "Jobstore/DbError.h"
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

AppSystemInfoC::eDevicesT DeviceOfActiveJob(int usage)
{
    JobHelperC job;
    return job.Open(usage) ? job.GetDatabaseDevice() : AppSystemInfoC::GetDefaultDevice();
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
    ShowMessage(MsgDefC(M::MT_Error, 101, 603, TXT603::JobInUse, NO_TOKEN, M::MBR_OK, job, RSC::LoadTxt(0, use)));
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
ComboLineFactoryC<JobLineC<JobHelperC::JUT_DataJob, TXT::FixpointJob>, 60, NO_TOKEN> s_oDataJobLine;
ComboLineFactoryC<JobLineC<JobHelperC::JUT_DTMJob, TXT::DTMJob>, 61, NO_TOKEN> s_oDtmJobLine;
ComboLineFactoryC<JobLineC<JobHelperC::JUT_MeasJob, TXT::Job>, 62, NO_TOKEN> s_oMeasJobLine;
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
            if (entry.info.GetSubKind() == m_lSubKind)
                m_vecJobs.push_back(std::move(entry));
        }
    } catch (const ODM::DbErrorC& error) {
        UTL_LOG_EXCEPTION(error.GetKind(), error.GetErrorString());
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
    return m_vecJobs.at(index).info.GetJobName();
}

void DatabaseListIteratorC::Refresh()
{
    const StringC current = GetElementStr();
    m_bRead = false;
    Search(current, false);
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

ODM::DbConnectionC::EntryT* DatabaseListIteratorC::GetEntry() const
{
    return IsEmpty() ? nullptr : &m_vecJobs[Position()];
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
    const auto* const job = GetDbDatabaseInfo();
    const auto* const active = ActiveJob(usage);
    return job && active && active->GetDatabaseName() == job->GetDatabaseName() &&
           DeviceOfActiveJob(usage) == m_eDevice;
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
        return RefuseToDelete(job.GetJobName(), TXT::TheJobPctSCouldNotBeDeleted);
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
    row->SetCellStr(CO_Name, job->GetJobName());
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
      m_oListObserver([this](unsigned short, unsigned long) { Refresh(true); })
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
        SelectJob(*active, DeviceOfActiveJob(usage));
}

GUI::TableDialogC* JobComboBoxC::OpenTable()
{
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
}

bool JobComboBoxC::SelectJob(const ODM::DbDatabaseInfoC& job, AppSystemInfoC::eDevicesT device)
{
    const auto former = m_oJobs.GetDevice();
    if (device != former)
        m_oJobs.SetDevice(device);
    if (SetSelectedStr(job.GetJobName(), false))
        return true;
    if (device != former)
        m_oJobs.SetDevice(former);
    return false;
}

ODM::DbDatabaseInfoC* JobComboBoxC::GetSelectedDatabaseInfo()
{
    return IsNoneSelected() ? nullptr : m_oJobs.GetDbDatabaseInfo();
}

AppSystemInfoC::eDevicesT JobComboBoxC::GetSelectedDevice() const
{
    return m_oJobs.GetDevice();
}

bool JobComboBoxC::ValidateActivate()
{
    return GetSelectedDatabaseInfo() != nullptr;
}

bool JobComboBoxC::Activate()
{
    const auto* const job = GetSelectedDatabaseInfo();
    return job && AppSystemInfoC::SetActiveJob(m_iUsage, *job, GetSelectedDevice());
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
