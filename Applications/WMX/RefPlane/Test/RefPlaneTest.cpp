#include "Appframe/Data/LinesAreasManager.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/SetupFit.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Test/Histories.h"
#include "Applications/WMX/RefPlane/PlaneMap.h"
#include "Baselink/Configurator.h"
#include "Baselink/Hardware.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/StationBase/MeasCtrl/SensorState.h"
#include "Common/StationBase/MeasCtrl/SetupInForce.h"
#include "Common/StationBase/Test/Cards.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbPointRecords.h"
#include "NimboCore/Settings/SystemConfigs.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/NimboSystemController.h"
#include "Registry/Commands.h"
#include "Shapecalc/Envelope.h"

#include <fstream>
#include <gmock/gmock.h>

extern "C" unsigned long Start10035(int, int);

namespace {
using namespace GUI;
using namespace REP;
using testing::HasSubstr;
using TestScreen::Tap;

// All places of the tests are taken from the telescope.
constexpr VecT TELESCOPE{500000, 5400000, 101.5};

// A record of the job, with what it belongs to
struct RecordT {
    std::string role;
    StringC pointId;
    std::map<std::string, ODM::DbVariantC, std::less<>> values;

    double operator[](const char* key) const { return values.at(key).GetDoubleVal(); }
};

// An instrument 1.5 m high whose circle has its zero at 30 gon. A, B and C lie on a wall 10 m north of it.
class RefPlane : public TestMeasuringC {
protected:
    RefPlane() { m_iPace = 10; }

    void SetUp() override
    {
        TestMeasuringC::SetUp();
        Furnish();
    }

    static void Furnish()
    {
        SetStation(TELESCOPE.x, TELESCOPE.y, 100, 1.5F, 30);
        Add(L"S", {0, 0, 0});
        Add(L"A", {0, 10, 0});
        Add(L"B", {8, 10, 0});
        Add(L"C", {0, 10, 3});
    }

    static void MoveToCard()
    {
        Do([] { MakeTestJob(L"Card", ABL::AppSystemInfoC::DEV_Card); });
        Furnish();
    }

    static void InsertCard(bool isIn)
    {
        Do([=] { BSS::HAL::SimulationC::Instance().InsertCard(isIn); });
    }

    static ODM::DbDatabaseC& Job() { return *ABL::AppSystemInfoC::GetMeasJobDatabase(false); }

    static void Add(const StringC& id, const VecT& place)
    {
        AddPoint(id, TELESCOPE.x + place.x, TELESCOPE.y + place.y, TELESCOPE.z + place.z);
    }

    static void Aim(const VecT& place, bool isFace2 = false)
    {
        AimAt(TELESCOPE.x + place.x, TELESCOPE.y + place.y, TELESCOPE.z + place.z, isFace2);
    }

    static ODM::DbTechnicalPointRefC Point(const StringC& id) { return ABL::DBCommonFunctionsC::GetMain(id, &Job()); }

    static void ChangePoint(const StringC& id, const std::function<void(ODM::DbTechnicalPointC&)>& change)
    {
        Do([&] {
            EXPECT_TRUE(ABL::TransactionManagerC::RunWrite(
                [&] {
                    change(*Point(id));
                    return true;
                },
                false));
        });
    }

    static void AddWithoutHeight(const StringC& id, const VecT& place)
    {
        Add(id, place);
        ChangePoint(id, [](auto& point) {
            auto position = point.GetPosition();
            position.GetCRS().SetHeightKind(SDI::CrsC::HK_None);
            point.SetPosition(position);
        });
    }

    static void DeletePoint(const StringC& id)
    {
        ChangePoint(id, [](auto& point) { point.ModifyStatus(ODM::DbTechnicalPointC::TPS_Deleted, 0); });
    }

    // With plane coordinates from its first point, seen from S
    static void StorePlane(
        const std::vector<StringC>& ids = {L"A", L"B", L"C"},
        const std::function<void(PlaneDefinitionT&)>& change = [](auto&) {})
    {
        Do([&] {
            PlaneDefinitionT plane;
            plane.name = L"Wall";
            plane.coordType = CoordTypeT::Plane;
            plane.sidePoint = Point(L"S");
            for (const StringC& id : ids)
                plane.AddPoint(Point(id));
            change(plane);
            EXPECT_TRUE(plane.StoreAsFeature(Job()));
        });
    }

    static void Configure(const std::function<void(ConfigModelC&)>& change)
    {
        Do([&] {
            const auto settings = UTL::MakeRef<ConfigModelC>();
            change(*settings);
            settings->StoreConfigData();
        });
    }

    static void Begin()
    {
        Do([] { Start10035(0, 0); });
        Expect(L"Reference Plane Begin");
        Press({KEY_F1}, L"Choose Task");
    }

    static void BeginMeasuring()
    {
        Begin();
        Press({KEY_F1}, L"Measure Points to Plane");
    }

    static void BeginNewPlane(const StringC& name)
    {
        Begin();
        Press({KEY_DOWN, KEY_LEFT, KEY_F1}, L"New Reference Plane");
        Enter(name);
    }

    // On the page of the points
    static void AddToPlane(const StringC& id)
    {
        Press({KEY_F2}, L"Select Point");
        Tap(id);
        if (Screen().title == L"Select Point")
            Press({KEY_F1});
    }

    // At the choice of the task, which is the scan
    static void AimAtCorners(const VecT& first, const VecT& second, bool isFace2 = false)
    {
        Press({KEY_F1}, L"first corner");
        Aim(first, isFace2);
        Press({KEY_F4}, L"opposite corner");
        Aim(second, isFace2);
        Press({KEY_F4}, L"Define Scan Grid");
    }

    static void EnterSpacings(const StringC& x, const StringC& z)
    {
        Enter(x);
        Press({KEY_DOWN});
        Enter(z);
    }

    // 17 by 41 points on the wall
    static void BeginScan()
    {
        StorePlane();
        Place("wall 370 100 10");
        Begin();
        Press({KEY_RIGHT});
        AimAtCorners({0, 10, 0}, {8, 10, 20});
        Press({KEY_F1}, L"Scanning Plane");
    }

    static void ExpectLine(const StringC& label, const StringC& value)
    {
        Await([&](const auto& screen) { return TestScreen::ValueOf(screen, label) == value; }, label + L": " + value);
    }

    static void Dismiss(const StringC& message)
    {
        Expect(message);
        Press({KEY_F4});
    }

    // Of point results and of runs, oldest first
    static std::vector<RecordT> Records(const std::string& name)
    {
        return Do([&] {
            std::vector<RecordT> records;
            const auto collect = [&](const auto& host, const std::string& role, const StringC& id) {
                for (const auto* const record : ODM::GetRecordsOf(host))
                    if (record->GetName() == name)
                        records.push_back({role, id, record->GetValues()});
            };
            ODM::DbTransactionC transaction;
            transaction.Begin(false, true);
            for (const auto& run : ODM::DbApplicationExtentC(&Job()).SetupIterator()) {
                collect(*run, std::to_string(run->GetApplType()), run->GetApplId());
                for (const auto& result : ODM::Each(run->GetPointResultSet()))
                    collect(*result, result->GetRoleName(),
                            result->GetTechnicalPoint()->GetAbstractPoint()->GetPointId());
            }
            return records;
        });
    }

    static void ExpectValues(const RecordT& record, std::initializer_list<std::pair<const char*, double>> values)
    {
        for (const auto& [key, value] : values)
            EXPECT_NEAR(record[key], value, 0.0001) << key;
    }

    static void AwaitMorePoints()
    {
        const auto count = Points().size();
        ASSERT_TRUE(Until([=] { return ReadPoints().size() >= count + 2; }));
    }
};
} // namespace

// The ramp rises by 3 in 4 to the north. It passes 1 m below the telescope and is moved up by 0.25 m.
TEST_F(RefPlane, MeasuresWithAndWithoutDistanceInEitherFace)
{
    Add(L"R1", {0, 0, -1});
    Add(L"R2", {5, 0, -1});
    Add(L"R3", {0, 8, 5});
    Add(L"Top", {1, 4, 2.25});
    StorePlane({L"R1", L"R2", L"R3"}, [](auto& plane) {
        plane.offsetKind = OffsetDefKindT::ByPoint;
        plane.offsetPoint = Point(L"Top");
    });
    BeginMeasuring();
    Aim({3, 4, 3}, true);
    Press({KEY_F1}, L"Point 2 stored");
    Aim({-2, 8, 5.25}, true);
    ExpectLine(L"X Coordinate", L"-2.000 m");
    Press({KEY_F3}, L"Point 3 stored");
    Aim({0, -10, 0});
    ExpectLine(L"X Coordinate", L"");
    Press({KEY_F3}, L"Point 4 stored");

    const auto records = Records("REPMeasurePnts");
    ASSERT_EQ(records.size(), 2U);
    EXPECT_EQ(records[0].role, "measured");
    ExpectValues(
        records[0],
        {{"_DeltaD", -0.6}, {"_DeltaHt", 0.75}, {"_XCoordinate", 3}, {"_YCoordinate", -0.8}, {"_ZCoordinate", 5.6}});
    ExpectValues(records[1], {{"_DeltaD", 0}, {"_YCoordinate", -0.2}, {"_ZCoordinate", 10.15}});
    const auto points = Points();
    ExpectAt(points.at(1), 499998, 5400008, 106.75);
    EXPECT_EQ(points[1].position.GetCoordinateSourcePos(), SDI::PositionC::CS_RefPlane);
    EXPECT_EQ(points.at(2).position.GetCoordinateClass(), SDI::PositionC::CC_None);
    const auto run = Records("REPApplSettings").at(0);
    EXPECT_EQ(run.role, "10036");
    ExpectValues(run, {{"_StationY", 0.4}, {"_StationZ", -0.3}, {"_OffsetValue", -0.2}, {"_NoOfPnts", 3}});
}

TEST_F(RefPlane, ADistanceThatHasGoneBehindTheEditorIsMissed)
{
    StorePlane();
    BeginMeasuring();
    Aim({2, 9, 1});
    for (const auto key : {KEY_F2, KEY_F1}) {
        const bool isStored = key == KEY_F1;
        Press({key}, isStored ? L"stored" : L"-1.000 m");
        Press({KEY_F5}, L"Edit Reference Plane");
        Press({KEY_F1}, L"Measure Points to Plane");
        Press({KEY_F3}, isStored ? L"stored" : L"Press DIST first");
        if (!isStored)
            Press({KEY_ENTER});
    }
    EXPECT_EQ(Points().size(), 2U);
}

TEST_F(RefPlane, APointWithoutADistanceGoesWithItsCorrectedStation)
{
    StorePlane();
    BeginMeasuring();
    Aim({2, 10, 1}, true);
    ExpectLine(L"X Coordinate", L"2.000 m");
    Press({KEY_F3}, L"stored");
    ExpectAt(Points().at(0), TELESCOPE.x + 2, TELESCOPE.y + 10, TELESCOPE.z + 1);
    Do([] {
        ABL::SetupFitC fit(&Job(), WBL::GetSetupInForce().GetStationId(),
                           {SDI::LOCAL_GRID, {TELESCOPE.y + 3, TELESCOPE.x - 4, 100.5}});
        EXPECT_TRUE(fit.Apply());
    });
    ExpectAt(Points().at(0), TELESCOPE.x - 2, TELESCOPE.y + 13, TELESCOPE.z + 1.5);
}

TEST_F(RefPlane, OnlyTheScanNeedsADistanceMeter)
{
    Do([] {
        CCF::CommonConfiguratorC::c_poInstance->getSensorTypeProperties()->setProperty(CCF::PROP_DISTANCE_METER, false);
    });
    StorePlane();
    BeginMeasuring();
    Aim({2, 10, 1});
    ExpectLine(L"X Coordinate", L"2.000 m");
    Press({KEY_F3}, L"stored");
    ExpectAt(Points().at(0), TELESCOPE.x + 2, TELESCOPE.y + 10, TELESCOPE.z + 1);
    Press({KEY_ESC}, L"Choose Task");
    Press({KEY_RIGHT, KEY_F1});
    Dismiss(L"no distance meter");
    Expect(L"Choose Task");
}

TEST_F(RefPlane, ComparesAJobPointAndRecordsThePlaneAsItIsNow)
{
    Add(L"Gone", {4, 12, 1});
    Add(L"Recess", {4, 10.5, 2});
    StorePlane({L"Gone", L"A", L"B", L"C", L"Recess"}, [](auto& plane) {
        plane.points.back().isUsed = false;
        plane.offsetKind = OffsetDefKindT::ByPoint;
        plane.offsetPoint = Point(L"Gone");
        plane.offsetValue = 0.1;
    });
    DeletePoint(L"Gone");
    for (const auto* const id : {L"A", L"B", L"C"})
        ChangePoint(id, [](auto& point) {
            const auto& was = point.GetPosition();
            point.SetPosition(ToPosition({was.GetEast(), was.GetNorth() + 0.05, was.GetHeight()}));
        });
    BeginMeasuring();
    Press({KEY_F4}, L"Compare Point");
    Press({KEY_F6, KEY_SHIFT, KEY_F1}, L"Recess");
    const auto texts = Screen().texts;
    const auto label = *std::ranges::find(texts, L"Recess", &ScreenStateT::ItemT::text);
    Tap(label.rect.left - 6, (label.rect.top + label.rect.bottom) / 2);
    Expect(L"0.350");
    Press({KEY_F6, KEY_F1}, L"offsets have been stored");

    const auto compared = Records("REPMeasurePnts").at(0);
    EXPECT_EQ(compared.role, "Compare point");
    EXPECT_EQ(compared.pointId, L"Recess");
    ExpectValues(compared, {{"_DeltaD", 0.35}, {"_XCoordinate", 4}, {"_YCoordinate", 0.45}, {"_ZCoordinate", 2}});
    EXPECT_FALSE(compared.values.contains("_DeltaHt"));
    const auto defining = Records("REPPlaneDefPnts");
    ASSERT_EQ(defining.size(), 4U);
    EXPECT_EQ(defining[3].role, "Def Point 4");
    EXPECT_EQ(defining[3].values.at("_UseFlag").GetWStringVal(), L"No");
    EXPECT_EQ(defining[3].values.at("_OutOfLimit").GetWStringVal(), L"Yes");
    ExpectValues(defining[3], {{"_DeltaDFromPlane", 0.45}});
    EXPECT_EQ(Records("REPApplSettings").at(0).values.at("_OriginPntID").GetWStringVal(), L"A");
}

TEST_F(RefPlane, AComparedPointIsShownAsItWasCorrectedAbove)
{
    Add(L"0", {4, 9.5, 2});
    StorePlane();
    BeginMeasuring();
    Press({KEY_F4}, L"Compare Point");
    ExpectLine(L"Offset Δd", L"-0.500 m");
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ReflectorManagement); });
    ChangePoint(L"0", [](auto& point) {
        point.SetPosition(ToPosition({TELESCOPE.x + 4, TELESCOPE.y + 9.3, TELESCOPE.z + 2}));
    });
    Do([] { AppMgntC::GetApplication(CMD::ReflectorManagement)->Close(FunctionKeyI::EC_KEY_QUIT); });
    ExpectLine(L"Offset Δd", L"-0.700 m");
}

TEST_F(RefPlane, FaceViewIsUprightKeepsToTheSliceAndTurnsTheTelescopeToATap)
{
    Add(L"Behind", {6, 14, 1});
    AddWithoutHeight(L"Flat", {4, 10, 0});
    StorePlane();
    Configure([](auto& settings) { settings.m_eDisplay = DisplayT::Slice; });
    Do([] { ConfigC::Instance()->SetFormatAngleHoriz(ConfigC::SouthAzimuth); });
    BeginMeasuring();
    Press({KEY_F6}, L"Behind");
    Press({KEY_SHIFT, KEY_F1});
    const auto texts = Screen().texts;
    const auto find = [&](const StringC& id) { return std::ranges::find(texts, id, &ScreenStateT::ItemT::text); };
    EXPECT_EQ(find(L"Behind"), texts.end());
    EXPECT_EQ(find(L"Flat"), texts.end());
    for (const auto* const id : {L"A", L"B", L"C"})
        ASSERT_NE(find(id), texts.end());
    const RectT a = find(L"A")->rect, b = find(L"B")->rect, c = find(L"C")->rect;
    EXPECT_GT(b.left, a.left + 200);
    EXPECT_NEAR((a.top - c.top) * 8.0 / (b.left - a.left), 3, 0.1);

    Tap(303, 86); // the station icon
    Tap(b.left - 6, (c.top + c.bottom) / 2 + 1);
    ASSERT_TRUE(Until([] { return SEN::ReadScene().oTelescope.dV < 95 * GON; }));
    Press({KEY_F6});
    Await(
        [](const auto& screen) {
            const auto value = [&](const wchar_t* label) {
                return std::wcstod(TestScreen::ValueOf(screen, label).c_str(), nullptr);
            };
            return std::hypot(value(L"X Coordinate") - 8, value(L"Z Coordinate") - 3) < 0.1;
        },
        L"X 8, Z 3");
}

TEST_F(RefPlane, EditorsFaceViewFollowsThePlaneCoordinates)
{
    Add(L"Ridge", {4, 10, 5});
    StorePlane({L"A", L"B", L"Ridge"});
    BeginMeasuring();
    Press({KEY_F5}, L"Edit Reference Plane");
    Tap(L"Map");
    Press({KEY_SHIFT, KEY_F1}, L"Ridge");
    Tap(L"Origin");
    Press({KEY_DOWN});
    Enter(L"1000");
    ExpectLine(L"X Coordinate", L"1000.000 m");
    Tap(L"Map");
    Expect(L"Ridge");
}

TEST_F(RefPlane, OffersTheMeanOfAPointAndTheDistanceTest)
{
    StorePlane();
    BeginMeasuring();
    for (const auto& [north, outcome] : {std::pair(9.7, L"Point 7 stored"), {9.904, L"Edit Point"}}) {
        Aim({1, north, 1});
        Press({KEY_CE});
        Enter(L"7");
        Press({KEY_F1}, outcome);
    }
    Press({KEY_ESC}, L"Measure Points to Plane");
    Press({KEY_SHIFT, KEY_F2}, L"Edit Point");
    Press({KEY_ESC}, L"Measure Points to Plane");
    UseMode(MeasT::EM_Tracking);
    Press({KEY_F2});
    ExpectLine(L"Offset Δd", L"-0.096 m");
    Press({KEY_F5}, L"Signal");
}

TEST_F(RefPlane, EditorRefusesWhatGivesNoPlaneAndKeepsTheInput)
{
    AddWithoutHeight(L"Flat", {4, 10, 0});
    Add(L"On", {0, -5, 7});
    StorePlane();
    BeginNewPlane(L"Wall");
    Press({KEY_F1});
    Dismiss(L"Wall exists already");
    Enter(L"West");
    Press({KEY_F6});
    AddToPlane(L"A");
    AddToPlane(L"A");
    Dismiss(L"A belongs to the plane already");
    AddToPlane(L"Flat");
    Dismiss(L"Flat needs both");
    Press({KEY_F3});
    Dismiss(L"Flat needs both");
    Press({KEY_F1});
    Dismiss(L"at least two");
    AddToPlane(L"C");
    Press({KEY_F1}, L"With two points");
    Press({KEY_F6});
    Dismiss(L"define no plane");

    // The station lies on this plane. The line of the side point shows with grid coordinates too.
    AddToPlane(L"On");
    Press({KEY_F1});
    Dismiss(L"Choose a side point");
    Press({KEY_F5}, L"Survey: Site");
    Aim({4, 0, 0});
    Press({KEY_F1}, L"Side Point");
    Press({KEY_F1}, L"Measure Points to Plane");
    Aim({2, 3, 0});
    Press({KEY_F2});
    ExpectLine(L"Offset Δd", L"-2.000 m");
    ExpectLine(L"Northing", L"5400003.000 m");
}

TEST_F(RefPlane, PlaneTakesTheAverageOfAPointMeasuredAgain)
{
    BeginNewPlane(L"Wall");
    Press({KEY_F6});
    AddToPlane(L"A");
    AddToPlane(L"C");
    Press({KEY_F5}, L"Survey: Site");
    Enter(L"P");
    Aim({8, 9.99, 0});
    Press({KEY_F1}, L"Point P stored");
    Enter(L"P");
    Aim({8, 10.03, 0});
    Press({KEY_F1});
    Dismiss(L"P belongs to the plane already");
    Press({KEY_F4}, L"New Reference Plane");
    Press({KEY_F1}, L"Measure Points to Plane");
    Aim({8, 10.01, 0});
    Press({KEY_F2});
    ExpectLine(L"Northing", L"5400010.010 m");
    ExpectLine(L"Offset Δd", L"0.000 m");
}

// Of a wall that runs north, the distance of a point is its easting.
TEST_F(RefPlane, APlaneFollowsItsPointsThroughTheirHistories)
{
    using Histories::PlaceT;
    const auto store = [](const std::vector<ODM::DbTechnicalPointRefC>& points, const auto& offsetPoint) {
        PlaneDefinitionT plane;
        plane.name = L"Wall";
        plane.sidePoint = Point(L"S");
        for (const auto& point : points)
            plane.AddPoint(point);
        plane.originPoint = points.front();
        if (!offsetPoint.IsNull())
            plane.offsetKind = OffsetDefKindT::ByPoint;
        plane.offsetPoint = offsetPoint;
        EXPECT_TRUE(plane.StoreAsFeature(Job()));
        return plane.feature;
    };
    const auto typeOthers = [] {
        Histories::Type(L"A", {0, 0});
        Histories::Type(L"B", {0, 40});
        Histories::Type(L"S", {-50, 0});
    };
    Do([&] {
        SCOPED_TRACE("as one of its points, which is its origin");
        Histories::TestAll([&](const auto& measured) -> Histories::SeeT {
            typeOthers();
            return [feature = store({measured, Point(L"A"), Point(L"B")}, ODM::DbTechnicalPointRefC())] {
                const auto plane = PlaneDefinitionT::LoadFromFeature(feature, Job());
                const auto* const origin = plane->GetOrigin();
                return origin->id == L"P" ? Histories::ToPlace(origin->place->x, origin->place->y) : std::nullopt;
            };
        });
    });
    Do([&] {
        SCOPED_TRACE("as the point that it is moved to");
        Histories::TestAll([&](const auto& measured) -> Histories::SeeT {
            typeOthers();
            return [feature = store({Point(L"A"), Point(L"B")}, measured)]() -> std::optional<PlaceT> {
                const auto plane = PlaneDefinitionT::LoadFromFeature(feature, Job());
                if (plane->offsetKind != OffsetDefKindT::ByPoint)
                    return std::nullopt;
                return PlaceT{std::abs(*plane->CalcOffset(*plane->CalcPlane().plane)), 20};
            };
        });
    });
}

// A point 15 m before the wall was measured under the id of one that it is defined by.
TEST_F(RefPlane, AnEditedPlaneKeepsItsOwnPointWhenTwoOfOneIdAreParted)
{
    using Histories::PlaceT;
    Do([] {
        Histories::UseNewJob(ABL::JobHelperC::JUT_MeasJob, ODM::DbJobC::AV_Off);
        Histories::Type(L"A", {0, 0});
        Histories::Type(L"S", {-50, 0});
        PlaneDefinitionT wall;
        wall.name = L"Wall";
        wall.sidePoint = Point(L"S");
        wall.originPoint = wall.offsetPoint = Histories::Measure(L"P", PlaceT{0, 30});
        wall.offsetKind = OffsetDefKindT::ByPoint;
        wall.AddPoint(Point(L"A"));
        wall.AddPoint(wall.originPoint);
        EXPECT_TRUE(wall.StoreAsFeature(Job()));

        const auto other = Histories::Measure(L"P", PlaceT{15, 30});
        auto edited = PlaneDefinitionT::LoadFromFeature(wall.feature, Job());
        edited->name = L"North wall";
        EXPECT_TRUE(edited->StoreAsFeature(Job()));
        ABL::TransactionManagerC::RunWrite([&] {
            other->SetAbstractPoint(ABL::DBCommonFunctionsC::OpenAbstractPoint(L"Lamp", &Job()));
            return true;
        });
        const auto now = PlaneDefinitionT::LoadFromFeature(wall.feature, Job());
        EXPECT_EQ(now->GetOrigin()->id, L"P");
        EXPECT_NEAR(now->GetOrigin()->place->x, Histories::EAST, 0.0001);
        EXPECT_NEAR(now->CalcOffset(*now->CalcPlane().plane).value_or(NAN), 0, 0.0001);
    });
}

TEST_F(RefPlane, PointsOfAPlaneAreNotGivenUpUnasked)
{
    BeginNewPlane(L"Wall");
    Press({KEY_F6});
    AddToPlane(L"A");
    AddToPlane(L"B");
    Press({KEY_ESC}, L"has not been stored");
    Press({KEY_F4, KEY_F1}, L"With two points");
    Press({KEY_F4, KEY_ESC}, L"has not been stored");
    Press({KEY_F6}, L"Choose Task");
}

TEST_F(RefPlane, StationIsProposedForASidePointThatIsGone)
{
    StorePlane();
    DeletePoint(L"S");
    Begin();
    Press({KEY_F1});
    Dismiss(L"no longer define it");
    Tap(L"Origin");
    ExpectLine(L"Side Point", L"1");
    Press({KEY_F1}, L"Choose Task");
    Press({KEY_F1}, L"Measure Points to Plane");
    Aim({2, 12, 0});
    Press({KEY_F2});
    ExpectLine(L"Offset Δd", L"2.000 m");
}

TEST_F(RefPlane, PlaneThatCannotBeStoredStaysInTheEditor)
{
    MoveToCard();
    BeginNewPlane(L"North");
    Press({KEY_F6});
    for (const auto* const id : {L"A", L"B", L"C"})
        AddToPlane(id);
    Tap(L"Offset");
    Press({KEY_RIGHT, KEY_DOWN});
    Press({KEY_F5}, L"Survey: Card");
    Aim({1, 9.75, 1});
    Press({KEY_F1}, L"-0.250");
    InsertCard(false);
    Press({KEY_F1});
    Dismiss(L"No memory card");
    InsertCard(true);
    Press({KEY_F1}, L"Measure Points to Plane");
    ExpectLine(L"Northing", L"5400009.750 m");
}

TEST_F(RefPlane, PlaneThatHasLostItsPointsIsOpenedForEditingAndDeletedOnlyOnYes)
{
    StorePlane();
    DeletePoint(L"B");
    Begin();
    ExpectLine(L"No. of Points", L"2");
    Press({KEY_F1});
    Dismiss(L"no longer define it");
    Expect(L"Edit Reference Plane");
    Press({KEY_ESC}, L"Choose Task");
    Press({KEY_DOWN, KEY_DOWN, KEY_ENTER, KEY_F4}, L"Delete the plane Wall?");
    Press({KEY_ESC});
    Press({KEY_F3}, L"Edit Reference Plane");
    Enter(L"Gable");
    Press({KEY_F6});
    AddToPlane(L"S");
    Tap(L"Origin");
    Press({KEY_F1});
    Dismiss(L"Choose a side point");
    Add(L"East", {5, 5, 0});
    Tap(L"Offset");
    Tap(L"Origin");
    Press({KEY_ENTER}, L"East");
    Tap(L"East");
    Press({KEY_F1, KEY_F1}, L"Reference Planes");
    Press({KEY_F1});
    ExpectLine(L"Plane ID", L"Gable");
    ExpectLine(L"No. of Points", L"3");
}

// The wall is turned by 2.5 gon about A. It has left the limit of 0.3 m at X 9.
TEST_F(RefPlane, ScansFromEachCornerAndSkipsWhatLiesBeyondTheLimit)
{
    StorePlane();
    Configure([](auto& settings) { settings.SetLogFileGen(true), settings.SetLogFileName(L"Scans.txt"); });
    Change<WPI::MeasConfigC>([](auto& config) { config.SetReflectorHeight(1.6F, MeasT::DS_Entered); });
    SetTargetOffset(0.25);
    Place("wall 372.5 100 9.99229036");
    Begin();
    Press({KEY_RIGHT});
    const struct {
        double x, z, stepX, stepZ;
    } corners[] = {{5, 0, 2, 2}, {9, 0, -2, 2}, {5, 2, 2, -2}, {9, 2, -2, -2}};
    std::size_t stored = 0;
    int id = 0;
    for (const auto& c : corners) {
        AimAtCorners({c.x, 10, c.z}, {c.x + 2 * c.stepX, 10, c.z + c.stepZ}, c.z > 0);
        EnterSpacings(L"2", L"2");
        ExpectLine(L"No. of Points", L"6");
        Press({KEY_F1}, L"The scan is complete");
        ExpectLine(L"Points Skipped", L"2");
        Press({KEY_F1}, L"Choose Task");

        const auto records = Records("REPScanningRes");
        int counter = 0;
        for (const int column : {0, 1, 2, 2, 1, 0}) {
            const double x = c.x + column * c.stepX, z = c.z + (counter++ / 3) * c.stepZ;
            const double shortened = 1 / (1 + x / 10 * std::tan(2.5 * GON));
            ++id;
            if (x == 9)
                continue;
            const RecordT& record = records.at(stored++);
            EXPECT_EQ(record.pointId, UTL::Format(L"Scan%04d", id));
            ExpectValues(record, {{"_Counter", counter},
                                  {"_DeltaD", 10 * (shortened - 1)},
                                  {"_XCoordinate", x * shortened},
                                  {"_ZCoordinate", z * shortened}});
        }
        EXPECT_EQ(records.size(), stored);
    }
    EXPECT_EQ(Points().size(), stored);
    const auto info = Records("REPScanningInfo").at(3);
    EXPECT_EQ(info.role, "10037");
    ExpectValues(info, {{"_NoPntsScanned", 4},
                        {"_NoPntsSkipped", 2},
                        {"_HzXGrid", 2},
                        {"_Perimeter1X", 9},
                        {"_Perimeter1H", 103.5},
                        {"_Perimeter2E", 500005}});

    WPI::MeasConfigC config;
    Do([&] { config.Get(); });
    EXPECT_EQ(config.GetEDMKind(), MeasT::EK_IR);
    EXPECT_EQ(config.GetReflectorHeight(), 1.6F);

    std::stringstream log;
    for (const auto& file : std::filesystem::recursive_directory_iterator("."))
        if (file.path().filename() == "Scans.txt")
            log << std::ifstream(file.path()).rdbuf();
    for (const auto* const line : {"Task Name = Scan Plane", "No Pnts Skipped = 2", "Scan0023 ", "Delta D = -0.193"})
        EXPECT_THAT(log.str(), HasSubstr(line));
}

// A window is measured before and after the scan, on a line that is open.
TEST_F(RefPlane, AScanLeavesTheUsersCodeAndLineAlone)
{
    ODM::DbFeatureRefC line;
    Do([&] {
        ODM::DbTransactionC transaction;
        transaction.Begin();
        line = ODM::DbFeatureC::CreateFeature(&Job());
        line->SetFeatureType(ODM::DbFeatureC::FT_Geometry);
        transaction.Commit();
        EXPECT_TRUE(ABL::LinesAreasManagerC::Instance()->OpenLine(line));
    });
    StorePlane();
    BeginMeasuring();
    Do([] { DesktopC::GetCurrentController()->GetModelAs<ABL::SurveyModelC>()->SetCodeValue(L"WINDOW", 3); });
    Aim({2, 10, 1});
    Press({KEY_F1}, L"stored");
    Press({KEY_ESC}, L"Choose Task");
    Place("wall 370 100 10");
    Press({KEY_RIGHT});
    AimAtCorners({0, 10, 0}, {0.5, 10, 0.5});
    Press({KEY_F1}, L"The scan is complete");
    Press({KEY_F1}, L"Choose Task");
    Press({KEY_LEFT, KEY_F1}, L"Measure Points to Plane");
    Aim({3, 10, 1});
    ExpectLine(L"X Coordinate", L"3.000 m");
    Press({KEY_F3}, L"stored");
    std::vector<StringC> codes;
    for (const auto& point : Points())
        codes.push_back(point.code);
    EXPECT_THAT(codes, testing::ElementsAre(L"WINDOW", L"", L"", L"", L"", L"WINDOW"));
    Do([&] {
        ODM::DbTransactionC transaction;
        transaction.Begin(false, true);
        GMP::EnvelopeC extent;
        line->GetGeometry().Cast<GMP::GeometryC>()->GetEnvelope(extent);
        EXPECT_NEAR(extent.GetXMin(), TELESCOPE.x + 2, 0.001);
        EXPECT_NEAR(extent.GetXMax(), TELESCOPE.x + 3, 0.001);
    });

    Press({KEY_ESC}, L"Choose Task");
    Press({KEY_ESC}, L"Reference Plane Begin");
    Press({KEY_F1}, L"Choose Task");
    Press({KEY_F1}, L"Measure Points to Plane");
    Aim({4, 10, 1});
    ExpectLine(L"X Coordinate", L"4.000 m");
    Press({KEY_F3}, L"stored");
    EXPECT_EQ(Points().back().code, L"") << "the begin panel may have chosen another job";
}

// As after a power failure, or a scan in another job
TEST_F(RefPlane, ScanTakesTheIdsThatTheJobDoesNotHave)
{
    for (const auto* const id : {L"Scan0001", L"Scan0002", L"Scan0004"})
        Add(id, {1, 5, 0});
    StorePlane();
    Place("wall 370 100 10");
    Begin();
    Press({KEY_RIGHT});
    AimAtCorners({0, 10, 0}, {0.5, 10, 0.5});
    ExpectLine(L"Start Point ID", L"Scan0003");
    Press({KEY_F1}, L"The scan is complete");
    std::vector<StringC> ids;
    for (const auto& point : Points())
        ids.push_back(point.id);
    EXPECT_THAT(ids, testing::ElementsAre(L"Scan0003", L"Scan0005", L"Scan0006", L"Scan0007"));
}

TEST_F(RefPlane, ScanRefusesAGridWithoutEnoughIdsAndAsksBeforeLeaving)
{
    StorePlane();
    Begin();
    Press({KEY_RIGHT});
    AimAtCorners({-50, 10, 0}, {50, 10, 100});
    EnterSpacings(L"0.001", L"0.001");
    Press({KEY_F1});
    Dismiss(L"too few point ids");
    Press({KEY_ESC}, L"corners again");
    Press({KEY_F6}, L"first corner");
    Aim({0, 10, 0});
    Press({KEY_F4}, L"opposite corner");
    Aim({0.01, 10, 0.01});
    Press({KEY_F4});
    ExpectLine(L"No. of Points", L"121");
    Press({KEY_CE});
    Enter(L"ABCDEFGHIJKLMN01");
    Press({KEY_F1});
    Dismiss(L"too few point ids");
    Press({KEY_ESC}, L"corners again");
    Press({KEY_F4}, L"Choose Task");
}

TEST_F(RefPlane, ScanWaitsOutWhatIsNoFaultOfThePointAndStoresEachOnce)
{
    MoveToCard();
    BeginScan();
    const struct {
        std::function<void(bool)> hinder;
        StringC message;
    } cases[] = {{[](bool on) { Set("fInclineLength", on ? 0.01 : 1e-5); }, L"out of level"},
                 {[](bool on) { Set("bConnected", !on); }, L"connection"},
                 {[](bool on) { InsertCard(!on); }, L"No memory card"}};
    for (const auto& c : cases) {
        AwaitMorePoints();
        c.hinder(true);
        Dismiss(c.message);
        Press({KEY_F3});
        Dismiss(c.message);
        c.hinder(false);
        ASSERT_TRUE(
            Until([] { return WBL::CheckSensorConnection(false) && WBL::GetCompensatorStatus() == WBL::CS_InRange; }));
        Press({KEY_F3});
    }
    AwaitMorePoints();
    Press({KEY_F3});
    SwapCards();
    Press({KEY_F3});
    Dismiss(L"Card cannot be opened");
    SwapCards();
    Press({KEY_F3});
    for (int i = 0; i < 10; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(17 * i)); // at any moment of a point
        Press({KEY_F3, KEY_F3});
    }
    AwaitMorePoints();
    Press({KEY_ESC}, L"has been stopped");
    ExpectLine(L"Points Skipped", L"0");
    Press({KEY_ESC}, L"Choose Task");

    const auto records = Records("REPScanningRes");
    ASSERT_EQ(records.size(), Points().size());
    for (std::size_t i = 0; i < records.size(); ++i) {
        const double column = i / 17 % 2 == 0 ? i % 17 : 16 - i % 17;
        ExpectValues(records[i], {{"_Counter", i + 1}, {"_XCoordinate", column / 2}, {"_ZCoordinate", i / 17 / 2.0}});
    }
}

TEST_F(RefPlane, ScanPausesUnderAnotherApplicationWhichHasTheUsersPole)
{
    const auto setPole = [](float height) {
        Change<WPI::MeasConfigC>([=](auto& config) { config.SetReflectorHeight(height, MeasT::DS_Entered); });
    };
    const auto getPole = [] {
        WPI::MeasConfigC config;
        Do([&] { config.Get(); });
        return config.GetReflectorHeight();
    };
    setPole(1.3F);
    BeginScan();
    AwaitMorePoints();
    EXPECT_EQ(getPole(), 0);
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ReflectorManagement); });
    const auto count = Points().size();
    EXPECT_EQ(getPole(), 1.3F);
    setPole(1.5F);
    Press({KEY_ESC}, L"paused");
    EXPECT_EQ(Points().size(), count);
    Press({KEY_F3});
    AwaitMorePoints();
    Press({KEY_ESC}, L"has been stopped");
    Press({KEY_ESC}, L"Choose Task");
    EXPECT_EQ(getPole(), 1.5F);
}

TEST_F(RefPlane, ScanGoesOnUnderAMenuThatEscCloses)
{
    BeginScan();
    for (int i = 0; i < 8; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(17 * i)); // at any moment of a point
        Press({KEY_PROG}, L"Programs");
        Press({KEY_ESC}, L"Scanning Plane");
    }
    AwaitMorePoints();
    Press({KEY_ESC}, L"has been stopped");
}

TEST_F(RefPlane, ScanSkipsAPointWithoutDistanceAfterThreeSilentAttempts)
{
    std::atomic<int> attempts = 0;
    OBS::ObserverC sensor([&](unsigned short, unsigned long) { ++attempts; }, OBS::UM_DIRECT);
    StorePlane();
    Place("wall 370 100 10");
    Place("signal 1");
    Begin();
    Press({KEY_RIGHT});
    AimAtCorners({0, 10, 0}, {0.5, 10, 0.5});
    sensor.Attach(NMN::NimboSystemAccessorC::getNimboSystemController()->getPositioningSubject());
    Press({KEY_F1}, L"The scan is complete");
    ExpectLine(L"Points Skipped", L"4");
    EXPECT_EQ(attempts, 12);
    EXPECT_THAT(Points(), testing::IsEmpty());
}

TEST_F(RefPlane, ScanSkipsWhereTheTelescopeMustNotTurn)
{
    StorePlane();
    Place("wall 370 100 10");
    Begin();
    Press({KEY_RIGHT});
    AimAtCorners({0, 10, 0}, {8, 10, 2});
    EnterSpacings(L"8", L"2");
    Do([] {
        NCF::AccessoriesConfigC limits;
        limits.get();
        limits.m_bHzUse = true;
        limits.m_dHzBegin = 5 * GON;
        limits.m_dHzEnd = 20 * GON;
        limits.activate();
    });
    Press({KEY_F1}, L"The scan is complete");
    ExpectLine(L"Points Scanned", L"2");
    ExpectLine(L"Points Skipped", L"2");
}

TEST(PlaneMap, OffsetsKeepTheirWidth)
{
    EXPECT_EQ(FormatMapOffset(L"Δd", {}), L"Δd  :     -----");
    EXPECT_EQ(FormatMapOffset(L"ΔHt", -0.1254), L"ΔHt :    -0.125");
    EXPECT_EQ(FormatMapOffset(L"ΔHt", -99999.6), L"ΔHt :XXXXXX.XXX");
}
