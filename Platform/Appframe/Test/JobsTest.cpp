#include "Appframe/ApplicationLog.h"
#include "Appframe/JobHelper.h"
#include "Appframe/MeasResults.h"
#include "Appframe/OpenJob.h"
#include "Appframe/PointId.h"
#include "Appframe/TransactionManager.h"
#include "Baselink/Archive.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbGenericResult.h"
#include "Jobstore/DbJob.h"
#include "Jobstore/DbPoint.h"

#include <filesystem>
#include <gtest/gtest.h>

namespace {
using ABL::AppSystemInfoC;
using ABL::JobHelperC;
constexpr auto Memory = AppSystemInfoC::DEV_Internal;

class Jobs : public testing::Test {
protected:
    // Without jobs, and without the ids of the last run
    Jobs()
    {
        std::filesystem::remove_all(AppSystemInfoC::GetDatabasePath(Memory, 0));
        CPI::SystemArchiveC(0, 143, 1).Store();
    }
    ~Jobs() override { AppSystemInfoC::Release(true); }

    static ODM::DbDatabaseInfoC Create(const StringC& name)
    {
        ODM::DbConnectionC connection;
        ABL::ConnectToJobs(connection, Memory);
        ODM::DbDatabaseInfoC job;
        job.SetJobName(name);
        connection.CreateDatabase(job);
        return job;
    }

    ODM::DbDatabaseC* CreateMeasJob()
    {
        EXPECT_TRUE(AppSystemInfoC::SetActiveJob(JobHelperC::JUT_MeasJob, Create(L"Bridge"), Memory));
        return AppSystemInfoC::GetMeasJobDatabase(false);
    }

    // A measured point of the measurement job
    static ODM::DbTechnicalPointRefC Measure(const StringC& id, double north, double east, double height)
    {
        auto* const job = AppSystemInfoC::GetMeasJobDatabase(false);
        ODM::DbTechnicalPointRefC point;
        ABL::TransactionManagerC::RunWrite([&] {
            ODM::DbAbstractPointRefC owner(ODM::DbAbstractPointC::CreateAbstractPoint(job));
            owner->SetPointId(id);
            point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
            point->SetAbstractPoint(owner);
            SDI::PositionC position({3, 1, 2}, {north, east, height});
            position.SetCoordinateClass(SDI::PositionC::CC_Measured);
            point->SetPosition(position);
            return true;
        });
        return point;
    }
};

TEST_F(Jobs, TheChosenJobIsActiveAgainAfterARestart)
{
    CreateMeasJob();
    AppSystemInfoC::Release(true);
    EXPECT_EQ(AppSystemInfoC::GetMeasJobDatabase(true), nullptr);
    ASSERT_TRUE(AppSystemInfoC::GetMeasJobDbInfo());
    EXPECT_EQ(AppSystemInfoC::GetMeasJobDbInfo()->GetJobName(), L"Bridge");
    EXPECT_TRUE(AppSystemInfoC::GetMeasJobDatabase(false));
}

TEST_F(Jobs, TheOldJobStaysWhenTheNewOneCannotBeOpened)
{
    auto* const before = CreateMeasJob();
    ODM::DbDatabaseInfoC missing;
    missing.SetDatabaseName("nowhere");
    EXPECT_FALSE(AppSystemInfoC::SetActiveJob(JobHelperC::JUT_MeasJob, missing, Memory));
    EXPECT_EQ(AppSystemInfoC::GetMeasJobDatabase(true), before);
}

TEST_F(Jobs, WhoOpensTheSameJobGetsTheSameDatabase)
{
    auto* const active = CreateMeasJob();
    JobHelperC byName;
    JobHelperC byUsage;
    EXPECT_EQ(byName.Open(L"Bridge", Memory), active);
    EXPECT_EQ(byUsage.Open(JobHelperC::JUT_MeasJob), active);

    AppSystemInfoC::SetActiveJob(JobHelperC::JUT_MeasJob, Create(L"Tunnel"), Memory);
    EXPECT_EQ(byUsage.GetDatabase()->GetAccessStatus(), ODM::AS_ReadWrite);
    EXPECT_NE(byName.Open(JobHelperC::JUT_MeasJob), active);
    EXPECT_EQ(AppSystemInfoC::GetMeasJobCount(), 2u);
    EXPECT_FALSE(byName.Open(L"Road", Memory));
}

TEST_F(Jobs, ProposedPointIdsAreFree)
{
    CreateMeasJob();
    Measure(L"1", 0, 0, 0);
    Measure(L"2", 0, 0, 0);
    const auto model = UTL::MakeRef<ABL::PointIdModelC>();
    ABL::IdGeneratorC ids(ABL::IdGeneratorC::TC_Survey, model.Get());
    ASSERT_TRUE(ids.GenerateFirstPointId());
    EXPECT_EQ(model->GetPointId(), L"3");

    // An individual id in between leaves the running ones where they were.
    ASSERT_TRUE(ids.TogglePointIdMode());
    model->SetPointId(L"WELL");
    ASSERT_TRUE(ids.GenerateNextPointIdBeforeStore());
    Measure(L"WELL", 0, 0, 0);
    ASSERT_TRUE(ids.GenerateNextPointIdAfterStore());
    EXPECT_EQ(model->GetPointId(), L"3");

    // What the user types is where the ids go on.
    model->SetPointId(L"B09");
    ASSERT_TRUE(ids.GenerateNextPointIdBeforeStore());
    Measure(L"B09", 0, 0, 0);
    ASSERT_TRUE(ids.GenerateNextPointIdAfterStore());
    EXPECT_EQ(model->GetPointId(), L"B10");
}

TEST_F(Jobs, MeasurementsOfOnePointAreAveragedWithinTheJobsLimits)
{
    auto* const job = CreateMeasJob();
    ABL::TransactionManagerC::RunWrite([job] {
        job->GetJobObject()->SetAveragingLimitPos(0.05);
        job->GetJobObject()->SetAveragingLimitHgt(0.05);
        return true;
    });
    Measure(L"101", 4800000.010, 600000.000, 450.000);
    ABL::AverageHelperC average(L"101", job);
    EXPECT_FALSE(average.EnoughPointsForAveraging());
    Measure(L"101", 4800000.030, 600000.020, 450.010);
    EXPECT_TRUE(average.EnoughPointsForAveraging());

    bool exceeded = true;
    EXPECT_TRUE(average.CalculateAverage(exceeded));
    EXPECT_FALSE(exceeded);
    EXPECT_TRUE(average.GetAveragePoint().IsNull());
    ASSERT_TRUE(average.UpdateAverage());
    ABL::TransactionManagerC::RunRead([&] {
        const auto& mean = average.GetAveragePoint()->GetPosition();
        EXPECT_NEAR(mean.GetNorth(), 4800000.020, 1e-6);
        EXPECT_NEAR(mean.GetEast(), 600000.010, 1e-6);
        EXPECT_NEAR(mean.GetHeight(), 450.005, 1e-6);
        EXPECT_EQ(mean.GetCoordinateClass(), SDI::PositionC::CC_Averaged);
        return true;
    });

    const auto wrong = Measure(L"101", 4800000.400, 600000.000, 450.000);
    EXPECT_TRUE(average.CalculateAverage(exceeded));
    EXPECT_TRUE(exceeded);
    ABL::TransactionManagerC::RunWrite([&] {
        wrong->ModifyAveragingStatus(1, 0);
        return true;
    });
    EXPECT_TRUE(average.CalculateAverage(exceeded));
    EXPECT_FALSE(exceeded);
    EXPECT_EQ(average.GetNumOfPoints(true), 2);
    EXPECT_EQ(average.GetNumOfPoints(false), 3);
}

TEST_F(Jobs, ALogFileSaysWhatItsFormatAsksFor)
{
    auto* const job = CreateMeasJob();
    const auto point = Measure(L"101", 100, 200, 30);
    StringC log;
    ABL::TransactionManagerC::RunWrite([&] {
        ODM::DbApplicationRefC application(ODM::DbApplicationC::CreateApplication(job));
        ODM::DbGenericResultAccessorC settings;
        settings.AttachApplSettings(application.Ptr());
        settings.GetGenericResult()->FW_setVariantIntern("Operator", {ODM::DbVariantC::VT_WString, L"Ann"});
        ODM::DbPointResultRefC result(ODM::DbPointResultC::CreatePointResult(job));
        result->SetApplication(application);
        result->SetTechnicalPoint(point);
        log = ABL::FormatApplicationLog(L"By {Operator}{Missing}\n{points}\n{id}: {E} {N} {H}\n{end}\nEnd {open",
                                        *application);
        return true;
    });
    EXPECT_EQ(log, L"By Ann\n101: 200.000 100.000 30.000\nEnd {open");
}
} // namespace
