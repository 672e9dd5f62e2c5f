#include "Appframe/Shell/CommandFactory.h"
#include "Applications/Common/DXFImport/DxfConfig.h"
#include "Baselink/Files/File.h"
#include "Baselink/Hardware.h"
#include "Common/Converters/RunController.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Jobstore/DbFilter.h"
#include "Registry/Commands.h"

#include <atomic>
#include <fcntl.h>
#include <sys/statvfs.h>
#include <unistd.h>

extern "C" unsigned long Start14000(int, int);

namespace {
using namespace GUI;
using TestScreen::ValueOf;

constexpr unsigned short YES = KEY_F6, NO = KEY_F4;

// What every memory has free; 0: the truth
std::atomic<unsigned long long> s_ullFree = 0;

class ImportScreen : public TestMeasuringC {
protected:
    static void AddFile(const std::string& name, const std::string& text)
    {
        ASSERT_TRUE(BSS::BIO::SaveFile(EXP::GetDataFolder() / name, text));
    }

    static std::string Points(int count)
    {
        std::string text = "0\nSECTION\n2\nENTITIES\n0\nTEXT\n";
        for (int i = 0; i < count; ++i)
            text += "0\nPOINT\n10\n1000\n20\n2000\n";
        return text + "0\nEOF\n";
    }

    static void Begin()
    {
        Do([] { Start14000(0, 0); });
        Expect(L"Import DXF File");
    }

    // Without waiting for what it does
    static void PressOnly(unsigned short key)
    {
        HostC::Key(key, true);
        HostC::Key(key, false);
    }

    static unsigned long CountPoints()
    {
        return Do(
            [] { return ODM::DbTechnicalPointExtentC(ABL::AppSystemInfoC::GetMeasJobDatabase(false)).GetCount(); });
    }
};

class ImportScreenWithoutJob : public ImportScreen {
protected:
    ImportScreenWithoutJob() { m_bWithJob = false; }
};

TEST_F(ImportScreenWithoutJob, SaysWhatIsMissing)
{
    Do([] { BSS::HAL::SimulationC::Instance().InsertCard(false); });
    Begin();
    Press({KEY_F1}, L"No memory card");
    Press({KEY_F4});
    Do([] { BSS::HAL::SimulationC::Instance().InsertCard(true); });
    Press({KEY_F1}, L"There is no DXF file");
    AddFile("plan.dxf", Points(1));
    Press({KEY_F4, KEY_F1}, L"plan");
    Press({KEY_F1}, L"Choose a job first.");
}

TEST_F(ImportScreen, TellsOfBadFilesAndDeletesThem)
{
    AddFile("PLAN.DXF", "0\nPOINT\n10\nx\n");
    AddFile("Stra\xDF"
            "e.dxf",
            std::string(2047, ' '));
    AddFile("notes.txt", "");
    Begin();
    Press({KEY_F1}, L"Line 4: a coordinate");
    Press({KEY_F4, KEY_ENTER}, L"DXF Files");
    EXPECT_EQ(ValueOf(Screen(), L"Straße"), L"1");
    Press({KEY_F4}, L"Delete PLAN.DXF?");
    Press({YES});
    Press({KEY_ESC}, L"Import DXF File");
    Press({KEY_F1}, L"Line 1: the file ends");
    Press({KEY_F4, KEY_ENTER, KEY_F4}, L"Delete Straße.dxf?");
    Press({YES});
    Press({KEY_F4, KEY_F1, KEY_F1}, L"There is no DXF file");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(EXP::GetDataFolder()), {}), 1);
}

TEST_F(ImportScreen, KeepsSettingsOnlyWithCont)
{
    Do([] {
        CPI::ConfigSetArchiveC former(14000, 1, 2);
        former << StringC(L"Old");
        former.Store();
    });
    AddFile("plan.dxf", Points(1));
    Begin();
    Press({KEY_F2}, L"Pt_");
    Press({KEY_DOWN});
    Enter(L"ABCDEFG");
    Press({KEY_DOWN, KEY_DOWN, KEY_LEFT}, L"Millimetre");
    Press({KEY_F1, KEY_F2, KEY_F5}, L"Pt_");
    Press({KEY_SHIFT, KEY_F5}, L"V5.10 / ");
    Press({KEY_F4, KEY_ESC}, L"Import DXF File");
    Press({KEY_F1}, L"Passed over: 1");
    Press({NO});
    Expect(L"Main Menu");
    Do([] {
        ODM::DbTransactionC transaction;
        transaction.Begin(false, true);
        const auto point = ODM::DbTechnicalPointExtentC(ABL::AppSystemInfoC::GetMeasJobDatabase(false))
                               .SetupIterator({ODM::SO_Descending})
                               .GetElement();
        EXPECT_EQ(point->GetAbstractPoint()->GetPointId(), L"ABCDEF1");
        EXPECT_DOUBLE_EQ(point->GetPosition().GetNorth(), 2);
    });
    Begin();
    Press({KEY_F2}, L"Millimetre");
}

// ESC waits behind CONT, so the run finds it whenever it looks.
TEST_F(ImportScreen, AsksBeforeStopping)
{
    AddFile("plan.dxf", Points(30));
    Begin();
    const auto before = CountPoints();
    for (const auto answer : {YES, NO}) {
        Do([] {
            PressOnly(KEY_F1);
            PressOnly(KEY_ESC);
        });
        Expect(L"Stop the import?");
        Press({answer});
    }
    Expect(L"Points: 30");
    EXPECT_EQ(CountPoints(), before + 30);
    Press({YES});
    EXPECT_EQ(ValueOf(Screen(), L"Progress"), L"0 %");
}

// The user does what the message says, and has one copy.
TEST_F(ImportScreenWithoutJob, AnImportThatEndsEarlyLeavesNothingInTheJob)
{
    Do([] { MakeTestJob(L"Site", ABL::AppSystemInfoC::DEV_Card); });
    AddFile("plan.dxf", Points(20000));
    Begin();
    const auto begin = [] {
        PressOnly(KEY_F1);
        Await([](const auto& screen) { return std::wcstol(ValueOf(screen, L"Progress").c_str(), nullptr, 10) > 5; },
              L"The progress");
    };
    begin();
    s_ullFree = 400 * 1024;
    Expect(L"Nothing is imported. Delete old files.");
    s_ullFree = 0;
    Press({KEY_F4});
    EXPECT_EQ(CountPoints(), 0U);

    begin();
    Expect(L"Do not remove the memory card");
    PressOnly(KEY_ESC);
    Expect(L"Stop the import?");
    PressOnly(NO);
    Expect(L"Do not remove the memory card");
    BSS::HAL::SimulationC::Instance().InsertCard(false);
    Expect(L"No memory card. Insert it and try again.");
    Press({KEY_F4});
    BSS::HAL::SimulationC::Instance().InsertCard(true);
    HostC::WaitIdle();
    EXPECT_EQ(CountPoints(), 0U);
    Press({KEY_F1}, L"Points: 20000");
    EXPECT_EQ(CountPoints(), 20000U);
}

TEST_F(ImportScreen, TakesTheUnitOfTheDrawingOrTheConfiguredOne)
{
    AddFile("plan.dxf", "0\nSECTION\n2\nHEADER\n9\n$INSUNITS\n70\n7\n0\nENDSEC\n" + Points(1));
    Begin();
    const auto before = CountPoints();
    Press({KEY_F1}, L"The drawing is in kilometres");
    Press({KEY_ESC}, L"Import DXF File");
    EXPECT_EQ(CountPoints(), before);
    for (const auto& [key, north] : {std::pair(KEY_F1, 2e6), {KEY_F4, 2e3}}) {
        Press({KEY_F1, static_cast<unsigned short>(key)}, L"Points: 1");
        Press({YES});
        Do([&] {
            ODM::DbTransactionC transaction;
            transaction.Begin(false, true);
            const auto point = ODM::DbTechnicalPointExtentC(ABL::AppSystemInfoC::GetMeasJobDatabase(false))
                                   .SetupIterator({ODM::SO_Descending})
                                   .GetElement();
            EXPECT_DOUBLE_EQ(point->GetPosition().GetNorth(), north);
        });
    }
}

TEST_F(ImportScreen, AsksForTheUnitWhenTheDrawingNamesNoneAndTheInstrumentHasAnother)
{
    AddFile("plan.dxf", Points(1));
    Do([] { ConfigC::Instance()->SetUnitDistance(UnitDistanceC::IntFoot); });
    Begin();
    const auto before = CountPoints();
    Press({KEY_F1}, L"names no unit");
    Press({KEY_F4}, L"Units of the File");
    EXPECT_EQ(CountPoints(), before);
    Press({KEY_DOWN, KEY_DOWN, KEY_DOWN, KEY_RIGHT, KEY_F1}, L"Import DXF File");
    Press({KEY_F1}, L"Points: 1"); // in feet, as the instrument
    Press({YES, KEY_F2}, L"Units of the File");
    Press({KEY_DOWN, KEY_DOWN, KEY_DOWN, KEY_LEFT, KEY_F1}, L"Import DXF File");
    Press({KEY_F1, KEY_F1}, L"Points: 1");
    Do([] {
        ODM::DbTransactionC transaction;
        transaction.Begin(false, true);
        std::vector<double> north;
        for (const auto& point : ODM::DbTechnicalPointExtentC(ABL::AppSystemInfoC::GetMeasJobDatabase(false))
                                     .Select(ODM::DbTechPointIdWildcardFilterC(L"Pt_*")))
            north.push_back(point->GetPosition().GetNorth());
        EXPECT_EQ(north, (std::vector<double>{2000 * 0.3048, 2000}));
    });
}

// The instrument is in metres all the time.
TEST_F(ImportScreen, AsksWhetherTheUnitOfFormerDrawingsHoldsForTheNextOnes)
{
    AddFile("plan.dxf", Points(1));
    Begin();
    Press({KEY_F2}, L"Units of the File");
    Press({KEY_DOWN, KEY_DOWN, KEY_DOWN, KEY_RIGHT, KEY_F1}, L"Import DXF File");
    Press({KEY_F1}, L"Points: 1");
    Press({NO}, L"Main Menu");
    Begin();
    Press({KEY_F1}, L"names no unit");
    Press({KEY_F1}, L"Points: 1");
    Press({YES, KEY_F1}, L"Points: 1");
}

TEST_F(ImportScreen, AnotherJobThanThatOfTheProgramBelowIsRefusedOnce)
{
    AddFile("plan.dxf", Points(1));
    Do([] {
        MakeTestJob(L"Other");
        ABL::CommandFactoryContainerC::ExecuteCommand(CMD::Survey);
    });
    Press({KEY_F1}, L"Survey: Other");
    Begin();
    Press({KEY_DOWN, KEY_RIGHT, KEY_F1}, L"is at work with the job");
    Press({KEY_F4}, L"Site");
    Press({KEY_LEFT, KEY_F1}, L"Points: 1");
}
} // namespace

// The free space of a memory is asked for here.
extern "C" int statvfs(const char* path, struct statvfs* status)
{
    const int file = open(path, O_RDONLY | O_CLOEXEC);
    const int result = fstatvfs(file, status);
    close(file);
    if (s_ullFree != 0)
        status->f_bavail = s_ullFree / status->f_frsize;
    return result;
}
