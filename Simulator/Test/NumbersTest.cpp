// A surveyor carries numbers from screen to screen, to the field book and to the office. In each unit, format and face
// they mean the same place everywhere.
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Registry/Commands.h"
#include "Screenkit/Controls/EditUnits.h"

#include <fstream>
#include <regex>

namespace {
using namespace GUI;
using DistanceT = UnitDistanceC::UnitT;
using AngleT = UnitAngleC::UnitT;

constexpr double MILLIMETRE = 0.001;
constexpr float POLE = 1.6F;

struct PlaceT {
    double east, north, height;
};
constexpr PlaceT STATION{350000.1234, 5250000.4567, 400.7891};

struct UserT {
    const char* name;
    DistanceT distance;
    AngleT angle;
    ConfigC::FormatAngleHorizT azimuth;
    ConfigC::FormatAngleVertT vertical;
    bool isFace2;

    // The point from the station
    double east, north;
};

class Numbers : public TestMeasuringC, public testing::WithParamInterface<UserT> {
protected:
    Numbers() { m_iPace = 4; }

    void SetUp() override
    {
        TestMeasuringC::SetUp();
        SetStation(STATION.east, STATION.north, STATION.height, 1.5F, 37);
        Change<WPI::MeasConfigC>([](auto& config) { config.SetReflectorHeight(POLE, MeasT::DS_Entered); });
        AddPoint(L"ST", STATION.east, STATION.north, STATION.height);
        Do([] {
            auto& config = *ConfigC::Instance();
            config.SetUnitDistance(GetParam().distance);
            config.SetDecimalPlacesDistance(3);
            config.SetUnitAngle(GetParam().angle);
            config.SetDecimalPlacesAngle(4);
            config.SetResolutionAngle(ConfigC::Sec1);
            config.SetFormatAngleHoriz(GetParam().azimuth);
            config.SetFormatAngleVert(GetParam().vertical);
        });
    }

    static PlaceT GetPlace()
    {
        return {STATION.east + GetParam().east, STATION.north + GetParam().north, STATION.height + 0.987};
    }

    static void AimAtPoint()
    {
        const auto [east, north, height] = GetPlace();
        AimAt(east, north, height + POLE, GetParam().isFace2);
    }

    // From the main menu
    static void Open(std::initializer_list<const wchar_t*> menus, const StringC& expected)
    {
        for (const auto* const menu : menus) {
            Expect(menu);
            TestScreen::Tap(StringC(menu));
        }
        Expect(expected);
    }

    static void LeaveProgram()
    {
        Press({KEY_SHIFT, KEY_F6}, L"Programs");
        Press({KEY_ESC}, L"Main Menu");
    }

    // What stands beside the label, as one types it: without its unit
    static StringC Read(const StringC& label)
    {
        StringC text;
        Await(
            [&](const auto& screen) {
                text = TestScreen::ValueOf(screen, label);
                return text.find_first_of(L"0123456789") != text.npos;
            },
            label);
        for (const StringC& unit :
             {L" " + UnitDistanceC::GetUnitAbbreviation(), L" " + UnitAngleC::GetUnitAbbreviation(), StringC(L"%")})
            if (unit.size() > 1 && text.ends_with(unit))
                return text.substr(0, text.size() - unit.size());
        return text.ends_with(L"%") || (text.ends_with(L"°")) ? text.substr(0, text.size() - 1) : text;
    }

    // What a line of lengths takes the text for
    static double ToMetres(const StringC& text)
    {
        EditDistanceCtrlC input;
        input.SetEmpty();
        input.BeginEdit(true);
        for (const wchar_t key : text.substr(0, text.find_first_of(L"kmf")))
            input.OnKeyPress(key, true);
        EXPECT_TRUE(input.EndEdit());
        return input.GetValueStd();
    }

    static StringC AzimuthLabel() { return GetParam().azimuth == ConfigC::Bearing ? L"Bearing" : L"Azimuth"; }

    static void ExpectThere(const StringC& id, bool withHeight = true)
    {
        SDI::PositionC position;
        const bool isFound = Do([&] {
            return ABL::TransactionManagerC::RunRead([&] {
                const auto point = ABL::DBCommonFunctionsC::GetMain(id, ABL::AppSystemInfoC::GetMeasJobDatabase(false));
                return !point.IsNull() && (position = point->GetPosition(), true);
            });
        });
        ASSERT_TRUE(isFound) << UTL::ToUtf8(id);
        const auto [east, north, height] = GetPlace();
        EXPECT_NEAR(position.GetEast(), east, MILLIMETRE) << UTL::ToUtf8(id);
        EXPECT_NEAR(position.GetNorth(), north, MILLIMETRE) << UTL::ToUtf8(id);
        if (withHeight) {
            EXPECT_NEAR(position.GetHeight(), height, MILLIMETRE) << UTL::ToUtf8(id);
        }
    }

    // What is read on one screen and typed on another
    struct SightT {
        StringC azimuth, vertical, distance;
    };

    PointT MeasureInSurvey(SightT& sight)
    {
        Open({L"Survey"}, L"Survey Begin");
        Press({KEY_F1}, L"Survey: ");
        AimAtPoint();
        const auto point = Measure();
        ExpectThere(point.id);
        sight.vertical = Read(L"V");
        AimAt(STATION.east + 5, STATION.north - 20, STATION.height + 1, GetParam().isFace2);
        Press({KEY_SHIFT, KEY_F6}, L"Main Menu");
        return point;
    }

    static void TypeAsAnotherPoint(const StringC& id)
    {
        Open({L"Manage", L"Data"}, L"Data: Site");
        TestScreen::Tap(id);
        Press({KEY_F3}, L"Easting");
        const StringC coordinates[] = {Read(L"Easting"), Read(L"Northing"), Read(L"Ortho Height")};
        Press({KEY_ESC}, L"Data: Site");
        Press({KEY_F2}, L"Easting");
        Enter(L"TYPED");
        for (const auto& coordinate : coordinates) {
            HostC::Press({KEY_DOWN});
            Enter(coordinate);
        }
        Press({KEY_F1}, L"Data: Site");
        ExpectThere(L"TYPED");
        HostC::Press({KEY_ESC});
        Press({KEY_ESC}, L"Main Menu");
    }

    // The sight to the point, and a point from that
    static void ComputeThereAndBack(const StringC& id, SightT& sight)
    {
        Open({L"Programs", L"COGO"}, L"COGO Begin");
        Press({KEY_F1}, L"COGO Main Menu");
        TestScreen::Tap(L"Inverse");
        Expect(L"Inverse Pt to Pt");
        TestScreen::Tap(L"Inverse Pt to Pt");
        Expect(L"From");
        Enter(L"ST");
        HostC::Press({KEY_DOWN});
        Enter(id);
        sight.azimuth = Read(AzimuthLabel());
        sight.distance = Read(L"HDist-Grid");
        HostC::Press({KEY_ESC});
        Press({KEY_ESC}, L"COGO Main Menu");
        TestScreen::Tap(L"Traverse");
        Expect(L"From");
        HostC::Press({KEY_DOWN});
        Enter(L"ST");
        HostC::Press({KEY_DOWN});
        Enter(sight.azimuth);
        HostC::Press({KEY_DOWN});
        Enter(sight.distance);
        Press({KEY_F1}, L"Traverse Result");
        Enter(L"POLAR");
        Press({KEY_F1}, L"has been stored");
        ExpectThere(L"POLAR", false);
        LeaveProgram();
    }

    static void TurnTo(const SightT& sight, const MeasT& measured)
    {
        Open({L"Tools", L"Positioning Hz/V"}, L"Absolute");
        Read(L"V-Angle");
        Enter(sight.azimuth);
        HostC::Press({KEY_DOWN});
        Enter(sight.vertical);
        Press({KEY_F1}, L"Tools");
        HostC::Press({KEY_ESC});
        const auto telescope = SEN::ReadScene().oTelescope;
        const double away = measured.GetSlopeDistance();
        EXPECT_NEAR(std::remainder(telescope.dHz - measured.GetHorizontalAngle(), 400 * GON) * away, 0, MILLIMETRE);
        EXPECT_NEAR((telescope.dV - measured.GetVerticalAngle()) * away, 0, MILLIMETRE);
    }

    // Both the point and the difference are rounded.
    static void ExpectStaked()
    {
        const double lastFigure = UnitDistanceC::IsFootInch(GetParam().distance) ? 0.0016 : MILLIMETRE;
        Open({L"Programs", L"Stakeout"}, L"Stakeout Begin");
        Press({KEY_F1}, L"Store ID");
        AimAtPoint();
        Enter(L"TYPED");
        Press({KEY_F2});
        for (const auto& words : {std::pair(L"Forward", L"Back"), {L"Right", L"Left"}, {L"Fill", L"Cut"}}) {
            StringC shown;
            Await(
                [&](const auto& screen) {
                    shown = TestScreen::ValueOf(screen, words.first) + TestScreen::ValueOf(screen, words.second);
                    return shown.find_first_of(L"0123456789") != shown.npos;
                },
                words.first);
            EXPECT_NEAR(Do([&] { return ToMetres(shown); }), 0, lastFigure) << UTL::ToUtf8(shown);
        }
        LeaveProgram();
    }

    static void ExpectExported()
    {
        DesktopC::Post([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::LandXmlExport); });
        Expect(L"Site.xml");
        Press({KEY_F1}, L"Points: ");
        const auto file =
            std::filesystem::path(ABL::AppSystemInfoC::GetDatabasePath(ABL::AppSystemInfoC::DEV_Card, 0)) /
            "../Data/Site.xml";
        std::stringstream document;
        document << std::ifstream(file).rdbuf();
        std::smatch found;
        const auto text = document.str();
        ASSERT_TRUE(std::regex_search(text, found, std::regex("linearUnit=\"(\\w+)\""))) << file;
        static const std::map<std::string, double> UNITS{{"meter", 1},
                                                         {"foot", 0.3048},
                                                         {"USSurveyFoot", 1200 / 3937.0},
                                                         {"kilometer", 1000},
                                                         {"mile", 5280 * 1200 / 3937.0}};
        const double unit = UNITS.at(found[1]);
        ASSERT_TRUE(std::regex_search(text, found, std::regex("<CgPoint name=\"TYPED\"[^>]*>(\\S+) (\\S+) (\\S+)<")));
        const auto [east, north, height] = GetPlace();
        EXPECT_NEAR(std::stod(found[1]) * unit, north, MILLIMETRE);
        EXPECT_NEAR(std::stod(found[2]) * unit, east, MILLIMETRE);
        EXPECT_NEAR(std::stod(found[3]) * unit, height, MILLIMETRE);
    }
};

TEST_P(Numbers, MeanTheSamePlaceOnEachScreen)
{
    SightT sight;
    const auto point = MeasureInSurvey(sight);
    TypeAsAnotherPoint(point.id);
    ComputeThereAndBack(point.id, sight);
    TurnTo(sight, point.meas);
    ExpectStaked();
    ExpectExported();
}

const UserT USERS[] = {
    {"Metres", DistanceT::Metre, AngleT::Gon, ConfigC::NorthAzimuth, ConfigC::ZenithAngle, false, 9.1237, 12.3456},
    {"Feet", DistanceT::IntFoot, AngleT::DegMinSec, ConfigC::SouthAzimuth, ConfigC::ElevationAngle, true, 9.1237, -2.3},
    {"FeetInches", DistanceT::IntFootInch, AngleT::Degree, ConfigC::Bearing, ConfigC::ElevationPercent, false, -9,
     -7.1},
    {"SurveyFeet", DistanceT::USFoot, AngleT::Mil, ConfigC::NorthAnticlockwise, ConfigC::ZenithAngle, true, -4, 12.3},
    {"SurveyFeetInches", DistanceT::USFootInch, AngleT::Gon, ConfigC::Bearing, ConfigC::ElevationAngle, true, -3, 11},
    {"Kilometres", DistanceT::Kilometre, AngleT::Degree, ConfigC::SouthAzimuth, ConfigC::ElevationPercent, true, 9, 8},
    {"Miles", DistanceT::USMile, AngleT::DegMinSec, ConfigC::NorthAnticlockwise, ConfigC::ElevationAngle, false, 2, -9},
    {"Mils", DistanceT::Metre, AngleT::Mil, ConfigC::SouthAzimuth, ConfigC::ZenithAngle, true, -11, -5},
};
INSTANTIATE_TEST_SUITE_P(Of, Numbers, testing::ValuesIn(USERS), [](const auto& info) { return info.param.name; });
} // namespace
