#pragma once

#include <filesystem>
#include <map>
#include <set>
#include <string>

namespace LOD {
// The libraries that cannot be loaded, each with the reason. A library that is cut short or throws while it is loaded
// takes the process with it, so those not yet loaded are tried in a program of
// their own. None is found when that program cannot be started.
std::map<std::filesystem::path, std::string> FindFaultyLibraries(const std::filesystem::path& oTrialProgram,
                                                                 const std::set<std::filesystem::path>& oLibraries);
} // namespace LOD
