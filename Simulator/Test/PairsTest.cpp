// The surveyor opens a program in the middle of another's work, uses it, and comes back. The work below must end as if
// nothing had been opened.
#include "Appframe/Shell/CommandFactory.h"
#include "Baselink/Files/Archive.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Registry/Commands.h"
#include "Screenkit/Application.h"

#include <gmock/gmock.h>

namespace {
using namespace GUI;
using ABL::AppSystemInfoC;

constexpr float POLE = 1.6F, OTHER_POLE = 1.9F;

struct PlaceT {
    double east, north, height;
};

class PairsC : public TestMeasuringC {
protected:
    PairsC() { m_iPace = 4; }

    void SetUp() override
    {
        TestMeasuringC::SetUp();
        SetStation(0, 0, 0, 1.5F, 30);
        SetPole(POLE);
        Do([] {
            constexpr short REFLECTORS = 2;
            CPI::ConfigSetArchiveC rod(CMD::THPApplicationC, 1, 1);
            rod << StringC() << 0.1 << false << REFLECTORS << false << 2.1 << 1.4 << 0.7;
            EXPECT_TRUE(rod.Store());
        });
    }

    static void SetPole(float height)
    {
        Change<WPI::MeasConfigC>([=](auto& config) { config.SetReflectorHeight(height, MeasT::DS_Entered); });
    }

    static float GetPole()
    {
        WPI::MeasConfigC config;
        Do([&] { config.Get(); });
        return config.GetReflectorHeight();
    }

    static void Open(unsigned long command)
    {
        DesktopC::Post([=] { ABL::CommandFactoryContainerC::ExecuteCommand(command); });
        HostC::WaitIdle(PATIENCE_MS);
    }

    // Without its questions; it may have ended already.
    static void Leave(unsigned long command)
    {
        Do([=] {
            if (auto* const application = AppMgntC::GetApplication(command))
                application->Close(FunctionKeyI::EC_KEY_QUIT);
        });
    }

    static void MeasureAt(const PlaceT& place)
    {
        AimAt(place.east, place.north, place.height);
        Measure();
    }

    static void UseNewJob(const StringC& name)
    {
        Do([&] { MakeTestJob(name); });
        AddPoint(L"A", 0, 50, 0);
        AddPoint(L"B", 30, 10, 0);
    }

    // Where the measured points lie, but for those with the other pole; ids go on from each other.
    static std::vector<std::string> GetResults()
    {
        std::vector<std::string> results;
        for (const auto& point : Points()) {
            if (point.meas.GetReflectorHeight() == OTHER_POLE)
                continue;
            char text[200];
            std::snprintf(text, sizeof text, "%.4f %.4f %.4f", point.position.GetEast(), point.position.GetNorth(),
                          point.position.GetHeight());
            results.push_back(text);
        }
        return results;
    }
};

struct WorkT {
    const char* name;
    unsigned long program;

    // From the program's first screen to where it measures; and where the points lie that are measured by ALL
    std::vector<std::pair<unsigned short, StringC>> begin;
    std::vector<PlaceT> places;
    std::vector<unsigned short> end{};
};

class Pairs : public PairsC, public testing::WithParamInterface<WorkT> {
protected:
    // Measures a point with another pole, and tries to take another job.
    static void UseOtherProgram()
    {
        const unsigned long other = GetParam().program == CMD::SurveyC ? CMD::Stakeout : CMD::SurveyC;
        Open(other);
        EXPECT_EQ(GetPole(), POLE) << "the user's own";
        SetPole(OTHER_POLE);
        DesktopC::Post([] {
            ODM::DbDatabaseInfoC job;
            job.SetDatabaseName("Other");
            EXPECT_FALSE(AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, job, AppSystemInfoC::DEV_Internal));
        });
        Await([](const auto& screen) { return screen.modal && screen.Contains(L"is at work with the job"); },
              L"The refusal");
        HostC::Press({KEY_ENTER});
        MeasureAt({-15, 40, 2});
        SetPole(POLE);
        Leave(other);
    }

    static std::vector<std::string> Work(const StringC& job, bool isInterrupted)
    {
        UseNewJob(job);
        Open(GetParam().program);
        for (const auto& [key, expected] : GetParam().begin)
            Press({key}, expected);
        for (const auto& place : GetParam().places) {
            if (isInterrupted)
                UseOtherProgram();
            MeasureAt(place);
        }
        for (const auto key : GetParam().end)
            HostC::Press({key});
        Leave(GetParam().program);
        return GetResults();
    }
};

TEST_P(Pairs, WorkEndsAsIfNothingHadBeenOpened)
{
    const auto expected = Work(L"Alone", false);
    ASSERT_FALSE(expected.empty());
    EXPECT_EQ(Work(L"Pair", true), expected);
    EXPECT_EQ(GetPole(), POLE);
}

const WorkT WORKS[] = {
    {"Survey", CMD::SurveyC, {{KEY_F1, L"Survey: "}}, {{20, 30, 1}, {25, 30, 1}}},
    {"Stakeout", CMD::Stakeout, {{KEY_F1, L"Stakeout"}}, {{0.01, 50, 1.6}, {30, 10.01, 1.6}}},
    {"HiddenPoint",
     CMD::THPApplicationC,
     {{KEY_F1, L"Measure Reflector 1"}},
     {{12, 12, 2}, {12.6, 11.6, 0.8}},
     {KEY_F1}},
};
INSTANTIATE_TEST_SUITE_P(Each, Pairs, testing::ValuesIn(WORKS), [](const auto& info) { return info.param.name; });

// Control point A was 1 m off; it is corrected above the stake-out, which has it on the screen.
TEST_F(PairsC, AStakedPointIsAsItWasCorrectedMeanwhile)
{
    UseNewJob(L"Site");
    Open(CMD::Stakeout);
    Press({KEY_F1}, L"Stakeout");
    Open(CMD::ReflectorManagementAppC);
    Do([] {
        auto* const job = AppSystemInfoC::GetMeasJobDatabase(false);
        ODM::DbTransactionC transaction;
        transaction.Begin();
        for (const auto& point : ODM::DbTechnicalPointExtentC(job).SetupIterator()) {
            if (point->GetAbstractPoint()->GetPointId() == L"A")
                point->SetPosition({SDI::LOCAL_GRID, {51, 0, 0}});
        }
        transaction.Commit();
    });
    Leave(CMD::ReflectorManagementAppC);
    AimAt(0, 51, 1.6);
    Press({KEY_F2});
    Await([](const auto& screen) { return screen.Contains(L"0.000 m"); }, L"No difference");
}
} // namespace
