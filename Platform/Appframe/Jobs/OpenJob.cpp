#include "Appframe/Jobs/OpenJob.h"

#include "Appframe/Shell/Message.h"
#include "Jobstore/DbError.h"
#include "Jobstore/DbJob.h"
#include "Registry/Messages.h"

namespace ABL {
namespace {
using KeyT = std::pair<AppSystemInfoC::eDevicesT, std::string>;

std::map<KeyT, std::weak_ptr<OpenJobT>>& OpenJobs()
{
    static std::map<KeyT, std::weak_ptr<OpenJobT>> jobs;
    return jobs;
}

thread_local bool s_bFailedForDamage = false;

// The job's entry in the folder: callers may know its name only.
ODM::DbDatabaseInfoC CompleteInfo(const ODM::DbDatabaseInfoC& job, const ODM::DbConnectionC& connection)
{
    for (const auto& entry : connection.ListDatabases()) {
        const bool isJob = job.GetDatabaseName().empty() ? entry.info.GetJobName() == job.GetJobName()
                                                         : entry.info.GetDatabaseName() == job.GetDatabaseName();
        if (isJob)
            return entry.info;
    }
    return job;
}
} // namespace

std::recursive_mutex& JobsMutex()
{
    static std::recursive_mutex mutex;
    return mutex;
}

void ConnectToJobs(ODM::DbConnectionC& connection, AppSystemInfoC::eDevicesT device)
{
    connection.SelectStorageType("Korvel_GeoDB4");
    connection.Connect(AppSystemInfoC::GetDatabasePath(device, 0).c_str());
}

OpenJobPtrT OpenJob(const ODM::DbDatabaseInfoC& job, AppSystemInfoC::eDevicesT device)
{
    const std::lock_guard lock(JobsMutex());
    s_bFailedForDamage = false;
    auto& known = OpenJobs();
    std::erase_if(known, [](const auto& entry) { return entry.second.expired(); });
    if (const auto found = known.find({device, job.GetDatabaseName()}); found != known.end())
        return found->second.lock();

    ODM::DbConnectionC connection;
    ConnectToJobs(connection, device);
    const auto info = CompleteInfo(job, connection);
    auto& entry = known[{device, info.GetDatabaseName()}];
    if (auto open = entry.lock())
        return open;
    const auto opened = std::make_shared<OpenJobT>();
    opened->info = info;
    opened->device = device;
    opened->database.UseConnection(&connection);
    try {
        opened->database.Open(info);
    } catch (const ODM::DbErrorC& error) {
        s_bFailedForDamage = error.GetKind() == ODM::DbErrorC::EK_Damaged;
        throw;
    }
    entry = opened;
    return opened;
}

void TellNotOpened(const StringC& jobName)
{
    if (std::exchange(s_bFailedForDamage, false))
        ShowMessage(MSG::JobDamaged, jobName);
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
    std::vector<OpenJobPtrT> jobs;
    {
        const std::lock_guard lock(JobsMutex());
        for (const auto& entry : OpenJobs())
            jobs.push_back(entry.second.lock());
    }
    for (const auto& job : jobs) {
        if (job && !job->isDamageTold)
            TellIfDamaged(*job);
    }
}
} // namespace ABL
