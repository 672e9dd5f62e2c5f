#include "Screenkit/Controls/EditUnits.h"
#include "Screenkit/Controls/NumberFormat.h"
#include "Screenkit/Test/TestDesktop.h"

#include <numbers>

using namespace GUI;

namespace {
constexpr double PI = std::numbers::pi;
constexpr double GON = PI / 200;
constexpr double NaN = std::numeric_limits<double>::quiet_NaN();

// The user's settings are the defaults again after each test.
class FormatTest : public testing::Test {
protected:
    ~FormatTest() override
    {
        m_oConfig.SetUnitDistance(UnitDistanceC::Metre);
        m_oConfig.SetUnitAngle(UnitAngleC::Gon);
        m_oConfig.SetDecimalPlacesDistance(3);
        m_oConfig.SetDecimalPlacesAngle(4);
        m_oConfig.SetResolutionAngle(ConfigC::Sec1);
        m_oConfig.SetFormatAngleVert(ConfigC::ZenithAngle);
        m_oConfig.SetFormatAngleHoriz(ConfigC::NorthAzimuth);
        m_oConfig.SetFormatDate(ConfigC::DayMonthYear);
        m_oConfig.SetFormatTime(ConfigC::Hours24);
        m_oConfig.SetFormatGrade(ConfigC::RatioHV);
    }
    ConfigC& m_oConfig = *ConfigC::Instance();
};

template <class C>
StringC Shown(double value)
{
    C input;
    input.SetValueStd(value);
    return input.GetString();
}

// What a typed text means; NaN: refused
template <class C>
double Typed(const StringC& text)
{
    C input;
    input.SetEmpty();
    input.SetEmptyAllowed(true);
    input.BeginEdit(true);
    for (const wchar_t key : text)
        input.OnKeyPress(key, true);
    input.EndEdit();
    return input.GetValueStd();
}
} // namespace

TEST_F(FormatTest, DistancesFollowTheUser)
{
    struct CaseT {
        UnitDistanceC::UnitT unit;
        double metres;
        const wchar_t* shown;
    };
    for (const CaseT& c : {CaseT{UnitDistanceC::Metre, 1.0005, L"1.001 m"},
                           {UnitDistanceC::Metre, -0.0004, L"0.000 m"},
                           {UnitDistanceC::Metre, NaN, L"-----"},
                           {UnitDistanceC::IntFoot, 0.3048, L"1.000 fi"},
                           {UnitDistanceC::USFoot, 1200, L"3937.000 ft"},
                           {UnitDistanceC::IntFootInch, 0.3048 * (12 + (3 + 5.0 / 16) / 12), L"12' 03 5/16\""},
                           {UnitDistanceC::IntFootInch, 0.3048 * 0.99999, L"1' 00\""},
                           {UnitDistanceC::Kilometre, 1234.567, L"1.234567 km"}})
    {
        m_oConfig.SetUnitDistance(c.unit);
        EXPECT_EQ(EditDistanceCtrlC::Value2String(c.metres, true), c.shown);
    }
}

TEST_F(FormatTest, ALeastLengthIsEnoughWhenItIsTypedAsShown)
{
    struct CaseT {
        UnitDistanceC::UnitT unit;
        unsigned char decimals;
        double metres;
        const wchar_t* shown;
    };
    for (const CaseT& c : {CaseT{UnitDistanceC::Metre, 3, 37.1231, L"37.124 m"},
                           {UnitDistanceC::Metre, 2, 37.1231, L"37.13 m"},
                           {UnitDistanceC::Metre, 0, 37.1231, L"38 m"},
                           {UnitDistanceC::Metre, 3, 50, L"50.000 m"},
                           {UnitDistanceC::Kilometre, 3, 37.1231, L"0.037124 km"},
                           {UnitDistanceC::IntFoot, 3, 0.3048 * 50, L"50.000 fi"},
                           {UnitDistanceC::IntFoot, 2, 0.3048 * 50.001, L"50.01 fi"},
                           {UnitDistanceC::IntFootInch, 3, 0.3048 * 50.001, L"50' 00 1/16\""}})
    {
        m_oConfig.SetUnitDistance(c.unit);
        m_oConfig.SetDecimalPlacesDistance(c.decimals);
        EXPECT_EQ(LeastLengthText(c.metres), c.shown);
    }
}

TEST_F(FormatTest, ANumberWithoutRoomLosesItsLastFiguresFirst)
{
    using TextsT = std::vector<StringC>;
    EXPECT_EQ(ShorterTexts(L"112' 03 9/16\""), (TextsT{L"112' 04\"", L"112'"}));
    EXPECT_EQ(ShorterTexts(L"-9' 11 15/16\""), (TextsT{L"-10' 00\"", L"-10'"}));
    EXPECT_EQ(ShorterTexts(L"-12.96 m"), (TextsT{L"-13.0 m", L"-13 m"}));
    EXPECT_EQ(ShorterTexts(L"1' 03 9/16\"\xE005"), (TextsT{L"1' 04\"\xE005", L"1'\xE005"})); // with a mark behind it
    EXPECT_EQ(ShorterTexts(L"1234+56.789"), TextsT{});
    EXPECT_EQ(ShorterTexts(L"28.12.2026"), TextsT{});
}

TEST_F(FormatTest, ChainagesAreReadAsTheyAreWritten)
{
    struct CaseT {
        EditDistanceCtrlC::DisplayFormatT format;
        double metres;
        const wchar_t* shown;
    };
    for (const CaseT& c : {CaseT{EditDistanceCtrlC::DF_Station10, 123456.789, L"12345+6.789"},
                           {EditDistanceCtrlC::DF_Station100, 123456.789, L"1234+56.789"},
                           {EditDistanceCtrlC::DF_Station1000, 123456.789, L"123+456.789"},
                           {EditDistanceCtrlC::DF_StationKm, 123456.789, L"+123+456.789"},
                           {EditDistanceCtrlC::DF_StationKm, -456.789, L"-0+456.789"},
                           {EditDistanceCtrlC::DF_Pegs, 1234.567, L"61+14.567"},
                           {EditDistanceCtrlC::DF_Pegs, 39.9999, L"2+0.000"}})
    {
        EXPECT_EQ(EditDistanceCtrlC::Value2String(c.metres, false, c.format), c.shown);
        EditDistanceCtrlC input;
        input.SetDistanceDisplayFormat(c.format);
        input.BeginEdit(true);
        for (const wchar_t key : StringC(c.shown))
            input.OnKeyPress(key, true);
        EXPECT_TRUE(input.EndEdit()) << UTL::ToUtf8(c.shown);
        EXPECT_NEAR(input.GetValueStd(), c.metres, 0.0006);
    }
}

// As the id of the next point does
TEST_F(FormatTest, WhatIsTypedCountsAlsoWhenAnotherValueHasComeMeanwhile)
{
    struct CaseT {
        StringC keys;
        StringC stays;
    };
    for (const auto& [keys, stays] : {CaseT{L"P", L"P"}, {L"X", L"X"}, {{KEY_ENTER}, L"P1"}, {{KEY_CE}, L""}}) {
        EditStringCtrlC input;
        input.SetEmptyAllowed(true);
        input.SetString(L"P");
        for (const wchar_t key : keys)
            input.OnKeyPress(key, true);
        input.SetString(L"P1");
        EXPECT_TRUE(input.EndEdit());
        EXPECT_EQ(input.GetString(), stays);
    }
}

TEST_F(FormatTest, TablesGetRightAlignedDistancesWithALimit)
{
    EXPECT_EQ(EditDistanceCtrlC::Value2String(1.5, 0.0, 8), L"   1.500");
    EXPECT_EQ(EditDistanceCtrlC::Value2String(-1000.5, 999.0, 8), L"   -----");
}

TEST_F(FormatTest, AnglesFollowTheUser)
{
    EXPECT_EQ(Shown<EditAngleHzCtrlC>(399.99996 * GON), L"0.0000 g");
    EXPECT_EQ(Shown<EditAngleHzCtrlC>(-100 * GON), L"300.0000 g");
    EXPECT_EQ(EditAngleCtrlC::Value2String(123.45678 * GON, 6, false), L"123.46");
    m_oConfig.SetUnitAngle(UnitAngleC::DegMinSec);
    EXPECT_EQ(Shown<EditAngleCtrlC>((59 + 59.0 / 60 + 59.7 / 3600) * PI / 180), L"60°00'00\"");
    m_oConfig.SetResolutionAngle(ConfigC::Sec5);
    EXPECT_EQ(Shown<EditAngleCtrlC>((123 + 4.0 / 60 + 7.0 / 3600) * PI / 180), L"123°04'05\"");
}

TEST_F(FormatTest, TypedAnglesAreUnderstood)
{
    EXPECT_NEAR(Typed<EditAngleHzCtrlC>(L"100,5"), 100.5 * GON, 1e-12);
    EXPECT_TRUE(std::isnan(Typed<EditAngleHzCtrlC>(L"400.1")));
    m_oConfig.SetUnitAngle(UnitAngleC::DegMinSec);
    EXPECT_NEAR(Typed<EditAngleHzCtrlC>(L"123.0405"), (123 + 4.0 / 60 + 5.0 / 3600) * PI / 180, 1e-12);
    EXPECT_NEAR(Typed<EditAngleHzCtrlC>(L"123°04'05\""), (123 + 4.0 / 60 + 5.0 / 3600) * PI / 180, 1e-12);
    EXPECT_TRUE(std::isnan(Typed<EditAngleHzCtrlC>(L"10.75")));
}

TEST_F(FormatTest, BearingsOfAllQuadrantsAreReadAsTheyAreWritten)
{
    m_oConfig.SetFormatAngleHoriz(ConfigC::Bearing);
    const std::pair<double, const wchar_t*> cases[] = {
        {50, L"N 50.0000 E"}, {150, L"S 50.0000 E"}, {250, L"S 50.0000 W"}, {350, L"N 50.0000 W"}};
    for (const auto& [gon, text] : cases) {
        EXPECT_EQ(Shown<EditBearingCtrlC>(gon * GON), text);
        EXPECT_NEAR(Typed<EditBearingCtrlC>(text), gon * GON, 1e-9);
    }
    EXPECT_TRUE(std::isnan(Typed<EditBearingCtrlC>(L"N 101 E")));
}

TEST_F(FormatTest, AzimuthsCountTheUsersWay)
{
    m_oConfig.SetFormatAngleHoriz(ConfigC::SouthAzimuth);
    EXPECT_EQ(Shown<EditBearingCtrlC>(50 * GON), L"250.0000 g");
    EXPECT_NEAR(Typed<EditBearingCtrlC>(L"250"), 50 * GON, 1e-9);
    m_oConfig.SetFormatAngleHoriz(ConfigC::NorthAnticlockwise);
    EXPECT_EQ(Shown<EditBearingCtrlC>(50 * GON), L"350.0000 g");
    EXPECT_NEAR(Typed<EditBearingCtrlC>(L"350"), 50 * GON, 1e-9);
}

TEST_F(FormatTest, ElevationsComeFromZenithAnglesOfBothFaces)
{
    m_oConfig.SetFormatAngleVert(ConfigC::ElevationAngle);
    EXPECT_EQ(Shown<EditAngleVCtrlC>(90 * GON), L"10.0000 g");
    EXPECT_EQ(Shown<EditAngleVCtrlC>(310 * GON), L"10.0000 g");
    EXPECT_NEAR(Typed<EditAngleVCtrlC>(L"10"), 90 * GON, 1e-12);
    m_oConfig.SetFormatAngleVert(ConfigC::ElevationPercent);
    EXPECT_EQ(Shown<EditAngleVCtrlC>(50 * GON), L"100.00%");
    EXPECT_EQ(Shown<EditAngleVCtrlC>(10 * GON), L"--.--%");
}

TEST_F(FormatTest, GradesAreRatiosOrPercent)
{
    const double grade = std::atan(0.5);
    EXPECT_EQ(EditGradeCtrlC::Value2String(grade, ConfigC::RatioHV), L"1:2.000");
    EXPECT_EQ(EditGradeCtrlC::Value2String(-grade, ConfigC::RatioVH), L"-1:0.500");
    EXPECT_EQ(EditGradeCtrlC::Value2String(grade, ConfigC::GradePercent), L"50.00%");
    for (const double none : {PI / 2, double(INFINITY), double(NAN)})
        for (const auto format : {ConfigC::RatioHV, ConfigC::RatioVH, ConfigC::GradePercent})
            EXPECT_EQ(EditGradeCtrlC::Value2String(none, format), L"-----");
    for (const wchar_t* const text : {L"1:2", L"2", L"50%"})
        EXPECT_NEAR(Typed<EditGradeCtrlC>(text), grade, 1e-12);
    EXPECT_EQ(Typed<EditGradeCtrlC>(L"0:1"), 0);

    // An upright one is refused, however it is typed.
    for (const wchar_t* const text : {L"1:0", L"0", L"-2:0"})
        EXPECT_TRUE(std::isnan(Typed<EditGradeCtrlC>(text))) << text;
    m_oConfig.SetFormatGrade(ConfigC::RatioVH);
    EXPECT_TRUE(std::isnan(Typed<EditGradeCtrlC>(L"0:1")));
    EXPECT_EQ(Typed<EditGradeCtrlC>(L"1:0"), 0);

    // An angle from the horizon falls below it, and is none beyond the upright.
    m_oConfig.SetFormatGrade(ConfigC::GradeAngle);
    EXPECT_EQ(Shown<EditGradeCtrlC>(Typed<EditGradeCtrlC>(L"-3")), L"-3.0000 g");
    for (const wchar_t* const text : {L"100", L"103", L"397"})
        EXPECT_TRUE(std::isnan(Typed<EditGradeCtrlC>(text))) << text;
}

TEST_F(FormatTest, GradesMayBeHeldAsZenithAngles)
{
    const double uphill = std::atan2(2, 1);
    EXPECT_EQ(EditZenithGradeCtrlC().GetString(), L"0:1");
    EXPECT_EQ(EditZenithGradeCtrlC::Value2String(uphill, ConfigC::RatioHV), L"1:2.000");
    EXPECT_EQ(EditZenithGradeCtrlC::Value2String(PI - uphill, ConfigC::GradePercent), L"-50.00%");
    for (const auto* const text : {L"1:2", L"2", L"50%"})
        EXPECT_NEAR(Typed<EditZenithGradeCtrlC>(text), uphill, 1e-12) << text;
    EXPECT_NEAR(Typed<EditZenithGradeCtrlC>(L"-1:2"), PI - uphill, 1e-12);
}

TEST_F(FormatTest, DatesAndTimesAreRightToTheSecond)
{
    const double mjd = 60310 + (14 * 3600 + 30 * 60 + 5) / 86400.0; // 1 January 2024
    EXPECT_EQ(EditTimeCtrlC::Time2String(mjd, false), L"14:30:05");
    EXPECT_EQ(EditDateCtrlC::Date2String(mjd, false), L"01.01.24");
    m_oConfig.SetFormatTime(ConfigC::Hours12);
    m_oConfig.SetFormatDate(ConfigC::YearMonthDay);
    EXPECT_EQ(EditTimeCtrlC::Time2String(60310 + 0.25 / 24, true), L"12:15:00.00 AM");
    EXPECT_EQ(EditDateCtrlC::Date2String(mjd, true), L"2024-01-01");
    EXPECT_EQ(EditTimeCtrlC::Time2String(0, false), L"-----");

    EXPECT_EQ(Typed<EditDateCtrlC>(L"2024-02-29"), 60369);
    EXPECT_EQ(Typed<EditDateCtrlC>(L"240229"), 60369);
    EXPECT_TRUE(std::isnan(Typed<EditDateCtrlC>(L"2023-02-29")));
    EXPECT_NEAR(Typed<EditTimeCtrlC>(L"2:30 PM"), 14.5 / 24, 1e-9);
    EXPECT_NEAR(Typed<EditTimeCtrlC>(L"1430"), 14.5 / 24, 1e-9);
    EXPECT_TRUE(std::isnan(Typed<EditTimeCtrlC>(L"24:00")));
}

// The bound may have more digits than can be typed. What is kept must lie within it.
TEST_F(FormatTest, WhoTypesABoundAsItIsShownGetsTheBound)
{
    constexpr double REFUSED = -1;
    struct CaseT {
        UnitDistanceC::UnitT unit;
        double min, max;
        const wchar_t* typed;
        double metres;
    };
    for (const CaseT& c : {CaseT{UnitDistanceC::IntFoot, 0.001, 1000, L"0.003", 0.001},
                           {UnitDistanceC::IntFoot, 0.001, 1000, L"3280.840", 1000},
                           {UnitDistanceC::IntFootInch, 0.01, 1000, L"0 6/16", 0.01},
                           {UnitDistanceC::Metre, 0, 1, L"-0.0004", 0},
                           {UnitDistanceC::Metre, 0.0001, 1, L"0", 0}, // for the program to refuse
                           {UnitDistanceC::Metre, 0.001, 1, L"0.0012", 0.0012},
                           {UnitDistanceC::Metre, 0.001, 1, L"1.001", REFUSED},
                           {UnitDistanceC::Metre, NaN, 0.5, L"-7", -7},
                           {UnitDistanceC::Metre, -INFINITY, NaN, L"7", 7}})
    {
        m_oConfig.SetUnitDistance(c.unit);
        EditDistanceCtrlC input;
        input.SetEmpty();
        input.SetRangeStd(c.min, c.max);
        input.BeginEdit(true);
        for (const wchar_t key : StringC(c.typed))
            input.OnKeyPress(key, true);
        EXPECT_EQ(input.EndEdit() ? input.GetValueStd() : REFUSED, c.metres) << UTL::ToUtf8(c.typed);
    }
}

TEST_F(FormatTest, RangesMayBeGivenAsShown)
{
    m_oConfig.SetFormatGrade(ConfigC::GradePercent);
    EditGradeCtrlC grade;
    grade.SetRange(-100, 100);
    grade.SetValueStd(1);
    EXPECT_EQ(grade.Validate(), InputValidationC::VR_Invalid);
    EditFractionCtrlC ratio;
    ratio.SetUnit(EditFractionCtrlC::Percent);
    ratio.SetRange(0, 50);
    ratio.SetValueStd(0.5);
    EXPECT_EQ(ratio.Validate(), InputValidationC::VR_Valid);
    EXPECT_EQ(ratio.GetString(), L"50.00%");
}
