#include "Applications/Common/DetermineCoordSys/Test/Sites.h"
#include "Unitswap/Error.h"

#include <gmock/gmock.h>

namespace {
using namespace DET;
using namespace Sites;
using PPR::UseT;

FrameT Frame(KindT kind, const SiteT& site = NORTH_EAST)
{
    const CVT::EllipsoidC wgs84(L"WGS 1984", 6378137, 1 / 298.257223563),
        bessel(L"Bessel", 6377397.155, 1 / 299.15281285);
    CVT::UtmPrjParamC zone;
    zone.SetZoneNumber(site.zone);
    zone.SetHemisphere(site.isSouth);
    const CVT::ProjectionC utm(L"UTM", zone);
    FrameT frame;
    frame.SetKind(kind + 1);
    if (kind != ONE_STEP) {
        frame.SetReferenceEllipsoid(kind == CLASSIC_3D ? &bessel : &wgs84);
        frame.SetProjection(&utm);
    }
    return frame;
}

// The points of the sites have orthometric heights.
SystemT System(KindT kind)
{
    return {.kind = kind, .heightKind = SDI::CrsC::HK_Orthometric};
}

ResultT Solve(KindT kind, const PPR::PairsT& pairs, const SiteT& site = NORTH_EAST)
{
    return Determine(System(kind), Frame(kind, site), pairs);
}

void SetSource(PPR::PairT& pair, const SDI::PositionC& position)
{
    pair.SetSourcePoint(PPR::ToPoint(pair.GetSourcePoint().GetPointId(), position));
}

void ExpectResiduals(const ResultT& result, const PointsT& northEastHeight)
{
    for (unsigned i = 0; i < 5; ++i) {
        const auto& residual = result.system.pairs.At(i).GetDestinationResidual();
        EXPECT_NEAR(residual.GetOrd1(), northEastHeight[i][0], 2e-5) << i;
        EXPECT_NEAR(residual.GetOrd2(), northEastHeight[i][1], 2e-5) << i;
        EXPECT_NEAR(residual.GetOrd3(), northEastHeight[i][2], 2e-5) << i;
    }
}

TEST(Determination, RecoversThePlaneFromGeodeticAndCartesianSources)
{
    for (const SiteT& site : {NORTH_EAST, SOUTH_WEST})
        for (const KindT kind : {ONE_STEP, TWO_STEP})
            for (const bool isCartesian : {false, true}) {
                SCOPED_TRACE(testing::Message() << site.zone << ' ' << kind << ' ' << isCartesian);
                auto pairs = site.Pairs(kind, 4);
                for (std::size_t i = 0; isCartesian && i < pairs.size(); ++i)
                    SetSource(pairs[i],
                              {SDI::CrsC(SDI::CrsC::SK_Cartesian, SDI::CrsC::DK_WGS84, SDI::CrsC::HK_Ellipsoidal),
                               {site.cartesian[i][0], site.cartesian[i][1], site.cartesian[i][2]}});
                const SystemT system = Solve(kind, pairs, site).system;
                EXPECT_NEAR(system.position.GetRotation(), 25 * GON, 1e-5 * GON);
                EXPECT_NEAR(system.position.GetScale(), 1.00008, 3e-8);
                EXPECT_NEAR(system.position.GetRotOrgX() + system.position.GetShiftDX(), 5000, 1e-4);
                EXPECT_NEAR(system.position.GetRotOrgY() + system.position.GetShiftDY(), 2000, 1e-4);
                EXPECT_NEAR(system.height.GetParA(), 2e-5, 3e-8);
                EXPECT_NEAR(system.height.GetParB(), -3e-5, 3e-8);
                EXPECT_NEAR(system.height.GetParC(), -48, 1e-4);
            }
}

TEST(Determination, RecoversTheSevenParameters)
{
    for (const SiteT& site : {NORTH_EAST, SOUTH_WEST}) {
        const auto found = Solve(CLASSIC_3D, site.Pairs(CLASSIC_3D, 5), site).system.helmert;
        EXPECT_NEAR(found.GetRotX(), 1.2 * SECOND, 0.005 * SECOND);
        EXPECT_NEAR(found.GetRotY(), 0.35 * SECOND, 0.005 * SECOND);
        EXPECT_NEAR(found.GetRotZ(), -3.1 * SECOND, 0.005 * SECOND);
        EXPECT_NEAR(found.GetScale(), 1 - 8.3e-6, 2e-8);

        // A small site tells the shifts at the earth's centre sharply only when the rest is held.
        SystemT held = System(CLASSIC_3D);
        held.helmert.SetRotX(1.2 * SECOND);
        held.helmert.SetRotY(0.35 * SECOND);
        held.helmert.SetRotZ(-3.1 * SECOND);
        held.helmert.SetScale(1 - 8.3e-6);
        held.helmert.SetFlags(Helmert3dT::FIX_ROTATIONS | Helmert3dT::FIX_SCALE);
        const auto shifts = Determine(held, Frame(CLASSIC_3D, site), site.Pairs(CLASSIC_3D, 5)).system.helmert;
        EXPECT_NEAR(shifts.GetShiftDX(), -580, 1e-4);
        EXPECT_NEAR(shifts.GetShiftDY(), -105, 1e-4);
        EXPECT_NEAR(shifts.GetShiftDZ(), -414, 1e-4);
    }
}

// The expected values are numpy's least squares of the linear models.
TEST(Determination, ADisturbedPointShowsInResidualsAndAccuracies)
{
    auto pairs = NORTH_EAST.Pairs(ONE_STEP, 5);
    Move(pairs[1], 0.03, -0.04, 0.02);
    const auto plane = Solve(ONE_STEP, pairs);
    ExpectResiduals(plane, {{{-0.00158, 0.01408, 0.00427},
                             {0.02024, -0.01518, -0.00734},
                             {-0.01287, -0.00419, 0.00223},
                             {0.00620, -0.00209, -0.00547},
                             {-0.01198, 0.00738, 0.00631}}});
    EXPECT_NEAR(plane.accuracies.position[0], 0.006493, 1e-5);
    EXPECT_NEAR(plane.accuracies.position[2], 1.5220e-5, 1e-8);
    EXPECT_NEAR(plane.accuracies.height[0], 1.1329e-5, 1e-8);
    EXPECT_NEAR(plane.accuracies.height[1], 1.5608e-5, 1e-8);
    EXPECT_NEAR(plane.accuracies.height[2], 0.003832, 1e-5);

    pairs = NORTH_EAST.Pairs(CLASSIC_3D, 5);
    Move(pairs[1], 0.03, -0.04, 0.02);
    SystemT aboutCentroid = System(CLASSIC_3D);
    aboutCentroid.helmert.SetModelKind(Helmert3dT::ABOUT_CENTROID);
    const auto space = Determine(aboutCentroid, Frame(CLASSIC_3D), pairs);
    ExpectResiduals(space, {{{-0.00157, 0.01381, 0.00477},
                             {0.02013, -0.01492, -0.00687},
                             {-0.01239, -0.00419, 0.00236},
                             {0.00555, -0.00203, -0.00708},
                             {-0.01172, 0.00734, 0.00682}}});
    EXPECT_NEAR(space.accuracies.helmert[2], 0.005898, 1e-5);
    EXPECT_NEAR(space.accuracies.helmert[3], 1.9340e-5, 1e-8);
    EXPECT_NEAR(space.accuracies.helmert[6], 1.3810e-5, 1e-8);
}

TEST(Determination, OnePairHoldsRotationScaleAndTiltsForThatRunOnly)
{
    SystemT system = System(ONE_STEP);
    for (const std::size_t count : {4, 1, 4}) {
        const SystemT found = Determine(system, Frame(ONE_STEP), NORTH_EAST.Pairs(ONE_STEP, count)).system;
        EXPECT_NEAR(found.position.GetRotation(), count == 1 ? 0 : 25 * GON, 1e-6);
        EXPECT_NEAR(found.height.GetParA(), count == 1 ? 0 : 2e-5, 1e-7);
        EXPECT_EQ(found.position.GetFlags(), 0);
        system = WithFreeValues(system, found);
    }
}

TEST(Determination, UnusablePairsAreNamed)
{
    using E = CVT::ErrorC;
    const SDI::PositionC flat({SDI::CrsC::SK_Ellipsoidal, SDI::CrsC::DK_WGS84, SDI::CrsC::HK_None},
                              {47.5 * DEG, 9.5 * DEG, 0});
    const auto makeEllipsoidal = [](PPR::PairT& pair) {
        SetTargetCrs(pair, {SDI::CrsC::SK_Grid, SDI::CrsC::DK_Local, SDI::CrsC::HK_Ellipsoidal});
    };
    const struct {
        KindT kind;
        std::size_t count;
        std::function<void(PPR::PairT&)> spoil;
        int error;
        StringC point;
    } cases[] = {
        {ONE_STEP, 2, [](auto&) {}, E::EK_TOO_FEW_PAIRS, L""}, // two heights cannot tell two tilts
        {CLASSIC_3D, 2, [](auto&) {}, E::EK_TOO_FEW_PAIRS, L""},
        {CLASSIC_3D, 4, [&](auto& pair) { SetSource(pair, flat); }, E::EK_SOURCE_POINT, L"P2"},
        {ONE_STEP, 4, [](auto& pair) { SetTargetCrs(pair, SDI::LOCAL_GRID_2D); }, E::EK_DESTINATION_POINT, L"P2"},
        {CLASSIC_3D, 4, [](auto& pair) { Move(pair, 9e7, 0, 0); }, E::EK_DESTINATION_POINT, L"P2"},
        {TWO_STEP, 4,
         [](auto& pair) {
             SetSource(pair, {SDI::WGS84_GEODETIC, {0, 99 * DEG, 0}});
         },
         E::EK_SOURCE_POINT, L"P2"},
        {CLASSIC_3D, 4, makeEllipsoidal, E::EK_PAIR_ELLIPSOIDAL, L"P2"},
        {ONE_STEP, 4, makeEllipsoidal, E::EK_PAIR_ELLIPSOIDAL, L"P2"}};
    for (const auto& [kind, count, spoil, error, point] : cases) {
        auto pairs = NORTH_EAST.Pairs(kind, count);
        spoil(pairs[1]);
        try {
            Solve(kind, pairs);
            ADD_FAILURE() << kind << ' ' << error;
        } catch (const E& thrown) {
            EXPECT_EQ(thrown.GetKind(), error);
            EXPECT_EQ(thrown.what_t(), point);
        }
    }
}

TEST(Determination, PointsAlongAMeridianLieInOneLine)
{
    for (const KindT kind : {CLASSIC_3D, ONE_STEP, TWO_STEP}) {
        auto pairs = NORTH_EAST.Pairs(kind, 4);
        for (int i = 0; i < 4; ++i) {
            SetSource(pairs[i], {SDI::WGS84_GEODETIC, {47.5 * DEG + i * 10 * SECOND, 9.5 * DEG, 500}});
            pairs[i].SetDestinationPoint(
                PPR::ToPoint(SiteT::Id(i), {SDI::LOCAL_GRID, {5260850 + i * 308.7, 537656, 452 + i % 2 * 0.01}}));
        }
        EXPECT_THAT([&] { Solve(kind, pairs); }, testing::Throws<CVT::ErrorC>(testing::Property(
                                                     &CVT::ErrorC::GetKind, CVT::ErrorC::EK_TOO_FEW_PAIRS)))
            << kind;

        SystemT level = System(kind);
        level.height.SetFlags(HeightT::FIX_TILTS);
        level.helmert.SetFlags(Helmert3dT::FIX_ROTATIONS);
        EXPECT_NO_THROW(Determine(level, Frame(kind), pairs)) << kind;
    }
}

TEST(Determination, MatchingLessensTheUseToWhatThePointsHave)
{
    const struct {
        KindT kind;
        SDI::CrsC target;
        std::optional<UseT> use;
    } cases[] = {{ONE_STEP, SDI::LOCAL_GRID, UseT::PositionAndHeight},
                 {ONE_STEP, SDI::LOCAL_GRID_2D, UseT::Position},
                 {TWO_STEP, SDI::LOCAL_HEIGHT, UseT::Height},
                 {CLASSIC_3D, SDI::LOCAL_GRID_2D, {}},
                 {CLASSIC_3D, SDI::LOCAL_HEIGHT, {}}};
    for (const auto& [kind, target, use] : cases) {
        auto pair = NORTH_EAST.Pairs(kind, 1)[0];
        SetTargetCrs(pair, target);
        CVT::ConverterC frame;
        frame.InitializeFromTransformationSet(Frame(kind));
        EXPECT_EQ(AdaptPair(pair, frame) ? std::optional(PPR::GetUse(pair)) : std::nullopt, use) << kind;
    }
}

TEST(OnePoint, TheAzimuthIsThatOfTheGridOnTheCommonPoint)
{
    // cct: from P2 to P3 in the transverse Mercator projection on P1. On P2 it would be 1.8 mgon more.
    const auto pairs = NORTH_EAST.Pairs(ONE_STEP, 3);
    EXPECT_NEAR(GetFrameAzimuth(Frame(ONE_STEP), pairs[0].GetSourcePoint(), pairs[1].GetSourcePoint(),
                                pairs[2].GetSourcePoint()),
                141.576612 * GON, 1e-5 * GON);
}

TEST(OnePoint, ScalesAreThoseOfTheProjectionAndTheEllipsoid)
{
    // proj -V
    const SDI::PositionC inUtm(SDI::LOCAL_GRID, {5260850.875, 537656.674, 500});
    EXPECT_NEAR(GetGridScale(Frame(TWO_STEP), inUtm), 0.99961743, 1e-8);

    EXPECT_NEAR(GetHeightScale(Frame(TWO_STEP), inUtm), 0.999921636, 1e-9);
    EXPECT_NEAR(GetHeightScale(Frame(ONE_STEP), {SDI::WGS84_GEODETIC, {0, 0, 7}}, 500), 6356752.314 / 6357252.314,
                1e-10);
    EXPECT_TRUE(std::isnan(GetHeightScale(Frame(TWO_STEP), {SDI::LOCAL_GRID_2D, {5260850, 537656, 0}})));
}

// The site grid of the two-step pairs is UTM turned by 25 gon, far from its coordinates.
TEST(OnePoint, ALocalPointIsFoundOnTheMapFromTheCommonOne)
{
    const auto pairs = NORTH_EAST.Pairs(TWO_STEP, 3);
    const auto place = FindOnMap(Frame(TWO_STEP), pairs[0], 25 * GON, PPR::ToPosition(pairs[2].GetDestinationPoint()));
    ASSERT_TRUE(place);

    // P3 in UTM, but for the scale of 1.00008 on 755 m
    EXPECT_NEAR(place->GetNorth(), 5261040.86, 0.1);
    EXPECT_NEAR(place->GetEast(), 538387.67, 0.1);
    EXPECT_NEAR(GetGridScale(Frame(TWO_STEP), *place), 0.9996181, 1e-7);
}

// To a system on the same projection that is turned by 25 gon, a new one on that projection has to turn as much, and
// one on the common point by the convergence there less.
TEST(OnePoint, TheRotationLeadsToTheAzimuthsOfTheChosenSystem)
{
    const auto pairs = NORTH_EAST.Pairs(TWO_STEP, 4);
    const auto system = Solve(TWO_STEP, pairs).system;
    const CVT::TransformationC location(L"", system.position, {});
    FrameT chosen = Frame(TWO_STEP);
    chosen.SetProjectedTransformation(&location);
    const auto common = pairs[0].GetSourcePoint();
    const double convergence = 0.36864298 * DEG; // proj -V
    EXPECT_NEAR(GetRotationTo(chosen, Frame(TWO_STEP), common, common), 25 * GON, 2e-7);
    EXPECT_NEAR(GetRotationTo(chosen, Frame(ONE_STEP), common, common), 25 * GON - convergence, 2e-7);
    EXPECT_NEAR(GetRotationTo(Frame(TWO_STEP), Frame(TWO_STEP), common, common), 0, 1e-9);
    EXPECT_TRUE(std::isnan(GetRotationTo({}, Frame(TWO_STEP), common, common)));
}

TEST(OnePoint, HeightsComeFromTheHeightPointOrFromWgs84)
{
    auto pairs = NORTH_EAST.Pairs(ONE_STEP, 2);
    SetTargetCrs(pairs[0], SDI::LOCAL_GRID_2D);
    pairs[0] = CompleteCommonPair(pairs[0], false, SDI::CrsC::HK_Orthometric);
    EXPECT_EQ(pairs[0].GetDestinationPoint().GetCoordinatePoint().GetOrd3(), 500);

    PPR::SetUse(pairs[0], UseT::Position);
    SetSource(pairs[1], {{SDI::CrsC::SK_Vertical, SDI::CrsC::DK_WGS84, SDI::CrsC::HK_Ellipsoidal}, {0, 0, 530}});
    SetTargetCrs(pairs[1], SDI::LOCAL_HEIGHT);
    pairs[1] = CompleteHeightPair(pairs[1], pairs[0]);
    const auto found = DetermineWithFixedRotationAndScale(System(ONE_STEP), Frame(ONE_STEP), pairs, 0, 1).system;
    EXPECT_NEAR(found.height.GetParC(), 482.01568 - 530, 1e-6);
}
} // namespace
