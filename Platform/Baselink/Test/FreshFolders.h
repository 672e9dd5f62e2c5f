#pragma once

#include "Baselink/Files/Archive.h"
#include "Baselink/Files/PathMap.h"
#include "Baselink/Hardware.h"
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

// All that a test has stored before goes, and the card is in. For programs that run in a folder of their own.
inline void BeginAsNew()
{
    BSS::HAL::SimulationC::Instance().InsertCard(true);
    CPI::TemporaryArchiveC::ClearAll();
    const auto oFolder = std::filesystem::current_path();
    if (oFolder.string().find("/TestData/") != std::string::npos)
        for (const auto& oEntry : std::filesystem::directory_iterator(oFolder))
            std::filesystem::remove_all(oEntry);
}
