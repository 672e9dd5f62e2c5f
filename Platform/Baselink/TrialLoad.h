#pragma once

#include <filesystem>
#include <map>
#include <set>
#include <string>

namespace LOD {
// The libraries that cannot be loaded, each with the reason. A library that is cut short or throws while it is loaded
// takes the process with it, so those not yet loaded are tried in a program of their own. None is found when that
// program cannot be started. That all are sound is kept in the file `oFoundSound`; they are tried again when they or
// the platform have changed.
std::map<std::filesystem::path, std::string> FindFaultyLibraries(const std::filesystem::path& oTrialProgram,
                                                                 const std::set<std::filesystem::path>& oLibraries,
                                                                 const std::filesystem::path& oFoundSound);
} // namespace LOD
