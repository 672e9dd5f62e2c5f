// The surveyor opens a program in the middle of another's work, uses it, and comes back. The work below must end as if
// nothing had been opened.
#include "Appframe/Shell/CommandFactory.h"
#include "Baselink/Files/Archive.h"
#include "Common/Samples/Sample.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Registry/Commands.h"
#include "Screenkit/Application.h"
#include "Screenkit/Test/PlayKeys.h"

#include <gmock/gmock.h>
#include <span>

namespace {
using namespace GUI;
using ABL::AppSystemInfoC;

constexpr float POLE = 1.6F, OTHER_POLE = 1.9F;
constexpr unsigned long CROSS_SECTION = 12100;

// From the instrument's first station, beside the sample road
struct PlaceT {
    double east, north, height;
};
constexpr PlaceT ORIGIN{2000, 1015, 101};

class PairsC : public TestMeasuringC {
protected:
    PairsC() { m_iPace = 4; }

    void SetUp() override
    {
        TestMeasuringC::SetUp();
        SetStation(ORIGIN.east, ORIGIN.north, ORIGIN.height, 1.5F);
        SetPole(POLE);
        Do([] {
            constexpr short REFLECTORS = 2;
            CPI::ConfigSetArchiveC rod(CMD::HiddenPoint, 1, 1);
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

    static void AimAt(const PlaceT& place, bool isFace2 = false)
    {
        TestMeasuringC::AimAt(ORIGIN.east + place.east, ORIGIN.north + place.north, ORIGIN.height + place.height,
                              isFace2);
    }

    static void AddPoint(const StringC& id, const PlaceT& place)
    {
        TestMeasuringC::AddPoint(id, ORIGIN.east + place.east, ORIGIN.north + place.north,
                                 ORIGIN.height + place.height);
    }

    static void UseNewJob(const StringC& name)
    {
        Do([&] { MakeTestJob(name); });
        Aim(0, 100, 100);
        AddPoint(L"A", {0, 50, 0});
        AddPoint(L"B", {30, 10, 0});
        AddPoint(L"C", {-20, 30, 2});
    }
};

// The telescope is aimed there and the point measured with ALL; then the screen must show that.
struct StepT {
    PlaceT place;
    const char* then = "";
    bool isFace2 = false;

    // What DIST must show before
    const char* distance = nullptr;
};

struct WorkT {
    const char* name;
    unsigned long program;

    // From the program's begin panel to where it measures
    const char* begin;
    std::vector<StepT> steps;
    const char* end = "";

    // All its directions have one orientation.
    bool keepsSetup = false;
};

class Pairs : public PairsC, public testing::WithParamInterface<WorkT> {
protected:
    void SetUp() override
    {
        SMP::Lay("road");
        PairsC::SetUp();
        Do([] { SMP::GetStep("road-project")(); });
    }

    static void ExpectRefusal()
    {
        PlayKeys("expect 20000 is at work with the job");
        HostC::Press({KEY_ENTER});
    }

    // Measures a point with another pole, and tries to take another job.
    static void UseOtherProgram()
    {
        const unsigned long other = GetParam().program == CMD::Stakeout ? CMD::Survey : CMD::Stakeout;
        Open(other);
        Expect(other == CMD::Stakeout ? L"Store ID" : L"Survey: ");
        EXPECT_EQ(GetPole(), POLE) << "the user's own";
        SetPole(OTHER_POLE);
        DesktopC::Post([] {
            ODM::DbDatabaseInfoC job;
            job.SetDatabaseName("Other");
            EXPECT_FALSE(AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, job, AppSystemInfoC::DEV_Internal));
        });
        ExpectRefusal();
        AimAt({-15, 40, 2});
        Measure();
        SetPole(POLE);
        Leave(other);
    }

    // Its project has jobs of its own.
    static void UseEngineering()
    {
        if (GetParam().program == CMD::Engineering)
            return;
        Open(CMD::Engineering);
        PlayKeys("expect 20000 Engineering Begin\npress F1\nexpect 20000 Bypass Survey\npress F1");
        ExpectRefusal();
        Leave(CMD::Engineering);
    }

    // The instrument moves to that point.
    static void SetUpOn(const StringC& station)
    {
        DesktopC::Post([] {
            auto* const setup = ABL::CommandFactoryContainerC::GetFactory(CMD::Setup);
            if (setup->CanExecute())
                setup->Execute();
        });
        if (GetParam().keepsSetup)
            return PlayKeys("expect 20000 not possible\npress ENTER");
        PlayKeys("expect 20000 Set Azimuth\npress DOWN RIGHT DOWN\ntype " + UTL::ToUtf8(station) +
                 "\npress DOWN\ntype 1.7\npress F1\n"
                 "expect 20000 Aim at point");
        Aim(40, 100, 20);
        PlayKeys("expect 20000 0.0000 g\ntype MAST\npress F1\n"
                 "expect 20000 has been set\npress ENTER");
    }

    // Where the measured points lie, but for those from above: they have another pole, or are backsights.
    static std::vector<std::string> GetResults(std::size_t from)
    {
        std::vector<std::string> results;
        const auto points = Points();
        for (const auto& [id, position, meas, result, code] : std::span(points).subspan(from)) {
            if (meas.GetReflectorHeight() == OTHER_POLE || id == L"MAST")
                continue;
            char text[200];
            std::snprintf(text, sizeof text, "%.3f %.3f %.3f", position.GetEast(), position.GetNorth(),
                          position.GetHeight());
            results.push_back(text);
        }
        return results;
    }

    enum class OpenedT { Nothing, BetweenPoints, WhileAllMeasures };

    static std::vector<std::string> Work(const StringC& job, OpenedT opened)
    {
        UseNewJob(job);
        Open(GetParam().program);
        PlayKeys(GetParam().begin);
        AddPoint(L"Z" + job, {5, -7, 1});
        const auto count = Points().size();
        for (const auto& [place, then, isFace2, distance] : GetParam().steps) {
            if (opened == OpenedT::BetweenPoints) {
                UseOtherProgram();
                UseEngineering();
                SetUpOn(L"Z" + job);
            }
            EXPECT_TRUE(Until([] { return !AppMgntC::GetActiveApp()->IsStep(); })) << "The telescope turns";
            AimAt(place, isFace2);
            if (distance)
                PlayKeys("press F2\nexpect 20000 " + std::string(distance));
            const auto before = Points().size();
            HostC::Press({KEY_F1});
            if (opened == OpenedT::WhileAllMeasures)
                UseOtherProgram();
            EXPECT_TRUE(Until([=] { return ReadPoints().size() > before; }));
            PlayKeys(then);
        }
        PlayKeys(GetParam().end);
        Leave(GetParam().program);
        return GetResults(count);
    }
};

TEST_P(Pairs, WorkEndsAsIfNothingHadBeenOpened)
{
    const auto expected = Work(L"Alone", OpenedT::Nothing);
    EXPECT_EQ(Work(L"Meanwhile", OpenedT::WhileAllMeasures), expected);
    EXPECT_EQ(Work(L"Between", OpenedT::BetweenPoints), expected);
    EXPECT_EQ(GetPole(), POLE);
}

const WorkT WORKS[] = {
    {"Survey", CMD::Survey, "press F1\nexpect 20000 Survey: ", {{{20, 30, 1}}, {{25, 30, 1}}}},
    {"Stakeout",
     CMD::Stakeout,
     "press F1\nexpect 20000 Stakeout",
     {{{0.01, 50, 1.6}, "expect 20000 B"}, {{30, 10, 1.7}, "", false, "0.100"}}},
    {"HiddenPoint",
     CMD::HiddenPoint,
     "press F1\nexpect 20000 Measure Reflector 1",
     {{{12, 12, 2}, "expect 20000 Measure Reflector 2"}, {{12.6, 11.6, 0.8}, "expect 20000 Result\npress F1"}}},
    {"ReferenceLine",
     CMD::ReferenceLine,
     "press F1\nexpect 20000 Choose Task\ntap Survey to Line\nexpect 20000 Define Reference\npress DOWN DOWN DOWN\n"
     "type A\npress DOWN\ntype B\npress F1\nexpect 20000 Survey to Reference",
     {{{5, 45, 1}}, {{10, 30, 1}, "", false, "27.854"}}},
    {"ReferencePlane",
     CMD::ReferencePlane,
     "press F1\nexpect 20000 Choose Task\npress F1\nexpect 20000 The job has no plane\npress F6\n"
     "expect 20000 New Reference Plane\ntype North\npress F6 F5\nexpect 20000 Survey: ",
     {{{-3, 10, 0}},
      {{3, 10, 0}},
      {{3, 10, 3}, "press F4\nexpect 20000 New Reference Plane\npress F1\nexpect 20000 Measure Points to Plane"},
      {{0, 9.8, 1}, "", false, "-0.200"}}},
    {"Sets",
     CMD::Sets,
     "press F1\nexpect 20000 Sets of Angles Menu\ntap Select & Measure Points\nexpect 20000 Points Measured\n"
     "type A\npress F1\nexpect 20000 Target recognition is off\npress F4\nexpect 20000 Aim at A in face I.",
     {{{0, 50, 1.6}, "expect 20000 Aim at A in face II."},
      {{0, 50, 1.6}, "expect 20000 Points Measured\ntype B\npress F1\nexpect 20000 Aim at B in face II.", true},
      {{30, 10, 1.6}, "expect 20000 Aim at B in face I.", true},
      {{30, 10, 1.6},
       "expect 20000 Points Measured\npress F5\nexpect 20000 End the first set\npress F6\n"
       "expect 20000 as a point list\npress F4\nexpect 20000 End Sets of Angles\ntap Measure Sets\n"
       "expect 20000 Further Sets\ntype 1\npress F1\nexpect 20000 Set 2/2, Point 1/2\nexpect 20000 Aim at A in "
       "face I."},
      {{0, 50, 1.6}, "expect 20000 Aim at A in face II."},
      {{0, 50, 1.6}, "expect 20000 Set 2/2, Point 2/2\nexpect 20000 Aim at B in face II.", true},
      {{30, 10, 1.6}, "expect 20000 Aim at B in face I.", true},
      {{30, 10, 1.6}, "expect 20000 End Sets of Angles"}},
     "",
     true},
    {"CrossSection",
     CROSS_SECTION,
     "press F1\nexpect 20000 no cross section template\npress F4\nexpect 20000 New Template\ntype Lane\n"
     "press F1\nexpect 20000 has no elements\npress F4\nexpect 20000 ADD\npress F2\nexpect 20000 New Element\n"
     "press F5 F1\nexpect 20000 INSRT\npress F1\nexpect 20000 Cross Section Templates\npress F1\n"
     "expect 20000 X-Section: \npress F4\nexpect 20000 END",
     {{{-3, 10, 0}, "expect 20000 2/2"}, {{3, 10, 0}}}},
    {"Traverse",
     CMD::Traverse,
     "press F1\nexpect 20000 Traverse Information\npress ENTER\nexpect 20000 Traverse Management\npress F2\n"
     "expect 20000 New Traverse\ntype T1\npress F1\nexpect 20000 Traverse Management\npress F1\n"
     "expect 20000 Traverse Information\npress F1\nexpect 20000 Measure Method\npress F1\n"
     "expect 20000 Station Coord\npress F1\nexpect 20000 Aim at point\ntype BS\npress F1\n"
     "expect 20000 has been set\npress F4\nexpect 20000 The backsight is taken from the setup.\npress F1\n"
     "type P1\npress ENTER",
     {{{20, 30, 1}, "expect 20000 Measure the foresight in face II."},
      {{20, 30, 1}, "expect 20000 Measure the backsight in face II.", true},
      {{0, 100, 1.5}, "expect 20000 Point Statistics", true}},
     "press F1\nexpect 20000 The station is stored.\npress F1",
     true},
    {"Cogo",
     CMD::Cogo,
     "press F1\nexpect 20000 COGO Main Menu\ntap Inverse\nexpect 20000 Inverse Pt to Arc\ntype 1\n"
     "expect 20000 53.852\npress F5\nexpect 20000 Survey: ",
     {{{10, 20, 0}, "expect 20000 Inverse Pt to Pt\nexpect 20000 22.361"}},
     "press F1\nexpect 20000 results have been stored"},
    {"Road",
     CMD::Engineering,
     "press F1\nexpect 20000 Bypass Survey\npress F1\nexpect 20000 2nd Line\npress F1\n"
     "expect 20000 Check Stringline",
     {{{-14.55392, 11.01552, 0}}, {{-1, 22, 0}}}},
};
INSTANTIATE_TEST_SUITE_P(Each, Pairs, testing::ValuesIn(WORKS), [](const auto& info) { return info.param.name; });

// REC stores it afterwards, as it was aimed.
TEST_F(PairsC, ADistanceThatRunsWhenAProgramOpensIsNotLost)
{
    UseNewJob(L"Site");
    Open(CMD::Survey);
    Press({KEY_F1}, L"Survey: ");
    UseMode(MeasT::EM_Standard);
    AimAt({20, 30, 1.6});
    HostC::Press({KEY_F2});
    Open(CMD::Stakeout);
    Expect(L"Store ID");
    AimAt({-15, 40, 2});
    Measure();
    Leave(CMD::Stakeout);
    Press({KEY_F3});
    ExpectAt(WaitForPoint(2), ORIGIN.east + 20, ORIGIN.north + 30, ORIGIN.height);
}

// Control point A was 1 m off; it is corrected above the stake-out, which has it on the screen.
TEST_F(PairsC, AStakedPointIsAsItWasCorrectedMeanwhile)
{
    UseNewJob(L"Site");
    Open(CMD::Stakeout);
    Press({KEY_F1}, L"Stakeout");
    Open(CMD::ReflectorManagement);
    Do([] {
        auto* const job = AppSystemInfoC::GetMeasJobDatabase(false);
        ODM::DbTransactionC transaction;
        transaction.Begin();
        for (const auto& point : ODM::DbTechnicalPointExtentC(job).SetupIterator()) {
            if (point->GetAbstractPoint()->GetPointId() == L"A")
                point->SetPosition({SDI::LOCAL_GRID, {ORIGIN.north + 51, ORIGIN.east, ORIGIN.height}});
        }
        transaction.Commit();
    });
    Leave(CMD::ReflectorManagement);
    AimAt({0, 51, 1.6});
    Press({KEY_F2});
    Await([](const auto& screen) { return screen.Contains(L"0.000 m"); }, L"No difference");
}

TEST_F(PairsC, AListShowsThePointsThatWereStoredAboveIt)
{
    UseNewJob(L"Site");
    Open(CMD::DataManagement);
    Await([](const auto& screen) { return screen.Contains(L"MEAS") || screen.Contains(L"CTRL"); }, L"No points");
    Open(CMD::ReflectorManagement);
    AddPoint(L"POST", {5, 5, 0});
    Leave(CMD::ReflectorManagement);
    Await([](const auto& screen) { return screen.Contains(L"POST"); }, L"Not in the list");
}
} // namespace
