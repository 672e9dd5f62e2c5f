#include "Baselink/Files/File.h"
#include "Baselink/Files/PathMap.h"
#include "Baselink/GnssAntenna.h"
#include "Baselink/Hardware.h"
#include "Baselink/Registry.h"
#include "Screenkit/Host.h"
#include "Simulator/Nimbosim/DataFolders.h"
#include "Simulator/Nimbosim/HostSettings.h"
#include "Simulator/Nimbosim/InstrumentFace.h"
#include "Simulator/Nimbosim/MainWindow.h"
#include "Toolbox/RequestQueue.h"

#include <QAbstractButton>
#include <QAction>
#include <QDoubleSpinBox>
#include <QFileDialog>
#include <QMenu>
#include <QMessageBox>
#include <QPushButton>
#include <QRegularExpression>
#include <QStatusBar>
#include <QTest>
#include <QTimer>
#include <filesystem>
#include <gmock/gmock.h>

namespace {
void Write(const char* szFile, const char* szText)
{
    QFile oFile(szFile);
    ASSERT_TRUE(oFile.open(QIODevice::WriteOnly));
    oFile.write(szText);
}

class Window : public testing::Test {
protected:
    Window()
    {
        EXPECT_TRUE(PrepareDataFolders().isEmpty());
        BSS::UTI::RegistryC::Instance().SetDword("Settings", "Pace", 10);
        m_oWindow.show();
    }

    bool Await(const std::function<bool()>& fnIsMet)
    {
        return QTest::qWaitFor(
            [&] {
                m_poQueue->RunPending();
                return fnIsMet();
            },
            240000);
    }
    bool AwaitText(const wchar_t* szText)
    {
        return Await([=, this] { return GUI::HostC::GetScreen().Contains(szText) && !Says("starts"); });
    }
    bool AwaitOff()
    {
        return Await([this] { return Says("is off"); });
    }
    void ConfirmOff()
    {
        ASSERT_TRUE(Await([] { return GUI::HostC::GetScreen().Contains(L"Turn the instrument off?"); }));
        Press(Qt::Key_F6);
    }
    QAction* FindAction(const QString& strText) const
    {
        const auto oActions = m_oWindow.findChildren<QAction*>();
        return *std::ranges::find_if(oActions, [&](auto* po) { return po->text().contains(strText); });
    }

    // Chosen in the menu, played without pauses
    void Play(const QString& strFile)
    {
        QTimer::singleShot(0, [&] {
            auto* const poDialog = m_oWindow.findChild<QFileDialog*>();
            poDialog->selectFile(QFileInfo(strFile).absoluteFilePath());
            static_cast<QDialog*>(poDialog)->accept();
        });
        FindAction("Play…")->trigger();
        ASSERT_TRUE(Await([] { return GUI::HostC::IsPlaying(); }));
        GUI::HostC::SetPlayPace(0);
        ASSERT_TRUE(Await([] { return !GUI::HostC::IsPlaying(); }));
    }
    void KeepAndClose(const char* szJob)
    {
        QMessageBox* poBox = nullptr;
        ASSERT_TRUE(Await([&] {
            poBox = m_oWindow.findChild<QMessageBox*>();
            return poBox != nullptr || !m_oWindow.isVisible();
        }));
        ASSERT_NE(poBox, nullptr);
        EXPECT_TRUE(poBox->text().contains(szJob));
        poBox->defaultButton()->click();
        EXPECT_TRUE(Await([this] { return !m_oWindow.isVisible(); }));
    }
    bool Says(const char* szText) const { return m_oWindow.statusBar()->currentMessage().contains(szText); }
    void Press(Qt::Key eKey) { QTest::keyClick(m_oWindow.findChild<InstrumentFaceC*>(), eKey); }

    const std::shared_ptr<UTL::RequestQueueC> m_poQueue = std::make_shared<UTL::RequestQueueC>();
    const UTL::QueueScopeC m_oScope{m_poQueue};
    MainWindowC m_oWindow{HostOptionsT()};
};
} // namespace

TEST_F(Window, ClosesOnlyWhenTheFirmwareHasStopped)
{
    Press(Qt::Key_F12);
    ASSERT_TRUE(AwaitText(L"Main Menu"));
    EXPECT_FALSE(m_oWindow.close());
    ConfirmOff();
    EXPECT_TRUE(Await([this] { return !m_oWindow.isVisible(); }));
    EXPECT_EQ(GUI::HostC::GetScreen().title, L"");
}

TEST_F(Window, ClosesAlsoWhileTheInstrumentStarts)
{
    Press(Qt::Key_F12);
    EXPECT_FALSE(m_oWindow.close());
    ConfirmOff();
    EXPECT_TRUE(Await([this] { return !m_oWindow.isVisible(); }));
}

TEST_F(Window, ForgetsARefusedRequestToClose)
{
    Press(Qt::Key_F12);
    ASSERT_TRUE(AwaitText(L"Main Menu"));
    Press(Qt::Key_1);
    ASSERT_TRUE(AwaitText(L"Reflector"));
    EXPECT_FALSE(m_oWindow.close());
    ASSERT_TRUE(Await([] { return !GUI::HostC::GetScreen().message.empty(); }));

    Write("off-and-on.keys", "press ESC\nexpect 60000 Main Menu\npress ONOFF ONOFF\nexpect 60000 Main Menu\n");
    Play("off-and-on.keys");
    EXPECT_EQ(GUI::HostC::GetPlayResult().message, "");
    EXPECT_TRUE(m_oWindow.isVisible());
}

TEST_F(Window, RecordsTheKeyThatSwitchesOn)
{
    ASSERT_TRUE(GUI::HostC::StartRecording("on.keys"));
    Press(Qt::Key_F12);
    GUI::HostC::StopRecording();
    ASSERT_TRUE(AwaitText(L"Main Menu"));

    QFile oFile("on.keys");
    ASSERT_TRUE(oFile.open(QIODevice::ReadOnly));
    EXPECT_THAT(oFile.readAll().toStdString(), testing::HasSubstr(" key 621 1\n"));
}

TEST_F(Window, SwitchesOnForAKeySequence)
{
    Write("watch.keys", "tap Manage\n");
    m_oWindow.PlayFile("watch.keys");
    EXPECT_TRUE(AwaitText(L"Reflector Management"));
}

TEST_F(Window, PlaysAKeySequenceWithItsPreparedData)
{
    Write("watch.keys", "tap Manage\ntap Jobs\n");
    Write("watch.ini", "[Prepare]\nSamples=site\n");
    m_oWindow.PlayFile("watch.keys");
    EXPECT_TRUE(AwaitText(L"Sample Site"));
}

TEST_F(Window, ShowsWhatIsOnTheInstrumentOfAKeySequence)
{
    const auto IsAttached = [this] {
        emit static_cast<QMenu*>(FindAction("Remote")->associatedObjects().at(0))->aboutToShow();
        return FindAction("Remote")->isChecked();
    };
    FindAction("Remote")->trigger();
    m_oWindow.PlayFile(GetSequenceFolder() + "/Applications/hidden-point.keys");
    ASSERT_TRUE(AwaitText(L"Main Menu"));
    EXPECT_FALSE(IsAttached());
    m_oWindow.close();
    EXPECT_TRUE(Await([this] { return !m_oWindow.isVisible(); }));
    EXPECT_TRUE(IsAttached());
    FindAction("Remote")->trigger();
}

TEST_F(Window, AttachesTheAntennaAndTakesItOff)
{
    const auto HasCover = [] { return GetHostNumber("Configuration", "HWOptionKBXHotshoe") != 0; };
    for (const bool bCover : {false, true}) {
        BSS::HAL::SimulationC::Instance().FitSideCover(false, bCover);
        FindAction("GNSS")->trigger();
        EXPECT_TRUE(BSS::HAL::GnssAntennaC::IsAttached() && HasCover());
        FindAction("GNSS")->trigger();
        EXPECT_FALSE(BSS::HAL::GnssAntennaC::IsAttached());
        EXPECT_EQ(HasCover(), bCover) << "only the one that it has brought goes with it";
    }
}

// Settings, jobs, configuration, pictures
std::map<std::filesystem::path, std::string> ReadUserFiles()
{
    std::map<std::filesystem::path, std::string> mapFiles;
    for (const char* const szFolder : {"XDG_DATA_HOME", "XDG_CONFIG_HOME"}) {
        for (const auto& oEntry : std::filesystem::recursive_directory_iterator(
                 std::filesystem::path(std::getenv(szFolder)) / "korvel-vantaro"))
        {
            if (oEntry.is_regular_file())
                BSS::BIO::LoadFile(oEntry.path(), mapFiles[oEntry.path()]);
        }
    }
    return mapFiles;
}

// Those that the README proposes, in its order, but the ones that wait for a peer
QStringList GetProposedSequences()
{
    QFile oReadme(GetSequenceFolder() + "/../../README.md");
    EXPECT_TRUE(oReadme.open(QIODevice::ReadOnly));
    const QString strText = oReadme.readAll();
    QStringList oFiles;
    for (const auto& oMatch : QRegularExpression("`(\\w+/[\\w-]+)`").globalMatch(strText)) {
        const QString strFile = GetSequenceFolder() + '/' + oMatch.captured(1);
        if (QFile::exists(strFile + ".keys") && !QFile::exists(strFile + ".py"))
            oFiles += strFile + ".keys";
    }
    return oFiles;
}

// A new job with one point, from the main menu and back to it
std::string MeasureInto(const std::string& strJob)
{
    return "tap Survey\n"
           "press ENTER F2\n"
           "type " +
           strJob +
           "\npress F1 F1 F1\n"
           "prism P1 45 97.5 35\n"
           "target 45 97.5\n"
           "press F1\n"
           "expect 20000 stored\n"
           "press SHIFT F6\n"
           "expect 20000 Main Menu\n";
}

TEST_F(Window, WhateverIsShownTheUsersWorkIsHis)
{
    // A job and a point of the user's own, and a prism that would be in the way
    Write("mine.keys", MeasureInto("SITE-1").c_str());
    Play("mine.keys");
    ASSERT_EQ(GUI::HostC::GetPlayResult().message, "");
    Press(Qt::Key_F12);
    ConfirmOff();
    ASSERT_TRUE(AwaitOff());
    const auto mapBefore = ReadUserFiles();
    ASSERT_GT(mapBefore.size(), 3U);

    const QStringList oSequences = GetProposedSequences();
    EXPECT_GT(oSequences.size(), 15);
    for (const QString& strSequence : oSequences) {
        Play(strSequence);
        EXPECT_EQ(GUI::HostC::GetPlayResult().message, "");
    }
    Write("fails.keys", "press CE\n");
    Write("fails.ini", "[Prepare]\nSteps=of-nobody\n");
    m_oWindow.PlayFile("fails.keys");
    ASSERT_TRUE(AwaitOff());
    EXPECT_EQ(ReadUserFiles(), mapBefore);

    // Directly after a show
    Play(oSequences[0]);
    Write("next.keys", (MeasureInto("SITE-2") + "tap Manage\ntap Jobs\nexpect 20000 SITE-1\npress ESC ESC\n").c_str());
    Play("next.keys");
    EXPECT_EQ(GUI::HostC::GetPlayResult().message, "");
    m_oWindow.close();
    ConfirmOff();
    EXPECT_TRUE(Await([this] { return !m_oWindow.isVisible(); }));
    const auto mapAfter = ReadUserFiles();
    for (const auto& [oFile, strContent] : mapBefore) {
        if (oFile.filename() == "SITE-1.job") {
            EXPECT_EQ(mapAfter.at(oFile), strContent);
        }
    }
    EXPECT_TRUE(std::ranges::any_of(mapAfter, [](const auto& o) { return o.first.filename() == "SITE-2.job"; }));
}

TEST_F(Window, AsksBeforeWhatTheUserHasStoredAfterAShowGoes)
{
    const std::filesystem::path oCard = CDT::FIL::PathMapC::getRoot(1);
    const auto IsOnCard = [&](const char* szJob) { return std::filesystem::exists(oCard / "Job" / szJob); };
    const auto GoOff = [this] {
        Press(Qt::Key_F12);
        ConfirmOff();
    };
    const auto Answer = [this](const char* szButton) {
        QMessageBox* poBox = nullptr;
        ASSERT_TRUE(Await([&] { return (poBox = m_oWindow.findChild<QMessageBox*>()) != nullptr; }));
        EXPECT_TRUE(poBox->text().contains("HARBOUR"));
        for (auto* const poButton : poBox->buttons())
            if (poButton->text() == szButton)
                poButton->click();
        ASSERT_TRUE(Await([this] { return m_oWindow.findChild<QMessageBox*>() == nullptr; }));
    };
    Write("show.keys", MeasureInto("HARBOUR").c_str());
    Write("show.ini", "");

    // Who only watches is not asked.
    Play("show.keys");
    GoOff();
    ASSERT_TRUE(AwaitOff());
    EXPECT_EQ(m_oWindow.findChild<QMessageBox*>(), nullptr);

    for (const auto& [szAnswer, szJob] :
         {std::pair("Keep", "HARBOUR.job"), std::pair("Keep", "HARBOUR_1.job"), std::pair("Delete", "HARBOUR_2.job")})
    {
        Play("show.keys");
        for (const Qt::Key eKey : {Qt::Key_1, Qt::Key_F1, Qt::Key_F1})
            Press(eKey);
        ASSERT_TRUE(AwaitText(L"Point 3 stored"));
        for (const Qt::Key eKey : {Qt::Key_Escape, Qt::Key_Escape})
            Press(eKey);
        ASSERT_TRUE(AwaitText(L"Main Menu"));
        EXPECT_FALSE(IsOnCard(szJob));
        GoOff();
        Answer(szAnswer);
        EXPECT_EQ(IsOnCard(szJob), szAnswer == std::string_view("Keep"));
    }
}

TEST_F(Window, AsksAlsoAfterAPointOfTheTriggerKeyAndOneThatNeedsAnAnswer)
{
    const std::string strOpen = "prism P1 45 97.5 35\ntarget 45 97.5\ntap Survey\npress ENTER F2\ntype JETTY\n"
                                "press F1 F1 F1\nexpect 20000 Survey: JETTY\n";
    Write("aimed.ini", "");
    Write("aimed.keys", strOpen.c_str());
    Play("aimed.keys");
    FindAction("Trigger")->trigger();
    ASSERT_TRUE(AwaitText(L"Point 2 stored"));
    m_oWindow.close();
    KeepAndClose("JETTY");

    m_oWindow.show();
    Write("aimed.keys", (strOpen + "press F1\nexpect 20000 stored\n").c_str());
    Play("aimed.keys");
    Press(Qt::Key_F1);
    ASSERT_TRUE(GUI::HostC::WaitIdle()); // it measures
    m_oWindow.close();
    ASSERT_TRUE(AwaitText(L"The last point lies at the same place"));
    Press(Qt::Key_F4);
    KeepAndClose("JETTY");
}

TEST_F(Window, ItsDialogsShowWhatIsInForce)
{
    FindAction("Target…")->trigger();
    const auto* const poDialog = m_oWindow.findChild<QDialog*>();
    const auto GetDistance = [=] {
        const auto oInputs = poDialog->findChildren<QDoubleSpinBox*>();
        return (*std::ranges::find(oInputs, " m", &QDoubleSpinBox::suffix))->value();
    };
    const double dMine = GetDistance();
    Write("far.keys", "target 0 100 77\nshot far\npress ONOFF\n");
    Write("far.ini", "");
    QTimer::singleShot(0, [this] { m_oWindow.PlayFile("far.keys"); });
    FindAction("Settings…")->trigger(); // gives way: what it would store belongs to the other data
    ASSERT_TRUE(Await([] { return GUI::HostC::IsPlaying(); }));
    ASSERT_TRUE(Await([] { return !GUI::HostC::IsPlaying(); }));
    ASSERT_TRUE(AwaitOff());
    EXPECT_EQ(GetDistance(), dMine);
    EXPECT_TRUE(QFile::exists(GetScreenshotFolder() + "/far.png")) << "the pictures of an own sequence stay";
}
