#include "Baselink/Hardware.h"
#include "Simulator/Nimbosim/DataFolders.h"
#include "Simulator/Nimbosim/HostSettings.h"
#include "Simulator/Nimbosim/MainWindow.h"
#include "Simulator/Nimbosim/RunLock.h"
#include "Simulator/Nimbosim/Sandbox.h"
#include "Toolbox/RequestQueue.h"

#include <QApplication>
#include <QMessageBox>
#include <QStandardPaths>
#include <cstdio>

namespace {
// Without a display the program draws into memory; that serves unattended runs.
void ChoosePlatform()
{
    const bool bDisplay = !qEnvironmentVariableIsEmpty("DISPLAY") || !qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY");
    if (!bDisplay && qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
}

bool HasDisplay()
{
    return QGuiApplication::platformName() != "offscreen";
}

int Refuse(const QString& strMessage, bool bAttended = false)
{
    std::fprintf(stderr, "%s\n", qPrintable(strMessage));
    if (bAttended)
        QMessageBox::critical(nullptr, "WMX6271 Simulator", strMessage);
    return 1;
}

QString GetLockFile()
{
    QString strFolder = QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation);
    if (strFolder.isEmpty())
        strFolder = QStandardPaths::writableLocation(QStandardPaths::TempLocation);
    return strFolder + "/wmx6271-simulator.lock";
}

// Serves the observers of the main thread from Qt's event loop.
std::shared_ptr<UTL::RequestQueueC> MakeMainQueue()
{
    auto poQueue = std::make_shared<UTL::RequestQueueC>();
    poQueue->SetWakeUp([pQueue = poQueue.get()] {
        QMetaObject::invokeMethod(
            qApp, [pQueue] { pQueue->RunPending(); }, Qt::QueuedConnection);
    });
    return poQueue;
}
} // namespace

int main(int argc, char* argv[])
{
    ChoosePlatform();
    QApplication oApplication(argc, argv);
    QApplication::setApplicationName("wmx6271-simulator");
    const HostOptionsT oOptions = ParseOptions(QApplication::arguments().mid(1));
    if (!oOptions.strFault.isEmpty()) // it may have been AUTOSTOP
        return Refuse(oOptions.strFault);
    const bool bAttended = IsAttended(oOptions);
    if (!HasDisplay() && !oOptions.bAutoStart)
        return Refuse("There is no display to open the window on. Without one the simulator runs unattended: "
                      "AUTOSTART AUTOSTOP PLAY=<key-sequence file>");

    std::optional<RunLockC> ooLock;
    if (!oOptions.bMultInst && ooLock.emplace(GetLockFile()).IsHeldByAnother())
        return Refuse("The simulator runs already. Start it with MULTINST to run another.", bAttended);
    if (const QString strError = PrepareDataFolders(); !strError.isEmpty())
        return Refuse(strError, bAttended);
    SandboxC::ClearLeft();
    CompleteHostSettings();
    if (const QString strError = oOptions.bSamples ? LayAllSamples() : QString(); !strError.isEmpty())
        return Refuse(strError, bAttended);
    PreparationC oPreparation;
    if (const QString strError = oPreparation.Begin(oOptions.strPlay); !strError.isEmpty())
        return Refuse(strError, bAttended);

    const auto poQueue = MakeMainQueue();
    const UTL::QueueScopeC oQueueScope(poQueue);
    if (!oOptions.bBeepOff)
        CIO::BEE::CommonBeepControllerC::SetSound([](unsigned short, unsigned short unMode) {
            if (unMode != 0)
                QMetaObject::invokeMethod(
                    qApp, [] { QApplication::beep(); }, Qt::QueuedConnection);
        });

    MainWindowC oWindow(oOptions, oPreparation);
    if (HasDisplay())
        oWindow.show();
    const int iResult = QApplication::exec();
    CIO::BEE::CommonBeepControllerC::SetSound({});
    return iResult;
}
