#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace CPI {
// The records of an archive file, kind ".afg". A damaged record counts as missing.
struct ArchiveRecordT {
    unsigned long ulVersion = 0;
    std::string strValues;
    bool operator==(const ArchiveRecordT&) const = default;
};

using ArchiveKeyT = std::pair<unsigned long, unsigned long>; // application, key
using ArchiveRecordsT = std::map<ArchiveKeyT, ArchiveRecordT>;

// Longest values of a record.
inline constexpr std::size_t MAX_VALUES = 0xFFFF - 20;

// Each with the tag that tells its kind
std::vector<std::string> SplitFields(std::string_view strValues);

ArchiveRecordsT ParseArchive(std::string_view strBytes);
std::string ToArchiveBytes(const ArchiveRecordsT&);

std::optional<ArchiveRecordT> LoadRecord(const std::string& strFile, const ArchiveKeyT&);

// A file with damaged stretches is kept aside, and goes on with its whole records. One without any is
// damaged too: where there are no archives there is no file.
void RepairArchive(const std::string& strFile);

// Replaces the record and saves.
bool StoreRecord(const std::string& strFile, const ArchiveKeyT&, ArchiveRecordT);
} // namespace CPI
