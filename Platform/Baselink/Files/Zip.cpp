#include "Baselink/Files/File.h"
#include "Toolbox/Log.h"

#include <zip.h>

namespace CPI {
namespace {
struct DiscardT {
    void operator()(zip_t* po) const { zip_discard(po); }
    void operator()(zip_source_t* po) const { zip_source_free(po); }
    void operator()(zip_file_t* po) const { zip_fclose(po); }
};
template <class T>
using HolderT = std::unique_ptr<T, DiscardT>;

// The archive's bytes, once it has been closed.
std::optional<std::string> ReadSource(zip_source_t* poSource)
{
    zip_stat_t oStat;
    if (zip_source_stat(poSource, &oStat) != 0 || zip_source_open(poSource) != 0)
        return std::nullopt;
    std::string strBytes(oStat.size, '\0');
    const zip_int64_t lRead = zip_source_read(poSource, strBytes.data(), strBytes.size());
    zip_source_close(poSource);
    return lRead == static_cast<zip_int64_t>(strBytes.size()) ? std::optional(std::move(strBytes)) : std::nullopt;
}

bool AddFile(zip_t* poArchive, const std::filesystem::path& oFile)
{
    zip_source_t* poSource = zip_source_file(poArchive, oFile.c_str(), 0, -1 /* to the end */);
    if (!poSource)
        return false;
    if (zip_file_add(poArchive, oFile.filename().c_str(), poSource, ZIP_FL_ENC_UTF_8) >= 0)
        return true;
    zip_source_free(poSource);
    return false;
}

bool LeadsOut(const std::filesystem::path& oName)
{
    if (oName.empty() || oName.is_absolute() || oName.string().find('\\') != std::string::npos)
        return true;
    return std::find(oName.begin(), oName.end(), "..") != oName.end();
}

std::optional<zip_stat_t> GetStat(zip_t* poArchive, zip_int64_t lEntry)
{
    zip_stat_t oStat;
    constexpr zip_uint64_t NEEDED = ZIP_STAT_NAME | ZIP_STAT_SIZE;
    if (zip_stat_index(poArchive, static_cast<zip_uint64_t>(lEntry), 0, &oStat) != 0 ||
        (oStat.valid & NEEDED) != NEEDED)
        return std::nullopt;
    return oStat;
}

RetCodeT CheckEntries(zip_t* poArchive, const std::filesystem::path& oFolder)
{
    std::error_code oError;
    std::uintmax_t ulFree = std::filesystem::space(oFolder, oError).available;
    for (zip_int64_t l = 0; l < zip_get_num_entries(poArchive, 0); ++l) {
        const auto ooStat = GetStat(poArchive, l);
        if (!ooStat || LeadsOut(ooStat->name))
            return RC_INVALID_VALUE;
        if (ooStat->size > ulFree)
            return RC_OVERFLOW;
        ulFree -= ooStat->size;
    }
    return RC_OK;
}

RetCodeT Extract(zip_t* poArchive, zip_int64_t lEntry, const std::filesystem::path& oFolder)
{
    const auto ooStat = GetStat(poArchive, lEntry);
    if (!ooStat)
        return RC_FAILED;
    const std::filesystem::path oTarget = oFolder / ooStat->name;
    std::error_code oError;
    std::filesystem::create_directories(oTarget.parent_path(), oError);
    if (!oTarget.has_filename())
        return RC_OK;
    const HolderT<zip_file_t> poFile(zip_fopen_index(poArchive, static_cast<zip_uint64_t>(lEntry), 0));
    if (!poFile)
        return RC_FAILED;
    zip_uint64_t ulLeft = ooStat->size;
    const bool bSaved = BSS::BIO::SaveBlocks(oTarget, [&](std::string& strBlock) {
        char aBytes[65536];
        const zip_int64_t lRead = zip_fread(poFile.get(), aBytes, sizeof aBytes);
        if (lRead < 0 || static_cast<zip_uint64_t>(lRead) > ulLeft || (lRead == 0 && ulLeft > 0))
            return false; // damaged, or of another length than it says
        ulLeft -= static_cast<zip_uint64_t>(lRead);
        strBlock.assign(aBytes, static_cast<std::size_t>(lRead));
        return true;
    });
    return bSaved ? RC_OK : RC_FAILED;
}
} // namespace

RetCodeT ZipArchive(const std::vector<std::filesystem::path>& vecFiles, const std::filesystem::path& oArchive)
{
    const HolderT<zip_source_t> poSource(zip_source_buffer_create(nullptr, 0, 1, nullptr));
    if (!poSource)
        return RC_FAILED;
    zip_source_keep(poSource.get()); // the archive takes one count
    HolderT<zip_t> poZip(zip_open_from_source(poSource.get(), ZIP_TRUNCATE, nullptr));
    if (!poZip) {
        zip_source_free(poSource.get());
        return RC_FAILED;
    }
    for (const std::filesystem::path& oFile : vecFiles) {
        if (!std::filesystem::is_regular_file(oFile))
            return RC_NOT_AVAILABLE;
        if (!AddFile(poZip.get(), oFile))
            return RC_FAILED;
    }
    if (zip_close(poZip.get()) != 0) {
        UTL_LOG(UTL::LL_DEBUG, "Archive not written: %s\n", zip_strerror(poZip.get()));
        return RC_FAILED;
    }
    poZip.release();
    const auto ostrBytes = ReadSource(poSource.get());
    return ostrBytes && BSS::BIO::SaveFile(oArchive, *ostrBytes) ? RC_OK : RC_FAILED;
}

RetCodeT UnZipArchive(const std::filesystem::path& oArchive, const std::filesystem::path& oFolder)
{
    if (!std::filesystem::exists(oArchive))
        return RC_NOT_AVAILABLE;
    const HolderT<zip_t> poZip(zip_open(oArchive.c_str(), ZIP_RDONLY, nullptr));
    if (!poZip)
        return RC_FAILED;
    std::error_code oError;
    std::filesystem::create_directories(oFolder, oError);
    RetCodeT rc = CheckEntries(poZip.get(), oFolder);
    for (zip_int64_t l = 0; rc == RC_OK && l < zip_get_num_entries(poZip.get(), 0); ++l)
        rc = Extract(poZip.get(), l, oFolder);
    return rc;
}
} // namespace CPI
