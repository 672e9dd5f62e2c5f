#include "Applications/WMX/Traverse/AdjustJob.h"

#include <gmock/gmock.h>

namespace {
using namespace TRA;
constexpr double GON = std::numbers::pi / 200;

// "A1 B1 B2 A2 | …": target and face, set by set
std::string MeasureToTheEnd(SeriesC& series, std::vector<short> setsOfForesights = {})
{
    std::string shots;
    for (short set = series.GetSetIndex(); series.GetNext();) {
        if (series.IsNewTargetNext() && series.GetItemCount() > setsOfForesights.size()) {
            series.EndLearning();
            continue;
        }
        if (std::exchange(set, series.GetSetIndex()) != series.GetSetIndex())
            shots += "| ";
        const auto [target, isFace2] = *series.GetNext();
        shots += {static_cast<char>('A' + target), isFace2 ? '2' : '1', ' '};
        series.Advance(series.IsNewTargetNext() && target > 0 ? setsOfForesights[target - 1] : short{0});
    }
    return shots;
}

TEST(Series, FollowsTheMethodAndLeavesOutAForesightThatHasItsSets)
{
    const std::pair<MeasMethodT, std::string> cases[] = {{MeasMethodT::Alternating, "A1 A2 B2 B1 C1 C2 | A1 A2 B2 B1 "},
                                                         {MeasMethodT::ByTarget, "A1 A2 B1 B2 C1 C2 | A1 A2 B1 B2 "},
                                                         {MeasMethodT::Forward, "A1 B1 C1 A2 B2 C2 | A1 B1 A2 B2 "},
                                                         {MeasMethodT::Reverse, "A1 B1 C1 C2 B2 A2 | A1 B1 B2 A2 "},
                                                         {MeasMethodT::OneFace, "A1 B1 C1 | A1 B1 "}};
    for (const auto& [method, shots] : cases) {
        SeriesC series(method);
        EXPECT_EQ(MeasureToTheEnd(series, {2, 1}), shots);
    }
}

TEST(Series, AddedSetsFollowTheLastOneAndGoToTheChosenForesights)
{
    SeriesC series(MeasMethodT::Reverse);
    MeasureToTheEnd(series, {2, 1});
    series.AddSets({2}, 2);
    EXPECT_EQ(series.GetSetIndex(), 2);
    EXPECT_EQ(MeasureToTheEnd(series), "A1 C1 C2 A2 | A1 C1 C2 A2 ");
}

TEST(Means, ADistanceThatWasNotMeasuredIsNotZero)
{
    const auto set = MeanOfFaces({399.999 * GON, 99 * GON, 0}, {0.003 * GON, 99.002 * GON, 80});
    EXPECT_NEAR(set.mean.hz, 0.001 * GON, 1e-12);
    EXPECT_NEAR(set.spread.hz, 0.004 * GON, 1e-12);
    EXPECT_EQ(set.mean.dist, 80);
    EXPECT_EQ(set.spread.dist, 0);
    const SetT sets[] = {set, {{0, 99 * GON, 0}}};
    EXPECT_EQ(MeanOfSets(sets)->mean.dist, 80);
    EXPECT_NEAR(MeanOfSets({&set, 1})->stdDev.v, 0.002 * GON, 1e-12);
}

// Due north, the distance is uncertain in the northing and the direction in the easting.
TEST(Means, TheQualityLiesAlongAndAcrossTheSight)
{
    const auto q = EvaluateCoordinateQuality(3, {0, 100 * GON, 100}, {1e-5, 3e-5, 0.002}).GetQMatrix();
    EXPECT_NEAR(std::sqrt(q.GetQ11()), 0.002, 1e-7);
    EXPECT_NEAR(std::sqrt(q.GetQ22()), 0.001, 1e-7);
    EXPECT_NEAR(std::sqrt(q.GetQ33()), 0.003, 1e-7);
}

// Legs of 100 and 300 m, straight on; the end is known 4 cm further and 8 cm to the right.
AdjustModelC StraightLine(double azimuth)
{
    const double north = std::round(std::cos(azimuth)), east = std::round(std::sin(azimuth));
    return {.start = {.coord = PointCoordC{}},
            .startAzimuth = azimuth + 200 * GON,
            .end = {.coord = PointCoordC{400.04 * north - 0.08 * east, 400.04 * east + 0.08 * north}},
            .legs = {{.type = LEG_TRAVERSE, .angle = 200 * GON, .length = 100},
                     {.type = LEG_CLOSING, .angle = 200 * GON, .length = 300}}};
}

TEST(Adjustment, TheTransitRuleSpreadsByLengthAcrossAStraightLine)
{
    for (const auto& [azimuth, north, east] :
         {std::tuple(0, 100.01, 0.02), {100, -0.02, 100.01}, {200, -100.01, -0.02}}) {
        auto model = StraightLine(azimuth * GON);
        model.methods.position = PositionMethodT::Transit;
        ASSERT_EQ(Adjust(model), ADJ_ERR_NONE);
        EXPECT_NEAR(model.legs[0].results[ResultKindT::Adjusted].point->north, north, 1e-9);
        EXPECT_NEAR(model.legs[0].results[ResultKindT::Adjusted].point->east, east, 1e-9);
    }
}

TEST(Adjustment, RoundingIsNoErrorOnANationalGrid)
{
    const PointCoordC known{5432109.876, 32654321.987};
    EXPECT_FALSE(CalcMisclosure({known.north, std::nextafter(known.east, 0)}, known, 400).Get2DAccuracy());
    EXPECT_EQ(CalcMisclosure({known.north + 0.0625, known.east}, known, 400).Get2DAccuracy(), 6400);
}

TEST(Adjustment, RefusesWhatItCannotAdjust)
{
    const std::pair<void (*)(AdjustModelC&), TRA_AdjustErrorT> cases[] = {
        {[](auto& m) {
             m.methods = {PositionMethodT::None, BalanceMethodT::Equal, BalanceMethodT::Equal};
         },
         ADJ_ERR_NO_METHOD},
        {[](auto& m) { m.end.coord.reset(); }, ADJ_ERR_NO_POSITION},
        {[](auto& m) { m.legs[0].length.reset(); }, ADJ_ERR_NO_LEGS},
        {[](auto& m) { m.legs.pop_back(); }, ADJ_ERR_NO_CLOSING_LEG},
        {[](auto& m) { m.legs[0].type = LEG_SURVEY; }, ADJ_ERR_FIRST_LEG}};
    for (const auto& [spoil, error] : cases) {
        auto model = StraightLine(0);
        spoil(model);
        EXPECT_EQ(Adjust(model), error);
    }
}

TEST(Adjustment, AnIdWithAffixLosesItsBeginning)
{
    const StoreOptionsT prefix{.m_bAffixPointIds = true, .m_oAffix = L"X", .m_bPrefix = true};
    EXPECT_EQ(prefix.MakeId(L"A BCDEFGHIJKLMNO"), L"XBCDEFGHIJKLMNO");
    EXPECT_EQ((StoreOptionsT{.m_bAffixPointIds = true}.MakeId(L"ABCDEFGHIJKLMN")), L"CDEFGHIJKLMN_ADJ");
}
} // namespace
