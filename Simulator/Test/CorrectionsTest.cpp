// A value was given wrong, and is corrected when the day's work is in the job: it ends as it would with the right value
// from the beginning, or the surveyor is told what stays.
#include "Appframe/Jobs/CoordSysStore.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "NimboCore/Sensor/Config.h"
#include "Registry/Commands.h"
#include "Screenkit/Application.h"

#include <fstream>
#include <gmock/gmock.h>

namespace {
using namespace GUI;

struct PlaceT {
    double east, north, height;
};
using PlacesT = std::map<std::string, PlaceT>;

struct CaseT {
    const char* name;

    // Known points with wrong places
    PlacesT wrong{};

    // What was typed in place of the right text
    std::map<std::string, std::string> typed{};

    // From the main menu, two levels down
    std::string keys{};

    bool isWgs84 = false;

    // The instrument's height comes right with another setup; what was measured before stays too high.
    double tooHigh = 0;

    // What is surveyed from the stations. Setups begin in the first.
    bool isFaceTwo = false;

    // The first setup takes direction and height from the target.
    bool isTransfer = false;
};

const PlacesT KNOWN = {
    {"ST", {1000, 2000, 100}}, {"B", {1000, 2060, 101}}, {"C", {1030, 2000, 100}}, {"D", {1050, 2040, 102}}};

// "at" aims at a place in the field, from where the instrument really stands.

// The target is the backsight, a reflector on the point. Its id can be typed in the first face.
std::string GetSetup(const std::string& station, const std::string& backsight, const std::string& target)
{
    return "tap Setup\nexpect 20000 Station Setup Begin\npress F1\nexpect 20000 Station Coord\npress ENTER\n"
           "type Known BS\npress ENTER DOWN ENTER\ntype Frm Fix\npress ENTER DOWN\ntype " +
           station + "\npress ENTER DOWN\ntype 1.5\npress ENTER\nexpect 20000 Known BS Point\npress F1\n" +
           "expect 20000 Calc HDist\nat " + target + "\ntype " + backsight + "\npress F1\nexpect 20000 has been set.\n";
}
const std::string SETUP = GetSetup("ST", "B", "1000 2060 101");
const std::string TRANSFER =
    "tap Setup\nexpect 20000 Station Setup Begin\npress F1\nexpect 20000 Station Coord\npress ENTER\n"
    "type Ori\npress ENTER DOWN ENTER\ntype Frm Fix\npress ENTER DOWN\ntype ST\n"
    "press ENTER DOWN\ntype 1.5\npress ENTER F1\nexpect 20000 Measure Target 1\n"
    "at 1000 2060 101\ntype B\npress F1\nexpect 20000 Measure Target 2\npress F5\n"
    "expect 20000 less accurate\npress F4\nexpect 20000 Results\npress F1\nexpect 20000 has been set.\n";
const char* const CONFIRM = "press F4\nexpect 20000 Main Menu\n";

// Two points on the wall through C, and a wire above one of them
const char* const SURVEY = R"(tap Survey
expect 20000 Circular Prism
press SHIFT F2
expect 20000 Configuration
press F6
expect 20000 Log Auto Pts
press DOWN DOWN
type 5
press F6 RIGHT
expect 20000 Hz Dist Tol
press F1
expect 20000 Circular Prism
press F1
expect 20000 Survey: Site
type W1
press ENTER
at 1030 2010 104
press F1
expect 20000 Point W1 stored
type W2
press ENTER
at 1030 2020 101
press F1
expect 20000 Point W2 stored
at 1030 2010 101.5
press F2
expect 20000 31.623
press F4
expect 20000 Survey Remote Point
at 1030 2010 106
expect 20000 4.500
press F1
expect 20000 stored
press F4
expect 20000 Survey: Site
press SHIFT F6
expect 20000 Main Menu
)";

const char* const AUTOMATIC = R"(tap Survey
expect 20000 Circular Prism
press F1
expect 20000 Survey: Site
at 1020 2000 101.5
press F6 F6 F6 F6
expect 20000 AUTO1
press F1
expect 20000 AUTO2
at 1026 2000 101.5
expect 20000 AUTO3
press F1
expect 20000 START
press SHIFT F6
expect 20000 Main Menu
)";

// The tip of a rod with reflectors at 1 and 2 m from it
const char* const HIDDEN = R"(type 2
expect 20000 Hidden Point
tap Hidden Point
expect 20000 Hidden Point Begin
press F1
expect 20000 not complete
press F4
expect 20000 Configuration
type 2
press ENTER DOWN
type 1
press F1
expect 20000 Hidden Point Begin
press F1
expect 20000 Measure reflector 1.
at 1010 2010 101.5
press F1
expect 20000 Measure Reflector 2
at 1010.6 2010 100.7
press F1
expect 20000 Hidden Point Result
press F1
expect 20000 Programs
press ESC
expect 20000 Main Menu
)";

// The line from C to B, and the wall's plane through C and two surveyed points, are kept in the job.
const char* const LINE = R"(type 2
expect 20000 Reference Line
tap Reference Line
expect 20000 Reference Line Begin
press F1
expect 20000 Choose Task
tap Survey to Line
expect 20000 Define Reference
press RIGHT DOWN ENTER
press F2
expect 20000 New
type FENCE
press DOWN DOWN
type C
press DOWN
type B
press F1
expect 20000 FENCE
press F1
press SHIFT F6
expect 20000 Programs
press ESC
expect 20000 Main Menu
)";
const char* const PLANE = R"(type 2
expect 20000 Reference Plane
tap Reference Plane
expect 20000 Reference Plane Begin
press F1
expect 20000 Choose Task
press F1
expect 20000 The job has no plane
press F6
expect 20000 New Reference Plane
type Wall
press F6 F2
type C
press F1 F2
type W1
press F1 F2
type W2
press F1
press F1
press SHIFT F6
expect 20000 Programs
press ESC
expect 20000 Main Menu
)";

// A resection that is left open after its first target, and a point measured meanwhile
const char* const OPEN = R"(tap Setup
expect 20000 Station Setup Begin
press F1
expect 20000 Method
press ENTER
type Resection
press ENTER DOWN
type R
press ENTER DOWN
type 1.5
press ENTER
press DOWN DOWN RIGHT
expect 20000 Add Points Later
press F1
expect 20000 Measure Target 1
type D
press ENTER
at 1050 2040 102
press F1
expect 20000 Measure Target 2
press F5
expect 20000 Continue an open setup
press F4
expect 20000 Main Menu
tap Survey
expect 20000 Circular Prism
press F1
expect 20000 Information 5045
press F1
expect 20000 Survey: Site
type NEW
press ENTER
at 1020 2010 101
press F1
expect 20000 Point NEW stored
press SHIFT F6
expect 20000 Main Menu
)";
const char* const FINISH = R"(tap Survey
expect 20000 Circular Prism
press F1
expect 20000 Information 5045
press F1
expect 20000 Survey: Site
press F5
expect 20000 Measure Target 2
type B
press ENTER
at 1000 2060 101
press F1
expect 20000 Measure Target 3
type C
press ENTER
at 1030 2000 100
press F1
expect 20000 Measure Target 4
press F5
expect 20000 Results
press F1
expect 20000 Any points previously measured
press F4
expect 20000 Survey: Site
press SHIFT F6
expect 20000 Main Menu
)";

// 2 m right of the line's middle, and 1 m before the wall
const char* const CHECK = R"(type 2
expect 20000 Programs
tap Reference Line
expect 20000 Reference Line Begin
press F1
expect 20000 Choose Task
tap Survey to Line
expect 20000 Define Reference
press RIGHT
expect 20000 FENCE
press F1
expect 20000 Survey to Reference
at 1016.78885 2030.89443 101
press F2
expect 20000 2.000 m
expect 20000 33.541 m
press SHIFT F6
expect 20000 Programs
tap Reference Plane
expect 20000 Reference Plane Begin
press F1
expect 20000 Choose Task
press F1
expect 20000 Measure Points to Plane
at 1029 2010 101
press F2
expect 20000 1.000 m
press SHIFT F6
expect 20000 Programs
press ESC
expect 20000 Main Menu
)";

class Corrections : public TestMeasuringC, public testing::WithParamInterface<CaseT> {
protected:
    Corrections() { m_iPace = 4; }

    static void PlayLines(const std::string& lines)
    {
        if (HasFatalFailure())
            return;
        const std::string file = "way.keys";
        std::ofstream(file) << lines << '\n';
        std::promise<void> ended;
        OBS::ObserverC end([&](unsigned short, unsigned long) { ended.set_value(); }, OBS::UM_DIRECT);
        end.Attach(HostC::GetMacroSubject());
        ASSERT_TRUE(HostC::Play(file, true));
        ended.get_future().wait();
        ASSERT_EQ(HostC::GetPlayResult().exitCode, 0) << HostC::GetPlayResult().message;
    }

    void Play(const std::string& text)
    {
        std::istringstream lines(text);
        std::string keys;
        for (std::string line; std::getline(lines, line);) {
            if (line.starts_with("type ") && m_oTyped.contains(line.substr(5)))
                line = "type " + m_oTyped.at(line.substr(5));
            if (!line.starts_with("at ")) {
                keys += line + "\n";
                continue;
            }
            PlayLines(std::exchange(keys, {}));
            std::istringstream place(line.substr(3));
            double east = 0, north = 0, height = 0;
            place >> east >> north >> height;
            east -= m_oStation.east, north -= m_oStation.north, height -= m_oStation.height + 1.5;
            const double distance = std::hypot(east, north);
            const double hz = (std::atan2(east, north) + m_dCircle) / GON, v = std::atan2(distance, height) / GON;
            AimSteadily(std::fmod(hz + (m_bFaceTwo ? 1000 : 800), 400), m_bFaceTwo ? 400 - v : v,
                        std::hypot(distance, height));
        }
        PlayLines(keys);
    }

    // D is given in WGS 84, and the job has a coordinate system that brings it 3 m too far north.
    static void UseWgs84()
    {
        constexpr double LATITUDE = 0.8, LONGITUDE = 0.1;
        const auto& d = KNOWN.at("D");
        for (const auto& [name, north] : {std::pair(L"Right", d.north), {L"Wrong", d.north + 3}}) {
            ABL::DeterminedCoordSysT system{.name = name, .kind = ODM::DbTransformationSetC::TS_OneStep};
            system.projection.SetPhi0(LATITUDE);
            system.projection.SetLambda0(LONGITUDE);
            system.projection.SetFalseE(d.east);
            system.projection.SetFalseN(north);
            Do([&] {
                const auto stored = ABL::StoreCoordSys(system);
                EXPECT_TRUE(stored && ABL::AppSystemInfoC::SetCurrentTransformationSet(*stored, true));
            });
        }
        Do([&] {
            EXPECT_TRUE(ABL::TransactionManagerC::RunWrite([&] {
                const auto point =
                    ABL::DBCommonFunctionsC::GetMain(L"D", ABL::AppSystemInfoC::GetMeasJobDatabase(false));
                auto position = point->GetPosition();
                position.SetCRS({SDI::CrsC::SK_Ellipsoidal, SDI::CrsC::DK_WGS84, SDI::CrsC::HK_Ellipsoidal});
                position.SetCoords({LATITUDE, LONGITUDE, d.height});
                point->SetPosition(position);
                return true;
            }));
        });
    }

    void PlaySurvey(const std::string& text)
    {
        m_bFaceTwo = GetParam().isFaceTwo;
        Play(text);
        m_bFaceTwo = false;
    }

    // The known points, and the first survey from ST
    void Begin()
    {
        m_oTyped = GetParam().typed;
        auto known = KNOWN;
        for (const auto& [id, place] : GetParam().wrong)
            known[id] = place;
        for (const auto& [id, place] : known)
            AddPoint(UTL::FromUtf8(m_oTyped.contains(id) ? m_oTyped.at(id) : id), place.east, place.north,
                     place.height);
        if (GetParam().isWgs84)
            UseWgs84();
        Play((GetParam().isTransfer ? TRANSFER : SETUP) + CONFIRM);
        m_dCircle = std::atan2(known["B"].east - known["ST"].east, known["B"].north - known["ST"].north);
        PlaySurvey(SURVEY);
    }

    void Correct()
    {
        m_oTyped.clear();
        if (!GetParam().keys.empty())
            Play(GetParam().keys + "press ESC ESC\nexpect 20000 Main Menu");
    }

    void Survey(const std::string& id, const std::string& place)
    {
        PlaySurvey("tap Survey\nexpect 20000 Circular Prism\npress F1\nexpect 20000 Survey: Site\ntype " + id +
                   "\npress ENTER\nat " + place + "\npress F1\nexpect 20000 Point " + id +
                   " stored\npress SHIFT F6\nexpect 20000 Main Menu");
    }

    static std::string Format(const std::string& id, const PlaceT& place)
    {
        char text[200];
        std::snprintf(text, sizeof text, "%s %.3f %.3f %.3f", id.c_str(), place.east, place.north, place.height);
        return text;
    }

    // All that is in the job
    static std::vector<std::string> GetPlaces()
    {
        return Do([] {
            std::vector<std::string> places;
            ODM::DbTransactionC transaction;
            transaction.Begin(false, true);
            for (const auto& point :
                 ODM::DbTechnicalPointExtentC(ABL::AppSystemInfoC::GetMeasJobDatabase(false)).SetupIterator()) {
                auto position = point->GetPosition();
                if ((point->GetStatus() & ODM::DbTechnicalPointC::TPS_Deleted) || position.GetNumOfDimensions() == 0)
                    continue;
                CVT::ActiveCoordSysC().Convert2LocalGridPosition(position, position);
                places.push_back(Format(UTL::ToUtf8(point->GetAbstractPoint()->GetPointId()),
                                        {position.GetEast(), position.GetNorth(), position.GetHeight()}));
            }
            return places;
        });
    }

    // Where the instrument stands, and how far its circle is turned
    PlaceT m_oStation = KNOWN.at("ST");
    double m_dCircle = 1;
    bool m_bFaceTwo = false;

    // The user's mistakes
    std::map<std::string, std::string> m_oTyped;
};

TEST_P(Corrections, TheDayEndsAsIfTheValueHadBeenRight)
{
    const auto& correction = GetParam();
    Begin();
    for (const auto* const part : {HIDDEN, LINE, PLANE, AUTOMATIC})
        Play(part);
    UseMode(MeasT::EM_Fast);
    if (correction.tooHigh != 0) {
        m_oTyped.clear();
        Play(SETUP + "expect 20000 Points measured before keep\n" + CONFIRM);
    }
    m_oStation = {1012, 2015, 100};
    m_dCircle = 0.6;
    Play(OPEN);
    Correct();
    Play(FINISH);
    m_dCircle = 0;
    Play(CHECK);

    std::vector<std::string> expected = {Format("ST", KNOWN.at("ST")), Format("R", m_oStation),
                                         Format("NEW", {1020, 2010, 101})};
    for (const auto& [id, place] : KNOWN)
        expected.push_back(Format(id, place));
    const PlacesT measured = {{"W1", {1030, 2010, 104}},     {"W2", {1030, 2020, 101}},
                              {"W3", {1030, 2010, 101.5}},   {"W4", {1030, 2010, 106}},
                              {"W5", {1011.2, 2010, 99.9}},  {"AUTO1", {1020, 2000, 101.5}},
                              {"AUTO2", {1026, 2000, 101.5}}};
    for (auto [id, place] : measured) {
        place.height += correction.tooHigh;
        expected.push_back(Format(id, place));
    }
    EXPECT_THAT(GetPlaces(), testing::IsSupersetOf(expected));
}

// The setup in force follows, and its circle reads the right azimuth. Its instrument height stays.
TEST_P(Corrections, TheNextPointNeedsNoNewSetup)
{
    Begin();
    Correct();
    m_dCircle = 0;
    Survey("LAST", "1020 2010 101");
    EXPECT_THAT(GetPlaces(), testing::Contains(Format("LAST", {1020, 2010, 101 + GetParam().tooHigh})));
}

// A traverse: each station stands on a point that was measured from the one before, its backsight.
class CorrectedTraverse : public Corrections {};

TEST_P(CorrectedTraverse, FollowsItsBeginning)
{
    Begin();
    m_oStation = {1030, 2020, 101};
    Play(GetSetup("W2", "ST", "1000 2000 100") + CONFIRM);
    Survey("T3", "1060 2040 102");
    m_oStation = {1060, 2040, 102};
    Play(GetSetup("T3", "W2", "1030 2020 101") + CONFIRM);
    Survey("T4", "1090 2030 103");
    Correct();
    m_dCircle = 0;
    Survey("LAST", "1100 2050 104");
    EXPECT_THAT(GetPlaces(),
                testing::IsSupersetOf({Format("W2", {1030, 2020, 101}), Format("T3", {1060, 2040, 102}),
                                       Format("T4", {1090, 2030, 103}), Format("LAST", {1100, 2050, 104})}));
}

const std::string DATA = "tap Manage\nexpect 20000 Jobs\ntype 2\nexpect 20000 Data: Site\n";

// A point is chosen by its id; its northing is the second coordinate.
std::string Edit(const std::string& id, const std::string& keys)
{
    return "type " + id + "\npress F3\nexpect 20000 Edit Point\n" + keys;
}

std::string Replace(const std::string& id, const std::string& east, const std::string& north, const std::string& height)
{
    return "press F2\nexpect 20000 New Point\ntype " + id + "\npress ENTER DOWN\ntype " + east +
           "\npress ENTER DOWN\ntype " + north + "\npress ENTER DOWN\ntype " + height +
           "\npress F1\nexpect 20000 eplace it\npress F6\nexpect 20000 Data: Site\n";
}

const std::string FIT = "press F1\nexpect 20000 does not fit\npress F6\nexpect 20000 What was measured "
                        "from\npress F4\nexpect 20000 Data: Site\n";
const std::string STORE = "press F1\nexpect 20000 Data: Site\n";

const CaseT STATION = {.name = "Station",
                       .wrong = {{"ST", {1003, 2010, 100}}},
                       .keys = DATA + Edit("ST", "press DOWN\ntype 1000\npress ENTER DOWN\ntype 2000\n") + FIT};
const CaseT BACKSIGHT = {.name = "Backsight",
                         .wrong = {{"B", {1010, 2060, 101}}},
                         .keys = DATA + Edit("B", "press DOWN\ntype 1000\n") + FIT};
// What was measured stays when the first coordinate is corrected. The backsight alone does not make it fit.
const CaseT IN_STEPS = {.name = "StationInSteps",
                        .wrong = {{"ST", {1003, 2010, 100}}, {"B", {1010, 2060, 101}}},
                        .keys = DATA + Edit("ST", "press DOWN\ntype 1000\n") +
                                "press F1\nexpect 20000 does not fit\npress F4\nexpect 20000 Data: Site\n" +
                                Edit("B", "press DOWN\ntype 1000\n") +
                                "press F1\nexpect 20000 does not fit\npress F6\nexpect 20000 Data: Site\n" +
                                Edit("ST", "press DOWN DOWN\ntype 2000\n") + FIT};
const CaseT CASES[] = {
    {"Nothing"},
    STATION,
    IN_STEPS,
    {.name = "InstrumentHeight", .typed = {{"1.5", "1.6"}}, .tooHigh = 0.1},
    BACKSIGHT,
    {.name = "ControlPoints",
     .wrong = {{"C", {1030, 2007, 100}}, {"D", {1044, 2040, 102}}},
     .keys = DATA + Replace("C", "1030", "2000", "100") + Replace("D", "1050", "2040", "102")},
    {.name = "CoordinateSystem",
     .keys = "type 2\nexpect 20000 Stakeout\ntap Determine Coord System\nexpect 20000 WGS84 Pts Job\npress F6\n"
             "expect 20000 Coordinate Systems\npress UP F1\nexpect 20000 points in WGS 84\npress F6\n"
             "expect 20000 WGS84 Pts Job\n",
     .isWgs84 = true},
    {.name = "PointIds",
     .typed = {{"ST", "S7"}, {"C", "C7"}, {"D", "D7"}},
     .keys = DATA + Edit("S7", "type ST\n") + STORE + Edit("C7", "type C\n") + STORE + Edit("D7", "type D\n") + STORE},
};
const CaseT STATION_OF_TRANSFER = {
    .name = "StationOfTransfer", .wrong = STATION.wrong, .keys = STATION.keys, .isTransfer = true};
CaseT InFaceTwo(CaseT correction, const char* name)
{
    correction.name = name;
    correction.isFaceTwo = true;
    return correction;
}
const auto GetName = [](const auto& info) { return info.param.name; };
INSTANTIATE_TEST_SUITE_P(Of, Corrections, testing::ValuesIn(CASES), GetName);
INSTANTIATE_TEST_SUITE_P(Of, CorrectedTraverse,
                         testing::Values(STATION, BACKSIGHT, IN_STEPS, STATION_OF_TRANSFER,
                                         InFaceTwo(STATION, "StationInFaceTwo"),
                                         InFaceTwo(BACKSIGHT, "BacksightInFaceTwo")),
                         GetName);
} // namespace
