#include "Common/LineToolkit/Geometry/QzfRoadFile.h"

#include <fstream>
#include <gtest/gtest.h>

namespace GTK {
namespace {
constexpr const char* PLAN = "41....+0000RAMP 42....+HZALIGNM 43....+STACOORD \n";
constexpr const char* PROFILE = "41....+0000RAMP 42....+0VALIGNM 43....+STACOORD \n";

// Station, radius and coordinates as they stand in the file
std::string Record(long station, const char* keyword, long radius, long east, long north, char unit = '0',
                   long second = 0)
{
    char line[200];
    std::snprintf(line, sizeof line,
                  "11....%+09ld 71....+%s 72....%+09ld 73....+00000000 74....%+09ld 81..1%c%+09ld 82..1%c%+09ld \n",
                  station, keyword, radius, second, unit, east, unit, north);
    return line;
}

std::filesystem::path Save(const std::string& text)
{
    std::ofstream("road.qzf", std::ios::binary) << text;
    return "road.qzf";
}

// A clothoid of 50 m with A = 100 m ends 49.922 m ahead and 2.081 m aside.
TEST(QzfRoadFile, ReadsEveryElementOfAPlan)
{
    GtkReference2DC plan;
    ASSERT_FALSE(ReadQzfAlignment(
        Save(PLAN + Record(100000, "STRAIGHT", 0, 0, 0) + Record(200000, "00SPIRIN", -100000, 0, 100000) +
             Record(250000, "000CURVE", -200000, -2081, 149922) +
             Record(300000, "0CURVEIN", -200000, -14419, 198241, '0', -100000) +
             Record(310000, "CURVEOUT", -100000, -18389, 207417, '0', -200000) +
             Record(320000, "0SPIROUT", -44721, -23109, 216231) + Record(330000, "00000EOP", 0, -28264, 224799) +
             "\x1a\nwhat follows an empty line"),
        plan));
    EXPECT_EQ(plan.GetName(), L"RAMP");
    EXPECT_EQ(plan.GetStartChainage(), 100);
    EXPECT_NEAR(plan.GetEndChainage(), 330, 0.01);
    const double radii[][2] = {{0, 0}, {0, 200}, {200, 200}, {200, 100}, {100, 200}, {200, 0}};
    ASSERT_EQ(plan.GetSegmentCount(), std::size(radii));
    for (std::size_t i = 0; i < std::size(radii); ++i) {
        for (const EndT end : {EndT::Start, EndT::End}) {
            const RadiusT curve = GetRadiusAtEnd(*plan.GetSegment(i), end).value_or(RadiusT{0, false});
            EXPECT_NEAR(curve.radius, radii[i][end == EndT::End], 0.05) << i;
            EXPECT_FALSE(curve.clockwise) << i;
        }
    }
    EXPECT_FALSE(plan.CheckTangentContinuity(0.001));
}

TEST(QzfRoadFile, TakesDecimalsAndFeetFromTheUnitOfTheCoordinates)
{
    for (const auto& [unit, metres] :
         {std::pair('0', 1000.0), {'1', 304.8006096}, {'6', 100.0}, {'7', 30.48006096}, {'8', 10.0}})
    {
        GtkReference2DC plan;
        ASSERT_FALSE(ReadQzfAlignment(
            Save(PLAN + Record(1000000, "STRAIGHT", 0, 0, 0, unit) + Record(2000000, "00000EOP", 0, 1000000, 0, unit)),
            plan));
        EXPECT_NEAR(plan.GetStartChainage(), metres, 1e-6);
        EXPECT_NEAR(plan.GetEndPoint()->GetX(), metres, 1e-6);
    }
}

TEST(QzfRoadFile, OnlyWhatIsCurvedNeedsANumberForItsRadius)
{
    const auto withoutRadius = [](std::string record) { return record.replace(39, 8, "0000NONE"); };
    const std::string end = withoutRadius(Record(9000, "00000EOP", 0, 9000, 0));
    GtkReference2DC plan;
    EXPECT_EQ(ReadQzfAlignment(Save(PLAN + withoutRadius(Record(0, "000CURVE", 0, 0, 0)) + end), plan),
              (QzfFaultT{QzfFaultT::Record, 2}));
    ASSERT_FALSE(ReadQzfAlignment(Save(PLAN + withoutRadius(Record(0, "STRAIGHT", 0, 0, 0)) + end), plan));
    EXPECT_EQ(plan.GetLength(), 9);
}

TEST(QzfRoadFile, ReadsAProfileInLongWords)
{
    GtkReference3DC road;
    road.SetStartChainage(100);
    ASSERT_FALSE(ReadQzfProfile(
        Save("*41....+000000000000RAMP 42....+000000000VALIGNM 43....+00000000STACOORD \r"
             "*11....+0000000000120000 71....+00000000000CURVE 72....-0000000001000000 83..10+0000000000050000 \r"
             "*11....+0000000000220000 71....+00000000PARABOLA 72....+0000000002000000 83..10+0000000000050000 \r\n"
             "*11....+0000000000320000 71....+0000000000000EOP 83..10+0000000000050000"),
        100, road.GetProfile()));
    EXPECT_NEAR(road.GetHeightAtChainage(170).value(), 50 + 1000 - std::sqrt(1000 * 1000 - 50 * 50), 1e-6);
    EXPECT_NEAR(road.GetHeightAtChainage(270).value(), 50 - 50 * 50 / 4000.0, 1e-6);
    EXPECT_FALSE(road.GetHeightAtChainage(119));
}

TEST(QzfRoadFile, SaysWhatIsWrongInWhichLineAndLeavesTheChain)
{
    using F = QzfFaultT;
    const std::string start = PLAN + Record(0, "STRAIGHT", 0, 0, 0), end = Record(9000, "00000EOP", 0, 9000, 0);
    const std::string unended = end.substr(0, end.size() - 2);
    const std::pair<std::string, F> cases[] = {{"", {F::Header, 1}},
                                               {PROFILE + end, {F::Header, 1}},
                                               {"41....+0000RAMP 42....+HZALIGNM \n" + end, {F::Header, 1}},
                                               {start + Record(9000, "0ELLIPSE", 0, 9000, 0), {F::Record, 3}},
                                               {start + Record(9000, "00000EOP", 0, 9000, 0, '2'), {F::Record, 3}},
                                               {start + end.substr(0, 96), {F::Record, 3}},
                                               {start + end.substr(0, 103) + "NaN", {F::Record, 3}},
                                               {start + unended + std::string(60, '0'), {F::Record, 3}},
                                               {start + unended + std::string(1000, ' '), {F::Record, 3}},
                                               {start + Record(0, "00000EOP", 0, 9000, 0), {F::Element, 3}},
                                               {start + end + Record(10000, "00000EOP", 0, 10000, 0), {F::Element, 4}},
                                               {PLAN + Record(0, "000CURVE", 1000, 0, 0) + end, {F::Element, 3}}};
    GtkReference2DC plan;
    for (const auto& [text, fault] : cases)
        EXPECT_EQ(ReadQzfAlignment(Save(text), plan), fault) << text;
    EXPECT_EQ(ReadQzfAlignment("missing.qzf", plan), F{F::NotOpened});
    EXPECT_TRUE(plan.IsEmpty());
}
} // namespace
} // namespace GTK
