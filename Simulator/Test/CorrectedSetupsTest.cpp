// A point was typed wrong, the crew has set up and measured, and the office corrects the point: all that was measured
// lies where the prisms were, and so does the next point. Where a station cannot follow, the surveyor is told once to
// set up there again, and then it does.
#include "Common/StationBase/Test/TestMeasuring.h"
#include "NimboCore/Sensor/Config.h"
#include "Screenkit/Test/PlayKeys.h"

#include <sstream>

namespace {
using namespace GUI;

struct PlaceT {
    double east, north, height;
};
const std::map<std::string, PlaceT> FIELD = {
    {"ST", {5000, 3000, 240}},   {"B", {5072, 3041, 243.5}},  {"C", {4961, 3055, 238.2}},
    {"D", {4950, 2960, 242.6}},  {"E", {5044, 2925, 241.3}},  {"R", {5010, 2980, 240.5}},
    {"P1", {5031, 3012, 239.4}}, {"P2", {4985, 3024, 241.1}}, {"LAST", {5008, 3030, 242.05}}};

struct CaseT {
    const char* name;

    // A setup is its method, the station, the targets and what is taken from them; all others are points to survey.
    std::vector<std::string> day;

    // The point that was typed wrong, and the station that cannot follow it
    std::string wrong = "ST";
    std::string stays{};
};

// With true the height is corrected first, and the plan later.
class CorrectedSetups : public TestMeasuringC, public testing::WithParamInterface<std::tuple<CaseT, bool>> {
protected:
    CorrectedSetups() { m_iPace = 4; }

    void SetUp() override
    {
        TestMeasuringC::SetUp();
        SetStation(0, 0, 0, HEIGHT);
        for (const auto* const id : {"ST", "B", "C", "D", "E"})
            Know(id, id == std::get<CaseT>(GetParam()).wrong ? PlaceT{2.4, -3.2, 3} : PlaceT{});
    }

    static void Know(const std::string& id, const PlaceT& error = {})
    {
        const auto& place = FIELD.at(id);
        AddPoint(UTL::FromUtf8(id), place.east + error.east, place.north + error.north, place.height + error.height);
    }

    // From where the instrument really stands. Answers the reading
    double AimAtPrism(const std::string& id, bool isFaceTwo = false) const
    {
        const double circle = Do([] {
            WPI::InstrumentSetupC setup;
            setup.Get();
            return setup.GetHorizOrientationCorrection();
        });
        const auto& [east, north, height] = FIELD.at(id);
        const double toEast = east - m_oStation.east, toNorth = north - m_oStation.north;
        const double distance = std::hypot(toEast, toNorth), up = height - m_oStation.height - HEIGHT;
        const double v = std::atan2(distance, up) / GON;
        const double hz = (std::atan2(toEast, toNorth) - m_dCircle + circle) / GON + (isFaceTwo ? 4200 : 4000);
        AimSteadily(std::fmod(hz, 400), isFaceTwo ? 400 - v : v, std::hypot(distance, up));
        return std::fmod(hz, 400);
    }

    // Agrees to everything on the way
    void GoTo(const StringC& title)
    {
        const auto isThere = [&](const auto& screen) {
            return !screen.IsWaiting() && (screen.modal || screen.Contains(title));
        };
        for (;;) {
            Await(isThere, title);
            HostC::WaitIdle(PATIENCE_MS);
            const auto screen = Screen();
            if (!isThere(screen))
                continue;
            if (!screen.modal)
                return;
            for (const auto& item : screen.texts)
                m_strTold += item.text + L" ";
            static constexpr std::array ANSWERS = {L"MOVE", L"YES", L"OK"};
            const auto* const answer =
                std::ranges::find_if(ANSWERS, [&](auto key) { return std::ranges::count(screen.keys, key) > 0; });
            ASSERT_NE(answer, ANSWERS.end()) << UTL::ToUtf8(screen.Describe());
            const auto key = std::ranges::find(screen.keys, *answer) - screen.keys.begin();
            HostC::Press({static_cast<unsigned short>(KEY_F1 + key)});
        }
    }

    void Play(const std::string& step)
    {
        std::istringstream words(step);
        std::string method, station, parts;
        std::vector<std::string> targets;
        words >> method >> station;
        for (std::string word; words >> word;) {
            if (FIELD.contains(word))
                targets.push_back(word);
            else
                parts += (parts.empty() ? "" : " ") + word;
        }
        if (station.empty())
            return Survey(method);
        m_oStation = FIELD.at(station);
        if (parts != "Ht")
            m_dCircle += 1.1; // the instrument was away
        PlayKeys("tap Setup\nexpect 20000 Station Setup Begin\npress F1\nexpect 20000 Method\npress ENTER\ntype " +
                 method + "\npress ENTER DOWN\n" +
                 (method == "Resection" ? "" : "press ENTER\ntype Frm Fix\npress ENTER DOWN\n") + "type " + station +
                 "\npress ENTER F1");
        if (method == "Known")
            Orient(targets.front());
        else if (method == "Set")
            TypeAzimuth(targets.front());
        else
            MeasureTargets(targets, UTL::FromUtf8(parts));
        GoTo(L"Main Menu");
    }

    void Orient(const std::string& backsight)
    {
        GoTo(L"Calc HDist");
        AimAtPrism(backsight);
        PlayKeys("type " + backsight + "\npress F1");
    }

    void TypeAzimuth(const std::string& mark)
    {
        GoTo(L"Aim at point");
        const double reading = AimAtPrism(mark);
        Expect(UTL::Format(L"%.4f", reading));
        const auto& place = FIELD.at(mark);
        const double azimuth = std::atan2(place.east - m_oStation.east, place.north - m_oStation.north) / GON;
        PlayKeys("type MAST\npress ENTER DOWN DOWN\ntype " + std::to_string(azimuth) + "\npress ENTER F1");
    }

    void MeasureTargets(const std::vector<std::string>& targets, const StringC& parts)
    {
        GoTo(L"Measure Target 1");
        for (std::size_t i = 0; i < targets.size(); ++i) {
            PlayKeys("type " + targets[i] + "\npress ENTER");
            AimAtPrism(targets[i]);
            HostC::Press({KEY_F1});
            GoTo(L"Measure Target " + std::to_wstring(i + 2));
        }
        HostC::Press({KEY_F5});
        GoTo(L"Results");
        while (!parts.empty() && std::ranges::count(Screen().texts, parts, &ScreenStateT::ItemT::text) == 0)
            Press({KEY_RIGHT});
        HostC::Press({KEY_F1});
    }

    void Survey(const std::string& id)
    {
        PlayKeys("tap Survey\nexpect 20000 Circular Prism\npress F1\nexpect 20000 Survey: Site\ntype " + id +
                 "\npress ENTER");
        AimAtPrism(id, true);
        PlayKeys("press F1\nexpect 20000 Point " + id + " stored\npress SHIFT F6\nexpect 20000 Main Menu");
    }

    void Correct(const std::string& keys)
    {
        const auto& each = std::get<CaseT>(GetParam());
        m_strTold.clear();
        PlayKeys("tap Manage\nexpect 20000 Jobs\ntype 2\nexpect 20000 Data: Site\ntype " + each.wrong +
                 "\npress F3\nexpect 20000 Edit Point\n" + keys);
        HostC::Press({KEY_F1});
        GoTo(L"Data: Site");
        PlayKeys("press ESC ESC\nexpect 20000 Main Menu");
        const auto sentence = UTL::FromUtf8(each.stays + " was computed from points");
        EXPECT_EQ(m_strTold.find(sentence) != StringC::npos, !each.stays.empty()) << UTL::ToUtf8(m_strTold);
        EXPECT_EQ(m_strTold.find(sentence), m_strTold.rfind(sentence)) << "once";
    }

    static constexpr float HEIGHT = 1.5;

    // Where the instrument really stands, and how its circle lies
    PlaceT m_oStation{};
    double m_dCircle = 0.3;
    StringC m_strTold;
};

TEST_P(CorrectedSetups, EndWhereThePrismsAre)
{
    const auto& [each, isInSteps] = GetParam();
    for (const auto& step : each.day)
        Play(step);
    const auto& [east, north, height] = FIELD.at(each.wrong);
    const auto type = [](double value) { return "press DOWN\ntype " + std::to_string(value) + "\npress ENTER\n"; };
    if (isInSteps)
        Correct("press DOWN DOWN\n" + type(height));
    Correct(type(east) + type(north) + type(height));
    if (each.stays == "R")
        Know("R");
    if (!each.stays.empty())
        Play("Known " + each.stays + " C");
    Play("LAST");

    const auto points = Points();
    for (const std::string id : {"P1", "P2", "LAST"}) {
        SCOPED_TRACE(id);
        const auto point = std::ranges::find(points, UTL::FromUtf8(id), &PointT::id);
        if (point != points.end())
            ExpectAt(*point, FIELD.at(id).east, FIELD.at(id).north, FIELD.at(id).height);
    }
}

INSTANTIATE_TEST_SUITE_P(
    Of, CorrectedSetups,
    testing::Combine(
        testing::Values(CaseT{"Azimuth", {"Set ST B", "P1"}}, CaseT{"Direction", {"Ori ST B C Ori", "P1"}},
                        CaseT{"BacksightHeight", {"Known ST B", "P1", "Ori ST C Ht", "P2"}},
                        CaseT{"OfBacksightHeight", {"Known ST B", "P1", "Ori ST C Ht", "P2"}, "B"},
                        CaseT{"AzimuthHeight", {"Set ST B", "P1", "Ori ST C Ht", "P2"}},
                        CaseT{"BacksightTransfer", {"Known ST B", "P1", "Ori ST C Ht, Ori", "P2"}},
                        CaseT{"TransferBacksight", {"Ori ST C Ht, Ori", "P1", "Known ST B", "P2"}},
                        CaseT{"HeightOfNextStation",
                              {"Known ST B", "P1", "Ori ST C Ht", "Known P1 ST", "Ori P1 C Ht", "P2", "Known ST B"}},
                        CaseT{"HeightBesideTransfer", {"Known ST B", "P1", "Ori E C Ht, Ori", "P2"}},
                        CaseT{"HeightFromKnownAndMeasured", {"Known ST B", "P1", "Ori P1 C ST Ht, Ori", "P2"}},
                        CaseT{"TransferFromOwnPoint", {"Known ST B", "P1", "Ori ST P1 Ht, Ori", "P2"}},
                        CaseT{"TransferFromFormerPoint", {"Known ST B", "P1", "Ori E P1 Ht, Ori", "P2"}, "ST", "E"},
                        CaseT{"TransferFromSamePoint", {"Known ST B", "P1", "Ori E B Ht, Ori", "P2"}, "B", "E"},
                        CaseT{"Resection", {"Known ST B", "P1", "Resection R B C D", "P2"}, "B", "R"}),
        testing::Bool()),
    [](const auto& info) {
        return std::string(std::get<0>(info.param).name) + (std::get<1>(info.param) ? "InSteps" : "");
    });
} // namespace
