#include "Appframe/Data/DMPointNewController.h"
#include "Appframe/Test/Histories.h"
#include "Applications/WMX/RefLine/SlopeMask.h"
#include "Applications/WMX/RefLine/Test/RefLineFixture.h"
#include "Applications/WMX/Stakeout/ReferenceDefinition.h"
#include "Baselink/Files/Archive.h"
#include "Baselink/Files/File.h"
#include "Baselink/Files/PathMap.h"
#include "Baselink/Hardware.h"
#include "Unitswap/Test/TestUtm.h"

#include <gmock/gmock.h>

namespace {
using namespace GUI;
using namespace REF;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class RefLineSurvey : public RefLineFixtureC {
protected:
    static void BeginSurvey() { Press({KEY_F1}, L"Survey to Reference"); }
    static std::vector<StringC> FirstKeys()
    {
        const auto keys = Screen().keys;
        return {keys.begin(), keys.begin() + 6};
    }
    static RecordT LastResult() { return Results("RefLineSurveyResult").at(Points().size() - 1); }
};
using RefLineDefinition = RefLineSurvey;
using RefLineSettings = RefLineSurvey;

TEST_F(RefLineSurvey, ShowsAndStoresWherePointsLieBesideALine)
{
    Configure([](ConfigModelC& config) {
        config.m_eHeightUse = HeightUseT::Reference;
        config.m_eChainageUse = YesNoT::Yes;
        config.m_eChainageFormat = EditDistanceCtrlC::DF_Station1000;
    });
    Define(L"Survey to Line");
    ExpectLine(L"Line Length", L"40.000");
    Fill(L"Chainage", L"1200");
    BeginSurvey();
    ExpectLine(L"ΔOffset", L"-----");
    MeasureAt(-10, 17, 2);
    ExpectLine(L"Chainage", L"1+210.000");
    ExpectLine(L"ΔOffset", L"3.000");
    ExpectLine(L"ΔHt Line", L"0.500");
    Shot("survey-line");

    // Beyond the end, to the left and below, in face II
    const auto point = StoreAt(30, 24, 3.1, true);
    ExpectAt(point, 30, 24, 3.1);
    EXPECT_EQ(point.position.GetCoordinateSourcePos(), SDI::PositionC::CS_RefLineSurvey);
    const auto result = LastResult();
    result.Expect({{"_StakedOffset", -4},
                   {"_StakedDistStart", 50},
                   {"_StakedDistEnd", -10},
                   {"_StakedChainage", 1250},
                   {"_StakedHtOffset", -0.4},
                   {"_DeltaHtStart", 2.1},
                   {"_DeltaPerpHtLine", -0.39950},
                   {"_DeltaPerpDist", -4.01990},
                   {"_DeltaSpatDist", 50.04249},
                   {"_DesginSlp", 50 * GON},
                   {"_DesignHingeH", 0},
                   {"_MeasuredHDHing", -4}});
    EXPECT_FALSE(result.Has("_MeasuredSlope") || result.Has("_DeltaHtSlope") || result.Has("_SlopeCutFill"));

    const auto runs = Runs();
    ASSERT_EQ(runs.size(), 1U);
    const auto& [type, settings] = runs[0];
    EXPECT_EQ(type, 10011U);
    EXPECT_EQ(settings.Text("_Method"), L"Measure Points");
    EXPECT_EQ(settings.Text("_RefLineType"), L"Line");
    EXPECT_EQ(settings.Text("_LineEndPtID"), L"B");
    settings.Expect({{"_RefChainage", 1200},
                     {"_LineStartEast", -20},
                     {"_LineEndNorth", 20},
                     {"_LineEndOrtHt", 3},
                     {"_LineLength", 40},
                     {"_LineAzimuth", 100 * GON},
                     {"_LineGrade", std::atan(20)}});
    EXPECT_FALSE(settings.Has("_RefLineID") || settings.Has("_ArcRadius"));
}

// The slope page is never in front while the points are stored.
TEST_F(RefLineSurvey, EachPointIsStoredWithItsOwnSlopeValues)
{
    Define(L"Survey to Line");
    FillPage(KEY_F3, {{L"Use Slope", L"Yes"},
                      {L"Slope Type", L"Right Down"},
                      {L"Slope Grade", L"1:2"},
                      {L"Hinge Hz Offset", L"1"},
                      {L"Hinge V Offset", L"0.5"}});
    BeginSurvey();
    StoreAt(0, 15, -0.2);
    LastResult().Expect({{"_DeltaHtSlope", -0.3},
                         {"_MeasuredHDHing", 4},
                         {"_MeasHtDiffHing", -1.7},
                         {"_MeasuredSlope", std::atan(0.425)},
                         {"_MeasuredSDHing", 4.34626},
                         {"_DesginSlp", std::atan(0.5)},
                         {"_DesignHingeV", 0.5}});
    EXPECT_EQ(LastResult().Text("_SlopeCutFill"), L"Cut");
    StoreAt(5, 13, -1.75);
    LastResult().Expect({{"_DeltaHtSlope", 0.25}});
    EXPECT_EQ(LastResult().Text("_SlopeCutFill"), L"Fill");

    NextPage();
    MeasureAt(0, 15, -0.2);
    ExpectLine(L"Cut", L"0.300");
    ExpectLine(L"Current Slope", L"1:2.353");
    Shot("survey-slope");
    MeasureAt(0, 22, 0);
    ExpectLine(L"ΔOffset", L"-2.000");
    ExpectLine(L"Cut/Fill", L"-----");
    ExpectLine(L"ΔLine", L"-----");
}

TEST_F(RefLineSurvey, AnOffsetArcThroughThreePoints)
{
    DefineArc(L"Survey to Arc");
    ExpectLine(L"Arc Length", L"46.365");
    FillPage(KEY_F4, {{L"Arc Offset", L"25"}});
    Press({KEY_F1});
    Answer(L"beyond the centre", L"OK");
    FillPage(KEY_F4, {{L"Arc Offset", L"5"}, {L"Height Offset", L"0.25"}});
    BeginSurvey();
    Expect(L"Offsets are in use");
    StoreAt(0, 27, 2);
    LastResult().Expect(
        {{"_StakedOffset", -2}, {"_StakedDistStart", 20 * std::atan(4.0 / 3)}, {"_StakedHtOffset", 0.75}});
    EXPECT_FALSE(LastResult().Has("_StakedChainage"));
    const RecordT settings = Runs().at(0).second;
    settings.Expect({{"_RefOffset", 5},
                     {"_RefHtOffset", 0.25},
                     {"_ArcRadius", 25},
                     {"_ArcPt2North", 25},
                     {"_ArcPt2OrtHt", 2},
                     {"_ArcPt3East", 20}});
    EXPECT_EQ(settings.Text("_ArcPt2ID"), L"C");
}

TEST_F(RefLineSurvey, HeightsComeFromTheTerrainOrAsTyped)
{
    UseTerrain();
    Configure([](ConfigModelC& config) { config.m_bEditHeight = true; });
    Define(L"Survey to Line");
    FillPage(KEY_F4, {{L"DTM Ht Offset", L"-0.5"}});
    BeginSurvey();
    MeasureAt(10, 20, 7);
    ExpectLine(L"Design Height", L"6.500");
    ExpectLine(L"ΔHt Design", L"0.500");
    Fill(L"Design Height", L"8");
    ExpectLine(L"ΔHt Design", L"-1.000");
    Measure();
    LastResult().Expect({{"_StakedHtOffset", -1}, {"_DeltaHtStart", 6}});

    MeasureAt(35, 20, 7);
    Expect(L"No terrain model");
    Measure();
    EXPECT_FALSE(LastResult().Has("_StakedHtOffset"));
}

TEST_F(RefLineSurvey, AReferenceWithoutHeightsGivesNone)
{
    AddPoint(L"D", 0, -10, NAN);
    Define(L"Survey to Line", L"D", L"C");
    BeginSurvey();
    MeasureAt(2, 5, 1);
    ExpectLine(L"ΔOffset", L"2.000");
    ExpectLine(L"ΔHt Start", L"-----");
    Measure();
    EXPECT_FALSE(LastResult().Has("_StakedHtOffset") || LastResult().Has("_DeltaHtStart") ||
                 LastResult().Has("_DeltaPerpDist"));
    EXPECT_FALSE(Runs().at(0).second.Has("_LineStartOrtHt") || Runs().at(0).second.Has("_LineGrade"));
}

// Nobody knows there how far the ellipsoid lies below the line.
TEST_F(RefLineSurvey, ALineIsMeasuredInAJobWhoseGeoidFileIsGone)
{
    Do([] {
        CVT::UseUtm32();
        const auto set = std::make_shared<CVT::TransformationSetC>(*CVT::GetActiveTransformationSet());
        const CVT::GeoidModelC gone(L"Geoid", "gone.grid", 0, 0);
        set->SetGeoidModel(&gone);
        CVT::SetActiveTransformationSet(set);
    });
    Define(L"Survey to Line");
    BeginSurvey();
    ExpectAt(StoreAt(0, 18, 1), 0, 18, 1);
    const RecordT settings = Runs().at(0).second;
    settings.Expect({{"_LineStartOrtHt", 1}});
    EXPECT_FALSE(settings.Has("_LineStartEllHt"));
    Do([] { CVT::SetActiveTransformationSet({}); });
}

// The example of the page that tells of format files, as an editor of another system saves it
TEST_F(RefLineSurvey, TheLogFileFollowsItsFormatFile)
{
    std::filesystem::path project = std::filesystem::current_path();
    while (!exists(project / "docs/exchange.md") && project.has_relative_path())
        project = project.parent_path();
    std::string page;
    ASSERT_TRUE(BSS::BIO::LoadFile(project / "docs/exchange.md", page));
    const auto begin = page.find("```\n") + 4;
    std::string format = "\xEF\xBB\xBF" + page.substr(begin, page.find("```", begin) - begin);
    for (auto end = format.find('\n'); end != format.npos; end = format.find('\n', end + 2))
        format.insert(end, 1, '\r');
    const auto getFolder = [](CPI::FileTypeT kind) {
        std::string folder;
        CDT::FIL::PathMapC::getPath(JobsT::GetDefaultDevice() - 1, kind, folder);
        return std::filesystem::path(folder);
    };
    ASSERT_TRUE(BSS::BIO::SaveFile(getFolder(CPI::ftFormat) / "Line.frt", format));
    Configure([](ConfigModelC& config) {
        config.SetLogFileGen(true);
        config.SetLogFileName(L"Line.txt");
        config.SetFormatFileName(L"Line.frt");
    });

    Define(L"Survey to Line");
    BeginSurvey();
    const StringC first = StoreAt(12, 24, 1.5).id;
    const StringC second = StoreAt(-10, 17, -1.3).id;
    Press({KEY_F4}, L"Define Reference");
    std::string log;
    ASSERT_TRUE(BSS::BIO::LoadFile(getFolder(CPI::ftUserAscii) / "Line.txt", log));
    EXPECT_EQ(UTL::FromUtf8(log), L"From A to B, 40.000 m\nPoint;Along;Offset;Height\n" + first +
                                      L";32.000 m;-4.000 m;1.500 m\n" + second + L";10.000 m;3.000 m;-1.300 m\n");
}

TEST_F(RefLineSurvey, TwoFacesAveragingAndTheLogFile)
{
    Configure([](ConfigModelC& config) {
        config.SetLogFileGen(true);
        config.SetLogFileName(L"Line.txt");
    });
    Define(L"Survey to Line");
    BeginSurvey();
    AimAt(0, 18, 1);
    HostC::Press({KEY_SHIFT, KEY_F4});
    AimInFace2(0, 18, 1);
    const StringC id = WaitForPoint(1).id;
    LastResult().Expect({{"_StakedOffset", 2}});
    ExpectKey(KEY_F1, L"ALL");
    Fill(L"Point ID", id);
    StoreAt(0, 18.002, 1);
    Expect(L"2 measurements on pt");
    Press({KEY_F4}, L"Define Reference");

    std::string folder, log;
    CDT::FIL::PathMapC::getPath(JobsT::GetDefaultDevice() - 1, CPI::ftUserAscii, folder);
    ASSERT_TRUE(BSS::BIO::LoadFile(std::filesystem::path(folder) / "Line.txt", log));
    EXPECT_THAT(log, testing::AllOf(HasSubstr("Line Length = 40.000 m"), HasSubstr("Staked Offset = 1.99")));
}

TEST_F(RefLineSurvey, ATapOnTheMapTurnsTheTelescope)
{
    Define(L"Survey to Line");
    BeginSurvey();
    MeasureAt(-10, 12, 2);
    ExpectLine(L"ΔOffset", L"8.000");
    NextPage();
    Expect(L"ΔOffs: 8.000");
    TestScreen::Tap(L"B");
    EXPECT_TRUE(Shows(L"ΔOffs: 8.000"));
    TestScreen::Tap(308, 90);
    Shot("survey-map");
    TestScreen::Tap(L"B");
    EXPECT_TRUE(Until([] {
        WPI::MeasDataC meas;
        WPI::Sensor()->GetMeasurementRunning(WPI::Sensor()->GetMeasHandleLast(), meas);
        return std::abs(meas.GetAzimuth() / GON - 50) < 5;
    }));
}

TEST_F(RefLineSurvey, NothingIsLeftOfARunWithoutAPointNorOfARefusedOne)
{
    auto& hardware = BSS::HAL::SimulationC::Instance();
    MakeJob(L"Control", ABL::JobHelperC::JUT_DataJob);
    Write([] {
        SMP::AddControlPoint(*JobsT::GetDataJobDatabase(false), L"A", 0, 0, 0);
        SMP::AddControlPoint(*JobsT::GetDataJobDatabase(false), L"B", 0, 10, 0);
    });
    Do([] {
        ODM::DbConnectionC connection;
        ABL::ConnectToJobs(connection, JobsT::DEV_Card);
        ODM::DbDatabaseInfoC job;
        job.SetJobName(L"On the card");
        connection.CreateDatabase(job);
        JobsT::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, job, JobsT::DEV_Card);
    });
    Define(L"Survey to Line");
    BeginSurvey();
    AimAt(3, 4, 0);
    hardware.InsertCard(false);
    Press({KEY_F1});
    Answer(L"No memory card", L"OK");
    hardware.InsertCard(true);
    Press({KEY_ESC}, L"Define Reference");
    EXPECT_THAT(Points(), IsEmpty());
    EXPECT_THAT(Runs(), IsEmpty());
}

// --- The definition

TEST_F(RefLineDefinition, LinesByAzimuthAndArcsByRadius)
{
    Define(L"Survey to Line");
    Choose(L"Method", L"Pt/Brg/Dst/ΔHt");
    EXPECT_EQ(Value(L"Line Length"), L"no line");
    Fill(L"Azimuth", L"200");
    Fill(L"Horiz Dist", L"30");
    Fill(L"ΔHeight", L"-3");
    Shot("define-azimuth");
    BeginSurvey();
    StoreAt(-18, 5, 0);
    LastResult().Expect({{"_StakedOffset", -2}, {"_StakedDistStart", 15}, {"_StakedDistEnd", 15}});
    Runs().at(0).second.Expect({{"_LineEndOrtHt", -2}, {"_LineEndNorth", -10}});
    EXPECT_FALSE(Runs().at(0).second.Has("_LineEndPtID"));

    Press({KEY_ESC}, L"Define Reference");
    Choose(L"Method", L"Pt/Brg/Dst/Grade");
    Fill(L"Grade", L"1:20");
    BeginSurvey();
    StoreAt(-18, 5, 0);
    Runs().at(1).second.Expect({{"_LineEndOrtHt", 2.5}});

    Press({KEY_ESC, KEY_ESC}, L"Choose Task");
    TestScreen::Tap(L"Survey to Arc");
    Fill(L"Radius", L"-19.9");
    Press({KEY_F1});
    Answer(L"20.000 m", L"OK");
    Enter(L"-25");
    BeginSurvey();
    StoreAt(0, 8, 0);
    LastResult().Expect({{"_StakedOffset", 2}, {"_StakedDistStart", 25 * std::atan(4.0 / 3)}});
}

TEST_F(RefLineDefinition, RefusesPointsThatMakeNoReference)
{
    AddPoint(L"A2", -20, 20.0005, 7);
    AddPoint(L"M", 0, 20, 0);
    Write([] {
        SDI::PositionC geographic({SDI::CrsC::SK_Ellipsoidal, SDI::CrsC::DK_WGS84, SDI::CrsC::HK_Ellipsoidal},
                                  {0.8, 0.15, 400});
        geographic.SetCoordinateClass(SDI::PositionC::CC_Control);
        SMP::AddControlPoint(*Job(), L"W", 0, 0, 0)->SetPosition(geographic);
        geographic.GetCoords().SetOrd1(0.80001);
        SMP::AddControlPoint(*Job(), L"W2", 0, 0, 0)->SetPosition(geographic);
        SDI::PositionC height(SDI::LOCAL_HEIGHT, {0, 0, 5});
        height.SetCoordinateClass(SDI::PositionC::CC_Control);
        SMP::AddControlPoint(*Job(), L"Bench", 0, 0, 0)->SetPosition(height);
    });
    Define(L"Survey to Line");
    for (const auto& [start, end, message] : {std::tuple(L"A", L"A", L"must not be"),
                                              {L"A", L"A2", L"too close"},
                                              {L"A", L"Bench", L"no plan coordinates"},
                                              {L"A", L"W", L"cannot be converted"},
                                              {L"W2", L"W", L"cannot be converted"}})
    {
        Choose(L"Start Point", start);
        Choose(L"End Point", end);
        ExpectLine(L"Line Length", L"-----");
        Press({KEY_F1});
        Answer(message, L"OK");
    }
    Choose(L"Ref to Use", L"Frm Fixpoint Job");
    Press({KEY_F1});
    Answer(L"Choose a reference", L"OK");

    Press({KEY_ESC}, L"Choose Task");
    TestScreen::Tap(L"Survey to Arc");
    Choose(L"Ref to Use", L"Enter New");
    Choose(L"Method", L"3 Points");
    Choose(L"Start Point", L"A");
    Choose(L"Second Point", L"M");
    Choose(L"End Point", L"B");
    Press({KEY_F1});
    Answer(L"one line", L"OK");
}

// 1e-5 rad of longitude are 43.106 m there, and W3 lies 7.46e-5 rad west of the central meridian.
TEST_F(RefLineDefinition, PointsInWgs84AreTakenIntoTheLocalGrid)
{
    const auto add = [](const wchar_t* id, double latitude, double longitude) {
        SDI::PositionC position({SDI::CrsC::SK_Ellipsoidal, SDI::CrsC::DK_WGS84, SDI::CrsC::HK_Ellipsoidal},
                                {latitude, longitude, 400});
        position.SetCoordinateClass(SDI::PositionC::CC_Control);
        SMP::AddControlPoint(*Job(), id, 0, 0, 0)->SetPosition(position);
    };
    Write([&] {
        add(L"W1", 0.83, 0.157);
        add(L"W2", 0.83, 0.15701);
        add(L"W3", 0.830002, 0.157005);
    });
    Do(CVT::UseUtm32);
    Define(L"Survey to Line", L"W1", L"W2");
    ExpectLine(L"Line Length", L"43.106");
    Press({KEY_ESC}, L"Choose Task");
    TestScreen::Tap(L"Survey to Arc");
    Choose(L"Method", L"3 Points");
    Choose(L"Start Point", L"W1");
    Choose(L"Second Point", L"W3");
    Choose(L"End Point", L"W2");
    BeginSurvey();
    StoreAt(0, 18, 1);
    Runs().at(0).second.Expect({{"_ArcPt2East", 499678.2896}});
    Do([] { CVT::SetActiveTransformationSet({}); });
}

TEST_F(RefLineDefinition, TakesAnArcThatTheJobKeepsAlsoWhenItsPointIsGone)
{
    Do([] {
        const auto point = [](const wchar_t* id) { return ABL::DBCommonFunctionsC::GetMain(id, Job()); };
        const STO::ReferenceDefinitionT made{.kind = STO::ManageKindT::Arc,
                                             .arcMethod = STO::AM_ThreePoints,
                                             .startPt = point(L"A"),
                                             .secondPt = point(L"C"),
                                             .endPt = point(L"B")};
        STO::StoreReference(*Job(), L"BAY", made, *STO::CreateReference(made).element);
    });
    Write([] { ABL::DBCommonFunctionsC::GetMain(L"C", Job())->ModifyStatus(ODM::DbTechnicalPointC::TPS_Deleted, 0); });
    Define(L"Survey to Arc");
    Choose(L"Ref to Use", L"Frm Fixpoint Job");
    ExpectLine(L"Reference Arc", L"BAY");
    ExpectLine(L"End Point", L"B");
    ExpectLine(L"Arc Length", L"46.365");
    Shot("define-job-arc");
    Press({KEY_F1}, L"Point C of this reference has been deleted.");
    Press({KEY_F6}, L"Survey to Reference");
    StoreAt(0, 29, 0);
    LastResult().Expect({{"_StakedOffset", 1}});
    EXPECT_EQ(Runs().at(0).second.Text("_RefLineID"), L"BAY");
    EXPECT_EQ(Runs().at(0).second.Text("_ArcPt1ID"), L"A");
}

// A and B are at -20 / 20 and 20 / 20 (E / N).
TEST_F(RefLineDefinition, ALineThatTheJobKeepsGoesWithItsPoints)
{
    const auto store = [](const wchar_t* name, STO::RefLineMethodT method) {
        const STO::ReferenceDefinitionT made{.lineMethod = method,
                                             .startPt = ABL::DBCommonFunctionsC::GetMain(L"A", Job()),
                                             .endPt = ABL::DBCommonFunctionsC::GetMain(L"B", Job()),
                                             .azimuth = 100 * GON,
                                             .hDistGrid = 40};
        STO::StoreReference(*Job(), name, made, *STO::CreateReference(made).element);
    };
    Do([&] {
        store(L"AZIMUTH", STO::LM_PointAzDistGrade);
        store(L"POINTS", STO::LM_TwoPoints);
        const SDI::PositionC place(SDI::LOCAL_GRID, {25, -20, 1});
        EXPECT_TRUE(ABL::TransactionManagerC::RunWrite([&] {
            auto position = ABL::DBCommonFunctionsC::GetMain(L"A", Job())->GetPosition();
            position.SetCoords(place.GetCoords());
            return !ABL::WriteNewPoint(Job(), L"A", position).IsNull();
        }));
    });
    Define(L"Survey to Line");
    Choose(L"Ref to Use", L"Frm Fixpoint Job");
    ExpectLine(L"Reference Line", L"AZIMUTH");
    BeginSurvey();
    StoreAt(0, 24, 0);
    LastResult().Expect({{"_StakedOffset", 1}, {"_StakedDistStart", 20}});
    Press({KEY_ESC}, L"Reference Line");
    Choose(L"Reference Line", L"POINTS");
    ExpectLine(L"Line Length", L"40.311");
    BeginSurvey();
    StoreAt(20, 20, 0);
    LastResult().Expect({{"_StakedOffset", 0}, {"_StakedDistEnd", 0}});
}

// All the newest records are of M.
TEST_F(RefLineDefinition, ProposesEachPointOnceAndTheFormerEndsAsTheyAreNow)
{
    const auto measure = [](double north, long source = SDI::PositionC::CS_None) {
        return Do([=] { return Histories::Measure(L"M", {SDI::LOCAL_GRID, {north, -20, 1}}, source); });
    };
    const auto first = measure(50);
    measure(50.02);
    measure(50.3, SDI::PositionC::CS_Stakeout);
    Start();
    ChooseTask(L"Survey to Line");
    ExpectLine(L"Start Point", L"M");
    ExpectLine(L"End Point", L"C");
    Choose(L"End Point", L"A");
    ExpectLine(L"Line Length", L"30.010");
    BeginSurvey();
    Press({KEY_ESC, KEY_ESC}, L"Choose Task");
    Do([&] { Histories::Delete(first); });
    TestScreen::Tap(L"Survey to Line");
    ExpectLine(L"Start Point", L"M");
    ExpectLine(L"Line Length", L"30.020");
}

TEST_F(RefLineDefinition, PointsArePickedOnTheMapOrMeasuredIntoTheDataJob)
{
    MakeJob(L"Today", ABL::JobHelperC::JUT_MeasJob);
    const auto measJob = [] { return Do([] { return StringC(JobsT::GetMeasJobDbInfo()->GetJobName()); }); };
    Define(L"Survey to Line");
    NextPage();
    Shot("define-map");
    const auto texts = Screen().texts;
    const auto label = std::ranges::find(texts, L"C", &ScreenStateT::ItemT::text)->rect;
    TestScreen::Tap(label.left - 5, label.bottom - 2);
    NextPage();
    ExpectLine(L"End Point", L"C");
    ExpectLine(L"Line Length", L"22.361");

    Press({KEY_F5});
    ExpectKey(KEY_F1, L"ALL");
    AimAt(-20, -10, 0);
    HostC::Press({KEY_F1});
    ExpectLine(L"Line Length", L"30.000");
    EXPECT_EQ(measJob(), L"Today");
    EXPECT_THAT(Points(), IsEmpty());

    Press({KEY_F5});
    ExpectKey(KEY_F1, L"ALL");
    EXPECT_EQ(measJob(), L"Site");
    FailPower();
    EXPECT_EQ(measJob(), L"Today");
}

TEST_F(RefLineDefinition, AfterAPowerFailureTheLastOneComesWithItsOffsets)
{
    Define(L"Survey to Line", L"B", L"A");
    FillPage(KEY_F4, {{L"Line Offset", L"1.2"}});
    BeginSurvey();
    FailPower();

    Start();
    ChooseTask(L"Survey to Line");
    Expect(L"Offsets move the reference");
    ExpectLine(L"Start Point", L"B");
    BeginSurvey();
    StoreAt(5, 21.2, 0);
    LastResult().Expect({{"_StakedOffset", 0}, {"_StakedDistStart", 15}});
}

TEST_F(RefLineDefinition, WithHeightsFromTheLineAFormerShiftAndRotationDoNotApply)
{
    Define(L"Survey to Line");
    FillPage(KEY_F4, {{L"Line Offset", L"1"}, {L"Line Shift", L"5"}, {L"Line Rotation", L"100"}});
    BeginSurvey();
    StoreAt(-17, 9, 0);
    LastResult().Expect({{"_StakedOffset", 2}, {"_StakedDistStart", 10}});
    Quit();

    Configure([](ConfigModelC& config) { config.m_eHeightUse = HeightUseT::Reference; });
    Define(L"Survey to Line");
    Press({KEY_F4}, L"Define Line Offsets");
    EXPECT_EQ(Value(L"Line Shift"), L"no line");
    Press({KEY_ESC}, L"Define Reference");
    BeginSurvey();
    StoreAt(-17, 9, 0);
    LastResult().Expect({{"_StakedOffset", 10}, {"_StakedDistStart", 3}});
    Runs().at(1).second.Expect({{"_RefOffset", 1}, {"_RefShift", 0}, {"_RefRotate", 0}});
}

// --- The settings

TEST_F(RefLineSettings, OlderArchivesKeepWhatTheyHold)
{
    using WordT = unsigned short;
    const auto load = [](unsigned long version) {
        return Do([=] {
            CPI::ConfigSetArchiveC archive(10010, 0, version);
            archive << StringC(L"Mask") << WordT(2) << WordT(0);
            if (version >= 4)
                archive << WordT(0) << WordT(3);
            archive << WordT(8) << WordT(0) << WordT(1) << WordT(2) << WordT(0) << 0.1 << WordT(1) << 0.2 << WordT(0)
                    << 0.3;
            archive.Store();
            const auto config = UTL::MakeRef<ConfigModelC>();
            config->LoadConfigData();
            return std::pair<STO::SettingsT, RefSettingsT>(*config, *config);
        });
    };
    for (const unsigned long version : {1, 2, 3, 4, 5}) {
        SCOPED_TRACE(version);
        const auto [stake, own] = load(version);
        EXPECT_EQ(own.m_eHeightUse, HeightUseT::Terrain);
        EXPECT_TRUE(stake.m_bEditHeight);
        EXPECT_EQ(own.UsesChainage(), version >= 4);
        EXPECT_EQ(stake.m_eOrientation, version >= 3 ? STO::OrientationT::ToStation : STO::OrientationT::FromStation);
        EXPECT_EQ(stake.m_eStakeMode, STO::StakeModeT::Polar);
        EXPECT_EQ(stake.m_ePosCheck, YesNoT::Yes);
        EXPECT_EQ(stake.m_dBeepDist, 0.3);
        EXPECT_EQ(own.m_dCurveIncrement, 5);
    }
    EXPECT_EQ(load(7).second.m_eHeightUse, HeightUseT::StartPoint);
}

TEST_F(RefLineSettings, LinesFollowEachOtherAndHeightsAreChosenAtTheBeginOnly)
{
    Start();
    Press({KEY_SHIFT, KEY_F2}, L"Configuration");
    Choose(L"Stake Mode", L"Polar");
    Choose(L"Visual Guides", L"Off");
    Choose(L"Orientation", L"To Arrow");
    EXPECT_EQ(Value(L"Stake Mode"), L"Orthogonal");
    EXPECT_FALSE(IsEditable(L"Stake Mode"));
    EXPECT_THAT(Entries(L"Visual Guides"), ElementsAre(L"Arrows & Graphics", L"Graphics"));
    EXPECT_EQ(Value(L"Format"), L"no line");
    Choose(L"Use Chainage", L"Yes");
    EXPECT_THAT(Entries(L"Format"), ElementsAre(L"123456.789", L"+123+456.789", L"1234+56.789", L"123+456.789"));
    Shot("settings-general");
    Press({KEY_F6, KEY_F6});
    Choose(L"Heights from", L"Terrain Model");
    NextPage();
    EXPECT_FALSE(IsEditable(L"Curve Increment"));
    Choose(L"Densify Curves", L"Yes");
    Shot("settings-line");
    Fill(L"Curve Increment", L"0");
    Expect(L"0.010");
    Press({KEY_ESC, KEY_F1}, L"Reference Line Begin");
    Shot("begin");
    Quit();

    Configure([](ConfigModelC& config) {
        EXPECT_EQ(config.m_eHeightUse, HeightUseT::Terrain);
        EXPECT_EQ(config.m_eOrientation, STO::OrientationT::MovingDirection);
        EXPECT_EQ(config.m_dCurveIncrement, 5);
        config.m_eHeightUse = HeightUseT::StartPoint;
    });
    Define(L"Survey to Line");
    Press({KEY_SHIFT, KEY_F2, KEY_F6, KEY_F6}, L"Heights from");
    EXPECT_FALSE(IsEditable(L"Heights from"));
    EXPECT_EQ(Screen().keys[4], L"");
}

TEST_F(RefLineSettings, WithoutABeginPanelTheyAreLoadedAndTheTerrainJobIsAskedFor)
{
    Configure([](ConfigModelC& config) { config.m_eHeightUse = HeightUseT::Terrain; });
    Open(CMD::Survey);
    Expect(L"Config Set");
    DesktopC::Post([] { Start10010(0, 0); });
    Answer(L"No terrain-model job", L"OK");
    Expect(L"Config Set");
}

TEST_F(RefLineSettings, TheSlopeMaskIsEditedClearedAndReset)
{
    const auto stored = [] { return Do(ConfigMaskC::LoadConfigMaskDef); };
    Define(L"Survey to Line");
    Press({KEY_F3}, L"Define Slope");
    Press({KEY_F3}, L"Define Slope");
    Choose(L"Use Slope", L"Yes");
    Shot("define-slope");
    Press({KEY_F3}, L"Slope Display Mask");
    Press({KEY_F4});
    Choose(L"2nd Line", L"Slope Dist Hinge");
    Fill(L"Name", L"-----");
    Press({KEY_F1});
    Answer(L"exists already", L"OK");
    Fill(L"Name", L"Bank");
    Shot("slope-mask");
    Press({KEY_F1}, L"Define Slope");
    EXPECT_EQ(stored().lines, (std::array<MaskItemT, 16>{MaskItemT::PointId, MaskItemT::DistanceToHinge}));
    Press({KEY_F3, KEY_F5});
    ExpectLine(L"2nd Line", L"Reflector Ht");
    Press({KEY_ESC, KEY_F1}, L"Define Reference");

    BeginSurvey();
    TestScreen::Tap(L"Bank");
    MeasureAt(0, 23, -3);
    ExpectLine(L"Slope Dist Hinge", L"5.000");
}

TEST_F(RefLineSettings, AReducedInstrumentHasFewerTasksKeysAndLines)
{
    Give(CCF::PROP_SIMPLE_COGO);
    Start();
    Press({KEY_F1}, L"Choose Task");
    EXPECT_EQ(std::ranges::count_if(Screen().texts, [](auto& item) { return item.text.starts_with(L"Grid"); }), 0);
    Press({L'4'}, L"Arc Length");
    EXPECT_EQ(Value(L"Ref to Use"), L"no line");
    Focus(L"End Point");
    EXPECT_THAT(FirstKeys(), ElementsAre(L"CONT", L"", L"SLOPE", L"", L"", L"PAGE"));
    Press({KEY_F1}, L"Stake Offsets");
    EXPECT_TRUE(IsEditable(L"Design Height"));
    EXPECT_THAT(FirstKeys(), ElementsAre(L"CONT", L"", L"", L"", L"", L""));
}
} // namespace
