#include "Applications/WMX/SetsOfAngles/PointList.h"
#include "Applications/WMX/SetsOfAngles/Reduction.h"
#include "Applications/WMX/SetsOfAngles/Schedule.h"
#include "Applications/WMX/SetsOfAngles/Test/Reference.h"

#include <gtest/gtest.h>
#include <numbers>

namespace {
using namespace SOA;
using namespace std::chrono_literals;
using enum MAT::SetOrderT;
constexpr double GON = std::numbers::pi / 200;

ValuesT Reading(const MeasStepT& step, std::size_t set)
{
    const auto& [hz, v, distance] = Reference::READINGS[set][step.target][step.isFace2];
    return {hz * GON, v * GON, distance == Reference::NONE ? std::nullopt : std::optional(distance)};
}

// To the end of the walk; answers its steps, as in "A1 A2"
std::string Measure(RunC& run, std::optional<std::size_t> readings = {})
{
    std::string steps;
    while (const auto step = run.GetStep()) {
        steps += {char('A' + step->target), step->isFace2 ? '2' : '1', ' '};
        if (!run.StoreMeasurement(Reading(*step, readings.value_or(step->set))))
            return "refused";
    }
    return steps;
}

RunC Learn(MAT::SetOrderT order, std::string* steps = nullptr)
{
    RunC run(order);
    std::string walked;
    for (const auto* const id : {L"A", L"B", L"C", L"D"}) {
        EXPECT_TRUE(run.AddLearnedTarget({id}));
        walked += Measure(run) + "| ";
    }
    run.EndLearning();
    walked += Measure(run);
    if (steps)
        *steps = walked;
    return run;
}

RunC MeasureAll(MAT::SetOrderT order)
{
    auto run = Learn(order);
    while (run.GetSets().size() < 4 && run.AddSet())
        Measure(run);
    return run;
}

// To 0.01 mgon and 0.01 mm
void ExpectValue(QuantityT quantity, std::optional<double> value, double expected)
{
    ASSERT_EQ(value.has_value(), expected != Reference::NONE) << "quantity " << quantity;
    if (value) {
        EXPECT_NEAR(quantity == Q_Distance ? *value : *value / GON, expected, 1e-5) << "quantity " << quantity;
    }
}

void ExpectFit(const RunC& run, const Reference::FitT& fit)
{
    const auto results = Reduce(run);
    for (const auto quantity : QUANTITIES) {
        for (std::size_t target = 0; target < 4; ++target) {
            SCOPED_TRACE(target);
            ExpectValue(quantity, results.targets[target].mean[quantity], fit.means[target][quantity]);
            ExpectValue(quantity, results.GetResidual(run, quantity, target, 3),
                        fit.residualsOfLastSet[target][quantity]);
        }
        ExpectValue(quantity, results.stdDev[quantity], fit.single[quantity]);
        ExpectValue(quantity, results.stdDevOfMean[quantity], fit.ofMean[quantity]);
    }
}

TEST(SetsRun, WalksEachOrderWhileLearningAfterwardsAndPastSkippedTargets)
{
    const struct {
        MAT::SetOrderT order;
        std::string learnt, set, afterFourSkips, missing;
    } cases[] = {
        {Alternating, "A1 A2 | B2 B1 | C1 C2 | D2 D1 | ", "A1 A2 B2 B1 C1 C2 D2 D1 ", "", "A1 A2 B2 B1 C1 C2 D2 D1 "},
        {ByTarget, "A1 A2 | B1 B2 | C1 C2 | D1 D2 | ", "A1 A2 B1 B2 C1 C2 D1 D2 ", "", "A1 A2 B1 B2 C1 C2 D1 D2 "},
        {Forward, "A1 | B1 | C1 | D1 | A2 B2 C2 D2 ", "A1 B1 C1 D1 A2 B2 C2 D2 ", "A2 B2 C2 D2 ", "A1 B1 C1 D1 "},
        {Reverse, "A1 | B1 | C1 | D1 | D2 C2 B2 A2 ", "A1 B1 C1 D1 D2 C2 B2 A2 ", "C2 B2 A2 ", "A1 B1 C1 D1 D2 "},
        {OneFace, "A1 | B1 | C1 | D1 | ", "A1 B1 C1 D1 ", "", "A1 B1 C1 D1 "}};
    for (const auto& [order, learnt, set, afterFourSkips, missing] : cases) {
        std::string steps;
        auto run = Learn(order, &steps);
        EXPECT_EQ(steps, learnt);
        run.AddSet();
        EXPECT_EQ(Measure(run), set);
        run.AddSet();
        for (int i = 0; i < 4; ++i)
            EXPECT_TRUE(run.SkipTarget());
        EXPECT_EQ(Measure(run), afterFourSkips);
        EXPECT_FALSE(Reduce(run).isReduced[Q_Hz]);
        run.AddSet();
        Measure(run);
        run.StartRemeasure();
        EXPECT_EQ(Measure(run), missing);
        EXPECT_TRUE(run.IsComplete());
    }
}

TEST(SetsRun, RefusesAFaultyReadingInEitherFace)
{
    using enum RunC::FaultT;
    auto run = Learn(ByTarget);
    run.AddSet();
    for (const double v : {1.5, 4.7}) {
        const auto step = run.GetStep();
        const std::pair<ValuesT, RunC::FaultT> cases[] = {
            {{1.0, v}, NoDistance}, {{1.0, 6.2 - v, 50.0}, WrongFace}, {{std::nullopt, v, 50.0}, NoAngles}};
        for (const auto& [reading, fault] : cases) {
            EXPECT_EQ(run.Check(reading), fault);
            EXPECT_FALSE(run.StoreMeasurement(reading));
            EXPECT_EQ(run.GetStep(), step);
        }
        EXPECT_TRUE(run.StoreMeasurement({1.0, v, 50.0}));
    }
    EXPECT_EQ(run.GetTargets()[0].observations[1].GetMean()[Q_Distance], 50);
}

TEST(SetsRun, KeepsItsLimits)
{
    RunC run(OneFace);
    for (std::size_t i = 0; i < MAX_TARGETS; ++i)
        ASSERT_TRUE(run.AddLearnedTarget({L"p" + std::to_wstring(i)}));
    EXPECT_FALSE(run.AddLearnedTarget({L"more"}));
    EXPECT_FALSE(run.AddSet());
    run.DeleteTarget(0);
    EXPECT_FALSE(run.AddLearnedTarget({L"P7"}));
    run.EndLearning();
    while (run.AddSet()) {
    }
    EXPECT_EQ(run.GetSets().size(), MAX_SETS);
    while (run.GetTargets().size() > 1)
        run.DeleteTarget(0);
    EXPECT_FALSE(run.SkipTarget());
    run.DeleteTarget(0);
    EXPECT_TRUE(run.IsLearning() && run.GetSets().empty() && !run.GetStep());
}

TEST(SetsReduction, IsTheLeastSquaresFitInEveryOrder)
{
    for (const auto order : {Alternating, ByTarget, Forward, Reverse})
        ExpectFit(MeasureAll(order), Reference::ALL);
}

TEST(SetsReduction, LeavesOutWhatIsSwitchedOff)
{
    auto withoutSet = MeasureAll(Alternating), withoutTarget = withoutSet;
    for (const auto quantity : {Q_Hz, Q_Distance}) {
        withoutSet.SwitchSet(1, quantity);
        withoutTarget.SwitchTarget(0, quantity);
    }
    ExpectFit(withoutSet, Reference::WITHOUT_SECOND_SET);
    ExpectFit(withoutTarget, Reference::WITHOUT_FIRST_TARGET);
    EXPECT_FALSE(Reduce(withoutSet).sets[1].sum[Q_Hz]);
    EXPECT_FALSE(ComputePosition({{SDI::LOCAL_GRID, {0, 0, 0}}}, withoutTarget.GetTargets()[0],
                                 Reduce(withoutTarget).targets[0]));
    double sum = 0;
    for (const auto& residuals : Reference::WITHOUT_SECOND_SET.residualsOfLastSet)
        sum += residuals[Q_Hz];
    ExpectValue(Q_Hz, Reduce(withoutSet).sets[3].sum[Q_Hz], sum);
}

TEST(SetsReduction, GivesEachTargetItsOwnDeviationsInOneFace)
{
    auto run = Learn(OneFace);
    EXPECT_FALSE(Reduce(run).targets[0].mean[Q_V]);
    for (const std::size_t set : {1, 3}) {
        run.AddSet();
        Measure(run, set);
    }
    const auto results = Reduce(run);
    for (std::size_t target = 0; target < 4; ++target) {
        for (const auto quantity : QUANTITIES) {
            ExpectValue(quantity, results.targets[target].mean[quantity], Reference::ONE_FACE[target][quantity][0]);
            ExpectValue(quantity, results.targets[target].stdDev[quantity], Reference::ONE_FACE[target][quantity][1]);
        }
    }
}

// 500 m at a zenith angle of 95 gon: 498.4587 m level and 39.2295 m up. Curvature and refraction take 0.0029 m off the
// one and add 0.0169 m to the other; 400 ppm make 498.6552 m, or 352.6025 m along each axis.
TEST(SetsReduction, ComputesPointsInAllQuadrants)
{
    const StationT station{{SDI::LOCAL_GRID, {2000, 1000, 100}}, 1.55, 30 * GON, {0.13, 400}};
    TargetT target;
    target.settings.emplace().reflectorHeight = 2;
    for (const auto& [hz, east, north] : {std::tuple(20, 1, 1), {120, 1, -1}, {220, -1, -1}, {320, -1, 1}}) {
        const auto point = ComputePosition(station, target, {{0.0, 95 * GON, 500.0}, hz * GON, {}}).value();
        EXPECT_NEAR(point.GetEast(), 1000 + east * 352.6025, 1e-4);
        EXPECT_NEAR(point.GetNorth(), 2000 + north * 352.6025, 1e-4);
        EXPECT_NEAR(point.GetHeight(), 138.7965, 1e-4);
    }
}

TEST(SetsSchedule, CountsInWholeSeconds)
{
    constexpr double DAY = 61400;
    const ScheduleT morning{ToSeconds(DAY + 8.0 / 24), ToSeconds(DAY + 12.0 / 24), ToSeconds(1.0 / 24)};
    EXPECT_EQ(morning.CountCycles(), 5);
    EXPECT_EQ(morning.CountPassed(morning.start - 1s), 0);
    EXPECT_EQ(morning.CountPassed(morning.start + 90min), 2);
    EXPECT_EQ(morning.CountPassed(morning.end + 24h), 5);
    EXPECT_EQ((ScheduleT{0s, 24h * 365 * 50, 1s}.CountCycles()), 1'576'800'001);
}

TEST(SetsPointList, BeginsBehindTheLargestGap)
{
    std::vector<PointInfoT> points{{L"nowhere"}};
    for (const int degrees : {100, 350, 10})
        points.push_back({.PointId = std::to_wstring(degrees), .HzDirection = degrees * std::numbers::pi / 180});
    SortByDirection(points);
    StringC order;
    for (const auto& point : points)
        order += point.PointId + L' ';
    EXPECT_EQ(order, L"350 10 100 nowhere ");
}
} // namespace
