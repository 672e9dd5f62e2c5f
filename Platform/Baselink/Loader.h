#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace LOD {
// A shared library loaded by name; copies share it. Libraries stay loaded until the process ends. They are looked for
// in the folder that was set, else in ../lib/wmx6271-simulator beside the program, else beside the libraries that the
// program is linked to, and nowhere else. Entry points are exported with extern "C".
class LibraryC {
public:
    // "Quillmar" → libQuillmar.so
    static LibraryC Load(std::string_view strName);

    explicit operator bool() const { return m_pLibrary != nullptr; }

    // Null when it is not exported.
    template <class F>
    F* Symbol(const char* szName) const
    {
        return reinterpret_cast<F*>(FindSymbol(szName));
    }

    const std::string& GetError() const { return m_strError; }
    static void SetFolder(const std::filesystem::path&);

    // Where the libraries and their data lie.
    static std::filesystem::path GetFolder();

private:
    void* FindSymbol(const char* szName) const;

    void* m_pLibrary = nullptr;
    std::string m_strError;
};

namespace APP {
class ApplicationC {
public:
    unsigned long getId() const { return m_ulId; }

    // Type 2 is left out of the start screens.
    unsigned short getType() const { return m_unType; }

    // Calls Start<id>(a, b); −1 when the library has none.
    long start(int a = 0, int b = 0);

private:
    friend class AppLoadManagerC;
    unsigned long m_ulId = 0;
    unsigned short m_unType = 0;
    long (*m_pfnStart)(int, int) = nullptr;
};

// Loads the applications that "applications.ini" in the libraries' folder lists, in the order of the menus: a section
// for each application number with `library` and `type`.
class AppLoadManagerC {
public:
    static AppLoadManagerC* getInstance();

    // 2 here. An application with another `family` in the list is left out.
    void setSensorFamily(unsigned short unFamily) { m_unFamily = unFamily; }

    // In the screens' task, before the main menu opens. A library that does not load is logged and skipped.
    RetCodeT loadApplications();

    const std::vector<ApplicationC>& getLoadedApps() const { return m_vecApplications; }

private:
    unsigned short m_unFamily = 2;
    std::vector<ApplicationC> m_vecApplications;
};
} // namespace APP
namespace LNG {
// The texts of the screens. Application 0 is the library Phrasebook; other applications have the file
// texts/<application>.txt in the libraries' folder: UTF-8, one `token=text` a line, `\n` for a line break.
class LangManagerC {
public:
    static LangManagerC* getInstance();

    // "xx" when unknown. The reference stays valid.
    static const std::wstring& getToken(unsigned long ulApplication, unsigned long ulToken);

    static bool hasToken(unsigned long ulApplication, unsigned long ulToken);

private:
    using TextsT = std::map<unsigned long, std::wstring>;

    const std::wstring* Find(unsigned long ulApplication, unsigned long ulToken);
    const std::wstring* FindGeneral(unsigned long ulToken);
    static TextsT LoadTexts(unsigned long ulApplication);

    std::mutex m_oMutex;
    std::map<unsigned long, TextsT> m_mapApplications;
};
} // namespace LNG

class CommonLoaderC : public BSS::TSK::SysComponentC {
public:
    APP::AppLoadManagerC* getAppLoadManager() { return APP::AppLoadManagerC::getInstance(); }
};
} // namespace LOD
