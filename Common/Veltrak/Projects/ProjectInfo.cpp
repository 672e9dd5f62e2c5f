#include "Common/Veltrak/Projects/ProjectInfo.h"

#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Common/Veltrak/Projects/JobConfig.h"
#include "Common/Veltrak/Projects/ProjectManager.h"
#include "Common/Veltrak/Records/HeaderRecords.h"
#include "Common/Veltrak/Settings/ConfigModels.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Jobstore/DbApplication.h"

namespace VK {
namespace {
ODM::DbApplicationRefC FindRecord(ODM::DbDatabaseC& project)
{
    return ODM::DbApplicationExtentC(&project).SetupIterator().GetElement();
}

ODM::DbApplicationRefC CreateRecord(ODM::DbDatabaseC& job, unsigned long version)
{
    const ODM::DbApplicationC prototype(L"ApplVeltrak", ODM::DbApplicationC::AD_Calculation, APPL_Road);
    auto* const record = ODM::DbApplicationC::CreateApplication(&job, &prototype);
    const double now = GUI::EditTimeCtrlC::GetActualTime();
    record->SetVersion(version);
    record->SetCreationTime(now);
    record->SetModificationTime(now);
    return record;
}

JobT GetActiveJob(int usage)
{
    ABL::JobHelperC job;
    if (!job.Open(usage))
        return {};
    return {job.GetDatabaseInfo()->GetJobName(), job.GetDatabaseDevice(), job.GetJobId().file};
}
} // namespace

ProjectInfoC ProjectInfoC::OfActiveJobs()
{
    ProjectInfoC info;
    info.measJob = GetActiveJob(ABL::JobHelperC::JUT_MeasJob);
    info.dataJob = GetActiveJob(ABL::JobHelperC::JUT_DataJob);
    if (info.dataJob.name.empty())
        info.dataJob = info.measJob;
    return info;
}

ODM::DbApplicationRefC OpenProjectRecord(ODM::DbDatabaseC& project)
{
    const auto record = FindRecord(project);
    return record.IsNull() ? CreateRecord(project, 1) : record;
}

ProjectInfoC ProjectInfoC::Read(ODM::DbDatabaseC& project)
{
    const auto application = FindRecord(project);
    if (application.IsNull())
        return {};
    DbProjectInfoAccessorC record;
    record.AttachApplResult(application.Ptr());
    ProjectInfoC info{record.DataJob.Get(),  record.MeasJob.Get(), record.DTMJob.Get(), {},
                      record.LastUsedSetout, record.LastUsedAppl};
    for (const auto& config : Configs().GetConfigs()) {
        const auto design = config->GetJobConfig().CreateJobInfoAccessor();
        design->AttachApplResult(application.Ptr());
        info.designJobs[config->GetApplId()] = design->Job.Get();
    }
    return info;
}

void ProjectInfoC::Write(ODM::DbDatabaseC& project) const
{
    const auto application = OpenProjectRecord(project);
    DbProjectInfoAccessorC record;
    record.AttachApplResult(application.Ptr());
    record.DataJob = dataJob;
    record.MeasJob = measJob;
    record.DTMJob = dtmJob;
    if (lastApplId != 0) {
        record.LastUsedSetout = lastSetoutType;
        record.LastUsedAppl = lastApplId;
    }
    for (const auto& [applId, job] : designJobs) {
        const auto design = Configs().GetConfigByApplId(applId)->GetJobConfig().CreateJobInfoAccessor();
        design->AttachApplResult(application.Ptr());
        design->Job = job;
    }
}

ODM::DbDatabaseC* ProjectInfoC::GetDTMJobDatabase() const
{
    const bool isInForce = !dtmJob.name.empty() && GetActiveJob(ABL::JobHelperC::JUT_DTMJob) == dtmJob;
    return isInForce ? ABL::AppSystemInfoC::GetDTMJobDatabase(false) : nullptr;
}

void WriteJobNames(DbHeaderAccessorBaseC& header)
{
    const ProjectManagerC& projects = *ProjectManagerC::Instance();
    header.ProjectName = projects.GetProjectName();
    header.DtmJobName = projects.GetProjectInfo().dtmJob.name;
    const std::pair<unsigned long, RecordC::TextT*> keys[] = {
        {APPL_Road, &header.RoadJobName}, {APPL_Tunnel, &header.TunnelJobName}, {APPL_Rail, &header.RailJobName}};
    for (const auto& [applId, key] : keys) {
        if (auto* const config = Configs().GetConfigByApplId(applId); config && header.Carries(key))
            *key = config->GetJobConfig().GetJob().name;
    }
}

bool WriteRoadHeader()
{
    const auto job = OpenJob(ProjectManagerC::Instance()->GetProjectInfo().measJob, JOB_Points);
    ODM::DbApplicationRefC application;
    const auto write = [&] {
        application = CreateRecord(job->database, GetVersion().getVersionAsInt());
        DbHeaderAccessorBaseC header;
        header.AttachApplSettings(application.Ptr());
        WriteJobNames(header);
        return true;
    };
    if (!job || !ABL::TransactionManagerC::RunWrite(write))
        return false;
    auto* const settings = Configs().GetActiveRoadConfigModel();
    return !settings || settings->GenerateLogfile(&job->database, application);
}
} // namespace VK
