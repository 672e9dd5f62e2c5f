// A point has its setup with it, or the surveyor is told why it is not stored: on each measuring screen, whatever
// becomes of the job's memory.
#include "Baselink/Files/PathMap.h"
#include "Baselink/Hardware.h"
#include "Jobstore/DbFilter.h"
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

    // The one that is in goes, and the one that was put aside comes; an empty one at first.
    static void SwapCards()
    {
        const auto card = CDT::FIL::PathMapC::getRoot(1);
        const auto aside = card.parent_path() / "CardAside", out = card.parent_path() / "CardOut";
        InsertCard(false);
        std::filesystem::create_directories(aside);
        std::filesystem::rename(card, out);
        std::filesystem::rename(aside, card);
        std::filesystem::rename(out, aside);
        InsertCard(true);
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
} // namespace
