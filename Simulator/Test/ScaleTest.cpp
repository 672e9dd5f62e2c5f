// Where the instrument computes the scale of its distances, each has that of its own station, whoever has set it up.
#include "Appframe/Jobs/CoordSysStore.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Common/Samples/Sample.h"
#include "Common/StationBase/MeasCtrl/SetupInForce.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "NimboCore/Sensor/MeasData.h"
#include "NimboCore/Sensor/Sensor.h"
#include "Registry/Commands.h"
#include "Screenkit/Test/PlayKeys.h"

namespace {
using namespace GUI;
using ABL::AppSystemInfoC;

struct PlaceT {
    double east, north, height;
};
const PlaceT LOW{5000, 5000, 100}, HIGH{5100, 5000, 600}, B{5100, 5500, 900}, C{5500, 4700, 880}, D{4650, 4800, 910};

// The mean radius of the earth at a latitude of 0.8: 6 378 137 m · √(1 - e²) / (1 - e² · sin² 0.8), e² = 0.00669438
constexpr double RADIUS = 6378726.56;

// From the ground up there to a grid that is true to scale at height 0
double GetScale(double height)
{
    return RADIUS / (RADIUS + height);
}

class Scale : public TestMeasuringC {
protected:
    Scale() { m_iPace = 4; }

    // HIGH stands 500 m above the station before.
    void SetUp() override
    {
        TestMeasuringC::SetUp();
        UseCoordSys(L"Valley");
        for (const auto& [id, place] : {std::pair(L"LOW", LOW), {L"HIGH", HIGH}, {L"B", B}, {L"C", C}, {L"D", D}})
            AddPoint(id, place.east, place.north, place.height);
        Change<WPI::CorrectionC>(
            [](auto& correction) { correction.SetGeometricCalcMode(WPI::CorrectionC::GCM_Automatic); });
        StandOn(L"LOW", LOW);
        ExpectPoints(LOW);
    }

    // The grid of the job, true to scale around the stations but for the factor
    static void UseCoordSys(const StringC& name, double factor = 1)
    {
        ABL::DeterminedCoordSysT system{.name = name, .kind = ODM::DbTransformationSetC::TS_OneStep};
        system.projection.SetPhi0(0.8);
        system.projection.SetLambda0(0.1);
        system.projection.SetFalseE(5000);
        system.projection.SetFalseN(5000);
        system.projection.SetScale0(factor);
        Do([&] {
            const auto stored = ABL::StoreCoordSys(system);
            EXPECT_TRUE(stored && AppSystemInfoC::SetCurrentTransformationSet(*stored, true));
        });
    }

    static void StandOn(const StringC& id, const PlaceT& place, bool bySetup = true)
    {
        Do([&] {
            WPI::InstrumentSetupC setup;
            EXPECT_TRUE(setup.Get());
            setup.SetStationId(id);
            setup.SetStationPosition({SDI::LOCAL_GRID, {place.north, place.east, place.height}});
            setup.SetSetupMethod(SDI::WMXSetupDataC::SM_KnownAzimuth);
            EXPECT_TRUE(bySetup ? WBL::ActivateRemoteWmxIntrumentSetup(&setup) : setup.Activate());
        });
    }

    // As an instrument sees it that stands 1.5 m above the station
    static void AimFrom(const PlaceT& station, const PlaceT& target, double reflectorHeight = 0, bool isFace2 = false)
    {
        const double east = target.east - station.east, north = target.north - station.north;
        const double level = std::hypot(east, north) / GetScale(station.height);
        const double up = target.height + reflectorHeight - station.height - 1.5;
        const double hz = std::atan2(east, north) / GON, v = std::atan2(level, up) / GON;
        AimSteadily(std::fmod(hz + (isFace2 ? 600 : 400), 400), isFace2 ? 400 - v : v, std::hypot(level, up));
    }

    // A point 500 m away, at the height of the instrument
    static void ExpectPoints(const PlaceT& station, double scale)
    {
        Do([] { WPI::Sensor()->Activate(); });
        AimSteadily(50, 100, 500 / scale);
        WPI::MeasDataC meas;
        SDI::PositionC point;
        Do([] {
            WPI::Sensor()->ClearDistance();
            WPI::Sensor()->GetDistOperation()->Start();
        });
        EXPECT_TRUE(Until([&] {
            const auto last = WPI::Sensor()->GetMeasHandleLast();
            return WPI::Sensor()->GetMeasurement(last, meas) && meas.IsHorizontalDistValid() &&
                   WPI::Sensor()->GetPosition(last, point);
        }));
        Do([] { WPI::Sensor()->ClearDistance(); });
        EXPECT_NEAR(std::hypot(point.GetEast() - station.east, point.GetNorth() - station.north), 500, 0.001);
    }
    static void ExpectPoints(const PlaceT& station) { ExpectPoints(station, GetScale(station.height)); }

    static SDI::PositionC GetStation()
    {
        return Do([] { return WBL::GetSetupInForce().GetStationPosition(); });
    }

    // From the main menu up to the first sight
    static void BeginSetup(const std::string& method, const std::string& station)
    {
        PlayKeys("tap Setup\nexpect 20000 Station Setup Begin\npress F1\nexpect 20000 Method\npress ENTER\ntype " +
                 method + "\npress ENTER DOWN\n" + station + "type 1.5\npress F1");
    }
    static void MeasureBacksight()
    {
        PlayKeys("press F2");
        EXPECT_TRUE(Until([] {
            WPI::MeasDataC meas;
            return WPI::Sensor()->GetMeasurement(WPI::Sensor()->GetMeasHandleLast(), meas) &&
                   meas.IsHorizontalDistValid() && !WPI::Sensor()->IsDistanceMeasurementRunning();
        }));
        HostC::WaitIdle(PATIENCE_MS);
    }
    static void EndSetup() { PlayKeys("press F1\nexpect 20000 has been set.\npress F4\nexpect 20000 Main Menu"); }

    static void MeasureTargets(std::initializer_list<std::pair<const char*, PlaceT>> targets)
    {
        int next = 1;
        for (const auto& [id, place] : targets) {
            PlayKeys("expect 20000 Measure Target " + std::to_string(next++) + "\ntype " + id + "\npress ENTER");
            AimFrom(HIGH, place);
            PlayKeys("press F1\nexpect 20000 Measure Target " + std::to_string(next));
        }
        PlayKeys("press F5\nexpect 20000 Results");
    }
};

const std::string KNOWN = "press ENTER\ntype From Job\npress ENTER DOWN\ntype HIGH\npress ENTER DOWN\n";
const std::string NEW = "type NEW\npress ENTER DOWN\n";

TEST_F(Scale, OfTheBeginPanel)
{
    StandOn(L"HIGH", HIGH, false);
    PlayKeys("tap Survey\nexpect 20000 Circular Prism\npress F1\nexpect 20000 Survey: Site\npress SHIFT F6\n"
             "expect 20000 Main Menu");
    ExpectPoints(HIGH);
}

TEST_F(Scale, OfASetupByAzimuth)
{
    BeginSetup("Set Az", KNOWN);
    PlayKeys("expect 20000 Aim at point\ntype MAST\npress ENTER");
    EndSetup();
    ExpectPoints(HIGH);
}

TEST_F(Scale, OfAKnownBacksight)
{
    BeginSetup("Known BS", KNOWN);
    PlayKeys("expect 20000 Calc HDist\ntype B\npress ENTER");
    AimFrom(HIGH, B);
    MeasureBacksight();
    EndSetup();
    ExpectPoints(HIGH);
}

// The targets are 300 m higher, and their distances are measured with their scale.
TEST_F(Scale, OfAResection)
{
    for (const auto* const method : {"Resection", "Resection H"}) {
        StandOn(L"LOW", LOW);
        BeginSetup(method, method == std::string("Resection") ? NEW : "type HELM\npress ENTER DOWN\n");
        MeasureTargets({{"B", B}, {"C", C}, {"D", D}});
        EndSetup();
        const auto station = GetStation();
        EXPECT_NEAR(station.GetEast(), HIGH.east, 0.001);
        EXPECT_NEAR(station.GetNorth(), HIGH.north, 0.001);
        EXPECT_NEAR(station.GetHeight(), HIGH.height, 0.001);
        ExpectPoints(HIGH);
    }
}

// FLAT has no height before.
TEST_F(Scale, OfATransferredHeight)
{
    Do([] {
        ODM::DbTransactionC transaction;
        transaction.Begin(true, false);
        SMP::AddControlPoint(*AppSystemInfoC::GetMeasJobDatabase(false), L"FLAT", HIGH.east, HIGH.north, NAN);
        transaction.Commit();
    });
    BeginSetup("Ori", "press ENTER\ntype From Job\npress ENTER DOWN\ntype FLAT\npress ENTER DOWN\n");
    MeasureTargets({{"B", B}, {"C", C}});
    EndSetup();
    EXPECT_NEAR(GetStation().GetHeight(), HIGH.height, 0.001);
    ExpectPoints(HIGH);
}

// Its distances are those of the ground.
TEST_F(Scale, OfALocalSystem)
{
    BeginSetup("Local", "type LOC\npress ENTER DOWN\n");
    PlayKeys("expect 20000 Measure Target 1\ntype L1\npress ENTER");
    AimFrom(HIGH, B);
    PlayKeys("press F1\nexpect 20000 Measure Target 2");
    AimFrom(HIGH, C);
    PlayKeys("press F1\nexpect 20000 Results");
    EndSetup();
    const auto station = GetStation();
    ExpectPoints({station.GetEast(), station.GetNorth(), 0}, 1);
}

TEST_F(Scale, OfTheCheckPanel)
{
    StandOn(L"HIGH", HIGH, false);
    Do([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::CheckRecordedPoint); });
    PlayKeys("expect 20000 Check\ntype B\npress ENTER");
    AimFrom(HIGH, B);
    PlayKeys("press F3\nexpect 20000 Calc HDist");
    MeasureBacksight();
    PlayKeys("press F1\nexpect 20000 has been set.\npress F4");
    ExpectPoints(HIGH);
}

// HIGH is the foresight from LOW, and the next station.
TEST_F(Scale, OfATraverse)
{
    const auto shoot = [](const PlaceT& station, const PlaceT& target, bool isFace2, const std::string& then) {
        AimFrom(station, target, 1.5, isFace2);
        PlayKeys("press F1\nexpect 20000 " + then);
    };
    const auto aimAhead = [&](const PlaceT& station, const PlaceT& back, const PlaceT& ahead, const std::string& id) {
        PlayKeys("expect 20000 Foresight\ntype " + id + "\npress ENTER DOWN\ntype 1.5\npress ENTER");
        shoot(station, ahead, false, "Measure the foresight in face II.");
        shoot(station, ahead, true, "Measure the backsight in face II.");
        shoot(station, back, true, "Point Statistics");
        PlayKeys("press F1\nexpect 20000 The station is stored.\npress F1\nexpect 20000 Programs");
    };
    const std::string begin =
        "tap Traverse\nexpect 20000 Traverse Begin\npress F1\nexpect 20000 Traverse Information\n";
    PlayKeys("type 2\nexpect 20000 Programs\n" + begin +
             "press ENTER\nexpect 20000 Traverse Management\npress F2\nexpect 20000 New Traverse\ntype T1\n"
             "press F1\nexpect 20000 Traverse Management\npress F1\nexpect 20000 Traverse Information\npress F1\n"
             "expect 20000 Measure Method\npress F1\nexpect 20000 Station Coord\npress ENTER\ntype Known BS\n"
             "press ENTER DOWN ENTER\ntype From Job\npress ENTER DOWN\ntype LOW\npress ENTER DOWN\ntype 1.5\n"
             "press F1\nexpect 20000 Calc HDist\ntype B\npress ENTER DOWN\ntype 1.5\npress ENTER");
    AimFrom(LOW, B, 1.5);
    MeasureBacksight();
    PlayKeys("press F1\nexpect 20000 has been set.\npress F4\n"
             "expect 20000 The backsight is taken from the setup.\npress F1");
    aimAhead(LOW, B, HIGH, "P1");

    // The last station is in force until then, for programs above too.
    PlayKeys(begin + "press F1\nexpect 20000 Backsight, Set 1/1");
    Do([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ReflectorManagement); });
    ExpectPoints(LOW);
    PlayKeys("press ESC\nexpect 20000 Backsight, Set 1/1");
    ExpectPoints(LOW, GetScale(HIGH.height));
    shoot(HIGH, LOW, false, "The backsight is measured.");
    ExpectPoints(HIGH);
    PlayKeys("press F1");
    aimAhead(HIGH, LOW, C, "P2");
    for (const auto& [id, position, meas, result, code] : Points()) {
        if (id == L"P2") {
            EXPECT_NEAR(position.GetEast(), C.east, 0.001);
            EXPECT_NEAR(position.GetNorth(), C.north, 0.001);
        }
        if (id == L"LOW") {
            EXPECT_NEAR(position.GetEast(), LOW.east, 0.001);
            EXPECT_NEAR(position.GetNorth(), LOW.north, 0.001);
        }
    }

    PlayKeys(begin + "press F1\nexpect 20000 Backsight, Set 1/1");
    FailPower();
    ExpectPoints(HIGH);
}

// Of a program above a setup that is not finished, and after a power failure in it
TEST_F(Scale, OfTheFormerStationWhileAnotherIsSetUp)
{
    StandOn(L"HIGH", HIGH);
    BeginSetup("Known BS", "press ENTER\ntype From Job\npress ENTER DOWN\ntype LOW\npress ENTER DOWN\n");
    PlayKeys("expect 20000 Calc HDist");
    ExpectPoints(LOW);
    Do([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ReflectorManagement); });
    ExpectPoints(HIGH);
    PlayKeys("press ESC\nexpect 20000 Calc HDist");
    ExpectPoints(LOW);
    FailPower();
    ExpectPoints(HIGH);
}

// A new job has no coordinate system, and then one whose grid is smaller by 400 ppm. The instrument was off before.
TEST_F(Scale, OfAnotherJob)
{
    EXPECT_EQ(SwitchOff(), 0);
    SwitchOn();
    StandOn(L"HIGH", HIGH);
    const auto site = *AppSystemInfoC::GetMeasJobDbInfo();
    const auto use = [](const ODM::DbDatabaseInfoC& job) {
        Do([&] {
            EXPECT_TRUE(AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, job, AppSystemInfoC::DEV_Internal));
        });
    };
    ODM::DbDatabaseInfoC other;
    other.SetJobName(L"Other");
    Do([&] {
        ODM::DbConnectionC connection;
        ABL::ConnectToJobs(connection, AppSystemInfoC::DEV_Internal);
        connection.CreateDatabase(other);
    });
    use(other);
    ExpectPoints(HIGH, 1);
    UseCoordSys(L"Zone", 0.9996);
    ExpectPoints(HIGH, GetScale(HIGH.height) * 0.9996);
    use(site);
    ExpectPoints(HIGH);
}

// The station was typed 500 m too low, which is corrected above the survey. What was measured from there has the new
// scale, too.
TEST_F(Scale, OfACorrectedStation)
{
    AddPoint(L"S", HIGH.east, HIGH.north, LOW.height);
    BeginSetup("Set Az", "press ENTER\ntype From Job\npress ENTER DOWN\ntype S\npress ENTER DOWN\n");
    PlayKeys("expect 20000 Aim at point\ntype MAST\npress ENTER");
    EndSetup();
    PlayKeys("tap Survey\nexpect 20000 Circular Prism\npress F1\nexpect 20000 Survey: Site\ntype P\npress ENTER");
    AimSteadily(0, 100, 500 / GetScale(HIGH.height));
    PlayKeys("press F1\nexpect 20000 Point P stored\ntype Q\npress ENTER");
    AimSteadily(50, 100, 500 / GetScale(HIGH.height));
    Do([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::DataManagement); });
    PlayKeys("expect 20000 Data: Site\ntype S\npress F3\nexpect 20000 Edit Point\npress DOWN DOWN DOWN\ntype 600\n"
             "press F1\nexpect 20000 does not fit\npress F6\nexpect 20000 What was measured from\npress F4\n"
             "expect 20000 Data: Site\npress ESC\nexpect 20000 Survey: Site\npress F1\n"
             "expect 20000 Point Q stored\npress SHIFT F6\nexpect 20000 Main Menu");
    const auto points = Points();
    for (const auto& [id, place, meas, result, code] : points) {
        if (id == L"P" || id == L"Q") {
            EXPECT_NEAR(std::hypot(place.GetEast() - HIGH.east, place.GetNorth() - HIGH.north), 500, 0.001);
        }
    }
    EXPECT_EQ(points.back().id, L"Q");
    ExpectPoints(HIGH);
}

// The jobs of its project have another grid.
class ScaleOfProject : public Scale {
protected:
    void SetUp() override
    {
        SMP::Lay("road");
        Scale::SetUp();
    }
};

TEST_F(ScaleOfProject, IsThatOfItsOwnJob)
{
    StandOn(L"HIGH", HIGH);
    Do([] { SMP::GetStep("road-project")(); });
    const auto site = *AppSystemInfoC::GetMeasJobDbInfo();
    Do([&] {
        ODM::DbDatabaseInfoC survey;
        survey.SetJobName(L"Bypass Survey");
        EXPECT_TRUE(AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, survey, AppSystemInfoC::DEV_Card));
    });
    UseCoordSys(L"Zone", 0.9996);
    Do([&] {
        EXPECT_TRUE(AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, site, AppSystemInfoC::DEV_Internal));
    });
    ExpectPoints(HIGH);
    PlayKeys("type 2\nexpect 20000 Programs\ntap Engineering\nexpect 20000 Engineering Begin\npress F1\n"
             "expect 20000 Bypass Survey\npress F1");
    ExpectPoints(HIGH, GetScale(HIGH.height) * 0.9996);
}
} // namespace
