#include "Applications/Common/Trellan/Road/RoadFile.h"

#include "Applications/Common/Trellan/Road/Methods.h"
#include "Baselink/Files/File.h"

#include <gmock/gmock.h>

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

    const auto [read, isForeign] = ReadRoadFile(FILE_NAME);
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

TEST(RoadFile, ACrossSectionJustBeyondTheProfileKeepsItsHeightsInTheConverter)
{
    RoadT road;
    road.Insert(ChainT::Plan, 0, GMP::LineC({0, 0}, {0, 80}), true);
    road.Insert(ChainT::Profile, 0, GMP::LineC({0, 400}, {50, 401}), true);
    road.sections.AddTemplate({L"Lane", {{L"Top", {{3, -0.1}}}}});
    road.sections.Assign({50.00005, L"Lane"});
    ASSERT_FALSE(road.CheckXSectionsChainage());
    Write(road);
    EXPECT_NEAR(LandXmlToMqX::ReadRoad(FILE_NAME)->sections.at(0).layers.at(0).vertices.at(0).height, -0.1, 1e-5);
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
        {plan("<Line><Start>1e999 0 5</Start><End>10 0</End></Line>"), F::BadNumber},
        {plan("<Curve rot='CW'>" + ends + "</Curve>"), F::CurveRotation},
        {plan("<Curve rot='cw'>" + ends + "<Center>4 0</Center></Curve>"), F::InvalidCurve},
        {plan("<Spiral spiType='sinusoid'/>"), F::UnsupportedSpiral},
        {plan("<Spiral spiType='bloss' rot='left'/>"), F::SpiralRotation},
        {plan("<Spiral spiType='clothoid' length='10' radiusStart='INF' radiusEnd='INF'>" + ends + "</Spiral>"),
         F::InvalidSpiral},
        {plan("<IrregularLine>" + ends + "</IrregularLine>"), F::UnsupportedElement},
        {profile("<UnsymParaCurve>100 5</UnsymParaCurve>"), F::UnsupportedElement},
        {profile("<ParaCurve length='50'>100 1</ParaCurve>"), F::InvalidParabola},
        {profile("<CircCurve>100 5</CircCurve>"), F::InvalidCurve},
        {profile("<PVI>100</PVI>"), F::BadNumber},
        {"<StaEquation staAhead='5'/>", F::BadNumber},
        {"<StaEquation staAhead='5' staInternal='5' staIncrement='decreasing'/>", F::UnsupportedElement},
        {"<CrossSects><CrossSect sta='INF'/></CrossSects>", F::BadNumber},
        {"<CrossSects><CrossSect sta='1'><CrossSectSurf><PntList2D>0 0 "
         "3</PntList2D></CrossSectSurf></CrossSect></CrossSects>",
         F::BadNumber}};
    for (const auto& [alignment, kind] : cases) {
        try {
            Read(alignment);
            ADD_FAILURE() << alignment;
        } catch (const F& fault) {
            EXPECT_EQ(fault.kind, kind) << alignment;
            EXPECT_THAT(fault.place, HasSubstr("line 3")) << alignment;
        }
    }
}
} // namespace
} // namespace VKE
