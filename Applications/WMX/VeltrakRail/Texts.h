#pragma once

#include "Appframe/Shell/Message.h"
#include "Applications/WMX/VeltrakRail/Ids.h"
#include "Applications/WMX/VeltrakRail/Track.h"
#include "Common/Veltrak/Shell/Screens.h"
#include "Registry/Messages12050.h"
#include "Registry/Texts.h"
#include "Registry/Texts12050.h"

// The rail's texts and messages; for sources, not for headers
namespace VKR {
namespace T = TXT12050;
namespace M = MSG12050;
using VK::L;

inline constexpr VK::OwnTextsT Own{APPL_Rail};

// From left to right
inline std::vector<GUI::ChoiceT> GetRailChoices()
{
    return {Own(T::LeftRail, RailT::Left), Own(T::Centreline, RailT::Centre), Own(T::RightRail, RailT::Right)};
}

// Empty for none
inline StringC GetRailName(RailT rail)
{
    for (const GUI::ChoiceT& choice : GetRailChoices()) {
        if (choice.id == static_cast<long>(rail))
            return Own.Load(static_cast<unsigned short>(choice.tok));
    }
    return {};
}
} // namespace VKR
