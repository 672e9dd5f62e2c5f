#include "Simulator/Nimbosim/MainWindow.h"

#include "Baselink/Debug.h"
#include "Baselink/GnssAntenna.h"
#include "Baselink/Hardware.h"
#include "Baselink/Registry.h"
#include "Baselink/System.h"
#include "Screenkit/Desktop.h"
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
constexpr const char* SENSOR_BOARD = "Caldora";

bool IsSensorBoardChosen()
{
    return BSS::UTI::RegistryC::Instance().GetString("Settings", "SensorType") == SENSOR_BOARD;
}
} // namespace

MainWindowC::MainWindowC(const HostOptionsT& oOptions, const PreparationC& oPreparation)
    : m_oOptions(oOptions),
      m_poFace(new InstrumentFaceC),
      m_poDebugOutput(new DebugOutputC(this)),
      m_poMacro(new QLabel),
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
    statusBar()->addPermanentWidget(m_poMacro);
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
        ShowMacro();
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
    connect(&m_oFirmware, &FirmwareThreadC::Ended, this, &MainWindowC::OnFirmwareEnded);
    connect(m_poFace, &InstrumentFaceC::Key, this, &MainWindowC::OnKey);
    connect(m_poFace, &InstrumentFaceC::Touch, this, [](int iX, int iY, bool bDown) {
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
    if (m_oOptions.bAutoStop || QGuiApplication::platformName() == "offscreen")
        return;
    auto* poBox = new QMessageBox(QMessageBox::Warning, windowTitle(), strMessage, QMessageBox::Ok, this);
    poBox->setDetailedText(strDetails);
    poBox->setAttribute(Qt::WA_DeleteOnClose);
    poBox->open();
}

void MainWindowC::OnKey(int iKey, bool bPressed)
{
    // ON belongs into a recording, too
    if (m_oFirmware.IsRunning() || iKey == GUI::KEY_ONOFF)
        GUI::HostC::Key(static_cast<unsigned short>(iKey), bPressed);
    if (iKey != GUI::KEY_ONOFF || !bPressed)
        return;
    m_eAfterStop = AfterStopT::Stay; // an earlier request was refused
    StartFirmware();
}

// While the instrument starts it takes no keys; it is asked when it shows its first screen.
void MainWindowC::RequestStop(AfterStopT eThen)
{
    m_eAfterStop = eThen;
    if (m_bStarting)
        return;
    if (m_poSandbox) { // nothing to lose
        GUI::HostC::StopPlaying();
        m_bPlaying = false; // its end may be heard only after that of the firmware
        return stopFirmware();
    }
    statusBar()->showMessage("The instrument switches off from its main menu only.", 5000);
    m_oFirmware.RequestStop();
}

void MainWindowC::OnHostMessage(unsigned short unMessage, unsigned long)
{
    switch (unMessage) {
    case OAL::HM_START:
        return StartFirmware();
    case OAL::HM_STOP:
        return RequestStop(AfterStopT::Stay);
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
    if (!m_bStarting || GUI::HostC::GetScreen().title.empty())
        return;
    m_bStarting = false;
    statusBar()->clearMessage();
    if (m_eAfterStop != AfterStopT::Stay)
        RequestStop(m_eAfterStop);
    else if (!m_strPendingPlay.isEmpty())
        PrepareAndPlay(std::exchange(m_strPendingPlay, {}));
}

void MainWindowC::OnFirmwareEnded(int iResult)
{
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
    const AfterStopT eNext = std::exchange(m_eAfterStop, AfterStopT::Stay);
    if (eNext == AfterStopT::Start || (eNext == AfterStopT::Stay && iResult == REBOOT))
        return StartFirmware();
    LeaveSandbox();
    if (eNext == AfterStopT::Close)
        close();
    else if (eNext == AfterStopT::Show)
        Show(m_strShow);
    else if (m_oOptions.bAutoStop && !m_bPlaying)
        QApplication::exit(m_iExitCode);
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
        RequestStop(AfterStopT::Start);
}

void MainWindowC::closeEvent(QCloseEvent* poEvent)
{
    if (!m_oFirmware.IsRunning()) {
        poEvent->accept();
        return;
    }
    poEvent->ignore();
    RequestStop(AfterStopT::Close);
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
    ShowMacro(strFile);
}

// What runs, and how to end it
void MainWindowC::ShowMacro(const QString& strFile)
{
    const QString strName = QFileInfo(strFile).completeBaseName();
    if (strFile.isEmpty())
        m_poMacro->setText(m_poSandbox ? "Data of the key sequence: OFF brings back yours" : "");
    else if (m_bPlaying)
        m_poMacro->setText("Playing " + strName + ": ESC stops it");
    else
        m_poMacro->setText("Recording " + strName + ": Record › Stop recording ends it");
}

void MainWindowC::PlayFile(const QString& strFile)
{
    if (!PreparationC::IsNeeded(strFile) && !IsProjectSequence(strFile))
        return Play(strFile);
    if (!m_oFirmware.IsRunning())
        return Show(strFile);
    m_strShow = strFile;
    if (m_poSandbox)
        return RequestStop(AfterStopT::Show);
    auto* poBox = new QMessageBox(QMessageBox::Question, windowTitle(),
                                  "This key sequence plays on data of its own. Switch the instrument off first?",
                                  QMessageBox::Yes | QMessageBox::Cancel, this);
    poBox->setAttribute(Qt::WA_DeleteOnClose);
    connect(poBox->button(QMessageBox::Yes), &QPushButton::clicked, this, [this] { RequestStop(AfterStopT::Show); });
    poBox->open();
}

// On data of its own, from OFF
void MainWindowC::Show(const QString& strFile)
{
    LeaveSandbox();
    try {
        m_poSandbox = std::make_unique<SandboxC>();
    } catch (const std::exception& oError) {
        return Tell(QString("The key sequence gets no data of its own. ") + oError.what());
    }
    m_oCardSetting.reset();
    m_poSensorBoard->setChecked(IsSensorBoardChosen());
    if (const QString strError = m_oPreparation.Begin(strFile); !strError.isEmpty()) {
        LeaveSandbox();
        return Tell(strError);
    }
    m_strPendingPlay = strFile;
    StartFirmware();
}

// Unless the key sequence is about to switch on again
void MainWindowC::LeaveSandbox()
{
    if (!m_poSandbox || m_bPlaying)
        return;
    m_poSandbox.reset();
    m_strPendingPlay.clear();
    m_oCardSetting = GetHostNumber("Configuration", "MemoryCard") != 0;
    m_poSensorBoard->setChecked(IsSensorBoardChosen());
    ShowMacro();
}

void MainWindowC::Play(const QString& strFile)
{
    GUI::HostC::SetPlayPace(isVisible() && !m_oOptions.bAutoStop ? WATCHING_PACE_MS : 0);
    m_bPlaying = GUI::HostC::Play(strFile.toStdString());
    if (!m_bPlaying)
        return FailToPlay("The key sequence cannot be played: " + strFile);
    ShowMacro(strFile);
}

void MainWindowC::PrepareAndPlay(const QString& strFile)
{
    GUI::DesktopC::Post([this, strFile] {
        const QString strError = m_oPreparation.RunSteps();
        QMetaObject::invokeMethod(this, [=, this] {
            if (m_eAfterStop == AfterStopT::Stay) // else it is being switched off already
                strError.isEmpty() ? Play(strFile) : FailToPlay(strError);
        });
    });
}

void MainWindowC::FailToPlay(const QString& strMessage)
{
    m_iExitCode = PLAY_FAILED;
    Tell(strMessage);
    if (m_oOptions.bAutoStop)
        stopFirmware();
}

void MainWindowC::OnPlayingEnded(unsigned short, unsigned long)
{
    m_bPlaying = false;
    ShowMacro();
    if (!m_oFirmware.IsRunning())
        LeaveSandbox();
    const GUI::PlayResultT oResult = GUI::HostC::GetPlayResult();
    m_iExitCode = oResult.exitCode != 0 ? oResult.exitCode : m_iExitCode;
    if (oResult.isStopped && !m_oOptions.bAutoStop)
        statusBar()->showMessage("The playing was stopped.", 5000);
    else if (oResult.exitCode != 0)
        TellWhyItStopped(QString::fromStdString(oResult.message));
    if (!m_oOptions.bAutoStop)
        return;
    if (m_oFirmware.IsRunning())
        stopFirmware();
    else
        QApplication::exit(m_iExitCode);
}

// "file:line: reason", and what the screen held
void MainWindowC::TellWhyItStopped(const QString& strMessage)
{
    const QString strReason = strMessage.section('\n', 0, 0).remove(QRegularExpression("^.*?:\\d+: "));
    Tell("The key sequence has stopped: " + strReason + '.', strMessage);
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
