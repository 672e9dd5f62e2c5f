// A value was given wrong, and is corrected when the day's points are in the job: they end where they would be with the
// right value from the beginning.
#include "Common/StationBase/Test/TestMeasuring.h"
#include "NimboCore/Sensor/Config.h"
#include "Registry/Commands.h"
#include "Screenkit/Application.h"

#include <fstream>
#include <gmock/gmock.h>

namespace {
using namespace GUI;

// Set up on ST with the telescope on B; then two points, a wire above the second, and automatic points. "+40" is 40 gon to
// the right of B, whatever the instrument takes its azimuth for.
const char* const SETUP = R"(tap Setup
expect 20000 Station Setup Begin
press F1
expect 20000 Station Coord
press ENTER
type Known BS
press ENTER DOWN ENTER
type Frm Fix
press ENTER DOWN
type ST
press ENTER DOWN
type 1.5
press ENTER
expect 20000 Known BS Point
press F1
expect 20000 Calc HDist
type B
press ENTER
target 200 100 60
press F1
expect 20000 has been set.
press F4
expect 20000 Main Menu
)";
const char* const DAY = R"(tap Survey
expect 20000 Circular Prism
press SHIFT F2
expect 20000 Configuration
press F6
expect 20000 Log Auto Pts
press DOWN DOWN
type 5
press ENTER F6 RIGHT
expect 20000 Hz Dist Tol
press F1
expect 20000 Circular Prism
press F1
expect 20000 Survey: Site
target +40 100 35
press F1
expect 20000 Point 1 stored
target +50 100 40
press F2
expect 20000 40.000
press F4
expect 20000 Survey Remote Point
target +50 80 40
expect 20000 12.997
press F1
expect 20000 stored
press F4
expect 20000 Survey: Site
target +100 100 20
press F6 F6 F6 F6
expect 20000 AUTO1
press F1
expect 20000 AUTO2
target +100 100 26
expect 20000 AUTO3
press F1
expect 20000 START
press SHIFT F6
expect 20000 Main Menu
)";

struct PlaceT {
    double east, north, height;
};

struct CaseT {
    const char* name;
    const char* wrongPoint;
    PlaceT wrong;

    // In Data, with the point chosen
    const char* keys;
};

class Corrections : public TestMeasuringC, public testing::WithParamInterface<CaseT> {
protected:
    Corrections() { m_iPace = 4; }

    static void Play(const std::string& lines)
    {
        const std::string file = "way.keys";
        std::ofstream(file) << lines << '\n';
        std::promise<void> ended;
        OBS::ObserverC end([&](unsigned short, unsigned long) { ended.set_value(); }, OBS::UM_DIRECT);
        end.Attach(HostC::GetMacroSubject());
        ASSERT_TRUE(HostC::Play(file, true));
        ended.get_future().wait();
        ASSERT_EQ(HostC::GetPlayResult().exitCode, 0) << HostC::GetPlayResult().message;
    }

    static void Work(const std::string& job, const CaseT* wrong)
    {
        std::map<std::string, PlaceT> known = {
            {"ST", {1000, 2000, 100}}, {"B", {1000, 2060, 101}}, {"C", {1030, 2000, 100}}};
        if (wrong)
            known[wrong->wrongPoint] = wrong->wrong;
        for (const auto& [id, place] : known)
            AddPoint(UTL::FromUtf8(id), place.east, place.north, place.height);
        const double azimuth =
            std::atan2(known["B"].east - known["ST"].east, known["B"].north - known["ST"].north) / GON;
        std::istringstream lines(std::string(SETUP) + DAY);
        std::string keys;
        for (std::string line; std::getline(lines, line); keys += line + "\n") {
            if (const auto at = line.find('+'); at != line.npos) {
                std::size_t length = 0;
                const double right = std::stod(line.substr(at), &length);
                line.replace(at, length, std::to_string(std::fmod(azimuth + right + 400, 400)));
            }
            if (const auto at = line.find("Site"); at != line.npos)
                line.replace(at, 4, job);
            if (!line.starts_with("target"))
                continue;
            Play(std::exchange(keys, {}));
            std::istringstream target(std::exchange(line, {}).substr(6));
            double hz = 0, v = 0, slope = 0;
            target >> hz >> v >> slope;
            Aim(hz, v, slope);
        }
        Play(keys);
    }

    // All that were measured, and the station
    static std::vector<std::string> GetPlaces()
    {
        return Do([] {
            std::vector<std::string> places;
            ODM::DbTransactionC transaction;
            transaction.Begin(false, true);
            for (const auto& point :
                 ODM::DbTechnicalPointExtentC(ABL::AppSystemInfoC::GetMeasJobDatabase(false)).SetupIterator()) {
                const auto& position = point->GetPosition();
                if (point->GetStatus() & ODM::DbTechnicalPointC::TPS_Deleted)
                    continue;
                char text[200];
                std::snprintf(text, sizeof text, "%s %.4f %.4f %.4f",
                              UTL::ToUtf8(point->GetAbstractPoint()->GetPointId()).c_str(), position.GetEast(),
                              position.GetNorth(), position.GetHeight());
                places.push_back(text);
            }
            std::ranges::sort(places);
            return places;
        });
    }
};

TEST_P(Corrections, EndAsIfTheValueHadBeenRight)
{
    const auto& correction = GetParam();
    Work("Site", &correction);
    const auto wrong = GetPlaces();
    Play(std::string("tap Manage\nexpect 20000 Jobs\ntype 2\nexpect 20000 Data: Site\n") + correction.keys +
         "press ESC ESC\nexpect 20000 Main Menu");
    const auto corrected = GetPlaces();

    // The telescope still points to the last one, and needs no new setup.
    Play("tap Survey\nexpect 20000 Circular Prism\npress F1\nexpect 20000 Survey: Site\ntype LAST\npress ENTER F1\n"
         "expect 20000 Point LAST stored");
    Do([] { AppMgntC::GetApplication(CMD::SurveyC)->Close(FunctionKeyI::EC_KEY_QUIT); });
    const auto getPlace = [](const auto& places, const std::string& id) {
        const auto found = std::ranges::find_if(places, [&](auto& place) { return place.starts_with(id + " "); });
        return found == places.end() ? id : found->substr(id.size());
    };
    EXPECT_EQ(getPlace(GetPlaces(), "LAST"), getPlace(corrected, "AUTO2"));

    // Azimuth, distance and height of what was measured
    EXPECT_NE(wrong, corrected);
    const double wire = 101.5 + 40 / std::tan(80 * GON);
    for (const auto& [azimuth, distance, height] :
         {std::tuple(40, 35, 101.5), {50, 40, 101.5}, {50, 40, wire}, {100, 20, 101.5}, {100, 26, 101.5}})
    {
        char place[100];
        std::snprintf(place, sizeof place, " %.4f %.4f %.4f", 1000 + distance * std::sin(azimuth * GON),
                      2000 + distance * std::cos(azimuth * GON), height);
        EXPECT_THAT(corrected, testing::Contains(testing::EndsWith(place)));
    }
}

// Chosen by its id; EDIT, then the northing is the second coordinate.
const CaseT CASES[] = {
    {"Station", "ST", {1003, 2010, 100}, "type ST\npress F3\nexpect 20000 Edit Point\npress DOWN\ntype 1000\n"
                                         "press ENTER DOWN\ntype 2000\npress ENTER F1\nexpect 20000 does not fit\npress F6\n"
                                         "expect 20000 fits again\npress F4\nexpect 20000 Data: Site\n"},
    {"Backsight", "B", {1010, 2060, 101}, "type B\npress F3\nexpect 20000 Edit Point\npress DOWN\ntype 1000\n"
                                          "press ENTER F1\nexpect 20000 does not fit\npress F6\n"
                                          "expect 20000 fits again\npress F4\nexpect 20000 Data: Site\n"},
};
INSTANTIATE_TEST_SUITE_P(Of, Corrections, testing::ValuesIn(CASES), [](const auto& info) { return info.param.name; });
} // namespace
