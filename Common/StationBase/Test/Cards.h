#pragma once

#include "Baselink/Files/PathMap.h"
#include "Baselink/Hardware.h"
#include "Screenkit/Host.h"

#include <filesystem>

// The card that is in goes, and the one that was put aside comes; an empty one at first.
inline void SwapCards()
{
    constexpr long PATIENCE_MS = 30000;
    const auto card = CDT::FIL::PathMapC::getRoot(1);
    const auto aside = card.parent_path() / "CardAside", out = card.parent_path() / "CardOut";
    BSS::HAL::SimulationC::Instance().InsertCard(false);
    GUI::HostC::WaitIdle(PATIENCE_MS);
    std::filesystem::create_directories(aside);
    std::filesystem::rename(card, out);
    std::filesystem::rename(aside, card);
    std::filesystem::rename(out, aside);
    BSS::HAL::SimulationC::Instance().InsertCard(true);
    GUI::HostC::WaitIdle(PATIENCE_MS);
}
