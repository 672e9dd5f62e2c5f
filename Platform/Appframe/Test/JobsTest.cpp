#include "Appframe/Codes/Codes.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Jobs/OpenJob.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/MeasResults.h"
#include "Appframe/Measuring/PointId.h"
#include "Appframe/Measuring/SurveyModel.h"
#include "Appframe/Settings/AppConfig.h"
#include "Appframe/Settings/ApplicationLog.h"
#include "Baselink/Files/Archive.h"
#include "Baselink/Files/File.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbCode.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbGenericResult.h"
#include "Jobstore/DbJob.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/DbRecord.h"
#include "Screenkit/Config.h"
#include "Shapecalc/Polycurve.h"
#include "Unitswap/Test/TestUtm.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <numbers>

namespace {
using ABL::AppSystemInfoC;
using ABL::JobHelperC;
constexpr auto Memory = AppSystemInfoC::DEV_Internal;

class Jobs : public testing::Test {
protected:
    // Without jobs, and without the ids of the last run
    Jobs()
    {
        for (const auto device : {AppSystemInfoC::DEV_Internal, AppSystemInfoC::DEV_Card})
            std::filesystem::remove_all(AppSystemInfoC::GetDatabasePath(device, 0));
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
            SDI::PositionC position(SDI::LOCAL_GRID, {north, east, height});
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

    // Another screen takes the running id while individual ones are shown.
    ASSERT_TRUE(ids.TogglePointIdMode());
    Measure(L"B10", 0, 0, 0);
    ASSERT_TRUE(ids.TogglePointIdMode());
    EXPECT_EQ(model->GetPointId(), L"B11");
}

TEST_F(Jobs, EachCountsItsPointsByItself)
{
    const auto store = [](const StringC& typed = {}) {
        const UTL::RefPtrC<ABL::PointIdModelC> model(new ABL::PointIdModelC);
        ABL::IdGeneratorC ids(ABL::IdGeneratorC::TC_Survey, model.Get());
        ids.GenerateFirstPointId();
        if (!typed.empty())
            model->SetPointId(typed);
        ids.GenerateNextPointIdBeforeStore(nullptr);
        const auto id = ids.GetCurrentPtID();
        Measure(id, 0, 0, 0);
        ids.GenerateNextPointIdAfterStore();
        return id;
    };
    const auto bridge = Create(L"Bridge"), plot = Create(L"Plot");
    const auto use = [](const ODM::DbDatabaseInfoC& job) {
        ASSERT_TRUE(AppSystemInfoC::SetActiveJob(JobHelperC::JUT_MeasJob, job, Memory));
    };
    use(bridge);
    EXPECT_EQ(store(L"P150"), L"P150");
    EXPECT_EQ(store(), L"P151");
    use(plot);
    EXPECT_EQ(store(), L"1");
    EXPECT_EQ(store(), L"2");
    use(bridge);
    EXPECT_EQ(store(), L"P152");
}

// More than one question's worth; a deleted point gives its id back.
TEST_F(Jobs, TheNextIdIsTheFirstFreeOneAmongMany)
{
    auto* const job = CreateMeasJob();
    ABL::TransactionManagerC::RunWrite([job] {
        for (int i = 1; i <= 700; ++i) {
            const ODM::DbAbstractPointRefC owner(ODM::DbAbstractPointC::CreateAbstractPoint(job));
            owner->SetPointId(std::to_wstring(i));
            const ODM::DbTechnicalPointRefC point(ODM::DbTechnicalPointC::CreateTechnicalPoint(job));
            point->SetAbstractPoint(owner);
            if (i == 620)
                point->ModifyStatus(ODM::DbTechnicalPointC::TPS_Deleted, 0);
            const ODM::DbFeatureRefC line(ODM::DbFeatureC::CreateFeature(job));
            line->SetFeatureId(L"LINE" + std::to_wstring(i));
        }
        return true;
    });
    ABL::IdGeneratorC points(ABL::IdGeneratorC::TC_Survey), lines(ABL::IdGeneratorC::TC_Line);
    ASSERT_TRUE(points.GenerateFirstPointId() && lines.GenerateFirstPointId());
    EXPECT_EQ(points.GetCurrentPtID(), L"620");
    EXPECT_EQ(lines.GetCurrentPtID(), L"LINE701");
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
    StringC withoutFormat;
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
        withoutFormat = ABL::FormatApplicationLog(*application);
        return true;
    });
    EXPECT_EQ(log, L"By Ann\n101: 200.000 m 100.000 m 30.000 m\nEnd {open");
    EXPECT_EQ(withoutFormat, L"Operator = Ann\nPoints (E N H):\n101 200.000 m 100.000 m 30.000 m\n\n");
}

// PROJ's place in UTM zone 32, and none while there is no coordinate system
TEST_F(Jobs, ALogFileHasPointsOfGnssInTheGrid)
{
    constexpr double DEGREE = std::numbers::pi / 180;
    auto* const job = CreateMeasJob();
    const auto log = [&] {
        StringC text;
        ABL::TransactionManagerC::RunWrite([&] {
            const ODM::DbTechnicalPointRefC point(ODM::DbTechnicalPointC::CreateTechnicalPoint(job));
            point->SetAbstractPoint(ODM::DbAbstractPointC::CreateAbstractPoint(job));
            point->SetPosition({SDI::WGS84_GEODETIC, {47.4 * DEGREE, 9.6 * DEGREE, 452.1}});
            const ODM::DbApplicationRefC run(ODM::DbApplicationC::CreateApplication(job));
            const ODM::DbPointResultRefC result(ODM::DbPointResultC::CreatePointResult(job));
            result->SetApplication(run);
            result->SetTechnicalPoint(point);
            text = ABL::FormatApplicationLog(L"{points}{E} {N} {H}{end}", *run);
            return true;
        });
        return text;
    };
    EXPECT_EQ(log(), L"----- ----- -----");
    CVT::UseUtm32();
    EXPECT_EQ(log(), L"545273.726 m 5249790.716 m 452.100 m");
    CVT::SetActiveTransformationSet({});
}

TEST_F(Jobs, ARunStandsOnceInTheLogFileWhateverIsWrittenBehindIt)
{
    auto* const job = CreateMeasJob();
    const std::filesystem::path folder = ABL::AppSystemInfoC::GetDatabasePath(ABL::AppSystemInfoC::DEV_Internal, 0);
    const auto read = [&] {
        std::string text;
        BSS::BIO::LoadFile(folder / "run.txt", text);
        return text;
    };
    std::ofstream(folder / "points.frt") << "Points:{points}\n {id}{end}.\n";
    std::ofstream(folder / "run.txt") << "Before\n";
    ABL::AppConfigModelC config;
    config.SetLogFileGen(true);
    config.SetLogFileName(L"run.txt");
    config.SetFormatFileName(L"points.frt");
    config.SetLogFilePath(folder.wstring());
    config.SetFormatFilePath(folder.wstring());

    ODM::DbApplicationRefC run;
    const auto store = [&](const StringC& id) {
        const auto point = Measure(id, 100, 200, 30);
        ABL::TransactionManagerC::RunWrite([&] {
            if (run.IsNull())
                run = ODM::DbApplicationRefC(ODM::DbApplicationC::CreateApplication(job));
            ODM::DbPointResultRefC result(ODM::DbPointResultC::CreatePointResult(job));
            result->SetApplication(run);
            result->SetTechnicalPoint(point);
            return true;
        });
        config.UpdateLogfile(job, run);
    };
    store(L"1");
    EXPECT_EQ(read(), "Before\nPoints: 1.\n");
    std::ofstream(folder / "run.txt", std::ios::app) << "Behind\n";
    store(L"2");
    EXPECT_EQ(read(), "Before\nPoints: 1 2.\nBehind\n");

    // Somebody has emptied the file.
    std::filesystem::remove(folder / "run.txt");
    store(L"3");
    EXPECT_EQ(read(), "Points: 1 2 3.\n");

    const ODM::DbApplicationRefC record = run;
    ABL::TransactionManagerC::RunWrite([&] {
        run.DeleteObject();
        return true;
    });
    EXPECT_TRUE(config.CompleteLogfile(job, record));
    EXPECT_EQ(read(), "");
}

// Though the record holds plain numbers
TEST_F(Jobs, ALogFileHasEachValueInTheUsersUnit)
{
    struct RecordT : ODM::DbRecordC {
        PlainLengthT Offset{this, "_Offset"};
        IndexedT<PlainLengthT> Side{this, "_Side%dLength"};
        KeyT<double> Surface{this, "_Surface", ODM::ShownAsT::Area};
        AngleT Turn{this, "_Turn"};
        AzimuthT Course{this, "_Course"};
        KeyT<double> Slope{this, "_Slope", ODM::ShownAsT::Grade};
        KeyT<double> Factor{this, "_Factor"};
    };
    auto* const job = CreateMeasJob();
    auto& config = *GUI::ConfigC::Instance();
    config.SetUnitDistance(GUI::UnitDistanceC::IntFoot);
    config.SetFormatAngleHoriz(GUI::ConfigC::SouthAzimuth);
    StringC log;
    ABL::TransactionManagerC::RunWrite([&] {
        ODM::DbApplicationRefC application(ODM::DbApplicationC::CreateApplication(job));
        RecordT record;
        record.AttachApplSettings(application.Ptr());
        record.Offset = 0.3048;
        record.Side[2] = -3.048;
        record.Surface = 0.3048 * 0.3048;
        record.Turn = std::numbers::pi / 4;
        record.Course = std::numbers::pi / 4;
        record.Slope = std::atan(0.5);
        record.Factor = 0.9996;
        log = ABL::FormatApplicationLog(*application);
        return true;
    });
    config.SetUnitDistance(GUI::UnitDistanceC::Metre);
    config.SetFormatAngleHoriz(GUI::ConfigC::NorthAzimuth);
    EXPECT_EQ(log, L"Course = 250.0000 g\nFactor = 0.999600\nOffset = 1.000 fi\nSide2 Length = -10.000 fi\n"
                   L"Slope = 1:2.000\nSurface = 1.00 ft²\nTurn = 50.0000 g\n\n");
}

// Stores points; the measurement that goes with them may fail.
class ResultsC : public ABL::MeasResultsC {
public:
    bool m_bMeasurementFails = false;
    std::function<void()> m_fnAfterCommit = [] {};

protected:
    bool StoreMeasData(ODM::DbTechnicalPointC*, bool) override { return !m_bMeasurementFails; }
    void OnStoreFinished() override { m_fnAfterCommit(); }
};

class Storing : public Jobs {
protected:
    Storing()
    {
        m_poModel->SetPointId(L"101");
        m_poModel->SetPosition({SDI::LOCAL_GRID, {4800000.5, 600000.25, 450}});
        m_oResults.SetModel(m_poModel.Get());
        m_oResults.SetApplicationSource(SDI::PositionC::CS_Survey);
    }

    static unsigned long CountPoints(ODM::DbDatabaseC* job)
    {
        unsigned long count = 0;
        ABL::TransactionManagerC::RunRead([&] {
            count = ODM::DbTechnicalPointExtentC(job).GetCount();
            return true;
        });
        return count;
    }

    ODM::DbDatabaseC* const m_poJob = CreateMeasJob();
    UTL::RefPtrC<ABL::SurveyModelC> m_poModel{new ABL::SurveyModelC};
    ResultsC m_oResults;
};

TEST_F(Storing, APointTakesItsCodeAnnotationsAndResultAlong)
{
    ODM::DbApplicationRefC application;
    ABL::TransactionManagerC::RunWrite([&] {
        application = ODM::DbApplicationC::CreateApplication(m_poJob);
        return true;
    });
    m_oResults.SetApplication(application);
    m_poModel->SetCodeValue(L"TREE", 3);
    m_poModel->SetAnnotation(1, L"old oak");
    ODM::DbPointResultC result;
    result.SetRoleName("measured");
    m_poModel->SetPointResult(result);

    ASSERT_TRUE(m_oResults.Store());
    EXPECT_EQ(m_poModel->GetPointRef(), m_oResults.GetTechPointRef());
    EXPECT_EQ(m_poModel->GetPointResult(), nullptr);
    ABL::TransactionManagerC::RunRead([&] {
        const auto& point = *m_oResults.GetTechPointRef();
        EXPECT_EQ(point.GetAbstractPoint()->GetPointId(), L"101");
        EXPECT_EQ(point.GetPosition().GetEast(), 600000.25);
        EXPECT_EQ(point.GetCoordinateClass(), SDI::PositionC::CC_Measured);
        EXPECT_EQ(point.GetPosition().GetCoordinateSourcePos(), SDI::PositionC::CS_Survey);
        const auto code = ODM::Each(point.GetAbstractPoint()->GetCodeInstanceSet()).GetElement();
        EXPECT_EQ(code->GetDescriptor()->GetCodeId(), L"TREE");
        ODM::DbTechnicalPointGenResultAccessorC annotations;
        annotations.AttachTechPointGenResult(m_oResults.GetTechPointRef().Ptr());
        EXPECT_EQ(annotations.GetPointAnnotation(0), L"old oak");
        EXPECT_EQ(m_oResults.GetPointResultRef()->GetRoleName(), "measured");
        EXPECT_EQ(m_oResults.GetPointResultRef()->GetApplication(), application);
        return true;
    });
}

TEST_F(Storing, ACodeLikeANumberIsThatCode)
{
    const auto add = [&](const StringC& id) {
        return ABL::DBCommonFunctionsC::GetCode(id, ODM::DbCodeDescriptorC::IU_LineCode, true, m_poJob, false);
    };
    const auto kerb = add(L"KERB");
    const auto code = add(L"#" + std::to_wstring(kerb.GetUniqueId()));
    m_poModel->SetCodeValue(L"#" + std::to_wstring(kerb.GetUniqueId()), ODM::DbCodeDescriptorC::IU_LineCode);
    m_poModel->SetCode(code);
    ASSERT_TRUE(m_oResults.Store());
    ODM::DbTransactionC transaction;
    transaction.Begin(false, true);
    EXPECT_EQ(ABL::CodesStoreC::GetCodeInstance(m_oResults.GetTechPointRef())->GetDescriptor(), code);
}

TEST_F(Storing, APointMeasuredAgainKeepsItsCodeAndTheNextHasTheOneBefore)
{
    ODM::DbCodeDescriptorRefC tree;
    ABL::TransactionManagerC::RunWrite([&] {
        tree = ODM::DbCodeDescriptorC::CreateCodeDescriptor(m_poJob);
        tree->SetCodeId(L"TREE");
        tree->SetIntendedUse(ODM::DbCodeDescriptorC::IU_PointCode);
        const ODM::DbCodeAttributeDescriptorRefC species(
            ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(m_poJob));
        species->SetCodeDescriptor(tree);
        species->SetAttrDescrName(L"Species");
        return true;
    });
    const auto store = [&](const StringC& id) {
        m_poModel->SetPointId(id);
        ASSERT_TRUE(m_oResults.Store());
    };
    const auto codeOf = [&](const StringC& id) {
        StringC text;
        ABL::TransactionManagerC::RunRead([&] {
            const auto code = ABL::CodesStoreC::GetCodeInstance(ABL::DBCommonFunctionsC::GetMain(id, m_poJob));
            text = code.IsNull() ? L"-" : code->GetDescriptor()->GetCodeId();
            for (const auto& value : ABL::CodesStoreC::GetAttributeValues(code))
                text += L" " + value;
            return true;
        });
        return text;
    };
    store(L"CORNER");
    m_poModel->SetCode(tree);
    m_poModel->SetCodeAttributeValue(L"Oak", 1);
    store(L"T1");
    m_poModel->SetCodeAttributeValue(L"Fir", 1);
    store(L"T2");
    m_poModel->SetCodeValue(L"POLE", ODM::DbCodeDescriptorC::IU_PointCode);
    store(L"P1");

    m_poModel->SetPointId(L"T1");
    EXPECT_EQ(m_poModel->GetCodeValue(), L"TREE");
    EXPECT_EQ(m_poModel->GetCodeAttributeValue(1), L"Oak");
    store(L"T1");
    store(L"CORNER");
    store(L"P2");
    EXPECT_EQ(codeOf(L"T1"), L"TREE Oak");
    EXPECT_EQ(codeOf(L"T2"), L"TREE Fir");
    EXPECT_EQ(codeOf(L"CORNER"), L"-");
    EXPECT_EQ(codeOf(L"P2"), L"POLE");

    // Another code needs the user's word.
    for (const bool isConfirmed : {false, true}) {
        m_poModel->SetPointId(L"T2");
        m_poModel->SetCodeValue(L"POLE", ODM::DbCodeDescriptorC::IU_PointCode);
        m_poModel->SetConfirmed({.replacesCode = isConfirmed});
        store(L"T2");
        EXPECT_EQ(codeOf(L"T2"), isConfirmed ? L"POLE" : L"TREE Fir");
        store(L"P3");
    }
}

TEST_F(Storing, LineworkBeginsAndEndsALineAndHoldsForOnePointLikeAnAnnotation)
{
    using M = ABL::SurveyModelC;
    m_poModel->SetLineAreaId(L"Quay");
    m_poModel->SetAnnotation(2, L"bollard");
    std::vector<StringC> notes;
    for (double north = 0; const auto linework : {M::LW_BeginLine, M::LW_None, M::LW_EndLine, M::LW_None}) {
        if (linework != M::LW_None)
            m_poModel->SetLineworkValue(linework);
        m_poModel->SetPointId(std::to_wstring(north += 10));
        m_poModel->SetPosition({SDI::LOCAL_GRID, {north, 0, 0}});
        ASSERT_TRUE(m_oResults.Store());
        ODM::DbTransactionC transaction;
        transaction.Begin();
        ODM::DbTechnicalPointGenResultAccessorC record;
        record.AttachTechPointGenResult(m_oResults.GetTechPointRef().Ptr());
        notes.push_back(record.GetLineworkFlag() + record.GetPointAnnotation(1));
    }
    EXPECT_EQ(notes, (std::vector<StringC>{L"Begin Linebollard", L"", L"End Line", L""}));
    EXPECT_EQ(m_poModel->GetLastAnnotation(2), L"bollard");
    ODM::DbTransactionC transaction;
    transaction.Begin(false, true);
    const auto line = ABL::DBCommonFunctionsC::CheckIfFeatureExistsRef(L"Quay", m_poJob, false)->GetGeometry();
    EXPECT_EQ(dynamic_cast<const GMP::PolycurveC&>(*line).GetLength(), 20);
}

TEST_F(Storing, NothingStaysOfAPointWhoseMeasurementCannotBeStored)
{
    ASSERT_TRUE(m_oResults.Store());
    const auto stored = m_oResults.GetTechPointRef();
    m_oResults.m_bMeasurementFails = true;
    m_poModel->SetPointId(L"102");
    EXPECT_FALSE(m_oResults.Store());
    EXPECT_EQ(CountPoints(m_poJob), 1u);
    EXPECT_EQ(m_oResults.GetTechPointRef(), stored);
}

// Whenever the power fails, the point that is there has its mean.
TEST_F(Storing, APointIsNeverInTheJobWithoutItsMean)
{
    m_oResults.SetPointAveragingAllowed(true);
    ASSERT_TRUE(m_oResults.Store());
    double north = 0;
    m_oResults.m_fnAfterCommit = [&] {
        ABL::TransactionManagerC::RunRead([&] {
            const auto mean = ABL::DBCommonFunctionsC::GetMain(L"101", m_poJob);
            north = mean->GetPosition().GetNorth();
            return true;
        });
    };
    m_poModel->SetPosition({SDI::LOCAL_GRID, {4800000.52, 600000.25, 450}});
    ASSERT_TRUE(m_oResults.Store());
    EXPECT_NEAR(north, 4800000.51, 1e-6);
}

TEST_F(Storing, NeedsAnIdAndAJob)
{
    m_poModel->SetPointId(L"");
    EXPECT_FALSE(m_oResults.Store());
    EXPECT_EQ(CountPoints(m_poJob), 0u);
}

TEST_F(Storing, RepeatedMeasurementsOfAnIdAreAveraged)
{
    m_oResults.SetPointAveragingAllowed(true);
    ASSERT_TRUE(m_oResults.Store());
    m_poModel->SetPosition({SDI::LOCAL_GRID, {4800000.52, 600000.25, 450}});
    ASSERT_TRUE(m_oResults.Store());
    EXPECT_EQ(m_oResults.GetAveraging().GetHelper().GetNumOfPoints(true), 2);
    ABL::TransactionManagerC::RunRead([&] {
        EXPECT_NEAR(m_oResults.GetAveraging().GetHelper().GetAveragePoint()->GetPosition().GetNorth(), 4800000.51,
                    1e-6);
        return true;
    });
}
} // namespace
