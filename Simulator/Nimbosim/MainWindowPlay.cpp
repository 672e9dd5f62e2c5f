#include "Screenkit/Desktop.h"
#include "Screenkit/DesktopTask.h"
#include "Screenkit/Host.h"
#include "Simulator/Nimbosim/DataFolders.h"
#include "Simulator/Nimbosim/MainWindow.h"
#include "Simulator/Nimbosim/Sandbox.h"
#include "Simulator/Nimbosim/Surroundings.h"

#include <QApplication>
#include <QLabel>
#include <QListView>
#include <QMessageBox>
#include <QPushButton>
#include <QRegularExpression>
#include <QStatusBar>

// Key sequences: recording and playing them, and whose data are in force meanwhile

namespace {
constexpr int PLAY_FAILED = 1;
constexpr long WATCHING_PACE_MS = 700;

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

// Opens with the last one.
QString MainWindowC::ChooseSequence(QFileDialog::AcceptMode eMode)
{
    const bool bOpen = eMode == QFileDialog::AcceptOpen;
    QFileDialog oDialog(this, bOpen ? "Play a key sequence" : "Record a key sequence", m_strSequenceFolder,
                        "Key sequences (*.keys)");
    oDialog.setOption(QFileDialog::DontUseNativeDialog); // a desktop's own takes no places of ours
    oDialog.setAcceptMode(eMode);
    oDialog.setFileMode(bOpen ? QFileDialog::ExistingFile : QFileDialog::AnyFile);
    oDialog.setDefaultSuffix("keys");
    if (bOpen) {
        oDialog.selectFile(m_strSequence);
    } else {
        oDialog.setDirectory(GetMacroFolder());
        oDialog.selectFile("new.keys");
    }
    auto oPlaces = oDialog.sidebarUrls();
    const QList oOwn{QUrl::fromLocalFile(GetMacroFolder()), QUrl::fromLocalFile(GetSequenceFolder())};
    oDialog.setSidebarUrls(oPlaces + oOwn);
    if (auto* const poSidebar = oDialog.findChild<QListView*>("sidebar"))
        poSidebar->setMinimumWidth(poSidebar->sizeHintForColumn(0) + 2 * poSidebar->frameWidth());
    const bool bChosen = oDialog.exec() == QDialog::Accepted;
    oPlaces = oDialog.sidebarUrls();
    oPlaces.removeIf([&](const QUrl& oPlace) { return oOwn.contains(oPlace); });
    oDialog.setSidebarUrls(oPlaces); // else ours come into the dialogs of other programs
    if (!bChosen)
        return {};
    m_strSequenceFolder = oDialog.directory().path();
    const QString strFile = oDialog.selectedFiles().value(0);
    if (bOpen)
        m_strSequence = strFile;
    return strFile;
}

void MainWindowC::StartRecording()
{
    const QString strFile = ChooseSequence(QFileDialog::AcceptSave);
    if (strFile.isEmpty())
        return;
    if (!GUI::HostC::StartRecording(strFile.toStdString()))
        return Tell("The file cannot be written: " + strFile);
    for (const std::string& strLine : DescribeSurroundings())
        GUI::HostC::Record(strLine);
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
    if (m_bStarting) // with the main menu
        return AskToSwitchOff(true, fnPlay);
    GUI::DesktopC::Post([=, this] {
        const auto* const poHandler = GUI::SubSystemC::GetStopFirmwareHandler();
        const bool bAllowed = poHandler && poHandler->IsStopAllowed();
        QMetaObject::invokeMethod(this, [=, this] { AskToSwitchOff(bAllowed, fnPlay); });
    });
}

void MainWindowC::AskToSwitchOff(bool bAllowed, const NextT& fnWhenOff)
{
    const QString strNext = bAllowed ? "Switch the instrument off first?"
                                     : "For that the instrument is switched off first, which it can be from its main "
                                       "menu only. Leave the program that is open, then choose Play… again.";
    auto* poBox = new QMessageBox(bAllowed ? QMessageBox::Question : QMessageBox::Information, windowTitle(),
                                  "This key sequence plays on data of its own. " + strNext,
                                  bAllowed ? QMessageBox::Yes | QMessageBox::Cancel : QMessageBox::Ok, this);
    poBox->setAttribute(Qt::WA_DeleteOnClose);
    if (bAllowed)
        connect(poBox->button(QMessageBox::Yes), &QPushButton::clicked, this,
                [=, this] { RequestStop(fnWhenOff, true); });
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
