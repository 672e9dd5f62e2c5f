#include "Appframe/Jobs/OpenJob.h"

#include "Jobstore/DbError.h"
#include "Jobstore/DbJob.h"

namespace ABL {
namespace {
using KeyT = std::pair<AppSystemInfoC::eDevicesT, std::string>;

std::map<KeyT, std::weak_ptr<OpenJobT>>& OpenJobs()
{
    static std::map<KeyT, std::weak_ptr<OpenJobT>> jobs;
    return jobs;
}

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
    opened->database.Open(info);
    entry = opened;
    return opened;
}
} // namespace ABL
