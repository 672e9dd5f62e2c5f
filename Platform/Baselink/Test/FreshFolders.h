#pragma once

#include "Baselink/Files/PathMap.h"
#include "Baselink/Registry.h"

#include <filesystem>

// Settings and folders of their own, made anew.
inline void UseFreshFolders()
{
    const auto oRoot = std::filesystem::absolute("firmware");
    std::filesystem::remove_all(oRoot);
    std::filesystem::create_directories(oRoot);
    CDT::FIL::PathMapC::setRoots(oRoot, oRoot / "Card");
    BSS::UTI::RegistryC::Instance().SetFile(oRoot / "settings.ini");
}
