#include "Common/Veltrak/Projects/JobConfig.h"

#include "Appframe/Data/JobComboBox.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Jobstore/DbError.h"

namespace VK {
std::vector<DeviceT> GetDevices()
{
    std::vector<DeviceT> devices;
    for (const DeviceT device : {ABL::AppSystemInfoC::DEV_Internal, ABL::AppSystemInfoC::DEV_Card}) {
        if (ABL::AppSystemInfoC::GetAvailableDevices() & device)
            devices.push_back(device);
    }
    return devices;
}

std::optional<ODM::DbDatabaseInfoC> FindJob(const JobT& job, long subKind)
{
    if (job.name.empty() || std::ranges::count(GetDevices(), job.device) == 0)
        return std::nullopt;
    ABL::DatabaseListIteratorC jobs(job.device, 0, subKind);
    // Of several with the name its own file, else the one that took its place
    const bool isFound = jobs.SearchUnique(UTL::FromUtf8(job.file), false) || jobs.Search(job.name, false);
    return isFound ? std::optional(*jobs.GetDbDatabaseInfo()) : std::nullopt;
}

ABL::OpenJobPtrT OpenJob(const JobT& job, long subKind)
{
    constexpr unsigned long JOB_NOT_OPENED = 9977;
    try {
        const auto info = FindJob(job, subKind);
        return info ? ABL::OpenJob(*info, job.device) : nullptr;
    } catch (const ODM::DbErrorC& error) {
        ABL::ShowMessageBox(GUI::MessageDialogC::MT_Info, JOB_NOT_OPENED, ABL::DBErrorMsgInfoC(error));
        return nullptr;
    }
}

void JobConfigI::SetJob(const JobT& job)
{
    if (std::exchange(m_oJob, job) != job)
        Close();
}

bool JobConfigI::Open()
{
    m_poOpen = OpenJob(m_oJob, GetJobSubKind());
    return m_poOpen || m_oJob.name.empty();
}

StringC RoadJobConfigC::GetJobLabel() const
{
    return Text(T::RoadJob);
}

std::unique_ptr<DbJobInfoAccessorC> RoadJobConfigC::CreateJobInfoAccessor() const
{
    return std::make_unique<DbRoadJobInfoAccessorC>();
}
} // namespace VK
