#include "Baselink/Loader.h"

#include "Baselink/Files/File.h"
#include "Baselink/Hardware.h"
#include "Baselink/Resources.h"
#include "Baselink/TrialLoad.h"
#include "Toolbox/Log.h"

#include <filesystem>
#include <gmock/gmock.h>
#include <thread>

namespace fs = std::filesystem;

namespace {
struct Libraries : testing::Test {
    Libraries()
    {
        fs::remove_all(oFolder);
        fs::create_directories(oFolder / "texts");
        fs::create_directories(oFolder / "bitmaps");
        for (const char* szName : {"libLintera.so", "libPhrasebook.so"})
            fs::copy_file(TEST_PLUGIN, oFolder / szName);
        LOD::LibraryC::SetFolder(oFolder);
    }
    ~Libraries() override { LOD::LibraryC::SetFolder({}); }
    const fs::path oFolder = fs::absolute("libraries");
};
} // namespace

TEST_F(Libraries, ApplicationsLoadInOrderAndMissingOnesAreSkipped)
{
    auto& oApplications = *LOD::APP::AppLoadManagerC::getInstance();
    EXPECT_EQ(oApplications.loadApplications(), RC_OK);
    EXPECT_TRUE(oApplications.getLoadedApps().empty());

    BSS::BIO::SaveFile(oFolder / "applications.ini", "[10080]\nlibrary=Dellquor\ntype=1\n[10010]\nlibrary=Lintera\n"
                                                     "type=2\n[10020]\nlibrary=../Lintera\ntype=1\n");
    EXPECT_EQ(oApplications.loadApplications(), RC_OK);
    ASSERT_EQ(oApplications.getLoadedApps().size(), 1u);
    LOD::APP::ApplicationC oApplication = oApplications.getLoadedApps()[0];
    EXPECT_EQ(oApplication.getId(), 10010u);
    EXPECT_EQ(oApplication.getType(), 2);
    EXPECT_EQ(oApplication.start(3, 4), 304);
}

TEST_F(Libraries, FaultyApplicationsAreLoggedAndLeftOut)
{
    struct : UTL::LogSinkI {
        void Write(const char*, long, unsigned long, const char* szMessage) override { strText += szMessage; }
        std::string strText;
    } oLog;
    UTL::LogManagementC::AddSink(&oLog);
    BSS::BIO::SaveFile(oFolder / "libText.so", "This is no library.");
    fs::copy_file(TEST_PLUGIN, oFolder / "libCut.so");
    fs::resize_file(oFolder / "libCut.so", 1000);
    fs::copy_file(THROWING_PLUGIN, oFolder / "libThrowing.so");
    fs::copy_file(TEST_PLUGIN, oFolder / "libSound.so");
    BSS::BIO::SaveFile(oFolder / "applications.ini", "[1]\nlibrary=Missing\n[2]\nlibrary=Text\n[3]\nlibrary=Cut\n"
                                                     "[4]\nlibrary=Throwing\n[10010]\nlibrary=Sound\n"
                                                     "[10011]\nlibrary=Sound\n");

    // Each start of the instrument loads in a thread of its own.
    auto& oApplications = *LOD::APP::AppLoadManagerC::getInstance();
    for (int iStart = 0; iStart < 2; ++iStart) {
        oLog.strText.clear();
        std::thread([&] { EXPECT_EQ(oApplications.loadApplications(), RC_OK); }).join();
        ASSERT_EQ(oApplications.getLoadedApps().size(), 2u);
        EXPECT_EQ(oApplications.getLoadedApps()[0].getId(), 10010u);
        for (const char* szLine : {"Application 1 is not loaded", "Application 2 is not loaded",
                                   "Application 3 is not loaded", "Application 4 is not loaded: no licence\n",
                                   "Application 10011 cannot be started: Sound has no function Start10011\n"})
            EXPECT_THAT(oLog.strText, testing::HasSubstr(szLine));
    }
}

// What was found sound is not tried again, until it changes.
TEST_F(Libraries, AnApplicationThatIsDamagedLaterIsLeftOutThen)
{
    fs::copy_file(TEST_PLUGIN, oFolder / "libLater.so");
    const std::set oFiles{oFolder / "libLintera.so", oFolder / "libLater.so"};
    const auto CountFaults = [&](const char* szTrialProgram) {
        return LOD::FindFaultyLibraries(szTrialProgram, oFiles, oFolder / "sound").size();
    };
    EXPECT_EQ(CountFaults(TRIAL_PROGRAM), 0u);
    EXPECT_EQ(CountFaults("/bin/false"), 0u);
    fs::remove(oFolder / "libLater.so");
    BSS::BIO::SaveFile(oFolder / "libLater.so", "This is no library.");
    EXPECT_EQ(CountFaults(TRIAL_PROGRAM), 1u);
}

TEST_F(Libraries, TextsComeFromTheModuleAndTheApplicationsFiles)
{
    BSS::BIO::SaveFile(oFolder / "texts/10010.txt", "1=Größe = 1\\nm\n\nnonsense\n2=\n");
    EXPECT_EQ(RSC::LoadTxt(0, 4000), L"Auto Position");
    EXPECT_EQ(RSC::LoadTxt(10010, 1), L"Größe = 1\nm");
    EXPECT_EQ(RSC::LoadTxt(10010, 2), L"");
    EXPECT_EQ(RSC::LoadTxt(10010, 3), L"xx");
    std::wstring strText = L"kept";
    EXPECT_FALSE(RSC::LoadTxt(strText, 0, 99));
    EXPECT_FALSE(RSC::LoadTxt(strText, 12345, 1));
    EXPECT_EQ(strText, L"kept");
}

TEST_F(Libraries, BitmapsTellTheirSize)
{
    BSS::BIO::SaveFile(oFolder / "bitmaps/7.png",
                       std::string("\x89PNG\r\n\x1A\n\0\0\0\x0DIHDR\0\0\1\x40\0\0\0\xF0", 24));
    BSS::BIO::SaveFile(oFolder / "bitmaps/8.png", "\x89PNG");
    const RSC::BitmapManagerC& oBitmaps = *RSC::BitmapManagerC::Instance();
    EXPECT_EQ(oBitmaps.GetWidth(7), 320);
    EXPECT_EQ(oBitmaps.GetHeight(7), 240);
    EXPECT_EQ(oBitmaps.GetWidth(8), 0);
    EXPECT_EQ(oBitmaps.GetData(9), "");
}

TEST(Beeps, SoundAsLoudAsTheyAreSet)
{
    std::vector<std::pair<int, int>> vecSounds;
    CIO::BEE::CommonBeepControllerC oLoudspeaker;
    oLoudspeaker.SetSound(
        [&](unsigned short unKind, unsigned short unMode) { vecSounds.emplace_back(unKind, unMode); });
    EXPECT_EQ(oLoudspeaker.setBeepMode(CIO::BEE::BT_INFO, 0), RC_OK);
    EXPECT_EQ(oLoudspeaker.setBeepMode(CIO::BEE::BT_LONG, 2), RC_OK);
    EXPECT_EQ(oLoudspeaker.setBeepMode(CIO::BEE::BT_LONG, 3), CPI::RC_INVALID_VALUE);
    oLoudspeaker.beepInfo();
    oLoudspeaker.beepLong();
    RSC::Beep(RSC::BEEP_Loud);
    int iCommands = 0;
    RSC::SetBeep(RSC::BEEP_Loud, [&] { ++iCommands; });
    RSC::Beep(RSC::BEEP_Loud);
    RSC::SetBeep(RSC::BEEP_Loud, {});
    oLoudspeaker.SetSound({});
    EXPECT_EQ(vecSounds, (std::vector<std::pair<int, int>>{{2, 2}, {1, 2}}));
    EXPECT_EQ(iCommands, 1);
}
