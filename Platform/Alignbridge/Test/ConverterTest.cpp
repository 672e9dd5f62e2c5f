#include "Alignbridge/Converter.h"

#include "Jobstore/DbApplication.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbGenericResult.h"
#include "Jobstore/DbTransaction.h"
#include "Shapecalc/Polycurve.h"

#include <fstream>
#include <gtest/gtest.h>

using namespace ODM;

namespace LandXmlToMqX {
namespace {
// 100 m to the north, then a quarter circle of radius 50 to the right; rising by 2 %
const char* const PLAN = "<CoordGeom>"
                         "<Line staStart='1000'><Start>0 0</Start><End>100 0</End></Line>"
                         "<Curve rot='cw'><Start>100 0</Start><Center>100 50</Center><End>150 50</End></Curve>"
                         "</CoordGeom>";
const char* const PROFILE = "<Profile><ProfAlign><PVI>1000 100</PVI><PVI>1200 104</PVI></ProfAlign></Profile>";

std::string MakeLayer(const char* name, const char* vertices, const char* names)
{
    return std::string("<CrossSectSurf name='") + name + "'><PntList2D>" + vertices +
           "</PntList2D><Feature code='VK Vertex Name'>" + names + "</Feature></CrossSectSurf>";
}

std::string MakeFile(const std::string& content, const char* units = "<Metric linearUnit='meter'/>")
{
    return std::string("<LandXML><Units>") + units +
           "</Units><Alignments><Alignment name='Harbour road' staStart='1000'>" + content +
           "</Alignment></Alignments></LandXML>";
}
} // namespace

class ConverterTest : public testing::Test {
protected:
    ConverterTest()
    {
        std::filesystem::remove_all("Roads");
        std::filesystem::create_directory("Roads");
        m_oConnection.Connect("Roads");
        DbDatabaseInfoC info;
        info.SetJobName(L"Road");
        m_oConnection.CreateDatabase(info);
        m_oJob.UseConnection(&m_oConnection);
        m_oJob.Open(info);
    }

    bool Convert(const std::string& file)
    {
        std::ofstream("Roads/road.xml") << file;
        const std::unique_ptr<ConverterI> converter = ConverterI::CreateInstance();
        converter->SetInputFile("Roads/road.xml");
        converter->SetTarget(&m_oJob, L"Road");
        return converter->Convert();
    }

    DbFeatureRefC Find(const StringC& id, long type)
    {
        for (const DbFeatureRefC& feature : DbFeatureExtentC(&m_oJob).Select(DbFeatureTypeFilterC(type)))
            if (feature->GetFeatureId() == id)
                return feature;
        return {};
    }

    GMP::RefCountPtrC<GMP::Polyline3DC> GetLine(const StringC& id)
    {
        const DbFeatureRefC feature = Find(id, DbFeatureC::FT_Geometry);
        return feature.IsNull() ? nullptr : GMP::RefCast<GMP::Polyline3DC>(feature->GetGeometry());
    }

    // The stringlines of a layer in the order of their numbers, with their roles
    std::vector<std::pair<StringC, unsigned long>> GetLines(const StringC& layer)
    {
        std::map<long, std::pair<StringC, unsigned long>> lines;
        for (const DbFeatureRelationRefC& relation :
             Each(Find(layer, DbFeatureC::FT_Layer)->GetChildFeatureRelationSet()))
            lines[relation->GetChildSequenceNumber()] = {relation->GetChildFeature()->GetFeatureId(),
                                                         relation->GetRolesOfChildFlag()};
        std::vector<std::pair<StringC, unsigned long>> sorted;
        for (const auto& [number, line] : lines)
            sorted.push_back(line);
        return sorted;
    }

    DbConnectionC m_oConnection;
    DbDatabaseC m_oJob;
    DbTransactionC m_oReading;
};

using LinesT = std::vector<std::pair<StringC, unsigned long>>;

TEST_F(ConverterTest, AnAlignmentAloneIsALayerWithItsCentreline)
{
    EXPECT_TRUE(Convert(MakeFile(std::string(PLAN) + PROFILE +
                                 "<StaEquation staInternal='1050' staAhead='2000'/>"
                                 "<StaEquation staInternal='1080' staAhead='500'/>")));
    m_oReading.Begin(false, true);
    EXPECT_EQ(GetLines(L"Harbour road"), (LinesT{{L"Harbour road", 4}}));
    const auto line = GetLine(L"Harbour road");
    ASSERT_TRUE(line);
    EXPECT_NEAR(line->GetLength(), 100 + 25 * M_PI, 1e-9);
    EXPECT_EQ(line->GetVerticalAlignment()->GetToPoint().GetY(), 104);

    std::vector<std::pair<long, long>> segments;
    for (const DbRoadStationingRefC& segment : DbRoadStationingExtentC(&m_oJob).SetupIterator({SO_Ascending, 2}))
        segments.emplace_back(segment->GetStationFrom(), segment->GetStationTo());
    EXPECT_EQ(segments, (std::vector<std::pair<long, long>>{{0, 1000000}, {1000000, 1785398}}));

    // Back of the second: 30 m after the first one's 2000
    std::vector<std::pair<long, long>> equations;
    for (const DbRoadStationEquationRefC& equation :
         DbRoadStationEquationExtentC(&m_oJob).SetupIterator({SO_Ascending, 1}))
        equations.emplace_back(equation->GetStationBack(), equation->GetStationAhead());
    EXPECT_EQ(equations, (std::vector<std::pair<long, long>>{{500000, 10000000}, {10300000, -5000000}}));

    DbVariantC shift;
    const DbFeatureRefC feature = Find(L"Harbour road", DbFeatureC::FT_Geometry);
    for (const char* record : {"DbStringlineAccessor", "StationShiftAccessor"}) {
        ASSERT_TRUE(feature->GetGenericResult(record)->GetVariant("_StaShift", shift));
        EXPECT_EQ(shift.GetDoubleVal(), 1000);
    }
}

TEST_F(ConverterTest, StringlinesRunThroughTheVerticesOfTheirName)
{
    // The top lies on the centreline; the base below it, with a crown of its own. The kerb ends at the second section.
    const auto section = [](const char* station, double height, bool kerb) {
        const auto text = [&](const std::vector<std::pair<double, double>>& vertices) {
            std::string all;
            for (const auto& [offset, above] : vertices)
                all += std::to_string(offset) + " " + std::to_string(height + above) + " ";
            return all;
        };
        return std::string("<CrossSect name='A' sta='") + station + "'>" +
               (kerb ? MakeLayer("Top", text({{-5, -0.1}, {0, 0}, {5, -0.1}, {6, 0.05}}).c_str(),
                                 "L1:Top,CL:Top,R1:Top,Kerb")
                     : MakeLayer("Top", text({{-5, -0.1}, {0, 0}, {5, -0.1}}).c_str(), "L1:Top,CL:Top,R1:Top")) +
               MakeLayer("Base", text({{-5, -0.5}, {0, -0.4}, {5, -0.5}}).c_str(), "L1:Base,CL:Base,R1:Base") +
               "</CrossSect>";
    };
    EXPECT_TRUE(Convert(MakeFile(std::string(PLAN) + PROFILE + "<CrossSects>" + section("1000", 100, true) +
                                 section("1050", 101, true) + section("1178", 103.56, false) + "</CrossSects>")));
    m_oReading.Begin(false, true);
    EXPECT_EQ(GetLines(L"Top"), (LinesT{{L"L1:Top", 0}, {L"Harbour road", 4}, {L"R1:Top", 0}, {L"Kerb", 0}}));
    EXPECT_EQ(GetLines(L"Base"), (LinesT{{L"L1:Base", 0}, {L"Harbour road", 12}, {L"CL:Base", 0}, {L"R1:Base", 0}}));

    const auto right = GetLine(L"R1:Top");
    ASSERT_TRUE(right);
    // Half-way round the curve, 5 m inside it
    const GMP::Point3DC middle(18.1802, 131.8198);
    GMP::Point3DC foot;
    double along = 0;
    double offset = 1;
    ASSERT_EQ(right->ProjectPointToCurve(middle, GMP::PT_CURVE, foot, GMP::SE_NONE, &along, &offset), 0);
    EXPECT_NEAR(offset, 0, 0.0015);
    GMP::Point3DC height;
    ASSERT_EQ(right->GetVerticalAlignment()->ComputePointAlongCurve(along, 0, height, GMP::PT_X_AXIS), 0);
    EXPECT_NEAR(height.GetY(), 100 + 0.02 * (100 + 12.5 * M_PI) - 0.1, 0.001);
    EXPECT_NEAR(GetLine(L"Kerb")->GetLength(), 50, 1e-9);

    // It has the elements of the centreline. Inside the curve it is shorter, and its chainages end sooner: 100 m and
    // 78 × 45 / 50.
    EXPECT_EQ(right->GetSegmentCount(), 2U);
    long end = 0;
    for (const DbRoadStationingRefC& segment : DbRoadStationingExtentC(&m_oJob).SetupIterator({SO_Ascending, 2})) {
        if (segment->GetPolyline().IsEqual(Find(L"R1:Top", DbFeatureC::FT_Geometry)))
            end = segment->GetStationTo();
    }
    EXPECT_NEAR(static_cast<double>(end), 1702000, 100);
}

TEST_F(ConverterTest, StringlinesTurnCornersAndStepAsideWithTheRoad)
{
    // 100 m to the north, then 100 m to the east; half-way along the second the road is 2 m wider at once.
    const auto section = [](const char* station, const char* vertices) {
        return std::string("<CrossSect sta='") + station + "'>" + MakeLayer("Top", vertices, "Left,CL,Right") +
               "</CrossSect>";
    };
    EXPECT_TRUE(Convert(MakeFile("<CoordGeom><Line><Start>0 0</Start><End>100 0</End></Line>"
                                 "<Line><Start>100 0</Start><End>100 100</End></Line></CoordGeom><CrossSects>" +
                                 section("1000", "-5 0 0 0 5 0") + section("1150", "-5 0 0 0 5 0") +
                                 section("1150", "-7 0 0 0 5 0") + section("1200", "-7 0 0 0 5 0") + "</CrossSects>")));
    m_oReading.Begin(false, true);
    const auto expect = [&](const wchar_t* id, const std::vector<std::pair<double, double>>& corners) {
        const auto line = GetLine(id);
        ASSERT_TRUE(line);
        ASSERT_EQ(line->GetSegmentCount(), corners.size());
        for (unsigned i = 0; i < corners.size(); ++i) {
            GMP::RefCountPtrC<GMP::SegmentC> element;
            line->GetSegment(i, element);
            EXPECT_NEAR(element->GetToPoint().GetX(), corners[i].first, 0.0011) << i;
            EXPECT_NEAR(element->GetToPoint().GetY(), corners[i].second, 0.0011) << i;
        }
    };
    expect(L"Left", {{-5, 105}, {50, 105}, {50, 107}, {100, 107}});
    expect(L"Right", {{5, 95}, {100, 95}});
}

// A lay-by of 2.4 m, whose two sections stand at one chainage in the order of the file
TEST_F(ConverterTest, ASectionWithoutLayersIsTheTemplateOfItsNameAndOthersAreAsTheyStandThere)
{
    const std::string templates = "<TrellanTemplates><Template name='A'>" +
                                  MakeLayer("Top", "0 0 3 -0.1", "CL:Top,Edge") + "</Template></TrellanTemplates>";
    const std::string wide = MakeLayer("Top", "0 100 5.4 99.9", "CL:Top,Edge");
    const std::string file =
        MakeFile(std::string("<CoordGeom><Line><Start>0 0</Start><End>100 0</End></Line></CoordGeom>"
                             "<Profile><ProfAlign><PVI>1000 100</PVI><PVI>1100 100</PVI></ProfAlign></Profile>"
                             "<CrossSects><CrossSect name='A' sta='1000'/><CrossSect name='A' sta='1040'/>"
                             "<CrossSect name='A' sta='1040'>") +
                 wide + "</CrossSect><CrossSect name='A' sta='1100'>" + wide + "</CrossSect></CrossSects>");
    EXPECT_TRUE(Convert(std::string(file).insert(file.find("<Alignments>"), templates)));
    m_oReading.Begin(false, true);
    const auto edge = GetLine(L"Edge");
    ASSERT_TRUE(edge);
    for (const auto& [north, offset] : {std::pair(20, 3.0), {39, 3.0}, {41, 5.4}, {99, 5.4}}) {
        GMP::Point3DC foot;
        ASSERT_EQ(edge->ProjectPointToCurve({offset, double(north)}, GMP::PT_CURVE, foot), 0);
        EXPECT_NEAR(foot.GetX(), offset, 0.0001) << north;
    }
}

TEST_F(ConverterTest, ReplacesTheRoadAndNothingElse)
{
    m_oReading.Begin();
    DbFeatureC::CreateFeature(&m_oJob)->SetFeatureId(L"Fence");
    m_oReading.Commit();
    EXPECT_TRUE(Convert(MakeFile(PLAN)));
    EXPECT_TRUE(Convert(MakeFile(PLAN, "<Imperial linearUnit='USSurveyFoot'/>")));
    m_oReading.Begin(false, true);
    EXPECT_EQ(DbFeatureExtentC(&m_oJob).GetCount(), 3UL);
    EXPECT_NEAR(GetLine(L"Harbour road")->GetLength(), (100 + 25 * M_PI) * 0.3048006096015289, 1e-9);
    m_oReading.Abort();

    // A bad file leaves it as it is.
    EXPECT_FALSE(Convert("<LandXML><Alignments/></LandXML>"));
    const std::pair<std::string, const char*> cases[] = {
        {"<LandXML>", "The road file cannot be read"},
        {MakeFile("<CoordGeom><Line/></CoordGeom>"), "Empty <Line> element"},
        {MakeFile(
             "<CoordGeom><Curve rot='cw'><Start>0 0</Start><Center>9 9</Center><End>1 0</End></Curve></CoordGeom>"),
         "Invalid <Curve> element"},
        {MakeFile("<CoordGeom><Spiral rot='cw'/></CoordGeom>"), "Unsupported spiral type"},
    };
    for (const auto& [file, text] : cases) {
        try {
            Convert(file);
            ADD_FAILURE() << text;
        } catch (const std::runtime_error& error) {
            EXPECT_NE(std::string(error.what()).find(text), std::string::npos) << error.what();
        }
    }
    m_oReading.Begin(false, true);
    EXPECT_EQ(DbFeatureExtentC(&m_oJob).GetCount(), 3UL);
}

TEST_F(ConverterTest, ReadsSpiralsAndVerticalCurves)
{
    // A clothoid of 40 m into a radius of 100 m to the left; its end from the series of the clothoid
    EXPECT_TRUE(Convert(
        MakeFile("<CoordGeom><Line><Start>0 0</Start><End>60 0</End></Line>"
                 "<Spiral spiType='clothoid' length='40' rot='ccw' radiusStart='INF' radiusEnd='100'>"
                 "<Start>60 0</Start><End>99.840339 -2.659058</End></Spiral></CoordGeom>"
                 "<Profile><ProfAlign><PVI>1000 10</PVI><ParaCurve length='40'>1050 11</ParaCurve><PVI>1100 10</PVI>"
                 "</ProfAlign></Profile>")));
    m_oReading.Begin(false, true);
    const auto line = GetLine(L"Harbour road");
    ASSERT_TRUE(line);
    EXPECT_NEAR(line->GetLength(), 100, 0.001);
    EXPECT_NEAR(line->GetToDir(), M_PI / 2 + 0.2, 0.0001);
    // The parabola's top lies 1/8 of length times change of grade below the intersection.
    GMP::Point3DC top;
    ASSERT_EQ(line->GetVerticalAlignment()->ComputePointAlongCurve(50, 0, top, GMP::PT_X_AXIS), 0);
    EXPECT_NEAR(top.GetY(), 11 - 40 * 0.04 / 8, 1e-9);
}
} // namespace LandXmlToMqX
