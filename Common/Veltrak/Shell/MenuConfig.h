#pragma once

#include <vector>

namespace VK {
struct MenuItemT {
    // A set-out type, controller, command or information line
    long id = 0;

    // None: what the id stands for has a text of its own
    unsigned short token = 0xFFFF;
    unsigned long applId = 0;
};

// The entries of a menu, in their order
using MenuConfigC = std::vector<MenuItemT>;
} // namespace VK
