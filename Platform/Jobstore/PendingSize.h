#pragma once

#include <cstdint>

namespace ODM {
// What the commit of this thread's transaction will take of the memory until the log is empty again, in bytes: all that
// is new goes into the log, and then into the file.
std::uint64_t GetPendingSize();
} // namespace ODM
