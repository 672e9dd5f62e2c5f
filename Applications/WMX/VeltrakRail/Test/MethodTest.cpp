#include "Applications/WMX/VeltrakRail/Test/TestRail.h"
#include "Screenkit/Keys.h"

#include <gmock/gmock.h>

namespace VKR {
namespace {
using namespace GUI;
using namespace RAIL;
using namespace VK::VAL;
using Cant = VKR_SuperElevationModeT;
using Height = VKR_CentreLineHeightT;
using ResultT = VK::SetoutResultT;

RCL::ChainageC At(double value)
{
    RCL::ChainageC chainage(value);
    chainage.SetScopeId(0);
    return chainage;
}

// 100 m north from E 2000, N 1000, two thirds round to the right at 40 m, and 120 m on, over its own beginning; by 6 %
// up
struct LoopT {
    static constexpr double RADIUS = 40, TURN = 4 * std::numbers::pi / 3, LENGTH = 220 + RADIUS * TURN;

    static GMP::Point3DC GetPlace(double distance, double offset)
    {
        const double turn = std::clamp((distance - 100) / RADIUS, 0.0, TURN);
        const double straight = distance - RADIUS * turn - (turn > 0 ? 100 : 0), radius = RADIUS - offset;
        return {2000 + RADIUS - radius * std::cos(turn) + straight * std::sin(turn),
                (turn > 0 ? 1100 : 1000) + radius * std::sin(turn) + straight * std::cos(turn)};
    }

    static GMP::RefCountPtrC<GMP::Polyline3DC> MakeLine(double offset, bool hasHeights)
    {
        const auto line = GMP::MakeRef<GMP::Polyline3DC>();
        const double half = 100 + RADIUS * TURN / 2, end = LENGTH - 120;
        line->AddSegment(GMP::LineC(GetPlace(0, offset), GetPlace(100, offset)));
        for (const auto& [from, to] : {std::pair(100.0, half), {half, end}}) {
            GMP::CircularArcC arc;
            arc.Create(GetPlace(from, offset), GetPlace(to, offset), RADIUS - offset, true);
            line->AddSegment(arc);
        }
        line->AddSegment(GMP::LineC(GetPlace(end, offset), GetPlace(LENGTH, offset)));
        if (hasHeights)
            line->GetVerticalAlignment()->AddSegment(GMP::LineC({0, 100}, {LENGTH, 100 + 0.06 * LENGTH}));
        return line;
    }
};

class RailMethod : public TestRailC {
protected:
    void Open(const std::function<void(ODM::DbDatabaseC&)>& fill)
    {
        AddTrack(fill);
        OpenSession(ST_StakeTrack, APPL_Rail);
        Do([] { EXPECT_TRUE(GetTask().GetLayerFromDb()); });
    }

    void OpenWithChainageLine(const BranchT& branch = {})
    {
        Open([&](auto& job) { branch.AddLayer(job, L"Line", true, true); });
    }

    static bool Stake(double chainage)
    {
        Method().SetDefChainage(At(chainage));
        return Method().ApplyDefChainage(true);
    }

    static void MeasureAt(const GMP::Point3DC& point)
    {
        Values().SetPt3D(MeasuredPoint, point);
        Method().Recalculate();
    }

    static void MeasureDesignPoint() { MeasureAt({Get(DesignEasting), Get(DesignNorthing), Get(DesignHeight)}); }

    static void ExpectValues(const std::vector<std::pair<long, double>>& expected)
    {
        for (const auto& [id, value] : expected)
            EXPECT_THAT(Get(id), testing::NanSensitiveDoubleNear(value, 1e-4)) << "value " << id;
    }

    static void ExpectNoDifferences()
    {
        for (const long id : std::initializer_list<long>{DeltaChainage, DeltaOffset, DeltaHeight, SelectedOffset,
                                                         SelectedHeightDiff, DistanceToPoint})
            EXPECT_NEAR(Get(id), 0, 2e-5) << "value " << id;
    }

    static void ShiftBy(double horizontal, double vertical)
    {
        VK::TaskDataC& task = GetTask().GetData();
        task.start.shiftHoriz = task.start.shiftVert = VK::ShiftT::Constant;
        const auto range = GetTask().GetChainageInfo();
        const auto begin = At(range.GetChainageMin().GetDbl()), end = At(range.GetChainageMax().GetDbl() - 1);
        task.horiz = {begin, end, horizontal, horizontal};
        task.vert = {begin, end, vertical, vertical};
    }

    // Answers where a step from there ends.
    static double Step(double from, double increment, const std::vector<std::pair<StringC, unsigned short>>& answers)
    {
        Do([=] {
            EXPECT_TRUE(std::isnan(from) || Stake(from));
            Values().SetChainage(BaseChainage, At(5000));
            Values().SetDouble(ChainageIncrement, std::abs(increment));
        });
        Converse([=] { increment > 0 ? Method().IncDefChainage() : Method().DecDefChainage(); }, answers);
        return Do([] { return GetChainage(DefinedChainage); });
    }

    static constexpr double NONE = std::numeric_limits<double>::quiet_NaN();
};

// At 150 m the centreline is 100.5 m high. The design has its rails 1 cm and 13 cm above that at ±0.72; entered are 2
// cm and 14 cm, over 200 m. The heights are left, centre and right with the left rail higher.
struct SectionT {
    bool hasRails;
    Cant mode;
    Height method;
    double halfSpacing;
    std::array<double, 3> heights;
};

const SectionT SECTIONS[] = {{true, Cant::Design, Height::Geometry, 0.72, {100.63, 100.5, 100.51}},
                             {true, Cant::Design, Height::MeanOfRails, 0.72, {100.63, 100.57, 100.51}},
                             {true, Cant::Design, Height::LowerRail, 0.72, {100.63, 100.51, 100.51}},
                             {true, Cant::Entered, Height::Geometry, 0.7152, {100.64, 100.5, 100.52}},
                             {true, Cant::Entered, Height::MeanOfRails, 0.7152, {200.14, 200.08, 200.02}},
                             {true, Cant::Entered, Height::LowerRail, 0.7152, {200.14, 200.02, 200.02}},
                             {true, Cant::None, Height::Geometry, 0.7175, {100.5, 100.5, 100.5}},
                             {true, Cant::None, Height::MeanOfRails, 0.7175, {100.5, 100.5, 100.5}},
                             {true, Cant::None, Height::LowerRail, 0.7175, {100.5, 100.5, 100.5}},
                             {false, Cant::Design, Height::Geometry, 0.7175, {100.5, 100.5, 100.5}},
                             {false, Cant::Design, Height::MeanOfRails, 0.7175, {100.5, 100.5, 100.5}},
                             {false, Cant::Design, Height::LowerRail, 0.7175, {100.5, 100.5, 100.5}},
                             {false, Cant::Entered, Height::Geometry, 0.7152, {100.64, 100.5, 100.52}},
                             {false, Cant::Entered, Height::MeanOfRails, 0.7152, {200.14, 200.08, 200.02}},
                             {false, Cant::Entered, Height::LowerRail, 0.7152, {200.14, 200.02, 200.02}},
                             {false, Cant::None, Height::Geometry, 0.7175, {100.5, 100.5, 100.5}},
                             {false, Cant::None, Height::MeanOfRails, 0.7175, {100.5, 100.5, 100.5}},
                             {false, Cant::None, Height::LowerRail, 0.7175, {100.5, 100.5, 100.5}}};

class RailSections : public RailMethod, public testing::WithParamInterface<std::tuple<bool, bool>> {};

TEST_P(RailSections, DesignPointAndResultsAgreeWithTheSectionByHand)
{
    const auto [isLeftHigher, isMoved] = GetParam();
    Open([left = isLeftHigher](auto& job) {
        const BranchT branch{0.72, left ? 0.13 : 0.01, left ? 0.01 : 0.13};
        branch.AddLayer(job, L"Axis", false, false);
        branch.AddLayer(job, L"Rails", true, false);
    });
    const double shift = isMoved ? 0.3 : 0, lift = isMoved ? -0.05 : 0, aside = isMoved ? -2 : 0,
                 up = isMoved ? 0.4 : 0;
    const auto check = [&, left = isLeftHigher, moved = isMoved](SectionT section, int rail) {
        if (!left)
            std::swap(section.heights[0], section.heights[2]);
        const double cant = section.heights[0] - section.heights[2], swing = moved ? -cant * 1.4 / 1.5 : 0;
        const double offset = (rail - 1) * section.halfSpacing + shift + swing, height = section.heights[rail] + lift;
        const double lower = std::min(section.heights[0], section.heights[2]) + lift;
        ASSERT_TRUE(Stake(1150));
        ExpectDesignPoint(Beside(150, offset + aside, height + up));
        ExpectValues(
            {{DefinedCant, cant == 0 ? NONE : 0.12}, {DefinedPendulumOffset, moved && cant != 0 ? swing : NONE}});
        MeasureDesignPoint();
        ExpectNoDifferences();

        MeasureAt(Beside(149, 0.5, 101));
        ExpectValues({{DeltaChainage, 1},
                      {DeltaOffset, offset + aside - 0.5},
                      {DeltaHeight, height + up - 101},
                      {SelectedOffset, 0.5 - offset - aside},
                      {SelectedHeightDiff, 101 - height - up},
                      {LeftRailOffset, 0.5 + section.halfSpacing - shift - swing},
                      {RightRailOffset, 0.5 - section.halfSpacing - shift - swing},
                      {LeftRailHeightDiff, 101 - section.heights[0] - lift},
                      {RightRailHeightDiff, 101 - section.heights[2] - lift},
                      {LowerRailHeight, lower},
                      {LowerRailHeightDiff, 101 - lower},
                      {DesignCant, cant},
                      {PendulumOffset, moved ? swing : NONE},
                      {CurrentDesignHeight, height},
                      {CurrentDesignEasting, Beside(149, offset + aside, 0).GetX()}});
    };
    Do([&, left = isLeftHigher, moved = isMoved] {
        GetSettings().m_bCalcPendDisplacement = moved;
        Values().SetDouble(StakeOffset, aside);
        Values().SetDouble(StakeHeightDiff, up);
        Values().SetDouble(LeftRailAbove, left ? 0.14 : 0.02);
        Values().SetDouble(RightRailAbove, left ? 0.02 : 0.14);
        Values().SetDouble(EnteredHeight, 200);
        ShiftBy(shift, lift);
        for (const SectionT& section : SECTIONS) {
            GetTask().SetSelectedLayer(section.hasRails);
            Method().Init();
            GetSettings().m_eSuperElevationMode = section.mode;
            GetSettings().m_eCLHeightMethod = section.method;
            for (int rail = 0; rail < 3; ++rail) {
                SCOPED_TRACE(testing::Message() << "row " << &section - SECTIONS << ", rail " << rail);
                GetTask().SetSelectedRail(static_cast<RailT>(rail));
                check(section, rail);
            }
        }
    });
}

INSTANTIATE_TEST_SUITE_P(SidesAndShifts, RailSections, testing::Combine(testing::Bool(), testing::Bool()));

TEST_F(RailMethod, ALayerIsATrackWhenItsRailsAreBesideItsCentreline)
{
    using R = ODM::DbFeatureRelationC;
    Open([](auto& job) {
        BranchT{.hasHeights = false}.AddLayer(job, L"Plan", false, false);
        BranchT().AddLayer(job, L"Whole", true, true);
        BranchT{.halfSpacing = 2}.AddLayer(job, L"Wide", true, true);
        const auto add = [&](const wchar_t* name, const GMP::Point3DC& from, const GMP::Point3DC& to) {
            const auto line = GMP::MakeRef<GMP::Polyline3DC>();
            line->AddSegment(GMP::LineC(from, to));
            return RCL::WriteStringline(job, name, line);
        };
        const auto axis = add(L"Axis", {0, 0}, {0, 100});
        RCL::WriteLayer(job, L"No Axis", {{axis}});

        // One rail begins long before the centreline, the other comes in from the side.
        RCL::WriteLayer(job, L"Turnout",
                        {{axis, R::FR_Centreline},
                         {add(L"Early", {0.7, -50}, {0.7, 10})},
                         {add(L"Joining", {-5, 20}, {-0.7, 90})},
                         {add(L"Third", {9, 0}, {9, 100})}});
    });
    Do([] {
        const auto layer = [](int index) { return GetTask().GetLayers()[index].Cast<RailLayerC>(); };
        std::vector<unsigned long> types;
        for (int index = 0; index < 5; ++index) {
            types.push_back(0);
            for (const unsigned long bit : {1, 2, 4, 8, 16})
                types.back() |= layer(index)->CheckStatusTrack(bit) ? bit : 0;
        }
        EXPECT_THAT(types, testing::ElementsAre(2, 4 + 8 + 16, 1, 1, 2 + 16));
        EXPECT_EQ(layer(1)->GetRail(RailT::Left)->GetStringlineName(), L"Outer Rail");
        EXPECT_EQ(layer(1)->GetChainageStringline()->GetStringlineName(), L"Route");
        EXPECT_FALSE(layer(2)->GetChainageStringline());
        EXPECT_EQ(layer(4)->GetRail(RailT::Left)->GetStringlineName(), L"Joining");
    });
}

TEST_F(RailMethod, ChainagesFollowTheRatioOfTheRadii)
{
    OpenWithChainageLine();
    Do([] {
        GetTask().SetSelectedRail(RailT::Right);
        ShiftBy(0.1, 0);
        for (const auto method : {VKR_ChainageMethodT::MeasuredPoint, VKR_ChainageMethodT::CentrelinePoint}) {
            GetSettings().m_eChainageMethod = method;
            ASSERT_TRUE(Stake(5150.5));
            ExpectDesignPoint(Beside(150, 0.8152, 100.5));
            MeasureAt(Beside(140, 3, 100));
            EXPECT_NEAR(GetChainage(CurrentChainage), 5140.4, 1e-5);
            EXPECT_NEAR(GetChainage(CentrelineChainage), 1140, 1e-5);
            EXPECT_NEAR(GetChainage(DefinedCentrelineChainage), 1150, 1e-5);
            ExpectValues({{DeltaChainage, 10.1}, {CentrelineOffset, 3}});
        }
    });
}

TEST_F(RailMethod, LimitsAndShiftsStayWhereTheyAreAlongTheOtherLine)
{
    OpenWithChainageLine();
    Do([] {
        VK::ShiftRangeT& range = GetTask().GetData().horiz;
        range = {At(5020), At(5150.5)};
        for (const auto& [usesChainageLine, begin, end] : {std::tuple(false, 1020.0, 1150.0), {true, 5020.0, 5150.5}}) {
            GetSettings().m_bUseChainageCL = usesChainageLine;
            GetSettings().AnnounceChanges();
            EXPECT_NEAR(range.chainageBegin.GetChainage().GetDbl(), begin, 1e-4);
            EXPECT_NEAR(range.chainageEnd.GetChainage().GetDbl(), end, 1e-4);
        }
    });
}

// Its own line crosses the track and itself 5 m beside the place where the track does so.
TEST_F(RailMethod, WhereATrackCrossesItselfItsChainageLineStaysWithIt)
{
    using R = ODM::DbFeatureRelationC;
    Open([](auto& job) {
        RCL::WriteLayer(
            job, L"Loop",
            {{RCL::WriteStringline(job, L"Axis", LoopT::MakeLine(0, true), 1000), R::FR_Centreline},
             {RCL::WriteStringline(job, L"Route", LoopT::MakeLine(-5, false), 5000), R::FR_OutsideSurface}});
    });
    Do([] {
        for (double distance = 2; distance < LoopT::LENGTH; distance += 3) {
            SCOPED_TRACE(distance);
            const double chainage =
                5000 + distance + 5 * std::clamp((distance - 100) / LoopT::RADIUS, 0.0, LoopT::TURN);
            auto peg = LoopT::GetPlace(distance, 0);
            peg.SetZ(100 + 0.06 * distance);
            ASSERT_TRUE(Stake(chainage));
            ExpectDesignPoint(peg);
            MeasureDesignPoint();
            EXPECT_NEAR(GetChainage(CurrentChainage), chainage, 1e-4);
            ExpectNoDifferences();
        }
    });
}

// The chainage line leaves the straight track by 3 in 4.
TEST_F(RailMethod, BesideASkewChainageLineTheMethodsDifferAndEachFindsItsOwnDesignPoint)
{
    Open([](auto& job) {
        using R = ODM::DbFeatureRelationC;
        const auto route = GMP::MakeRef<GMP::Polyline3DC>();
        route->AddSegment(GMP::LineC({2010, 1000}, {1950, 1080}));
        RCL::WriteLayer(job, L"Line",
                        {{RCL::WriteStringline(job, L"Axis", BranchT::MakeLine(0, 0, 200)), R::FR_Centreline},
                         {RCL::WriteStringline(job, L"Route", route), R::FR_OutsideSurface}});
    });
    Do([] {
        Values().SetDouble(StakeOffset, 2);
        for (const auto& [method, distance] :
             {std::pair(VKR_ChainageMethodT::MeasuredPoint, 76.5), {VKR_ChainageMethodT::CentrelinePoint, 75}})
        {
            GetSettings().m_eChainageMethod = method;
            ASSERT_TRUE(Stake(60));
            ExpectDesignPoint(Beside(distance, 2, 100.5));
            MeasureDesignPoint();
            ExpectNoDifferences();
            Method().SetDefChainage({});
            ASSERT_EQ(Method().SetDefChainageToDefCoords(), ResultT::Accepted);
            EXPECT_NEAR(GetChainage(DefinedChainage), 60, 1e-4);
        }
    });
}

TEST_F(RailMethod, StepsOfferEachTangentPointOfTheTrackTwice)
{
    using P = VK::TangentPointModeT;
    const auto stopAt = [](P mode) { Do([=] { VK::GetProjectConfig().m_eTangentPoints = mode; }); };
    OpenWithChainageLine();
    EXPECT_EQ(Step(5095, -20, {}), 5080);
    EXPECT_NEAR(Step(5090, 30, {{L"5100.0000", KEY_F6}}), 5099.99999, 1e-7);
    EXPECT_NEAR(Step(NONE, 30, {{L"5100.0000", KEY_F6}}), 5100.0000101, 1e-8);
    EXPECT_EQ(Step(NONE, 30, {}), 5120);
    EXPECT_EQ(Step(NONE, -30, {{L"5100.0000", KEY_F4}, {L"5100.0000", KEY_F4}}), 5090);
    EXPECT_EQ(Step(5080, 20, {{L"5100.0000", KEY_F4}, {L"5100.0000", KEY_F4}}), 5100);
    EXPECT_EQ(Step(5040, 20, {}), 5060);
    stopAt(P::Both);
    EXPECT_NEAR(Step(5040, 20, {{L"5050.0000", KEY_F4}, {L"5050.0000", KEY_F6}}), 5050.00001, 1e-6);

    // The track's 200 m are the route's 201.
    EXPECT_NEAR(Step(5190, 30, {{L"5201.0000", KEY_F6}}), 5200.99999, 1e-6);
    EXPECT_NEAR(Step(NONE, 30, {{L"must lie between 5000", KEY_F4}}), 5200.99999, 1e-6);
    stopAt(P::None);
    EXPECT_EQ(Step(5090, 30, {}), 5120);
    EXPECT_EQ(Step(5190, 30, {{L"must lie between", KEY_F4}}), 5190);
}

TEST_F(RailMethod, WhereALineEndsItsValuesAreEmpty)
{
    Open([](auto& job) {
        BranchT{.rightRailEnd = 120, .chainageLineEnd = 160}.AddLayer(job, L"Short Route", true, true);
        BranchT{.centrelineEnd = 150}.AddLayer(job, L"Short Track", false, true);
    });
    Do([] {
        GetTask().SetSelectedRail(RailT::Right);
        EXPECT_TRUE(Stake(5110));
        MeasureDesignPoint();
        MeasureAt(Beside(130, 0, 100.5));
        ExpectValues({{SelectedOffset, NONE}, {DesignCant, NONE}, {CantOffset, NONE}, {LeftRailHeightDiff, -0.12}});
    });
    Converse([] { EXPECT_FALSE(Stake(5130)); }, {{L"Inner Rail has no point", KEY_F4}});
    Do([] { ExpectValues({{DesignEasting, NONE}, {DefinedCant, NONE}}); });

    // Told once for a run of points beyond the chainage line
    const auto measure = [](double distance) { return [=] { MeasureAt(Beside(distance, 0, 100.5)); }; };
    Converse(measure(170), {{L"has no chainage", KEY_F4}});
    Converse(measure(180), {});
    Do([] {
        EXPECT_TRUE(std::isnan(GetChainage(CurrentChainage)));
        ExpectValues({{LeftRailHeightDiff, NONE}, {DeltaChainage, NONE}});
    });
    Converse(measure(150), {});
    Converse(measure(170), {{L"has no chainage", KEY_F4}});

    Do([] { GetTask().SetSelectedLayer(1); });
    Converse([] { EXPECT_FALSE(Stake(5160)); }, {{L"centreline does not reach", KEY_F4}});
}

TEST_F(RailMethod, ACentrelineWithoutHeightsGivesThePlanAndTakesAnEnteredHeight)
{
    Open([](auto& job) { BranchT{.hasHeights = false}.AddLayer(job, L"Plan", false, false); });
    Do([] {
        GetTask().SetSelectedRail(RailT::Left);
        EXPECT_TRUE(Stake(1050));
        MeasureAt(Beside(50, -0.7, 100));
        ExpectValues({{DesignEasting, 2009.2825},
                      {DesignHeight, NONE},
                      {SelectedOffset, 0.0175},
                      {DeltaHeight, NONE},
                      {LowerRailHeight, NONE},
                      {CantHeightDiff, NONE}});
        GetSettings().m_eSuperElevationMode = Cant::Entered;
        GetSettings().m_eCLHeightMethod = Height::LowerRail;
        Values().SetDouble(EnteredHeight, 99.9);
        Values().SetDouble(LeftRailAbove, 0.12);
        Method().Recalculate();
        ExpectValues({{DeltaHeight, 0.02}, {CentrelineHeight, 99.9}, {CentrelineHeightDiff, 0.1}});
        GetSettings().m_dSuperElevationBase = 0.1;
    });
    Converse([] { EXPECT_FALSE(Stake(1050)); }, {{L"differ by more than", KEY_F4}});
    Converse([] { Method().Recalculate(); }, {{L"differ by more than", KEY_F4}});
    Do([] { ExpectValues({{SelectedOffset, NONE}, {DeltaHeight, NONE}, {CantOffset, NONE}}); });
}

TEST_F(RailMethod, DesignCoordinatesAreStakedWhereTheyAreButNeedTheLineOfTheRail)
{
    Open([](auto& job) {
        BranchT{.chainageLineEnd = 160}.AddLayer(job, L"Rails", true, true);
        BranchT().AddLayer(job, L"Axis", false, false);
    });
    const auto place = [](const GMP::Point3DC& point) {
        Values().SetDouble(DesignEasting, point.GetX());
        Values().SetDouble(DesignNorthing, point.GetY());
        return Method().SetDefChainageToDefCoords();
    };
    Do([&] {
        GetTask().SetSelectedRail(RailT::Left);
        GetSettings().m_bCalcPendDisplacement = true;
        ShiftBy(0.3, 0);
        ASSERT_EQ(place(Beside(150, -3, 0)), ResultT::Accepted);
        EXPECT_NEAR(GetChainage(DefinedChainage), 5150.5, 1e-5);
        ExpectValues({{StakeOffset, -3 + 0.7152 - 0.3 + 0.112}});
        EXPECT_TRUE(Method().ApplyDefChainage(false));
        ExpectDesignPoint(Beside(150, -3, 100.62));
        EXPECT_EQ(place(Beside(170, -3, 0)), ResultT::BeyondChainageLine);
        EXPECT_EQ(place(Beside(-5, -3, 0)), ResultT::Failed);
        GetTask().SetSelectedLayer(1);
        EXPECT_EQ(place(Beside(150, -3, 0)), ResultT::Failed);
    });
}
} // namespace
} // namespace VKR
