#include "Applications/Common/Trellan/Road/RoadFile.h"

#include "Alignbridge/Stringlines.h"
#include "Applications/Common/Trellan/Road/Methods.h"
#include "Baselink/Files/File.h"

#include <gmock/gmock.h>
#include <random>

namespace VKE {
namespace {
using GMP::SegmentC;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

constexpr const char* FILE_NAME = "./road.xml";

std::string Write(const RoadT& road)
{
    std::string text;
    EXPECT_TRUE(WriteRoadFile(road, FILE_NAME) && BSS::BIO::LoadFile(FILE_NAME, text));
    return text;
}

RoadT Read(const std::string& alignment, const std::string& head = "")
{
    BSS::BIO::SaveFile(FILE_NAME, "<LandXML>" + head + "<Alignments>\n<Alignment name='A' staStart='100'>\n" +
                                      alignment + "</Alignment></Alignments></LandXML>");
    return ReadRoadFile(FILE_NAME).road;
}

// With what the editor proposes, and these values
void Append(RoadT& road, ChainT chain, MakeElementT make, std::initializer_list<std::pair<FieldT, double>> inputs)
{
    const std::size_t index = road.Get(chain).GetSegmentCount();
    ValuesC values = Propose(road, chain, index);
    for (const auto& [field, value] : inputs)
        values[field] = value;
    ASSERT_TRUE(make(values));
    ASSERT_TRUE(road.Insert(chain, index, *make(values), true));
}

void ExpectSameChain(const RoadT& read, const RoadT& written, ChainT chain)
{
    ASSERT_EQ(read.Get(chain).GetSegmentCount(), written.Get(chain).GetSegmentCount());
    EXPECT_FALSE(read.Get(chain).CheckContinuity(1e-5));
    for (std::size_t i = 0; i < read.Get(chain).GetSegmentCount(); ++i) {
        EXPECT_TRUE(GTK::IsSameElement(*read.Get(chain).GetSegment(i), *written.Get(chain).GetSegment(i))) << i;
        EXPECT_NEAR(read.GetChainage(chain, i + 1), written.GetChainage(chain, i + 1), 1e-4) << i;
    }
}

TEST(RoadFile, HoldsEveryKindOfElementAndReadsBackTheSame)
{
    constexpr auto PLAN = ChainT::Plan, PROFILE = ChainT::Profile;
    RoadT road{{L"Süd & <Nord>", L"Lot 2", L"Ada"}};
    road.SetStartChainage(1000);
    road.MoveStart(PLAN, {600000, 5000000}, true);
    road.MoveStart(PROFILE, {-10, 400}, true);
    Append(road, PLAN, StraightByLength, {{F_StartAzimuth, 1}, {F_Length, 50}});
    Append(road, PLAN, SpiralByRadius, {{F_Radius, 300}, {F_Length, 40}, {F_Turn, TURN_Left}});
    Append(road, PLAN, CurveByLength, {{F_Length, 70}});
    Append(road, PLAN, SpiralBetweenRadii, {{F_EndRadius, 150}, {F_Length, 30}});
    Append(road, PLAN, SpiralBetweenRadii, {{F_EndRadius, 400}, {F_Length, 30}, {F_Law, SegmentC::GT_BLOSS}});
    Append(road, PLAN, SpiralByRadius, {{F_Length, 60}, {F_Law, SegmentC::GT_PARABOLA3}});
    Append(road, PROFILE, GradeByEndHeight, {{F_Length, 50}, {F_EndHeight, 401}});
    Append(road, PROFILE, ParabolaByGrades, {{F_Length, 100}, {F_EndGrade, 1.6}});
    Append(road, PROFILE, VerticalCurveByRadius,
           {{F_Length, 60}, {F_Radius, 900}, {F_Bend, BEND_Sag}, {F_EndHeight, 401}});
    Append(road, PROFILE, VerticalCurveByRadius, {{F_Length, 80}, {F_Radius, 2000}, {F_EndHeight, 402}});
    road.equations.Insert(1100, 1200);
    road.equations.Insert(1250, 1230);
    TemplateDataC shape{L"Lane", {{L"Top", {{-3, -0.1}, {0, 0}, {4, -0.2}, {3.5, -1}}}}, 12.5};
    shape.layers[0].NameVertices();
    road.sections.AddTemplate(shape);
    road.sections.AddTemplate({L"Unused"});
    road.sections.Assign({1015, L"Lane"});

    const std::string text = Write(road);
    EXPECT_EQ(std::system("xmllint --noout road.xml"), 0);
    EXPECT_THAT(text, HasSubstr("<Start>5000000.000000 600000.000000</Start>"));
    EXPECT_THAT(
        text,
        HasSubstr(
            R"(<Spiral staStart="1050.000000" spiType="clothoid" length="40.000000" rot="ccw" radiusStart="INF" radiusEnd="300.000000">)"));
    EXPECT_THAT(text, HasSubstr(R"(<ParaCurve length="100.000000">1090.000000 402.000000</ParaCurve>)"));
    EXPECT_THAT(text, HasSubstr(R"(<CircCurve length="80.000000" radius="-2000.000000">)"));
    EXPECT_THAT(text,
                HasSubstr(R"(<StaEquation staAhead="1230.000000" staBack="1250.000000" staInternal="1150.000000")"));
    EXPECT_THAT(text, HasSubstr("<PntList2D>-3.000000 400.400000 0.000000 400.500000 4.000000 400.300000 3.500000 "
                                "399.500000 </PntList2D>"));
    EXPECT_THAT(text, HasSubstr(">L1:Top,CL:Top,R1:Top,R2:Top<"));

    const auto [read, isForeign, leftOut] = ReadRoadFile(FILE_NAME);
    EXPECT_EQ(leftOut, L"");
    EXPECT_FALSE(isForeign);
    EXPECT_EQ(read.header.alignmentName + read.header.description + read.header.author, L"Süd & <Nord>Lot 2Ada");
    EXPECT_EQ(read.spiralKind, GTK::ST_CubicParabola);
    ExpectSameChain(read, road, PLAN);
    ExpectSameChain(read, road, PROFILE);
    EXPECT_EQ(read.equations.GetChainageAhead(1160), 1240);
    EXPECT_THAT(GetNames(read.sections.templates), ElementsAre(L"Lane", L"Unused"));
    EXPECT_TRUE(read.sections.templates[0].HasSameContent(shape));
    EXPECT_EQ(read.sections.assignments.at(0).station, 1015);
}

// The last decimal of a height moves the ends of such an arc by millimetres.
TEST(RoadFile, FlatVerticalCurvesKeepTheirEnds)
{
    RoadT road;
    road.SetStartChainage(777.7);
    for (int i = 1; i <= 40; ++i)
        Append(road, ChainT::Profile, i % 3 ? VerticalCurveByRadius : GradeByEndHeight,
               {{F_Length, 3.3 * i},
                {F_Radius, 50000},
                {F_Bend, i % 2 ? BEND_Crest : BEND_Sag},
                {F_EndHeight, std::sqrt(i) / 7}});
    Write(road);
    ExpectSameChain(ReadRoadFile(FILE_NAME).road, road, ChainT::Profile);
}

// Once plan or profile have become shorter, it may lie beyond them.
TEST(RoadFile, ACrossSectionAtAnEndOfTheRoadKeepsItsShape)
{
    struct CaseT {
        double station, profileStart, profileEnd, end;
    };
    for (const auto& [station, profileStart, profileEnd, end] : {CaseT{50, 0, 50, 50},
                                                                 {50.00005, 0, 50, 80},
                                                                 {50, 0, 49.9995, 50},
                                                                 {50, 0, 49.992, 50},
                                                                 {0, 0.004, 50, 50},
                                                                 {50, 0, 50, 49.98},
                                                                 {60, 0, 50, 80}})
    {
        SCOPED_TRACE(testing::Message() << "at " << station << ", profile " << profileStart << " to " << profileEnd);
        RoadT road;
        road.Insert(ChainT::Plan, 0, GMP::LineC({0, 0.25}, {0, 0.25 + end}), true);
        road.Insert(ChainT::Profile, 0, GMP::LineC({profileStart, 400}, {profileEnd, 403}), true);
        const TemplateDataC lane{L"Lane", {{L"Top", {{0, 0.01, L"CL:Top"}, {3, -0.07, L"R1:Top"}}}}};
        road.sections.AddTemplate(lane);
        road.sections.Assign({station, L"Lane"});
        Write(road);
        const auto read = ReadRoadFile(FILE_NAME).road.sections;
        EXPECT_EQ(read.templates.size(), 1U);
        EXPECT_TRUE(read.templates.at(0).HasSameContent(lane));
        EXPECT_EQ(read.assignments.at(0).templateName, L"Lane");
        const auto converted = LandXmlToMqX::ReadRoad(FILE_NAME)->sections.at(0).layers.at(0).vertices;
        EXPECT_NEAR(converted.at(0).height, 0.01, 1e-5);
        EXPECT_NEAR(converted.at(1).height, -0.07, 1e-5);
    }
}

TEST(RoadFile, CrossSectionsKeepTheirOrderShapeAndNamesHoweverOftenTheyAreStored)
{
    const auto section = [](int station, const std::string& points, const std::string& names) {
        return "<CrossSect name='Lane' sta='" + std::to_string(station) + "'><CrossSectSurf name='Top'><PntList2D>" +
               points + "</PntList2D><Feature code='VK Vertex Name'>" + names +
               "</Feature></CrossSectSurf></CrossSect>";
    };
    // The template of their name is another one; the second is written from right to left, the third has a wall that
    // leans back and two edges of one name.
    RoadT road = Read("<CrossSects>" + section(150, "-3 9 3 8", "Kerb,Edge") + section(150, "5 8 -3 9", "Edge,Kerb") +
                          section(180, "0 9 4 9 3.8 7 6 7", ",Edge,Foot,Edge") + "</CrossSects>",
                      "<TrellanTemplates><Template name='Lane'><CrossSectSurf name='Top'><PntList2D>0 0 1 "
                      "0</PntList2D></CrossSectSurf></Template></TrellanTemplates>");
    for (int i = 0; i < 4; ++i) {
        StringC shapes;
        for (const auto& [station, name] : road.sections.assignments)
            for (const auto& vertex : road.sections.FindTemplate(name)->layers.at(0).vertices)
                shapes += UTL::Format(L"%s %.1f %.0f, ", vertex.name, vertex.offset, vertex.height);
        EXPECT_EQ(shapes, L"Kerb -3.0 9, Edge 3.0 8, Kerb -3.0 9, Edge 5.0 8, CL:Top 0.0 9, Edge 4.0 9, Foot 3.8 7, "
                          L"Edge2 6.0 7, ");
        EXPECT_EQ(road.sections.templates.size(), 4U);
        Write(road);
        road = ReadRoadFile(FILE_NAME).road;
    }
}

// Typed for "straight", they would never be read again.
TEST(RoadFile, AnElementThatDoesNotComeBackLeavesTheOldFile)
{
    RoadT road;
    road.Insert(ChainT::Plan, 0, GMP::LineC({600000, 0}, {600000, 80}), true);
    const std::string before = Write(road);
    const auto expectRefused = [&](const RoadT& refused) {
        std::string after;
        EXPECT_THROW(WriteRoadFile(refused, FILE_NAME), FileFaultC);
        EXPECT_TRUE(BSS::BIO::LoadFile(FILE_NAME, after));
        EXPECT_EQ(after, before);
    };
    for (const double radius : {9999999999.0, 5e9}) {
        RoadT flat = road;
        Append(flat, ChainT::Profile, VerticalCurveByRadius, {{F_Length, 60}, {F_Radius, radius}, {F_EndHeight, 0}});
        expectRefused(flat);
    }
    RoadT flat = road, brief = road;
    Append(flat, ChainT::Plan, CurveByLength, {{F_Length, 60}, {F_Radius, 9999999999.0}});
    expectRefused(flat);
    Append(brief, ChainT::Plan, StraightByLength, {{F_Length, 0.0005}});
    expectRefused(brief);
    EXPECT_FALSE(std::filesystem::exists(std::string(FILE_NAME) + "~"));
}

TEST(RoadFile, ANewOneHasNoAlignment)
{
    EXPECT_THAT(Write({.spiralKind = GTK::ST_CubicParabola}), Not(HasSubstr("<Alignment ")));
    EXPECT_EQ(ReadRoadFile(FILE_NAME).road.spiralKind, GTK::ST_CubicParabola);
    EXPECT_FALSE(WriteRoadFile({}, "no such folder/road.xml"));
}

TEST(RoadFile, TakesAllLengthsInItsOwnUnit)
{
    const std::string alignment =
        "<CoordGeom><Line><Start>1000 2000</Start><End>1100 2000</End></Line>"
        "<Line><Start>1100 2000</Start><End>1100.0005 2000</End></Line>"
        "<Curve rot='cw'><Start>1100 2000</Start><Center>1100 2200</Center><End>1300 2200</End></Curve></CoordGeom>"
        "<Profile><ProfAlign><PVI>100 50</PVI><ParaCurve length='100'>200 54</ParaCurve><PVI>300 50</PVI>"
        "<CircCurve radius='900'>400 60</CircCurve></ProfAlign></Profile>"
        "<StaEquation staInternal='150' staBack='7' staAhead='500'/><CrossSects><CrossSect name='S' sta='200'>"
        "<CrossSectSurf name='Top'><PntList2D>0 53 1e1 52</PntList2D></CrossSectSurf></CrossSect></CrossSects>";
    for (const auto& [units, metres] :
         {std::pair("<Units><Imperial linearUnit='USSurveyFoot'/></Units>", 1200 / 3937.0),
          {"<Units><Imperial linearUnit='foot'/></Units>", 0.3048},
          {"", 1}})
    {
        const RoadT road = Read(alignment, units);
        EXPECT_EQ(road.alignment.GetSegmentCount(), 2U);
        EXPECT_NEAR(road.alignment.GetEndChainage(), (200 + 100 * std::numbers::pi) * metres, 1e-6);
        EXPECT_NEAR(road.alignment.GetEndPoint()->GetX(), 2200 * metres, 1e-6);
        EXPECT_NEAR(road.alignment.GetHeightAtChainage(200 * metres).value(), 53 * metres, 1e-6);
        EXPECT_NEAR(road.GetChainage(ChainT::Profile, 3), 300 * metres, 1e-6);
        EXPECT_NEAR(road.equations.GetChainageAhead(160 * metres), 510 * metres, 1e-6);
        const VertexDataC& edge = road.sections.templates.at(0).layers.at(0).vertices.at(1);
        EXPECT_NEAR(edge.offset, 10 * metres, 1e-6);
        EXPECT_NEAR(edge.height, -metres, 1e-6);
        EXPECT_EQ(edge.name, L"R1:Top");
    }
}

TEST(RoadFile, CrossSectionsOfAnotherProgramBecomeTemplates)
{
    std::string sections;
    const auto add = [&](const char* name, int station, int width) {
        sections += std::string("<CrossSect name='") + name + "' sta='" + std::to_string(station) +
                    "'><CrossSectSurf name='Top'><PntList2D>0 0 " + std::to_string(width) +
                    " 2</PntList2D></CrossSectSurf></CrossSect>";
    };
    for (int i = 1; i <= 120; ++i)
        add("S", i, i);
    add("Other", 0, 3);
    const RoadT road = Read("<CrossSects>" + sections + "</CrossSects>");
    EXPECT_TRUE(ReadRoadFile(FILE_NAME).isForeign);
    EXPECT_EQ(road.sections.templates.size(), 120U);
    ASSERT_EQ(road.sections.assignments.size(), 121U);
    EXPECT_EQ(road.sections.assignments[0].templateName, L"S2");
    EXPECT_EQ(road.sections.assignments[120].templateName, L"S119");
    EXPECT_EQ(road.sections.FindTemplate(L"S119")->layers[0].vertices.at(1).offset, 120);
}

// Elements without length are no elements: a curve is no whole circle, unless it says so.
TEST(RoadFile, ElementsWithoutLengthAreLeftOut)
{
    const std::string point = "<Start>1100 2000</Start><Center>1100 2200</Center>";
    const RoadT road = Read(
        "<CoordGeom><Line><Start>1000 2000</Start><End>1100 2000</End></Line><Curve rot='cw'>" + point +
        "<End>1100 2000</End></Curve><Curve rot='ccw'>" + point +
        "<End>1100.002 2000</End></Curve><Spiral spiType='clothoid' length='0' radiusStart='INF' radiusEnd='200'>" +
        point +
        "<End>1100 2000</End></Spiral><Line><Start>1100 2000</Start><End>1300 2000</End></Line><Curve rot='cw' "
        "length='314.159'><Start>1300 2000</Start><Center>1300 2050</Center><End>1300 2000</End></Curve></CoordGeom>"
        "<Profile><ProfAlign><PVI>100 50</PVI><ParaCurve length='0'>200 54</ParaCurve><CircCurve radius='0' "
        "length='0.0'>300 50</CircCurve><PVI>400 60</PVI></ProfAlign></Profile>"
        "<CrossSects><CrossSect sta='200'><CrossSectSurf><PntList2D>Info: 0 54; 1,53</PntList2D></CrossSectSurf>"
        "</CrossSect></CrossSects>");
    EXPECT_NEAR(road.alignment.GetLength(), 300 + 100 * std::numbers::pi, 0.003);
    EXPECT_EQ(road.Get(ChainT::Profile).GetSegmentCount(), 3U);
    EXPECT_NEAR(road.alignment.GetHeightAtChainage(300).value(), 50, 1e-9);
    EXPECT_EQ(road.sections.templates.at(0).layers.at(0).vertices.at(1).height, -1);
}

// Three decimals move the ends of flat vertical arcs by centimetres; they still follow one another.
TEST(RoadFile, RoundedVerticalArcsThatMeetDoNotOverlap)
{
    constexpr double RADIUS = 20000;
    std::string nodes = "<PVI>100.000 50.000</PVI>";
    double chainage = 100, height = 50, grade = 0.011234;
    for (const double change : {-0.0093, 0.0081, 0.0077, -0.0119, -0.0068}) {
        const double tangent = RADIUS * std::abs(std::tan((std::atan(grade + change) - std::atan(grade)) / 2));
        chainage += tangent * std::cos(std::atan(grade)), height += tangent * std::sin(std::atan(grade));
        char node[200];
        std::snprintf(node, sizeof node, "<CircCurve radius='20000'>%.3f %.3f</CircCurve>", chainage, height);
        nodes += node;
        grade += change;
        chainage += tangent * std::cos(std::atan(grade)), height += tangent * std::sin(std::atan(grade));
    }
    char last[100];
    std::snprintf(last, sizeof last, "<PVI>%.3f %.3f</PVI>", chainage, height);
    const RoadT road = Read("<Profile><ProfAlign>" + nodes + last + "</ProfAlign></Profile>");
    EXPECT_GE(road.Get(ChainT::Profile).GetSegmentCount(), 5U);
    EXPECT_FALSE(road.Get(ChainT::Profile).CheckContinuity(0.002));
    EXPECT_FALSE(road.Get(ChainT::Profile).CheckTangentContinuity(0.0001));
    EXPECT_NEAR(road.GetChainage(ChainT::Profile, road.Get(ChainT::Profile).GetSegmentCount()), chainage, 0.002);
}

// A road of another program, with its elements as they follow from their curvatures
class ForeignRoadC {
public:
    explicit ForeignRoadC(unsigned seed, int decimals = 6) : m_oRandom(seed), m_iDecimals(decimals) {}

    // Answers the places at the tenths of its length.
    std::vector<GMP::Point3DC> AddElement()
    {
        const int kind = Pick(0, 3);
        const double length = Pick(20, 120), sharp = Pick(150, 2000) * (Pick(0, 1) ? 1 : -1);
        const bool grows = Pick(0, 1);
        const auto bend = [=](double part) {
            return kind == 0 ? 0 : kind == 1 ? 1 / sharp : (grows ? part : 1 - part) / sharp;
        };
        const GMP::Point3DC start = m_oEnd;
        std::vector<GMP::Point3DC> places;
        constexpr int STEPS = 4000;
        for (int i = 0; i < STEPS; ++i) {
            const double turn = bend((i + 0.5) / STEPS) * length / STEPS;
            m_dAzimuth += turn / 2;
            m_oEnd.SetCoords(m_oEnd.GetX() + length / STEPS * std::sin(m_dAzimuth),
                             m_oEnd.GetY() + length / STEPS * std::cos(m_dAzimuth), NAN);
            m_dAzimuth += turn / 2;
            if ((i + 1) % (STEPS / 10) == 0)
                places.push_back(m_oEnd);
        }
        const StringC rotation = sharp > 0 ? L"cw" : L"ccw";
        StringC centre;
        if (kind == 1) {
            const double inwards = m_dAzimuth + std::numbers::pi / 2;
            centre = Point(L"Center",
                           {m_oEnd.GetX() + sharp * std::sin(inwards), m_oEnd.GetY() + sharp * std::cos(inwards)});
        }
        const StringC radii = UTL::Format(
            grows ? L"radiusStart='INF' radiusEnd='%.3f'" : L"radiusStart='%.3f' radiusEnd='INF'", std::abs(sharp));
        const StringC tag = kind == 0 ? L"Line" : kind == 1 ? L"Curve" : L"Spiral";
        m_aElements.push_back(L"<" + tag + (kind == 0 ? L"" : L" rot='" + rotation + L"'") +
                              (kind > 1 ? L" spiType='clothoid' length='" + Number(length) + L"' " + radii : L"") +
                              L">" + Point(L"Start", start) + centre + Point(L"End", m_oEnd) + L"</" + tag + L">\n");
        m_dLength += length;
        return places;
    }

    // Nothing, as some programs leave it between two elements
    void AddNothing()
    {
        const StringC tag = Pick(0, 1) ? L"Curve" : L"Spiral";
        m_aElements.push_back(L"<" + tag + L" rot='cw' spiType='clothoid' length='0.000'>" + Point(L"Start", m_oEnd) +
                              Point(L"Center", {0, 0}) + Point(L"End", m_oEnd) + L"</" + tag + L">\n");
    }

    // The second one
    void DropElement()
    {
        const auto isElement = [](const StringC& text) { return text.find(L"'0.000'") == text.npos; };
        const auto first = std::ranges::find_if(m_aElements, isElement);
        m_aElements.erase(std::find_if(first + 1, m_aElements.end(), isElement));
    }
    std::string GetPlan() const
    {
        StringC plan;
        for (const StringC& element : m_aElements)
            plan += element;
        return "<CoordGeom>" + UTL::ToUtf8(plan) + "</CoordGeom>";
    }
    double GetLength() const { return m_dLength; }
    int Pick(int from, int to) { return std::uniform_int_distribution(from, to)(m_oRandom); }

    StringC Number(double value) const
    {
        char text[40];
        return {text, text + std::snprintf(text, sizeof text, "%.*f", m_iDecimals, value)};
    }

private:
    StringC Point(const wchar_t* tag, const GMP::Point3DC& point) const
    {
        return UTL::Format(L"<%s>%s %s</%s>", StringC(tag), Number(point.GetY()), Number(point.GetX()), StringC(tag));
    }

    std::mt19937 m_oRandom;
    const int m_iDecimals;
    GMP::Point3DC m_oEnd{600000, 200000};
    double m_dAzimuth = 1, m_dLength = 0;
    std::vector<StringC> m_aElements;
};

TEST(RoadFile, RandomPlansOfOtherProgramsAreReadRightlyAndAMissingElementIsAGap)
{
    for (unsigned seed = 0; seed < 60; ++seed) {
        SCOPED_TRACE(seed);
        ForeignRoadC foreign(seed);
        std::vector<GMP::Point3DC> places;
        std::vector<double> distances;
        const int count = foreign.Pick(3, 8);
        for (int i = 0; i < count; ++i) {
            const double start = foreign.GetLength();
            for (const auto& place : foreign.AddElement()) {
                places.push_back(place);
                distances.push_back(start + (foreign.GetLength() - start) * double(places.size() - 10 * i) / 10);
            }
            if (foreign.Pick(0, 2) == 0)
                foreign.AddNothing();
        }
        const RoadT road = Read(foreign.GetPlan());
        ASSERT_EQ(road.alignment.GetSegmentCount(), std::size_t(count));
        EXPECT_FALSE(road.alignment.CheckContinuity(0.001));
        for (std::size_t i = 0; i + 1 < places.size(); ++i) {
            const auto point = road.alignment.ComputePointAtChainage(100 + distances[i], 0).position;
            EXPECT_LT(GTK::GetDistance(point, places[i]), 0.001) << distances[i];
        }
        foreign.DropElement();
        EXPECT_TRUE(Read(foreign.GetPlan()).alignment.CheckContinuity(GAP_TOLERANCE));
    }
}

// Crests and sags without a straight between them, from the start of a plan to its end
class ForeignProfileC {
public:
    ForeignProfileC(ForeignRoadC& road)
    {
        const auto number = [&](double value) { return UTL::ToUtf8(road.Number(value)); };
        const double length = road.GetLength();
        const int count = road.Pick(1, 5);
        double grade = 0.01 * road.Pick(-6, 6), height = 431.234567;
        m_strNodes = "<PVI>" + number(100) + " " + number(height) + "</PVI>";
        for (int i = 0; i < count; ++i) {
            const double from = length * i / count, width = length / count,
                         change = 0.0123 * road.Pick(1, 4) * (i % 2 ? 1 : -1);
            m_aCurves.push_back({from, width, height, grade, change});
            m_strNodes += "<ParaCurve length='" + number(width) + "'>" + number(100 + from + width / 2) + " " +
                          number(height + grade * width / 2) + "</ParaCurve>";
            height += (grade + change / 2) * width;
            grade += change;
        }
        m_strNodes += "<PVI>" + number(100 + length) + " " + number(height) + "</PVI>";
    }

    double GetHeight(double distance) const
    {
        const CurveT* curve = &m_aCurves[0];
        for (const CurveT& next : m_aCurves)
            curve = next.from <= distance ? &next : curve;
        const double x = distance - curve->from;
        return curve->height + curve->grade * x + curve->change * x * x / curve->width / 2;
    }

    std::string m_strNodes;

private:
    struct CurveT {
        double from, width, height, grade, change;
    };
    std::vector<CurveT> m_aCurves;
};

// As offices send them. A rounded road lies beside the true one by some of its last decimals.
TEST(RoadFile, RoundedRoadsOfOtherProgramsOpenWithoutGapsAndHaveTheirLastCrossSection)
{
    for (const int decimals : {2, 3, 4}) {
        const double rounding = std::pow(10, -decimals);
        for (unsigned seed = 0; seed < 50; ++seed) {
            SCOPED_TRACE(std::to_string(decimals) + " decimals, " + std::to_string(seed));
            ForeignRoadC foreign(seed, decimals);
            std::vector<GMP::Point3DC> places;
            std::vector<double> distances;
            for (int i = foreign.Pick(3, 12); i > 0; --i) {
                const double start = foreign.GetLength();
                const auto more = foreign.AddElement();
                for (std::size_t k = 0; k < more.size(); ++k) {
                    places.push_back(more[k]);
                    distances.push_back(start + (foreign.GetLength() - start) * double(k + 1) / double(more.size()));
                }
            }
            const ForeignProfileC profile(foreign);
            const auto section = [&](double distance) {
                const double height = profile.GetHeight(distance);
                return "<CrossSect name='Lane' sta='" + UTL::ToUtf8(foreign.Number(100 + distance)) +
                       "'><CrossSectSurf name='Top'><PntList2D>" +
                       UTL::ToUtf8(foreign.Number(0) + L" " + foreign.Number(height) + L" " + foreign.Number(3.5) +
                                   L" " + foreign.Number(height - 0.1)) +
                       "</PntList2D></CrossSectSurf></CrossSect>";
            };
            const RoadT road = Read(foreign.GetPlan() + "<Profile><ProfAlign>" + profile.m_strNodes +
                                    "</ProfAlign></Profile><CrossSects>" + section(0) + section(foreign.GetLength()) +
                                    "</CrossSects>");
            EXPECT_FALSE(road.Get(ChainT::Plan).CheckContinuity(GAP_TOLERANCE));
            EXPECT_FALSE(road.Get(ChainT::Profile).CheckContinuity(GAP_TOLERANCE));
            EXPECT_FALSE(road.CheckXSectionsChainage());
            for (std::size_t i = 0; i + 1 < places.size(); ++i) {
                const auto point = road.alignment.ComputePointAtChainage(100 + distances[i], 0).position;
                EXPECT_LT(GTK::GetDistance(point, places[i]), 0.0005 + 3 * rounding) << distances[i];
                EXPECT_NEAR(road.alignment.GetHeightAtChainage(100 + distances[i]).value_or(NAN),
                            profile.GetHeight(distances[i]), 0.0005 + 2 * rounding)
                    << distances[i];
            }
            const auto converted = LandXmlToMqX::ReadRoad(FILE_NAME);
            const auto lines = LandXmlToMqX::MakeStringlines(*converted, L"Top");
            ASSERT_EQ(lines.size(), 1U);
            EXPECT_NEAR(lines[0].distances.back() - lines[0].distances.front(), lines[0].geometry->GetLength(), 0.001);
            EXPECT_NEAR(lines[0].geometry->GetVerticalAlignment()->GetToPoint().GetY(),
                        profile.GetHeight(foreign.GetLength()) - 0.1, 0.0005 + 2 * rounding);
        }
    }
}

TEST(RoadFile, TheRoadIsTheFirstAlignmentWithAPlanAndTheRestIsNamed)
{
    const auto alignment = [](const std::string& name, const std::string& content) {
        return "<Alignment name='" + name + "' staStart='0'>" + content + "</Alignment>";
    };
    const std::string plan = "<CoordGeom><Line><Start>0 0</Start><End>80 0</End></Line></CoordGeom>";
    const std::string profile = "<Profile><ProfAlign><PVI>0 5</PVI><PVI>80 6</PVI></ProfAlign></Profile>";
    const std::tuple<std::string, StringC, StringC> cases[] = {
        {alignment("Main", plan + profile), L"Main", L""},
        {alignment("Ground", profile) + alignment("Points", "<CoordGeom/>") + alignment("Main", plan) +
             alignment("Kerb", plan),
         L"Main", L"other alignments (3)"},
        {alignment("Track", plan + profile + profile + "<Cant name='C'><CantStation/></Cant><Superelevation/>"),
         L"Track", L"other profiles (1), Cant, Superelevation"},
        {alignment("Ground", profile), L"Ground", L""}};
    for (const auto& [alignments, name, leftOut] : cases) {
        BSS::BIO::SaveFile(FILE_NAME, "<LandXML><Alignments>" + alignments + "</Alignments></LandXML>");
        const RoadFileT read = ReadRoadFile(FILE_NAME);
        EXPECT_EQ(read.road.header.alignmentName, name);
        EXPECT_EQ(read.leftOut, leftOut);
        const auto converted = LandXmlToMqX::ReadRoad(FILE_NAME);
        EXPECT_EQ(converted ? converted->name : L"", read.road.alignment.IsEmpty() ? L"" : name);
    }
}

// Curves longer than their tangents, in every second profile: refused with the line, and never a profile that runs
// backwards.
TEST(RoadFile, RandomProfilesOfOtherProgramsRunForwardsOrAreRefused)
{
    int refused = 0;
    for (unsigned seed = 0; seed < 200; ++seed) {
        std::mt19937 random(seed);
        const auto pick = [&](int from, int to) { return std::uniform_int_distribution(from, to)(random); };
        std::string nodes = "<PVI>100 50</PVI>\n";
        std::vector<std::pair<double, double>> curves{{100, 0}};
        double chainage = 100;
        for (int i = 0; i < 5; ++i) {
            chainage += pick(40, 100);
            const int length = pick(0, 3) == 0 ? 0 : pick(10, 70);
            nodes += "<ParaCurve length='" + std::to_string(length) + "'>" + std::to_string(chainage) + " " +
                     std::to_string(50 + pick(-3, 3) + 0.1 * i) + "</ParaCurve>\n";
            curves.emplace_back(chainage, length);
        }
        curves.emplace_back(chainage + 50, 0);
        nodes += "<PVI>" + std::to_string(chainage + 50) + " 51.05</PVI>\n";
        bool overlaps = false;
        for (std::size_t i = 1; i < curves.size(); ++i)
            overlaps |= curves[i].first - curves[i].second / 2 < curves[i - 1].first + curves[i - 1].second / 2 - 0.001;
        try {
            const RoadT road = Read("<Profile><ProfAlign>\n" + nodes + "</ProfAlign></Profile>");
            EXPECT_FALSE(overlaps) << seed;
            EXPECT_FALSE(road.Get(ChainT::Profile).CheckContinuity(0.001)) << seed;
            EXPECT_NEAR(road.GetChainage(ChainT::Profile, road.Get(ChainT::Profile).GetSegmentCount()), chainage + 50,
                        1e-6);
        } catch (const FileFaultC& fault) {
            EXPECT_TRUE(overlaps) << seed;
            EXPECT_EQ(fault.kind, FileFaultC::ProfileBackwards);
            EXPECT_THAT(fault.place, HasSubstr("line "));
            ++refused;
        }
    }
    EXPECT_GT(refused, 20);
    EXPECT_LT(refused, 180);
}

TEST(RoadFile, SaysWhatIsWrongAndWhere)
{
    using F = FileFaultC;
    const auto plan = [](const std::string& element) { return "<CoordGeom>" + element + "</CoordGeom>"; };
    const auto profile = [](const std::string& curve) {
        return "<Profile><ProfAlign><PVI>0 0</PVI>" + curve + "<PVI>200 2</PVI></ProfAlign></Profile>";
    };
    const std::string ends = "<Start>0 0</Start><End>10 0</End>";
    const std::pair<std::string, F::KindT> cases[] = {
        {"<CoordGeom><Line></CoordGeom>", F::Unreadable},
        {plan("<Line/>"), F::EmptyLine},
        {plan("<Line><Start>0</Start><End>10 0</End></Line>"), F::BadNumber},
        {plan("<Line><Start>NaN 0 5</Start><End>10 0</End></Line>"), F::BadNumber},
        {plan("<Line><Start>100,5 0,0</Start><End>10 0</End></Line>"), F::BadNumber},
        {plan("<Spiral spiType='bloss' length='40' radiusEnd='1,200'>" + ends + "</Spiral>"), F::BadNumber},
        {plan("<Line><Start>1e999 0 5</Start><End>10 0</End></Line>"), F::BadNumber},
        {plan("<Curve rot='CW'>" + ends + "</Curve>"), F::CurveRotation},
        {plan("<Curve rot='cw'>" + ends + "<Center>4 0</Center></Curve>"), F::InvalidCurve},
        {plan("<Line><Start pntRef='1'/><End pntRef='2'/></Line>"), F::PointReference},
        {plan("<Curve rot='cw'>" + ends + "<Center pntRef='3'/></Curve>"), F::PointReference},
        {plan("<Curve rot='cw'><Start>0.000 0</Start><End>10.004 0</End><Center>5 0.125</Center></Curve>"),
         F::InvalidCurve},
        {plan("<Spiral spiType='sinusoid'/>"), F::UnsupportedSpiral},
        {plan("<Spiral spiType='bloss' rot='left'/>"), F::SpiralRotation},
        {plan("<Spiral spiType='clothoid' length='10' radiusStart='INF' radiusEnd='INF'>" + ends + "</Spiral>"),
         F::InvalidSpiral},
        {plan("<IrregularLine>" + ends + "</IrregularLine>"), F::UnsupportedElement},
        {profile("<UnsymParaCurve>100 5</UnsymParaCurve>"), F::UnsupportedElement},
        {profile("<ParaCurve length='50'>100 1</ParaCurve>"), F::InvalidParabola},
        {profile("<CircCurve>100 5</CircCurve>"), F::InvalidCurve},
        {profile("<PVI>250 5</PVI>"), F::ProfileBackwards},
        {profile("<ParaCurve length='260'>100 5</ParaCurve>"), F::ProfileBackwards},
        {profile("<ParaCurve length='90'>60 5</ParaCurve>\n<ParaCurve length='90'>120 1</ParaCurve>"),
         F::ProfileBackwards},
        {profile("<CircCurve radius='600'>60 5</CircCurve>\n<CircCurve radius='600'>120 1</CircCurve>"),
         F::ProfileBackwards},
        {profile("<PVI>100</PVI>"), F::BadNumber},
        {"<StaEquation staAhead='5'/>", F::BadNumber},
        {"<StaEquation staAhead='5' staInternal='5' staIncrement='decreasing'/>", F::UnsupportedElement},
        {"<CrossSects><CrossSect sta='INF'/></CrossSects>", F::BadNumber},
        {"<CrossSects><CrossSect sta='1'><CrossSectSurf><PntList2D>0 0 "
         "3</PntList2D></CrossSectSurf></CrossSect></CrossSects>",
         F::BadNumber},
        {"<CrossSects><CrossSect name='A' sta='1'><DesignCrossSectSurf name='Top' side='left'>"
         "<CrossSectPnt code='EP'>-3.5 -0.1</CrossSectPnt></DesignCrossSectSurf></CrossSect></CrossSects>",
         F::UnsupportedElement},
        {"<AlignPIs><AlignPI><PI>0 0</PI></AlignPI><AlignPI><PI>90 5</PI></AlignPI></AlignPIs>", F::NoGeometry}};
    for (const auto& [alignment, kind] : cases) {
        try {
            Read(alignment);
            ADD_FAILURE() << alignment;
        } catch (const F& fault) {
            EXPECT_EQ(fault.kind, kind) << alignment;
            EXPECT_THAT(fault.place, HasSubstr(alignment.find('\n') == alignment.npos ? "line 3" : "line 4"))
                << alignment;
        }
    }
}
} // namespace
} // namespace VKE
