#pragma once

#include "Screenkit/Host.h"

#include <algorithm>
#include <map>
#include <stdexcept>

// The lines of a screen, and the pen.
namespace TestScreen {
// What stands to the right of a label, joined by blanks: "1.250 m". Empty without that label
inline StringC ValueOf(const GUI::ScreenStateT& screen, const StringC& label)
{
    const auto found = std::ranges::find(screen.texts, label, &GUI::ScreenStateT::ItemT::text);
    std::multimap<short, StringC> beside; // from left to right: a map may have texts at the same height
    for (const auto& [rect, text] : screen.texts) {
        const bool isBeside = found != screen.texts.end() && rect.left > found->rect.left &&
                              found->rect.Contains({found->rect.left, short((rect.top + rect.bottom) / 2)});
        if (isBeside && text != L":")
            beside.emplace(rect.left, text);
    }
    StringC value;
    for (const auto& [left, text] : beside)
        value += (value.empty() ? L"" : L" ") + text;
    return value;
}

inline void Tap(short x, short y)
{
    GUI::HostC::Tap(x, y);
}

// In the middle of a text of the screen
inline void Tap(const StringC& text)
{
    const auto texts = GUI::HostC::GetScreen().texts;
    const auto found = std::ranges::find(texts, text, &GUI::ScreenStateT::ItemT::text);
    if (found == texts.end())
        throw std::runtime_error("There is nothing to tap: " + UTL::ToUtf8(text));
    Tap(short((found->rect.left + found->rect.right) / 2), short((found->rect.top + found->rect.bottom) / 2));
}
} // namespace TestScreen
