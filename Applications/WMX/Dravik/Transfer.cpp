#include "Applications/WMX/Dravik/Transfer.h"

#include "Appframe/Jobs/CoordSysTransfer.h"
#include "Appframe/Jobs/DbHelpers.h"
#include "Appframe/Jobs/JobHelper.h"
#include "Baselink/Files/File.h"
#include "Baselink/Sensor.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbError.h"
#include "Toolbox/Log.h"

#include <cstring>
#include <fstream>

namespace DVK {
namespace {
namespace fs = std::filesystem;
using ABL::AppSystemInfoC;
using DeviceT = AppSystemInfoC::eDevicesT;
using ErrorT = std::optional<ComProtocolC>;

constexpr std::size_t MAX_UPLOAD_PART = 496;
constexpr const char* JOB_EXTENSION = ".job";

// Empty without the memory
fs::path GetFolder(CPI::DeviceT device, CPI::FileTypeT type)
{
    std::string folder;
    CPI::Sensor()->GetPath(device, type, folder);
    return folder;
}

fs::path GetJobFolder(DeviceT device)
{
    return GetFolder(device == AppSystemInfoC::DEV_Internal ? CPI::deviceInternal : CPI::devicePcCard,
                     CPI::ftPointRelatedDB);
}

bool IsSame(const fs::path& a, const fs::path& b)
{
    return UTL::Compare(UTL::FromUtf8(a.string()), UTL::FromUtf8(b.string()), true) == 0;
}

// Another system may have written the ending in capitals.
bool IsJobFileName(const fs::path& name)
{
    return IsSame(name.extension(), JOB_EXTENSION);
}

bool IsZipFileName(const fs::path& name)
{
    return IsSame(name.extension(), ".zip");
}

// Of a file directly in the folder of the jobs, and none of those that an open job keeps beside itself
bool IsPlainName(const std::string& name)
{
    const auto isForbidden = [](unsigned char c) {
        return c < ' ' || std::string_view("/\\:*?").find(c) != std::string_view::npos;
    };
    const auto extension = fs::path(name).extension().string();
    return !name.empty() && !name.starts_with('.') && name.find("..") == name.npos &&
           std::ranges::none_of(name, isForbidden) &&
           (IsJobFileName(name) || !IsSame(extension.substr(0, std::strlen(JOB_EXTENSION)), JOB_EXTENSION));
}

bool IsJobInUse(const fs::path& name, DeviceT device)
{
    ODM::DbDatabaseInfoC job;
    for (bool more = ABL::JobHelperC::GetFirstDatabaseInfo(device, job); more;
         more = ABL::JobHelperC::GetNextDatabaseInfo(job))
    {
        const fs::path file = job.GetDatabaseName();
        if ((IsSame(file, name.stem()) || IsSame(file, name)) && job.GetMaxAccessStatus() != ODM::AS_Closed)
            return true;
    }
    return false;
}

std::vector<fs::path> ListFolder(const fs::path& folder)
{
    std::error_code error;
    return {fs::directory_iterator(folder, error), {}};
}

// --- Jobs

bool IsSoundJob(const fs::path& file)
{
    try {
        ODM::DbConnectionC connection;
        connection.Connect(file.parent_path().c_str());
        ODM::DbDatabaseC job;
        job.UseConnection(&connection);
        job.Open(file.stem().c_str(), ODM::AS_Read);
        return !job.IsDamaged();
    } catch (const ODM::DbErrorC& error) {
        UTL_LOG_EXCEPTION(error.GetKind(), error.GetErrorString());
        return false;
    }
}

ErrorT CheckJobFile(const fs::path& file, DeviceT device)
{
    if (std::error_code error; !IsPlainName(file.filename().string()) || !fs::is_regular_file(file, error))
        return MID_E_ParameterInvalid();
    if (IsJobInUse(file, device))
        return MID_E_CmdFailed();
    if (file.extension() == JOB_EXTENSION && !IsSoundJob(file))
        return MID_E_InstrumentError();
    return std::nullopt;
}

// What the former job had not yet written into its file would be written into the new one.
bool ReplaceJobFile(const fs::path& file, const fs::path& folder)
{
    const auto target = folder / file.filename();
    if (!BSS::BIO::CopyWhole(file, target))
        return false;
    for (const char* const suffix : {"-wal", "-shm"})
        CPI::Sensor()->RemoveFile(target.string() + suffix);
    return true;
}

// Nothing is replaced unless all files are good.
ErrorT InstallJobs(const fs::path& received, DeviceT device)
{
    std::vector files{received};
    if (IsZipFileName(received)) {
        const auto unpacked = received.parent_path() / "Unpacked";
        if (const auto code = CPI::UnZipArchive(received, unpacked); code != RC_OK)
            return code == CPI::RC_INVALID_VALUE ? MID_E_ParameterInvalid() : MID_E_InstrumentError();
        files = ListFolder(unpacked);
    }
    for (auto& file : files) {
        if (IsJobFileName(file)) {
            const auto received = std::exchange(file, fs::path(file).replace_extension(JOB_EXTENSION));
            std::error_code ignored; // then it is no sound job
            fs::rename(received, file, ignored);
        }
        if (auto error = CheckJobFile(file, device))
            return error;
    }
    const bool isDone =
        std::ranges::all_of(files, [=](const fs::path& file) { return ReplaceJobFile(file, GetJobFolder(device)); });
    ABL::JobHelperC::ForceDatabaseInfoRefresh(device);
    return isDone ? ErrorT() : MID_E_InstrumentError();
}

bool FetchJob(const fs::path& target, DeviceT device)
{
    const auto folder = GetJobFolder(device);
    if (!IsZipFileName(target))
        return BSS::BIO::CopyWhole(folder / target.filename(), target);
    auto files = ListFolder(folder);
    std::erase_if(files, [&](const fs::path& file) {
        return !file.has_extension() || !IsSame(file.stem(), target.stem()) || !IsPlainName(file.filename().string());
    });
    return !files.empty() && CPI::ZipArchive(files, target) == RC_OK;
}

// --- Configuration sets

ErrorT TransferSet(const CPI::TransferObjectC& set, CPI::DeviceT to)
{
    const auto code = CPI::TransferConfigObject(set, to, true, false);
    if (code == RC_OK || code == CPI::RC_SET_INCOMPL)
        return std::nullopt;
    const bool isRefused = code == CPI::RC_IVVERSION || code == CPI::RC_OVERFLOW || code == CPI::RC_NO_ACTION;
    return isRefused ? MID_E_CmdFailed() : MID_E_InstrumentError();
}

ErrorT InstallSet(const fs::path& received)
{
    std::error_code error;
    const auto size = fs::file_size(received, error);
    if (error)
        return MID_E_InstrumentError();
    return TransferSet({CPI::deviceApplicationMemory, size, UTL::FromUtf8(received.filename().string())},
                       CPI::deviceSystemMemory);
}

ErrorT FetchSet(const fs::path& target, const StringC& name)
{
    const auto sets = CPI::TransferListC::CreateConfigList(CPI::deviceSystemMemory);
    const auto set = std::ranges::find(sets, name, &CPI::TransferObjectC::GetName);
    if (set == sets.end() || set->GetSize() == 0)
        return MID_E_ParameterInvalid();
    if (auto error = TransferSet(*set, CPI::deviceApplicationMemory))
        return error;
    const auto copy = target.parent_path() / UTL::ToUtf8(set->GetFileName());
    return CPI::Sensor()->RenameFile(copy, target) == RC_OK ? ErrorT() : MID_E_InstrumentError();
}
} // namespace

TransferC::FileC::FileC(KindT kind, bool isUpload, const std::string& jobFile)
    : kind(kind), jobDevice(AppSystemInfoC::GetDefaultDevice())
{
    const std::string way = isUpload ? "Upload" : "Download";
    const auto folder = kind == KindT::Job ? GetJobFolder(jobDevice)
                                           : GetFolder(CPI::deviceApplicationMemory,
                                                       kind == KindT::CnfSet ? CPI::ftConfigSet : CPI::ftTrafoSet);
    if (folder.empty())
        return;
    std::error_code error;
    if (kind == KindT::CnfSet) {
        path = folder / (way + ".xfg");
        fs::remove(path, error);
        return;
    }
    path = folder / way / (kind == KindT::Job ? jobFile : "TrfSet.dat");
    fs::remove_all(path.parent_path(), error);
    fs::create_directory(path.parent_path(), error);
}

TransferC::FileC::~FileC()
{
    if (std::error_code error; IsThere())
        fs::remove_all(kind == KindT::CnfSet ? path : path.parent_path(), error);
}

bool TransferC::FileC::IsThere() const
{
    return !path.empty() && (kind != KindT::Job || !GetJobFolder(jobDevice).empty());
}

// --- Upload

ErrorT TransferC::BeginUpload(KindT kind, const std::string& name)
{
    if (kind == KindT::Job && !IsPlainName(name))
        return MID_E_ParameterInvalid();
    m_oUpload.reset();
    if (kind == KindT::Job && IsJobInUse(name, AppSystemInfoC::GetDefaultDevice()))
        return MID_E_CmdFailed();
    m_oUpload.emplace(kind, true, name);
    m_ulExpectedPart = 1;
    return std::nullopt;
}

ErrorT TransferC::Upload(KindT kind, const std::string& name, U16 parts, U16 part, const BlockT& block)
{
    if (part == 0 || part > parts || block.bytes.size() + name.size() > MAX_UPLOAD_PART)
        return MID_E_ParameterInvalid();
    if (auto error = part == 1 ? BeginUpload(kind, name) : std::nullopt)
        return error;
    if (!m_oUpload || m_oUpload->kind != kind || part != m_ulExpectedPart)
        return MID_E_ParameterInvalid();
    const bool isWritten = m_oUpload->IsThere() && std::ofstream(m_oUpload->path, std::ios::binary | std::ios::app)
                                                       .write(block.bytes.data(), std::ssize(block.bytes))
                                                       .flush();
    ++m_ulExpectedPart;
    if (isWritten && part < parts)
        return std::nullopt;
    auto error = isWritten ? Install(*m_oUpload) : MID_E_InstrumentError();
    m_oUpload.reset();
    return error;
}

ErrorT TransferC::Install(const FileC& file)
{
    if (file.kind == KindT::Job)
        return InstallJobs(file.path, file.jobDevice);
    if (file.kind == KindT::CnfSet)
        return InstallSet(file.path);
    return ABL::ImportCoordSystems(file.path) ? ErrorT() : MID_E_CmdFailed();
}

// --- Download

ErrorT TransferC::Fetch(const FileC& file, const std::string& name)
{
    if (!file.IsThere())
        return MID_E_InstrumentError();
    if (file.kind == KindT::CnfSet)
        return FetchSet(file.path, UTL::FromUtf8(name));
    if (file.kind == KindT::TrfSet)
        return ABL::ExportCoordSystems(file.path) ? ErrorT() : MID_E_CmdFailed();
    if (IsJobInUse(name, file.jobDevice))
        return MID_E_CmdFailed();
    return FetchJob(file.path, file.jobDevice) ? ErrorT() : MID_E_InstrumentError();
}

ErrorT TransferC::BeginDownload(KindT kind, const std::string& name)
{
    if (kind == KindT::Job && !IsPlainName(name))
        return MID_E_ParameterInvalid();
    auto error = Fetch(m_oDownload.emplace(kind, false, name), name);
    if (!error && !m_oBlocks.Start(m_oDownload->path))
        error = MID_E_InstrumentError();
    if (error)
        m_oDownload.reset();
    return error;
}

ComProtocolC TransferC::Download(KindT kind, const std::string& name, U16 part)
{
    if (auto error = part == 1 ? BeginDownload(kind, name) : std::nullopt)
        return *error;
    if (!m_oDownload || m_oDownload->kind != kind || !m_oBlocks.IsDue(part))
        return MID_E_ParameterInvalid();
    const auto block = m_oDownload->IsThere() ? m_oBlocks.ReadNext() : std::nullopt;
    if (!block)
        return MID_E_InstrumentError();
    if (m_oBlocks.IsComplete())
        m_oDownload.reset();
    const auto& answer = kind == KindT::Job      ? MID_D_DownloadJob
                         : kind == KindT::CnfSet ? MID_D_DownloadCnfSet
                                                 : MID_D_DownloadTrfSet;
    return answer(m_oBlocks.GetCount(), *block);
}
} // namespace DVK
