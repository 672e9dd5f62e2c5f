#include "Common/StationBase/Test/TestJob.h"

void MakeTestJob(const StringC& name, ABL::AppSystemInfoC::eDevicesT device)
{
    ODM::DbConnectionC connection;
    ABL::ConnectToJobs(connection, device);
    ODM::DbDatabaseInfoC job;
    job.SetJobName(name);
    connection.CreateDatabase(job);
    EXPECT_TRUE(ABL::AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, job, device));

    ODM::DbTransactionC transaction;
    transaction.Begin();
    for (auto system : ODM::DbTransformationSetExtentC(ABL::AppSystemInfoC::GetCoordSysDatabase()).SetupIterator())
        system.DeleteObject();
    transaction.Commit();
    CVT::SetActiveTransformationSet({});
}

void RemoveTestJobs()
{
    std::filesystem::remove_all(ABL::AppSystemInfoC::GetDatabasePath(ABL::AppSystemInfoC::DEV_Internal, 0));
}
