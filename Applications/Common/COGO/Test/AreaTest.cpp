#include "Appframe/Data/LinesAreasManager.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Applications/Common/COGO/Area/Parcel.h"
#include "Applications/Common/COGO/Test/TestCogo.h"
#include "Applications/Common/COGO/Test/TestGeometry.h"
#include "Jobstore/DbFeature.h"
#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Polycurve.h"

namespace {
using namespace GUI;
constexpr auto RECORD = "CogoAreaDivisionPointResult";

class Areas : public TestCogoC {
protected:
    static GMP::Point3DC Corner(wchar_t id)
    {
        GMP::Point3DC corner;
        ABL::DBCommonFunctionsC::MapTechPoint2GeoPoint(ABL::DBCommonFunctionsC::GetMain({id}, COG::GetJob()), corner);
        return corner;
    }

    static void AddArea(const StringC& id, const std::function<void(GMP::Area2DC&)>& draw)
    {
        Do([&] {
            const auto area = UTL::MakeRef<GMP::Area2DC>();
            draw(*area);
            const auto feature = COG::CreateNewFeatureArea(id);
            ABL::TransactionManagerC::RunWrite([&] { return feature->SetGeometry(area), true; });
        });
    }

    // Its id is made of those of its corners.
    static void AddArea(const StringC& id)
    {
        AddArea(id, [&](GMP::Area2DC& area) {
            for (size_t i = 0; i < id.size(); ++i)
                area.AddSegment(GMP::LineC(Corner(id[i]), Corner(id[(i + 1) % id.size()])));
        });
    }

    // A B C D round a hectare, with M in the middle
    static void AddSquare(double west = 0, double south = 0, double height = 100)
    {
        Add(L"A", west, south, height), Add(L"B", west + 100, south, height);
        Add(L"C", west + 100, south + 100, height + 4), Add(L"D", west, south + 100, height + 4);
        Add(L"M", west + 50, south + 50, height);
        AddArea(L"ABCD");
    }

    static void Divide(const std::vector<StringC>& input)
    {
        Start(AreaDivision);
        Press({KEY_F1}, L"Divide Area");
        Fill(input);
    }

    // From the result, as X1 and X2
    static void StoreBoth()
    {
        Press({KEY_F1}, L"New Boundary Points");
        StoreAs(L"X1");
        Press({KEY_F1}, L"Choose Area");
    }

    static std::vector<std::string> Roles()
    {
        std::vector<std::string> roles;
        Read([&] {
            for (const auto& result : ODM::DbPointResultExtentC(COG::GetJob()).SetupIterator())
                roles.push_back(result->GetRoleName() + " " +
                                UTL::ToUtf8(COG::GetPointId(result->GetTechnicalPoint())));
        });
        return roles;
    }
};

TEST_F(Areas, StoreBothPointsWithOneRecord)
{
    AddSquare();
    Divide({L"", L">", L"25"});
    EXPECT_EQ(Value(L"Point A of Line") + Value(L"Point B of Line") + Value(L"HDist-Grid"), L"AB25.000 m");
    Press({KEY_F1}, L"25%:75%");
    StoreBoth();
    ExpectPoint(L"X1", 25, 0, 100);
    ExpectPoint(L"X2", 25, 100, 104);
    EXPECT_EQ(Stored(L"X1").at(0).position.GetCoordinateSourcePos(), 44);
    EXPECT_THAT(Roles(), testing::ElementsAre("_TechIntPoint1 X1", "_TechPtA A", "_TechPtB B", "_TechIntPoint2 X2"));
    ASSERT_EQ(Records(RECORD).size(), 1U);
    const auto record = Records(RECORD)[0];
    EXPECT_EQ(record.Keys(), "_Area1NoPts _Area1Size _Area2NoPts _Area2Size _AreaRatio1 _AreaRatio2 _AreaToDivNoPts "
                             "_AreaToDivRef _AreaToDivSize _CreationTime _DeltaOffset _DirectionMethod _DistAlongLine "
                             "_DivisionMethod _GradeAngular _GradePercent _LineAzimuth _LineLength");
    EXPECT_EQ(record.Text("_DivisionMethod") + record.Text("_DirectionMethod"), L"PercentagePerpendicLine");
    for (const auto& [key, value] : {std::pair("_Area1Size", 2500),
                                     {"_AreaRatio2", 75},
                                     {"_AreaToDivSize", 10000},
                                     {"_DeltaOffset", 25},
                                     {"_GradePercent", 4},
                                     {"_LineLength", 100}})
        EXPECT_NEAR(record.Number(key), value, MM) << key;

    // Methods, points and values are there at the next start.
    Press({KEY_ESC});
    Divide({});
    EXPECT_EQ(Value(L"Using") + Value(L"Sub-Area Grid"), L"Perpendicular25.00%");
}

TEST_F(Areas, SwingAboutAPointAndOverwriteAControlPointOnlyOnYes)
{
    AddSquare();
    Configure([](auto& config) { config.m_nNewPointClass = COG::NewPointClassT::Control; });
    Divide({L">", L"<", L"2500", L"C"});
    EXPECT_EQ(Value(L"Azimuth"), L"229.5167 g");
    Press({KEY_LEFT, KEY_LEFT});
    EXPECT_EQ(Value(L"Azimuth"), L"29.5167 g");
    Press({KEY_F1, KEY_F1, KEY_F3}, L"Result 2");
    StoreAs(L"M", L"M exists already");
    Press({KEY_ESC, KEY_F1}, L"M exists already");
    Press({KEY_F6}, L"Result 1");
    StoreAs(L"X", L"Choose Area");
    ExpectPoint(L"M", 50, 100, 104);
    ExpectPoint(L"X", 0, 0, 100);
    EXPECT_THAT(Roles(), testing::ElementsAre("_TechIntPoint2 M", "_TechPtTrough A", "_TechIntPoint1 X"));
    const auto record = Records(RECORD).at(0);
    EXPECT_EQ(std::tuple(record.Text("_RotPtId"), record.Number("_RotPtNegEasting"), record.Number("_RotPtOrthoHt")),
              std::tuple(L"A", -EAST, 100));
    EXPECT_FALSE(record.contains("_RotPtEllHt"));
}

// A segment of 120° of a circle of 50 m has 1535.4621 m² and begins 25 m from the centre.
TEST_F(Areas, FollowAnArc)
{
    AddParcel();
    AddArea(L"Bay", [](GMP::Area2DC& area) {
        GMP::CircularArcC arc;
        arc.Create(Corner(L'M'), Corner(L'L'), Corner(L'K'));
        area.AddSegment(GMP::LineC(Corner(L'K'), Corner(L'M')));
        area.AddSegment(arc);
    });
    Start(AreaDivision);
    EXPECT_EQ(Value(L"No. of Points") + L" " + Value(L"Perimeter"), L"3 257.080 m");
    Press({KEY_F1}, L"Divide Area");
    Fill({L">", L"", L"1535.4621"});
    Press({KEY_F1}, L"39%:61%");
    StoreBoth();
    for (const auto& [id, east] : {std::pair(L"X1", 243.30127), {L"X2", 156.69873}}) {
        EXPECT_NEAR(Stored(id).at(0).position.GetEast(), EAST + east, MM);
        EXPECT_NEAR(Stored(id).at(0).position.GetNorth(), NORTH + 25, MM);
    }
}

// About (300, 400) a metre of the grid is 1.000354758 m on the ground, 500 m up.
TEST_F(Areas, AreOfTheDistanceKind)
{
    AddSquare(250, 350, 500);
    Do(COG::UseUtm32);
    Configure([](auto& config) { config.m_eDistanceKind = COG::DistanceKindT::Ground; });
    Divide({L">", L">", L"5003.548"});
    EXPECT_EQ(Value(L"HDist-Ground"), L"50.018 m");
    Press({KEY_F1}, L"Area 2-Ground");
    EXPECT_THAT(Value(L"Area 2-Ground"), testing::StartsWith(L"5003.5"));
    StoreBoth();
    ExpectPoint(L"X1", 300, 350, 500);

    Press({KEY_F1}, L"Divide Area");
    Fill({L">", L"", L"", L"", L">"});
    Press({KEY_SHIFT, KEY_F2}, L"Distance Type");
    Press({KEY_LEFT, KEY_F1}, L"HDist-Grid");
    EXPECT_EQ(Value(L"HDist-Grid") + Value(L"Sub-Area Grid"), L"50.000 m50.00%");
    Press({KEY_F3}, L"5000.00");
}

TEST_F(Areas, RefuseWhatCannotBeDivided)
{
    AddSquare();
    Add(L"N", 70, 40, 100);
    for (const auto* id : {L"BA", L"CABD", L"DABCM"})
        AddArea(id);
    const std::tuple<StringC, std::vector<StringC>, StringC, StringC> cases[] = {
        {L"CABD", {}, L"crosses itself", L"Divide"},
        {L"ABCD", {L">", L"", L"10001"}, L"Enter a sub-area", L"Sub-Area Grid"},
        {L"ABCD", {L"", L"", L"500", L"A", L"A"}, L"Points A and B", L"Point B of Line"},
        {L"DABCM", {L"", L"", L"", L"", L"B"}, L"crosses the boundary", L"Sub-Area Grid"},
        {L"ABCD", {L"", L"<", L"", L"N"}, L"inside the area", L"Rotation Point"},
        {L"ABCD", {L">", L"", L"", L"", L">", L"5"}, L"does not cross", L"HDist-Grid"}};
    for (const auto& [area, input, message, field] : cases) {
        Start(AreaDivision);
        Fill({L"", area});
        Press({KEY_F1}, L"Divide Area");
        Fill(input);
        Press({KEY_F1});
        Dismiss(message);
        EXPECT_EQ(Focus(), field);
        Press({KEY_ESC, KEY_ESC}, L"Main Menu");
    }
    Start(AreaDivision);
    Fill({L"", L"BA"});
    Press({KEY_F1});
    Dismiss(L"at least three points");
    Press({KEY_UP});
    Fill({L">", L"ABCD"});
    Press({KEY_F1});
    Dismiss(L"ABCD exists already");
    EXPECT_THAT(Roles(), testing::IsEmpty());
}

TEST_F(Areas, InWgs84NeedACoordinateSystem)
{
    // Corners of a triangle of 5000 m² in the grid
    Do(COG::UseUtm32);
    Add(L"A", 0, 0, 100), Add(L"B", 100, 0, 100), Add(L"C", 0, 100, 100);
    AddArea(L"Far", [](GMP::Area2DC& area) {
        std::vector<GMP::Point3DC> corners(3);
        for (size_t i = 0; i < 3; ++i) {
            auto position = COG::GetPosition(ABL::DBCommonFunctionsC::GetMain({L"ABC"[i]}, COG::GetJob()));
            CVT::ActiveCoordSysC().Convert2WGS84EllipsoidalPosition(position, position);
            ABL::DBCommonFunctionsC::MapPosition2GeoPoint(position, corners[i]);
        }
        area.SetSpatialReference(corners[0].GetSpatialReference());
        for (size_t i = 0; i < 3; ++i)
            area.AddSegment(GMP::LineC(corners[i], corners[(i + 1) % 3]));
    });
    Divide({L"", L"", L"25", L"A", L"B"});
    EXPECT_EQ(Value(L"HDist-Grid"), L"-50.000 m");
    Press({KEY_ESC, KEY_ESC}, L"Main Menu");
    Do([] { CVT::SetActiveTransformationSet({}); });
    Start(AreaDivision);
    Press({KEY_F1});
    Dismiss(L"cannot be converted");
}

TEST_F(Areas, TakePointsOnlyWhileTheirSurveyRuns)
{
    const auto isOpen = [](const StringC& id) {
        return Do([&] {
            const auto area = ABL::DBCommonFunctionsC::CheckIfFeatureExistsRef(id, COG::GetJob(), false);
            return ABL::LinesAreasManagerC::Instance()->IsAreaOpen(area);
        });
    };
    SetStation(EAST, NORTH, 100, 1.5F);
    Start(AreaDivision);
    Fill({L">", L"LOT1"});
    Press({KEY_F1}, L"Survey: Site");
    EXPECT_TRUE(isOpen(L"LOT1"));
    Press({KEY_F4}, L"Northing");
    EXPECT_FALSE(isOpen(L"LOT1"));
    Press({KEY_ESC}, L"Survey: Site");
    EXPECT_TRUE(isOpen(L"LOT1"));
    Press({KEY_ESC}, L"LOT2");
    EXPECT_FALSE(isOpen(L"LOT1"));
    Press({KEY_F1}, L"Survey: Site");
    Press({KEY_SHIFT, KEY_F6}, L"Main Menu");
    EXPECT_FALSE(isOpen(L"LOT2"));
}
} // namespace
