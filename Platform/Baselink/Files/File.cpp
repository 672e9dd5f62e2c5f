#include "Baselink/Files/File.h"

#include "Baselink/System.h"
#include "Baselink/Time.h"
#include "Toolbox/Text.h"

#include <bit>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <ostream>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace BSS::BIO {
namespace {
class DescriptorC {
public:
    explicit DescriptorC(int i) : m_i(i) {}
    ~DescriptorC()
    {
        if (m_i >= 0)
            ::close(m_i);
    }
    DescriptorC(const DescriptorC&) = delete;
    DescriptorC& operator=(const DescriptorC&) = delete;
    operator int() const { return m_i; }

private:
    int m_i;
};

bool Lock(int iFile)
{
    while (::flock(iFile, LOCK_EX) != 0) {
        if (errno != EINTR)
            return false;
    }
    return true;
}

bool WriteAll(int iFile, std::string_view strBytes)
{
    while (!strBytes.empty()) {
        const ssize_t lWritten = ::write(iFile, strBytes.data(), strBytes.size());
        if (lWritten < 0 && errno != EINTR)
            return false;
        strBytes.remove_prefix(static_cast<std::size_t>(std::max<ssize_t>(lWritten, 0)));
    }
    return true;
}

std::filesystem::path GetFolder(const std::filesystem::path& oFile)
{
    return oFile.has_parent_path() ? oFile.parent_path() : ".";
}

bool IsSameFile(int iFile, const std::filesystem::path& oPath)
{
    struct stat oOpen, oNamed;
    return ::fstat(iFile, &oOpen) == 0 && ::stat(oPath.c_str(), &oNamed) == 0 && oOpen.st_ino == oNamed.st_ino;
}

// Opens the new file for this writer alone: another one that saves the same file at this moment goes first and has
// taken its new file away by then.
int OpenNew(const std::filesystem::path& oPath)
{
    for (;;) {
        const int iFile = ::open(oPath.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0644);
        if (iFile < 0 || (Lock(iFile) && IsSameFile(iFile, oPath)))
            return iFile;
        ::close(iFile);
    }
}

template <class F>
bool SaveWith(const std::filesystem::path& oPath, F fnWrite)
{
    std::filesystem::path oNew = oPath;
    oNew += ".new";
    const DescriptorC iFile(OpenNew(oNew));
    if (iFile < 0)
        return false;
    if (::ftruncate(iFile, 0) != 0 || !fnWrite(iFile) || ::fsync(iFile) != 0 ||
        ::rename(oNew.c_str(), oPath.c_str()) != 0) {
        ::unlink(oNew.c_str());
        return false;
    }
    const DescriptorC iFolder(::open(GetFolder(oPath).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    return iFolder >= 0 && ::fsync(iFolder) == 0;
}

class OutputBufferC : public std::streambuf {
public:
    explicit OutputBufferC(int iFile) : m_iFile(iFile) { Empty(); }

private:
    int sync() override
    {
        const bool bWritten = WriteAll(m_iFile, {pbase(), pptr()});
        Empty();
        return bWritten ? 0 : -1;
    }

    int_type overflow(int_type iByte) override
    {
        if (sync() != 0)
            return traits_type::eof();
        return iByte == traits_type::eof() ? 0 : sputc(traits_type::to_char_type(iByte));
    }

    void Empty() { setp(m_aBytes, std::end(m_aBytes)); }

    const int m_iFile;
    char m_aBytes[65536];
};

// Negative when it is no file.
int OpenToRead(const std::filesystem::path& oPath)
{
    const int iFile = ::open(oPath.c_str(), O_RDONLY | O_CLOEXEC);
    struct stat oStat;
    if (iFile >= 0 && ::fstat(iFile, &oStat) == 0 && S_ISREG(oStat.st_mode))
        return iFile;
    ::close(iFile);
    return -1;
}

// Leaves the block empty at the end.
bool ReadBlock(int iFile, std::string& strBlock)
{
    char aBytes[65536];
    ssize_t lRead;
    do
        lRead = ::read(iFile, aBytes, sizeof aBytes);
    while (lRead < 0 && errno == EINTR);
    if (lRead > 0)
        strBlock.assign(aBytes, static_cast<std::size_t>(lRead));
    return lRead >= 0;
}

std::filesystem::path GetPlaceAside(const std::filesystem::path& oPath)
{
    std::filesystem::path oKept = oPath.string() + ".damaged";
    std::error_code oError;
    for (int i = 2; std::filesystem::exists(oKept, oError); ++i)
        oKept = oPath.string() + ".damaged-" + std::to_string(i);
    return oKept;
}

template <class T>
void Out(unsigned char*& p, T value)
{
    static_assert(std::endian::native == std::endian::little);
    std::memcpy(p, &value, sizeof value);
    p += sizeof value;
}

template <class T>
T In(const unsigned char*& p)
{
    T value;
    std::memcpy(&value, p, sizeof value);
    p += sizeof value;
    return value;
}
} // namespace

unsigned short GetCheck(std::string_view strBytes)
{
    unsigned short unSum = 0;
    for (const unsigned char c : strBytes)
        unSum = static_cast<unsigned short>(unSum + c);
    return static_cast<unsigned short>(-unSum);
}

bool SaveFile(const std::filesystem::path& oPath, std::string_view strBytes)
{
    return SaveWith(oPath, [&](int iFile) { return WriteAll(iFile, strBytes); });
}

bool SaveBlocks(const std::filesystem::path& oPath, const NextBlockT& fnNextBlock)
{
    return SaveWith(oPath, [&](int iFile) {
        std::string strBlock;
        do {
            strBlock.clear();
            if (!fnNextBlock(strBlock) || !WriteAll(iFile, strBlock))
                return false;
        } while (!strBlock.empty());
        return true;
    });
}

bool SaveStream(const std::filesystem::path& oPath, const std::function<void(std::ostream&)>& fnWrite)
{
    std::exception_ptr pThrown;
    const bool bSaved = SaveWith(oPath, [&](int iFile) {
        OutputBufferC oBuffer(iFile);
        std::ostream oStream(&oBuffer);
        try {
            oStream.exceptions(std::ios::badbit);
            fnWrite(oStream);
            return oStream.flush().good();
        } catch (...) {
            if (!oStream.bad())
                pThrown = std::current_exception();
            return false;
        }
    });
    if (pThrown)
        std::rethrow_exception(pThrown);
    return bSaved;
}

bool CopyWhole(const std::filesystem::path& oFrom, const std::filesystem::path& oTo)
{
    const DescriptorC iFile(OpenToRead(oFrom));
    return iFile >= 0 && SaveBlocks(oTo, [&](std::string& strBlock) { return ReadBlock(iFile, strBlock); });
}

bool LoadFile(const std::filesystem::path& oPath, std::string& strBytes)
{
    const DescriptorC iFile(OpenToRead(oPath));
    if (iFile < 0)
        return false;
    std::string strRead, strBlock;
    do {
        strBlock.clear();
        if (!ReadBlock(iFile, strBlock))
            return false;
        strRead += strBlock;
    } while (!strBlock.empty());
    strBytes = std::move(strRead);
    return true;
}

void SetAside(const std::filesystem::path& oPath, const char* szWhat)
{
    const std::filesystem::path oKept = GetPlaceAside(oPath);
    std::error_code oError;
    std::filesystem::rename(oPath, oKept, oError);
    const std::string strKept =
        oError ? "It could not be set aside: " + oError.message() : "It is kept as " + oKept.string();
    OAL::TellUser(std::string(szWhat) + " " + oPath.string() + " is damaged; default values take its place. " +
                  strKept + ".");
}

void Repair(const std::filesystem::path& oPath, const char* szWhat, std::string_view strGoodBytes)
{
    const std::filesystem::path oKept = GetPlaceAside(oPath);
    const bool bRepaired = CopyWhole(oPath, oKept) && SaveFile(oPath, strGoodBytes);
    OAL::TellUser(std::string(szWhat) + " " + oPath.string() +
                  " is damaged; default values take the place of what cannot be read. " +
                  (bRepaired ? "It is kept as " + oKept.string() + "." : "It could not be repaired."));
}

FolderLockC::FolderLockC(const std::filesystem::path& oFile)
    : m_iFolder(::open(GetFolder(oFile).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC))
{
    if (m_iFolder >= 0)
        Lock(m_iFolder);
}

FolderLockC::~FolderLockC()
{
    if (m_iFolder >= 0)
        ::close(m_iFolder);
}

void outUint8_t(unsigned char*& p, std::uint8_t value)
{
    Out(p, value);
}
void outUint16_t(unsigned char*& p, std::uint16_t value)
{
    Out(p, value);
}
void outInt16_t(unsigned char*& p, std::int16_t value)
{
    Out(p, value);
}
void outUint32_t(unsigned char*& p, std::uint32_t value)
{
    Out(p, value);
}
void outFloat(unsigned char*& p, float value)
{
    Out(p, value);
}
void outDouble(unsigned char*& p, double value)
{
    Out(p, value);
}
std::uint8_t inUint8_t(const unsigned char*& p)
{
    return In<std::uint8_t>(p);
}
std::uint16_t inUint16_t(const unsigned char*& p)
{
    return In<std::uint16_t>(p);
}
std::int16_t inInt16_t(const unsigned char*& p)
{
    return In<std::int16_t>(p);
}
std::uint32_t inUint32_t(const unsigned char*& p)
{
    return In<std::uint32_t>(p);
}
float inFloat(const unsigned char*& p)
{
    return In<float>(p);
}
double inDouble(const unsigned char*& p)
{
    return In<double>(p);
}
} // namespace BSS::BIO

namespace CPI {
namespace {
bool HasWildCards(const std::wstring& str)
{
    return str.find_first_of(L"*?") != str.npos;
}

bool Fits(std::wstring_view strName, std::wstring_view strPattern)
{
    std::size_t unName = 0, unPattern = 0, unStar = strPattern.npos, unStarName = 0;
    while (unName < strName.size()) {
        if (unPattern < strPattern.size() && strPattern[unPattern] == L'*') {
            unStar = unPattern++;
            unStarName = unName;
        } else if (unPattern < strPattern.size() &&
                   (strPattern[unPattern] == L'?' || strPattern[unPattern] == strName[unName])) {
            ++unPattern;
            ++unName;
        } else if (unStar != strPattern.npos) {
            unPattern = unStar + 1; // the star takes one character more
            unName = ++unStarName;
        } else {
            return false;
        }
    }
    return strPattern.find_first_not_of(L'*', unPattern) == strPattern.npos;
}

double GetModified(const struct stat& oStat)
{
    BSS::TIM::ModJulC oTime;
    oTime.m_dMjd = 40587.0 + (static_cast<double>(oStat.st_mtim.tv_sec) + oStat.st_mtim.tv_nsec * 1e-9) / 86400.0;
    oTime.m_eTimeBase = BSS::TIM::TIMEBASE_UTC;
    oTime.toTimeBase(BSS::TIM::TIMEBASE_LOCAL);
    return oTime.m_dMjd;
}

std::wstring GetFileName(const std::filesystem::path& oFile)
{
    return UTL::FromUtf8(oFile.filename().string());
}
} // namespace

RetCodeT FileIteratorC::FindFirst(const std::filesystem::path& oPattern, FileInfoC& oInfo)
{
    m_vecFiles.clear();
    const std::wstring strPattern = UTL::ToLower(GetFileName(oPattern));
    if (!HasWildCards(strPattern)) {
        m_vecFiles.push_back(oPattern);
        return FindNext(oInfo);
    }
    const std::filesystem::path oFolder = oPattern.has_parent_path() ? oPattern.parent_path() : ".";
    std::error_code oError;
    for (std::filesystem::directory_iterator it(oFolder, oError), itEnd; !oError && it != itEnd; it.increment(oError)) {
        const std::wstring strName = UTL::ToLower(GetFileName(it->path()));
        if ((strPattern.starts_with(L'.') || !strName.starts_with(L'.')) && Fits(strName, strPattern))
            m_vecFiles.push_back(it->path());
    }
    std::sort(m_vecFiles.begin(), m_vecFiles.end(), [](const auto& a, const auto& b) {
        const int iOrder = UTL::Compare(GetFileName(a), GetFileName(b), true);
        return iOrder != 0 ? iOrder > 0 : a > b;
    });
    return FindNext(oInfo);
}

RetCodeT FileIteratorC::FindNext(FileInfoC& oInfo)
{
    while (!m_vecFiles.empty()) {
        const std::filesystem::path oFile = std::move(m_vecFiles.back());
        m_vecFiles.pop_back();
        struct stat oStat;
        if (::stat(oFile.c_str(), &oStat) != 0)
            continue;
        oInfo.m_strName = GetFileName(oFile);
        oInfo.m_bDirectory = S_ISDIR(oStat.st_mode);
        oInfo.m_ulSize = oInfo.m_bDirectory ? 0 : static_cast<unsigned long>(oStat.st_size);
        oInfo.m_dModified = GetModified(oStat);
        return RC_OK;
    }
    return RC_NOT_AVAILABLE;
}
} // namespace CPI
