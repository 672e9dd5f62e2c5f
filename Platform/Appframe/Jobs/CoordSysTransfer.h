#pragma once

#include <filesystem>

// The instrument's coordinate systems as one file, for another instrument or a computer. No message is shown.
namespace ABL {
bool ExportCoordSystems(const std::filesystem::path& file);

// Adds the file's systems, in place of those of the same names; all or none. Jobs keep the systems that they have.
bool ImportCoordSystems(const std::filesystem::path& file);
} // namespace ABL
