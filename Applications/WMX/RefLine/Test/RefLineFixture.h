#pragma once

#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Applications/WMX/RefLine/Config.h"
#include "Applications/WMX/Stakeout/StakeoutModel.h"
#include "Common/Samples/Sample.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Common/StationBase/Test/TestSettings.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbJob.h"
#include "NimboCore/Sensor/MeasData.h"
#include "NimboCore/Sensor/Sensor.h"
#include "Shapecalc/TerrainModel.h"

extern "C" unsigned long Start10010(int, int);

// The station at the origin, its circle's zero at 30 gon. The line from A to B runs 40 m east, 20 m north of it, and
// rises from 1 m to 3 m; through C an arc of radius 25 m about (0, 5) curves to the right between them.
class RefLineFixtureC : public TestSettingsC {
protected:
    using JobsT = ABL::AppSystemInfoC;
    static constexpr long TERRAIN_JOB = 7;

    // By its keys: a number, a text, or whether it is there
    struct RecordT {
        ODM::DbGenericResultC values;

        bool Has(const char* key) const { return values.GetValues().contains(key); }
        double operator[](const char* key) const { return Has(key) ? values.GetValues().at(key).GetDoubleVal() : NAN; }
        StringC Text(const char* key) const
        {
            return Has(key) ? values.GetValues().at(key).GetWStringVal() : L"absent";
        }

        void Expect(std::initializer_list<std::pair<const char*, double>> expected) const
        {
            for (const auto& [key, value] : expected)
                EXPECT_NEAR((*this)[key], value, 0.0001) << key;
        }
    };

    void SetUp() override
    {
        TestSettingsC::SetUp();
        SetStation(0, 0, 0, 1.5F, 30);
        Change<WPI::InstrumentSetupC>([](auto& setup) { setup.SetStationId(L"STN"); });
        Write([] {
            Job()->GetJobObject()->SetAveragingLimitPos(0.05);
            Job()->GetJobObject()->SetAveragingLimitHgt(0.05);
        });
        AddPoint(L"A", -20, 20, 1);
        AddPoint(L"B", 20, 20, 3);
        AddPoint(L"C", 0, 30, 2);
        Do([] { JobsT::SetActiveJob(ABL::JobHelperC::JUT_DataJob, *JobsT::GetMeasJobDbInfo(), JobsT::DEV_Internal); });
        Configure([](REF::ConfigModelC& config) { config.m_eAutoPos = STO::AutoPosT::Off; });
    }

    static ODM::DbDatabaseC* Job() { return JobsT::GetMeasJobDatabase(false); }

    static void Configure(const std::function<void(REF::ConfigModelC&)>& change)
    {
        Do([&] {
            const auto config = UTL::MakeRef<REF::ConfigModelC>();
            config->LoadConfigData();
            change(*config);
            EXPECT_TRUE(config->StoreConfigData());
        });
    }

    static void Write(const std::function<void()>& change)
    {
        EXPECT_TRUE(Do([&] { return ABL::TransactionManagerC::RunWrite([&] { return change(), true; }, false); }));
    }

    template <class F>
    static auto Read(const F& read)
    {
        return Do([&] {
            ODM::DbTransactionC transaction;
            transaction.Begin(false, true);
            return read();
        });
    }

    static void MakeJob(const StringC& name, int usage)
    {
        Do([&] {
            ODM::DbConnectionC connection;
            ABL::ConnectToJobs(connection, JobsT::DEV_Internal);
            ODM::DbDatabaseInfoC job;
            job.SetJobName(name);
            job.SetSubKind(usage == ABL::JobHelperC::JUT_DTMJob ? TERRAIN_JOB : 0);
            connection.CreateDatabase(job);
            EXPECT_TRUE(JobsT::SetActiveJob(usage, job, JobsT::DEV_Internal));
        });
    }

    // Heights from a plane that is 5 + east / 10 + north / 20, within 30 m of the station in east and north
    static void UseTerrain()
    {
        MakeJob(L"Ground", ABL::JobHelperC::JUT_DTMJob);
        Write([] {
            const auto terrain = UTL::MakeRef<GMP::TerrainModelC>();
            terrain->SetTriangles({{-30, -30, 0.5}, {30, -30, 6.5}, {30, 30, 9.5}, {-30, 30, 3.5}},
                                  {{0, 1, 2}, {0, 2, 3}});
            ODM::DbFeatureC::CreateFeature(JobsT::GetDTMJobDatabase(false))->SetGeometry(terrain);
        });
        Configure([](REF::ConfigModelC& config) { config.m_eHeightUse = REF::HeightUseT::Terrain; });
    }

    void Start()
    {
        On([] { Start10010(0, 0); });
        Expect(L"Reference Line Begin");
    }

    // From the begin panel
    static void ChooseTask(const StringC& task)
    {
        Press({GUI::KEY_F1}, L"Choose Task");
        TestScreen::Tap(task);
    }

    void Define(const StringC& task, const StringC& start = L"A", const StringC& end = L"B")
    {
        Start();
        ChooseTask(task);
        Expect(L"Define Reference");
        Choose(L"Start Point", start);
        Choose(L"End Point", end);
    }

    void DefineArc(const StringC& task)
    {
        Define(task);
        Choose(L"Method", L"3 Points");
        Choose(L"Second Point", L"C");
        Choose(L"End Point", L"B");
    }

    // On the page that the key opens
    static void FillPage(unsigned short key, const std::vector<std::pair<StringC, StringC>>& lines)
    {
        Press({key});
        for (const auto& [label, text] : lines)
            std::iswalpha(text[0]) ? Choose(label, text) : Fill(label, text);
        Press({GUI::KEY_F1}, L"Define Reference");
    }

    static void ExpectLine(const StringC& label, const StringC& value)
    {
        Await([&](const auto& screen) { return TestScreen::ValueOf(screen, label).starts_with(value); },
              label + L": " + value);
    }

    static void ExpectKey(unsigned short key, const StringC& label)
    {
        Await([&](const auto& screen) { return screen.keys[key - GUI::KEY_F1] == label; }, label);
    }

    static void MeasureAt(double east, double north, double height, bool isFace2 = false)
    {
        AimAt(east, north, height, isFace2);
        GUI::HostC::Press({GUI::KEY_F2});
    }

    static void AimInFace2(double east, double north, double height)
    {
        Expect(L"other face");
        AimAt(east, north, height, true);
        GUI::HostC::Press({GUI::KEY_ENTER});
    }

    static PointT StoreAt(double east, double north, double height, bool isFace2 = false)
    {
        AimAt(east, north, height, isFace2);
        return Measure();
    }

    static void ExpectTelescopeAt(double east, double north)
    {
        EXPECT_TRUE(Until([=] {
            WPI::MeasDataC meas;
            WPI::Sensor()->GetMeasurementRunning(WPI::Sensor()->GetMeasHandleLast(), meas);
            return std::abs(std::remainder(meas.GetAzimuth() - std::atan2(east, north), 400 * GON)) < 0.0001 * GON;
        }));
    }

    // Where the graphic has the reflector, seen from the stake point
    static void ExpectGraphic(double right, double up)
    {
        const auto way =
            Do([] { return GUI::DesktopC::GetCurrentController()->GetModelAs<STO::StakeoutModelC>()->GetGuidance(); });
        EXPECT_NEAR(way.reflectorRight.value_or(NAN), right, 0.001);
        EXPECT_NEAR(way.reflectorUp.value_or(NAN), up, 0.001);
    }

    static void Shot(const std::string& name) { GUI::HostC::SaveScreenshot(name + ".png"); }

    static std::vector<RecordT> Results(const char* name)
    {
        return Read([=] {
            std::vector<RecordT> records;
            for (const auto& result : ODM::DbPointResultExtentC(Job()).SetupIterator())
                if (ODM::DbPointResultC copy(*result); !copy.GetGenericResult(name)->IsEmpty())
                    records.push_back({*copy.GetGenericResult(name)});
            return records;
        });
    }

    // The type and the settings of each application record
    static std::vector<std::pair<unsigned long, RecordT>> Runs()
    {
        struct SettingsT : ODM::DbGenericResultAccessorC {
            const char* GetAccessorName() const override { return "RefLineApplSettings"; }
        };
        return Read([] {
            std::vector<std::pair<unsigned long, RecordT>> runs;
            for (const auto& run : ODM::DbApplicationExtentC(Job()).SetupIterator()) {
                SettingsT settings;
                settings.AttachApplSettings(run.Ptr());
                if (run->GetApplId() == L"ApplRefLine")
                    runs.emplace_back(run->GetApplType(), RecordT{*settings.GetGenericResult()});
            }
            return runs;
        });
    }
};
