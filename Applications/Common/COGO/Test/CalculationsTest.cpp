#include "Appframe/Jobs/WriteToJob.h"
#include "Appframe/Measuring/AverageHelper.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/DataExchange.h"
#include "Applications/Common/COGO/Screens/NewPoint.h"
#include "Applications/Common/COGO/Test/TestCogo.h"
#include "Applications/Common/COGO/Test/TestGeometry.h"
#include "Baselink/Hardware.h"
#include "Common/StationBase/MeasCtrl/MeasJobInfo.h"
#include "Jobstore/DbError.h"
#include "Jobstore/DbJob.h"
#include "Jobstore/PointRank.h"
#include "Registry/Commands.h"
#include "Screenkit/Application.h"
#include "Screenkit/StandardDialog.h"

namespace {
using namespace GUI;
using P = SDI::PositionC;

class Calculations : public TestCogoC {
protected:
    void SetUp() override
    {
        TestCogoC::SetUp();
        AddParcel();
    }

    static void StoreAsControl()
    {
        Configure([](auto& config) { config.m_nNewPointClass = COG::NewPointClassT::Control; });
    }

    // Of the line A B into so many segments, from that id on
    static void Segment(const StringC& number, const StringC& id)
    {
        Start(Lines);
        Fill({L">", L"", L"A", L"B"});
        Press({KEY_F1}, L"Define Segmentation");
        Fill({L"", number, id});
        Press({KEY_F1});
    }
};

TEST_F(Calculations, ATraverseMovesOnWithCalcAndStaysWithSide)
{
    Start(Traverse);
    Fill({L">", L"A", L"B", L"340.96655", L"10", L"2"});
    Press({KEY_F3}, L"Traverse Result");
    StoreAs(L"S");
    EXPECT_EQ(Value(L"From"), L"A");
    Press({KEY_F1});
    StoreAs(L"T");
    EXPECT_EQ(Value(L"From"), L"T");
    EXPECT_EQ(Value(L"Backsight ID"), L"A");
    Fill({L"", L"", L"0", L"10.19804", L"0"});
    Press({KEY_F1});
    StoreAs(L"U");
    ExpectPoint(L"S", 2, 10, 100);
    ExpectPoint(L"U", 0, 0, 100);

    const auto point = Stored(L"T").at(0).position;
    EXPECT_EQ(std::tuple(point.GetCoordinateClass(), point.GetCoordinateSubClass(), point.GetCoordinateSourcePos()),
              std::tuple(35, 7, 30));
    EXPECT_EQ(point.GetQuality(), SDI::CoordinateQualityC(7, {0.045F, 0, 0, 0.045F, 0, 0.3F * 0.3F}, 1));
    const auto records = Records("CogoTraversePointResult");
    ASSERT_EQ(records.size(), 4U);
    EXPECT_EQ(records[0].Text("_Task"), L"Traverse");
    EXPECT_EQ(records[3].Keys(), "_CreationTime _Direction _HorizDist _Offset _PointFrom _Quadrant");
    EXPECT_NEAR(records[3].Number("_Direction"), 212.56659 * GON, 1e-6);
}

TEST_F(Calculations, AToolOfAFieldStaysOpenWhenItsPointIsCorrectedAbove)
{
    Start(Traverse);
    Fill({L"", L"A", L""});
    Press({KEY_F2}, L"Inverse Pt to Pt");
    Above([] { Put(L"A", P::CC_Control, COG::At(1, 0, 100)); });
    EXPECT_EQ(Screen().title, L"Inverse Pt to Pt");
    EXPECT_EQ(Value(L"ΔEasting"), L"79.000 m");
}

TEST_F(Calculations, WhatIsTypedInTheListOfAFieldStaysWhileNothingChangesAbove)
{
    Start(Traverse);
    Press({KEY_DOWN, KEY_ENTER}, L"Select Point");
    Press({KEY_F2}, L"New Point");
    Enter(L"Q");
    Above([] {});
    EXPECT_EQ(Screen().title, L"New Point");
    EXPECT_EQ(Value(L"Point ID"), L"Q");
}

TEST_F(Calculations, TheAzimuthStaysWhenTheMethodChanges)
{
    Start(Traverse);
    Press({KEY_RIGHT, KEY_ESC}, L"Main Menu");

    // The next run begins with that method, from A with B as backsight
    Start(Traverse);
    EXPECT_EQ(Value(L"Azimuth"), L"59.0334 g");
    Press({KEY_LEFT});
    EXPECT_EQ(Value(L"Azimuth"), L"59.0334 g");
    Fill({L"", L"", L"12.3456"});
    Press({KEY_UP, KEY_UP, KEY_RIGHT, KEY_LEFT});
    EXPECT_EQ(Value(L"Azimuth"), L"12.3456 g");
}

TEST_F(Calculations, BadInputIsToldWithTheFocusOnItsField)
{
    Do([] {
        ABL::TransactionManagerC::RunWrite([] {
            P level({4, 1, 2}, {0, 0, 7});
            level.SetCoordinateClass(P::CC_Control);
            return !ABL::WriteNewPoint(COG::GetJob(), L"H", level).IsNull();
        });
    });
    struct CaseT {
        FunctionT function;
        std::vector<StringC> input;
        const wchar_t* message;
        const wchar_t* field;
    };
    // Each function begins with the method of the case before.
    const CaseT cases[] = {
        {Traverse, {L"", L"H", L"", L"10"}, L"computation failed", L"From"},
        {Traverse, {L">", L"A", L"A", L"", L"10"}, L"at the same place", L"Backsight ID"},
        {Intersection, {L"", L"A", L"50", L"", L"C", L"50"}, L"no intersection", L"Point 2"},
        {Intersection, {L">", L"A", L"50", L"", L"C", L"0"}, L"must not be 0", L"Point 2"},
        {Intersection, {L">", L"A", L"49", L"B", L"50"}, L"no intersection", L"Point 2"},
        {Intersection, {L">", L"A", L"B", L"", L"C", L"C", L""}, L"at the same place", L"Point 4"},
        {Intersection, {L">"}, L"Choose all points", L"Station 1"},
        {Lines, {L"", L"", L"A", L"A", L"5"}, L"computation failed", L"End Point"},
        {Arcs, {L"", L"", L"A", L"B", L"49", L"5"}, L"radius is too small", L"Radius"},
        {Arcs, {L"", L"", L"A", L"B", L"50", L"315", L""}, L"circumference, 314.159 m", L"ΔArc-Grid"},
        {Arcs, {L"", L"<", L"A", L"K", L"M"}, L"lie on a line", L"Second Point"},
        {Arcs, {L"", L">>", L"A", L"M", L"K", L"50"}, L"lie on a line", L"P.I. Point"},
        {PointToLine, {L"", L"A", L"B", L"H"}, L"computation failed", L"Offset Point"}};
    for (const auto& [function, input, message, field] : cases) {
        Start(function);
        Fill(input);
        Press({KEY_F1});
        Dismiss(message);
        EXPECT_EQ(Focus(), field);
        Press({KEY_ESC}, L"Main Menu");
    }
}

TEST_F(Calculations, AHiddenOffsetIsNone)
{
    Start(Intersection);
    Fill({L"", L"A", L"0", L"5", L"B", L"300", L"5"});
    Press({KEY_SHIFT, KEY_F2}, L"Use Offsets");
    Fill({L"", L"", L">"});
    Press({KEY_F1, KEY_F1}, L"Azimuth-Azimuth Result");
    StoreAs(L"X");
    ExpectPoint(L"X", 0, 60, 100);
    const auto record = Records("CogoIntersectionPointResult").at(1);
    EXPECT_EQ(record.Keys(), "_CreationTime _DirectionLine1 _DirectionLine2 _OffsetLine1 _OffsetLine2 _Point1 _Point2 "
                             "_QuadrantLine1 _QuadrantLine2");
    EXPECT_EQ(record.Number("_OffsetLine2"), 0);
}

TEST_F(Calculations, BothSolutionsGetAnIdOfTheirOwn)
{
    Start(Intersection);
    Fill({L">>", L"D", L"100", L"A", L"20"});
    Press({KEY_F1}, L"two solutions");
    Press({KEY_F3});
    StoreAs(L"X1");
    EXPECT_EQ(Value(L"Point ID"), L"X2");
    Press({KEY_F1}, L"Method");
    ExpectPoint(L"X1", 0, -20, NAN);
    ExpectPoint(L"X2", 100 / 13.0, 240 / 13.0, NAN);
}

// STAKE stores the point itself: its id stays.
TEST_F(Calculations, ProposeNoIdThatAnotherProgramHasTaken)
{
    const auto takeAbove = [](const StringC& id) {
        Start(static_cast<FunctionT>(CMD::DataManagement));
        Expect(L"Data: ");
        Add(id, 1, 2, 3);
        Press({KEY_ESC}, L"Traverse Result");
        return Value(L"Point ID");
    };
    for (const bool isControl : {false, true}) {
        if (isControl)
            StoreAsControl();
        Start(Traverse);
        Fill({L">", L"A", L"B", L"340.96655", L"10", L"2"});
        Press({KEY_F3}, L"Traverse Result");
        const StringC proposed = Value(L"Point ID"), next = takeAbove(proposed);
        EXPECT_NE(next, proposed);
        EXPECT_TRUE(Stored(next).empty());
        Enter(L"K7");
        EXPECT_EQ(takeAbove(L"K7"), L"K7");
        Press({KEY_SHIFT, KEY_F6}, L"Main Menu");
    }
}

// The station in force becomes the job's setup.
void RecordSetup(const StringC& stationId)
{
    WPI::InstrumentSetupC inForce;
    inForce.Get();
    auto position = inForce.GetStationPosition();
    position.SetCoordinateClass(P::CC_Reference);
    ODM::DbWMXInstrumentSetupRefC setup;
    ABL::WriteToJob([&] {
        setup = ODM::DbWMXInstrumentSetupC::CreateWMXInstrumentSetup(COG::GetJob());
        setup->SetStationTechPoint(ABL::WriteNewPoint(COG::GetJob(), stationId, position));
        setup->SetWMXSetupData(inForce);
        return true;
    });
    WBL::MeasJobInfoC::Instance()->SetInstrumentSetup(setup);
}

class Sights : public Calculations {
protected:
    static void OpenSurvey()
    {
        Do([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::Survey); });
        Press({KEY_F1}, L"Survey: Site");
    }

    static void SetUpOn(const StringC& station, double east, double north, double orientation)
    {
        Change<WPI::InstrumentSetupC>([&](auto& setup) { setup.SetStationId(station); });
        SetStation(EAST + east, NORTH + north, 100, 1.5F, orientation);
        Do([&] { RecordSetup(station); });
        OpenSurvey();
    }

    // Without a distance
    static void Sight(const StringC& id, double east, bool isFace2 = false)
    {
        Enter(id);
        AimAt(EAST + east, NORTH + 44, 111.5, isFace2);
        Press({KEY_F3}, L"Point " + id + L" stored");
    }

    static void Leave() { Press({KEY_SHIFT, KEY_F6}, L"Main Menu"); }
};

// Readings jitter by 0.006 mgon, so the azimuths are such that it cannot tip their last digit. The telescope is aimed
// as on a flat earth: curvature less refraction lifts the point by 0.24 mm from one station and 0.65 mm from the other.
TEST_F(Sights, NeedNoDistanceAndNoFaceOne)
{
    SetUpOn(L"ST1", 0, 0, 30);
    Sight(L"1", 40);
    Leave();
    SetUpOn(L"ST2", 90, -40, 380);
    Sight(L"2", 40, true);
    Leave();
    Start(Intersection);
    Fill({L"<", L"ST1", L"", L"ST2"});
    EXPECT_EQ(Value(L"Azimuth"), L"46.9708 g");
    Expect(L"365.8192 g");
    Press({KEY_F1}, L"Height by");
    Press({KEY_F6, KEY_F6, KEY_F6}, L"Dist from Stn 2");
    EXPECT_EQ(Value(L"Dist from Stn 2"), L"97.755 m");
    Press({KEY_F6});
    StoreAs(L"X");
    ExpectPoint(L"X", 40, 44, 111.5);
}

TEST_F(Sights, AreThoseThatCountAndFollowTheirStation)
{
    SetUpOn(L"ST1", 0, 0, 30);
    Sight(L"T", 70);
    Sight(L"T", 40);
    Leave();
    Write([] {
        const ODM::DbTechPointIdFilterC wanted(L"T");
        ODM::SetUsed(*ODM::DbTechnicalPointExtentC(COG::GetJob()).Select(wanted).GetElement(), false);
    });
    SetUpOn(L"ST2", 90, -40, 380);
    Sight(L"T", 40); // it stands for the id, but is no sight from ST1
    Leave();
    Start(Intersection);
    Fill({L"<", L"ST1", L"T", L"ST2"});
    EXPECT_EQ(Value(L"Azimuth"), L"46.9708 g");
    Press({KEY_F1}, L"Height by");
    Above([] {
        Write([] {
            for (const auto& setup : ODM::DbWMXInstrumentSetupExtentC(COG::GetJob()).SetupIterator()) {
                auto data = setup->GetWMXSetupData();
                data.SetDeltaAzimuthCorrection(data.GetDeltaAzimuthCorrection() + 10 * GON);
                setup->SetWMXSetupData(data);
            }
        });
    });
    EXPECT_EQ(Value(L"Azimuth"), L"56.9708 g");

    // Another one from the station in force
    Do([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::Survey); });
    Sight(L"3", 90);
    Press({KEY_SHIFT, KEY_F6}, L"Intersection");
    Fill({L"", L"", L"", L"", L"3"});
    Expect(L"10.0000 g");
}

TEST_F(Calculations, AControlPointIsReplacedOnlyAfterYes)
{
    StoreAsControl();
    Start(Lines);
    Fill({L"", L"", L"A", L"B", L"50", L"10"});
    Press({KEY_F1}, L"Offset Point Result");
    StoreAs(L"C", L"C exists already as CTRL");
    Press({KEY_ESC, KEY_F1, KEY_F4}, L"Offset Point Result");
    ExpectPoint(L"C", 20, 90, 103);
    EXPECT_THAT(Records("CogoLineCalcsApplResults"), testing::IsEmpty());
    Press({KEY_F1, KEY_F6}, L"has been stored");
    ExpectPoint(L"C", 46, 22, 100);
    const auto record = Records("CogoLineCalcsApplResults").at(0);
    EXPECT_EQ(record.Text("_SubTask") + record.Text("_OffsetPtID"), L"Calc Offset PointC");
    EXPECT_EQ(record.Number("_CoordSource"), 35);
}

TEST_F(Calculations, MeasuredPointsOfOneIdAreAveraged)
{
    Do([] { ABL::WriteToJob([] { return COG::GetJob()->GetJobObject()->SetAveragingLimitPos(0.05), true; }); });
    Start(Traverse);
    const auto shoot = [](const StringC& distance, const StringC& expected) {
        Fill({L"", L"", distance});
        Press({KEY_F3}, L"Traverse Result");
        StoreAs(L"X", expected);
    };
    Press({KEY_DOWN});
    shoot(L"10", L"has been stored");
    shoot(L"10.01", L"2 measurements");
    const auto points = Stored(L"X");
    ASSERT_EQ(points.size(), 3U);
    EXPECT_EQ(points[2].position.GetCoordinateClass(), P::CC_Averaged);
    EXPECT_NEAR(points[2].position.GetNorth(), NORTH + 10.005, MM);
    shoot(L"11", L"Edit Point");
    Press({KEY_ESC}, L"Method");
}

TEST_F(Calculations, ATraverseGoesOnFromWhatCountsForItsPoint)
{
    Do([] { ABL::WriteToJob([] { return COG::GetJob()->GetJobObject()->SetAveragingLimitPos(0.05), true; }); });
    Put(L"Q", P::CC_Measured, COG::At(0, 30, 100));
    Start(Traverse);
    Fill({L"", L"A", L"", L"30.02"});
    Press({KEY_F1}, L"Traverse Result");
    StoreAs(L"Q", L"2 measurements");
    Fill({L"", L"", L"5"});
    Press({KEY_F1}, L"Traverse Result");
    EXPECT_EQ(Value(L"Northing"), L"4800035.010 m");
    Press({KEY_ESC});

    // One that is out of the limit, and not used
    Fill({L"A", L"", L"31"});
    Press({KEY_F1}, L"Traverse Result");
    StoreAs(L"Q", L"Edit Point");
    Press({KEY_DOWN, KEY_DOWN, KEY_F4, KEY_F1}, L"Method");
    EXPECT_EQ(Value(L"From"), L"Q");
    Fill({L"", L"", L"5"});
    Press({KEY_F1}, L"Traverse Result");
    EXPECT_EQ(Value(L"Northing"), L"4800035.010 m");
}

// Two measurements of T: the first counts no more; or the user has chosen it.
TEST_F(Calculations, AFieldThatWasHiddenHasWhatCountsForItsPointUnlessOneMeasurementWasChosen)
{
    const auto first = Put(L"T", P::CC_Measured, COG::At(80, 60, 0));
    Start(Lines);
    Fill({L"<", L"", L"D", L"A", L"T"});
    Press({KEY_UP, KEY_UP, KEY_UP, KEY_UP, KEY_RIGHT}, L"Calc Offset Point");
    const auto compute = [] {
        Press({KEY_LEFT}, L"Calc Base Point");
        Press({KEY_F1}, L"Base Point Result");
        const auto offset = Value(L"Offset-Grid");
        Press({KEY_ESC}, L"Calc Base Point");
        return offset;
    };
    Above([&] {
        Put(L"T", P::CC_Measured, COG::At(70, 60, 0));
        Write([&] {
            ODM::SetUsed(*first, false);
            ABL::AverageHelperC::WriteAverages(L"T", COG::GetJob());
        });
    });
    EXPECT_EQ(compute(), L"72.563 m");
    Press({KEY_DOWN, KEY_DOWN, KEY_DOWN, KEY_DOWN, KEY_ENTER}, L"Select Point");
    Press({KEY_UP, KEY_UP, KEY_F1}, L"Calc Base Point");
    Press({KEY_UP, KEY_UP, KEY_UP, KEY_UP, KEY_RIGHT}, L"Calc Offset Point");
    Above([] {});
    EXPECT_EQ(compute(), L"74.524 m");
}

// 1000 m of the grid are 1000.354758 m on the ground. The points that are stored don't follow the line.
TEST_F(Calculations, SegmentsAreOfTheDistanceThatIsChosenWhereTheyAreDefined)
{
    Do(COG::UseUtm32);
    Add(L"O", 0, 0, 500);
    Add(L"E", 600, 800, 500);
    Start(Lines);
    Fill({L">", L"", L"O", L"E"});
    Press({KEY_F1}, L"Define Segmentation");
    Press({KEY_SHIFT, KEY_F2}, L"Distance Type");
    Press({KEY_RIGHT, KEY_F1}, L"1000.355 m");
    Fill({L">", L"500.177379", L"S1"});
    Press({KEY_F1}, L"Segmentation Result");
    EXPECT_NEAR(Stored(L"S1").at(0).position.GetEast(), EAST + 300, 0.001);
    Above([] { Put(L"E", P::CC_Control, COG::At(600, 900, 500)); });
    EXPECT_EQ(Screen().title, L"Segmentation Result");
}

TEST_F(Calculations, TheCalculatorWorksOnWhatTheUserReads)
{
    Start(Traverse);
    Press({KEY_DOWN});
    for (const auto format : {ConfigC::NorthAzimuth, ConfigC::NorthAnticlockwise, ConfigC::SouthAzimuth}) {
        Do([&] { ConfigC::Instance()->SetFormatAngleHoriz(format); });
        Fill({L"", L"70"});
        Press({KEY_SHIFT, KEY_F4}, L"Modify Value");
        Fill({L"3", L"2", L"10", L"120"});
        Press({KEY_F1, KEY_UP, KEY_UP});
        EXPECT_EQ(Value(L"Azimuth"), L"395.0000 g");
    }
    Fill({L"", L"", L"100"});
    Press({KEY_SHIFT, KEY_F4}, L"Modify Value");
    Fill({L"2", L"0", L"", L"201"});
    Press({KEY_F1});
    Dismiss(L"The result must lie between");
    Fill({L"0.5"});
    Press({KEY_F1});
    EXPECT_EQ(Value(L"HDist-Grid"), L"199.500 m");
}

TEST_F(Calculations, SegmentationAsksForEachControlPointUntilToldAll)
{
    StoreAsControl();
    for (const auto* id : {L"S1", L"S2", L"S3", L"S4"})
        Add(id, 1, 1, 1);
    Segment(L"6", L"S1");
    Expect(L"ids exist already");
    Press({KEY_F6}, L"S1 exists already");
    Press({KEY_ESC}, L"S2 exists already");
    Press({KEY_F6}, L"S3 exists already");
    Press({KEY_F3}, L"Segmentation Result");
    EXPECT_EQ(Value(L"Points Created"), L"2");
    for (const auto* id : {L"S1", L"S3", L"S4"})
        ExpectPoint(id, 1, 1, 1);
    ExpectPoint(L"S2", 80 / 3.0, 20, 100 + 5 / 3.0);
    ExpectPoint(L"S5", 200 / 3.0, 50, 100 + 25 / 6.0);
    const auto record = Records("CogoSegmentationApplResults").at(0);
    EXPECT_EQ(record.Keys(), "_Method _NbOfPtsCreated _NbOfSegments _SegMethod _SegmentLength _SubTask _Task");
    EXPECT_EQ(Records("CogoLineCalcsApplResults").at(0).Number("_CoordSource"), 41);
}

TEST_F(Calculations, ASegmentationAgainReplacesItsPoints)
{
    Segment(L"2", L"S1");
    Expect(L"Segmentation Result");
    Press({KEY_F1}, L"Calc");
    Press({KEY_F1}, L"Define Segmentation");
    Fill({L"", L"4", L"S1"});
    Press({KEY_F1}, L"ids exist already");
    Expect(L"to 25.000 m apart");
    Press({KEY_F2}, L"Segmentation Result");
    ExpectPoint(L"S1", 20, 15, 101.25);
    ExpectPoint(L"S2", 40, 30, 102.5);
}

TEST_F(Calculations, TheNextLineIsDividedLikeTheLastAndGetsOtherIds)
{
    Start(Lines);
    Fill({L">", L"", L"A", L"B"});
    Press({KEY_F1}, L"Define Segmentation");
    Fill({L">", L"15", L"S1", L"2"});
    Press({KEY_ESC, KEY_F1}, L"Define Segmentation");
    Press({KEY_F1}, L"Segmentation Result");
    ExpectPoint(L"S11", 72, 54, 104.5);
    Press({KEY_F1}, L"Calc");
    Press({KEY_F1}, L"Define Segmentation");
    EXPECT_EQ(Value(L"Segment Length"), L"15.000 m");
    EXPECT_EQ(Value(L"Start Point ID"), L"");
    EXPECT_EQ(Value(L"Point ID Inc"), L"2");
}

TEST_F(Calculations, SegmentationNeedsEnoughIdsAndNotTooManySegments)
{
    Segment(L"5", L"");
    Dismiss(L"Enter the id of the first");
    Enter(L"ABCDEFGHIJKLMNO7");
    Press({KEY_F1});
    Dismiss(L"ids run out");
    Press({KEY_UP, KEY_UP});
    Fill({L">", L"0.01", L"S1"});
    Press({KEY_F1});
    Dismiss(L"more than 1000 segments");
    EXPECT_EQ(Focus(), L"Segment Length");
    EXPECT_THAT(Records("CogoSegmentationApplResults"), testing::IsEmpty());
}

TEST_F(Calculations, AnArcBetweenTangentsGetsItsEndsAsPoints)
{
    Start(Arcs);
    Fill({L">>", L">>", L"L", L"V", L"K", L"78.539816"});
    Press({KEY_F1}, L"Define Segmentation");
    Fill({L"<", L"50", L"R1", L"10"});
    Press({KEY_F1}, L"Segmentation Result");
    ExpectPoint(L"R1", 200, 50, 102);
    ExpectPoint(L"R11", 164.64466, 35.35534, 101);
    ExpectPoint(L"R21", 150, 0, 100);
}

TEST_F(Calculations, AnAnglePerSegmentStaysAfterAShorterArc)
{
    Start(Arcs);
    Fill({L">>", L"", L"K", L"L", L"50"});
    Press({KEY_F1}, L"Define Segmentation");
    Fill({L"<", L"60"});
    for (const auto* const radius : {L"100", L"50"}) {
        Press({KEY_ESC}, L"Radius");
        Enter(radius);
        Press({KEY_F1}, L"Define Segmentation");
    }
    Expect(L"60.0000 g");
}

// In the place of the stake-out: F1 says that it has stored a point.
class FakeStakeoutC : public ControllerC {
public:
    struct KeysC : ModelC, ABL::DataExchangeC {};

    FakeStakeoutC()
    {
        SetModel(m_poKeys.Get());
        AddDialog(0, std::make_unique<StandardDialogC>(), true);
        SetFunctionKey(F1, L"ALL", [this] {
            m_poKeys->SetValue("StkPntStored", true);
            Close(1003);
        });
    }

    StringC GetTitleStr() const override
    {
        StringC id;
        double east = 0;
        m_poKeys->GetString("ManPtID", id);
        m_poKeys->GetValue("StkPosE", east);
        return UTL::Format(L"Stake %s %.1f", id, east);
    }

private:
    const UTL::RefPtrC<KeysC> m_poKeys = UTL::MakeRef<KeysC>();
};

TEST_F(Calculations, StakedPointsAreMarked)
{
    constexpr unsigned short STAKEOUT = 1001;
    constexpr unsigned long STAKED = 8;
    ABL::ControllerFactoryContainerC::UnRegisterFactory(STAKEOUT, 0);
    Segment(L"4", L"S1");
    Press({KEY_F5});
    Dismiss(L"not installed");

    const ABL::ControllerFactoryC<FakeStakeoutC, STAKEOUT> stakeout;
    Press({KEY_F5}, L"Stake S1 600020.0");
    Press({KEY_F1}, L"Stake S2 600040.0");
    Press({KEY_ESC}, L"was not staked");
    Press({KEY_F6}, L"Stake S2");
    Press({KEY_ESC, KEY_F4}, L"Line Calculations");
    EXPECT_EQ(Stored(L"S1").at(0).status, STAKED);
    EXPECT_EQ(Stored(L"S2").at(0).status, 0U);

    Press({KEY_ESC});
    Start(Arcs);
    Fill({L"<", L"<", L"K", L"L", L"M"});
    Press({KEY_F1}, L"Arc Centre Result");
    Enter(L"Z");
    Press({KEY_F5}, L"Stake Z 600200.0");
    Press({KEY_F1, KEY_F1}, L"has been stored");
    EXPECT_EQ(Stored(L"Z").at(0).status, STAKED);
    EXPECT_EQ(Records("CogoArcCalcsApplResults").at(0).Text("_CenterPtID"), L"Z");
}

TEST_F(Calculations, TwoSolutionsKeepTheIdsThatTheyWereStakedUnder)
{
    constexpr unsigned short STAKEOUT = 1001;
    ABL::ControllerFactoryContainerC::UnRegisterFactory(STAKEOUT, 0);
    const ABL::ControllerFactoryC<FakeStakeoutC, STAKEOUT> stakeout;
    Start(Intersection);
    Fill({L">>", L"D", L"100", L"A", L"20"});
    Press({KEY_F1}, L"two solutions");
    Enter(L"X1");
    Press({KEY_F5}, L"Stake X1 600007.7");
    Press({KEY_F1, KEY_F3}, L"X2");
    Press({KEY_F5}, L"Stake X2 600000.0");
    Press({KEY_F1, KEY_F3}, L"X1");
    Press({KEY_F3}, L"X2");
    Press({KEY_F1}, L"has been stored");
    EXPECT_EQ(Value(L"Point ID"), L"X1");
    Press({KEY_F1}, L"Method");
    ExpectPoint(L"X1", 100 / 13.0, 240 / 13.0, NAN);
    ExpectPoint(L"X2", 0, -20, NAN);
}

TEST_F(Calculations, NothingIsStoredWhileTheCardIsOut)
{
    auto& hardware = BSS::HAL::SimulationC::Instance();
    Do([] { MakeTestJob(L"Card", ABL::AppSystemInfoC::DEV_Card); });
    AddParcel();
    Start(Traverse);
    Fill({L"", L"", L"", L"10"});
    Press({KEY_F1}, L"Traverse Result");
    hardware.InsertCard(false);
    StoreAs(L"X", L"No memory card");
    Press({KEY_ENTER}, L"Traverse Result");
    EXPECT_THAT(Stored(L"X"), testing::IsEmpty());
    hardware.InsertCard(true);
    Press({KEY_F1}, L"has been stored");
    ExpectPoint(L"X", 0, 10, 100);
}

TEST_F(Calculations, ARecordThatFailsTakesItsPointAlong)
{
    StoreAsControl();
    Do([] {
        const auto function = UTL::MakeRef<COG::CogoModelC>();
        auto screen = std::make_unique<COG::ResultControllerC>();
        const auto fail = [](const auto&) { throw ODM::DbErrorC(ODM::DbErrorC::EK_StorageFull, "full"); };
        screen->Present(*function,
                        {.solutions = {P(SDI::LOCAL_GRID, {1, 2, 3})}, .draw = [](auto&) {}, .writeRecords = fail});
        AppMgntC::ShowController(std::move(screen));
    });
    StoreAs(L"C", L"exists already");
    Press({KEY_F6});
    Dismiss(L"memory is full");
    EXPECT_EQ(Screen().title, L"New Point");
    ExpectPoint(L"C", 20, 90, 103);
}
} // namespace
