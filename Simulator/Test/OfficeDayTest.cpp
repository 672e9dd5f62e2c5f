// While the crew works, a colleague in the office corrects what they work with, and brings the card back.
#include "Appframe/Measuring/SetupFit.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Baselink/Hardware.h"
#include "Common/Samples/Sample.h"
#include "Common/StationBase/Config/LockCheck.h"
#include "Common/StationBase/Test/Cards.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Registry/Commands.h"
#include "Screenkit/Test/PlayKeys.h"

#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {
using namespace GUI;
using ABL::AppSystemInfoC;
constexpr auto CARD = AppSystemInfoC::DEV_Card;

// The station was typed 0.5 m too high, and the boundary point K 3 m too far west.
class OfficeDay : public TestMeasuringC {
protected:
    OfficeDay() { m_iPace = 4; }

    void SetUp() override
    {
        SMP::Lay("road");
        TestMeasuringC::SetUp();
        Do([] {
            SMP::GetStep("road-project")();
            ODM::DbDatabaseInfoC job;
            job.SetJobName(L"Bypass Survey");
            for (const int usage : {ABL::JobHelperC::JUT_MeasJob, ABL::JobHelperC::JUT_DataJob})
                EXPECT_TRUE(AppSystemInfoC::SetActiveJob(usage, job, CARD));
        });
        AddPoint(L"ST", 2000, 1015, 101.5);
        AddPoint(L"B", 2000, 1075, 101);
        AddPoint(L"K", 2010, 1030, 101);
    }

    static void InsertCard(bool isIn)
    {
        BSS::HAL::SimulationC::Instance().InsertCard(isIn);
        EXPECT_TRUE(Until([=] { return bool(AppSystemInfoC::GetAvailableDevices() & CARD) == isIn; }));
    }

    static void CorrectInOffice(const StringC& name, const std::function<void(ODM::DbDatabaseC&)>& change)
    {
        Do([&] { ChangeInOffice(name, change); });
    }

    // A program beside the instrument, on the card itself
    static void RunInOffice(const std::string& file, const char* sql)
    {
        static constexpr auto PROGRAM = R"(import sqlite3, sys
job = sqlite3.connect(sys.argv[1])
job.create_collation("IDS", lambda a, b: (a > b) - (a < b))
job.executescript(sys.argv[2])
job.close())";
        const auto path = CDT::FIL::PathMapC::getRoot(1) / "Job" / (file + ".job");
        const pid_t program = fork();
        if (program == 0) {
            execl("/usr/bin/python3", "python3", "-c", PROGRAM, path.c_str(), sql, nullptr);
            _exit(1);
        }
        int status = -1;
        waitpid(program, &status, 0);
        EXPECT_EQ(status, 0);
    }

    static void Open(unsigned long command)
    {
        DesktopC::Post([=] { ABL::CommandFactoryContainerC::ExecuteCommand(command); });
        HostC::WaitIdle(PATIENCE_MS);
    }

    static StringC Place(const StringC& id)
    {
        const auto points = Points();
        const auto found = std::ranges::find(points, id, &PointT::id);
        if (found == points.end())
            return {};
        const auto& place = found->position;
        return UTL::Format(L"%.3f %.3f %.3f", place.GetEast(), place.GetNorth(), place.GetHeight());
    }

    // ST, which is taken from the job
    static void SetUpOnStation()
    {
        PlayKeys("tap Setup\nexpect 20000 Station Setup Begin\npress F1\nexpect 20000 Station Coord\npress ENTER\n"
                 "type Known BS\npress ENTER DOWN ENTER\ntype Frm Fix\npress ENTER DOWN\ntype ST\npress ENTER DOWN\n"
                 "type 1.5\npress ENTER\nexpect 20000 Known BS Point\npress F1\nexpect 20000 Calc HDist");
        Aim(0, 100, 60);
        PlayKeys("type B\npress F1\nexpect 20000 has been set.\npress F4\nexpect 20000 Main Menu");
    }
};

TEST_F(OfficeDay, TheCrewGoesOnWithWhatIsRight)
{
    // K is not where the pole stands.
    SetUpOnStation();
    Open(CMD::Stakeout);
    PlayKeys("press F1\nexpect 20000 Stakeout");
    AimAt(2013, 1030, 101.5);
    PlayKeys("type K\npress F2\nexpect 20000 1.965 m\nshot office-day-before");

    // Above it the road is checked at 1050 m of its axis.
    Open(CMD::Engineering);
    PlayKeys("expect 20000 Engineering Begin\npress F1\nexpect 20000 Bypass Survey\npress F1\nexpect 20000 2nd Line\n"
             "press F1\nexpect 20000 Check Stringline");
    AimAt(2000.4508, 1039.3893, 101.5);
    PlayKeys("press F2 F6\nexpect 20000 1050.000");

    InsertCard(false);
    CorrectInOffice(L"Bypass", [](ODM::DbDatabaseC& job) {
        for (const auto& line : ODM::DbFeatureExtentC(&job).SetupIterator()) {
            if (auto* const starts = line->GetGenericResult("DbStringlineAccessor"))
                starts->FW_setVariantIntern("_DeltaStaShift", {ODM::DbVariantC::VT_Double, 2.0});
        }
    });
    CorrectInOffice(L"Bypass Survey", [](ODM::DbDatabaseC& job) {
        for (const auto& point : ODM::DbTechnicalPointExtentC(&job).SetupIterator()) {
            if (point->GetAbstractPoint()->GetPointId() != L"K")
                continue;
            auto place = point->GetPosition();
            place.SetCoords({1030, 2013, 101});
            point->SetPosition(place);
        }
    });
    InsertCard(true);
    PlayKeys("expect 20000 has been read anew\nshot office-day-told\npress F4\n"
             "expect 20000 has been read anew\npress F4\nexpect 20000 1052.000\n"
             "shot office-day-road\npress F3\nexpect 20000 stored\npress SHIFT F6\nexpect 20000 Stakeout");
    Await([](const auto& screen) { return screen.Contains(L"0.500 m") && !screen.Contains(L"1.965 m"); }, L"K");
    EXPECT_EQ(TestScreen::ValueOf(Screen(), L"Point"), L"K");
    AimAt(2013, 1030, 101.5);
    ExpectAt(Measure(), 2013, 1030, 101.5);
    PlayKeys("press SHIFT F6\nexpect 20000 Main Menu");

    // The colleague also tells that ST is lower.
    PlayKeys("tap Manage\nexpect 20000 Jobs\ntype 2\nexpect 20000 Data: \ntype ST\npress F3\nexpect 20000 Edit Point\n"
             "press DOWN DOWN DOWN\ntype 101\npress F1\nexpect 20000 does not fit\npress F6\n"
             "expect 20000 What was measured from\npress F4\nexpect 20000 Data: \npress ESC ESC\n"
             "expect 20000 Main Menu");
    EXPECT_EQ(Place(L"K"), L"2013.000 1030.000 101.000");
}

// Only the coordinates of ST are corrected, or the colleague has also moved what was measured from there.
TEST_F(OfficeDay, TheSetupFollowsItsStation)
{
    const auto correct = [](ODM::DbDatabaseC& job, double height) {
        for (const auto& point : ODM::DbTechnicalPointExtentC(&job).SetupIterator()) {
            auto place = point->GetPosition();
            if (point->GetAbstractPoint()->GetPointId() != L"ST" ||
                place.GetCoordinateClass() == SDI::PositionC::CC_Reference)
                continue;
            place.SetCoords({1015, 2000, height});
            point->SetPosition(place);
        }
    };
    SwitchOff();
    SwitchOn(); // the program runs on
    Do([] {
        WBL::LockCheckModelC check;
        check.SetTargetCheck(false); // all points lie at one place
        EXPECT_TRUE(check.SaveData());
    });
    SetUpOnStation();
    PlayKeys("tap Survey\nexpect 20000 Circular Prism\npress F1\nexpect 20000 Survey: ");
    AimAt(2010, 1030, 101.5);
    ExpectAt(Measure(), 2010, 1030, 101.5);

    InsertCard(false);
    CorrectInOffice(L"Bypass Survey", [&](auto& job) { correct(job, 101); });
    InsertCard(true);
    PlayKeys("expect 20000 has been read anew\npress F4\nexpect 20000 does not fit\nshot office-day-station\npress F6\n"
             "expect 20000 What was measured from\npress F4\nexpect 20000 Survey: ");
    ExpectAt(Points().back(), 2010, 1030, 101);
    ExpectAt(Measure(), 2010, 1030, 101);

    InsertCard(false);
    CorrectInOffice(L"Bypass Survey", [&](auto& job) {
        correct(job, 100);
        EXPECT_TRUE(ABL::SetupFitC(&job, L"ST").Apply());
    });
    InsertCard(true);
    PlayKeys("expect 20000 has been read anew\npress F4\nexpect 20000 Survey: ");
    ExpectAt(Points().back(), 2010, 1030, 100);
    ExpectAt(Measure(), 2010, 1030, 100);
}

TEST_F(OfficeDay, AProgramOfTheOfficeWorksOnTheCardItself)
{
    const auto file = Do([] { return AppSystemInfoC::GetActiveJobId(ABL::JobHelperC::JUT_MeasJob).file; });
    PlayKeys("tap Survey\nexpect 20000 Circular Prism\npress F1\nexpect 20000 Survey: ");
    Aim(0, 100, 20);
    Measure();
    Open(CMD::DataManagement);
    PlayKeys("type K\npress F3\nexpect 20000 2010.000\npress ESC\nexpect 20000 Points (5)");
    InsertCard(false);
    RunInOffice(file, R"(
        UPDATE technical_point SET ord2 = 2013 WHERE point_id = 'K';
        CREATE TEMP TABLE added AS SELECT * FROM technical_point WHERE point_id = 'K';
        ALTER TABLE added DROP COLUMN listed_id;
        UPDATE added SET (id, abstract_id) = (SELECT next_id, next_id + 1 FROM job), point_id = 'L', ord2 = 2020;
        INSERT INTO abstract_point SELECT abstract_id, point_id, 0 FROM added;
        INSERT INTO technical_point SELECT * FROM added;
        UPDATE job SET next_id = next_id + 2)");
    InsertCard(true);
    PlayKeys("expect 20000 Points (6)\ntype K\npress F3\nexpect 20000 2013.000\nshot office-day-point\npress ESC\n"
             "expect 20000 Points (6)\ntype L\npress F3\nexpect 20000 2020.000\npress ESC ESC\n"
             "expect 20000 Survey: ");
    InsertCard(false);
    RunInOffice(file, "UPDATE abstract_point SET point_id = 'M' WHERE point_id = 'L'");
    InsertCard(true);
    PlayKeys("expect 20000 has been read anew\npress F4\nexpect 20000 Survey: ");
    Measure();
}
} // namespace
