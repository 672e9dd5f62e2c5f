#pragma once

#include "Common/RCL/IndexPointBuilder.h"

#include <cstddef>
#include <optional>
#include <string>

namespace ODM {
class DbDatabaseC;
}

namespace RCL {
// The file beside a job that keeps the index points of all its stringlines: "<database name>.X30" in the job's folder.
//
// Little-endian, without padding: the job's creation time (double), version 10, the number of elements between index
// points, π/2 (double) and the number of stringlines; for each stringline its id, name (16 UTF-16 units), the place of
// its data and the number of points of each list; the data of all stringlines; for each a checksum of its data and one
// of the geometry that they were made from; a checksum of all but the data.
class IndexPointFileC {
public:
    IndexPointFileC(ODM::DbDatabaseC* database, const std::string& folder, std::uint32_t elements = DEFAULT_ELEMENTS);

    // Whole, of this job, and of as many stringlines as it has now. Reading the job may throw.
    bool IsValid() const;

    // Replaces the file at once when the new one is complete; else the old one stays.
    bool Build() const;

    // Nothing unless the data are whole and belong to this geometry. When the line was changed, the file is thrown
    // away.
    std::optional<IndexPointListC> Read(unsigned long id, const GMP::Polyline3DC& polyline, bool absoluteX) const;

private:
    std::string GetFileName() const { return m_strFolder + "/" + m_strName + ".X30"; }
    std::string GetTemporaryFolder() const { return m_strFolder + "/VeltrakTemp"; }
    void EmptyTemporaryFolder() const;

    ODM::DbDatabaseC* m_poDatabase;
    std::string m_strFolder;
    std::string m_strName; // of the database
    std::uint32_t m_uElements;
};

// Makes the file when a road is opened.
class IndexPointHelperC {
public:
    // The number of elements between index points; another one than the file's has it made anew.
    void SetCreationParams(unsigned long elements) { m_uElements = static_cast<std::uint32_t>(elements); }

    // True when the file is there and valid afterwards. A failure of the job is thrown on.
    bool CreateIndexPointList(ODM::DbDatabaseC* database, const char* folder) const;
    bool IsIndexPointListCreated(ODM::DbDatabaseC* database, const char* folder) const;

private:
    std::uint32_t m_uElements = DEFAULT_ELEMENTS;
};
} // namespace RCL
