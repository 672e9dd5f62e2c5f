#pragma once

#include "Toolbox/Text.h"

#include <functional>

namespace GUI {
// The help of a screen that has set none, by its title and its tab. From texts/helps.txt in the libraries' folder;
// empty: none there.
StringC FindHelp(const StringC& strTitle, const StringC& strTab);

// "{DIST} measures." names a key. Its sentence is left out where findKey has no name for that key, as on a page without
// it.
StringC NameKeys(const StringC& strHelp, const std::function<StringC(const StringC& strLabel)>& findKey);
} // namespace GUI
