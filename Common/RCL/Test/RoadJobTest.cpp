#include "Common/RCL/Test/RoadJob.h"

#include "Common/RCL/DbStringlineAccessor.h"
#include "Common/RCL/FileHandling.h"
#include "Common/RCL/Functions.h"
#include "Common/RCL/IndexPointFile.h"
#include "Common/RCL/Loader.h"
#include "Common/RCL/TestCases.h"
#include "Shapecalc/TerrainModel.h"

#include <fstream>
#include <gtest/gtest.h>
#include <unistd.h>

namespace RCL {
using GMP::Point3DC;
using GMP::RefCountPtrC;
using std::numbers::pi;

namespace {
GMP::RefCountPtrC<GMP::Polyline3DC> MakeStraight(double x, double y, double length)
{
    const auto line = GMP::MakeRef<GMP::Polyline3DC>();
    line->AddSegment(GMP::LineC(Point3DC(x, y), Point3DC(x + length, y)));
    return line;
}

// A line through a place, which lies at a distance from its start: straight in plan and profile
GMP::RefCountPtrC<GMP::Polyline3DC> MakeThrough(const Point3DC& place, double distance, double direction, double slope,
                                                double beyond = 100)
{
    const auto line = GMP::MakeRef<GMP::Polyline3DC>();
    Point3DC from, to;
    RCL_Traverse(place, direction, -distance, 0, from);
    RCL_Traverse(place, direction, beyond, 0, to);
    line->AddSegment(GMP::LineC(from, to));
    const double rise = std::tan(slope);
    line->GetVerticalAlignment()->AddSegment(GMP::LineC(Point3DC(0, place.GetZ() - distance * rise),
                                                        Point3DC(distance + beyond, place.GetZ() + beyond * rise)));
    return line;
}

class RoadJob : public testing::Test {
protected:
    ~RoadJob() override { std::filesystem::remove_all(m_strFolder); }

    const std::string m_strFolder = std::filesystem::temp_directory_path() / ("Roads" + std::to_string(getpid()));
};

void ChangeFile(const std::string& name, std::streamoff place)
{
    std::fstream file(name, std::ios::binary | std::ios::in | std::ios::out);
    file.seekg(place);
    const char value = static_cast<char>(file.get() ^ 0x10);
    file.seekp(place);
    file.put(value);
}
} // namespace

TEST_F(RoadJob, LoadsLayersWithStationsAndCentreline)
{
    RoadJobC job(L"Bypass", m_strFolder);
    const AlignmentC alignment = MakeAlignment();
    AddProfile(*alignment.plan, alignment.GetLength());
    const auto centreline = job.AddStringline(L"CL", alignment.plan, 12345.6789);
    const auto edge = job.AddStringline(L"Edge", MakeStraight(0, 5, 50));
    const auto noStations = job.Change([&] {
        const ODM::DbFeatureRefC feature = ODM::DbFeatureC::CreateFeature(&job.database);
        feature->SetGeometry(MakeStraight(0, 9, 50));
        ODM::DbRoadStationEquationC* equation = ODM::DbRoadStationEquationC::CreateRoadStationEquation(&job.database);
        equation->SetCentreline(centreline);
        equation->SetStationScopeId(1);
        equation->SetStationBack(124456789);
        equation->SetStationAhead(125456789);
        DbStringlineAccessorC accessor(centreline->GetGenericResult(DbStringlineAccessorC::NAME));
        accessor.SetDeltaStaShift(0.5);
        return feature;
    });
    job.AddLayer(L"Surface", {centreline, edge, noStations});

    CollectionC<RefCountPtrC<LayerC>> layers;
    LoaderC().LoadLayerCollection(&job.database, job.GetFolder(), layers);
    ASSERT_EQ(layers.GetCount(), 1u);
    const LayerC& layer = *layers[0];
    EXPECT_EQ(layer.GetLayerName(), L"Surface");
    ASSERT_EQ(layer.GetStringlineCount(), 2u); // without the one that has no stations
    EXPECT_EQ(layer.GetStringlineCount(SLP_3D_GEOMETRY), 1u);
    const auto line = layer.GetCentreline();
    ASSERT_TRUE(line);
    EXPECT_EQ(line->GetStringlineName(), L"CL");
    EXPECT_EQ(layer.GetStringlineBySequenceNumber(2)->GetUniqueId(), edge.GetUniqueId());

    // 100 m on the stations jump by 100 m.
    ChainageC chainage;
    ASSERT_TRUE(line->GetChainage(chainage, 150));
    EXPECT_EQ(chainage.GetScopeId(), 1);
    EXPECT_NEAR(chainage.GetChainage().GetDbl(), 12345.6789 + 0.5 + 150 + 100, 1e-6);
    DoubleC distance;
    ASSERT_TRUE(line->GetDistance(chainage, distance));
    EXPECT_NEAR(distance.GetDbl(), 150, 1e-6);
    ChainageInfoC info;
    ASSERT_TRUE(line->GetChainageInfo(info));
    EXPECT_NEAR(info.GetChainageMax().GetDbl(), 12345.6789 + 0.5 + alignment.GetLength() + 100, 1e-4);

    line->SetDeltaChainageShift(2);
    ASSERT_TRUE(line->StoreChainageShift());
    const auto again = LoaderC().LoadStringline(&job.database, job.GetFolder(), centreline, 0);
    ASSERT_TRUE(again);
    EXPECT_DOUBLE_EQ(again->GetDeltaChainageShift().GetDbl(), 2);
    EXPECT_FALSE(again->SetDatabase(&job.database)); // has one
    EXPECT_FALSE(LoaderC().LoadLayer(&job.database, edge, job.GetFolder()));
    LoaderC().LoadLayerCollection(nullptr, "", layers);
    EXPECT_TRUE(layers.IsEmpty());
}

TEST_F(RoadJob, ReadsStationsOfPaths)
{
    RoadJobC job(L"Two Paths", m_strFolder);
    const auto polyline = MakeStraight(0, 0, 100);
    polyline->AddSegment(GMP::LineC(Point3DC(150, 0), Point3DC(300, 0)));
    const auto feature = job.AddStringline(L"CL", polyline);
    const auto other = job.AddStringline(L"Next", MakeStraight(0, 9, 50));
    job.Change([&] {
        const std::tuple<ODM::DbFeatureRefC, unsigned long, double, double> aPaths[] = {
            {feature, 0, 1000, 1100}, {feature, 1, 1150, 1300}, {other, 0, 5, 55}};
        for (const auto& [line, index, start, end] : aPaths) {
            ODM::DbRoadPathStationC* path = ODM::DbRoadPathStationC::CreateRoadPathStation(&job.database);
            path->SetFeature(line);
            path->SetPathIndex(index);
            path->SetStartStation(start);
            path->SetEndStation(end);
        }
        return 0;
    });
    const auto line = LoaderC().LoadStringline(&job.database, job.GetFolder(), feature, 8);
    ASSERT_TRUE(line);
    EXPECT_FALSE(line->IsInLayerSurface());
    ChainageInfoC info;
    ASSERT_TRUE(line->GetChainageInfo(info));
    EXPECT_DOUBLE_EQ(info.GetChainageEnd().GetDbl(), 1300);
    DoubleC x;
    ASSERT_TRUE(line->Convert(METRIC_HZ_DISTANCE, 120, METRIC_VT_DISTANCE, x));
    EXPECT_DOUBLE_EQ(x.GetDbl(), 170);
    EXPECT_FALSE(line->Convert(static_cast<MetricValueKindT>(3), 120, METRIC_VT_DISTANCE, x));
    EXPECT_FALSE(x.IsValid());
}

TEST_F(RoadJob, KeepsIndexPointsOnlyAsLongAsTheyAreTrue)
{
    RoadJobC job(L"Cache", m_strFolder);
    const AlignmentC alignment = MakeAlignment();
    const auto feature = job.AddStringline(L"CL", alignment.plan);
    const IndexPointHelperC helper;
    const std::string file = job.GetCacheFile();
    EXPECT_FALSE(helper.IsIndexPointListCreated(&job.database, job.GetFolder()));
    ASSERT_TRUE(helper.CreateIndexPointList(&job.database, job.GetFolder()));
    EXPECT_TRUE(helper.IsIndexPointListCreated(&job.database, job.GetFolder()));
    EXPECT_FALSE(std::filesystem::exists(m_strFolder + "/VeltrakTemp"));

    const auto size = static_cast<std::streamoff>(std::filesystem::file_size(file));
    const auto isBelieved = [&] { return helper.IsIndexPointListCreated(&job.database, job.GetFolder()); };
    for (std::streamoff place = 0; place < size; place += place < 100 || place > size - 30 ? 1 : 37) {
        ChangeFile(file, place);
        ASSERT_FALSE(isBelieved()) << place;
        ChangeFile(file, place);
    }
    ASSERT_TRUE(isBelieved());
    std::filesystem::resize_file(file, size - 1);
    EXPECT_FALSE(isBelieved());
    ASSERT_TRUE(helper.CreateIndexPointList(&job.database, job.GetFolder())); // made anew
    IndexPointHelperC other;
    other.SetCreationParams(10);
    EXPECT_FALSE(other.IsIndexPointListCreated(&job.database, job.GetFolder()));

    // Another geometry under the same id has no use for them, and a new stringline makes all outdated.
    const IndexPointFileC points(&job.database, job.GetFolder());
    EXPECT_TRUE(points.Read(feature.GetUniqueId(), *alignment.plan, false));
    EXPECT_FALSE(points.Read(feature.GetUniqueId() + 1, *alignment.plan, false));
    job.Change([&] { return feature->SetGeometry(MakeStraight(0, 0, 5)), 0; });
    InfosT infos;
    CollectionC<RefCountPtrC<Project3DResultC>> feet;
    const auto changed = LoaderC().LoadStringline(&job.database, job.GetFolder(), feature, 0);
    EXPECT_EQ(changed->ProjectPointToCurve(Point3DC(2, 1), infos, feet), 1u);
    EXPECT_FALSE(isBelieved());
    ASSERT_TRUE(helper.CreateIndexPointList(&job.database, job.GetFolder()));
    EXPECT_TRUE(points.Read(feature.GetUniqueId(), *MakeStraight(0, 0, 5), false));
    job.AddStringline(L"New", MakeStraight(0, 0, 5));
    EXPECT_FALSE(isBelieved());

    // That of another job
    RoadJobC foreign(L"Foreign", m_strFolder);
    foreign.AddStringline(L"CL", alignment.plan);
    std::filesystem::copy_file(file, foreign.GetCacheFile());
    EXPECT_FALSE(helper.IsIndexPointListCreated(&foreign.database, foreign.GetFolder()));

    FileI* const files = RCL_GetFileHandling();
    RCL_SetFileHandling(nullptr);
    EXPECT_FALSE(helper.CreateIndexPointList(&job.database, job.GetFolder()));
    RCL_SetFileHandling(files);
}

TEST_F(RoadJob, LoadsTerrainAndDropsPointsOntoIt)
{
    RoadJobC job(L"Terrain", m_strFolder);
    job.Change([&] {
        const auto model = GMP::MakeRef<GMP::TerrainModelC>();
        EXPECT_EQ(model->SetTriangles({{0, 0, 10}, {10, 0, 11}, {0, 10, 12}, {10, 10, 13}}, {{0, 1, 2}, {1, 3, 2}}), 0);
        const ODM::DbFeatureRefC feature = ODM::DbFeatureC::CreateFeature(&job.database);
        feature->SetFeatureId(L"A terrain with a long name");
        feature->SetGeometry(model);
        return 0;
    });
    job.AddStringline(L"CL", MakeStraight(0, 0, 5));
    CollectionC<RefCountPtrC<DtmC>> models;
    LoaderC().LoadDtmCollection(&job.database, models);
    ASSERT_EQ(models.GetCount(), 1u);
    DtmC& model = *models[0];
    EXPECT_EQ(model.GetDtmName(), L"A terrain with a long name");
    DropResultC result;
    for (const bool bWalk : {false, true}) {
        ASSERT_TRUE(model.DropPoint(Point3DC(2, 3), result, bWalk));
        EXPECT_NEAR(result.GetDtmHeight().GetDbl(), 10.8, 1e-9);
        EXPECT_NEAR(result.GetFlowDir().GetDbl(), 3.6052402626, 1e-9);
        EXPECT_NEAR(result.GetFlowRatio().GetDbl(), pi / 2 - 0.2199879774, 1e-9);
        ASSERT_TRUE(model.DropPoint(Point3DC(9, 8), result, bWalk));
        EXPECT_FALSE(model.DropPoint(Point3DC(11, 3), result, bWalk));
        EXPECT_FALSE(result.GetDtmHeight().IsValid());
        EXPECT_TRUE(model.GetCurrentTriangle().IsEmpty());
    }
    EXPECT_FALSE(DtmC().DropPoint(Point3DC(2, 3), result, true));
}

TEST(Terrain, IsFoundOnEveryWayThroughAVertex)
{
    // A cone of twelve triangles round the origin, falling by one in ten along its edges
    GMP::Point3DCollectionC nodes{{0, 0, 5}};
    std::vector<std::array<std::uint32_t, 3>> triangles;
    for (std::uint32_t i = 0; i < 12; ++i) {
        nodes.emplace_back(10 * std::cos(i * pi / 6), 10 * std::sin(i * pi / 6), 4);
        triangles.push_back({0, i + 1, (i + 1) % 12 + 1});
    }
    const auto model = GMP::MakeRef<GMP::TerrainModelC>();
    ASSERT_EQ(model->SetTriangles(nodes, triangles), 0);
    ASSERT_EQ(model->BuildTriangleTopology(), 0);
    DtmC terrain;
    terrain.SetTerrainModel(model);

    DropResultC result;
    for (int i = 0; i < 12; ++i) {
        for (const double way : {4.0, -4.0, 0.0}) {
            ASSERT_TRUE(
                terrain.DropPoint(Point3DC(way * std::cos(i * pi / 6), way * std::sin(i * pi / 6)), result, true));
            EXPECT_NEAR(result.GetDtmHeight().GetDbl(), 5 - std::abs(way) / 10, 1e-9);
        }
    }
}

// The jobs of these cases are made here, so that their lines run where the cases expect them.
TEST_F(RoadJob, PassesTheBuiltInCases)
{
    {
        RoadJobC road(L"Cut 5 Strings", m_strFolder);
        const Point3DC base(40039.0392, 45612.6933, 285.2073);
        const double across = 1.5552268732051036;
        std::vector<ODM::DbFeatureRefC> lines{
            road.AddStringline(L"SBCL", MakeThrough(base, 802, 3.1260232, 0.0146759), 59600)};
        unsigned long ulLast = lines[0].GetUniqueId();
        for (const ExpectedCutC& cut : GetExpectedCuts()) {
            if (StringC(cut.name) == L"SBCL")
                continue;
            // The table's places are rounded: put them on the cut.
            const double aside = (cut.y - base.GetY()) / std::sin(across);
            Point3DC place(base.GetX() + aside * std::cos(across), base.GetY() + aside * std::sin(across), cut.z);
            // Number 16 ends before the cut.
            const bool bEndsBefore = ulLast < 16 && ulLast + 2 >= 16;
            lines.push_back(road.AddStringline(
                cut.name, MakeThrough(place, cut.distance, cut.directionHz, cut.directionVt, bEndsBefore ? -20 : 100)));
            ulLast = lines.back().GetUniqueId();
        }
        road.AddLayer(L"Cut", lines);
    }
    {
        RoadJobC corners(L"Indef_TriTest_0504_134203", m_strFolder);
        const auto line = GMP::MakeRef<GMP::Polyline3DC>();
        const double h = std::sqrt(0.5);
        const auto go = [&](double x, double y) {
            line->AddSegment(GMP::LineC(Point3DC(line->GetToPoint()), Point3DC(x, y)));
        };
        line->AddSegment(GMP::LineC(Point3DC(-10, -10), Point3DC(-8, -8)));
        go(-8, -6);
        go(-6, -4);
        // A bow that makes the way to (−1, 1) as long as it must be, a bend round (0, 2), and straight on down
        const double detour = 16.129 - line->GetLength() - std::hypot(2, 2), side = (detour) / 2;
        const double bow = std::sqrt(side * side - 4.5);
        go(-4.5 - bow * h, -2.5 + bow * h);
        go(-3, -1);
        GMP::CircularArcC bend;
        const double radius = (2 * std::hypot(1, 1) - 2.318) / (2 - pi / 2);
        ASSERT_EQ(bend.Create(Point3DC(-3, -1), Point3DC(0, 2), Point3DC(3, -1), radius), 0);
        go(bend.GetFromPoint().GetX(), bend.GetFromPoint().GetY());
        line->AddSegment(bend);
        const double rest = (34.752 - line->GetLength()) * h;
        go(bend.GetToPoint().GetX() + rest, bend.GetToPoint().GetY() - rest);
        corners.AddLayer(L"Corners", {corners.AddStringline(L"CL", line)});
    }
    RCL_SetDatabasePath(m_strFolder.c_str());
    for (int range = TR_ALIGNMENTS; range <= TR_FUNCTIONS; ++range) {
        const auto first = RCL_GetTestCaseFirst(static_cast<TestRangeT>(range));
        const auto last = RCL_GetTestCaseLast(static_cast<TestRangeT>(range));
        for (int number = first; number <= last; ++number) {
            const bool bHasBody = number != 3 && number != 7 && number != 9 && number != 13 && number != 18;
            EXPECT_EQ(RCL_RunTest(static_cast<TestCaseT>(number)), bHasBody) << number;
        }
    }
    EXPECT_EQ(RCL_GetTestCaseFirst(static_cast<TestRangeT>(6)), TC_NONE);
    RCL_SetDatabasePath("Nowhere");
    EXPECT_FALSE(RCL_RunTest(static_cast<TestCaseT>(4)));
}
} // namespace RCL
