#include "Baselink/Loader.h"

#include "Baselink/Files/File.h"
#include "Baselink/Files/IniFile.h"
#include "Baselink/TrialLoad.h"
#include "Toolbox/Log.h"
#include "Toolbox/Text.h"

#include <dlfcn.h>

namespace LOD {
namespace {
std::mutex s_oFolderMutex;
std::filesystem::path& GetSetFolder()
{
    static auto& oFolder = *new std::filesystem::path;
    return oFolder;
}

std::filesystem::path GetOwnFolder()
{
    Dl_info oInfo{};
    dladdr(reinterpret_cast<void*>(&GetOwnFolder), &oInfo);
    std::error_code oError;
    return std::filesystem::canonical(oInfo.dli_fname ? oInfo.dli_fname : "", oError).parent_path();
}

std::filesystem::path FindFolder()
{
    std::error_code oError;
    const std::filesystem::path oProgram = std::filesystem::read_symlink("/proc/self/exe", oError).parent_path();
    const std::filesystem::path oInstalled = oProgram.parent_path() / "lib/wmx6271-simulator";
    return std::filesystem::is_directory(oInstalled, oError) ? oInstalled : GetOwnFolder();
}

std::filesystem::path GetFile(std::string_view strName)
{
    return LibraryC::GetFolder() / ("lib" + std::string(strName) + ".so");
}

std::string GetValue(const BSS::UTI::IniFileC& oList, const std::string& strSection, const char* szName)
{
    const std::string* pstrValue = oList.Find(strSection, szName);
    return pstrValue ? *pstrValue : std::string();
}

// Type of a library that adds itself to another application and is never started
constexpr unsigned short APPENDED = 2;

bool IsName(std::string_view strName)
{
    return !strName.empty() && strName.find('/') == strName.npos;
}
} // namespace

void LibraryC::SetFolder(const std::filesystem::path& oFolder)
{
    const std::lock_guard oGuard(s_oFolderMutex);
    GetSetFolder() = oFolder.empty() ? oFolder : std::filesystem::absolute(oFolder);
}

std::filesystem::path LibraryC::GetFolder()
{
    const std::lock_guard oGuard(s_oFolderMutex);
    static const std::filesystem::path s_oFound = FindFolder();
    return GetSetFolder().empty() ? s_oFound : GetSetFolder();
}

LibraryC LibraryC::Load(std::string_view strName)
{
    LibraryC oLibrary;
    if (!IsName(strName)) {
        oLibrary.m_strError = "\"" + std::string(strName) + "\" is no name of a library";
        return oLibrary;
    }
    oLibrary.m_pLibrary = dlopen(GetFile(strName).c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!oLibrary.m_pLibrary) {
        const char* szError = dlerror();
        oLibrary.m_strError = szError ? szError : "";
    }
    return oLibrary;
}

void* LibraryC::FindSymbol(const char* szName) const
{
    return m_pLibrary ? dlsym(m_pLibrary, szName) : nullptr;
}

namespace APP {
long ApplicationC::start(int a, int b)
{
    return m_pfnStart ? m_pfnStart(a, b) : -1;
}

AppLoadManagerC* AppLoadManagerC::getInstance()
{
    static AppLoadManagerC& oInstance = *new AppLoadManagerC;
    return &oInstance;
}

RetCodeT AppLoadManagerC::loadApplications()
{
    m_vecApplications.clear();
    std::string strText;
    if (!BSS::BIO::LoadFile(LibraryC::GetFolder() / "applications.ini", strText))
        return RC_OK;
    BSS::UTI::IniFileC oList;
    if (!oList.Parse(strText)) {
        UTL_LOG(UTL::LL_ASSERT, "The list of applications is damaged\n");
        return CPI::RC_FAILED;
    }
    std::vector<std::string> vstrSections;
    std::set<std::filesystem::path> oFiles;
    for (const std::string& strSection : oList.GetSections()) {
        if (BSS::UTI::ToUnsigned(GetValue(oList, strSection, "family")).value_or(m_unFamily) != m_unFamily)
            continue;
        vstrSections.push_back(strSection);
        if (const std::string strLibrary = GetValue(oList, strSection, "library"); IsName(strLibrary))
            oFiles.insert(GetFile(strLibrary));
    }
    const auto mapFaults = FindFaultyLibraries(FindFolder() / "tryload", oFiles, LibraryC::GetFolder() / "sound");
    for (const std::string& strSection : vstrSections) {
        const std::string strLibrary = GetValue(oList, strSection, "library");
        const auto itFault = mapFaults.find(GetFile(strLibrary));
        const bool bFaulty = itFault != mapFaults.end();
        const LibraryC oLibrary = bFaulty ? LibraryC() : LibraryC::Load(strLibrary);
        if (!oLibrary) {
            UTL_LOG(UTL::LL_DEBUG, "Application %s is not loaded: %s\n", strSection.c_str(),
                    (bFaulty ? itFault->second : oLibrary.GetError()).c_str());
            continue;
        }
        ApplicationC oApplication;
        oApplication.m_ulId = BSS::UTI::ToUnsigned(strSection).value_or(0);
        oApplication.m_unType =
            static_cast<unsigned short>(BSS::UTI::ToUnsigned(GetValue(oList, strSection, "type")).value_or(0));
        oApplication.m_pfnStart = oLibrary.Symbol<long(int, int)>(("Start" + strSection).c_str());
        if (!oApplication.m_pfnStart && oApplication.m_unType != APPENDED)
            UTL_LOG(UTL::LL_DEBUG, "Application %s cannot be started: %s has no function Start%s\n", strSection.c_str(),
                    strLibrary.c_str(), strSection.c_str());
        m_vecApplications.push_back(std::move(oApplication));
    }
    return RC_OK;
}
} // namespace APP

namespace LNG {
namespace {
const std::wstring& GetUnknown()
{
    static const std::wstring& strUnknown = *new std::wstring(L"xx");
    return strUnknown;
}

// Answers the text library's own "xx" for tokens that it does not have.
const char16_t* GetGeneralText(unsigned long ulToken)
{
    using GetTokenT = const char16_t*(std::uint32_t);
    static GetTokenT* const s_pfnGetToken = [] {
        const LibraryC oTexts = LibraryC::Load("Phrasebook");
        if (!oTexts)
            UTL_LOG(UTL::LL_DEBUG, "No texts: %s\n", oTexts.GetError().c_str());
        return oTexts.Symbol<GetTokenT>("getToken");
    }();
    return s_pfnGetToken ? s_pfnGetToken(static_cast<std::uint32_t>(ulToken)) : nullptr;
}

std::wstring Unescape(std::wstring strText)
{
    for (std::size_t un = 0; (un = strText.find(L"\\n", un)) != strText.npos; ++un)
        strText.replace(un, 2, L"\n");
    return strText;
}
} // namespace

LangManagerC* LangManagerC::getInstance()
{
    static LangManagerC& oInstance = *new LangManagerC;
    return &oInstance;
}

const std::wstring& LangManagerC::getToken(unsigned long ulApplication, unsigned long ulToken)
{
    const std::wstring* pstrText = getInstance()->Find(ulApplication, ulToken);
    return pstrText ? *pstrText : GetUnknown();
}

bool LangManagerC::hasToken(unsigned long ulApplication, unsigned long ulToken)
{
    return getInstance()->Find(ulApplication, ulToken) != nullptr;
}

const std::wstring* LangManagerC::Find(unsigned long ulApplication, unsigned long ulToken)
{
    const std::lock_guard oGuard(m_oMutex);
    if (ulApplication == 0)
        return FindGeneral(ulToken);
    auto it = m_mapApplications.find(ulApplication);
    if (it == m_mapApplications.end())
        it = m_mapApplications.emplace(ulApplication, LoadTexts(ulApplication)).first;
    const auto itText = it->second.find(ulToken);
    return itText == it->second.end() ? nullptr : &itText->second;
}

const std::wstring* LangManagerC::FindGeneral(unsigned long ulToken)
{
    TextsT& mapTexts = m_mapApplications[0];
    if (const auto it = mapTexts.find(ulToken); it != mapTexts.end())
        return &it->second;
    const char16_t* szText = GetGeneralText(ulToken);
    if (!szText || std::u16string_view(szText) == u"xx")
        return nullptr;
    return &mapTexts.emplace(ulToken, UTL::FromUtf16(szText)).first->second;
}

LangManagerC::TextsT LangManagerC::LoadTexts(unsigned long ulApplication)
{
    TextsT mapTexts;
    std::string strText;
    BSS::BIO::LoadFile(LibraryC::GetFolder() / "texts" / (std::to_string(ulApplication) + ".txt"), strText);
    std::string_view strRest = strText;
    while (!strRest.empty()) {
        const std::string_view strLine = strRest.substr(0, strRest.find('\n'));
        strRest.remove_prefix(std::min(strLine.size() + 1, strRest.size()));
        const std::size_t unEqual = strLine.find('=');
        const auto oulToken = BSS::UTI::ToUnsigned(strLine.substr(0, unEqual));
        if (oulToken && unEqual != strLine.npos)
            mapTexts[*oulToken] = Unescape(UTL::FromUtf8(strLine.substr(unEqual + 1)));
    }
    return mapTexts;
}
} // namespace LNG
} // namespace LOD
