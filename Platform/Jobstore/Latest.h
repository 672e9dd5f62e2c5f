#pragma once

#include <filesystem>

namespace ODM {
// The number of the point, line, area or free code that was stored last in the job's file and is still there; 0: none.
// Whoever has the job open may go on meanwhile.
long long FindLatest(const std::filesystem::path& job);
} // namespace ODM
