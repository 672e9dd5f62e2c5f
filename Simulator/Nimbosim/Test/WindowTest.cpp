#include "Baselink/GnssAntenna.h"
#include "Screenkit/Host.h"
#include "Simulator/Nimbosim/DataFolders.h"
#include "Simulator/Nimbosim/InstrumentFace.h"
#include "Simulator/Nimbosim/MainWindow.h"
#include "Toolbox/RequestQueue.h"

#include <QAction>
#include <QFile>
#include <QStatusBar>
#include <QTest>
#include <gmock/gmock.h>

namespace {
class Window : public testing::Test {
protected:
    Window()
    {
        EXPECT_TRUE(PrepareDataFolders().isEmpty());
        m_oWindow.show();
    }

    bool Await(const std::function<bool()>& fnIsMet)
    {
        return QTest::qWaitFor(
            [&] {
                m_poQueue->RunPending();
                return fnIsMet();
            },
            60000);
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

    Press(Qt::Key_Escape);
    ASSERT_TRUE(Await([] { return GUI::HostC::GetScreen().title == L"Main Menu"; }));
    Press(Qt::Key_F12);
    ConfirmOff();
    ASSERT_TRUE(AwaitOff());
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

void Write(const char* szFile, const char* szText)
{
    QFile oFile(szFile);
    ASSERT_TRUE(oFile.open(QIODevice::WriteOnly));
    oFile.write(szText);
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

TEST_F(Window, AttachesTheAntennaAndTakesItOff)
{
    for (auto* const poAction : m_oWindow.findChildren<QAction*>()) {
        if (!poAction->text().contains("GNSS"))
            continue;
        poAction->trigger();
        EXPECT_TRUE(BSS::HAL::GnssAntennaC::IsAttached());
        poAction->trigger();
        EXPECT_FALSE(BSS::HAL::GnssAntennaC::IsAttached());
        return;
    }
    FAIL() << "no such entry";
}
