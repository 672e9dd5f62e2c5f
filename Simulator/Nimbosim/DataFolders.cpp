#include "Simulator/Nimbosim/DataFolders.h"

#include "Baselink/Files/PathMap.h"
#include "Baselink/Files/UserFolders.h"

#include <QCoreApplication>
#include <QDir>
#include <filesystem>

namespace {
QString GetDeviceRoot()
{
    return QString::fromStdString(BSS::UTI::GetDataFolder() / "wmx6271-simulator");
}
} // namespace

QString GetMacroFolder()
{
    return GetDeviceRoot() + "/Macros";
}

QString GetSequenceFolder()
{
    QDir oFolder(QCoreApplication::applicationDirPath());
    while (!oFolder.exists("Simulator/Test"))
        if (!oFolder.cdUp())
            return GetMacroFolder();
    return oFolder.filePath("Simulator/Test");
}

bool IsProjectSequence(const QString& strFile)
{
    const QString strFolder = QFileInfo(GetSequenceFolder()).canonicalFilePath() + '/';
    return GetSequenceFolder() != GetMacroFolder() && QFileInfo(strFile).canonicalFilePath().startsWith(strFolder);
}

QString GetScreenshotFolder()
{
    return GetDeviceRoot() + "/Screenshots";
}

QString PrepareDataFolders()
{
    const QString strRoot = GetDeviceRoot();
    const QString strCard = strRoot + "/Card";
    for (const QString& strFolder : {strCard, GetMacroFolder(), GetScreenshotFolder()}) {
        std::error_code oError;
        std::filesystem::create_directories(strFolder.toStdString(), oError);
        if (oError)
            return "The simulator cannot make its data folder " + strFolder + ": " +
                   QString::fromStdString(oError.message()) + '.';
    }
    CDT::FIL::PathMapC::setRoots(strRoot.toStdString(), strCard.toStdString());
    return {};
}
