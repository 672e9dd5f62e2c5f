#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Measuring/MeasurementGps.h"
#include "Applications/Common/COGO/Test/TestCogo.h"
#include "Common/Inverses/InverseRecords.h"
#include "Registry/Commands.h"
#include "Screenkit/Application.h"
#include "Screenkit/DesktopTask.h"

namespace {
using namespace GUI;

using Inverses = TestCogoC;

TEST_F(Inverses, FollowTheirPointsAndRecordWhatIsValid)
{
    AddParcel();
    Add(L"U", 0, 0, 103);
    Start(Inverse);
    Fill({L"B", L"A"});
    EXPECT_EQ(Value(L"Azimuth"), L"259.0334 g");
    EXPECT_EQ(Value(L"Grade"), L"-1:20.000");
    Press({KEY_F1}, L"results have been stored");
    Fill({L">>>"});
    EXPECT_EQ(Value(L"ΔEasting"), L"20.000 m");
    EXPECT_THAT(Value(L"Slope Distance"), testing::Not(testing::HasSubstr(L" m")));
    Press({KEY_F1, KEY_UP});
    Fill({L"<", L">>>>>"});
    Press({KEY_F1});

    const auto records = Records("CogoInversePointResult");
    ASSERT_EQ(records.size(), 3U);
    EXPECT_EQ(records[0].Keys(), "_Bearing _CreationTime _DiffEasting _DiffHeight _DiffNorthing _Grade _HorizDist "
                                 "_Point1 _Quadrant _SlopeDist");
    EXPECT_NEAR(records[0].Number("_Grade"), 396.81955 * GON, 1e-6);
    EXPECT_EQ(records[0].Text("_Quadrant"), L"SW");
    EXPECT_EQ(records[1].Keys(), "_Bearing _CreationTime _DiffEasting _DiffNorthing _HorizDist _Point1 _Quadrant");
    EXPECT_EQ(records[2].Keys(),
              "_CreationTime _DiffEasting _DiffHeight _DiffNorthing _Grade _HorizDist _Point1 _SlopeDist");
    EXPECT_EQ(records[2].Number("_Grade"), 0);
}

TEST_F(Inverses, LeaveTheOpenListOfTheLastWhenAPointIsCorrectedAbove)
{
    AddParcel();
    Start(Inverse);
    for (const auto* const to : {L"B", L"C"}) {
        Fill({L"A", to});
        Press({KEY_F1}, L"results have been stored");
        Press({KEY_UP});
    }
    Press({KEY_SHIFT, KEY_F6}, L"Main Menu");
    Start(Shift);
    Press({KEY_F6, KEY_DOWN, KEY_DOWN, KEY_F4}, L"Last Inverses");
    const auto count = [](const auto& screen, const StringC& id) {
        return std::ranges::count(screen.texts, id, &ScreenStateT::ItemT::text);
    };
    EXPECT_EQ(count(Screen(), L"B") + count(Screen(), L"C"), 2);
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ReflectorManagement); });
    Do([] {
        ABL::TransactionManagerC::RunWrite([] {
            const auto point = ABL::DBCommonFunctionsC::GetMain(L"C", COG::GetJob());
            point->SetPosition({SDI::LOCAL_GRID, {NORTH + 91, EAST + 20, 103}});
            return true;
        });
        AppMgntC::GetApplication(CMD::ReflectorManagement)->Close(FunctionKeyI::EC_KEY_QUIT);
    });
    Await([&](const auto& screen) { return count(screen, L"B") == 1 && count(screen, L"C") == 0; }, L"Only A to B");
}

TEST_F(Inverses, FollowAPointThatIsEditedInItsList)
{
    AddParcel();
    Start(Inverse);
    Fill({L"A", L"B"});
    for (const auto& [east, leave, shown] :
         {std::tuple(L"600090", KEY_F1, L"90.000 m"), std::tuple(L"600070", KEY_ESC, L"70.000 m")})
    {
        Press({KEY_ENTER, KEY_F3}, L"Edit Point");
        Fill({L"", east});
        Press({KEY_F1}, L"Select Point");
        Press({leave}, L"Inverse Pt to Pt");
        EXPECT_EQ(Value(L"ΔEasting"), shown);
        EXPECT_EQ(Focus(), L"To");
    }
}

TEST_F(Inverses, ShowTheNameThatTheirPointHasNow)
{
    AddParcel();
    Start(Inverse);
    Fill({L"A", L"B"});
    Above([] {
        Write([] {
            const auto rename = [](const StringC& id, const StringC& newId) {
                ABL::DBCommonFunctionsC::GetMain(id, COG::GetJob())->GetAbstractPoint()->SetPointId(newId);
            };
            rename(L"A", L"AX");
            rename(L"D", L"A");
        });
    });
    EXPECT_EQ(Value(L"From"), L"AX");
    EXPECT_EQ(Value(L"HDist-Grid"), L"100.000 m");
}

TEST_F(Inverses, KeepTheirPointWhenSurvyStoresOneWithoutDistance)
{
    AddParcel();
    SetStation(EAST, NORTH, 100, 1.5F);
    Start(Inverse);
    Fill({L"A", L"C"});
    Press({KEY_F5}, L"Survey: Site");
    AimAt(EAST + 10, NORTH + 20, 100);
    Press({KEY_F3});
    Dismiss(L"has no coordinates");
    EXPECT_EQ(Value(L"To"), L"C");
}

TEST_F(Inverses, ToAChosenMeasurementStayAmongTheLast)
{
    AddParcel();
    SetStation(EAST, NORTH, 100, 1.5F);
    Start(Inverse);
    Fill({L"A"});
    for (const double distance : {10.01, 10.03}) {
        Press({KEY_UP, KEY_DOWN, KEY_F5}, L"Survey: Site");
        Fill({L"T1"});
        AimAt(EAST + distance, NORTH, 100);
        Press({KEY_F1}, L"Inverse Pt to Pt");
    }
    Press({KEY_ENTER}, L"Select Point");
    Press({KEY_UP, KEY_F1}, L"Inverse Pt to Pt");
    const auto chosen = Value(L"HDist-Grid");
    EXPECT_THAT(chosen, testing::AnyOf(L"10.010 m", L"10.030 m"));
    Press({KEY_F1}, L"results have been stored");
    const auto last = Do([] { return COG::ReadLastInverses(COG::GetJob()); });
    ASSERT_EQ(last.size(), 1U);
    EXPECT_NEAR(last[0].inverse.horizDist, std::stod(chosen), MM);
}

TEST_F(Inverses, TakeTheMeanOfAPointThatIsMeasuredAgain)
{
    AddParcel();
    SetStation(EAST, NORTH, 100, 1.5F);
    Start(Inverse);
    Fill({L"A"});
    for (const auto& [distance, shown] : {std::pair(10.01, L"10.010 m"), std::pair(10.03, L"10.020 m")}) {
        Press({KEY_UP, KEY_DOWN, KEY_F5}, L"Survey: Site");
        Fill({L"T1"});
        AimAt(EAST + distance, NORTH, 100);
        Press({KEY_F1}, L"Inverse Pt to Pt");
        EXPECT_EQ(Value(L"HDist-Grid"), shown);
    }
    // On the map the nearest to the tap is the first measurement.
    Press({KEY_UP, KEY_DOWN, KEY_F6}, L"Choose the To point");
    HostC::Touch(252, 128, true);
    HostC::Touch(252, 128, false);
    Press({}, L"Choose the From point");
    Press({KEY_F6});
    EXPECT_EQ(Value(L"HDist-Grid"), L"10.020 m");
}

TEST_F(Inverses, TakeTheMeanOfAPointThatAnotherFieldMeasuresAgain)
{
    AddParcel();
    SetStation(EAST, NORTH, 100, 1.5F);
    Start(Inverse);
    for (const double distance : {10.01, 10.03}) {
        Press({KEY_F5}, L"Survey: Site");
        Fill({L"T1"});
        AimAt(EAST + distance, NORTH, 100);
        Press({KEY_F1}, L"Inverse Pt to Pt");
        EXPECT_EQ(Focus(), L"To");
    }
    Fill({L"A"});
    EXPECT_EQ(Value(L"HDist-Grid"), L"10.020 m");
}

TEST_F(Inverses, AndAllOtherFunctionsRefuseAnEmptyJob)
{
    const std::pair<FunctionT, const wchar_t*> cases[] = {
        {Inverse, L"From"},     {Traverse, L"From"},           {Intersection, L"Point 1"},  {Lines, L"Start Point"},
        {Arcs, L"Start Point"}, {PointToLine, L"Start Point"}, {PointToArc, L"Start Point"}};
    for (const auto& [function, field] : cases) {
        Start(function);
        Press({KEY_F6, KEY_F1});
        Dismiss(L"Choose all points first");
        EXPECT_EQ(Focus(), field);
        Press({KEY_ESC}, L"Main Menu");
    }
}

TEST_F(Inverses, AreListedNewestFirstInTheUsersUnits)
{
    AddParcel();
    Start(Inverse);
    Press({KEY_F1, KEY_DOWN});
    Fill({L"C"});
    Press({KEY_F1, KEY_ESC});
    Do([] {
        ConfigC::Instance()->SetUnitAngle(UnitAngleC::Degree);
        ConfigC::Instance()->SetUnitDistance(UnitDistanceC::IntFoot);
    });
    Start(Traverse);
    Press({KEY_DOWN, KEY_DOWN});
    const std::pair<ConfigC::FormatAngleHorizT, const wchar_t*> formats[] = {{ConfigC::NorthAnticlockwise, L"306.8699"},
                                                                             {ConfigC::SouthAzimuth, L"233.1301"},
                                                                             {ConfigC::Bearing, L"N 53.1301 E"},
                                                                             {ConfigC::NorthAzimuth, L"53.1301"}};
    for (const auto& [format, text] : formats) {
        Do([&] { ConfigC::Instance()->SetFormatAngleHoriz(format); });
        Press({KEY_F4}, text);
        Press({KEY_ESC});
    }
    Press({KEY_F4, KEY_F4}, L"Delete the inverse?");
    Press({KEY_F6, KEY_F1});
    EXPECT_EQ(Value(L"Azimuth"), L"53.1301°");
    Press({KEY_F4}, L"328.084");
    Press({KEY_F1});
    EXPECT_EQ(Value(L"HDist-Grid"), L"328.084 fi");
    EXPECT_EQ(Focus(), L"Offset");
    EXPECT_EQ(Records("CogoInversePointResult").size(), 1U);
}

TEST_F(Inverses, ToALineAndAnArcAreRecordedWithoutANewPoint)
{
    AddParcel();
    Start(PointToLine);
    Fill({L">", L"A", L"100", L"10", L"C"});
    Press({KEY_F1}, L"Point to Line Result");
    Press({KEY_F1}, L"results have been stored");
    Press({KEY_ESC});
    const auto line = Records("CogoLineCalcsApplResults").at(0);
    EXPECT_EQ(line.Keys(), "_BasePtEast _BasePtNorth _BasePtOrtHt _DeltaLine _DeltaOffset _LineAzimuth _LineEndEast "
                           "_LineEndNorth _LineLength _LineStartEast _LineStartNorth _LineStartOrtHt _LineStartPtID "
                           "_Method _OffsetPtBrng _OffsetPtEast _OffsetPtID _OffsetPtNorth _OffsetPtOrtHt _Task");
    EXPECT_NEAR(line.Number("_DeltaOffset"), -90, MM);
    EXPECT_NEAR(line.Number("_BasePtEast"), EAST + 20, MM);

    Start(PointToArc);
    Fill({L">", L"K", L"V", L"L", L"50", L"P"});
    Press({KEY_F1}, L"Point to Arc Result");
    Press({KEY_F1}, L"results have been stored");
    const auto arc = Records("CogoArcCalcsApplResults").at(0);
    EXPECT_NEAR(arc.Number("_DeltaArc"), 110.71487, MM);
    EXPECT_NEAR(arc.Number("_BasePtNorth"), NORTH + 40, MM);
    EXPECT_EQ(arc.Text("_ArcSecondPtID"), L"V");
    EXPECT_EQ(arc.at("_CoordSource").GetValueType(), 6);
    EXPECT_NEAR(Records("CogoInversePointResult").at(1).Number("_Bearing"), 40.96655 * GON, 1e-6);
}

class Rover : public TestCogoC {
protected:
    void SetUp() override
    {
        TestCogoC::SetUp();
        AddParcel();
        SubSystemC::SetPlatform(SubSystemC::PF_Gnss);
    }

    void TearDown() override
    {
        SubSystemC::SetPlatform(SubSystemC::PF_TotalStation);
        Do([] { GPM::GpsPositionHelperC::Publish({}, {}); });
    }

    static void MoveTo(double east, double north, long long milliseconds)
    {
        SDI::GPSMeasDataC epoch;
        epoch.SetTime(SDI::GPSTimeC(milliseconds));
        Do([&] { GPM::GpsPositionHelperC::Publish({SDI::LOCAL_GRID, {NORTH + north, EAST + east, 100}}, epoch); });
        Do([] {});
    }
};

TEST_F(Rover, IsFollowedEveryHalfSecondInTheDirectionRemembered)
{
    Start(CurrentPosition);
    Press({KEY_F1});
    Dismiss(L"The computation failed");
    MoveTo(80, 50, 1000);
    EXPECT_EQ(Value(L"ΔNorthing"), L"10.000 m");
    MoveTo(80, 40, 1499);
    EXPECT_EQ(Value(L"ΔNorthing"), L"10.000 m");
    MoveTo(80, 30, 1500);
    EXPECT_EQ(Value(L"ΔNorthing"), L"30.000 m");
    Press({KEY_F3, KEY_ESC});
    Start(CurrentPosition);
    EXPECT_EQ(Value(L"To"), L"Current Position");
    EXPECT_EQ(Value(L"ΔEasting"), L"80.000 m");
}

TEST_F(Rover, MovesTheResultBesideALine)
{
    MoveTo(20, 90, 1000);
    Start(PointToLine);
    Fill({L"", L"A", L"B", L">"});
    Press({KEY_F1}, L"-60.000 m");
    MoveTo(99, 68, 2000);
    EXPECT_EQ(Value(L"ΔLine-Grid"), L"120.000 m");
    Press({KEY_F1}, L"results have been stored");
    EXPECT_EQ(Records("CogoLineCalcsApplResults").at(0).Text("_OffsetPtID"), L"Current Position");
}
} // namespace
