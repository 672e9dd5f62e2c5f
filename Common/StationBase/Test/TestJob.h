#pragma once

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Jobs/OpenJob.h"
#include "Jobstore/DbCoordSystem.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbTransaction.h"
#include "Unitswap/Converter.h"

#include <filesystem>
#include <gtest/gtest.h>

// In the screen thread: an empty measurement job, the only one, and no coordinate system.
inline void MakeTestJob(const StringC& name, ABL::AppSystemInfoC::eDevicesT device = ABL::AppSystemInfoC::DEV_Internal)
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

// Before the instrument is switched on
inline void RemoveTestJobs()
{
    std::filesystem::remove_all(ABL::AppSystemInfoC::GetDatabasePath(ABL::AppSystemInfoC::DEV_Internal, 0));
}
