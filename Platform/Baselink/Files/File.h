#pragma once

#include "Baselink/ReturnCode.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <iosfwd>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace BSS::BIO {
// Two's complement of the sum of the bytes, as archives carry it
unsigned short GetCheck(std::string_view strBytes);

// Replaces the file as a whole: writes <name>.new in the same folder, fsync, rename, fsync of the folder. Whenever the
// program ends, the old or the new file is there.
bool SaveFile(const std::filesystem::path&, std::string_view strBytes);

// The same for long files: the function fills the next block until it leaves it empty; false gives the file up.
using NextBlockT = std::function<bool(std::string& strBlock)>;
bool SaveBlocks(const std::filesystem::path&, const NextBlockT&);

// The same for a writer that fills a stream. A write error ends it at once; what it throws itself gives the file up and
// is thrown on.
bool SaveStream(const std::filesystem::path&, const std::function<void(std::ostream&)>& fnWrite);

// The target as a whole; false, and the target unchanged, when the source cannot be read.
bool CopyWhole(const std::filesystem::path& oFrom, const std::filesystem::path& oTo);

// False when it is no file or cannot be read.
bool LoadFile(const std::filesystem::path&, std::string& strBytes);

// Keeps a damaged file under another name, "<name>.damaged", and tells the user so. "The settings file", …
void SetAside(const std::filesystem::path&, const char* szWhat);

// The same for a file that is damaged in parts: it goes on with the bytes that are good.
void Repair(const std::filesystem::path&, const char* szWhat, std::string_view strGoodBytes);

// Locks the folder of a file against other threads and programs that lock it, for a change that reads the file first.
// Does not nest.
class FolderLockC {
public:
    explicit FolderLockC(const std::filesystem::path& oFile);
    ~FolderLockC();
    FolderLockC(const FolderLockC&) = delete;
    FolderLockC& operator=(const FolderLockC&) = delete;

private:
    int m_iFolder;
};

// Binary values, little-endian. All advance the cursor; the caller has checked the room.
void outUint8_t(unsigned char*& p, std::uint8_t);
void outUint16_t(unsigned char*& p, std::uint16_t);
void outInt16_t(unsigned char*& p, std::int16_t);
void outUint32_t(unsigned char*& p, std::uint32_t);
void outFloat(unsigned char*& p, float);
void outDouble(unsigned char*& p, double);
std::uint8_t inUint8_t(const unsigned char*& p);
std::uint16_t inUint16_t(const unsigned char*& p);
std::int16_t inInt16_t(const unsigned char*& p);
std::uint32_t inUint32_t(const unsigned char*& p);
float inFloat(const unsigned char*& p);
double inDouble(const unsigned char*& p);
} // namespace BSS::BIO

namespace CDT {
// Numbered binary records, file kind ".ffg". Records added here are merged into the file as it is when this closes, so
// writers of different records do not lose each other's.
class SimpleIndexedFileC {
public:
    explicit SimpleIndexedFileC(const std::filesystem::path&);

    // Closes.
    ~SimpleIndexedFileC();
    SimpleIndexedFileC(const SimpleIndexedFileC&) = delete;
    SimpleIndexedFileC& operator=(const SimpleIndexedFileC&) = delete;

    // RC_NOT_AVAILABLE when the file does not exist, RC_FAILED when it is of another kind.
    RetCodeT open();

    // For ids below the number of slots; 300 for configuration sets.
    RetCodeT create(unsigned short unSlots);

    // unSize: room in, length out. RC_NOT_AVAILABLE for a missing or damaged record, RC_OVERFLOW when it is longer than
    // the room.
    RetCodeT read(unsigned short unId, unsigned short& unSize, unsigned char* pBuffer);

    RetCodeT add(unsigned short unId, unsigned short unSize, const unsigned char* pBuffer);

    // Saves when something was added.
    RetCodeT close();

private:
    using RecordsT = std::map<unsigned short, std::string>;

    const std::filesystem::path m_oPath;
    bool m_bOpen = false;
    unsigned short m_unSlots = 0;
    RecordsT m_mapRecords, m_mapAdded;
};
} // namespace CDT

namespace CPI {
class FileInfoC {
public:
    // Without folder.
    const std::wstring& GetName() const { return m_strName; }

    // Bytes.
    unsigned long GetSize() const { return m_ulSize; }

    // Modified Julian date, local time.
    double GetModificationTime() const { return m_dModified; }

    bool IsDirectory() const { return m_bDirectory; }

private:
    friend class FileIteratorC;
    std::wstring m_strName;
    unsigned long m_ulSize = 0;
    double m_dModified = 0;
    bool m_bDirectory = false;
};

// The files of a folder that fit a pattern, sorted by name. `*` and `?` stand in the last part only and ignore case;
// without them FindFirst tells whether one file exists. Hidden ones fit only a pattern that begins with a dot.
class FileIteratorC {
public:
    // RC_OK, or RC_NOT_AVAILABLE.
    RetCodeT FindFirst(const std::filesystem::path& oPattern, FileInfoC&);
    RetCodeT FindNext(FileInfoC&);

private:
    std::vector<std::filesystem::path> m_vecFiles; // the next one last
};

// Saved as a whole; RC_NOT_AVAILABLE when a file is missing, RC_FAILED when the archive cannot be written.
RetCodeT ZipArchive(const std::vector<std::filesystem::path>& vecFiles, const std::filesystem::path& oArchive);

// Refuses, before it writes anything, archives with entries that lead out of the folder (RC_INVALID_VALUE) or that
// unpack to more than the free space (RC_OVERFLOW).
RetCodeT UnZipArchive(const std::filesystem::path& oArchive, const std::filesystem::path& oFolder);
} // namespace CPI
