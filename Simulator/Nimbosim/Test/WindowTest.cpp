#include "Baselink/Files/File.h"
#include "Baselink/Files/PathMap.h"
#include "Baselink/GnssAntenna.h"
#include "Baselink/Hardware.h"
#include "Baselink/Registry.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/DbTransaction.h"
#include "Jobstore/PointQueries.h"
#include "Screenkit/Host.h"
#include "Sensorik/Nimbo/Field/Scene.h"
#include "Simulator/Nimbosim/DataFolders.h"
#include "Simulator/Nimbosim/HostSettings.h"
#include "Simulator/Nimbosim/InstrumentFace.h"
#include "Simulator/Nimbosim/MainWindow.h"
#include "Simulator/Nimbosim/TargetDialog.h"
#include "Toolbox/RequestQueue.h"

#include <QAbstractButton>
#include <QAction>
#include <QDoubleSpinBox>
#include <QFileDialog>
#include <QMenu>
#include <QMenuBar>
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

    void Choose(const char* szAction, const QString& strFile)
    {
        QTimer::singleShot(0, [&] {
            auto* const poDialog = m_oWindow.findChild<QFileDialog*>();
            poDialog->selectFile(QFileInfo(strFile).absoluteFilePath());
            static_cast<QDialog*>(poDialog)->accept();
        });
        FindAction(szAction)->trigger();
    }

    // Chosen in the menu, played without pauses
    void Play(const QString& strFile)
    {
        Choose("Play…", strFile);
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

TEST_F(Window, SaysHowToSwitchOnUntilTheInstrumentIsOn)
{
    auto* const poMenus = m_oWindow.menuBar();
    QTest::mouseClick(poMenus, Qt::LeftButton, {}, poMenus->actionGeometry(poMenus->actions().at(0)).center());
    auto* const poMenu = QApplication::activePopupWidget();
    ASSERT_NE(poMenu, nullptr);
    QTest::keyClick(poMenu, Qt::Key_Down);
    EXPECT_TRUE(Says("Press ON/OFF"));
    QTest::keyClick(poMenu, Qt::Key_Escape);
    EXPECT_TRUE(Says("Press ON/OFF"));
}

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

// They are the user's own, which are in a hidden folder, and the project's. Other programs' dialogs keep theirs.
TEST_F(Window, TheDialogsOfKeySequencesLeadToThem)
{
    const QList oPlaces{QUrl::fromLocalFile(GetMacroFolder()), QUrl::fromLocalFile(GetSequenceFolder())};
    const auto oUsual = QFileDialog().sidebarUrls();
    for (const char* const szAction : {"Play…", "recording…"}) {
        QTimer::singleShot(0, [&] {
            auto* const poDialog = m_oWindow.findChild<QFileDialog*>();
            EXPECT_EQ(poDialog->sidebarUrls(), oUsual + oPlaces);
            poDialog->reject();
        });
        FindAction(szAction)->trigger();
        EXPECT_EQ(QFileDialog().sidebarUrls(), oUsual);
    }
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

TEST_F(Window, WhatSitsOnTheHotShoeBringsTheCoverAndTakesItAway)
{
    const auto HasCover = [] { return GetHostNumber("Configuration", "HWOptionKBXHotshoe") != 0; };
    const auto AreThere = [] {
        return std::pair(BSS::HAL::GnssAntennaC::IsAttached(), BSS::HAL::SimulationC::IsRemoteControlAttached());
    };
    for (const auto& [szFirst, szSecond] : {std::pair("GNSS", "Remote"), {"Remote", "GNSS"}}) {
        for (const bool bCover : {false, true}) {
            BSS::HAL::SimulationC::Instance().FitSideCover(false, bCover);
            FindAction(szFirst)->trigger();
            EXPECT_TRUE(HasCover());
            FindAction(szSecond)->trigger();
            EXPECT_EQ(AreThere(), std::pair(true, true));
            FindAction(szFirst)->trigger();
            EXPECT_TRUE(HasCover()) << "the other one sits on it";
            FindAction(szSecond)->trigger();
            EXPECT_EQ(AreThere(), std::pair(false, false));
            EXPECT_EQ(HasCover(), bCover) << "only the one that they have brought goes with them";
        }
    }
}

// In the target dialog, as a learner does it. A key ends it.
void Aim(QDialog& oDialog, const std::vector<const char*>& vszTexts, Qt::Key eEnd)
{
    ASSERT_TRUE(QTest::qWaitForWindowActive(&oDialog));
    QApplication::processEvents();
    for (const char* const szText : vszTexts) {
        QTest::keyClicks(QApplication::focusWidget(), szText);
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
        QApplication::processEvents();
    }
    QTest::keyClick(QApplication::focusWidget(), eEnd);
}

// East, north and height, to 0.1 mm: the angles flicker
using PointsT = std::map<std::string, std::array<double, 3>>;

PointsT ReadPointsOnCard(const StringC& strJob)
{
    PointsT mapPoints;
    ODM::DbConnectionC oCard;
    oCard.Connect((CDT::FIL::PathMapC::getRoot(1) / "Job").c_str());
    ODM::DbDatabaseC oJob;
    oJob.UseConnection(&oCard);
    oJob.Open(UTL::ToUtf8(strJob).c_str());
    ODM::DbTransactionC oTransaction;
    oTransaction.Begin();
    ODM::ReadPoints(oJob, ODM::DbFilterListT<ODM::DbTechnicalPointC>(), [&](const ODM::PointRowT& o) {
        const auto Round = [](double dMetres) { return std::round(dMetres * 1e4) / 1e4; };
        mapPoints[std::string(o.pointId)] = {Round(o.position.GetEast()), Round(o.position.GetNorth()),
                                             Round(o.position.GetHeight())};
        return true;
    });
    return mapPoints;
}

TEST_F(Window, ARecordingMeasuresTheSamePointsInANewJob)
{
    const auto Begin = [this](const std::string& strJob) {
        Write("begin.keys",
              ("tap Survey\npress ENTER F2\ntype " + strJob + "\npress F1 F1 F1\nexpect 60000 Survey: " + strJob + '\n')
                  .c_str());
        Play("begin.keys");
        ASSERT_EQ(GUI::HostC::GetPlayResult().message, "");
    };
    const auto AimAt = [this](const std::vector<const char*>& vszTexts, Qt::Key eEnd) {
        FindAction("Target…")->trigger();
        auto* const poDialog = m_oWindow.findChild<TargetDialogC*>();
        Aim(*poDialog, vszTexts, eEnd);
        poDialog->close();
    };
    const auto Measure = [this](const wchar_t* szStored) {
        Press(Qt::Key_F1);
        ASSERT_TRUE(AwaitText(szStored));
    };
    AimAt({"10", "100", "20"}, Qt::Key_Return);
    Begin("PIER-1");
    Choose("Start &recording", "pier.keys");
    Measure(L"Point 2 stored");
    AimAt({"50", "90", "35"}, Qt::Key_Return);
    Measure(L"Point 3 stored");
    AimAt({"70", "100", "12"}, Qt::Key_Escape); // no, there again
    ASSERT_EQ(SEN::ChangeScene("distance 35"), "");
    FindAction("Trigger")->trigger();
    ASSERT_TRUE(AwaitText(L"The last point lies at the same place"));
    Press(Qt::Key_Escape);
    FindAction("&Stop recording")->trigger();
    EXPECT_FALSE(GUI::HostC::IsRecording());

    for (const Qt::Key eKey : {Qt::Key_Escape, Qt::Key_Escape})
        Press(eKey);
    ASSERT_TRUE(AwaitText(L"Main Menu"));
    ASSERT_EQ(SEN::ChangeScene("prism P1 200 100 9"), "");
    ASSERT_EQ(SEN::ChangeScene("signal 1"), "");
    BSS::HAL::SimulationC::Instance().AttachRemoteControl(true);
    Begin("PIER-2");
    Play("pier.keys");
    EXPECT_EQ(GUI::HostC::GetPlayResult().message, "");
    EXPECT_FALSE(BSS::HAL::SimulationC::IsRemoteControlAttached());
    for (const Qt::Key eKey : {Qt::Key_Escape, Qt::Key_Escape})
        Press(eKey);
    ASSERT_TRUE(AwaitText(L"Main Menu"));
    m_oWindow.close();
    ConfirmOff();
    ASSERT_TRUE(Await([this] { return !m_oWindow.isVisible(); }));

    const PointsT mapFirst = ReadPointsOnCard(L"PIER-1");
    EXPECT_EQ(ReadPointsOnCard(L"PIER-2"), mapFirst);
    ASSERT_EQ(mapFirst.size(), 3U) << "with the station";
    EXPECT_NEAR(mapFirst.at("2")[0], 3.1287, 5e-4); // 20 m at 10 gon
    EXPECT_NEAR(mapFirst.at("2")[1], 19.7538, 5e-4);
    EXPECT_NEAR(mapFirst.at("3")[0], 24.4440, 5e-4); // 35 m sin 90 gon, at 50 gon
    EXPECT_NEAR(mapFirst.at("3")[1], 24.4440, 5e-4);
}

TEST_F(Window, SaysWhereAShowCannotBegin)
{
    const auto AwaitBox = [this] {
        QMessageBox* poBox = nullptr;
        EXPECT_TRUE(Await([&] { return (poBox = m_oWindow.findChild<QMessageBox*>()) != nullptr; }));
        return poBox;
    };
    const QString strShow = GetSequenceFolder() + "/Survey/first-day.keys";
    Press(Qt::Key_F12);
    ASSERT_TRUE(AwaitText(L"Main Menu"));
    Press(Qt::Key_1);
    ASSERT_TRUE(AwaitText(L"Reflector"));
    m_oWindow.PlayFile(strShow);
    QMessageBox* const poRefusal = AwaitBox();
    EXPECT_TRUE(poRefusal->text().contains("Leave the program"));
    poRefusal->button(QMessageBox::Ok)->click();
    ASSERT_TRUE(Await([this] { return m_oWindow.findChild<QMessageBox*>() == nullptr; }));

    Press(Qt::Key_Escape);
    ASSERT_TRUE(AwaitText(L"Main Menu"));
    m_oWindow.PlayFile(strShow);
    AwaitBox()->button(QMessageBox::Yes)->click();
    ASSERT_TRUE(Await([] { return GUI::HostC::IsPlaying(); }));
    ASSERT_TRUE(Await([this] { return Says("is off") || GUI::HostC::GetScreen().title != L""; }));
    m_oWindow.grab().save("show.png");
    GUI::HostC::StopPlaying();
    m_oWindow.close();
    EXPECT_TRUE(Await([this] { return !m_oWindow.isVisible(); }));
}

TEST_F(Window, TheSensorBoardCountsWhenTheInstrumentIsOff)
{
    Write("quay.keys", "prism P1 45 97.5 35\ntarget 45 97.5\ntap Survey\npress ENTER F2\ntype QUAY\npress F1 F1 F1\n"
                       "expect 60000 Survey: QUAY\n");
    Play("quay.keys");
    FindAction("Sensor &board")->trigger();
    ASSERT_TRUE(Await([] { return !GUI::HostC::GetScreen().message.empty(); })) << "it stays on in a program";
    EXPECT_FALSE(IsSensorBoardChosen());
    Press(Qt::Key_F1);
    ASSERT_TRUE(AwaitText(L"Point 2 stored"));
    for (const Qt::Key eKey : {Qt::Key_Escape, Qt::Key_Escape, Qt::Key_F12})
        Press(eKey);
    ConfirmOff();
    ASSERT_TRUE(AwaitOff());
    Press(Qt::Key_F12);
    ASSERT_TRUE(AwaitText(L"Main Menu"));
    for (const Qt::Key eKey : {Qt::Key_1, Qt::Key_F1, Qt::Key_F1})
        Press(eKey);
    ASSERT_TRUE(AwaitText(L"Point 3 stored"));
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
