#pragma once

#include "Baselink/ReturnCode.h"

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace CDT {
class SimpleIndexedFileC;
}
namespace CPI {
class FileInfoC;
class FileIteratorC;
} // namespace CPI

namespace BSS::BIO {
// Replaces the file as a whole: writes <name>.new in the same folder, fsync, rename, fsync of the folder.
bool SaveFile(const std::filesystem::path&, std::string_view strBytes);
bool LoadFile(const std::filesystem::path&, std::string& strBytes);

// little-endian,
void outUint8_t(unsigned char*& p, std::uint8_t);
void outUint16_t(unsigned char*& p, std::uint16_t);

// Advance the cursor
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
// Numbered binary records, file kind ".ffg"
class SimpleIndexedFileC {
public:
    explicit SimpleIndexedFileC(const std::filesystem::path&);

    // Closes
    ~SimpleIndexedFileC();

    // RC_NOT_AVAILABLE when the file does not exist
    RetCodeT open();

    // 300 for configuration sets
    RetCodeT create(unsigned short unSlots);

    // unSize: room in, length out
    RetCodeT read(unsigned short unId, unsigned short& unSize, unsigned char* pBuffer);

    RetCodeT add(unsigned short unId, unsigned short unSize, const unsigned char* pBuffer);

    // Saves when something was added
    RetCodeT close();
};
} // namespace CDT

namespace CPI {
class FileInfoC {
public:
    // Without folder
    const std::wstring& GetName() const;

    // Bytes
    unsigned long GetSize() const;

    // Modified Julian date, local time
    double GetModificationTime() const;

    bool IsDirectory() const;
};
class FileIteratorC {
public:
    // RC_OK, or RC_NOT_AVAILABLE
    RetCodeT FindFirst(const std::filesystem::path& oPattern, FileInfoC&);

    RetCodeT FindNext(FileInfoC&);
};
RetCodeT ZipArchive(const std::vector<std::filesystem::path>& vecFiles, const std::filesystem::path& oArchive);
RetCodeT UnZipArchive(const std::filesystem::path& oArchive, const std::filesystem::path& oFolder);
} // namespace CPI
