// A point has its setup with it, or the surveyor is told why it is not stored: on each measuring screen, whatever
// becomes of the job's memory.
#include "Common/StationBase/Test/Cards.h"
#include "Jobstore/DbFilter.h"
#include "NimboCore/Sensor/MeasData.h"
#include "Simulator/Test/MeasuringScreens.h"

#include <optional>

namespace {
using GUI::HostC;
constexpr auto CARD = ABL::AppSystemInfoC::DEV_Card;

class Jobs : public MeasuringScreensC, public testing::WithParamInterface<ScreenT> {
protected:
    void SetUp() override { SetUpFor(GetParam()); }

    static void InsertCard(bool isIn)
    {
        BSS::HAL::SimulationC::Instance().InsertCard(isIn);
        HostC::WaitIdle(PATIENCE_MS);
    }

    // Measured and not deleted
    static std::size_t CountPoints()
    {
        std::size_t count = 0;
        ODM::DbTransactionC transaction;
        transaction.Begin(false, true);
        auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
        for (const auto& meas : ODM::DbWMXMeasurementExtentC(job).SetupIterator()) {
            const auto& setup = meas->GetWMXInstrumentSetup();
            EXPECT_TRUE(setup.IsInDB() && setup->GetStationTechPoint().IsInDB());
            EXPECT_TRUE(meas->GetWMXCorrection().IsInDB() && meas->GetWMXCalibration().IsInDB());
            const auto id = meas->GetResultTechPoint()->GetAbstractPoint()->GetPointId();
            EXPECT_NE(id, setup->GetStationTechPoint()->GetAbstractPoint()->GetPointId());
            ++count;
        }
        return count;
    }

    // What the screen says, empty when the point is stored
    static StringC StoreWith(unsigned short key)
    {
        const auto before = Do([] {
            return ABL::AppSystemInfoC::GetMeasJobDatabase(false) ? std::optional(CountPoints()) : std::nullopt;
        });
        HostC::Press({key});
        EXPECT_TRUE(Until([=] { return GUI::DesktopC::IsModalActive() || (before && CountPoints() > *before); }));
        StringC message;
        for (const auto& item : Screen().texts)
            message += item.text + L" ";
        return Confirm() ? message : StringC();
    }

    // False: there is no message
    static bool Confirm()
    {
        bool isThere = false;
        while (Do([] { return GUI::DesktopC::IsModalActive(); })) {
            isThere = true;
            HostC::Press({GUI::KEY_ENTER});
        }
        return isThere;
    }

    static void ExpectRefused(const char* what, unsigned short key, const StringC& reason)
    {
        const auto message = StoreWith(key);
        EXPECT_NE(message.find(reason), StringC::npos) << what << ": " << UTL::ToUtf8(message);
    }
};

TEST_P(Jobs, TakeAPointWithItsSetupOrSayWhyNot)
{
    constexpr auto ALL = GUI::KEY_F1, REC = GUI::KEY_F3;
    const auto begin = [](const StringC& job) {
        PrepareJob(GetParam(), job, CARD);
        Open(GetParam().program, GetParam().way);
    };
    begin(L"Site");
    InsertCard(false);
    ExpectRefused("card out", ALL, L"No memory card");
    InsertCard(true);
    EXPECT_EQ(StoreWith(REC), L"") << "card back";

    if (GetParam().isOneShot)
        begin(L"Site2");
    const StringC job = Do([] { return ABL::AppSystemInfoC::GetMeasJobDbInfo()->GetJobName(); });
    SwapCards();
    ExpectRefused("another card", ALL, job);
    SwapCards();
    EXPECT_EQ(StoreWith(REC), L"") << "first card back";
}

// Not those that have made a setup, or hold one, for a series of sights
std::vector<ScreenT> GetScreens()
{
    std::vector<ScreenT> screens{{"Cogo", CMD::Cogo,
                                  "press F1\nexpect 20000 COGO Main Menu\ntap Inverse\nexpect 20000 Inverse Pt to "
                                  "Arc\ntype 1\nexpect 20000 Inverse Pt to Pt\npress F5\nexpect 20000 Survey: ",
                                  true}};
    for (const auto& screen : SCREENS) {
        if (screen.program != CMD::Setup && screen.program != CMD::Sets && screen.program != CMD::Traverse)
            screens.push_back(screen);
    }
    return screens;
}
INSTANTIATE_TEST_SUITE_P(On, Jobs, testing::ValuesIn(GetScreens()), [](const auto& info) { return info.param.name; });

// Also the sights of a setup, a set and a traverse
class CardsBetweenDistAndRec : public Jobs {
protected:
    // A colleague adds a point.
    static void TakeToOffice(const StringC& job)
    {
        InsertCard(false);
        Do([&] {
            ChangeInOffice(job, [](auto& changed) { SMP::AddControlPoint(changed, L"OFFICE", 1, 2, 3); });
        });
        InsertCard(true);
    }

    static void MeasureDistance()
    {
        HostC::Press({GUI::KEY_F2});
        EXPECT_TRUE(Until([] {
            const auto* const front = Front();
            return front && front->GetSurveyModel()->GetMeas().IsHorizontalDistValid();
        }));
    }
};

TEST_P(CardsBetweenDistAndRec, LeaveTheShotToItsJob)
{
    const struct {
        const char* name;
        std::function<void(const StringC& job)> goes;
        std::function<void()> comes;
        const wchar_t* told; // none: the name of the job
    } CAUSES[] = {
        {"card out", [](auto&) { InsertCard(false); }, [] { InsertCard(true); }, L"No memory card"},
        {"another card", [](auto&) { SwapCards(); }, [] { SwapCards(); }, nullptr},
        {"corrected in the office", TakeToOffice, [] {}, L"has come back"},
    };
    int jobs = 0;
    for (const auto& [name, goes, comes, told] : CAUSES) {
        SCOPED_TRACE(name);
        if (jobs == 0 || GetParam().isOneShot) {
            PrepareJob(GetParam(), L"Site" + std::to_wstring(++jobs), CARD);
            Open(GetParam().program, GetParam().way);
        }
        const StringC job = Do([] { return ABL::AppSystemInfoC::GetMeasJobDbInfo()->GetJobName(); });
        const auto count = Points().size();
        MeasureDistance();
        goes(job);
        HostC::Press({GUI::KEY_F3});
        Expect(told ? told : job);
        EXPECT_TRUE(Confirm());
        comes();
        EXPECT_FALSE(Confirm()) << Failure().message();
        HostC::Press({GUI::KEY_F3});
        EXPECT_TRUE(Until([=] { return ReadPoints().size() > count; }));
        EXPECT_NEAR(Points().back().meas.GetSlopeDistance(), 20, 1e-6);
        EXPECT_EQ(Points().size(), count + 1);
    }
}
INSTANTIATE_TEST_SUITE_P(On, CardsBetweenDistAndRec, testing::ValuesIn(SCREENS),
                         [](const auto& info) { return info.param.name; });
} // namespace
