#include "Appframe/Jobs/JobHelper.h"

#include "Appframe/Jobs/OpenJob.h"
#include "Jobstore/DbError.h"
#include "Jobstore/DbJob.h"
#include "Toolbox/Log.h"
#include "Toolbox/Observer.h"

namespace ABL {
namespace {
std::vector<ODM::DbDatabaseInfoC> ListJobs(AppSystemInfoC::eDevicesT device)
{
    std::vector<ODM::DbDatabaseInfoC> jobs;
    try {
        ODM::DbConnectionC connection;
        ConnectToJobs(connection, device);
        for (const auto& entry : connection.ListDatabases())
            jobs.push_back(entry.info);
    } catch (const ODM::DbErrorC& error) {
        UTL_LOG_EXCEPTION(error.GetKind(), error.GetErrorString());
    }
    return jobs;
}

// The walk of GetFirstDatabaseInfo and GetNextDatabaseInfo
std::vector<ODM::DbDatabaseInfoC> s_vecWalk;
std::size_t s_unNext = 0;
} // namespace

JobHelperC::~JobHelperC() = default;

ODM::DbDatabaseC* JobHelperC::Open(int usage)
{
    Use(OpenActiveJob(usage));
    return GetDatabase();
}

ODM::DbDatabaseC* JobHelperC::Open(const ODM::DbDatabaseInfoC& job, AppSystemInfoC::eDevicesT device, long)
{
    try {
        Use(OpenJob(job, device));
    } catch (const ODM::DbErrorC& error) {
        UTL_LOG_EXCEPTION(error.GetKind(), error.GetErrorString());
        Close();
    }
    return GetDatabase();
}

ODM::DbDatabaseC* JobHelperC::Open(const StringC& jobName, AppSystemInfoC::eDevicesT device, long jobKind)
{
    ODM::DbDatabaseInfoC job;
    job.SetJobName(jobName);
    return Open(job, device, jobKind);
}

void JobHelperC::Use(std::shared_ptr<OpenJobT> job)
{
    m_poJob = std::move(job);
    m_poAttached = nullptr;
}

void JobHelperC::AttachDatabase(ODM::DbDatabaseC* database)
{
    Use(FindOpenJob(database));
    if (!m_poJob)
        m_poAttached = database;
}

void JobHelperC::Close()
{
    Use(nullptr);
}

ODM::DbDatabaseC* JobHelperC::GetDatabase() const
{
    return m_poJob ? &m_poJob->database : m_poAttached;
}

JobIdT JobHelperC::GetJobId() const
{
    return m_poJob ? m_poJob->GetId() : JobIdT();
}

const ODM::DbDatabaseInfoC* JobHelperC::GetDatabaseInfo() const
{
    return m_poJob ? &m_poJob->info : nullptr;
}

AppSystemInfoC::eDevicesT JobHelperC::GetDatabaseDevice() const
{
    return m_poJob ? m_poJob->device : AppSystemInfoC::DEV_None;
}

bool JobHelperC::DoesExist(const StringC& jobName, AppSystemInfoC::eDevicesT device, long subKind)
{
    return std::ranges::any_of(ListJobs(device), [&](const ODM::DbDatabaseInfoC& job) {
        return job.GetSubKind() == subKind && UTL::Compare(job.GetJobName(), jobName, true) == 0;
    });
}

bool JobHelperC::GetFirstDatabaseInfo(AppSystemInfoC::eDevicesT device, ODM::DbDatabaseInfoC& job)
{
    s_vecWalk = ListJobs(device);
    s_unNext = 0;
    return GetNextDatabaseInfo(job);
}

bool JobHelperC::GetNextDatabaseInfo(ODM::DbDatabaseInfoC& job)
{
    if (s_unNext >= s_vecWalk.size())
        return false;
    job = s_vecWalk[s_unNext++];
    return true;
}

void JobHelperC::ForceDatabaseInfoRefresh(AppSystemInfoC::eDevicesT)
{
    ODM::DbConnectionC::GetListSubject().Notify();
}
} // namespace ABL
