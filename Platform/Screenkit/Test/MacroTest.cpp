#include "Baselink/System.h"
#include "Screenkit/MenuDialog.h"
#include "Screenkit/Test/TestDesktop.h"

#include <filesystem>
#include <fstream>
#include <sstream>
#include <thread>

using namespace GUI;

namespace {
void Write(const std::string& strFile, const std::string& strText)
{
    std::ofstream(strFile) << strText;
}

std::string Read(const std::string& strFile)
{
    std::stringstream oText;
    oText << std::ifstream(strFile).rdbuf();
    return oText.str();
}

// An instrument that the host starts, with a menu that counts what was chosen
class InstrumentC : public DesktopTaskC {
public:
    InstrumentC()
        : m_oHost(
              [this](unsigned short unMessage, unsigned long) {
                  if (unMessage == OAL::HM_START)
                      SwitchOn();
              },
              OBS::UM_DIRECT)
    {
        m_oHost.Attach(OAL::GetHostSubject());
    }
    ~InstrumentC() override
    {
        m_oHost.Detach();
        stop(BSS::TSK::PM_NORMAL);
        waitForStop(BSS::TSK::PM_NORMAL);
    }

    void SwitchOn()
    {
        waitForStop(BSS::TSK::PM_NORMAL);
        start(BSS::TSK::SM_NORMAL);
        ++m_iStarts;
    }

    int m_iStarts = 0;

private:
    class SwitchC : public StopFirmwareI {
    public:
        explicit SwitchC(InstrumentC& oInstrument) : m_oInstrument(oInstrument) {}
        void StopFirmware(bool force) override
        {
            if (!force && !IsStopAllowed())
                return;
            m_bStopping = true;
            PrepareForStop();
            m_oInstrument.stop(BSS::TSK::PM_NORMAL);
        }
        void PowerOff() override { StopFirmware(true); }
        void Suspend() override {}
        void OnRestart() override {}

    private:
        InstrumentC& m_oInstrument;
    };

    class MenuC : public MenuDialogC {
    public:
        MenuC()
        {
            SetTitleStr(L"Main Menu");
            AddItemStr(L"Survey", 1);
            AddItemStr(L"Setup", 2);
        }
        void OnSelectionDone() override
        {
            ShowMsgStr(L"Chosen: " + std::to_wstring(GetSelected()) + L" after " + std::to_wstring(++m_iCount));
        }

    private:
        int m_iCount = 0;
    };

    void OnTaskStart() override
    {
        SubSystemC::SetStopFirmwareHandler(std::make_unique<SwitchC>(*this));
        auto poMenu = std::make_unique<SingleDialogAppC>();
        poMenu->SetCaptionStr(L"Main");
        poMenu->SetDialog(std::make_unique<MenuC>());
        AppMgntC::SetActiveApp(std::move(poMenu));
    }

    OBS::ObserverC m_oHost;
};

class MacroTest : public testing::Test {
protected:
    PlayResultT Play(const std::string& strText, bool bFast = true)
    {
        Write("sequence.keys", strText);
        EXPECT_TRUE(HostC::Play("sequence.keys", bFast));
        while (HostC::IsPlaying())
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return HostC::GetPlayResult();
    }

    InstrumentC m_oInstrument;
};
} // namespace

TEST_F(MacroTest, PlaysOnWhenTheInstrumentIsSwitchedOffAndOn)
{
    HostC::SetScreenshotFolder(".");
    const auto oResult = Play("# from an instrument that is off\n"
                              "press ONOFF\n"
                              "expect 2000 Main Menu\n"
                              "press DOWN ENTER\n"
                              "expect 2000 Chosen: 2 after 1\n"
                              "press ONOFF\n"
                              "press ONOFF\n"
                              "type 1\n"
                              "expect 2000 Chosen: 1 after 1\n"
                              "shot menu\n"
                              "press ONOFF\n");
    EXPECT_EQ(oResult.exitCode, 0) << oResult.message;
    EXPECT_EQ(m_oInstrument.m_iStarts, 2);
    EXPECT_EQ(HostC::GetScreen().title, L"");
    EXPECT_GT(std::filesystem::file_size("menu.png"), 1000u);
    EXPECT_EQ(Read("menu.txt"), "caption: Main\n"
                                "title: Main Menu\n"
                                "1  Survey\n"
                                "2  Setup\n"
                                "message: Chosen: 1 after 1\n"
                                "keys:  F1 " +
                                    UTL::ToUtf8(TextT(6222, 0).Resolve()) + "\nSHIFT:  F1 HELP\n");
}

TEST_F(MacroTest, FailedExpectationTellsWhatTheScreenHeld)
{
    m_oInstrument.SwitchOn();
    const auto oResult = Play("press DOWN\n\nexpect 50 Traverse\npress ENTER\n");
    EXPECT_EQ(oResult.exitCode, 3);
    EXPECT_NE(oResult.message.find("sequence.keys:3: the instrument was expected to show \"Traverse\""),
              std::string::npos)
        << oResult.message;
    EXPECT_NE(oResult.message.find("Survey"), std::string::npos) << oResult.message;
    EXPECT_EQ(HostC::GetScreen().message, L"");
}

TEST_F(MacroTest, ExpectsANoteThatHasPassedUntilTheNextKey)
{
    m_oInstrument.SwitchOn();
    HostC::SetLineHandler([](const std::string& strLine) {
        DesktopC::MessageShow(UTL::FromUtf8(strLine), MessageDialogC::MT_Note, true);
        return "";
    });
    const auto oResult = Play("Point stored\nBattery low\nexpect 20000 Battery low\nexpect 50 Point stored\n"
                              "press DOWN\nexpect 50 Point stored\n");
    HostC::SetLineHandler({});
    EXPECT_NE(oResult.message.find("sequence.keys:6: "), std::string::npos) << oResult.message;
}

TEST_F(MacroTest, RefusesWhatItCannotRead)
{
    m_oInstrument.SwitchOn();
    for (const auto* szLine :
         {"press F7", "jump", "expect soon Menu", "shot ../menu", "target 1 2", "10 key", "10 tap 1 1"})
    {
        const auto oResult = Play(std::string("# comment\n") + szLine + '\n');
        EXPECT_EQ(oResult.exitCode, 1) << szLine;
        EXPECT_EQ(oResult.message.find("sequence.keys:2: "), 0u) << oResult.message;
    }
    Write("empty.keys", "\n# nothing\n");
    for (const auto* szFile : {"absent.keys", "empty.keys", "."})
        EXPECT_FALSE(HostC::Play(szFile)) << szFile;
}

TEST_F(MacroTest, RepeatsWhatWasRecorded)
{
    m_oInstrument.SwitchOn();
    ASSERT_TRUE(HostC::StartRecording("recorded.keys"));
    HostC::Press({'2', '1'});
    HostC::Touch(50, 60, true);
    HostC::Touch(50, 60, false);
    HostC::WaitIdle();
    HostC::StopRecording();
    EXPECT_EQ(HostC::GetScreen().message, L"Chosen: 2 after 3");
    const auto oResult = Play(Read("recorded.keys"));
    EXPECT_EQ(oResult.exitCode, 0) << oResult.message;
    EXPECT_EQ(HostC::GetScreen().message, L"Chosen: 2 after 6");
    EXPECT_NE(Play("10 key 621 1\n").message.find("switch the instrument off first"), std::string::npos);
}

TEST_F(MacroTest, ARecordingHoldsWhatTheHostChangesBetweenTheKeys)
{
    m_oInstrument.SwitchOn();
    ASSERT_TRUE(HostC::StartRecording("aimed.keys"));
    HostC::Record("target 10 100");
    HostC::Press({'2'});
    ASSERT_TRUE(HostC::WaitFor([](const auto& o) { return o.message == L"Chosen: 2 after 1"; }));
    HostC::Record("target 50 100");
    HostC::Press({'1'});
    HostC::StopRecording();
    Play("press ONOFF\n");

    std::vector<std::string> vecSeen;
    std::mutex oMutex;
    const auto See = [&](const std::string& str) {
        const std::lock_guard oLock(oMutex);
        vecSeen.push_back(str);
    };
    HostC::SetLineHandler([&](const std::string& strLine) {
        See(strLine + " after \"" + UTL::ToUtf8(HostC::GetScreen().message) + '"');
        return "";
    });
    HostC::SetInputDisplay([&](unsigned short unKey, const PointT&) { See(std::string(1, static_cast<char>(unKey))); });
    const auto oResult = Play(Read("aimed.keys"));
    HostC::SetLineHandler({});
    HostC::SetInputDisplay({});
    EXPECT_EQ(oResult.message, "");
    EXPECT_EQ(vecSeen, (std::vector<std::string>{"target 10 100 after \"\"", "2",
                                                 "target 50 100 after \"Chosen: 2 after 1\"", "1"}));
}

TEST_F(MacroTest, PassesOverTheOnThatTheStartHasDone)
{
    for (const std::string strOn :
         {"10 key 621 1\n30 key 621 0\n", "0 told 0\n10 key 621 1\n", "press ONOFF\n", "\xEF\xBB\xBFpress ONOFF CE\n"})
    {
        const int iStarts = m_oInstrument.m_iStarts;
        m_oInstrument.SwitchOn();
        EXPECT_EQ(Play(strOn + "press 2\nexpect 2000 Chosen: 2 after 1\n").message, "") << strOn;
        EXPECT_EQ(m_oInstrument.m_iStarts, iStarts + 1);
        Play("press ONOFF\n");
    }
}

TEST_F(MacroTest, TapsWhatStandsOnTheScreen)
{
    m_oInstrument.SwitchOn();
    EXPECT_EQ(Play("tap Setup\nexpect 2000 Chosen: 2 after 1\n").exitCode, 0);
    EXPECT_EQ(Play("tap Traverse\n").exitCode, 1);
}

TEST_F(MacroTest, HandsOtherLinesToTheHost)
{
    std::vector<std::string> vecLines;
    HostC::SetLineHandler([&](const std::string& strLine) {
        vecLines.push_back(strLine);
        return strLine.starts_with("wall") ? "no room" : "";
    });
    const auto oResult = Play("target 100.5 99.25 12.125\nwall 1\ntarget 0 100 5\n");
    HostC::SetLineHandler({});
    EXPECT_EQ(vecLines, (std::vector<std::string>{"target 100.5 99.25 12.125", "wall 1"}));
    EXPECT_EQ(oResult.exitCode, 1);
    EXPECT_TRUE(oResult.message.ends_with(":2: no room")) << oResult.message;
}

TEST_F(MacroTest, AHandlerThatThrowsEndsItWithTheReason)
{
    m_oInstrument.SwitchOn();
    HostC::SetLineHandler([](const std::string& strLine) {
        DesktopC::Post([=] { throw std::runtime_error(strLine); });
        return "";
    });
    const auto oResult = Play("press DOWN\nno such record\nexpect 60000 Never\n");
    EXPECT_EQ(Play("press DOWN\n").exitCode, 0);
    HostC::SetLineHandler({});
    EXPECT_EQ(oResult.exitCode, 1);
    EXPECT_TRUE(oResult.message.ends_with(":2: a handler has thrown: no such record")) << oResult.message;
}

TEST_F(MacroTest, EscapeStopsPlaying)
{
    m_oInstrument.SwitchOn();
    Write("long.keys", "press DOWN\nexpect 60000 Never\n");
    ASSERT_TRUE(HostC::Play("long.keys"));
    HostC::Key(KEY_ESC, true);
    while (HostC::IsPlaying())
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_EQ(HostC::GetPlayResult().exitCode, 1);
}
