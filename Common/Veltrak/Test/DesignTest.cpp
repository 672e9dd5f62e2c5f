#include "Common/Veltrak/Design/Stepping.h"
#include "Common/Veltrak/Measuring/RoadModel.h"
#include "Common/Veltrak/Settings/ConfigModels.h"
#include "Common/Veltrak/Shell/Ground.h"
#include "Common/Veltrak/Test/TestRoad.h"

#include <gmock/gmock.h>

namespace VK {
namespace {
using namespace GUI;
using testing::DoubleNear;
using testing::ElementsAre;
using testing::Pointwise;
using P = TangentPointModeT;

RCL::ChainageC At(double value, std::uint16_t scope = 0)
{
    RCL::ChainageC chainage(value);
    chainage.SetScopeId(scope);
    return chainage;
}

std::vector<StringC> GetNames(const CrossSectionC& section)
{
    std::vector<StringC> names;
    for (const auto& node : section.GetNodes())
        names.push_back(node->GetName());
    return names;
}

class Design : public TestRoadC {
protected:
    void Open(const std::string& equations = {})
    {
        std::string xml = BypassT().MakeLandXml();
        AddRoad(L"Bypass", xml.insert(xml.find("<Profile>"), equations));
        AddProject(L"Works", L"Bypass");
        OpenSession();
    }
};

TEST(Stations, TheNextOneLiesOnTheGridThroughTheBase)
{
    const double cases[][4] = {{20, 0, 10, 30}, {23, 0, 10, 30},    {23, 0, -10, 20},   {20, 0, -10, 10},
                               {3, 105, 10, 5}, {-12, 5, -10, -15}, {0.3, 0, 0.1, 0.4}, {29.9999999, 0, 10, 40}};
    for (const auto& [value, base, increment, next] : cases)
        EXPECT_NEAR(GetNextIncrementFromBase(value, base, increment), next, 1e-9) << value << " " << increment;
}

// The plan has tangent points at 100, 160, 310 and 370 m, the profile at 150 and 250 m.
TEST_F(Design, SteppingOffersEitherSideOfEachTangentPoint)
{
    Open();
    Do([] {
        const auto line = GetLayers()[0]->GetChainageStringline();
        const auto walk = [&](double from, double increment, P mode, bool stops, int steps) {
            std::vector<double> stations;
            for (std::optional<double> at = from; steps-- > 0;) {
                if (!(at = FindNextStation(*line, *at, 0, increment, mode, [&](auto&) { return stops; })))
                    break;
                stations.push_back(*at);
            }
            return stations;
        };
        const auto are = [](std::vector<double> stations) { return Pointwise(DoubleNear(1e-4), stations); };
        EXPECT_THAT(walk(77, 45, P::None, true, 3), are({90, 135, 180}));
        EXPECT_THAT(walk(77, 45, P::Both, false, 3), are({90, 135, 180}));
        EXPECT_THAT(walk(77, 45, P::Horizontal, true, 7), are({90, 100, 100, 135, 160, 160, 180}));
        EXPECT_THAT(walk(140, 45, P::Vertical, true, 4), are({150, 150, 180, 225}));
        EXPECT_THAT(walk(170, -45, P::Both, true, 6), are({160, 160, 150, 150, 135, 100}));
        EXPECT_THAT(walk(80, 20, P::Horizontal, true, 2), are({100, 120}));
        EXPECT_THAT(walk(390, 40, P::Horizontal, true, 9), are({400, 440, 450}));
        EXPECT_THAT(walk(390, 40, P::Horizontal, false, 9), are({400, 440}));
        EXPECT_THAT(walk(30, -20, P::Horizontal, true, 9), are({20, 0}));
    });
}

TEST_F(Design, ACornerIsOfferedFromEitherSideAlsoOnAStation)
{
    AddRoad(L"Lane", "<LandXML><Units><Metric linearUnit='meter'/></Units><Alignments>"
                     "<Alignment name='Axis' staStart='0'><CoordGeom>"
                     "<Line><Start>0 0</Start><End>0 40</End></Line><Line><Start>0 40</Start><End>30 80</End></Line>"
                     "</CoordGeom></Alignment></Alignments></LandXML>");
    AddProject(L"Works", L"Lane");
    OpenSession();
    Do([] {
        const auto line = GetLayers().at(0)->GetChainageStringline();
        const auto next = [&](double from, bool stops) {
            return FindNextStation(*line, from, 0, 20, P::Horizontal, [&](auto&) { return stops; }).value();
        };
        EXPECT_NEAR(next(20, true), 39.99999, 1e-7);
        EXPECT_NEAR(next(39.99999, true), 40.00001, 1e-7);
        EXPECT_NEAR(next(40.00001, true), 60, 1e-7);
        EXPECT_NEAR(next(20, false), 40, 1e-7);
        EXPECT_NEAR(next(40, true), 60, 1e-7);
    });
}

TEST_F(Design, SteppingGoesOverAnOverlapAndAGapOfTheChainages)
{
    // Back by 25 m after 45 m, forward by 500 m after 85 m
    Open("<StaEquation staInternal='1045' staAhead='1020'/><StaEquation staInternal='1085' staAhead='1560'/>");
    const auto layer = Do([] { return GetLayers()[0]; });
    RCL::ChainageC at = At(1013);
    const auto step = [&](double increment, double value, int scope,
                          const std::vector<std::pair<StringC, unsigned short>>& answers = {}) {
        Converse([&] { EXPECT_TRUE(layer->IncrementStation(at, At(1000), increment)); }, answers);
        EXPECT_NEAR(at.GetChainage().GetDbl(), value, 1e-4);
        EXPECT_EQ(at.GetScopeId(), scope);
    };
    step(30, 1030, 0);
    step(30, 1035, 1);
    step(30, 1565, 2);
    step(30, 1575, 2, {{L"1575.0000", KEY_F6}});
    step(30, 1595, 2, {{L"1575.0000", KEY_F4}});
    step(-30, 1565, 2, {{L"1575.0000", KEY_F4}, {L"1575.0000", KEY_F4}});
    step(-30, 1035, 1);
    step(-30, 1030, 0);
}

// As its station is rounded in the job, it may lie beyond the line.
TEST_F(Design, SteppingReachesTheEndOfEachChainageLine)
{
    ChangeSettings<ProjectConfigModelC>(MODEL_ProjectConfig, [](auto& model) { model.m_eTangentPoints = P::None; });
    Open();
    Do([] {
        const auto layer = GetLayers()[0];
        for (const auto& line : layer->GetStringlines()) {
            layer->SetChainageStringlineId(line->GetUniqueId());
            const double end = 1000 + line->GetLength2D(RCL::ALIGNMENT_HZ).GetDbl();
            for (const auto& [station, isReached] : {std::pair(end + 0.00005, true), {end + 0.001, false}}) {
                RCL::ChainageC at = At(station - 10);
                CrossSectionC section;
                EXPECT_EQ(layer->IncrementStation(at, At(station), 10) && layer->CutAtChainage(at, section), isReached)
                    << UTL::ToUtf8(line->GetStringlineName());
            }
        }
    });
}

// From 400 to 300 m within 60 m, to the right. The places follow from an integration along y = x²/800 + x³/432000.
TEST_F(Design, ACubicParabolaBetweenTwoRadiiIsStakedWhereItsFormulaSays)
{
    const auto section = [](const char* station) {
        return std::string("<CrossSect sta='") + station +
               "'><CrossSectSurf name='Top'><PntList2D>0 0 5 0</PntList2D></CrossSectSurf></CrossSect>";
    };
    AddRoad(L"Ramp", "<LandXML><Alignments><Alignment name='Axis' staStart='0'><CoordGeom>"
                     "<Spiral spiType='cubic' rot='cw' length='60' radiusStart='400' radiusEnd='300'>"
                     "<Start>0 0</Start><End>-4.951216 59.720492</End></Spiral></CoordGeom><CrossSects>" +
                         section("0") + section("60") + "</CrossSects></Alignment></Alignments></LandXML>");
    AddProject(L"Works", L"Ramp");
    OpenSession();
    Do([] {
        const auto layer = GetLayers().at(0);
        const struct {
            double chainage;
            GMP::Point3DC axis, edge;
        } places[] = {{20, {19.9910, -0.5180, 0}, {19.7276, -5.5111, 0}},
                      {40, {39.9223, -2.1395, 0}, {39.3714, -7.1091, 0}},
                      {60, {59.7205, -4.9512, 0}, {58.8630, -9.8771, 0}}};
        for (const auto& [chainage, axis, edge] : places) {
            const auto staked = GetPlaceAt(*layer->GetCentreline(), chainage)->GetBasePt(RCL::BASE_PROJ_HZ);
            EXPECT_NEAR(staked.GetX(), axis.GetX(), 0.0005) << chainage;
            EXPECT_NEAR(staked.GetY(), axis.GetY(), 0.0005) << chainage;
            const auto foot = GetFootOn(*layer->GetStringlineByIndex(1), edge);
            ASSERT_TRUE(foot);
            EXPECT_NEAR(foot->GetOffset(RCL::ALIGNMENT_HZ).GetDbl(), 0, 0.001) << chainage;
        }
    });
}

TEST_F(Design, ASectionKeepsItsSelectionAndTakesOnlyTheLinesOfItsLayer)
{
    Open();
    Do([] {
        const auto layers = GetLayers();
        const auto id = [&](unsigned index) { return layers[0]->GetStringlineByIndex(index)->GetUniqueId(); };
        CrossSectionC section;
        ASSERT_TRUE(layers[0]->CutAtChainage(At(1050), section));
        EXPECT_THAT(GetNames(section), ElementsAre(L"Left Toe", L"Left Edge", L"Axis", L"Right Edge", L"Right Toe"));
        EXPECT_EQ(section.GetEdgeCount(), 4U);

        EXPECT_TRUE(section.SelectNode(id(1)) && section.SelectPrev() && section.IsAtBegin());
        EXPECT_FALSE(section.SelectPrev() || section.SelectEdge(id(0), id(2)));
        EXPECT_EQ(section.GetSelectedNode()->GetName(), L"Left Toe");
        EXPECT_TRUE(section.SelectCrown(id(1), id(2), id(3)) && section.SelectNext() && section.IsAtEnd());
        EXPECT_EQ(section.GetSelectedEdges().at(1)->GetToNode()->GetName(), L"Right Toe");
        EXPECT_TRUE(section.SelectEdge(id(3), id(4)) && section.IsAtEnd());
        EXPECT_EQ(section.GetEdges()[2].Cast<CrossSectionEdgeC>()->GetWidth(), 1);

        // The banks lie outside a working corridor of 3.5 m.
        Configs().GetActiveRoadConfigModel()->m_dOffsetRange = 3.5;
        layers[0]->CutAtChainage(At(1060), section);
        EXPECT_EQ(section.GetEdgeCount(), 2U);
        EXPECT_TRUE(section.SelectNode(id(1)) && section.IsAtBegin());

        // As many lines as the subgrade has
        RoadLayerC narrow;
        for (const unsigned index : {1, 2, 3, 4})
            narrow.AddStringline(layers[0]->GetStringlineByIndex(index));
        narrow.CutLayer(layers[0]->GetCutLine(At(1060)), At(1060), section);
        ASSERT_EQ(section.GetNodeCount(), layers[1]->GetStringlineCount());
        layers[1]->CutAtChainage(At(1060), section);
        EXPECT_THAT(GetNames(section), ElementsAre(L"Left Base", L"Axis", L"CL Base", L"Right Base"));
        EXPECT_FALSE(layers[1]->CutAtChainage(At(1451), section));
    });
}

TEST_F(Design, AnExtensionIsUsedOnlyAsFarAsTheUserAllows)
{
    Open();
    const auto line = Do([] { return GetLayers()[0]->GetCentreline().Cast<RoadStringlineC>(); });

    // 10 m before the start
    const auto project = [&](const std::vector<std::pair<StringC, unsigned short>>& answers) {
        RCL::InfosT infos;
        ProjectionsT feet;
        Converse(
            [&] {
                line->ProjectPointToCurve({1960 - 10 * std::sin(60 * GON), 1010 - 10 * std::cos(60 * GON), 100}, infos,
                                          feet);
                GetClosestProjection(infos, feet, -10);
                line->HandleProjPtExtStatus(*feet[0], true);
            },
            answers);
        const auto foot = feet[0]->GetBasePt(RCL::BASE_PROJ_HZ);
        return std::pair(!std::isnan(foot.GetX()), std::abs(foot.GetZ() - 99.8) < 1e-4);
    };
    EXPECT_EQ(project({{L"beyond an end", KEY_F2}}), std::pair(true, true));
    EXPECT_EQ(project({{L"beyond an end", KEY_F1}}), std::pair(true, false));
    EXPECT_EQ(project({{L"beyond an end", KEY_F4}}), std::pair(false, false));

    // While tracking the answer stands.
    Do([&] {
        line->DeactivateExtStatus();
        GetRoadModel().SetContinuousMeasureMode(true);
    });
    EXPECT_EQ(project({{L"beyond an end", KEY_F1}}), std::pair(true, false));
    EXPECT_EQ(project({}), std::pair(true, false));
}

// On the straight that the road begins with, all lines run side by side.
TEST_F(Design, LinesBesideTheRoadCountAlongAndJumpWhereItDoes)
{
    Open("<StaEquation staInternal='1050' staAhead='1700'/>");
    ChangeJob({L"Bypass", CARD}, JOB_Road, [](ODM::DbDatabaseC& job) { MoveStart(job, 13); });
    Do([] {
        for (const auto& layer : GetLayers()) {
            for (const auto& line : layer->GetStringlines()) {
                SCOPED_TRACE(UTL::ToUtf8(line->GetStringlineName()));
                RCL::ChainageC chainage;
                ASSERT_TRUE(line->GetChainage(chainage, 30));
                EXPECT_NEAR(chainage.GetChainage().GetDbl(), 1043, 1e-4);
                ASSERT_TRUE(line->GetChainage(chainage, 80));
                EXPECT_NEAR(chainage.GetChainage().GetDbl(), 1743, 1e-4);
            }
        }
    });
}

TEST_F(Design, ARoadScaleStretchesWaysButNotWhatEquationsAdd)
{
    Open("<StaEquation staInternal='1120' staAhead='7120'/><StaEquation staInternal='1300' staAhead='7200'/>");
    Do([] {
        GetProjectConfig().m_bUseRoadScale = true;
        GetProjectConfig().m_dRoadScale = 1.0005;
        const auto line = GetLayers()[0]->GetChainageStringline();
        for (const auto& [grid, ground] :
             {std::pair(1000.0, 1000.0), {1100, 1100.05}, {7180, 7180.09}, {7340, 7340.22}}) {
            EXPECT_NEAR(GridChainToGroundChain(grid, line.Get()).GetDbl(), ground, 1e-9);
            EXPECT_NEAR(GroundChainToGridChain(ground, line.Get()).GetDbl(), grid, 1e-9);
        }
    });
}

TEST_F(Design, ChainagesAndSlopesFollowTheProjectSettings)
{
    Open();
    Do([] {
        ProjectConfigModelC& settings = GetProjectConfig();
        settings.m_eChainageFormat = EditDistanceCtrlC::DF_Pegs;
        settings.m_dPegDistance = 25;
        EXPECT_THAT(UTL::ToUtf8(ChainageToString(1010, false)), testing::MatchesRegex("40 ?\\+ ?10.0000"));

        // A fall to the right of 2 %, left and right of the centreline
        for (const auto& [signs, left, right] : {std::tuple(SlopeSignsT::Mathematical, -0.02, -0.02),
                                                 {SlopeSignsT::MirrorRight, -0.02, 0.02},
                                                 {SlopeSignsT::MirrorLeft, 0.02, -0.02}})
        {
            settings.m_eSlopeSigns = signs;
            EXPECT_EQ(ApplySlopeSignConvention(-0.02, -3, false).GetDbl(), left);
            EXPECT_NEAR(ApplySlopeSignConvention(100 * GON + 0.02, 3, true).GetDbl(), 100 * GON - right, 1e-12);
        }
    });
}
} // namespace
} // namespace VK
