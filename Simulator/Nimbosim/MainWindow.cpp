#include "Simulator/Nimbosim/MainWindow.h"

#include "Baselink/Debug.h"
#include "Baselink/GnssAntenna.h"
#include "Baselink/Hardware.h"
#include "Baselink/Registry.h"
#include "Baselink/System.h"
#include "Screenkit/Application.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/DesktopTask.h"
#include "Screenkit/Host.h"
#include "Screenkit/Keys.h"
#include "Sensorik/Nimbo/Field/Scene.h"
#include "Simulator/Nimbosim/DataFolders.h"
#include "Simulator/Nimbosim/DebugOutput.h"
#include "Simulator/Nimbosim/GnssBox.h"
#include "Simulator/Nimbosim/HostSettings.h"
#include "Simulator/Nimbosim/InstrumentFace.h"
#include "Simulator/Nimbosim/Sandbox.h"
#include "Simulator/Nimbosim/SettingsDialog.h"
#include "Simulator/Nimbosim/TargetDialog.h"
#include "Simulator/Nimbosim/TestRun.h"

#include <QApplication>
#include <QCloseEvent>
#include <QDateTime>
#include <QFileDialog>
#include <QLabel>
#include <QMenuBar>
#include <QMessageBox>
#include <QPushButton>
#include <QRegularExpression>
#include <QScreen>
#include <QStatusBar>
#include <QtMath>
#include <cstdio>

namespace {
constexpr int REBOOT = 1;
constexpr int FIRMWARE_FAILED = 1;
constexpr int PLAY_FAILED = 1;
constexpr long WATCHING_PACE_MS = 700;
constexpr std::chrono::seconds LONGEST_MEASUREMENT{20};
constexpr const char* SENSOR_BOARD = "Caldora";

bool IsSensorBoardChosen()
{
    return BSS::UTI::RegistryC::Instance().GetString("Settings", "SensorType") == SENSOR_BOARD;
}

QString WhyNotPlayed(const QString& strFile)
{
    const QFileInfo oFile(strFile);
    if (!oFile.exists())
        return "It is not there.";
    if (oFile.isDir())
        return "It is a folder.";
    return oFile.isReadable() ? "It holds no line." : "It cannot be read.";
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
    m_poSensorBoard = poSimulator->addAction("Sensor &board instead of simulated sensor");
    m_poSensorBoard->setCheckable(true);
    m_poSensorBoard->setChecked(IsSensorBoardChosen());
    connect(m_poSensorBoard, &QAction::triggered, this, &MainWindowC::SwitchSensor);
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
        poStartRecording->setEnabled(!GUI::HostC::IsRecording());
        poStopRecording->setEnabled(GUI::HostC::IsRecording());
        poPlay->setEnabled(!GUI::HostC::IsPlaying() && m_strPendingPlay.isEmpty());
        poStopPlaying->setEnabled(GUI::HostC::IsPlaying());
        poScreenshot->setEnabled(m_oFirmware.IsRunning());
    });

    auto& oInstrument = BSS::HAL::SimulationC::Instance();
    auto* poEvents = menuBar()->addMenu("&Events");
    m_poCard = poEvents->addAction("Memory &card inserted");
    m_poCard->setCheckable(true);
    connect(m_poCard, &QAction::triggered, this, [&](bool bInserted) { oInstrument.InsertCard(bInserted); });
    auto* poRemote = poEvents->addAction("&Remote-control unit attached");
    poRemote->setCheckable(true);
    connect(poRemote, &QAction::triggered, this, [&](bool bAttached) { oInstrument.AttachRemoteControl(bAttached); });
    auto* poAntenna = poEvents->addAction("&GNSS antenna attached");
    poAntenna->setCheckable(true);
    connect(poAntenna, &QAction::triggered, this, &BSS::HAL::GnssAntennaC::Attach);
    connect(poEvents, &QMenu::aboutToShow, this, [=, &oInstrument] {
        poRemote->setChecked(oInstrument.IsRemoteControlAttached());
        poAntenna->setChecked(BSS::HAL::GnssAntennaC::IsAttached());
    });
    auto* poTrigger = poEvents->addAction("&Trigger key", [&] { oInstrument.PressTriggerKey(); });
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
    connect(&m_oStopping, &QTimer::timeout, this, [] { stopFirmware(); });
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
    return !m_oStopping.isActive();
}

void MainWindowC::OnKey(int iKey, bool bPressed)
{
    if (!MayUse(bPressed))
        return;
    // ON belongs into a recording, too
    if (m_oFirmware.IsRunning() || iKey == GUI::KEY_ONOFF)
        GUI::HostC::Key(static_cast<unsigned short>(iKey), bPressed);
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
    GUI::HostC::GetScreen().modal ? stopFirmware() : GUI::AppMgntC::Interrupt(stopFirmware);
}

void MainWindowC::OnStaysOn(unsigned short, unsigned long)
{
    if (!m_oStopping.isActive())
        m_fnWhenOff = {};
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
        return SwitchSensor(!IsSensorBoardChosen());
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
    if (m_oStopping.isActive() && GUI::HostC::GetScreen().modal)
        stopFirmware();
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

void MainWindowC::SwitchSensor(bool bSensorBoard)
{
    BSS::UTI::RegistryC::Instance().SetString("Settings", "SensorType", bSensorBoard ? SENSOR_BOARD : "");
    m_poSensorBoard->setChecked(bSensorBoard);
    if (m_oFirmware.IsRunning())
        RequestStop([this] { StartFirmware(); });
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

// Opens in the folder of the last one.
QString MainWindowC::ChooseSequence(QFileDialog::AcceptMode eMode)
{
    const bool bOpen = eMode == QFileDialog::AcceptOpen;
    QFileDialog oDialog(this, bOpen ? "Play a key sequence" : "Record a key sequence", m_strSequenceFolder,
                        "Key sequences (*.keys)");
    oDialog.setAcceptMode(eMode);
    oDialog.setFileMode(bOpen ? QFileDialog::ExistingFile : QFileDialog::AnyFile);
    oDialog.setDefaultSuffix("keys");
    if (!bOpen) {
        oDialog.setDirectory(GetMacroFolder());
        oDialog.selectFile("new.keys");
    }
    if (oDialog.exec() != QDialog::Accepted)
        return {};
    m_strSequenceFolder = oDialog.directory().path();
    return oDialog.selectedFiles().value(0);
}

void MainWindowC::StartRecording()
{
    const QString strFile = ChooseSequence(QFileDialog::AcceptSave);
    if (strFile.isEmpty())
        return;
    if (!GUI::HostC::StartRecording(strFile.toStdString()))
        return Tell("The file cannot be written: " + strFile);
    m_strRecorded = QFileInfo(strFile).completeBaseName();
    ShowState();
}

// What runs, and how to end it
void MainWindowC::ShowState()
{
    QStringList oStates;
    if (GUI::HostC::IsPlaying())
        oStates += "Playing " + m_strPlayed + ": ESC stops it";
    else if (m_poSandbox)
        oStates += "Data of the key sequence: OFF brings back yours";
    if (GUI::HostC::IsRecording())
        oStates += "Recording " + m_strRecorded + ": Record › Stop recording ends it";
    m_poState->setText(oStates.join(" · "));
}

void MainWindowC::PlayFile(const QString& strFile)
{
    const bool bShow = PreparationC::IsNeeded(strFile) || IsProjectSequence(strFile);
    if (!m_oFirmware.IsRunning())
        return bShow ? Show(strFile) : Play(strFile);
    if (!bShow && !m_poSandbox)
        return Play(strFile);
    const NextT fnPlay = [=, this] { LeaveShow([=, this] { PlayFile(strFile); }); };
    if (m_poSandbox)
        return RequestStop(fnPlay);
    auto* poBox = new QMessageBox(QMessageBox::Question, windowTitle(),
                                  "This key sequence plays on data of its own. Switch the instrument off first?",
                                  QMessageBox::Yes | QMessageBox::Cancel, this);
    poBox->setAttribute(Qt::WA_DeleteOnClose);
    connect(poBox->button(QMessageBox::Yes), &QPushButton::clicked, this, [=, this] { RequestStop(fnPlay, true); });
    poBox->open();
}

// From OFF
void MainWindowC::Show(const QString& strFile)
{
    try {
        m_poSandbox = std::make_unique<SandboxC>();
    } catch (const std::exception& oError) {
        return Tell(QString("The key sequence gets no data of its own. ") + oError.what());
    }
    FollowData();
    m_oCardSetting.reset();
    m_strPlayed.clear();
    if (const QString strError = m_oPreparation.Begin(strFile); !strError.isEmpty())
        return FailToPlay(PLAY_FAILED, strError);
    m_strPendingPlay = strFile;
    StartFirmware();
}

// The instrument is off for good: the user's own data are in force again, then comes the next.
void MainWindowC::LeaveShow(const NextT& fnThen)
{
    const QStringList oJobs = m_poSandbox ? m_poSandbox->FindHisJobs() : QStringList();
    oJobs.isEmpty() ? BringBackData(fnThen) : AskToKeep(oJobs, fnThen);
}

void MainWindowC::AskToKeep(const QStringList& oJobs, const NextT& fnThen)
{
    auto* poBox = new QMessageBox(QMessageBox::Question, windowTitle(),
                                  "Since the key sequence has ended you have stored something in " + oJobs.join(", ") +
                                      ". Keep it on your memory card?",
                                  QMessageBox::NoButton, this);
    poBox->setAttribute(Qt::WA_DeleteOnClose);
    auto* const poKeep = poBox->addButton("Keep", QMessageBox::AcceptRole);
    auto* const poDelete = poBox->addButton("Delete", QMessageBox::DestructiveRole);
    poBox->setDefaultButton(poKeep);
    poBox->setEscapeButton(poKeep);
    connect(poBox, &QMessageBox::finished, this, [=, this] {
        try {
            if (poBox->clickedButton() != poDelete)
                statusBar()->showMessage("On your memory card: " + m_poSandbox->KeepHisJobs().join(", "));
        } catch (const std::exception& oError) {
            Tell("The jobs are not on your memory card yet; the next start of the simulator tries again. " +
                 QString(oError.what()));
        }
        BringBackData(fnThen);
    });
    poBox->open();
}

void MainWindowC::BringBackData(const NextT& fnThen)
{
    if (m_poSandbox) {
        m_poSandbox.reset();
        m_strPendingPlay.clear();
        FollowData();
    }
    if (fnThen)
        fnThen();
    if (m_oOptions.bAutoStop && !m_oFirmware.IsRunning() && !GUI::HostC::IsPlaying())
        QApplication::exit(m_iExitCode);
}

// Others are in force: what the window shows of them is read anew.
void MainWindowC::FollowData()
{
    m_oCardSetting = GetHostNumber("Configuration", "MemoryCard") != 0;
    m_poSensorBoard->setChecked(IsSensorBoardChosen());
    if (m_poTarget)
        m_poTarget->Load();
    for (auto* const poSettings : findChildren<SettingsDialogC*>())
        poSettings->reject();
    ShowState();
}

void MainWindowC::Play(const QString& strFile)
{
    // The pictures of the project's sequences are of no use to the user.
    const bool bOwnPictures = !m_poSandbox || !IsProjectSequence(strFile);
    GUI::HostC::SetScreenshotFolder((bOwnPictures ? GetScreenshotFolder() : m_poSandbox->GetFolder()).toStdString());
    GUI::HostC::SetPlayPace(isVisible() && !m_oOptions.bAutoStop ? WATCHING_PACE_MS : 0);
    if (!GUI::HostC::Play(strFile.toStdString()))
        return FailToPlay(PLAY_FAILED, "The key sequence " + strFile + " cannot be played. " + WhyNotPlayed(strFile));
    m_strPlayed = QFileInfo(strFile).completeBaseName();
    ShowState();
}

void MainWindowC::PrepareAndPlay(const QString& strFile)
{
    GUI::DesktopC::Post([this, strFile] {
        const QString strError = m_oPreparation.RunSteps();
        QMetaObject::invokeMethod(this, [=, this] {
            if (!m_fnWhenOff) // else it is being switched off already
                strError.isEmpty() ? Play(strFile) : FailToPlay(PLAY_FAILED, strError);
        });
    });
}

// After a show, the user learns it when his own data are back.
void MainWindowC::FailToPlay(int iExitCode, const QString& strMessage, const QString& strDetails)
{
    m_iExitCode = iExitCode;
    const NextT fnTell = [=, this] { Tell(strMessage, strDetails); };
    if (!m_oFirmware.IsRunning())
        return LeaveShow(fnTell);
    if (m_poSandbox)
        return RequestStop([=, this] { LeaveShow(fnTell); });
    fnTell();
    if (m_oOptions.bAutoStop)
        StopAtOnce();
}

void MainWindowC::OnPlayingEnded(unsigned short, unsigned long)
{
    if (GUI::HostC::IsPlaying())
        return; // the next one already
    ShowState();
    const GUI::PlayResultT oResult = GUI::HostC::GetPlayResult();
    const QString strMessage = QString::fromStdString(oResult.message); // "file:line: reason", and what the screen held
    if (oResult.exitCode != 0 && !oResult.isStopped)
        return FailToPlay(oResult.exitCode,
                          "The key sequence has stopped: " +
                              strMessage.section('\n', 0, 0).remove(QRegularExpression("^.*?:\\d+: ")) + '.',
                          strMessage);
    if (oResult.isStopped) {
        m_iExitCode = oResult.exitCode;
        statusBar()->showMessage("The playing was stopped.", 5000);
    }
    if (!m_oFirmware.IsRunning())
        LeaveShow({});
    else if (m_oOptions.bAutoStop)
        StopAtOnce();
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
