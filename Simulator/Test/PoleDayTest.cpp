// A day with a pole that waits for nobody: it walks on between DIST and REC, is hidden by a tree, and leaves the peg.
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Common/StationBase/MeasCtrl/SensorState.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Simulator/Test/MeasuringScreens.h"
#include "Toolbox/Angles.h"

#include <iomanip>
#include <mutex>

namespace {
using namespace GUI;
using ABL::AppSystemInfoC;

struct PlaceT {
    double east = 0, north = 0, height = 0;
};
constexpr PlaceT STATION = {2000, 1015, 101}, BACKSIGHT = {2000, 1075, 101};
constexpr double INSTRUMENT = 1.5, POLE = 1.7;

// Who carries the prism, and knows where he has been
class PoleC {
public:
    ~PoleC() { StopWalking(); }

    void Stand(const PlaceT& foot)
    {
        const std::lock_guard guard(m_oMutex);
        m_vecPlaces.push_back(foot);
        Tell("prism Pole", foot);
    }

    // The telescope, by hand
    void Aim() const { Tell("target", m_vecPlaces.back()); }

    static void Hide() { EXPECT_EQ(SEN::ChangeScene("prism Pole off"), ""); }

    // To and fro, in steps of 2 cm; the height differs, so that no place comes twice within seconds
    void Walk(const PlaceT& from)
    {
        m_oWalk = std::jthread([=, this](const std::stop_token& stop) {
            for (int step = 0; !stop.stop_requested(); ++step) {
                Stand({from.east + 0.02 * std::abs(step % 30 - 15), from.north + 0.02 * (step % 7),
                       from.height + 0.002 * (step % 50)});
                std::this_thread::sleep_for(std::chrono::milliseconds(20));
            }
        });
    }
    void StopWalking() { m_oWalk = {}; }

    // What the circle reads in the north; the setup makes it 0.
    void SetCircle(double gon) { m_dCircle = gon; }

    std::size_t Now() const
    {
        const std::lock_guard guard(m_oMutex);
        return m_vecPlaces.size() - 1;
    }

    // From then on
    bool HasStoodAt(const SDI::PositionC& position, std::size_t since) const
    {
        const std::lock_guard guard(m_oMutex);
        return position.GetNumOfDimensions() == 3 &&
               std::any_of(m_vecPlaces.begin() + static_cast<long>(since), m_vecPlaces.end(), [&](const PlaceT& foot) {
                   return std::hypot(position.GetEast() - foot.east, position.GetNorth() - foot.north,
                                     position.GetHeight() - foot.height) < 0.001;
               });
    }

private:
    void Tell(const char* what, const PlaceT& foot) const
    {
        const double east = foot.east - STATION.east, north = foot.north - STATION.north;
        const double up = foot.height + POLE - STATION.height - INSTRUMENT, level = std::hypot(east, north);
        std::ostringstream line;
        line << std::setprecision(14) << what << ' ' << std::atan2(east, north) / UTL::GON + m_dCircle << ' '
             << std::atan2(level, up) / UTL::GON << ' ' << std::hypot(level, up);
        EXPECT_EQ(SEN::ChangeScene(line.str()), "") << line.str();
    }

    mutable std::mutex m_oMutex;
    std::vector<PlaceT> m_vecPlaces;
    double m_dCircle = 0;
    std::jthread m_oWalk;
};

class PoleDay : public MeasuringScreensC {
protected:
    void SetUp() override
    {
        SMP::Lay("road");
        MeasuringScreensC::SetUp();
        SEN::WriteField({});
        Do([] {
            SMP::GetStep("road-project")();
            ODM::DbDatabaseInfoC job;
            job.SetJobName(L"Bypass Survey");
            for (const int usage : {ABL::JobHelperC::JUT_MeasJob, ABL::JobHelperC::JUT_DataJob})
                EXPECT_TRUE(AppSystemInfoC::SetActiveJob(usage, job, AppSystemInfoC::DEV_Card));
        });
        Change<WPI::MeasConfigC>([](auto& config) { config.SetReflectorHeight(POLE, MeasT::DS_Entered); });
        AddPoint(L"ST", STATION.east, STATION.north, STATION.height);
        AddPoint(L"BS", BACKSIGHT.east, BACKSIGHT.north, BACKSIGHT.height);
        for (int peg = 1; peg < 20; ++peg)
            AddPoint(L"P" + std::to_wstring(peg), 2009 + peg, 1045, 101);
    }

    // The screen shows, or has stored, a place where the pole has stood since then.
    testing::AssertionResult ShowsPoleSince(std::size_t since)
    {
        return Until([=, this] {
            const auto* const front = Front();
            return front && m_oPole.HasStoodAt(front->GetSurveyModel()->GetPosition(), since);
        });
    }

    void ExpectStoredSince(std::size_t since, std::size_t count)
    {
        const auto point = WaitForPoint(count);
        const auto& place = point.position;
        EXPECT_TRUE(m_oPole.HasStoodAt(place, since))
            << UTL::ToUtf8(point.id) << ' ' << place.GetEast() << ' ' << place.GetNorth() << ' ' << place.GetHeight();
    }

    static void AwaitFront()
    {
        EXPECT_TRUE(Until([] { return !DesktopC::IsModalActive() && Front(); }));
    }

    static void AwaitLock(bool isOnPrism)
    {
        EXPECT_TRUE(Until([=] { return (WBL::GetAutomationState() == WBL::AS_LockedIn) == isOnPrism; }));
        AwaitFront();
    }

    static void ExpectRefused(const StringC& words, std::size_t count)
    {
        EXPECT_TRUE(Shows(words));
        Press({KEY_ENTER});
        EXPECT_EQ(Points().size(), count);
    }

    // With the lock on, near a place of some 30 m from the instrument
    void Work(const PlaceT& place)
    {
        const PlaceT next{place.east + 0.2, place.north + 0.1, place.height};
        UseMode(MeasT::EM_Standard, MeasT::AM_Lock);
        auto count = Points().size();
        for (const int seconds : {0, 1, 2, 4}) {
            SCOPED_TRACE(seconds);
            m_oPole.Stand(place);
            m_oPole.Aim();
            const auto measured = m_oPole.Now();
            Press({KEY_F2});
            ASSERT_TRUE(ShowsPoleSince(measured));
            PoleC::Hide();
            std::this_thread::sleep_for(std::chrono::seconds(seconds));
            m_oPole.Stand(next);
            AwaitLock(true);
            Press({KEY_F3});
            const auto point = WaitForPoint(++count);
            ExpectAt(point, place.east, place.north, place.height);
        }

        UseMode(MeasT::EM_Tracking, MeasT::AM_Lock);
        Press({KEY_F2});
        m_oPole.Walk(place);
        for (int i = 0; i < 3; ++i) {
            const auto now = m_oPole.Now();
            ASSERT_TRUE(ShowsPoleSince(now));
            Press({KEY_F3});
            ExpectStoredSince(now, ++count);
        }
        m_oPole.StopWalking();
        PoleC::Hide();
        AwaitLock(false);
        Press({KEY_F3});
        ExpectRefused(L"not locked", count);
        m_oPole.Stand(next);
        ASSERT_TRUE(ShowsPoleSince(m_oPole.Now()));
        Press({KEY_F3});
        ExpectStoredSince(m_oPole.Now(), ++count);
        Press({KEY_F1}); // STOP
    }

    // The telescope is turned to the peg between DIST and REC, and while ALL measures.
    void LeavePeg(const PlaceT& place)
    {
        UseMode(MeasT::EM_Fast, MeasT::AM_On);
        m_oPole.Stand(place);
        m_oPole.Aim();
        auto count = Points().size();
        Press({KEY_F2});
        ASSERT_TRUE(ShowsPoleSince(m_oPole.Now()));
        Press({KEY_SHIFT, KEY_F4});
        AwaitFront();
        Press({KEY_F3});
        ExpectRefused(L"belongs to another direction", count);
        m_oPole.Aim();
        Press({KEY_F1});
        Press({KEY_SHIFT, KEY_F4});
        ExpectStoredSince(m_oPole.Now(), ++count);
        AwaitFront();
    }

    PoleC m_oPole;
};

TEST_F(PoleDay, EachPointLiesWhereThePoleStoodOrIsRefused)
{
    // All that follows hangs on the direction to the backsight, which its pole has left before SET.
    m_oPole.SetCircle(37);
    UseMode(MeasT::EM_Fast, MeasT::AM_On);
    m_oPole.Stand(BACKSIGHT);
    Place("target 37.3 100");
    PlayKeys("tap Setup\nexpect 20000 Station Setup Begin\npress F1\nexpect 20000 Station Coord\npress ENTER\n"
             "type Known BS\npress ENTER DOWN ENTER\ntype Frm Fix\npress ENTER DOWN\ntype ST\npress ENTER DOWN\n"
             "type 1.5\npress ENTER\nexpect 20000 Known BS Point\npress F1\nexpect 20000 Calc HDist\ntype BS\n"
             "press ENTER F2");
    Await([](const auto& screen) { return TestScreen::ValueOf(screen, L"ΔHoriz Dist") == L"0.000 m"; },
          L"The distance");
    m_oPole.Stand({BACKSIGHT.east + 0.5, BACKSIGHT.north - 1, BACKSIGHT.height});
    PlayKeys("press F1\nexpect 20000 has been set.\npress F4\nexpect 20000 Main Menu");
    m_oPole.SetCircle(0);

    const struct {
        const char* name;
        unsigned long program;
        const char* way;
        PlaceT place;
        bool hasPegs;
    } DAY[] = {
        {"Survey", CMD::Survey, "press F1\nexpect 20000 Survey: ", {2020, 1035, 101.3}, false},
        {"Stakeout",
         CMD::Stakeout,
         "expect 20000 Stakeout Begin\npress F1\nexpect 20000 Store ID\ntype P1\npress ENTER",
         {2010.1, 1045.2, 100.9},
         true},
        {"Reference Plane",
         CMD::ReferencePlane,
         "press F1\nexpect 20000 Choose Task\npress F1\nexpect 20000 Define a new one\npress F6\n"
         "expect 20000 New Reference Plane\ntype North\npress F6 F2\nexpect 20000 Select Point\ntype P1\npress F1\n"
         "expect 20000 New Reference Plane\npress F2\nexpect 20000 Select Point\ntype P9\npress F1\n"
         "expect 20000 New Reference Plane\npress F1\nexpect 20000 plane is vertical\npress F6\n"
         "expect 20000 Measure Points to Plane",
         {2014, 1044.7, 101},
         false},
        {"Road",
         CMD::Engineering,
         "press F1\nexpect 20000 Bypass Survey\ntap Method\npress UP RIGHT F1\nexpect 20000 Def Chainage\npress DOWN\n"
         "type 1030\npress ENTER F1\nexpect 20000 Stake Stringline",
         {1984.5, 1027.9, 100.5},
         true},
    };
    for (const auto& [name, program, way, place, hasPegs] : DAY) {
        SCOPED_TRACE(name);
        Open(program, way);
        Work(place);
        if (hasPegs)
            LeavePeg(place);
        PlayKeys(std::string("shot pole-day-") + std::to_string(program) + "\npress SHIFT F6\nexpect 20000 Main Menu");
    }
}
} // namespace
