#include "Jobstore/File.h"

#include "Jobstore/Kinds.h"
#include "Toolbox/Log.h"

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <fstream>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace ODM {
namespace {
constexpr std::size_t HEADER_SIZE = 100;
constexpr std::size_t MAX_IDLE = 4;
constexpr std::uintmax_t CHECKED_AT_ONCE = 2 << 20; // bytes, some thousand points
constexpr long long LONG_LOG = 1000;                // pages

// The files that are open, by canonical path
struct OpenFilesT {
    std::mutex mutex;
    std::map<std::string, std::weak_ptr<FileC>> files;
    static OpenFilesT& Get()
    {
        static OpenFilesT files;
        return files;
    }
};

std::string GetKey(const fs::path& path)
{
    std::error_code error;
    const fs::path canonical = fs::weakly_canonical(path, error);
    return error ? path.string() : canonical.string();
}

fs::path WithSuffix(const fs::path& path, const char* suffix)
{
    return path.string() + suffix;
}

bool HasLog(const fs::path& path)
{
    std::error_code error;
    const auto size = fs::file_size(WithSuffix(path, "-wal"), error);
    return !error && size > 0;
}

// A file is written right after its log, never later (TouchLog). One that is younger was put there by somebody else,
// and the log would be written over it. So was one that is older but came to its place after the log, as copying with
// the file's own time does.
bool IsLogForeign(const fs::path& path)
{
    constexpr double CARD_TIME = 5;   // s; some cards know the time by two seconds only
    constexpr double SLOW_CARD = 1e6; // bytes/s, while the log is brought in
    struct stat file {
    }, log{};
    if (stat(path.c_str(), &file) != 0 || stat(WithSuffix(path, "-wal").c_str(), &log) != 0)
        return false;
    const auto isLater = [&](const timespec& time, const timespec& than) {
        return static_cast<double>(time.tv_sec - than.tv_sec) >
               CARD_TIME + static_cast<double>(log.st_size) / SLOW_CARD;
    };
    return isLater(file.st_mtim, log.st_mtim) ||
           (isLater(log.st_mtim, file.st_mtim) && isLater(file.st_ctim, log.st_mtim));
}

// In pages. The log takes at most a quarter of what is free: the rest is for the points to come.
long long GetLongestLog(const fs::path& path)
{
    constexpr long long PAGE = 4096;
    std::error_code error;
    const fs::space_info space = fs::space(path, error);
    return error ? LONG_LOG : std::min(LONG_LOG, static_cast<long long>(space.available) / PAGE / 4);
}

struct ForeignLogsT {
    std::mutex mutex;
    std::vector<std::string> jobs;
    static ForeignLogsT& Get()
    {
        static ForeignLogsT logs;
        return logs;
    }
};

void SetLogAside(const fs::path& path)
{
    std::error_code ignored;
    fs::rename(WithSuffix(path, "-wal"), WithSuffix(path, "-log.aside"), ignored);
    fs::remove(WithSuffix(path, "-shm"), ignored);
    {
        const std::lock_guard lock(ForeignLogsT::Get().mutex);
        ForeignLogsT::Get().jobs.push_back(path.stem().string());
    }
    DbConnectionC::GetDamageSubject().Notify();
}

std::uint32_t GetNumber(const std::string& header, std::size_t offset, int bytes = 4)
{
    std::uint32_t number = 0;
    for (int i = 0; i < bytes; ++i)
        number = number << 8 | static_cast<unsigned char>(header[offset + static_cast<std::size_t>(i)]);
    return number;
}

[[noreturn]] void ThrowDamaged(const std::string& name)
{
    throw DbErrorC(DbErrorC::EK_Damaged, "Job '" + name + "' is damaged or not a job.");
}

// Reads the file's own header, so that a file that is not ours stays byte for byte as it is. Answers its version; a log
// may hold a newer one.
std::uint32_t CheckHeader(const fs::path& path, const std::string& name)
{
    std::error_code error;
    if (!fs::is_regular_file(path, error))
        throw DbErrorC(DbErrorC::EK_NotFound, "Job '" + name + "' does not exist.");
    std::ifstream file(path, std::ios::binary);
    if (!file)
        throw DbErrorC(DbErrorC::EK_NotFound, "Job '" + name + "' cannot be opened.");
    std::string header(HEADER_SIZE, '\0');
    if (!file.read(header.data(), HEADER_SIZE) || !header.starts_with("SQLite format 3") ||
        GetNumber(header, 68) != APPLICATION_ID)
        ThrowDamaged(name);
    const std::uint32_t version = GetNumber(header, 60);
    if (version > SCHEMA_VERSION)
        throw DbErrorC(DbErrorC::EK_NewerVersion, "Job '" + name + "' was written by a newer version of the software.");
    const std::uint64_t pageSize = GetNumber(header, 16, 2) == 1 ? 65536 : GetNumber(header, 16, 2);
    if (version == 0 || (!HasLog(path) && fs::file_size(path, error) < pageSize * GetNumber(header, 28)))
        ThrowDamaged(name);
    return version;
}

// Brings a job of an older version up to this one: all of it or nothing.
void Upgrade(ConnectionC& connection)
{
    if (connection.GetNumber("PRAGMA user_version") >= SCHEMA_VERSION)
        return;
    try {
        connection.Execute(UPGRADE);
    } catch (...) {
        if (connection.IsInTransaction())
            connection.Execute("ROLLBACK");
        throw;
    }
}

// False: there is no room for it, or not even for the log's index, without which nothing can be read.
template <class F>
bool HasRoomFor(const F& action)
{
    try {
        action();
        return true;
    } catch (const DbErrorC& error) {
        if (error.GetKind() != DbErrorC::EK_StorageFull)
            throw;
        return false;
    }
}

bool IsProtected(const fs::path& path)
{
    const int file = open(path.c_str(), O_RDWR | O_CLOEXEC);
    const bool refused = file < 0 && (errno == EACCES || errno == EPERM || errno == EROFS);
    if (file >= 0)
        close(file);
    return refused || access(path.parent_path().c_str(), W_OK) != 0;
}

// Waits until a file or folder is on the disk.
bool SyncPath(const fs::path& path)
{
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return false;
    const bool done = fsync(file) == 0;
    close(file);
    return done;
}

void RemoveWithLog(const fs::path& path)
{
    std::error_code ignored;
    for (const char* suffix : {"", "-wal", "-shm"})
        fs::remove(WithSuffix(path, suffix), ignored);
}
} // namespace

LinkC::LinkC(std::shared_ptr<FileC> file, AccessStatusT access, std::shared_ptr<OBS::SubjectC> subject,
             std::function<bool()> isDeviceThere)
    : m_poFile(std::move(file)),
      m_poOpen(m_poFile.get()),
      m_eAccess(access),
      m_poSubject(std::move(subject)),
      m_fnIsDeviceThere(std::move(isDeviceThere))
{
    const std::lock_guard lock(m_poFile->m_oMutex);
    m_poFile->m_apoLinks.push_back(this);
}

LinkC::~LinkC()
{
    Close();
}

std::shared_ptr<FileC> LinkC::GetFile() const
{
    const std::lock_guard lock(m_oMutex);
    if (!m_poFile)
        throw DbErrorC(DbErrorC::EK_DatabaseClosed, "The job of this record is closed.");
    return m_poFile;
}

void LinkC::Continue(const std::shared_ptr<LinkC>& former)
{
    const auto file = GetFile();
    m_apoContinued = std::exchange(former->m_apoContinued, {});
    m_apoContinued.push_back(former);
    for (const auto& link : m_apoContinued) {
        const std::lock_guard lock(link->m_oMutex);
        link->m_poFile = file;
        link->m_poOpen = file.get();
    }
}

void LinkC::Close() noexcept
{
    for (const auto& link : m_apoContinued)
        link->Close();
    std::shared_ptr<FileC> file;
    {
        const std::lock_guard lock(m_oMutex);
        m_poOpen = nullptr;
        file = std::move(m_poFile);
    }
    if (!file)
        return;
    const std::lock_guard lock(file->m_oMutex);
    std::erase(file->m_apoLinks, this);
}

std::shared_ptr<FileC> FileC::Open(const fs::path& path)
{
    OpenFilesT& open = OpenFilesT::Get();
    const std::lock_guard lock(open.mutex);
    std::weak_ptr<FileC>& place = open.files[GetKey(path)];
    const std::shared_ptr<FileC> known = place.lock();
    const bool isGone = known && known->IsGone();
    if (known && !known->IsDamaged() && !known->IsOutdated())
        return known;
    if (HasLog(path) && (isGone || IsLogForeign(path)) && !IsProtected(path))
        SetLogAside(path);
    auto file = std::make_shared<FileC>(path, path.stem().string());
    file->OpenChecked();
    place = file;
    return file;
}

std::shared_ptr<FileC> FileC::FindOpen(const fs::path& path)
{
    OpenFilesT& open = OpenFilesT::Get();
    const std::lock_guard lock(open.mutex);
    const auto found = open.files.find(GetKey(path));
    return found == open.files.end() ? nullptr : found->second.lock();
}

AccessStatusT FileC::Peek(const fs::path& path, const std::function<void(ConnectionC&)>& read)
{
    if (const std::shared_ptr<FileC> open = FindOpen(path); open && !open->IsGone()) {
        std::unique_ptr<ConnectionC> connection = open->Take();
        read(*connection);
        open->GiveBack(std::move(connection));
        return open->GetMaxAccess();
    }
    const std::lock_guard lock(OpenFilesT::Get().mutex); // nobody opens it meanwhile
    const std::string name = path.stem().string();
    CheckHeader(path, name);
    const auto readWith = [&](ConnectionC::ModeT mode) {
        ConnectionC connection(path.string(), name, mode);
        connection.LeaveLogOnClose();
        read(connection);
    };
    const bool hasOwnLog = HasLog(path) && !IsLogForeign(path) && !IsProtected(path);
    // Where there is no room for the log's index, the file alone must do.
    if (!hasOwnLog || !HasRoomFor([&] { readWith(ConnectionC::CM_Write); }))
        readWith(ConnectionC::CM_Immutable);
    return AS_Closed;
}

void FileC::Create(const fs::path& path, const std::function<void(ConnectionC&)>& fill)
{
    const fs::path unfinished = fs::path(path).replace_extension(".new");
    const std::string name = path.stem().string();
    if (access(path.parent_path().c_str(), W_OK) != 0)
        throw DbErrorC(DbErrorC::EK_WriteProtected, "Job '" + name + "' cannot be created: write-protected.");
    RemoveWithLog(unfinished);
    try {
        ConnectionC connection(unfinished.string(), name, ConnectionC::CM_Create);
        // Nobody needs the file before it is whole, so one wait for the disk at the end is enough.
        connection.Execute("PRAGMA journal_mode=OFF; PRAGMA synchronous=OFF; BEGIN");
        connection.Execute(SCHEMA);
        fill(connection);
        connection.Execute("COMMIT; PRAGMA journal_mode=WAL");
    } catch (...) {
        RemoveWithLog(unfinished);
        throw;
    }
    if (!SyncPath(unfinished)) {
        RemoveWithLog(unfinished);
        throw DbErrorC(DbErrorC::EK_Io, "Job '" + name + "' could not be written to the storage device.");
    }
    // The folder may have got a file of this name meanwhile.
    if (renameat2(AT_FDCWD, unfinished.c_str(), AT_FDCWD, path.c_str(), RENAME_NOREPLACE) != 0) {
        const int error = errno;
        std::error_code ignored;
        if (error != EEXIST && !fs::exists(path, ignored) && std::rename(unfinished.c_str(), path.c_str()) == 0)
            return (void)SyncPath(path.parent_path());
        RemoveWithLog(unfinished);
        if (error == EEXIST)
            throw DbErrorC(DbErrorC::EK_Duplicate, "Job '" + name + "' exists.");
        throw DbErrorC(DbErrorC::EK_Io, "Job '" + name + "' cannot be created: " + std::strerror(error) + ".");
    }
    SyncPath(path.parent_path());
}

FileC::FileC(fs::path path, std::string name) : m_oPath(std::move(path)), m_oOpened(m_oPath), m_strName(std::move(name))
{}

FileC::~FileC()
{
    EndCheck(true);
    EndLog();
    if (m_poLogReader) {
        // The file has not reached the disk: the last one to close would delete the log.
        m_poLogReader->LeaveLogOnClose();
        m_poCopier->LeaveLogOnClose();
        for (const auto& connection : m_apoIdle)
            connection->LeaveLogOnClose();
    }
    TouchLog();
    m_poLogReader.reset();
    m_poCopier.reset();
    m_apoIdle.clear();
    std::error_code ignored;
    if (m_oOpened != m_oPath)
        fs::remove_all(m_oOpened.parent_path(), ignored);
}

// Before the file is written without a commit: a run that is cut off in it must find its log again.
void FileC::TouchLog() const
{
    std::error_code ignored;
    if (IsWritable() && HasLog(m_oPath) && !IsGone() && !IsLeft())
        fs::last_write_time(WithSuffix(m_oPath, "-wal"), fs::file_time_type::clock::now(), ignored);
}

void FileC::OpenChecked()
{
    const bool isOlder = CheckHeader(m_oPath, m_strName) < SCHEMA_VERSION;
    const bool wasCut = HasLog(m_oPath);
    if (IsProtected(m_oPath)) {
        if (wasCut || isOlder)
            ReadCopy();
        m_eMode = ConnectionC::CM_Immutable;
    }
    struct stat status {};
    if (stat(m_oPath.c_str(), &status) == 0) {
        m_uiDevice = status.st_dev;
        m_uiNode = status.st_ino;
    }
    std::unique_ptr<ConnectionC> connection;
    const auto readCopy = [&] {
        connection.reset();
        m_bLacksRoom = true;
        ReadCopy();
        m_eMode = ConnectionC::CM_Immutable;
        connection = Take();
    };
    try {
        if (!HasRoomFor([&] { connection = Take(); }))
            readCopy();
        const long long version = connection->GetNumber("PRAGMA user_version");
        if (version > SCHEMA_VERSION)
            throw DbErrorC(DbErrorC::EK_NewerVersion,
                           "Job '" + m_strName + "' was written by a newer version of the software.");
        if (wasCut) {
            StatementC check(*connection, "PRAGMA quick_check(1)");
            if (!check.Step() || check.GetText(0) != "ok")
                ThrowDamaged(m_strName);
        }
        const auto prepare = [&] {
            // Without a log, as a tool may leave the file, readers would keep all points out.
            if (IsWritable())
                connection->Execute("PRAGMA journal_mode=WAL");
            Upgrade(*connection);
        };
        if (!HasRoomFor(prepare))
            readCopy();
        IsListChanged(*connection);
    } catch (...) {
        if (connection)
            connection->LeaveLogOnClose();
        throw;
    }
    GiveBack(std::move(connection));
}

void FileC::SetDamaged()
{
    if (!m_bDamaged.exchange(true))
        DbConnectionC::GetDamageSubject().Notify();
}

void FileC::LookForDamage()
{
    const std::lock_guard lock(m_oCheckMutex);
    if (std::exchange(m_bChecked, true))
        return;
    std::error_code error;
    if (fs::file_size(m_oOpened, error) <= CHECKED_AT_ONCE)
        CheckIntegrity({});
    else
        m_oCheck = std::jthread([this](std::stop_token stop) { CheckIntegrity(stop); });
}

// With a connection of its own, so that the pages that it has read do not stay in memory
void FileC::CheckIntegrity(std::stop_token stop)
{
    struct StopC : DbAbortTesterI {
        bool IsAborted() override { return token.stop_requested(); }
        std::stop_token token;
    } tester;
    tester.token = stop;
    try {
        ConnectionC connection(m_oOpened.string(), m_strName, m_eMode);
        connection.SetAbort(&tester);
        StatementC check(connection, "PRAGMA integrity_check(1)");
        if (check.Step() && check.GetText(0) != "ok" && !stop.stop_requested())
            SetDamaged();
    } catch (const DbErrorC& error) {
        UTL_LOG_EXCEPTION(error.GetKind(), error.GetErrorString());
        if (error.GetKind() == DbErrorC::EK_Damaged)
            SetDamaged();
    }
}

void FileC::EndCheck(bool abort)
{
    const std::lock_guard lock(m_oCheckMutex);
    if (abort)
        m_oCheck.request_stop();
    if (m_oCheck.joinable())
        m_oCheck.join();
}

// What a power cut has left in the log, or this version needs, cannot be brought into the file where it is.
void FileC::ReadCopy()
{
    std::string folder = (fs::temp_directory_path() / "jobXXXXXX").string();
    if (!mkdtemp(folder.data()))
        throw DbErrorC(DbErrorC::EK_WriteProtected, "Job '" + m_strName + "' cannot be copied: write-protected.");
    const fs::path opened = fs::path(folder) / m_oPath.filename();
    try {
        for (const char* suffix : {"", "-wal"}) {
            const fs::path copy = WithSuffix(opened, suffix);
            std::error_code error;
            if (*suffix && (!HasLog(m_oPath) || IsLogForeign(m_oPath)))
                continue;
            if (fs::copy_file(WithSuffix(m_oPath, suffix), copy, error))
                fs::permissions(copy, fs::perms::owner_read | fs::perms::owner_write, error);
            if (error)
                throw DbErrorC(error == std::errc::no_space_on_device ? DbErrorC::EK_StorageFull : DbErrorC::EK_Io,
                               "Job '" + m_strName + "' cannot be copied: " + error.message() + ".");
        }
        ConnectionC connection(opened.string(), m_strName, ConnectionC::CM_Write);
        Upgrade(connection);
    } catch (...) {
        std::error_code ignored;
        fs::remove_all(folder, ignored);
        throw;
    }
    const std::lock_guard lock(m_oMutex);
    m_oOpened = opened;
}

void FileC::Leave() noexcept
{
    const std::lock_guard log(m_oLogMutex);
    if (m_bLeft.exchange(true))
        return;
    EndCheck(true);
    try {
        if (m_poLogReader || m_oOpened != m_oPath) // it has not reached the disk, or is a copy already
            return;
        ReadCopy();
        m_poCopier.reset();
        const std::lock_guard lock(m_oMutex);
        m_apoIdle.clear();
    } catch (const std::exception& error) {
        UTL_LOG(UTL::LL_DEBUG, "Job %s stays open without its device: %s\n", m_strName.c_str(), error.what());
    }
}

std::unique_ptr<ConnectionC> FileC::Take()
{
    std::string path;
    {
        const std::lock_guard lock(m_oMutex);
        path = m_oOpened.string();
        if (!m_apoIdle.empty()) {
            std::unique_ptr<ConnectionC> connection = std::move(m_apoIdle.back());
            m_apoIdle.pop_back();
            return connection;
        }
    }
    auto connection = std::make_unique<ConnectionC>(path, m_strName, m_eMode);
    connection->SetDamageHandler([this] { SetDamaged(); });
    return connection;
}

void FileC::GiveBack(std::unique_ptr<ConnectionC> connection)
{
    const std::lock_guard lock(m_oMutex);
    if (m_apoIdle.size() < MAX_IDLE && !IsLeft()) // it may be one to the file itself
        m_apoIdle.push_back(std::move(connection));
}

bool FileC::IsGone() const
{
    struct stat status {};
    return stat(m_oPath.c_str(), &status) != 0 || status.st_dev != m_uiDevice || status.st_ino != m_uiNode;
}

// For the file's changes and the log
bool FileC::HasRoom() const
{
    constexpr std::uintmax_t LOG = 1 << 20;
    std::error_code error;
    const auto size = fs::file_size(m_oPath, error);
    return !error && fs::space(m_oPath.parent_path(), error).available > size + LOG && !error;
}

bool FileC::IsOutdated() const
{
    return IsGone() || IsLeft() || (m_bLacksRoom && HasRoom());
}

std::uint64_t FileC::GetSize() const
{
    std::error_code error;
    const auto size = fs::file_size(m_oPath, error);
    return error ? 0 : size;
}

long long FileC::GetTime() const
{
    std::error_code error;
    const auto time = fs::last_write_time(m_oPath, error);
    if (error)
        return 0;
    // Another program that has it open may have changed the log only.
    const auto logTime = HasLog(m_oPath) ? fs::last_write_time(WithSuffix(m_oPath, "-wal"), error) : time;
    return (error ? time : std::max(time, logTime)).time_since_epoch().count();
}

void FileC::Sync() const
{
    const fs::path log = WithSuffix(m_oPath, "-wal");
    if (HasLog(m_oPath) && !SyncPath(log))
        throw DbErrorC(DbErrorC::EK_Io, "Job '" + m_strName + "' could not be written to the storage device.");
}

void FileC::BringIn() noexcept
{
    try {
        const std::lock_guard lock(m_oLogMutex);
        std::unique_ptr<ConnectionC> reader = Take();
        reader->Execute("BEGIN");
        reader->GetNumber("SELECT next_id FROM job");
        StopReadingLog();
        m_poLogReader = std::move(reader);
        if (!m_poCopier) {
            m_poCopier = std::make_unique<ConnectionC>(m_oOpened.string(), m_strName, m_eMode);
            m_poCopier->Execute("PRAGMA synchronous=OFF");
        }
        TouchLog(); // commits of long ago may be among them
        StatementC copy(*m_poCopier, "PRAGMA wal_checkpoint(PASSIVE)");
        if (copy.Step() && copy.GetInteger(1) > GetLongestLog(m_oPath) && m_poCopier->SyncFile())
            StopReadingLog();
    } catch (const std::exception& error) {
        UTL_LOG(UTL::LL_DEBUG, "Job %s: its log is not in the file: %s\n", m_strName.c_str(), error.what());
    }
}

void FileC::EndLog() noexcept
{
    const std::lock_guard lock(m_oLogMutex);
    if (m_poLogReader && m_poCopier && m_poCopier->SyncFile())
        StopReadingLog();
}

void FileC::StopReadingLog() noexcept
{
    std::unique_ptr<ConnectionC> reader = std::move(m_poLogReader);
    if (!reader)
        return;
    try {
        reader->Execute("COMMIT");
        GiveBack(std::move(reader));
    } catch (const DbErrorC& error) {
        UTL_LOG_EXCEPTION(error.GetKind(), error.GetErrorString()); // it ends with its connection
    }
}

std::vector<std::string> FileC::TakeForeignLogs()
{
    const std::lock_guard lock(ForeignLogsT::Get().mutex);
    return std::exchange(ForeignLogsT::Get().jobs, {});
}

bool FileC::EmptyLog(bool waits)
{
    if (!IsWritable() || IsLeft())
        return true;
    if (waits)
        AwaitCheck(); // it reads
    EndLog();
    const std::lock_guard lock(m_oLogMutex);
    if (m_poLogReader)
        return false;
    TouchLog();
    std::unique_ptr<ConnectionC> connection = Take();
    connection->SetPatient(waits);
    connection->SetDurable(true);
    bool isBusy = false;
    {
        StatementC checkpoint(*connection, "PRAGMA wal_checkpoint(TRUNCATE)");
        isBusy = checkpoint.Step() && checkpoint.GetInteger(0) != 0;
    }
    connection->SetPatient(true);
    GiveBack(std::move(connection));
    return !isBusy;
}

std::uint32_t FileC::StartIds(std::uint32_t next) const
{
    const std::lock_guard lock(m_oMutex);
    return std::max(next, m_uiNextId);
}

void FileC::EndIds(std::uint32_t next)
{
    const std::lock_guard lock(m_oMutex);
    m_uiNextId = std::max(next, m_uiNextId);
}

AccessStatusT FileC::GetMaxAccess() const
{
    const std::lock_guard lock(m_oMutex);
    AccessStatusT access = AS_Closed;
    for (const LinkC* link : m_apoLinks)
        access = std::max(access, link->GetAccess());
    return access;
}

bool FileC::IsListChanged(ConnectionC& connection)
{
    StatementC statement(connection, "SELECT sub_kind || ' ' || name FROM job");
    std::string listed(statement.Step() ? statement.GetText(0) : std::string_view());
    const std::lock_guard lock(m_oMutex);
    return std::exchange(m_strListed, std::move(listed)) != m_strListed;
}

void FileC::Notify(const std::vector<std::pair<unsigned short, unsigned long>>& events)
{
    if (std::any_of(events.begin(), events.end(), [](const auto& event) { return event.first == RK_Job; })) {
        std::unique_ptr<ConnectionC> connection = Take();
        if (IsListChanged(*connection))
            DbConnectionC::GetListSubject().Notify();
        GiveBack(std::move(connection));
    }
    std::vector<std::shared_ptr<OBS::SubjectC>> subjects;
    {
        const std::lock_guard lock(m_oMutex);
        for (const LinkC* link : m_apoLinks)
            subjects.push_back(link->m_poSubject);
    }
    for (const auto& subject : subjects)
        for (const auto& [event, id] : events)
            subject->Notify(event, id);
}
} // namespace ODM
