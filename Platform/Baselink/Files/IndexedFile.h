#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

// The bytes of a file of numbered records, kind ".ffg".
namespace CDT {
struct IndexedContentT {
    unsigned short unSlots = 0;
    std::map<unsigned short, std::string> mapRecords;

    // A slot led to no whole record; that one is missing here.
    bool bDamaged = false;
};

// Nothing for a file of another kind.
std::optional<IndexedContentT> ParseIndexed(std::string_view strBytes);
std::optional<IndexedContentT> LoadIndexed(const std::string& strFile);

// At least so long: unused bytes then lie before the last record. Ids are below the number of slots.
std::string ToIndexedBytes(const IndexedContentT&, std::size_t unLength = 0);
} // namespace CDT
