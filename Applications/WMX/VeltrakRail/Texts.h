#pragma once

#include "Appframe/Shell/Message.h"
#include "Applications/WMX/VeltrakRail/Ids.h"
#include "Applications/WMX/VeltrakRail/Track.h"
#include "Registry/Messages12050.h"
#include "Registry/Texts.h"
#include "Registry/Texts12050.h"
#include "Screenkit/Lines.h"

// The rail's texts and messages; for sources, not for headers
namespace VKR {
namespace T = TXT12050;
namespace M = MSG12050;
using L = GUI::ComboLineCtrlC;

// For screens whose own texts are the road's
inline GUI::TextT Label(unsigned short token)
{
    return {token, APPL_Rail};
}

inline StringC Text(unsigned short token)
{
    return Label(token).Resolve(APPL_Rail);
}

template <class Enum>
GUI::ChoiceT Choice(unsigned short token, Enum value)
{
    return {token, static_cast<long>(value), APPL_Rail};
}

// From left to right
inline std::vector<GUI::ChoiceT> GetRailChoices()
{
    return {Choice(T::LeftRail, RailT::Left), Choice(T::Centreline, RailT::Centre), Choice(T::RightRail, RailT::Right)};
}

// Empty for none
inline StringC GetRailName(RailT rail)
{
    for (const GUI::ChoiceT& choice : GetRailChoices()) {
        if (choice.id == static_cast<long>(rail))
            return Text(static_cast<unsigned short>(choice.tok));
    }
    return {};
}
} // namespace VKR
