#pragma once

#include <filesystem>

namespace ODM {
class DbDatabaseC;
}

namespace ABL {
// A new job begins with the coordinate system in force, and says so: the next site may have another, or none.
void TakeCoordinateSystem(ODM::DbDatabaseC* job);

// The instrument's coordinate systems as one file, for another instrument or a computer. No message is shown.
bool ExportCoordSystems(const std::filesystem::path& file);

// Adds the file's systems, in place of those of the same names; all or none. Jobs keep the systems that they have.
bool ImportCoordSystems(const std::filesystem::path& file);
} // namespace ABL
