#pragma once

#include "Baselink/Files/Archive.h"

#include <optional>
#include <set>

// Small things that the user has chosen, kept in the active configuration set
namespace VK {
inline constexpr unsigned long ARCHIVE_VERSION = 3;

// Loads it; false when there is none, or one of another version
bool IsArchiveVersionValid(CPI::ArchiveC&, unsigned long version = ARCHIVE_VERSION);

// An archive of one whole number
std::optional<long> LoadChoice(unsigned long applId, unsigned long key, unsigned long version = ARCHIVE_VERSION);

template <class Number>
bool StoreChoice(unsigned long applId, unsigned long key, Number value, unsigned long version = ARCHIVE_VERSION)
{
    CPI::ConfigSetArchiveC archive(applId, key, version);
    archive << value;
    return archive.Store();
}

// The road's set-out types that are switched on; all until the user has chosen
std::set<long> LoadSetoutMethodsConfig();
bool StoreSetoutMethodsConfig(const std::set<long>& available);
} // namespace VK
