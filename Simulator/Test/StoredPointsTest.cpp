// A day on which the crew's points share their ids with fixpoints, and their computations are done twice. At its end
// each point lies where it was measured, or where the user has said.
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Common/StationBase/SetupAppl/SetupModel.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "NimboCore/Sensor/MeasData.h"
#include "Screenkit/Test/PlayKeys.h"

#include <gmock/gmock.h>

namespace {
using ABL::AppSystemInfoC;

struct PlaceT {
    double east, north, height;
};
constexpr PlaceT FIXPOINT_1{200, 100, 5}, K1{60, 160, 2}, K2{-40, 90, 4};

class StoredPoints : public TestMeasuringC {
protected:
    StoredPoints() { m_iPace = 4; }

    void SetUp() override
    {
        TestMeasuringC::SetUp();
        Do([] { MakeTestJob(L"Control"); });
        for (const auto& [id, place] : {std::pair(L"1", FIXPOINT_1), {L"K1", K1}, {L"K2", K2}})
            AddPoint(id, place.east, place.north, place.height);
        Do([] {
            ODM::DbDatabaseInfoC site;
            site.SetJobName(L"Site");
            for (const int usage : {ABL::JobHelperC::JUT_MeasJob, ABL::JobHelperC::JUT_DataJob})
                EXPECT_TRUE(AppSystemInfoC::SetActiveJob(usage, site, AppSystemInfoC::DEV_Internal));
            const auto last = UTL::MakeRef<WBL::SetupModelC>();
            last->menu.method = WBL::SetupModelC::ME_Resection;
            last->menu.fixpoints = WBL::SetupModelC::FP_AllNow;
            last->menu.jobName = L"Control";
            last->menu.jobDevice = AppSystemInfoC::DEV_Internal;
            last->StoreToArchive();
        });
    }

    // From where the instrument stands before it is set up
    static void AimFrom(const PlaceT& station, const PlaceT& target)
    {
        const double east = target.east - station.east, north = target.north - station.north;
        const double up = target.height - station.height;
        AimSteadily(std::fmod(std::atan2(east, north) / GON + 400, 400), std::atan2(std::hypot(east, north), up) / GON,
                    std::hypot(east, north, up));
    }

    void Survey(const std::string& id, double east, double north)
    {
        AimAt(east, north, 0);
        PlayKeys("type " + id + "\npress ENTER F1\nexpect 20000 Point " + id + " stored");
    }

    // "11 20 30": of all that says where a point is
    static std::vector<std::string> Places()
    {
        return Do([] {
            ODM::DbTransactionC transaction;
            transaction.Begin(false, true);
            auto* const job = AppSystemInfoC::GetMeasJobDatabase(false);
            std::set<StringC> ids;
            for (const auto& point : ODM::DbTechnicalPointExtentC(job).SetupIterator()) {
                if (!(point->GetStatus() & ODM::DbTechnicalPointC::TPS_Deleted))
                    ids.insert(point->GetAbstractPoint()->GetPointId());
            }
            std::vector<std::string> places;
            for (const auto& id : ids) {
                const auto& place = ABL::DBCommonFunctionsC::GetMain(id, job)->GetPosition();
                places.push_back(UTL::ToUtf8(UTL::Format(L"%s %.2f %.2f", id, place.GetEast(), place.GetNorth())));
            }
            return places;
        });
    }
};

TEST_F(StoredPoints, LieAtTheEndOfTheDayWhereTheyWereMeasuredOrWhereTheUserSaid)
{
    // The plot has the corners 1 to 4. Two trees get the same id by mistake.
    PlayKeys("tap Survey\nexpect 20000 Circular Prism\npress F1\nexpect 20000 Survey: Site");
    Survey("1", 10, 10);
    Survey("2", 50, 10);
    Survey("3", 50, 50);
    Survey("4", 10, 50);
    Survey("11", 20, 20);
    AimAt(20, 40, 0);
    PlayKeys("type 11\npress ENTER F1\nexpect 20000 out of averaging limit\npress F6\ntype 12\npress F1\n"
             "expect 20000 Survey: Site\npress SHIFT F6\nexpect 20000 Main Menu");

    // The fixpoint 1 is another mark than the crew's corner.
    constexpr PlaceT STATION{80, 60, 0};
    PlayKeys("tap Setup\nexpect 20000 Station Setup Begin\npress F1\nexpect 20000 Method\npress DOWN\ntype R\n"
             "press ENTER F1\nexpect 20000 Measure Target 1\ntype 1\npress ENTER");
    AimFrom(STATION, FIXPOINT_1);
    PlayKeys("press F1\nexpect 20000 1 lies at different places\nshot stored-points-fixpoint\npress F1\n"
             "expect 20000 Measure Target 1\ntype K1\npress ENTER");
    AimFrom(STATION, K1);
    PlayKeys("press F1\nexpect 20000 Measure Target 2\ntype K2\npress ENTER");
    AimFrom(STATION, K2);
    PlayKeys("press F1\nexpect 20000 Measure Target 3\npress F5\nexpect 20000 80.000 m\npress F1\n"
             "expect 20000 has been set\npress F4\nexpect 20000 Main Menu");

    // On K1 the telescope still stands in face II.
    PlayKeys(
        "tap Setup\nexpect 20000 Station Setup Begin\npress F1\nexpect 20000 Method\npress ENTER\ntype Known BS\n"
        "press ENTER DOWN ENTER\ntype Frm Fix\npress ENTER DOWN\ntype K1\npress ENTER F1\nexpect 20000 Calc HDist");
    AimAt(K2.east, K2.north, K2.height, true);
    PlayKeys("type K2\nexpect 20000 Turn the telescope to the other face first.\nshot stored-points-face");
    AimAt(K2.east, K2.north, K2.height);
    PlayKeys("type K2\npress ENTER F1\nexpect 20000 has been set\npress F4\nexpect 20000 Main Menu\n"
             "tap Survey\nexpect 20000 Circular Prism\npress F1\nexpect 20000 Survey: Site");
    Survey("5", 30, 60);
    PlayKeys("press SHIFT F6\nexpect 20000 Main Menu");

    // The trees were to move 10 m to the west, not to the east; and the side of the plot has four parts, not three.
    PlayKeys("type 2\nexpect 20000 COGO\ntap COGO\nexpect 20000 COGO Begin\npress F1\nexpect 20000 COGO Main Menu\n"
             "type 6\nexpect 20000 ADD 1\npress SHIFT F5\nexpect 20000 Select Points by Range\ntype 11\npress DOWN\n"
             "type 12\npress F1\nexpect 20000 2 point(s) added\npress F6 DOWN\ntype 10\npress F1\n"
             "expect 20000 Store Transformed Points\npress DOWN DOWN\ntype N\npress F1\n"
             "expect 20000 Transformation Result\npress F1\ntype -10\npress F1\n"
             "expect 20000 Store Transformed Points\npress F1\nexpect 20000 exist already\n"
             "shot stored-points-shift\npress F2\nexpect 20000 Transformation Result\npress F1 ESC\n"
             "expect 20000 COGO Main Menu");
    PlayKeys("type 4\nexpect 20000 Task\npress RIGHT DOWN DOWN\ntype 1\npress DOWN\ntype 2\npress F1\n"
             "expect 20000 Define Segmentation\npress DOWN\ntype 3\npress DOWN\ntype S1\npress F1\n"
             "expect 20000 Segmentation Result\npress F1\nexpect 20000 Task\npress F1\n"
             "expect 20000 Define Segmentation\npress DOWN\ntype 4\npress DOWN\ntype S1\npress F1\n"
             "expect 20000 exist already\nshot stored-points-segments\npress F2\nexpect 20000 Segmentation Result\n"
             "press SHIFT F6\nexpect 20000 Programs");

    EXPECT_THAT(Places(), testing::ElementsAre("1 10.00 10.00", "11 20.00 20.00", "12 20.00 40.00", "2 50.00 10.00",
                                               "3 50.00 50.00", "4 10.00 50.00", "5 30.00 60.00", "K1 60.00 160.00",
                                               "K2 -40.00 90.00", "N11 10.00 20.00", "N12 10.00 40.00", "R 80.00 60.00",
                                               "S1 20.00 10.00", "S2 30.00 10.00", "S3 40.00 10.00"));
}

// The instrument calls its station 1, and so does the office its first fixpoint.
TEST_F(StoredPoints, MeasuredWithoutASetupStayWhereTheyAreWhenASetupBringsAFixpointWithTheIdOfTheStation)
{
    PlayKeys("tap Survey\nexpect 20000 Circular Prism\npress F1\nexpect 20000 Survey: Site");
    Survey("11", 10, 10);
    Survey("12", 50, 10);
    PlayKeys("press SHIFT F6\nexpect 20000 Main Menu\ntap Setup\nexpect 20000 Station Setup Begin\npress F1\n"
             "expect 20000 Method\npress DOWN\ntype R\npress ENTER F1\nexpect 20000 Measure Target 1");
    constexpr PlaceT STATION{80, 60, 0};
    int next = 2;
    for (const auto& [id, place] : {std::pair("1", FIXPOINT_1), {"K1", K1}, {"K2", K2}}) {
        PlayKeys("type " + std::string(id) + "\npress ENTER");
        AimFrom(STATION, place);
        PlayKeys("press F1\nexpect 20000 Measure Target " + std::to_string(next++));
    }
    PlayKeys("press F5\nexpect 20000 80.000 m\npress F1\nexpect 20000 has been set\npress F4\n"
             "expect 20000 Main Menu\ntap Survey\nexpect 20000 Circular Prism");
    EXPECT_THAT(Places(), testing::ElementsAre("1 200.00 100.00", "11 10.00 10.00", "12 50.00 10.00", "K1 60.00 160.00",
                                               "K2 -40.00 90.00", "R 80.00 60.00"));
}

// Nor does the plot move when the next setup is on its own corner 1.
TEST_F(StoredPoints, StayWhereTheyAreWhenACornerWithTheIdOfTheStationIsSetUpOn)
{
    PlayKeys("tap Survey\nexpect 20000 Circular Prism\npress F1\nexpect 20000 Survey: Site");
    Survey("1", 10, 10);
    Survey("2", 50, 10);
    PlayKeys("press SHIFT F6\nexpect 20000 Main Menu\ntap Setup\nexpect 20000 Station Setup Begin\npress F1\n"
             "expect 20000 Method\npress ENTER\ntype Known BS\npress ENTER DOWN ENTER\ntype From Job\n"
             "press ENTER DOWN\ntype 1\npress ENTER DOWN DOWN ENTER\ntype Site\npress ENTER F1\n"
             "expect 20000 Calc HDist\ntype 2\npress ENTER");
    AimFrom({10, 10, 0}, {50, 10, 0});
    PlayKeys("press F1\nexpect 20000 has been set\npress F4\nexpect 20000 Main Menu");
    EXPECT_THAT(Places(), testing::ElementsAre("1 10.00 10.00", "1_1 0.00 0.00", "2 50.00 10.00"));
}
} // namespace
