#include "Simulator/Nimbosim/MainWindow.h"

#include "Baselink/Debug.h"
#include "Baselink/GnssAntenna.h"
#include "Baselink/Hardware.h"
#include "Baselink/Resources.h"
#include "Baselink/System.h"
#include "Registry/Texts.h"
#include "Registry/Texts604.h"
#include "Screenkit/Application.h"
#include "Screenkit/DesktopTask.h"
#include "Screenkit/Host.h"
#include "Screenkit/Keys.h"
#include "Sensorik/Nimbo/Field/Scene.h"
#include "Simulator/Nimbosim/DataFolders.h"
#include "Simulator/Nimbosim/DebugOutput.h"
#include "Simulator/Nimbosim/HostSettings.h"
#include "Simulator/Nimbosim/InstrumentFace.h"
#include "Simulator/Nimbosim/Sandbox.h"
#include "Simulator/Nimbosim/SettingsDialog.h"
#include "Simulator/Nimbosim/Surroundings.h"
#include "Simulator/Nimbosim/TargetDialog.h"
#include "Simulator/Nimbosim/TestRun.h"

#include <QApplication>
#include <QCloseEvent>
#include <QDateTime>
#include <QLabel>
#include <QMenuBar>
#include <QMessageBox>
#include <QScreen>
#include <QStatusBar>
#include <QtMath>
#include <cstdio>

namespace {
constexpr int REBOOT = 1;
constexpr int FIRMWARE_FAILED = 1;
constexpr int UNFINISHED = 1;
constexpr std::chrono::seconds LONGEST_MEASUREMENT{20};

// By a question that nobody answers
bool IsHeldUp()
{
    const auto oScreen = GUI::HostC::GetScreen();
    return oScreen.modal && !oScreen.IsWaiting();
}

// Something has failed, or waits for an answer. Where a box only informs, all is done.
bool IsLeftOpen()
{
    const auto oScreen = GUI::HostC::GetScreen();
    return std::ranges::any_of(std::array{TXT::Error, TXT::Warning, TXT::Question}, [&](auto eKind) {
        const StringC strKind = RSC::LoadTxt(0, eKind);
        return std::ranges::any_of(oScreen.texts, [&](const auto& o) { return o.text.starts_with(strKind); });
    });
}
} // namespace

MainWindowC::MainWindowC(const HostOptionsT& oOptions, const PreparationC& oPreparation)
    : m_oOptions(oOptions),
      m_poFace(new InstrumentFaceC),
      m_poDebugOutput(new DebugOutputC(this)),
      m_poState(new QLabel),
      m_strSequenceFolder(GetSequenceFolder()),
      m_strPendingPlay(oOptions.strPlay),
      m_oPreparation(oPreparation)
{
    setWindowTitle("WMX6271 Simulator");
    setCentralWidget(m_poFace);
    addDockWidget(Qt::BottomDockWidgetArea, m_poDebugOutput);
    m_poDebugOutput->hide();
    MakeMenus();
    ConnectFirmware();
    statusBar()->addPermanentWidget(m_poState);
    statusBar()->showMessage("Press ON/OFF (F12) to switch the instrument on.");

    FitToDisplay();
    m_poFace->setFocus();
    OnHostMessage(OAL::HM_MESSAGE, 0); // what was found before there was a window
    if (const std::string strFault = SEN::FindFaultInField(); !strFault.empty())
        Tell("A part of the field in the settings is passed over: " + QString::fromStdString(strFault));
    if (oOptions.bAutoStart)
        OAL::GetHostSubject().Notify(OAL::HM_START);
}

MainWindowC::~MainWindowC()
{
    GUI::HostC::SetDisplay({});
    GUI::HostC::SetInputDisplay({});
    BSS::DBG::SetPanicHandler({});
}

// Up to twice the size where the display has room for it
void MainWindowC::FitToDisplay()
{
    const QSize oBars(0, menuBar()->sizeHint().height() + statusBar()->sizeHint().height());
    const QSizeF oRoom = screen()->availableSize() - oBars - QSize(40, 60);
    const QSize oFace = m_poFace->minimumSize();
    const double dScale = m_poFace->GetFactor(oRoom.boundedTo(oFace * 2));
    resize(QSize(qCeil(dScale * oFace.width()), qCeil(dScale * oFace.height())) + oBars);
}

// At first beside the window, so that the instrument's screen stays in view.
void MainWindowC::ShowTarget()
{
    if (m_poTarget == nullptr) {
        m_poTarget = new TargetDialogC(this);
        const int iRightmost = screen()->availableGeometry().right() - m_poTarget->width();
        m_poTarget->move(std::min(frameGeometry().right() + 8, iRightmost), frameGeometry().top());
    }
    m_poTarget->Open();
}

void MainWindowC::MakeMenus()
{
    auto* poSimulator = menuBar()->addMenu("&Simulator");
    poSimulator->addAction("&ON/OFF", [this] {
        OnKey(GUI::KEY_ONOFF, true);
        OnKey(GUI::KEY_ONOFF, false);
    });
    poSimulator->addAction("&Settings…", [this] { SettingsDialogC(this, m_oFirmware.IsRunning()).exec(); });
    poSimulator->addAction("&Target…", [this] { ShowTarget(); });
    auto* poSensorBoard = poSimulator->addAction("Sensor &board instead of simulated sensor");
    poSensorBoard->setCheckable(true);
    connect(poSensorBoard, &QAction::triggered, this, [this] { SwitchSensor(); });
    connect(poSimulator, &QMenu::aboutToShow, this, [=] { poSensorBoard->setChecked(IsSensorBoardChosen()); });
    poSimulator->addSeparator();
    poSimulator->addAction("&Quit", this, &QWidget::close);

    auto* poRecord = menuBar()->addMenu("&Record");
    auto* poStartRecording = poRecord->addAction("Start &recording…", [this] { StartRecording(); });
    auto* poStopRecording = poRecord->addAction("&Stop recording", [this] {
        GUI::HostC::StopRecording();
        ShowState();
    });
    auto* poPlay = poRecord->addAction("&Play…", [this] {
        if (const QString strFile = ChooseSequence(QFileDialog::AcceptOpen); !strFile.isEmpty())
            PlayFile(strFile);
    });
    auto* poStopPlaying = poRecord->addAction("St&op playing", [] { GUI::HostC::StopPlaying(); });
    poRecord->addSeparator();
    auto* poScreenshot = poRecord->addAction("S&creenshot", [this] { TakeScreenshot(); });
    connect(poRecord, &QMenu::aboutToShow, this, [=, this] {
        // What a sequence does is not the user's: the recording would lack it.
        const bool bPlays = GUI::HostC::IsPlaying() || !m_strPendingPlay.isEmpty();
        poStartRecording->setEnabled(!GUI::HostC::IsRecording() && !bPlays);
        poStopRecording->setEnabled(GUI::HostC::IsRecording());
        poPlay->setEnabled(!GUI::HostC::IsRecording() && !bPlays);
        poStopPlaying->setEnabled(GUI::HostC::IsPlaying());
        poScreenshot->setEnabled(m_oFirmware.IsRunning());
    });

    auto* poEvents = menuBar()->addMenu("&Events");
    const auto AddSwitch = [&](const char* szText, const std::string& strWord) {
        auto* const poSwitch = poEvents->addAction(szText);
        poSwitch->setCheckable(true);
        connect(poSwitch, &QAction::triggered, this, [=](bool bOn) { ChangeByUser(strWord + (bOn ? " on" : " off")); });
        return poSwitch;
    };
    m_poCard = AddSwitch("Memory &card inserted", "card");
    auto* poRemote = AddSwitch("&Remote-control unit attached", "remote-control");
    auto* poAntenna = AddSwitch("&GNSS antenna attached", "antenna");
    connect(poEvents, &QMenu::aboutToShow, this, [=] {
        poRemote->setChecked(BSS::HAL::SimulationC::IsRemoteControlAttached());
        poAntenna->setChecked(BSS::HAL::GnssAntennaC::IsAttached());
    });
    auto* poTrigger = poEvents->addAction("&Trigger key", [this] {
        if (MayUse(true)) // a recording has the key that it stands for
            BSS::HAL::SimulationC::Instance().PressTriggerKey();
    });
    connect(poEvents, &QMenu::aboutToShow, this, [=, this] { poTrigger->setEnabled(m_oFirmware.IsRunning()); });

    auto* poDebug = menuBar()->addMenu("&Debug");
    auto* poOutput = m_poDebugOutput->toggleViewAction();
    poOutput->setText("Debug &output");
    poDebug->addAction(poOutput);
    auto* poTests = poDebug->addAction("Run &tests…", [this] { RunTests(); });
    connect(poDebug, &QMenu::aboutToShow, this, [=, this] {
        poTests->setEnabled(!m_oFirmware.IsRunning() && !PRF::TestControllerC::Instance().GetSuites().empty());
    });
}

void MainWindowC::ConnectFirmware()
{
    m_oHostMessages.Attach(OAL::GetHostSubject());
    m_oHardware.Attach(BSS::HAL::SimulationC::Instance().GetSubject());
    m_oPlayingEnded.Attach(GUI::HostC::GetMacroSubject());
    m_oStaysOn.Attach(GUI::StopFirmwareI::GetStaysOnSubject());
    m_oStopping.setSingleShot(true);
    connect(&m_oStopping, &QTimer::timeout, this, [this] { StopNow(false); });
    connect(&m_oFirmware, &FirmwareThreadC::Ended, this, &MainWindowC::OnFirmwareEnded);
    connect(m_poFace, &InstrumentFaceC::Key, this, &MainWindowC::OnKey);
    connect(m_poFace, &InstrumentFaceC::Touch, this, [this](int iX, int iY, bool bDown) {
        if (MayUse(bDown))
            GUI::HostC::Touch(static_cast<short>(iX), static_cast<short>(iY), bDown);
    });
    BSS::DBG::SetPanicHandler([this](const char* szMessage) {
        QMetaObject::invokeMethod(this, [this, strMessage = QString::fromUtf8(szMessage)] {
            m_iExitCode = FIRMWARE_FAILED;
            Tell(strMessage);
        });
    });
    GUI::HostC::SetLineHandler(ChangeSurroundings);
    GUI::HostC::SetInputDisplay([this](unsigned short unKey, const GUI::PointT& oPoint) {
        QMetaObject::invokeMethod(m_poFace, [=, this] { m_poFace->ShowInput(unKey, QPointF(oPoint.x, oPoint.y)); });
    });
    GUI::HostC::SetScreenshotFolder(GetScreenshotFolder().toStdString());
    FollowCardSetting();
}

// A card that the user has taken out or put in stays so, until the setting itself changes.
void MainWindowC::FollowCardSetting()
{
    const bool bInserted = GetHostNumber("Configuration", "MemoryCard") != 0;
    if (std::exchange(m_oCardSetting, bInserted) == bInserted)
        return;
    BSS::HAL::SimulationC::Instance().InsertCard(bInserted);
    m_poCard->setChecked(bInserted);
}

// Others are in force: what the window shows of them is read anew.
void MainWindowC::FollowData()
{
    m_oCardSetting = GetHostNumber("Configuration", "MemoryCard") != 0;
    if (m_poTarget)
        m_poTarget->Load();
    for (auto* const poSettings : findChildren<SettingsDialogC*>())
        poSettings->reject();
    ShowState();
}

void MainWindowC::Tell(const QString& strMessage, const QString& strDetails)
{
    std::fprintf(stderr, "%s\n", qPrintable(strDetails.isEmpty() ? strMessage : strDetails));
    if (!IsAttended(m_oOptions))
        return;
    auto* poBox = new QMessageBox(QMessageBox::Warning, windowTitle(), strMessage, QMessageBox::Ok, this);
    poBox->setDetailedText(strDetails);
    poBox->setAttribute(Qt::WA_DeleteOnClose);
    poBox->open();
}

// Not while it is stopped unasked. After a show, the first key makes what follows the user's own work.
bool MainWindowC::MayUse(bool bPressed)
{
    if (m_poSandbox && bPressed && !m_strPlayed.isEmpty() && !GUI::HostC::IsPlaying())
        m_poSandbox->GoOn();
    return !m_oStopping.isActive() || MayAnswer();
}

// While the instrument is being stopped, a question about a point that the user has measured may still be answered.
bool MainWindowC::MayAnswer()
{
    const bool bHis = m_poSandbox && m_poSandbox->HasGoneOn() && IsHeldUp();
    if (bHis)
        m_oStopping.stop();
    return bHis;
}

void MainWindowC::OnKey(int iKey, bool bPressed, bool bClicked)
{
    if (!MayUse(bPressed))
        return;
    // ON belongs into a recording, too
    if (m_oFirmware.IsRunning() || iKey == GUI::KEY_ONOFF)
        GUI::HostC::Key(static_cast<unsigned short>(iKey), bPressed, bClicked);
    if (iKey == GUI::KEY_ONOFF && bPressed)
        StartFirmware();
}

// While the instrument starts it takes no keys; it is asked when it shows its first screen. That of a show is not
// asked.
void MainWindowC::RequestStop(const NextT& fnWhenOff, bool bAsked)
{
    m_fnWhenOff = fnWhenOff;
    if (m_bStarting)
        return;
    if (!m_poSandbox)
        return m_oFirmware.RequestStop(bAsked);
    GUI::HostC::StopPlaying();
    StopAtOnce();
}

// Unasked, but a point that is being measured is stored first, unless a question holds it up.
void MainWindowC::StopAtOnce()
{
    m_oStopping.start(LONGEST_MEASUREMENT);
    statusBar()->showMessage("The instrument switches off…");
    const bool bLooked = GUI::HostC::GetPlayResult().hasLooked;
    if (bLooked)
        GUI::HostC::ForgetTold();
    IsHeldUp() ? StopNow(bLooked || !IsLeftOpen()) : GUI::AppMgntC::Interrupt(stopFirmware);
}

// What the instrument was about comes to nothing, unless it is done.
void MainWindowC::StopNow(bool bDone)
{
    if (!m_ostrUnfinished)
        m_ostrUnfinished = bDone ? QString() : QString::fromStdWString(GUI::HostC::GetScreen().Describe());
    stopFirmware();
}

void MainWindowC::OnStaysOn(unsigned short, unsigned long)
{
    if (m_oStopping.isActive())
        return;
    m_fnWhenOff = {};
    if (!m_strPendingPlay.isEmpty())
        PrepareAndPlay(std::exchange(m_strPendingPlay, {}));
}

void MainWindowC::OnHostMessage(unsigned short unMessage, unsigned long)
{
    switch (unMessage) {
    case OAL::HM_START:
        return StartFirmware();
    case OAL::HM_STOP:
        return RequestStop([this] { LeaveShow({}); });
    case OAL::HM_FIRMWARE_ENDED:
        return m_oFirmware.Finish();
    case OAL::HM_SENSOR_SWITCH:
        return SwitchSensor();
    case OAL::HM_MESSAGE:
        if (const std::string strMessages = OAL::TakeMessages(); !strMessages.empty())
            Tell(QString::fromStdString(strMessages));
        return;
    default:
        return;
    }
}

void MainWindowC::StartFirmware()
{
    if (m_oFirmware.IsRunning())
        return;
    m_poFace->SetTouch(GetHostNumber("Configuration", "TouchscreenAvail") != 0);
    GUI::HostC::SetDisplay(
        [this](const QImage& oPicture) {
            QMetaObject::invokeMethod(this, [this, oCopy = oPicture.copy()] { OnPicture(oCopy); });
        },
        GetHostNumber("Configuration", "ColourDisplay") != 0);
    FollowCardSetting();
    statusBar()->showMessage("The instrument starts…");
    m_bStarting = true;
    m_oFirmware.Start();
}

void MainWindowC::OnPicture(const QImage& oPicture)
{
    if (!m_oFirmware.IsRunning())
        return;
    m_poFace->SetPicture(oPicture);
    if (m_oStopping.isActive() && IsHeldUp() && !MayAnswer())
        StopNow(!IsLeftOpen());
    if (!m_bStarting || GUI::HostC::GetScreen().title.empty())
        return;
    m_bStarting = false;
    statusBar()->clearMessage();
    if (m_fnWhenOff)
        RequestStop(NextT(m_fnWhenOff));
    else if (!m_strPendingPlay.isEmpty())
        PrepareAndPlay(std::exchange(m_strPendingPlay, {}));
}

void MainWindowC::OnFirmwareEnded(int iResult)
{
    m_oStopping.stop();
    GUI::HostC::SetDisplay({});
    m_poFace->SetPicture({});
    if (const auto poRun = std::move(m_poTestRun)) {
        m_poDebugOutput->Append(UTL::LL_DEBUG, poRun->GetTotals());
        Tell("Tests: " + poRun->GetTotals());
    }
    if (iResult < 0) {
        m_iExitCode = m_iExitCode != 0 ? m_iExitCode : FIRMWARE_FAILED;
        Tell("The instrument's firmware has ended with an error. The debug output tells more.");
    }
    QString strUnfinished = std::exchange(m_ostrUnfinished, {}).value_or("");
    const StringC strGivenUp = RSC::LoadTxt(604, TXT604::PointGivenUp); // it would have taken too long
    if (const StringC strTold = GUI::HostC::HasTold(strGivenUp) ? strGivenUp : GUI::HostC::GetRefusal();
        !strTold.empty())
        strUnfinished = QString::fromStdWString(strTold) + '\n';
    if (m_oOptions.bAutoStop && m_iExitCode == 0 && !strUnfinished.isEmpty()) {
        m_iExitCode = UNFINISHED;
        Tell("The key sequence has ended before the instrument was done. Its screen held:\n" + strUnfinished);
    }
    statusBar()->showMessage("The instrument is off.");
    if (const NextT fnWhenOff = std::exchange(m_fnWhenOff, {}))
        fnWhenOff();
    else if (iResult == REBOOT)
        StartFirmware();
    else if (!GUI::HostC::IsPlaying()) // else the key sequence switches on again
        LeaveShow({});
}

void MainWindowC::OnHardware(unsigned short unEvent, unsigned long ulData)
{
    constexpr unsigned short CARD = 1;
    if (unEvent == CARD)
        m_poCard->setChecked(ulData != 0);
}

// Not before the instrument is off: it may stay on.
void MainWindowC::SwitchSensor()
{
    const auto Switch = [] { ChangeByUser(IsSensorBoardChosen() ? "sensor-board off" : "sensor-board on"); };
    if (!m_oFirmware.IsRunning())
        return Switch();
    RequestStop([=, this] {
        Switch();
        OnKey(GUI::KEY_ONOFF, true);
        OnKey(GUI::KEY_ONOFF, false);
    });
}

// A menu sends the status tips of its entries, which have none: that would clear what the window says.
bool MainWindowC::event(QEvent* poEvent)
{
    return poEvent->type() == QEvent::StatusTip || QMainWindow::event(poEvent);
}

void MainWindowC::closeEvent(QCloseEvent* poEvent)
{
    if (!m_oFirmware.IsRunning()) {
        poEvent->accept();
        return;
    }
    poEvent->ignore();
    RequestStop([this] { LeaveShow([this] { close(); }); });
}

void MainWindowC::TakeScreenshot()
{
    const QString strName = QDateTime::currentDateTime().toString("yyyy-MM-dd hh-mm-ss-zzz") + ".png";
    const QString strFile = GetScreenshotFolder() + '/' + strName;
    if (GUI::HostC::SaveScreenshot(strFile.toStdString()))
        statusBar()->showMessage("Saved " + strFile, 5000);
    else
        Tell("The picture cannot be saved: " + strFile);
}

void MainWindowC::RunTests()
{
    m_poDebugOutput->show();
    m_poTestRun =
        std::make_unique<TestRunC>([this](const QString& strLine) { m_poDebugOutput->Append(UTL::LL_DEBUG, strLine); });
    StartFirmware();
}
