#include "Baselink/Configurator.h"
#include "Baselink/Files/ConfigFiles.h"
#include "Baselink/Files/File.h"
#include "Baselink/Sensor.h"
#include "Toolbox/Text.h"

#include <cstdlib>

namespace CPI {
namespace {
namespace FIL = CCF::FIL;
namespace fs = std::filesystem;

// A folder of its own that goes with all it holds.
class WorkFolderC {
public:
    WorkFolderC()
    {
        std::string strTemplate = FIL::GetUserFolder() + "transfer-XXXXXX";
        if (char* szFolder = ::mkdtemp(strTemplate.data()))
            m_oPath = szFolder;
    }
    ~WorkFolderC()
    {
        std::error_code oError;
        if (!m_oPath.empty())
            fs::remove_all(m_oPath, oError);
    }
    WorkFolderC(const WorkFolderC&) = delete;
    WorkFolderC& operator=(const WorkFolderC&) = delete;
    const fs::path& GetPath() const { return m_oPath; }

private:
    fs::path m_oPath;
};

fs::path FindByExtension(const fs::path& oFolder, const char* szExtension)
{
    FileIteratorC oIterator;
    FileInfoC oInfo;
    if (oIterator.FindFirst(oFolder / (std::string("*") + szExtension), oInfo) != RC_OK)
        return {};
    return oFolder / UTL::ToUtf8(oInfo.GetName());
}

RetCodeT Move(const fs::path& oFrom, const std::string& strTo)
{
    return Sensor()->RenameFile(oFrom, strTo);
}

RetCodeT Import(const fs::path& oFile, bool bReplace, bool bActivate)
{
    const WorkFolderC oWork;
    if (oWork.GetPath().empty())
        return RC_FAILED;
    const RetCodeT rcUnzip = UnZipArchive(oFile, oWork.GetPath());
    if (rcUnzip != RC_OK)
        return rcUnzip;
    const fs::path oSet = FindByExtension(oWork.GetPath(), ".ffg"), oArchive = FindByExtension(oWork.GetPath(), ".afg");
    if (oSet.empty())
        return RC_FAILED;
    if (!FIL::IsSetFile(oSet))
        return RC_IVVERSION;
    const std::wstring strName = UTL::FromUtf8(oSet.stem().string());
    const std::string strStem = FIL::GetUserStem(strName);
    if (!bReplace && fs::exists(FIL::GetUserFile(strStem, ".ffg")))
        return RC_NO_ACTION;
    if (!oArchive.empty() && Move(oArchive, FIL::GetUserFile(strStem, ".afg")) != RC_OK)
        return RC_FAILED;
    if (Move(oSet, FIL::GetUserFile(strStem, ".ffg")) != RC_OK)
        return RC_FAILED;
    CCF::CommonConfiguratorC* poConfigurator = CCF::CommonConfiguratorC::c_poInstance;
    const bool bIsActive = poConfigurator && FIL::GetUserStem(poConfigurator->getActiveUserConfigSet()) == strStem;
    if (poConfigurator && (bActivate || bIsActive) && poConfigurator->activateUserConfigSet(strName) != RC_OK)
        return RC_FAILED;
    return oArchive.empty() ? RC_SET_INCOMPL : RC_OK;
}

RetCodeT Export(const std::wstring& strName, const fs::path& oFile, bool bReplace)
{
    const std::string strStem = FIL::GetUserStem(strName);
    const std::string strSet = FIL::GetUserFile(strStem, ".ffg"), strArchive = FIL::GetUserFile(strStem, ".afg");
    if (strSet.empty() || !fs::exists(strSet))
        return RC_NOT_AVAILABLE;
    if (!bReplace && fs::exists(oFile))
        return RC_NO_ACTION;
    std::vector<fs::path> vecFiles{strSet};
    if (fs::exists(strArchive))
        vecFiles.push_back(strArchive);
    const RetCodeT rc = ZipArchive(vecFiles, oFile);
    return rc == RC_OK && vecFiles.size() == 1 ? RC_SET_INCOMPL : rc;
}

unsigned long GetSetSize(const std::string& strStem)
{
    std::error_code oError;
    const std::uintmax_t ulArchive = fs::file_size(FIL::GetUserFile(strStem, ".afg"), oError);
    const unsigned long ulArchiveSize = oError ? 0 : ulArchive;
    const std::uintmax_t ulSet = fs::file_size(FIL::GetUserFile(strStem, ".ffg"), oError);
    return oError ? 0 : ulSet + ulArchiveSize;
}
} // namespace

TransferObjectC::TransferObjectC(DeviceT eDevice, unsigned long ulSize, const std::wstring& strFileName)
    : m_eDevice(eDevice),
      m_ulSize(ulSize),
      m_strFileName(strFileName),
      m_strName(strFileName.substr(0, strFileName.rfind(L'.')))
{}

std::vector<TransferObjectC> TransferListC::CreateConfigList(DeviceT eDevice)
{
    std::vector<TransferObjectC> vecObjects;
    if (eDevice == deviceSystemMemory) {
        for (const std::string& strStem : FIL::GetUserStems())
            vecObjects.emplace_back(eDevice, GetSetSize(strStem), UTL::FromUtf8(strStem + ".xfg"));
        return vecObjects;
    }
    std::string strFolder;
    if (!Sensor()->GetPath(eDevice, ftConfigSet, strFolder))
        return vecObjects;
    FileIteratorC oIterator;
    FileInfoC oInfo;
    for (RetCodeT rc = oIterator.FindFirst(strFolder + "*.xfg", oInfo); rc == RC_OK; rc = oIterator.FindNext(oInfo))
        vecObjects.emplace_back(eDevice, oInfo.GetSize(), oInfo.GetName());
    return vecObjects;
}

RetCodeT TransferConfigObject(const TransferObjectC& oObject, DeviceT eTo, bool bReplace, bool bActivate)
{
    const bool bImport = eTo == deviceSystemMemory;
    if (bImport == (oObject.GetDevice() == deviceSystemMemory))
        return RC_INVALID_VALUE;
    std::string strFolder;
    if (!Sensor()->GetPath(bImport ? oObject.GetDevice() : eTo, ftConfigSet, strFolder))
        return RC_NOT_AVAILABLE;
    const fs::path oFile = fs::path(strFolder) / fs::path(UTL::ToUtf8(oObject.GetFileName())).filename();
    return bImport ? Import(oFile, bReplace, bActivate) : Export(oObject.GetName(), oFile, bReplace);
}
} // namespace CPI
