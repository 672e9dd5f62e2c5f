#pragma once

#include "Appframe/Data/JobComboBox.h"
#include "Appframe/Measuring/SetupFit.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Baselink/Hardware.h"
#include "Common/StationBase/MeasCtrl/SetupInForce.h"
#include "Common/StationBase/Test/Cards.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Registry/Commands.h"
#include "Screenkit/Application.h"

// What a program stands on changes while it is open. It must go on as if it had been begun with the new one.
template <class FixtureT = TestMeasuringC>
class TestChangesC : public FixtureT {
protected:
    struct ProgramT {
        const char* name;

        // From the main menu to the screen that measures, and DIST
        std::function<void()> begin;

        // The value that depends on the source, as it is now; NaN: none. Asked in the screen thread until it is right
        std::function<double()> see;

        // Writes the source in place of what is there, moved so far: all its records are new. None: it is gone.
        std::function<void(ODM::DbDatabaseC& job, std::optional<double> by)> write;

        // Moves it in the records that it has
        std::function<void(ODM::DbDatabaseC& job, double by)> correct;

        // What the message calls it when it is gone, and what the screen shows where another is chosen
        StringC source, choice;

        // The job with the source, on the card. It is there.
        StringC job;
        long subKind = 0;

        // That value in the point stored last, and the key that stores it: REC of a program that measures, with DIST on F2
        std::function<double()> stored = {};
        unsigned short store = GUI::KEY_F3;
        bool Measures() const { return stored && store == GUI::KEY_F3; }
    };

    // All causes, each with the program begun anew
    void TestAll(const ProgramT& program)
    {
        SCOPED_TRACE(program.name);
        FixtureT::template Change<WPI::InstrumentSetupC>( // what nobody has set up follows no correction
            [](auto& setup) { setup.SetSetupMethod(SDI::WMXSetupDataC::SM_SetAzimuth); });
        Change(program, [&](auto& job) { program.write(job, 1); });
        program.begin();
        const double moved = Read(program);
        Leave();
        struct CauseT {
            const char* name;
            std::function<void()> happen;
        };
        const CauseT causes[] = {
            {"corrected above", [&] { Above([&] { Change(program, [&](auto& job) { program.correct(job, 1); }); }); }},
            {"made anew above", [&] { Above([&] { Change(program, [&](auto& job) { program.write(job, 1); }); }); }},
            {"card",
             [&] {
                 ComeBackWithOtherFile(program, 1);
                 Confirm({program.job + OTHER});
             }},
        };
        for (const CauseT& cause : causes) {
            SCOPED_TRACE(cause.name);
            Change(program, [&](auto& job) { program.write(job, 0); });
            program.begin();
            EXPECT_GT(std::abs(Read(program) - moved), 0.5);
            cause.happen();
            EXPECT_TRUE(this->Until([&] { return std::abs(program.see() - moved) < 0.0015; }))
                << this->Do(program.see) << " for " << moved;
            Leave();
        }
        TestGone(program);
        if (program.stored)
            TestCardBeforeRec(program, moved);
        if (program.Measures())
            TestStation(program);
        TestOtherCard(program);
    }

    // The colleague's file has other numbers.
    void ComeBackWithOtherFile(const ProgramT& program, std::optional<double> by)
    {
        namespace fs = std::filesystem;
        const auto file = [](const std::string& folder, const std::string& name) { return folder + name + ".job"; };
        const std::string card = ABL::AppSystemInfoC::GetDatabasePath(ABL::AppSystemInfoC::DEV_Card, 0);
        const std::string office =
            ABL::AppSystemInfoC::GetDatabasePath(ABL::AppSystemInfoC::DEV_Internal, 0) + "Office/";
        const std::string name = this->Do([&] { return FindJob(program).GetDatabaseName(); });
        InsertCard(false);
        this->Do([&] {
            fs::create_directories(office);
            ODM::DbConnectionC connection;
            connection.Connect(office.c_str());
            ODM::DbDatabaseInfoC info;
            info.SetJobName(program.job);
            info.SetSubKind(program.subKind);
            connection.CreateDatabase(info);
            ODM::DbDatabaseC job;
            job.UseConnection(&connection);
            job.Open(info);
            ODM::DbTransactionC transaction;
            transaction.Begin();
            program.write(job, 5);
            program.write(job, by);
            transaction.Commit();
            job.Close();
            fs::copy_file(file(office, info.GetDatabaseName()), file(card, name), fs::copy_options::overwrite_existing);
            fs::remove_all(office);
        });
        InsertCard(true);
        this->Until([] { return (ABL::AppSystemInfoC::GetAvailableDevices() & ABL::AppSystemInfoC::DEV_Card) != 0; });
    }

    static void InsertCard(bool isIn) { BSS::HAL::SimulationC::Instance().InsertCard(isIn); }

    // Messages, in any order
    void Confirm(std::vector<StringC> texts)
    {
        while (!texts.empty()) {
            auto shown = texts.end();
            const auto isShown = [&](const GUI::ScreenStateT& screen) {
                shown = std::ranges::find_if(texts, [&](auto& text) { return screen.modal && screen.Contains(text); });
                return shown != texts.end();
            };
            this->Await(isShown, texts.front());
            texts.erase(shown);
            GUI::HostC::Press({GUI::KEY_F4});
        }
    }

    // While the data stand above the program
    void Above(const std::function<void()>& change)
    {
        this->On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::DataManagement); });
        this->Expect(L"Data: ");
        change();
        GUI::HostC::Press({GUI::KEY_ESC});
    }

    void Change(const ProgramT& program, const std::function<void(ODM::DbDatabaseC&)>& change)
    {
        this->Do([&] {
            ABL::JobHelperC job;
            ASSERT_TRUE(job.Open(FindJob(program), ABL::AppSystemInfoC::DEV_Card));
            ODM::DbTransactionC transaction;
            transaction.Begin();
            change(*job.GetDatabase());
            transaction.Commit();
        });
    }

    // To the main menu
    void Leave() { this->Press({GUI::KEY_SHIFT, GUI::KEY_F6}, L"Main Menu"); }

private:
    static ODM::DbDatabaseInfoC FindJob(const ProgramT& program)
    {
        ABL::DatabaseListIteratorC jobs(ABL::AppSystemInfoC::DEV_Card, 0, program.subKind);
        EXPECT_TRUE(jobs.Search(program.job, false)) << UTL::ToUtf8(program.job);
        return *jobs.GetDbDatabaseInfo();
    }

    double Read(const ProgramT& program)
    {
        EXPECT_TRUE(this->Until([&] { return !std::isnan(program.see()); }));
        return this->Do(program.see);
    }

    void TestGone(const ProgramT& program)
    {
        for (const bool isCard : {false, true}) {
            SCOPED_TRACE(isCard ? "no more on the card" : "deleted above");
            Change(program, [&](auto& job) { program.write(job, 0); });
            program.begin();
            Read(program);
            std::vector<StringC> messages{program.source + L" has been deleted meanwhile"};
            if (isCard) {
                ComeBackWithOtherFile(program, std::nullopt);
                messages.push_back(program.job + OTHER);
            } else {
                Above([&] { Change(program, [&](auto& job) { program.write(job, std::nullopt); }); });
            }
            Confirm(messages);
            this->Expect(program.choice);
            Leave();
        }
    }

    // A REC that is pressed too late for what was shown goes to the message.
    void TestCardBeforeRec(const ProgramT& program, double moved)
    {
        SCOPED_TRACE("card between DIST and REC");
        Change(program, [&](auto& job) { program.write(job, 0); });
        program.begin();
        Read(program);
        const auto count = this->Points().size();
        ComeBackWithOtherFile(program, 1);
        this->Expect(program.job + OTHER);
        GUI::HostC::Press({program.store});
        Confirm({program.job + OTHER});
        EXPECT_EQ(this->Points().size(), count);
        EXPECT_TRUE(this->Until([&] { return std::abs(program.see() - moved) < 0.0015; }));
        Store(program, moved);
        Leave();
    }

    // By 1 m to the east and north; the user has confirmed that all goes with it.
    void TestStation(const ProgramT& program)
    {
        SCOPED_TRACE("station corrected above");
        Change(program, [&](auto& job) { program.write(job, 0); });
        program.begin();
        const double before = Read(program);
        Above([this] {
            const auto setup = this->Do([] { return WBL::GetSetupInForce(); });
            const auto& place = setup.GetStationPosition();
            this->AddPoint(setup.GetStationId(), place.GetEast() + 1, place.GetNorth() + 1, place.GetHeight());
            EXPECT_TRUE(this->Do([&] {
                return ABL::SetupFitC(ABL::AppSystemInfoC::GetMeasJobDatabase(false), setup.GetStationId()).Apply();
            }));
        });

        // Nothing is shown any more, or what it is from the new place.
        EXPECT_TRUE(this->Until([&] { return !(std::abs(program.see() - before) < 0.5); }));
        GUI::HostC::Press({GUI::KEY_F2});
        EXPECT_TRUE(this->Until([&] { return std::abs(program.see() - before) > 0.5; })) << this->Do(program.see);
        Store(program, this->Do(program.see));
        Leave();
    }

    void Store(const ProgramT& program, double value)
    {
        const auto count = this->Points().size();
        GUI::HostC::Press({program.store});
        if (program.Measures())
            this->WaitForPoint(count + 1);
        EXPECT_TRUE(this->Until([&] { return std::abs(program.stored() - value) < 0.0015; }))
            << this->Do(program.stored) << " for " << value;
    }

    // A program above ends while another card is in: nothing is lost
    void TestOtherCard(const ProgramT& program)
    {
        SCOPED_TRACE("another card for a while");
        Change(program, [&](auto& job) { program.write(job, 0); });
        program.begin();
        const double before = Read(program);
        SwapCards();
        this->On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ReflectorManagement); });
        this->Do(
            [] { GUI::AppMgntC::GetApplication(CMD::ReflectorManagement)->Close(GUI::FunctionKeyI::EC_KEY_QUIT); });
        EXPECT_FALSE(this->Screen().modal) << this->Failure().message();
        SwapCards();
        EXPECT_TRUE(this->Until([&] { return std::abs(program.see() - before) < 0.0015; }))
            << this->Do(program.see) << " for " << before;
        Leave();
    }

    static constexpr const wchar_t* OTHER = L" has come back";
};
