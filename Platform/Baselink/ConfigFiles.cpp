#include "Baselink/ConfigFiles.h"

#include "Baselink/CommonRecords.h"
#include "Baselink/File.h"
#include "Baselink/PathMap.h"
#include "Toolbox/Text.h"

namespace CCF::FIL {
namespace {
constexpr unsigned short SYSTEM_MEMORY = 2;

std::string GetFolder(unsigned short unFolder)
{
    std::string strPath;
    CDT::FIL::PathMapC::getPath(SYSTEM_MEMORY, unFolder, strPath);
    return strPath;
}

std::wstring ToFileName(std::wstring strName)
{
    for (wchar_t& c : strName) {
        if (c < L' ' || std::wstring_view(L"/\\:*?\"<>|").find(c) != std::wstring_view::npos)
            c = L'_';
    }
    if (strName.starts_with(L'.'))
        strName[0] = L'_';
    return strName;
}

bool IsEqual(const std::wstring& a, const std::wstring& b)
{
    return UTL::Compare(a, b, true) == 0;
}
} // namespace

std::string GetUserFolder()
{
    return GetFolder(CPI::ftConfigSet);
}
std::string GetSystemFolder()
{
    return GetFolder(CPI::ftSystemConfig);
}

std::vector<std::string> GetUserStems()
{
    std::vector<std::string> vecStems;
    CPI::FileIteratorC oIterator;
    CPI::FileInfoC oInfo;
    for (RetCodeT rc = oIterator.FindFirst(GetUserFolder() + "*.ffg", oInfo); rc == RC_OK;
         rc = oIterator.FindNext(oInfo)) {
        std::string strStem = std::filesystem::path(UTL::ToUtf8(oInfo.GetName())).stem().string();
        if (!oInfo.IsDirectory() && strStem != "system") // both kinds of sets share a folder
            vecStems.push_back(std::move(strStem));
    }
    return vecStems;
}

std::string GetUserStem(const std::wstring& strName)
{
    const std::wstring strFileName = ToFileName(strName);
    for (const std::string& strStem : GetUserStems()) {
        if (IsEqual(UTL::FromUtf8(strStem), strFileName))
            return strStem;
    }
    return IsEqual(strFileName, L"system") ? "system_" : UTL::ToUtf8(strFileName);
}

std::string GetUserFile(const std::string& strStem, const char* szExtension)
{
    const std::string strFolder = GetUserFolder();
    return strFolder.empty() || strStem.empty() ? std::string() : strFolder + strStem + szExtension;
}

std::wstring GetStoredName(const std::string& strFile)
{
    CDT::SimpleIndexedFileC oFile(strFile);
    unsigned char aBuffer[RECORD_ROOM];
    unsigned short unSize = sizeof aBuffer;
    SetNameConfigC oName;
    const bool bRead = oFile.open() == RC_OK && oFile.read(SetNameConfigC::ID - 2000, unSize, aBuffer) == RC_OK &&
                       oName.deserializeFromBuffer(unSize, aBuffer) == RC_OK;
    return bRead ? oName.m_strName : std::wstring();
}

std::wstring GetSetName(const std::string& strStem)
{
    const std::wstring strStored = GetStoredName(GetUserFile(strStem, ".ffg")), strFileName = UTL::FromUtf8(strStem);
    return IsEqual(ToFileName(strStored), strFileName) ? strStored : strFileName;
}

bool IsSetFile(const std::string& strFile)
{
    CDT::SimpleIndexedFileC oFile(strFile);
    unsigned char aVersion[2];
    unsigned short unSize = sizeof aVersion;
    return oFile.open() == RC_OK && oFile.read(ConfigSetVersionC::FILE_ID, unSize, aVersion) == RC_OK && unSize == 2 &&
           aVersion[0] == 0 && aVersion[1] == 1;
}

void SetAsideDamaged(const std::string& strFile)
{
    std::error_code oError;
    if (!strFile.empty() && std::filesystem::exists(strFile, oError) && !IsSetFile(strFile))
        BSS::BIO::SetAside(strFile, "The configuration set");
}

std::string GetArchiveCopy(const std::string& strStem)
{
    return GetUserFile(strStem, ".afg.edit");
}

std::string GetArchiveFile(const std::string& strStem)
{
    const std::string strCopy = GetArchiveCopy(strStem);
    std::error_code oError;
    return !strCopy.empty() && std::filesystem::exists(strCopy, oError) ? strCopy : GetUserFile(strStem, ".afg");
}
} // namespace CCF::FIL
