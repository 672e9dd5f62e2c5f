#pragma once

#include <filesystem>

namespace BSS::UTI {
// The simulator's folders of the user: $XDG_CONFIG_HOME or ~/.config, $XDG_DATA_HOME or ~/.local/share, and in them
// the maker's name.
std::filesystem::path GetConfigFolder();
std::filesystem::path GetDataFolder();
} // namespace BSS::UTI
