#include "Baselink/Files/ConfigFiles.h"

#include "Baselink/CommonRecords.h"
#include "Baselink/Files/File.h"
#include "Baselink/Files/PathMap.h"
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
    std::ranges::sort(vecStems, [](const std::string& a, const std::string& b) {
        return UTL::Compare(UTL::FromUtf8(a), UTL::FromUtf8(b), true) < 0; // without the extension, "A" precedes "A B"
    });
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

std::wstring GetStoredName(const CDT::IndexedContentT& oContent)
{
    SetNameConfigC oName;
    const auto it = oContent.mapRecords.find(SetNameConfigC::ID - 2000);
    return it != oContent.mapRecords.end() && oName.fromBytes(it->second) == RC_OK ? oName.m_strName : std::wstring();
}

std::wstring GetSetName(const std::string& strStem)
{
    const auto ooContent = CDT::LoadIndexed(GetUserFile(strStem, ".ffg"));
    const std::wstring strStored = ooContent ? GetStoredName(*ooContent) : L"", strFileName = UTL::FromUtf8(strStem);
    return IsEqual(ToFileName(strStored), strFileName) ? strStored : strFileName;
}

bool IsSet(const CDT::IndexedContentT& oContent)
{
    const auto it = oContent.mapRecords.find(ConfigSetVersionC::FILE_ID);
    return oContent.unSlots >= SLOTS && it != oContent.mapRecords.end() &&
           it->second == ConfigSetVersionC(0, 1).toBytes();
}

bool IsSetFile(const std::string& strFile)
{
    const auto ooContent = CDT::LoadIndexed(strFile);
    return ooContent && IsSet(*ooContent);
}

bool SetAsideDamaged(const std::string& strFile)
{
    std::error_code oError;
    if (strFile.empty() || !std::filesystem::exists(strFile, oError) || IsSetFile(strFile))
        return false;
    BSS::BIO::SetAside(strFile, "The configuration set");
    return true;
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
