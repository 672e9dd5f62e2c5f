#include "Appframe/Jobs/OpenJob.h"

#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Jobs/JobPtr.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Resources.h"
#include "Jobstore/DbError.h"
#include "Jobstore/DbJob.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/DbTransaction.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/Application.h"
#include "Screenkit/Desktop.h"
#include "Toolbox/Log.h"
#include "Toolbox/Observer.h"

namespace ABL {
namespace {
std::map<JobIdT, std::weak_ptr<OpenJobT>>& OpenJobs()
{
    static std::map<JobIdT, std::weak_ptr<OpenJobT>> jobs;
    return jobs;
}

std::vector<OpenJobPtrT> GetOpenJobs()
{
    const std::lock_guard lock(JobsMutex());
    std::vector<OpenJobPtrT> jobs;
    for (const auto& entry : OpenJobs()) {
        if (auto job = entry.second.lock())
            jobs.push_back(std::move(job));
    }
    return jobs;
}

template <class TestT>
OpenJobPtrT FindWhere(const TestT& test)
{
    const std::lock_guard lock(JobsMutex());
    for (const auto& entry : OpenJobs()) {
        if (auto job = entry.second.lock(); job && test(*job))
            return job;
    }
    return nullptr;
}

// Why the last job was not opened
thread_local std::optional<ODM::DbErrorC> s_oFailure;

bool IsThere(AppSystemInfoC::eDevicesT device)
{
    return AppSystemInfoC::GetAvailableDevices() & device;
}

void Open(OpenJobT& job, const ODM::DbDatabaseInfoC& info)
{
    s_oFailure.reset();
    ODM::DbConnectionC connection;
    ConnectToJobs(connection, job.device);
    job.database.Close(); // SQLite must forget the former file first
    job.database.UseConnection(&connection);
    try {
        job.database.Open(info);
    } catch (const ODM::DbErrorC& error) {
        s_oFailure = error;
        throw;
    }
    job.info = connection.ReadDatabase(job.database.GetDBName()).info;
}

PointStampT GetStamp(const ODM::DbTechnicalPointRefC& point)
{
    return point.IsInDB() ? PointStampT{point.GetUniqueId(), point->GetTimeStamp()} : PointStampT();
}

PointStampT ReadNewestPoint(const ODM::DbDatabaseC& job)
{
    PointStampT newest;
    TransactionManagerC::RunRead([&] {
        newest = GetStamp(ODM::DbTechnicalPointExtentC(&job).SetupIterator({ODM::SO_Descending, 0}).GetElement());
        return true;
    });
    return newest;
}

// As it was then, or it has gone on from there, as in the office; no other job of that name. All numbers mean what they
// meant.
bool IsLaterThan(const OpenJobT::VersionT& version, const ODM::DbDatabaseC& job)
{
    return version.time == job.GetFileTime() ||
           (version.newest.time != 0 && TransactionManagerC::RunRead([&] {
                return GetStamp(ODM::DbTechnicalPointExtentC(&job).CreateRefForUniqueId(version.newest.id)) ==
                       version.newest;
            }));
}

void ContinueLastVersion(OpenJobT& job)
{
    const auto last = std::find_if(job.versions.rbegin(), job.versions.rend(),
                                   [&](const auto& entry) { return IsLaterThan(entry.second, job.database); });
    if (last != job.versions.rend())
        job.database.ContinueFormerRecords(last->first);
}

void TellReplaced(const JobIdT& id, const StringC& name)
{
    const auto* const front = GUI::AppMgntC::GetFrontApp();
    if (front && front->IsProgram())
        ShowMessage(MSG::ReadAnew, name);
    if (const auto open = FindOpenJob(id); open && id == AppSystemInfoC::GetActiveJobId(JobHelperC::JUT_MeasJob))
        AskAboutReplaced()(&open->database);
}

// In the place of its former file. Who has seen that reads anew, as after a change by a program above
void Reopen(OpenJobT& job)
{
    const auto name = job.info.GetJobName();
    const bool wasMissing = job.database.GetAccessStatus() == ODM::AS_Closed;
    Open(job, job.info);
    const auto before = std::exchange(job.timeWhenPulled, 0);
    const bool isOther = before != 0 && before != job.database.GetFileTime();
    ContinueLastVersion(job);
    if (before != 0 && !isOther && !wasMissing)
        return; // the same card: nobody has seen the job go
    GUI::AppMgntC::Interrupt([=, id = job.GetId()] {
        if (const auto open = FindOpenJob(id))
            open->database.GetSubject().Notify();
        AppSystemInfoC::FollowJob(id);
        if (isOther)
            GUI::DesktopC::Post([=] { TellReplaced(id, name); });
    });
}
} // namespace

AskAboutReplacedT& AskAboutReplaced()
{
    static AskAboutReplacedT ask = [](ODM::DbDatabaseC*) {};
    return ask;
}

std::recursive_mutex& JobsMutex()
{
    static std::recursive_mutex mutex;
    return mutex;
}

void ConnectToJobs(ODM::DbConnectionC& connection, AppSystemInfoC::eDevicesT device)
{
    connection.SelectStorageType("Korvel_GeoDB4");
    connection.Connect(AppSystemInfoC::GetDatabasePath(device, 0).c_str(), [device] { return IsThere(device); });
}

bool IsReplaced(const OpenJobT& job)
{
    const bool isGone = job.database.GetAccessStatus() == ODM::AS_Closed || job.database.IsReplaced();
    return isGone && IsThere(job.device) && !ODM::DbTransactionC::Current();
}

OpenJobPtrT OpenJob(const ODM::DbDatabaseInfoC& job, AppSystemInfoC::eDevicesT device)
{
    const std::lock_guard lock(JobsMutex());
    auto& known = OpenJobs();
    std::erase_if(known, [](const auto& entry) { return entry.second.expired(); });
    if (const auto found = known.find({device, job.GetDatabaseName()}); found != known.end()) {
        auto open = found->second.lock();
        if (IsReplaced(*open))
            Reopen(*open);
        return open;
    }
    auto opened = std::make_shared<OpenJobT>();
    opened->device = device;
    Open(*opened, job);
    // It may have been known by its name only.
    auto& entry = known[opened->GetId()];
    if (auto open = entry.lock())
        return open;
    entry = opened;
    return opened;
}

OpenJobPtrT FindOpenJob(const JobIdT& id)
{
    return FindWhere([&](const OpenJobT& job) { return job.GetId() == id; });
}

OpenJobPtrT FindOpenJob(const ODM::DbDatabaseC* database)
{
    return FindWhere([&](const OpenJobT& job) { return &job.database == database; });
}

OpenJobPtrT FindOpenJob(const ODM::DbRefAnyC& record)
{
    return FindWhere([&](const OpenJobT& job) { return job.database.Has(record); });
}

JobPtrC::JobPtrC(ODM::DbDatabaseC* job)
{
    if (const auto open = job ? FindOpenJob(job) : nullptr)
        m_poDatabase = {open, job};
    else
        m_poDatabase = {std::shared_ptr<void>(), job};
}

void TellNotOpened(const StringC& jobName, AppSystemInfoC::eDevicesT device)
{
    const auto failure = std::exchange(s_oFailure, std::nullopt);
    constexpr auto Error = GUI::MessageDialogC::MT_Error;
    if (!IsThere(device))
        ShowMessage(MSG::JobOnMissingCard, jobName);
    else if (failure && failure->GetKind() == ODM::DbErrorC::EK_Damaged)
        ShowMessage(MSG::JobDamaged, jobName);
    else if (failure)
        ShowMessageBox(Error, MSG::JobNotOpened.number,
                       MsgInfoC(UTL::Format(RSC::LoadTxt(0, TXT::JobNotOpened), jobName) + L" " +
                                DBErrorMsgInfoC(*failure).GetText(Error, MSG::JobNotOpened.number)));
    else
        ShowMessage(MSG::JobNotOpened, jobName);
}

bool TellIfDamaged(OpenJobT& job)
{
    if (!job.database.IsDamaged())
        return false;
    job.isDamageTold = true;
    ShowMessage(MSG::JobDamaged, job.info.GetJobName());
    return true;
}

void TellOfDamagedJobs()
{
    for (const auto& job : GetOpenJobs()) {
        if (!job->isDamageTold)
            TellIfDamaged(*job);
    }
    for (const auto& file : ODM::DbConnectionC::TakeForeignLogs())
        ShowMessage(MSG::JobLogSetAside, UTL::FromUtf8(file));
}

void FollowCardOfJobs()
{
    for (const auto& job : GetOpenJobs()) {
        if (!IsThere(job->device)) {
            if (job->timeWhenPulled != 0)
                continue;             // heard before, or another card was in
            job->database.EmptyLog(); // and closes the file
            if (const auto time = job->database.GetFileTime()) {
                job->timeWhenPulled = time;
                job->versions[job->database.GetOpening()] = {time, ReadNewestPoint(job->database)};
            }
            continue;
        }
        if (!IsReplaced(*job))
            continue;
        try {
            OpenJob(job->info, job->device);
        } catch (const ODM::DbErrorC& error) {
            UTL_LOG_EXCEPTION(error.GetKind(), error.GetErrorString());
        }
    }
}

void EmptyLogsOfJobs()
{
    for (const auto& job : GetOpenJobs())
        job->database.EmptyLog();
}
} // namespace ABL
