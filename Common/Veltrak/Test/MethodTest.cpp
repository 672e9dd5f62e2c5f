// The calculations of the methods, with measured points that are handed to them
#include "Common/Veltrak/Measuring/MeasPages.h"
#include "Common/Veltrak/Measuring/RoadModel.h"
#include "Common/Veltrak/Setout/Extras.h"
#include "Common/Veltrak/Setout/SlopeMethod.h"
#include "Common/Veltrak/Setout/TangentChoice.h"
#include "Common/Veltrak/Test/BypassFormulas.h"
#include "Common/Veltrak/Test/TestRoad.h"
#include "Common/Veltrak/Test/WindingRoad.h"
#include "Common/Veltrak/Wizard/ObjectWizardModel.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbFeature.h"
#include "Screenkit/Keys.h"
#include "Shapecalc/TerrainModel.h"

#include <random>

using namespace VK;
using namespace VK::VAL;
using GUI::KEY_F4;
using GUI::KEY_F6;

namespace {
constexpr double PI = std::numbers::pi, NONE = std::numeric_limits<double>::quiet_NaN();

// At chainage 1050 the centreline is 101 m high, the edges lie at ±3.5 m and 100.9125 m, the toes at ±7.5 m and 98.9125
// m.
constexpr double EDGE = 100.9125;

class Method : public TestRoadC {
protected:
    static SetoutMethodI& Active() { return *Configs().GetActiveSetoutMethod(); }
    static SetoutModelC& Values() { return *Configs().GetActiveSetoutModel(); }
    static ObjectWizardModelC& Task() { return *Configs().GetActiveObjectWizardModel(); }
    static RoadConfigModelC& Settings() { return *Configs().GetActiveRoadConfigModel(); }

    void Open(const std::string& landXml = BypassT().MakeLandXml())
    {
        AddRoad(L"Road", landXml);
        AddProject(L"Works", L"Road");
        OpenSession();
    }

    static unsigned long Id(const StringC& name)
    {
        for (const auto& line : Task().GetSelectedLayer()->GetStringlines()) {
            if (line->GetStringlineName() == name)
                return line->GetUniqueId();
        }
        return name == L"centreline" ? Task().GetSelectedLayer()->GetCentrelineId() : 0;
    }

    // A new task on the layer "Surface"
    static void Use(long type, const StringC& left, const StringC& middle = {}, const StringC& right = {})
    {
        Configs().GetActiveConfig()->GetSetoutMethodContainer().SetActiveSetoutMethod(type);
        Task().Init();
        Task().GetLayerFromDb();
        for (unsigned i = 0; Task().SetSelectedLayer(i) && Task().GetSelectedLayer()->GetLayerName() != L"Surface";)
            ++i;
        Task().GetData().lineIds = {Id(left), Id(middle), Id(right), 0};
        Active().Init();
        Values().InitSetoutData();
    }

    static RCL::ChainageC Chainage(double value)
    {
        RCL::ChainageC chainage(value);
        chainage.SetScopeId(0);
        return chainage;
    }

    static bool Define(double chainage, double offset = 0, double height = 0)
    {
        Values().SetDouble(StakeOffset, offset);
        Values().SetDouble(StakeHeightDiff, height);
        Active().SetDefChainage(Chainage(chainage));
        return Active().ApplyDefChainage(true);
    }

    static void MeasurePoint(const GMP::Point3DC& point)
    {
        Values().SetPt3D(MeasuredPoint, point);
        Active().Recalculate();
    }

    void MeasureAt(double chainage, double offset, double height) const
    {
        MeasurePoint(PlaceBeside(m_oRoad, chainage, offset, height));
    }

    static void MeasureDesignPoint()
    {
        MeasurePoint({Values().GetDouble(DesignEasting).GetDbl(), Values().GetDouble(DesignNorthing).GetDbl(),
                      Values().GetDouble(DesignHeight).GetDbl()});
    }

    static void ExpectValues(std::initializer_list<std::pair<long, double>> expected, double within = 5e-5)
    {
        for (const auto& [id, value] : expected) {
            const RCL::DoubleC found = id == CurrentChainage || id == SecondLineChainage
                                           ? Values().GetChainage(id).GetChainage()
                                           : Values().GetDouble(id);
            if (std::isnan(value))
                EXPECT_FALSE(found.IsValid()) << "value " << id << " is " << found.GetDbl();
            else
                EXPECT_NEAR(found.GetDbl(), value, within) << "value " << id;
        }
    }

    void ExpectDesignPoint(double chainage, double offset, double height) const
    {
        const auto point = PlaceBeside(m_oRoad, chainage, offset, height);
        ExpectValues({{DesignEasting, point.GetX()}, {DesignNorthing, point.GetY()}, {DesignHeight, height}});
    }

    static void ExpectKeys(const char* record, std::initializer_list<std::pair<const char*, double>> expected)
    {
        ODM::DbPointResultC result;
        Values().StorePointResult(result);
        ODM::DbRecordC keys(result.GetGenericResult(record));
        for (const auto& [key, value] : expected) {
            const auto found = ODM::DbRecordC::LengthT(&keys, key).Find();
            if (std::isnan(value))
                EXPECT_FALSE(found) << key;
            else
                EXPECT_NEAR(found.value_or(NONE), value, 5e-5) << key;
        }
    }

    static void Run(const std::function<void()>& work) { Converse(work, {}); }

    BypassT m_oRoad;
};

class MethodOnRoads : public Method, public testing::WithParamInterface<std::pair<double, double>> {};
class MethodOnWindingRoads : public Method, public testing::WithParamInterface<WindingRoadT> {};
} // namespace

TEST_P(MethodOnRoads, FindsChainageOffsetAndHeightOnEveryElement)
{
    std::tie(m_oRoad.azimuth, m_oRoad.radius) = GetParam();
    Open(m_oRoad.MakeLandXml());
    Run([this] {
        Use(ST_StakeStringline, {}, L"centreline");
        for (const double chainage : {1020.0, 1140.0, 1195.0, 1290.0, 1330.0, 1440.0}) {
            for (const double offset : {-6.0, 4.0}) {
                SCOPED_TRACE(testing::Message() << chainage << " " << offset);
                ASSERT_TRUE(Define(chainage + 1.5, offset + 0.25, 0.5));
                ExpectDesignPoint(chainage + 1.5, offset + 0.25, HeightAt(chainage + 1.5) + 0.5);
                MeasureAt(chainage, offset, HeightAt(chainage) + 0.2);
                ExpectValues({{CurrentChainage, chainage},
                              {CentrelineOffset, offset},
                              {CentrelineHeight, HeightAt(chainage)},
                              {CentrelineHeightDiff, 0.2},
                              {DeltaChainage, 1.5},
                              {DeltaOffset, 0.25},
                              {DeltaHeight, 0.3},
                              {CutFill, 0.3},
                              {StringlineOffset, offset}});
                ExpectValues({{CentrelineTangent, AzimuthAt(m_oRoad, chainage)}}, 1.5e-6);
                MeasureDesignPoint();
                ExpectValues({{DeltaChainage, 0},
                              {DeltaOffset, 0},
                              {DeltaHeight, 0},
                              {DistanceToPoint, 0},
                              {GuideAlong, 0},
                              {GuideAcross, 0}});
            }
        }

        // On the arc from 1160 to 1310, and on the crest from 1150 (103 m) to 1250 (102.5 m)
        MeasureAt(1230, 1, 104);
        ExpectValues({{ToTangentPoint, -70},
                      {ToVerticalTangentPoint, 20},
                      {CentrelineGrade, PI / 2 + std::atan(0.02)},
                      {ProfileEndHeight, 102.5},
                      {ProfileEndHeightDiff, -1.5}});
        EXPECT_NEAR(std::abs(Values().GetDouble(CentrelineRadius).GetDbl()), 200, 1e-3);
        EXPECT_EQ(Values().GetLong(CentrelineElement), RCL::SEG_ARC);
    });
}

TEST_P(MethodOnWindingRoads, EveryPointHasTheFootThatIsMeantInWhateverOrder)
{
    const WindingRoadT& road = GetParam();
    Open(road.MakeLandXml());
    Run([&] {
        std::mt19937 random(77);
        const auto pick = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
        const auto expect = [&](const WindingRoadT::FootT& foot, double height) {
            ExpectValues({{CurrentChainage, foot.chainage},
                          {CentrelineOffset, foot.offset},
                          {CutFill, road.HeightAt(foot.chainage) - 0.0875 - height}},
                         0.002);
        };
        Use(ST_CheckStringline, {}, L"Right Edge");
        for (int i = 0; i < 150 && !HasFailure(); ++i) {
            const double chainage = pick(1, road.GetLength() - 1), height = road.HeightAt(chainage) + pick(-0.2, 0.2);
            const auto pole = road.Beside(chainage, pick(-6, 6), height);
            auto feet = road.FindFeet(pole);
            std::ranges::sort(feet, {}, [](const auto& foot) { return std::abs(foot.offset); });
            if (feet.size() > 1 && std::abs(feet[1].offset) - std::abs(feet[0].offset) < 0.02)
                continue;
            SCOPED_TRACE(testing::Message() << "check " << i << " at " << chainage);
            MeasurePoint(pole);
            expect(feet[0], height);
        }

        // The pegs of one side first, then those of the other, from wherever the last one was
        Use(ST_StakeStringline, {}, L"Right Edge");
        for (const double offset : {0.5, -7.5, 7.0, -18.0}) {
            for (int i = 0; i < 40 && !HasFailure(); ++i) {
                const double chainage = pick(3, road.GetLength() - 3);
                SCOPED_TRACE(testing::Message() << "stake " << chainage << " " << offset);
                ASSERT_TRUE(Define(chainage, offset));
                const double height = road.HeightAt(chainage) + pick(-0.2, 0.2);
                const auto pole = road.Beside(chainage + pick(-0.5, 0.5), 3.5 + offset + pick(-0.5, 0.5), height);
                MeasurePoint(pole);
                expect(std::ranges::min(road.FindFeet(pole), {},
                                        [&](const auto& foot) { return std::abs(foot.chainage - chainage); }),
                       height);
            }
        }
    });
}

TEST_P(MethodOnWindingRoads, ATypedChainageCutsTheLinesBesideIt)
{
    const WindingRoadT& road = GetParam();
    Open(road.MakeLandXml());
    Run([&] {
        Use(ST_CheckStringline, {}, L"Right Edge");
        for (const double part : {0.1, 0.95, 0.3, 0.6, 0.2, 0.8, 0.5}) {
            const double chainage = part * road.GetLength();
            SCOPED_TRACE(chainage);
            CrossSectionC& section = *Task().m_poSection;
            ASSERT_TRUE(Task().GetSelectedLayer()->CutAtChainage(Chainage(chainage), section));
            for (const auto& [name, offset] : {std::pair(L"Left Edge", -3.5), {L"Right Edge", 3.5}}) {
                const auto node = section.FindNode(Id(name));
                EXPECT_NEAR(node->GetOffset().GetDbl(), offset, 0.002);
                EXPECT_NEAR(node->GetHeight().GetDbl(), road.HeightAt(chainage) - 0.0875, 0.002);
            }
        }
    });
}

INSTANTIATE_TEST_SUITE_P(Roads, MethodOnWindingRoads,
                         testing::Values(WindingRoads::HAIRPIN, WindingRoads::LOOP, WindingRoads::SKEW_LOOP,
                                         WindingRoads::SERPENTINE));

TEST_F(Method, WhereTheRoadCrossesItselfAPointGoesOnFromTheLast)
{
    const WindingRoadT& road = WindingRoads::LOOP;
    const double below = 60, above = 140 + 60 * PI;
    Open(road.MakeLandXml());
    Run([&] {
        Use(ST_CheckStringline, {}, L"Right Edge");
        for (const double chainage : {below, above, below}) {
            MeasurePoint(road.Beside(chainage - 8, 2, 100));
            MeasurePoint(road.Beside(below, 0, 100));
            ExpectValues({{CurrentChainage, chainage}, {CentrelineOffset, 0}}, 0.002);
        }

        // The first point is that of its height.
        for (const double chainage : {above, below}) {
            Active().Init();
            MeasurePoint(road.Beside(below, 0, road.HeightAt(chainage) + 1));
            ExpectValues({{CurrentChainage, chainage}, {CentrelineHeightDiff, 1}}, 0.002);
        }

        // Unless a chainage is defined
        Use(ST_StakeStringline, {}, L"Right Edge");
        for (const double chainage : {above + 1, below + 1}) {
            ASSERT_TRUE(Define(chainage));
            MeasurePoint(road.Beside(below, 0, 100));
            ExpectValues({{DeltaChainage, 1}, {CentrelineOffset, 0}}, 0.002);
        }
    });
}

TEST_F(Method, OnASpiralRampTheEdgeIsThatOfTheSameLevel)
{
    const WindingRoadT& road = WindingRoads::SPIRAL;
    Open(road.MakeLandXml());
    Run([&] {
        Use(ST_StakeStringline, {}, L"Right Edge");
        for (const double chainage : {250.0, 50.0, 150.0, 160.0, 60.0, 260.0}) {
            SCOPED_TRACE(chainage);
            const double height = road.HeightAt(chainage) - 0.0875;
            ASSERT_TRUE(Define(chainage));
            MeasurePoint(road.Beside(chainage, 3.5, height));
            ExpectValues({{CurrentChainage, chainage}, {DesignHeight, height}, {DeltaOffset, 0}, {CutFill, 0}}, 0.002);
        }
    });
}

// It is 123.67256 m long, which is rounded up in the job.
TEST_F(Method, ARoadThatEndsInACurveHasItsEdgesToTheEnd)
{
    const WindingRoadT road{{{20}, {33 * PI, 22}}};
    Open(road.MakeLandXml());
    Run([&] {
        for (const auto& [name, offset] : {std::pair(L"Left Edge", -3.5), {L"Right Edge", 3.5}}) {
            Use(ST_StakeStringline, {}, name);
            ASSERT_TRUE(Define(123.6726));
            const auto end = road.Beside(road.GetLength(), offset, road.HeightAt(road.GetLength()) - 0.0875);
            ExpectValues({{DesignEasting, end.GetX()}, {DesignNorthing, end.GetY()}, {DesignHeight, end.GetZ()}},
                         0.001);
        }
    });
}

// Its lines begin and end at one place, 15 m north of the centre, and run clockwise.
TEST_F(Method, ARoundaboutHasBothEdgesWhereItBeginsAndEnds)
{
    constexpr double RADIUS = 15, LENGTH = 2 * std::numbers::pi * RADIUS;
    std::ostringstream xml;
    xml << std::setprecision(14)
        << "<LandXML><Units><Metric linearUnit='meter'/></Units><Alignments><Alignment name='Axis' staStart='0'>"
           "<CoordGeom><Curve rot='cw'><Center>0 0</Center><Start>15 0</Start><End>-15 0</End></Curve>"
           "<Curve rot='cw'><Center>0 0</Center><Start>-15 0</Start><End>15 0</End></Curve></CoordGeom>"
           "<Profile><ProfAlign><PVI>0 100</PVI><PVI>"
        << LENGTH << " 100</PVI></ProfAlign></Profile><CrossSects>";
    for (const double chainage : {0.0, LENGTH})
        xml << "<CrossSect name='Standard' sta='" << chainage
            << "'><CrossSectSurf name='Surface'><PntList2D>-4 99.9 0 100 4 99.9</PntList2D><Feature "
               "code='VK Vertex Name'>Left Edge,CL,Right Edge</Feature></CrossSectSurf></CrossSect>";
    Open(xml.str() + "</CrossSects></Alignment></Alignments></LandXML>");
    Run([] {
        const double chainages[] = {80, 86, 90, 94.2, 0.1, 4, 9, 88, 47, 3};
        Use(ST_StakeStringline, {}, L"Right Edge");
        for (const double chainage : chainages)
            EXPECT_TRUE(Define(chainage)) << chainage;
        Use(ST_CheckLayer, {});
        for (const double offset : {2, -2}) {
            for (const double chainage : chainages) {
                SCOPED_TRACE(chainage);
                const auto place = std::polar(RADIUS - offset, chainage / RADIUS);
                MeasurePoint({place.imag(), place.real(), 99.95});
                ExpectValues({{LayerHeightDiff, 0}}, 0.001);
            }
        }
    });
}

// The edges have other names from chainage 100 on, and those of the first arm lie 50 m beside the second.
TEST_F(Method, AWorkingCorridorKeepsTheOtherArmOfAHairpinOut)
{
    const WindingRoadT& road = WindingRoads::HAIRPIN;
    std::string xml = road.MakeLandXml();
    const auto first = xml.find("<CrossSect "), last = xml.rfind("<CrossSect ");
    const auto addEdges = [&](const std::string& side, double chainage) {
        std::ostringstream section;
        section << std::setprecision(14) << "<CrossSect name='Standard' sta='" << chainage
                << "'><CrossSectSurf name='Surface'><PntList2D>-3.5 " << road.HeightAt(chainage) - 0.0875 << " 0 "
                << road.HeightAt(chainage) << " 3.5 " << road.HeightAt(chainage) - 0.0875
                << "</PntList2D><Feature code='VK Vertex Name'>Left " << side << ",CL,Right " << side
                << "</Feature></CrossSectSurf></CrossSect>";
        return section.str();
    };
    Open(xml.substr(0, first) + addEdges("Verge", 0) + addEdges("Verge", 99) + addEdges("Edge", 100) +
         xml.substr(last));
    Run([&] {
        Use(ST_CheckLayer, {});
        Settings().m_dOffsetRange = 8;
        const double chainage = road.GetLength() - 30;
        for (const double offset : {-4.5, 2.0, 4.5}) {
            MeasurePoint(road.Beside(chainage, offset, road.HeightAt(chainage) - 0.025 * std::abs(offset)));
            ExpectValues({{LayerHeightDiff, 0}});
        }
    });
}

TEST_F(Method, APoleThatIsFollowedAcrossAHairpinArrivesOnItsOtherArm)
{
    const WindingRoadT& road = WindingRoads::HAIRPIN;
    Open(road.MakeLandXml());
    Run([&] {
        Use(ST_CheckStringline, {}, L"Right Edge");
        GetRoadModel().SetContinuousMeasureMode(true);
        const double other = road.GetLength() - 30;
        for (double offset = 0; offset <= 50; offset += 0.25)
            MeasurePoint(road.Beside(30, offset, 100));
        ExpectValues({{CurrentChainage, other}, {CentrelineOffset, 0}, {CutFill, road.HeightAt(other) - 100.0875}},
                     0.002);
    });
}

// In the curve: the peg is 2 m ahead, and further out than the reflector on either side.
TEST_P(MethodOnRoads, SurfacesAndBanksHaveTheirSidesInBothCurves)
{
    std::tie(m_oRoad.azimuth, m_oRoad.radius) = GetParam();
    Open(m_oRoad.MakeLandXml());
    Run([this] {
        constexpr double PEG = 1230, HERE = 1228, CHORDS = 0.0003; // the edges are drawn in straight pieces
        Settings().GetOrientate() = OrientateT::Alignment;
        for (const double side : {1.0, -1.0}) {
            const bool isRight = side > 0;
            const auto expect = [&](double pegOffset, double pegHeight, double offset, double height, double fill) {
                SCOPED_TRACE(testing::Message() << Active().GetSetoutType() << " on side " << side);
                MeasureAt(HERE, side * offset, HeightAt(HERE) + height);
                const auto peg = PlaceBeside(m_oRoad, PEG, side * pegOffset, HeightAt(PEG) + pegHeight);
                ExpectValues({{DesignEasting, peg.GetX()},
                              {DesignNorthing, peg.GetY()},
                              {DesignHeight, peg.GetZ()},
                              {GuideForward, PEG - HERE},
                              {GuideSideways, side * (pegOffset - offset)},
                              {CutFill, fill}},
                             CHORDS);
            };
            const StringC edge = isRight ? L"Right Edge" : L"Left Edge", toe = isRight ? L"Right Toe" : L"Left Toe";

            isRight ? Use(ST_StakeXSlope, L"centreline", {}, edge) : Use(ST_StakeXSlope, edge, {}, L"centreline");
            Task().GetData().define.refHingeLine = isRight ? RefHingeLineT::Right : RefHingeLineT::Left;
            ASSERT_TRUE(Define(PEG, side));
            expect(4.5, -0.1125, 2, 0.1, -0.15);

            Use(ST_StakeCrown, L"Left Edge", L"centreline", L"Right Edge");
            Task().GetData().define.refHingeLine = isRight ? RefHingeLineT::Right : RefHingeLineT::Left;
            ASSERT_TRUE(Define(PEG, side));
            expect(4.5, -0.1125, 2, -0.2, 0.15);

            isRight ? Use(ST_StakeSlope, edge, {}, toe) : Use(ST_StakeSlope, toe, {}, edge);
            Task().GetData().define.refHingeLine = isRight ? RefHingeLineT::Left : RefHingeLineT::Right;
            ASSERT_TRUE(Define(PEG));
            expect(6.5, HeightAt(HERE) - HeightAt(PEG) - 1.3375, 6, -1.5875, 0.25);
        }
    });
}

INSTANTIATE_TEST_SUITE_P(Quadrants, MethodOnRoads, testing::Values(std::pair(60.0, 200.0), std::pair(330.0, -200.0)));

TEST_F(Method, StringlineStoresItsKeys)
{
    Open();
    Run([this] {
        Use(ST_StakeStringline, {}, L"Right Edge");
        Task().SetSelectedLine(Id(L"Left Edge"), LineT::Second);
        Values().SetDouble(SecondLineDefinedOffset, 1);
        ASSERT_TRUE(Define(1050, 1, 0.5));
        MeasureAt(1050.3, 4.1, 101.5);
        const auto design = PlaceBeside(m_oRoad, 1050, 4.5, 0), onLine = PlaceBeside(m_oRoad, 1050.3, 3.5, 0);
        ExpectKeys("VKStringlinePoints", {{"_DefinedChainage", 1050},
                                          {"_CurrentChainage", 1050.3},
                                          {"_DeltaChainage", -0.3},
                                          {"_OffsetCLine", 4.1},
                                          {"_CLineHeight", 101.006},
                                          {"_HeightDiffCLine", 0.494},
                                          {"_OffsetStrline", 0.6},
                                          {"_HDiffStrline", 0.5815},
                                          {"_DeltaOffset", 0.4},
                                          {"_DeltaHeight", -0.0815},
                                          {"_StakeOffset", 1},
                                          {"_StakeHeightDiff", 0.5},
                                          {"_DesignPtEasting", design.GetX()},
                                          {"_DesPtNorthing", design.GetY()},
                                          {"_DesPtOrtHeight", EDGE + 0.5},
                                          {"_StakeDiff2D", 0.5},
                                          {"_StakeDiffHeight", 0.0875},
                                          {"_StakeDiff3D", std::hypot(0.5, 0.0875)},
                                          {"_CurrDesEast", onLine.GetX()},
                                          {"_CurrDesHeight", EDGE + 0.006},
                                          {"_DistToPoint", 0.5},
                                          {"_DirToPoint", 160 * GON + std::atan2(3, 4)},
                                          {"_NearestTangPt", 49.7},
                                          {"_NearestVtTangPt", -50.3},
                                          {"_CLineType", 1},
                                          {"_CLineRadius", NONE},
                                          {"_CLineTangent", 60 * GON},
                                          {"_SqrOffVertAlign", 0.494 / std::hypot(1, 0.02)},
                                          {"_LenOnVertAlign", 1000 + (50.3 + 0.02 * 1.5) / std::hypot(1, 0.02)},
                                          {"_DefAngleToAlgn", NONE}});
        ExpectKeys("VK2ndLinPoints",
                   {{"_2nd_Lin_Act_Hos", 6.6}, {"_2nd_Lin_Act_Vos", 0.5815}, {"_2nd_Lin_Def_Hos", 1}});
        MeasureAt(1050.3, 4.1, 101.5185);
        EXPECT_EQ(GetPlotDeltaText(), L"ΔCh:-0.300 →0.400 ↓0.100");
    });
}

TEST_F(Method, GuidesInEachOrientation)
{
    Open();
    const auto station = PlaceBeside(m_oRoad, 1050, -20, 100);
    SetStation(station.GetX(), station.GetY(), 100, 1.5F, 37);
    const auto reflector = PlaceBeside(m_oRoad, 1047, 4, 0);
    AddPoint(L"Tower", reflector.GetX() + 100, reflector.GetY(), 150);
    Run([this] {
        Use(ST_StakeStringline, {}, L"centreline");
        ASSERT_TRUE(Define(1050));

        // The point is 3 m ahead and 4 m to the left, for one who looks along the road.
        const double azimuth = 60 * GON - std::atan2(4, 3);
        const auto guide = [this](OrientateT orientation) {
            Settings().GetOrientate() = orientation;
            MeasureAt(1047, 4, 101);
        };
        guide(OrientateT::North);
        ExpectValues({{GuideDistance, 5},
                      {DirectionToPoint, azimuth},
                      {GuideAlong, 5 * std::cos(azimuth)},
                      {GuideSideways, -5 * std::sin(azimuth)}});
        guide(OrientateT::Alignment);
        ExpectValues({{GuideAlong, 3}, {GuideAcross, -4}, {GuideForward, 3}, {GuideSideways, -4}});
        Values().SetDouble(ChainageIncrement, -10);
        guide(OrientateT::Alignment);
        ExpectValues({{GuideAlong, -3}, {GuideAcross, 4}, {GuideForward, -3}, {GuideSideways, 4}});

        // From the instrument the reflector is 4 m beyond the point and 3 m to its right.
        guide(OrientateT::FromInstrument);
        ExpectValues({{GuideAngle, -std::atan2(3, 24)},
                      {GuideDistance, 20 - std::hypot(3, 24)},
                      {GuideForward, 4},
                      {GuideSideways, 3}});

        Settings().m_strKnownPoint = L"Tower";
        guide(OrientateT::KnownPoint);
        ExpectValues({{OrientationDirection, PI / 2}, {GuideAlong, 5 * std::sin(azimuth)}});
        guide(OrientateT::LastPoint);
        ExpectValues({{OrientationDirection, NONE}, {GuideAlong, NONE}, {DistanceToPoint, 5}});

        // A point of a layer lies abreast.
        Use(ST_StakeLayer, {});
        ASSERT_TRUE(Define(1050));
        guide(OrientateT::Alignment);
        ExpectValues({{GuideForward, 3}, {GuideSideways, 0}});
    });
}

TEST(Shift, HasItsShapeInsideAndItsRuleOutside)
{
    using B = BeforeAfterT;
    const double radius = (40 * 40 + 2 * 2) / (4 * 2.0), arc = radius - std::sqrt(radius * radius - 10 * 10);
    const std::tuple<ShiftT, B, double, double, double> CASES[] = {
        {ShiftT::Linear, B::Refused, 3, 10, 1.5},       {ShiftT::Linear, B::Refused, 3, 40, 3},
        {ShiftT::Linear, B::Refused, 3, 40.001, NONE},  {ShiftT::Linear, B::Continued, 3, -5, 1},
        {ShiftT::Linear, B::Continued, 3, 45, 3},       {ShiftT::Linear, B::Unshifted, 3, 45, 0},
        {ShiftT::Constant, B::Refused, 3, 30, 1},       {ShiftT::Smooth, B::Refused, 3, 10, 1.3125},
        {ShiftT::TwoArcs, B::Refused, 3, 10, 1 + arc},  {ShiftT::TwoArcs, B::Refused, 3, 30, 3 - arc},
        {ShiftT::TwoArcs, B::Refused, -1, 10, 1 - arc}, {ShiftT::TwoArcs, B::Refused, 1, 10, 1}};
    for (const auto& [kind, outside, atEnd, along, expected] : CASES) {
        const RCL::DoubleC shift = CalcShift(kind, {{}, {}, 1, atEnd, outside}, along, 40);
        EXPECT_TRUE(RCL::IsEqualOrBothInvalid(shift, expected))
            << int(kind) << " at " << along << ": " << shift.GetDbl();
    }
}

TEST_F(Method, ShiftsMoveThePointAndAPointOfCoordinatesStays)
{
    Open();
    Run([this] {
        Use(ST_StakeStringline, {}, L"Right Edge");
        TaskDataC& task = Task().GetData();
        task.start.shiftHoriz = ShiftT::Linear;
        task.start.shiftVert = ShiftT::Constant;
        task.horiz = {Chainage(1040), Chainage(1080), 0, 2};
        task.vert = {Chainage(1000), Chainage(1450), -0.3, -0.3};
        ASSERT_TRUE(Define(1050));
        ExpectDesignPoint(1050, 4, EDGE - 0.3);

        const auto peg = PlaceBeside(m_oRoad, 1060, 7, 100);
        Values().SetDouble(DesignEasting, peg.GetX());
        Values().SetDouble(DesignNorthing, peg.GetY());
        ASSERT_EQ(Active().SetDefChainageToDefCoords(), SetoutResultT::Accepted);
        MeasurePoint(peg);
        ExpectValues({{StakeOffset, 2.5}, {DeltaChainage, 0}, {DeltaOffset, 0}});
    });
    Converse([] { EXPECT_FALSE(Define(1090)); }, {{L"no shift", KEY_F4}});
    Converse([this] { MeasureAt(1090, 4, 101); }, {{L"no shift", KEY_F4}});
    Run([] {
        ExpectValues({{DesignEasting, NONE}, {DeltaOffset, NONE}, {DistanceToPoint, NONE}, {CentrelineOffset, 4}});
    });

    // Of a range that the road has lost nobody knows where it ends; of one that it has in part everybody does.
    for (const auto& [end, isKnown] : {std::pair(990.0, false), {1020.0, true}}) {
        Do([=] { Task().GetData().horiz = {Chainage(900), Chainage(end), 0, 2, BeforeAfterT::Unshifted}; });
        using AnswersT = std::vector<std::pair<StringC, unsigned short>>;
        Converse([=] { EXPECT_EQ(Define(1060), isKnown); }, isKnown ? AnswersT() : AnswersT{{L"no shift", KEY_F4}});
    }
}

TEST_F(Method, OffsetsRunAtAnAngle)
{
    Open();
    Run([this] {
        Use(ST_StakeStringline, {}, L"Right Edge");
        Settings().m_eOffsetDirection = OffsetDirectionT::AtAngle;
        Values().SetDouble(DefinedOffsetAngle, 50 * GON);
        ASSERT_TRUE(Define(1050, std::sqrt(2.0)));
        ExpectDesignPoint(1054.5, 4.5, EDGE + 0.07);
        MeasureAt(1055, 4, 101);
        ExpectValues({{CurrentChainage, 1051},
                      {CentrelineOffset, 4 * std::sqrt(2.0)},
                      {DeltaOffset, 0.5 * std::sqrt(2.0)},
                      {CurrentOffsetAngle, std::atan2(4, 5)}});
        CurrentAngleToAlign();
        ExpectValues({{DeltaChainage, 0}});

        // Straight and clothoid meet without a corner: no question
        EXPECT_TRUE(Define(1100));
        EXPECT_TRUE(Define(1160.001));
    });
}

TEST_F(Method, AsksWhichTangentAtACorner)
{
    Open("<LandXML><Units><Metric linearUnit='meter'/></Units><Alignments><Alignment name='Axis' "
         "staStart='0'><CoordGeom>"
         "<Line><Start>0 0</Start><End>100 0</End></Line><Line><Start>100 0</Start><End>200 100</End></Line>"
         "</CoordGeom></Alignment></Alignments></LandXML>");
    Run([] {
        Use(ST_StakeStringline, {}, L"centreline");
        Settings().m_eOffsetDirection = OffsetDirectionT::AtAngle;
        EXPECT_TRUE(Define(100.003, 2));
    });
    Converse([] { EXPECT_TRUE(Define(100, 2)); }, {{L"corner", KEY_F4}});
    Run([] { ExpectValues({{DesignEasting, 2}, {DesignNorthing, 100}, {DesignHeight, NONE}}); });
    Converse([] { EXPECT_TRUE(Define(100, 2)); }, {{L"50.0000", KEY_F6}});
    Run([] { ExpectValues({{DesignEasting, std::sqrt(2.0)}, {DesignNorthing, 100 - std::sqrt(2.0)}}); });
}

TEST_F(Method, ZigZagFollowsTheSideOfTheReflector)
{
    Open();
    Run([this] {
        Use(ST_StakeStringline, {}, L"centreline");
        Task().GetData().start.useZigZag = true;
        ASSERT_TRUE(Define(1050, 2));
        MeasureAt(1050, -1.5, 101);
        ExpectDesignPoint(1050, -2, 101);
        ExpectValues({{DeltaOffset, -0.5}, {DistanceToPoint, 0.5}});

        // A given point keeps its side; the next one goes with the pole again.
        const auto gully = PlaceBeside(m_oRoad, 1060, 2.25, 101);
        Values().SetDouble(DesignEasting, gully.GetX());
        Values().SetDouble(DesignNorthing, gully.GetY());
        ASSERT_EQ(Active().SetDefChainageToDefCoords(), SetoutResultT::Accepted);
        EXPECT_TRUE(Active().ApplyDefChainage(false));
        MeasureAt(1060, -1, 101);
        ExpectDesignPoint(1060, 2.25, 101.2);
        ExpectValues({{DeltaOffset, 3.25}});
        ASSERT_TRUE(Define(1070, 2.25));
        MeasureAt(1070, -1, 101);
        ExpectDesignPoint(1070, -2.25, 101.4);

        Use(ST_StakeCrown, L"Left Edge", L"centreline", L"Right Edge");
        Task().GetData().start.useZigZag = true;
        ASSERT_TRUE(Define(1050, -1));
        ExpectDesignPoint(1050, 4.5, EDGE - 0.025);
        MeasureAt(1050, -4, 101);
        ExpectDesignPoint(1050, -4.5, EDGE - 0.025);
        ExpectValues({{DeltaOffset, -0.5}, {DeltaHeight, -0.1}});
    });
}

TEST_F(Method, CrossSlopeCrownAndLayer)
{
    Open();
    Run([this] {
        const double falling = PI / 2 + std::atan(0.025), square = 0.15 / std::hypot(1, 0.025);
        GetProjectConfig().m_eSlopeSigns = SlopeSignsT::Mathematical;
        Use(ST_StakeXSlope, L"centreline", {}, L"Right Edge");
        TaskDataC& task = Task().GetData();
        task.define.refHingeLine = RefHingeLineT::Right;
        task.start.shiftHoriz = ShiftT::Constant;
        task.horiz = {Chainage(1000), Chainage(1450), 0.5, 0.5};
        ASSERT_TRUE(Define(1050, 1, 0.2));
        ExpectDesignPoint(1050, 5, 101.075);
        MeasureAt(1050, 2, 101.1);
        ExpectKeys("VKXSlopePoints", {{"_HDiffXSlope", 0.15},
                                      {"_OffsetXSlope", 6},
                                      {"_SquareOffset", square},
                                      {"_XSlopeRatio", falling},
                                      {"_XSlopeWidth", 4},
                                      {"_OffsetLStrline", 2},
                                      {"_HDiffLStrline", 0.1},
                                      {"_OffsetRStrline", -2},
                                      {"_HDiffRStrline", 0.2},
                                      {"_OffsetRfStrline", -2},
                                      {"_HDiffRefStrline", 0.2},
                                      {"_DeltaOffset", 3},
                                      {"_DeltaHeight", 0.05},
                                      {"_CurrDesHeight", 100.95}});
        MeasureDesignPoint();
        ExpectValues({{DeltaOffset, 0}, {DeltaHeight, 0}});

        // The user's height stays at another chainage.
        Values().m_oHeights.designHeight = DesignHeightT::Manual;
        Values().SetDouble(ManualHeight, 105);
        ASSERT_TRUE(Define(1060, 1, 0.2));
        ExpectDesignPoint(1060, 5, 105.2);

        Use(ST_CheckCrown, L"Left Edge", L"centreline", L"Right Edge");
        MeasureAt(1050, -2, 101.1);
        ExpectKeys("VKCrownPoints", {{"_HeightDiffCrown", 0.15},
                                     {"_LXSlopeHDiff", 0.15},
                                     {"_RXSlopeHDiff", 0.05},
                                     {"_DeltaHeightLeft", -0.15},
                                     {"_DeltaHeightRght", -0.05},
                                     {"_LXSlopeRatio", PI - falling},
                                     {"_RXSlopeRatio", falling},
                                     {"_ActXSlopeRatio", PI - falling},
                                     {"_LXSlopeWidth", 3.5},
                                     {"_RXSlopeWidth", 3.5},
                                     {"_OffsetLStrline", 1.5},
                                     {"_OffsetMStrline", -2},
                                     {"_OffsetRStrline", -5.5},
                                     {"_HDiffLStrline", 0.1875},
                                     {"_HDiffMStrline", 0.1},
                                     {"_HDiffRStrline", 0.1875},
                                     {"_DeltaHeight", -0.15},
                                     {"_DeltaOffset", -1.5}});
        EXPECT_EQ(Values().GetStr(CrownSide), L"Left");

        // The surface below the pole counts on either half, whichever is the reference.
        for (const double offset : {-2, 2}) {
            MeasureAt(1050, offset, 100.95);
            EXPECT_TRUE(GetPlotDeltaText().ends_with(L"ΔHt:0.000")) << UTL::ToUtf8(GetPlotDeltaText());
        }

        Use(ST_StakeLayer, {});
        ASSERT_TRUE(Define(1060));
        MeasureAt(1050, 5.5, 100);
        ExpectKeys("VKLayerPoints", {{"_LayerHeightDiff", 0.0875},
                                     {"_OffsetFromLayer", -0.175},
                                     {"_OffsetLStrline", 2},
                                     {"_HDiffRStrline", 1.0875},
                                     {"_XSlopeRatio", PI / 2 + std::atan(0.5)},
                                     {"_DeltaHeight", -0.0875},
                                     {"_DistToPoint", 10}});
        EXPECT_EQ(Values().GetStr(RightLineName), L"Right Toe");
        MeasureAt(1050, -9.5, 98);
        ExpectValues({{LayerHeightDiff, 0.0875}});

        // Also where the toe lies beyond the working corridor
        for (const double corridor : {7.0, 200.0}) {
            Settings().m_dOffsetRange = corridor;
            for (const double offset : {-6.0, 6.0}) {
                MeasureAt(1050, offset, EDGE - 1.25);
                ExpectValues({{LayerHeightDiff, 0}});
            }
        }
        Task().GetData().define.expandEndSlope = false;
        MeasureAt(1050, -9.5, 98);
        ExpectValues({{LayerHeightDiff, NONE}, {CutFill, NONE}});
    });
}

TEST_F(Method, SlopeMethodsLeadToTheirTargetsOnBothSides)
{
    Open();
    for (const double side : {1.0, -1.0}) {
        Run([=, this] {
            side > 0 ? Use(ST_StakeSlope, L"Right Edge", {}, L"Right Toe")
                     : Use(ST_StakeSlope, L"Left Toe", {}, L"Left Edge");
            Task().GetData().define.refHingeLine = side > 0 ? RefHingeLineT::Left : RefHingeLineT::Right;
            Task().GetData().slope = {
                .railOverBatterFill = 1, .railOverGroundFill = 0.4, .refOffset = side * 2, .travellerHeight = 1.2};
            GetProjectConfig().m_eSlopeSigns = SlopeSignsT::Mathematical;
            ASSERT_TRUE(Define(1050));

            // The ground lies 1.5 m below the hinge, where the bank is 3 m wide.
            const auto measure = [=, this](SlopeMethodT method, double offset) {
                Settings().m_eSlopeMethod = method;
                MeasureAt(1050, side * offset, EDGE - 1.5);
            };
            measure(SlopeMethodT::CatchPoint, 6);
            ExpectDesignPoint(1050, side * 6.5, EDGE - 1.25);
            ExpectValues(
                {{SlopeInPercent, -50 * side}, {SlopeInDegrees, -26.56505 * side}, {SlopeInGon, -29.51672 * side}});
            ExpectKeys("VKSlopePoints", {{"_DeltaOffset", side * 0.5},
                                         {"_DeltaHeight", 0.25},
                                         {"_OffsetSlope", side * -0.5},
                                         {"_HDiffSlope", -0.25},
                                         {"_HingeOffset", side * 2.5},
                                         {"_HingeHDiff", -1.5},
                                         {"_Offset2ndLine", side * -1.5},
                                         {"_HDiff2ndLine", 0.5},
                                         {"_SlopeDist2Hinge", std::hypot(2.5, 1.25)},
                                         {"_SquareOffset", -0.25 / std::hypot(1, 0.5)},
                                         {"_SlopeRatio", PI / 2 + side * std::atan(0.5)},
                                         {"_CurrentRatio", PI / 2 + side * std::atan(0.6)},
                                         {"_DefHngAbsHgt", EDGE},
                                         {"_TravelerHeights", NONE},
                                         {"dRefOffset", NONE}});
            measure(SlopeMethodT::CatchPoint, 6.5);
            ExpectValues({{DeltaOffset, 0}, {DeltaHeight, 0}, {DistanceToPoint, 0}});

            measure(SlopeMethodT::BatterRail, 7.7);
            ExpectValues({{DeltaOffset, 0}, {DeltaHeight, 0.4}, {RailHeight, 1}, {RailHeightDiff, -0.4}});

            measure(SlopeMethodT::ReferencePeg, 6.5);
            PlaceReferencePeg();
            ExpectDesignPoint(1050, side * 8.5, EDGE - 1.5);
            measure(SlopeMethodT::Traveller, 8.5);
            ExpectValues({{DeltaOffset, 0}, {DeltaHeight, 0.2}, {RailHeight, 1.2}});

            Values().SetBool(SurfacePegPlaced, true);
            Values().SetDouble(SurfacePegHeightDiff, -1.4);
            measure(SlopeMethodT::SurfacePeg, 6.5);
            ExpectDesignPoint(1050, side * 6.3, EDGE - 1.4);
        });
    }
}

TEST_F(Method, ManualSlopeGoesWhereItsSideSays)
{
    Open();
    Run([this] {
        Use(ST_StakeManualSlope, L"Right Edge", L"Right Edge", L"Right Toe");
        Settings().m_eSlopeExpand = SlopeExpandT::Yes;
        Values().SetDouble(ManualSlope, std::atan(2.0));
        Values().SetDouble(DefinedHingeOffset, 1);
        Values().SetDouble(DefinedHingeHeight, 100);
        Values().SetDouble(DefinedHingeHeightDiff, 0.1);
        ASSERT_TRUE(Define(1050));
        for (const auto& [side, height, catchPoint] : {std::tuple{SIDE_RightCut, 101.0, 6.5},
                                                       {SIDE_LeftCut, 101.0, 2.5},
                                                       {SIDE_RightFill, 99.0, 6.5},
                                                       {SIDE_LeftFill, 99.0, 2.5},
                                                       {SIDE_RightFill, 100.0, 4.5}})
        {
            Values().SetLong(SlopeSide, side);
            MeasureAt(1050, 5, height);
            ExpectValues({{DeltaOffset, catchPoint - 5}, {SlopeEndOffset, NONE}});
        }
        for (const auto& [mode, offset, height] :
             {std::tuple{HINGE_ToLine, 4.5, EDGE + 0.1}, {HINGE_OnLine, 3.5, EDGE}, {HINGE_ToSurface, 4.5, EDGE - 0.4}})
        {
            Values().SetLong(HingeMode, mode);
            MeasureAt(1050, 8, 99);
            ExpectValues({{HingeOffset, 8 - offset}, {HingeHeightDiff, 99 - height}});
        }
        dynamic_cast<SlopeSetoutMethodC&>(Active()).TakeCurrentSlope();
        Active().Recalculate();
        ExpectValues({{DeltaOffset, 0}, {DeltaHeight, 0}});
    });
}

TEST_F(Method, BeyondTheHingeWarnsOnceWhileTrackingOrGivesNoValue)
{
    Open();
    Converse(
        [this] {
            Use(ST_CheckSlope, L"Right Edge", {}, L"Right Toe");
            GetRoadModel().SetContinuousMeasureMode(true);
            MeasureAt(1050, 2.5, 101);
            MeasureAt(1050, 2.5, 101.1);
            ExpectValues({{SlopeDistanceToHinge, -std::hypot(1, 0.5)}, {DeltaHeight, EDGE + 0.5 - 101.1}});
            Settings().m_eSlopeExpand = SlopeExpandT::No;
            MeasureAt(1050, 2.5, 101);
            ExpectValues(
                {{DeltaOffset, NONE}, {DeltaHeight, NONE}, {CutFill, NONE}, {SquareOffset, NONE}, {HingeOffset, -1}});
        },
        {{L"above the hinge", KEY_F4}, {L"between the hinge", KEY_F4}});
}

TEST_F(Method, ReferenceShiftMovesTheHingeAlongTheSlope)
{
    Open();
    Run([this] {
        // The carriageway 0.475 m lower meets the bank 1 m further out.
        for (const long type : {ST_StakeSlope, ST_StakeXSlope}) {
            Use(type, L"Right Edge", {}, L"Right Toe");
            Values().SetBool(ReferenceShiftUsed, true);
            Values().SetLong(ReferenceShiftMode, SHIFT_VERTICALLY);
            Values().SetLong(ShiftedFromLine, Id(L"centreline"));
            Values().SetLong(ShiftedToLine, Id(L"Right Edge"));
            Values().SetDouble(ReferenceShift, -0.475);
            ASSERT_TRUE(Define(1050));
            MeasureAt(1050, 6, 99);
            ExpectValues({{type == ST_StakeSlope ? HingeOffset : LeftLineOffset, 1.5}});
        }
        ExpectDesignPoint(1050, 4.5, EDGE - 0.5);
    });
}

TEST_F(Method, NoValueOutlivesItsPoint)
{
    Open();
    Run([this] {
        Use(ST_StakeStringline, {}, L"Right Edge");
        ASSERT_TRUE(Define(1050));
        MeasureAt(1050, 4, 101);
        Task().SetLinesExpanded(false);
    });
    Converse([this] { MeasureAt(990, 4, 101); }, {{L"no point of Right Edge", KEY_F4}});
    Run([] {
        ExpectValues({{CurrentChainage, NONE},
                      {CentrelineOffset, NONE},
                      {DeltaChainage, NONE},
                      {DeltaOffset, NONE},
                      {CutFill, NONE},
                      {ToTangentPoint, NONE},
                      {StringlineOffset, NONE},
                      {DistanceToPoint, std::hypot(60, 0.5)}});
        ExpectKeys("VKStringlinePoints", {{"_OffsetStrline", NONE}, {"_CurrentChainage", NONE}, {"_CutFill", NONE}});
        Settings().m_dOffsetRange = 10;
        Active().InvalidatePolyline3DInfo();
    });
    Converse([this] { MeasureAt(1050, -11, 101); }, {{L"working corridor", KEY_F4}});
}

TEST_F(Method, TerrainGivesHeights)
{
    // A plane that rises to the east by 10 %, 100 m high at E 2000
    const JobT terrain{L"Terrain", CARD};
    AddJob(terrain, JOB_Dtm, [](ODM::DbDatabaseC& job) {
        const auto model = GMP::MakeRef<GMP::TerrainModelC>();
        model->SetTriangles({{1900, 1000, 90}, {2100, 1000, 110}, {2000, 1200, 100}}, {{0, 1, 2}});
        const ODM::DbFeatureRefC feature = ODM::DbFeatureC::CreateFeature(&job);
        feature->SetFeatureId(L"Plane");
        feature->SetGeometry(model);
    });
    Open();
    Run([&] {
        ProjectManagerC& projects = *ProjectManagerC::Instance();
        ProjectInfoC jobs = projects.GetProjectInfo();
        jobs.dtmJob = terrain;
        ASSERT_TRUE(projects.UpdateProject(projects.GetDescription(), jobs) && projects.ActivateProject());

        Use(ST_StakeStringline, {}, L"Right Edge");
        ASSERT_TRUE(Task().GetDTMFromDb());
        Values().m_oHeights.isDtmActive = Values().m_oHeights.is2ndDtmActive = true;
        ASSERT_TRUE(Define(1050, 0, 0.5));
        const double ground = 100 + (PlaceBeside(m_oRoad, 1050, 3.5, 0).GetX() - 2000) / 10;
        ExpectDesignPoint(1050, 3.5, ground + 0.5);
        MeasureAt(1050, 3.5, 100);
        ExpectValues({{DeltaHeight, ground + 0.5 - 100}});
        ExpectKeys("VK2ndDTMPoints", {{"_2nd_DTM_Height", ground}, {"_2nd_DTM_H_Diff", 100 - ground}});
        EXPECT_EQ(Values().GetSection()->GetAdditionalEdges().size(), 2U);

        Use(ST_CheckDtm, {});
        ASSERT_TRUE(Task().GetDTMFromDb());
        Task().GetData().define.shiftVertDtm = -0.2;
        MeasurePoint({2010, 1050, 101});
        ExpectKeys("VKDTMPoints", {{"_DTMHeight", 100.8},
                                   {"_DTMHeightDiff", 0.2},
                                   {"_DTMDelHgt", -0.2},
                                   {"_FlowDirection", 300 * GON},
                                   {"_FlowRatio", PI / 2 - std::atan(0.1)}});
        ODM::DbPointResultC result;
        Values().StorePointResult(result);
        ODM::DbRecordC keys(result.GetGenericResult("VKDTMPoints"));
        EXPECT_EQ(ODM::DbRecordC::AsciiT(&keys, "_CutFill").Get(), "Cut");
    });
    Converse(
        [] {
            MeasurePoint({2010, 900, 101});
            MeasurePoint({2011, 900, 101});
            ExpectValues({{DtmHeight, NONE}, {DeltaHeight, NONE}});
        },
        {{L"outside the terrain", KEY_F4}});
}
