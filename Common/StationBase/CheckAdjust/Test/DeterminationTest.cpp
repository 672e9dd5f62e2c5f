#include "Common/StationBase/CheckAdjust/AdjustmentReminder.h"
#include "Common/StationBase/CheckAdjust/Config.h"
#include "Common/StationBase/CheckAdjust/Procedures.h"
#include "NimboCore/System/NimboSystemController.h"
#include "Registry/Messages.h"
#include "Unitswap/Unit.h"

#include <cmath>
#include <gtest/gtest.h>
#include <numbers>

namespace {
using namespace WBL;
using SetT = NSC::CalibrationT;
constexpr double GON = std::numbers::pi / 200, MGON = GON / 1000;

// In mgon
SetT Set(std::initializer_list<std::pair<double SetT::*, double>> values)
{
    SetT set{};
    for (const auto& [member, value] : values)
        set.*member = value * MGON;
    return set;
}

// The expected values are Python's statistics.mean and statistics.stdev / sqrt(n).
TEST(Determination, GivesTheMeanAndItsDeviation)
{
    const struct {
        std::vector<double> values;
        double mean, stdDev;
    } cases[] = {{{}, 0, 0},
                 {{3.1}, 3.1, 0},
                 {{3.1, 4.2, 2.5, 3.9, 3.0}, 3.34, 0.310805},
                 {{-12.0, -9.5, -14.1}, -11.866667, 1.329578}};
    for (const auto& [values, mean, stdDev] : cases) {
        DeterminationC determination;
        for (const double value : values)
            determination.AddSet(Set({{&SetT::dVIndex, value}}));
        EXPECT_NEAR(determination.GetErrorAvg(ERR_VIndex) / MGON, mean, 1e-5);
        EXPECT_NEAR(determination.GetErrorStdDev(ERR_VIndex) / MGON, stdDev, 1e-5);
    }
}

TEST(Determination, JoinsTheHalvesOfTargetRecognitionAndKeepsThemToo)
{
    DeterminationC determination(GetProcedure(MODE_Combined).GetErrors(true), 20);
    determination.AddSet(Set({{&SetT::dQtkHz1, -4}, {&SetT::dQtkHz2, 3}, {&SetT::dQtkV1, 5}, {&SetT::dQtkV2, -7}}));
    determination.AddSet(Set({{&SetT::dQtkHz1, -2}, {&SetT::dQtkHz2, -1}, {&SetT::dQtkV1, 5}, {&SetT::dQtkV2, -9}}));
    const auto after = determination.ApplyTo({});
    EXPECT_NEAR(after.GetHorizontalQTKError() / MGON, 2, 1e-9);
    EXPECT_NEAR(after.m_HorizontalQTK.m_dStdDev / MGON, 1, 1e-9) << "of 3.5 and 1.5";
    EXPECT_NEAR(after.GetVerticalQTKError() / MGON, 6.5, 1e-9);
    EXPECT_NEAR(after.m_dQTKHz1 / MGON, -3, 1e-9);
    EXPECT_NEAR(after.m_dQTKHz2 / MGON, 1, 1e-9);
    EXPECT_NEAR(after.m_dQTKV1 / MGON, 5, 1e-9);
    EXPECT_NEAR(after.m_dQTKV2 / MGON, -8, 1e-9);

    determination.ToggleUse(ERR_QtkV);
    determination.ToggleUse(ERR_CompCross);
    EXPECT_EQ(determination.GetUsedErrors(), (std::vector{ERR_VIndex, ERR_HzCollimation}));
    EXPECT_EQ(determination.ApplyTo({}).m_dQTKHz1, 0);
}

TEST(Determination, TakesTheTemperaturesThatCouldBeRead)
{
    const struct {
        std::optional<double> first, last, mean;
        bool hasChanged;
    } cases[] = {{20, 20.8, 20.4, false}, {20, 19.19, 19.595, true}, {{}, 25, 25, false}, {-3, {}, -3, false}, {}};
    for (const auto& [first, last, mean, hasChanged] : cases) {
        DeterminationC determination({ERR_TiltAxis}, first);
        determination.Finish({}, last);
        EXPECT_EQ(determination.HasTemperatureChanged(), hasChanged);
        EXPECT_DOUBLE_EQ(determination.ApplyTo({}).m_TiltingAxis.m_dTemperature, mean.value_or(HUGE_VAL));
    }
}

TEST(AdjustmentProcedures, AllowSightsUpToTheirBounds)
{
    const struct {
        AdjustModeT mode;
        double from, to;
    } cases[] = {
        {MODE_Combined, 1.413716694115407, 1.7278759594743862},  {MODE_Combined, 4.5553093477052, 4.869468613064179},
        {MODE_TiltAxis, 0.4712388980384689, 1.0995574287564276}, {MODE_TiltAxis, 2.0420352248333655, 2.670353755551324},
        {MODE_TiltAxis, 3.612831551628262, 4.241150082346221},   {MODE_TiltAxis, 5.183627878423159, 5.811946409141117}};
    for (const auto& [mode, from, to] : cases) {
        const auto& procedure = GetProcedure(mode);
        EXPECT_TRUE(procedure.AllowsSight(from) && procedure.AllowsSight(to)) << from;
        EXPECT_FALSE(procedure.AllowsSight(from - 1e-9) || procedure.AllowsSight(to + 1e-9)) << from;
    }
}

TEST(AdjustmentProcedures, TheFirstBrokenLimitDecides)
{
    const struct {
        AdjustModeT mode;
        bool withQtk;
        SetT set;
        unsigned long message;
    } cases[] = {
        {MODE_Combined, true, Set({{&SetT::dVIndex, -100}, {&SetT::dQtkV1, 70}, {&SetT::dQtkV2, -30}}), 0},
        {MODE_Combined, true, Set({{&SetT::dVIndex, 102}, {&SetT::dCompTransversal, -127}}),
         MSG::CompensatorIndexTooLarge.number},
        {MODE_Combined, true, Set({{&SetT::dVIndex, -100.001}, {&SetT::dHzCollimation, 500}}),
         MSG::VIndexTooLarge.number},
        {MODE_Combined, true, Set({{&SetT::dHzCollimation, 100.001}, {&SetT::dQtkHz1, 200}}),
         MSG::HzCollimationTooLarge.number},
        {MODE_Combined, true, Set({{&SetT::dQtkHz1, 70}, {&SetT::dQtkHz2, -30.001}}),
         MSG::QtkCollimationTooLarge.number},
        {MODE_Combined, false, Set({{&SetT::dQtkHz1, 200}, {&SetT::dTiltingAxis, 200}}), 0},
        {MODE_Combined, false, Set({{&SetT::dHzCollimation, NAN}}), MSG::HzCollimationTooLarge.number},
        {MODE_TiltAxis, true, Set({{&SetT::dTiltingAxis, 100}, {&SetT::dVIndex, 200}, {&SetT::dQtkV1, 200}}), 0},
        {MODE_TiltAxis, false, Set({{&SetT::dTiltingAxis, -100.001}}), MSG::TiltingAxisTooLarge.number},
        {MODE_Compensator, false, Set({{&SetT::dCompLongitudinal, HUGE_VAL}}), MSG::CompensatorIndexTooLarge.number}};
    for (const auto& each : cases) {
        const auto limit = FindBrokenLimit(each.set, GetProcedure(each.mode).GetErrors(each.withQtk));
        EXPECT_EQ(limit ? limit->message.number : 0, each.message) << &each - cases;
    }
}

TEST(AdjustmentProcedures, TheHzCollimationIsFreshForAnHour)
{
    NCF::CalibrationConfigC calibration;
    calibration.m_HzCollimation.m_Date.m_dMjd = 60000;
    EXPECT_FALSE(IsHzCollimationStale(calibration, {60000 + 1.0 / 24}));
    EXPECT_TRUE(IsHzCollimationStale(calibration, {60000 + 3601.0 / 86400}));
}

double Noon(int year, int month, int day)
{
    return Unit::GetMjd(year, month, day, 12, 0, 0);
}

NCF::CalibrationConfigC DeterminedIn2040()
{
    DeterminationC all(GetInstrumentErrors(true), 20);
    all.Finish({Noon(2040, 1, 1)}, 20);
    return all.ApplyTo({});
}

TEST(AdjustmentReminder, IsDueOnTheDayAndNotBefore)
{
    const struct {
        RemindAfterT interval;
        double determined, due;
    } cases[] = {{REMIND_TwoWeeks, Noon(2025, 12, 25), Noon(2026, 1, 8)},
                 {REMIND_OneMonth, Noon(2025, 12, 15), Noon(2026, 1, 15)},
                 {REMIND_OneMonth, Noon(2024, 1, 31), Noon(2024, 2, 29)},
                 {REMIND_ThreeMonths, Noon(2025, 10, 31), Noon(2026, 1, 31)},
                 {REMIND_SixMonths, Noon(2025, 8, 31), Noon(2026, 2, 28)},
                 {REMIND_TwelveMonths, Noon(2024, 2, 29), Noon(2025, 2, 28)}};
    for (const auto& [interval, determined, due] : cases) {
        auto calibration = DeterminedIn2040();
        calibration.m_TiltingAxis.m_Date.m_dMjd = determined;
        EXPECT_TRUE(IsAdjustmentDue(calibration, true, *FindInterval(interval), {due})) << due;
        EXPECT_FALSE(IsAdjustmentDue(calibration, true, *FindInterval(interval), {due - 1.0 / 86400})) << due;
    }
    EXPECT_FALSE(FindInterval(REMIND_Never) || FindInterval(static_cast<RemindAfterT>(5)));
}

TEST(AdjustmentReminder, CountsTargetRecognitionOnlyWhereItIsFitted)
{
    auto calibration = DeterminedIn2040();
    calibration.m_VerticalQTK.m_Date.m_dMjd = Noon(2020, 1, 1);
    EXPECT_TRUE(IsAdjustmentDue(calibration, true, *FindInterval(REMIND_OneMonth), {Noon(2040, 1, 2)}));
    EXPECT_FALSE(IsAdjustmentDue(calibration, false, *FindInterval(REMIND_OneMonth), {Noon(2040, 1, 2)}));
}
} // namespace
