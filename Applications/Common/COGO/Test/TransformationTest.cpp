#include "Applications/Common/COGO/Shift/ShiftModel.h"
#include "Applications/Common/COGO/Test/TestGeometry.h"
#include "Unitswap/Error.h"

#include <complex>

namespace COG {
namespace {
PPR::PairT Pair(const PositionC& source, const PositionC& target, PPR::UseT use = PPR::UseT::PositionAndHeight)
{
    PPR::PairT pair;
    pair.SetSourcePoint(PPR::ToPoint(L"S", source));
    pair.SetDestinationPoint(PPR::ToPoint(L"T", target));
    PPR::SetUse(pair, use);
    return pair;
}

PPR::PairsT Building()
{
    return {Pair(At(0, 0, 100), At(200, 100, 110)), Pair(At(40, 0, 101), At(200.004, 59.988, 111.004)),
            Pair(At(40, 30, 102), At(230.4, 60, 112)), Pair(At(0, 30, 103), At(230.007, 100.002, 113))};
}

TEST(Transformation, TurnsThenScalesThenShifts)
{
    TransformationT t{
        .east = 100, .north = 200, .height = 5, .rotation = 100 * GON, .scale = 1.001, .centre = At(10, 10)};
    EXPECT_TRUE(IsAt(MoverC(t).Move(At(50, 40, 102)), 140.03, 169.96, 107));
    EXPECT_TRUE(IsAt(MoverC(t).Move(At(10, 10)), 110, 210));
    const auto level = MoverC(t).Move({{SDI::CrsC::SK_Vertical, 1L, 2L}, {0, 0, 50}});
    EXPECT_EQ(std::tuple(level.GetNumOfDimensions(), level.GetEast(), level.GetHeight()), std::tuple(1, 0, 55));
    EXPECT_EQ(FaultOf([&] { MoverC(t).Move({}); }), FaultT::Failed);

    // (600040, 4799970) times 1.001, and the shift
    t.isCentreBase = false;
    EXPECT_TRUE(IsAt(MoverC(t).Move(At(50, 40, 102)), 740.04, 4969.97, 107));
}

// The closed solution about the centroids, in complex numbers
TEST(Transformation, IsDeterminedByLeastSquares)
{
    auto pairs = Building();
    auto t = Determine(pairs, {}, {});
    EXPECT_NEAR(t.scale, 1.0025353004, 1e-9);
    EXPECT_NEAR(t.rotation, 99.7929864 * GON, MGON);
    EXPECT_TRUE(IsAt(t.centre, 20, 15));
    EXPECT_TRUE(IsAt(MoverC(t).Move(At(20, 15, 0)), 215.10275, 79.9975, 10.001));
    EXPECT_NEAR(pairs[2].GetDestinationResidual().GetOrd2(), -0.1941, MM);
    EXPECT_NEAR(pairs[1].GetDestinationResidual().GetOrd1(), -0.09, MM);
    EXPECT_NEAR(pairs[1].GetDestinationResidual().GetOrd3(), -0.003, MM);

    PPR::SetUse(pairs[2], PPR::UseT::None);
    t.scale = 1;
    t.height = 10.5;
    t = Determine(pairs, t, {.height = true, .scale = true});
    EXPECT_NEAR(t.rotation, 99.9933809 * GON, MGON);
    EXPECT_TRUE(IsAt(MoverC(t).Move(At(20, 15, 0)), 215.00436, 79.99719, 10.5));
    EXPECT_NEAR(pairs[0].GetDestinationResidual().GetOrd3(), 0.5, MM);
}

TEST(Transformation, OfOnePairIsAShiftUnlessMoreIsFixed)
{
    PPR::PairsT pairs{Pair(At(0, 0), At(5, 7), PPR::UseT::Position)};
    const TransformationT before{.east = 4, .height = 9, .rotation = 100 * GON, .scale = 2};
    EXPECT_TRUE(IsAt(MoverC(Determine(pairs, before, {})).Move(At(10, 0, 100)), 15, 7, 100));
    EXPECT_TRUE(IsAt(MoverC(Determine(pairs, before, {.east = true, .rotation = true})).Move(At(10, 0)), 4, -3));
    EXPECT_NEAR(pairs[0].GetDestinationResidual().GetOrd2(), -1, MM);
}

TEST(Transformation, WithADistributionBringsMatchedPointsOntoTheirTargets)
{
    auto pairs = Building();
    const auto t = Determine(pairs, {}, {});
    std::set<long> elsewhere;
    for (int kind = 0; kind <= 4; ++kind) {
        const MoverC mover(t, pairs, static_cast<ResidualDistributionKindT>(kind));
        EXPECT_TRUE(kind == 0 ? IsAt(mover.Move(At(40, 30, 102)), 230.2059, 59.9958, 112.001)
                              : IsAt(mover.Move(At(40, 30, 102)), 230.4, 60, 112));
        elsewhere.insert(std::lround(mover.Move(At(35, 22)).GetEast() / MM));
    }
    EXPECT_EQ(elsewhere.size(), 5U);
}

TEST(Transformation, NeedsPairsThatTellIt)
{
    using E = CVT::ErrorC;
    const auto first = Pair(At(0, 0, 0), At(5, 5, 0));
    const std::pair<PPR::PairsT, int> cases[] = {
        {{}, E::EK_TOO_FEW_PAIRS},
        {{Pair(At(0, 0, 0), At(5, 5, 0), PPR::UseT::Height)}, E::EK_TOO_FEW_PAIRS},
        {{first, Pair(At(0, 0, 0), At(9, 9, 0))}, E::EK_TOO_FEW_PAIRS},
        {{first, Pair(At(9, 9, 0), At(5, 5, 0))}, E::EK_TOO_FEW_PAIRS},
        {{first, Pair(At(9, 9), At(14, 14, 0))}, E::EK_SOURCE_POINT},
        {{first, Pair(At(9, 9, 0), At(14, 14))}, E::EK_DESTINATION_POINT}};
    for (auto [pairs, kind] : cases) {
        try {
            Determine(pairs, {}, {});
            ADD_FAILURE() << pairs.size() << " pairs, error " << kind;
        } catch (const E& error) {
            EXPECT_EQ(error.GetKind(), kind);
        }
    }
}

TEST(Identifier, KeepsAnIdWithin16Characters)
{
    EXPECT_EQ((IdentifierT{true, true, L"T"}.ComposePointId(L"1001")), L"T1001");
    EXPECT_EQ((IdentifierT{true, false, L"T"}.ComposePointId(L"1001")), L"1001T");
    EXPECT_EQ((IdentifierT{false, true, L"T"}.ComposePointId(L"1001")), L"1001");
    EXPECT_EQ((IdentifierT{true, true, L"NEW_"}.ComposePointId(L"123456789012345")), L"NEW_456789012345");
    EXPECT_EQ((IdentifierT{true, false, L"T"}.ComposePointId(L"A  4567890123456")), L"4567890123456T");
}
} // namespace
} // namespace COG
