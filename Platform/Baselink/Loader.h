#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace LOD {
class CommonLoaderC;
class LibraryC;
} // namespace LOD
namespace LOD::APP {
class AppLoadManagerC;
class ApplicationC;
} // namespace LOD::APP
namespace LOD::LNG {
class LangManagerC;
}

namespace LOD {
// A shared library loaded by name; copies share it
class LibraryC {
public:
    // "Quillmar" → libQuillmar.so
    static LibraryC Load(std::string_view strName);

    explicit operator bool() const;

    // Null when it is not exported
    template <class F>
    F* Symbol(const char* szName) const;

    const std::string& GetError() const;
    static void SetFolder(const std::filesystem::path&);
};
class CommonLoaderC : public BSS::TSK::SysComponentC {
public:
    APP::AppLoadManagerC* getAppLoadManager();
    LNG::LangManagerC* getLangManager();
};

namespace APP {
class ApplicationC {
public:
    unsigned long getId() const;
    unsigned short getType() const;
    const std::string& getLibrary() const;

    // Calls Start<id>(a, b)
    long start(int a = 0, int b = 0);
};

class AppLoadManagerC {
public:
    static AppLoadManagerC* getInstance();

    // 2
    void setSensorFamily(unsigned short);

    // In the screens' task, before the main menu opens
    RetCodeT loadApplications();

    const std::vector<ApplicationC>& getLoadedApps() const;
};
} // namespace APP
namespace LNG {
class LangManagerC {
public:
    static LangManagerC* getInstance();

    // Valid until the firmware ends
    static const std::wstring& getToken(unsigned long ulApplication, unsigned long ulToken);

    static bool hasToken(unsigned long ulApplication, unsigned long ulToken);
};
} // namespace LNG
} // namespace LOD
