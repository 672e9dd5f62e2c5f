#include "Common/RCL/Test/Road.h"
#include "Common/Veltrak/Projects/JobConfig.h"
#include "Common/Veltrak/Settings/ConfigModels.h"
#include "Common/Veltrak/Test/TestRoad.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbJob.h"
#include "Screenkit/Config.h"

namespace VK {
namespace {
using namespace GUI;
using RCL::AlignmentC;
constexpr double TENTH = 1e-4; // of a millimetre and of a milligon

double GetHeight(double distance)
{
    const double onCrest = std::clamp(distance - 150, 0.0, 100.0);
    return 100 + 0.02 * distance - 0.05 * onCrest * onCrest / 200 - 0.05 * std::max(distance - 250, 0.0);
}

class RoadData : public TestRoadC {
protected:
    static void OpenData()
    {
        Start();
        Press({KEY_F5}, L"Road Data");
    }

    static void OpenBypass()
    {
        AddRoad(L"Bypass");
        AddProject(L"Works", L"Bypass");
        OpenData();
    }

    // From the layer's line
    static void View(const StringC& chainage, const StringC& step = L"10")
    {
        Press({KEY_DOWN});
        Enter(chainage);
        Press({KEY_DOWN});
        Enter(step);
        Press({KEY_F4}, L"Easting");
    }

    static void Quit() { Press({KEY_SHIFT, KEY_F6}, L"Main Menu"); }

    // Straights along the east axis, with a level profile where there is a height
    static ODM::DbFeatureRefC AddLine(ODM::DbDatabaseC& job, const StringC& name, double north, double height,
                                      const std::vector<std::pair<double, double>>& paths)
    {
        const auto line = GMP::MakeRef<GMP::Polyline3DC>();
        const ODM::DbFeatureRefC feature = ODM::DbFeatureC::CreateFeature(&job);
        for (const auto& [from, to] : paths) {
            line->AddSegment(GMP::LineC({from, north}, {to, north}));
            if (!std::isnan(height))
                line->GetVerticalAlignment()->AddSegment(GMP::LineC({from, height}, {to, height}));
            auto* const stationing = ODM::DbRoadStationingC::CreateRoadStationing(&job);
            stationing->SetPolyline(feature);
            stationing->SetStationFrom(std::lround(from * 10000));
            stationing->SetStationTo(std::lround(to * 10000));
        }
        feature->SetFeatureId(name);
        feature->SetGeometry(line);
        return feature;
    }

    static void AddLayer(ODM::DbDatabaseC& job, const StringC& name, const std::vector<ODM::DbFeatureRefC>& lines,
                         bool hasCentreline)
    {
        const ODM::DbFeatureRefC layer = ODM::DbFeatureC::CreateFeature(&job);
        layer->SetFeatureId(name);
        layer->SetFeatureType(ODM::DbFeatureC::FT_Layer);
        for (const auto& line : lines) {
            auto* const relation = ODM::DbFeatureRelationC::CreateFeatureRelation(&job);
            relation->SetParentFeature(layer);
            relation->SetChildFeature(line);
            relation->SetChildSequenceNumber(&line - lines.data() + 1);
            if (hasCentreline && &line == lines.data())
                relation->ModifyRolesOfChildFlag(ODM::DbFeatureRelationC::FR_Centreline, 0);
        }
    }
};

TEST_F(RoadData, TheViewShowsTheDesignInEachQuadrant)
{
    Do([] { ConfigC::Instance()->SetFormatGrade(ConfigC::GradePercent); });
    for (const auto& [azimuth, radius] : {std::pair(30.0, 200.0), {130, -200}, {230, -350}, {385, 350}}) {
        SCOPED_TRACE(azimuth);
        const StringC name = std::to_wstring(int(azimuth));
        AddRoad(name, BypassT{512345.678, 5234567.891, azimuth, radius}.MakeLandXml());
        AddProject(name, name);
        AlignmentC truth(512345.678, 5234567.891, (100 - azimuth) * GON);
        truth.Add(truth.LINE, 100).Add(truth.ENTRY, 60, radius).Add(truth.ARC, 150, radius);
        truth.Add(truth.EXIT, 60, radius).Add(truth.LINE, 80);
        OpenData();
        View(L"1060", L"70");
        const struct {
            double distance, radius, grade;
            const wchar_t* element;
        } places[] = {{60, 0, 2, L"Straight"},
                      {130, 2 * radius, 2, L"Spiral in"},
                      {200, radius, -0.5, L"Curve"},
                      {270, radius, -3, L"Curve"},
                      {340, 2 * radius, -3, L"Spiral out"}};
        for (const auto& place : places) {
            SCOPED_TRACE(place.distance);
            const double direction = truth.GetDirectionAt(place.distance);
            const auto point = truth.GetPointAt(place.distance);
            EXPECT_NEAR(Number(L"Easting"), point.GetX(), TENTH);
            EXPECT_NEAR(Number(L"Northing"), point.GetY(), TENTH);
            EXPECT_NEAR(Number(L"Height"), GetHeight(place.distance), TENTH);
            EXPECT_NEAR(Number(L"Direction"), std::fmod(500 - direction / GON, 400), TENTH);
            EXPECT_EQ(Shown(L"Element"), place.element);
            if (place.radius != 0) {
                EXPECT_NEAR(Number(L"Radius"), place.radius, 10 * TENTH);
            }
            Press({KEY_F5});
            EXPECT_NEAR(Number(L"Grade"), place.grade, 0.001);
            Press({KEY_F5});

            // Side lines are chords.
            for (const auto& [key, back, offset] : {std::tuple(KEY_LEFT, KEY_RIGHT, -3.5), {KEY_RIGHT, KEY_LEFT, 3.5}})
            {
                Press({key});
                EXPECT_NEAR(Number(L"Offset"), offset, 0.0011);
                EXPECT_NEAR(Number(L"Easting"), point.GetX() + offset * std::sin(direction), 0.0011);
                EXPECT_NEAR(Number(L"Northing"), point.GetY() - offset * std::cos(direction), 0.0011);
                EXPECT_NEAR(Number(L"Height"), GetHeight(place.distance) - 0.0875, 0.0011);
                Press({back});
            }
            Press({KEY_F2});
        }
        Press({KEY_F2}, L"must lie between");
        Press({KEY_F4}, L"Chainage 1410.0000");
        Quit();
    }
}

TEST_F(RoadData, TheRoadScaleStretchesChainagesAndOffsetsButNoHeights)
{
    ChangeSettings<ProjectConfigModelC>(MODEL_ProjectConfig, [](auto& settings) {
        settings.m_bUseRoadScale = true;
        settings.m_dRoadScale = 1.25;
    });
    OpenBypass();

    // 50 m on the grid
    View(L"1062.5", L"25");
    EXPECT_NEAR(Number(L"Easting"), 1960 + 50 * std::sin(60 * GON), TENTH);
    EXPECT_NEAR(Number(L"Height"), 101, TENTH);
    Press({KEY_F2}, L"Chainage 1087.5000");
    EXPECT_NEAR(Number(L"Height"), 101.4, TENTH);
    Press({KEY_F6});
    EXPECT_NEAR(Number(L"Left Edge"), -4.375, TENTH);
    EXPECT_NEAR(Number(L"Left Edge", 1), -0.0875, TENTH);
    Press({KEY_F1, KEY_F3, KEY_F6, KEY_F6}, L"End Chainage");
    EXPECT_NEAR(Number(L"Start Chainage"), 1000, TENTH);
    EXPECT_NEAR(Number(L"End Chainage"), 1562.5, 10 * TENTH);
}

TEST_F(RoadData, AStartChainageMovesAllLayersUntilItIsReset)
{
    OpenBypass();
    Press({KEY_F3, KEY_F6, KEY_F6});
    Enter(L"20");
    Press({KEY_ESC}, L"Road Data");
    EXPECT_EQ(Number(L"Chainage"), 1000);

    Press({KEY_F3}, L"Start Chainage");
    Enter(L"5000");
    Press({KEY_F1}, L"Road Data");
    Press({KEY_RIGHT}, L"Subgrade");
    EXPECT_EQ(Number(L"Chainage"), 5000);

    SwitchOffAndOn();
    OpenData();
    Press({KEY_RIGHT}, L"Subgrade");
    View(L"5050");
    EXPECT_NEAR(Number(L"Height"), 101, TENTH);
    Press({KEY_F1, KEY_F3, KEY_F6, KEY_F6, KEY_F4}, L"1450.000");
    Press({KEY_F1}, L"Road Data");
    EXPECT_EQ(Number(L"Chainage"), 1000);
}

TEST_F(RoadData, AnEditWritesOnlyWhatWasChangedInIt)
{
    OpenBypass();
    Press({KEY_F3}, L"Edit: Bypass");
    ChangeJob({L"Bypass", CARD}, JOB_Road, [](ODM::DbDatabaseC& job) {
        job.GetJobObject()->SetName(L"Ring");
        job.GetJobObject()->SetComment(L"Lot 7");
    });
    Do([] { ABL::RenameOpenJob(FindJob({L"Ring", CARD}, JOB_Road).value(), CARD); });
    GoTo(L"Creator");
    Enter(L"May");
    Press({KEY_F1}, L"Road Data");
    EXPECT_EQ(Shown(L"Job"), L"Ring");
    const auto info = Do([] { return FindJob({L"Ring", CARD}, JOB_Road).value(); });
    EXPECT_EQ(info.GetDescription(), L"Lot 7");
    EXPECT_EQ(info.GetCreator(), L"May");
}

TEST_F(RoadData, AnEditIsStoredWhollyOrNotAtAll)
{
    AddRoad(L"Other");
    AddRoad(L"Bypass");
    AddProject(L"Second", L"Bypass");
    AddProject(L"Works", L"Bypass");
    OpenData();
    Press({KEY_F3});
    Enter(L"other");
    Press({KEY_F1}, L"exists already");
    Press({KEY_F4});
    Enter(L"Ring");
    Press({KEY_F6, KEY_F5, KEY_DOWN, KEY_F4});

    FillDisk(true);
    Press({KEY_F1});
    Await([](const auto& screen) { return screen.modal; }, L"The message");
    Press({KEY_ESC}, L"Left Toe");
    FillDisk(false);
    EXPECT_EQ(Do([] { return ProjectManagerC::Instance()->GetProjectInfo().designJobs.at(APPL_Road).name; }),
              L"Bypass");

    Press({KEY_F1}, L"Road Data");
    EXPECT_EQ(Shown(L"Job"), L"Ring");
    EXPECT_EQ(Shown(L"Centreline"), L"Left Edge");
    Press({KEY_F1}, L"Engineering Setup");
    GoTo(L"Project");
    Press({KEY_RIGHT}, L"Second");
    EXPECT_EQ(Shown(L"Road Job"), L"Ring");
    Quit();

    OpenSession();
    Do([] {
        const auto layers = GetLayers();
        EXPECT_EQ(layers[0]->GetCentreline()->GetStringlineName(), L"Left Edge");
        EXPECT_FALSE(layers[0]->GetStringlineByIndex(0)->IsInLayerSurface());
        EXPECT_EQ(layers[1]->GetCentreline()->GetStringlineName(), L"Axis");
    });
}

TEST_F(RoadData, TheWalkCrossesAGapOfALineWithoutHeights)
{
    AddJob({L"Lane", CARD}, JOB_Road, [](ODM::DbDatabaseC& job) {
        AddLayer(job, L"Top",
                 {AddLine(job, L"Axis", 0, 50, {{0, 100}}), AddLine(job, L"Kerb", -3, NAN, {{10, 40}, {60, 90}})},
                 true);
    });
    AddProject(L"Works", L"Lane");
    OpenData();
    Press({KEY_F4}, L"Easting");
    Press({KEY_F2, KEY_F2, KEY_RIGHT}, L"Kerb");
    EXPECT_NEAR(Number(L"Offset"), 3, TENTH);
    EXPECT_TRUE(std::isnan(Number(L"Height")));

    Press({KEY_F4}, L"Start of Element");
    EXPECT_NEAR(Number(L"Chainage"), 10, TENTH);
    Press({KEY_F2}, L"interrupted");
    EXPECT_NEAR(Number(L"Easting"), 40, TENTH);
    Press({KEY_F2, KEY_F4}, L"End of Element");
    EXPECT_NEAR(Number(L"Chainage"), 90, TENTH);
    Press({KEY_F2}, L"Beyond the end");
    EXPECT_FALSE(Screen().keyEnabled[1]);
    Press({KEY_F6});
    EXPECT_FALSE(Screen().keyEnabled[1] || Screen().keyEnabled[2]);

    // In the gap the kerb is not offered.
    Press({KEY_F1, KEY_F2, KEY_F2, KEY_F2}, L"Chainage 50.0000");
    EXPECT_EQ(Shown(L"Line"), L"Axis");
    Press({KEY_F6, KEY_F6});
}

TEST_F(RoadData, AJobWithoutLayersOrCentrelineSaysSo)
{
    AddJob({L"Empty", CARD}, JOB_Road);
    AddProject(L"First", L"Empty");
    OpenData();
    for (const auto key : {KEY_F3, KEY_F4}) {
        Press({key}, L"no layers");
        Press({KEY_F4});
    }
    Quit();

    AddJob({L"Loose", CARD}, JOB_Road, [](ODM::DbDatabaseC& job) {
        AddLayer(job, L"Top", {AddLine(job, L"Kerb", 0, NAN, {{0, 100}})}, false);
    });
    AddProject(L"Second", L"Loose");
    OpenData();
    Press({KEY_F4}, L"no centreline");
    Press({KEY_F4, KEY_F3, KEY_F6, KEY_F4, KEY_F1}, L"Road Data");
    EXPECT_EQ(Shown(L"Centreline"), L"Kerb");
    Press({KEY_F4, KEY_F6, KEY_F6}, L"Chainage 0.0000");
}

TEST_F(RoadData, AnEditKeepsTheTypedChainageAndNeedsNoCentreline)
{
    AddJob({L"Lane", CARD}, JOB_Road, [](ODM::DbDatabaseC& job) {
        AddLayer(job, L"Base", {AddLine(job, L"Axis", 0, 50, {{0, 100}})}, true);
        AddLayer(job, L"Top", {AddLine(job, L"Kerb", -3, NAN, {{0, 100}})}, false);
    });
    AddProject(L"Works", L"Lane");
    OpenData();
    Press({KEY_DOWN});
    Enter(L"42");
    Press({KEY_F3}, L"Edit: Lane");
    Press({KEY_F1}, L"Road Data");
    Press({KEY_F4}, L"Chainage 42.0000");
    Press({KEY_F1}, L"Road Data");

    GoTo(L"Layer");
    Press({KEY_RIGHT}, L"Top");
    Press({KEY_F3}, L"Edit: Lane");
    Press({KEY_F1}, L"Road Data");
    EXPECT_TRUE(std::isnan(Number(L"Chainage")));
}

TEST_F(RoadData, AChainageThatOccursTwiceIsChosenByItsRange)
{
    std::string xml = BypassT().MakeLandXml();
    xml.insert(xml.find("<Profile>"), "<StaEquation staInternal='1060' staAhead='1040'/>"
                                      "<StaEquation staInternal='1090' staAhead='1100'/>");
    AddRoad(L"Bypass", xml);
    AddProject(L"Works", L"Bypass");
    OpenData();
    Press({KEY_DOWN});
    Enter(L"1080");
    Press({KEY_F4}, L"outside the line");
    Press({KEY_F4});
    Enter(L"1050");
    Press({KEY_F4}, L"occurs 2 times");
    Press({KEY_F4}, L"Choose Chainage Range");
    Press({KEY_DOWN, KEY_F1}, L"Easting");
    EXPECT_NEAR(Number(L"Height"), GetHeight(70), TENTH);
    Press({KEY_F3, KEY_F3}, L"Chainage 1050.0000");
    EXPECT_NEAR(Number(L"Height"), GetHeight(50), TENTH);
}
} // namespace
} // namespace VK
