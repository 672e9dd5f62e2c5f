#include "Jobstore/DbDatabase.h"

#include "Jobstore/DbJob.h"
#include "Jobstore/Kinds.h"
#include "Jobstore/Records.h"
#include "Jobstore/Session.h"
#include "Toolbox/Ids.h"
#include "Toolbox/Log.h"
#include "Unitswap/Unit.h"

#include <array>
#include <filesystem>
#include <set>
#include <sys/stat.h>

namespace fs = std::filesystem;

namespace ODM {
namespace {
constexpr std::size_t MAX_NAME = 64;
constexpr const char* EXTENSION = ".job";
constexpr const char* SECURITY = "SecurityLevel";

bool IsNameCharacter(char c)
{
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '-' || c == '_';
}

// Of a file beside others. Jobs that the instrument makes have simpler names, but people copy and rename them:
// "Site - Copy".
bool IsFileName(const std::string& name)
{
    constexpr std::size_t MAX_FILE_NAME = 240; // with the longest ending
    return !name.empty() && name.size() <= MAX_FILE_NAME && name.front() != '.' && !name.ends_with(EXTENSION) &&
           std::none_of(name.begin(), name.end(), [](unsigned char c) { return c < ' ' || c == '/' || c == '\\'; });
}

std::string ToLower(std::string_view text)
{
    std::string lower(text);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z')
            c = static_cast<char>(c - 'A' + 'a');
    return lower;
}

// Hidden ones are other systems' notes about a file: "._Site.job".
bool IsJobFile(const fs::path& file)
{
    return !file.filename().string().starts_with('.') && ToLower(file.extension().string()) == EXTENSION;
}

// A job may come back from another system as "STREET.JOB": that is its database name then. Beside it there may still be
// a "STREET.job", which is called "STREET".
std::string GetDatabaseName(const fs::path& file)
{
    return file.extension() == EXTENSION ? file.stem().string() : file.filename().string();
}

fs::path FindFile(const fs::path& folder, const std::string& databaseName)
{
    const fs::path file = folder / (databaseName + EXTENSION);
    std::error_code error;
    return IsJobFile(databaseName) && !fs::exists(file, error) ? folder / databaseName : file;
}

std::string ToFileName(std::string_view jobName)
{
    std::string name(jobName.substr(0, MAX_NAME));
    std::replace_if(
        name.begin(), name.end(), [](char c) { return !IsNameCharacter(c); }, '_');
    return name.empty() ? "Job" : name;
}

void RemoveLog(const std::string& path)
{
    std::error_code ignored;
    for (const char* suffix : {"-wal", "-shm"})
        fs::remove(path + suffix, ignored);
}

void ReadJob(ConnectionC& connection, DbRowC::ModeT mode, DbJobC& job)
{
    StatementC statement(connection, GetKind(DK_Job).columns);
    statement.SetInteger(1, 1);
    if (statement.Step())
        DbRowC(mode, job, &statement);
}

// What tells that a job's file and its log have not changed: device, node, size and time of each
using StampT = std::array<long long, 8>;

// Empty while it may change without being seen: the times of a card go by two seconds.
std::optional<StampT> GetStamp(const std::string& path)
{
    constexpr long long SECOND = 1'000'000'000;
    const std::chrono::nanoseconds now = std::chrono::system_clock::now().time_since_epoch();
    StampT stamp{};
    std::size_t place = 0;
    for (const char* suffix : {"", "-wal"}) {
        struct stat status {};
        if (stat((path + suffix).c_str(), &status) != 0)
            continue;
        const long long written = status.st_mtim.tv_sec * SECOND + status.st_mtim.tv_nsec;
        if (written > now.count() - 3 * SECOND)
            return std::nullopt;
        for (const auto value : {static_cast<long long>(status.st_dev), static_cast<long long>(status.st_ino),
                                 static_cast<long long>(status.st_size), written})
            stamp[place++] = value;
    }
    return stamp;
}

// The jobs that nobody has open, as they were read last
struct ListedJobsT {
    std::mutex mutex;
    std::map<std::string, std::pair<StampT, DbConnectionC::EntryT>> jobs;
    static ListedJobsT& Get()
    {
        static ListedJobsT jobs;
        return jobs;
    }
};
} // namespace

void DbConnectionC::SelectStorageType(const char* name)
{
    if (std::string_view(name) != "Korvel_GeoDB4")
        throw DbErrorC(DbErrorC::EK_InvalidArgument, std::string("There is no storage of type '") + name + "'.");
}

void DbConnectionC::Connect(const char* folder, std::function<bool()> isDeviceThere)
{
    std::error_code error;
    if (!fs::is_directory(folder, error))
        throw DbErrorC(DbErrorC::EK_NotFound, std::string("Folder '") + folder + "' does not exist.");
    m_strAddress = folder;
    m_fnIsDeviceThere = std::move(isDeviceThere);
}

std::string DbConnectionC::GetPath(const std::string& databaseName) const
{
    if (!IsFileName(databaseName))
        throw DbErrorC(DbErrorC::EK_InvalidArgument, "'" + databaseName + "' is no name for a job's file.");
    if (m_strAddress.empty())
        throw DbErrorC(DbErrorC::EK_NotFound, "Job '" + databaseName + "': there is no folder to look in.");
    return FindFile(m_strAddress, databaseName);
}

std::string DbConnectionC::ProduceUniqueDatabaseName(std::string_view wish) const
{
    const std::string name = ToFileName(wish);

    std::set<std::string> taken;
    std::error_code error;
    for (const fs::directory_entry& file : fs::directory_iterator(m_strAddress, error))
        taken.insert(ToLower(file.path().stem().string()));
    std::string unique = name;
    for (int i = 1; taken.contains(ToLower(unique)); ++i)
        unique = name + "_" + std::to_string(i);
    return unique;
}

void DbConnectionC::CreateDatabase(DbDatabaseInfoC& info)
{
    const std::string name = info.m_strDatabaseName.empty() ? ProduceUniqueDatabaseName(UTL::ToUtf8(info.m_strJobName))
                                                            : info.m_strDatabaseName;
    const std::string path = GetPath(name);
    std::error_code error;
    if (fs::exists(path, error))
        throw DbErrorC(DbErrorC::EK_Duplicate, "Job '" + name + "' exists.");
    RemoveLog(path); // of a job that was removed by hand: it would be written into the new one
    const double now = Unit::GetMjdNow();
    FileC::Create(path, [&](ConnectionC& connection) {
        StatementC(connection, "INSERT INTO job(id, next_id, name, creator, comment, sub_kind, creation_time, "
                               "averaging_limit_pos, averaging_limit_hgt) VALUES(1, 2, ?, ?, ?, ?, ?, ?, ?)")
            .Bind({UTL::ToUtf8(info.m_strJobName), UTL::ToUtf8(info.m_strCreator), UTL::ToUtf8(info.m_strDescription),
                   static_cast<long long>(info.m_lSubKind), now, DbJobC::LIMIT_POSITION, DbJobC::LIMIT_HEIGHT})
            .Run();
    });
    info.m_strDatabaseName = name;
    info.m_dCreationTime = now;
    GetListSubject().Notify();
}

void DbConnectionC::RemoveDatabase(const DbDatabaseInfoC& info)
{
    const std::string name = FindDatabaseName(info);
    const std::string path = GetPath(name);
    std::error_code error;
    if (!fs::exists(path, error))
        throw DbErrorC(DbErrorC::EK_NotFound, "Job '" + name + "' does not exist.");
    if (FileC::FindOpen(path))
        throw DbErrorC(DbErrorC::EK_Locked, "Job '" + name + "' is in use.");
    fs::remove(path, error);
    if (error)
        throw DbErrorC(error == std::errc::io_error ? DbErrorC::EK_Io : DbErrorC::EK_WriteProtected,
                       "Job '" + name + "' cannot be removed: " + error.message() + ".");
    RemoveLog(path);
    GetListSubject().Notify();
}

std::vector<DbConnectionC::EntryT> DbConnectionC::ListDatabases() const
{
    std::vector<EntryT> entries;
    std::error_code error;
    for (const fs::directory_entry& file : fs::directory_iterator(m_strAddress, error)) {
        if (IsJobFile(file.path()))
            entries.push_back(ReadDatabase(GetDatabaseName(file.path())));
    }
    std::sort(entries.begin(), entries.end(), [](const EntryT& a, const EntryT& b) {
        const int order = UTL::CompareIds(a.info.m_strJobName, b.info.m_strJobName);
        return order != 0 ? order < 0 : a.info.m_strDatabaseName < b.info.m_strDatabaseName;
    });
    return entries;
}

DbConnectionC::EntryT DbConnectionC::ReadDatabase(const std::string& databaseName) const
{
    const std::string path = FindFile(m_strAddress, databaseName);
    const std::optional<StampT> stamp = FileC::FindOpen(path) ? std::nullopt : GetStamp(path);
    ListedJobsT& listed = ListedJobsT::Get();
    if (stamp) {
        const std::lock_guard lock(listed.mutex);
        if (const auto known = listed.jobs.find(path); known != listed.jobs.end() && known->second.first == *stamp)
            return known->second.second;
    }
    EntryT entry;
    entry.info.m_strDatabaseName = databaseName;
    entry.info.m_strJobName = UTL::FromUtf8(databaseName);
    try {
        entry.info.m_eMaxAccessStatus =
            FileC::Peek(path, [&](ConnectionC& connection) { ReadJob(connection, DbRowC::RM_Read, entry.job); });
        entry.info.m_strJobName = entry.job.GetName();
        entry.info.m_strDescription = entry.job.GetComment();
        entry.info.m_strCreator = entry.job.GetCreator();
        entry.info.m_lSubKind = entry.job.GetSubKind();
        entry.info.m_dCreationTime = entry.job.GetCreationTime();
    } catch (const DbErrorC& failure) {
        UTL_LOG_EXCEPTION(failure.GetKind(), failure.GetErrorString());
        return entry;
    }
    if (stamp && entry.info.m_eMaxAccessStatus == AS_Closed) {
        const std::lock_guard lock(listed.mutex);
        listed.jobs.insert_or_assign(path, std::pair(*stamp, entry));
    }
    return entry;
}

// The file that the job's name gave goes first: opening one job does not open all others.
std::string DbConnectionC::FindDatabaseName(const DbDatabaseInfoC& info) const
{
    if (!info.m_strDatabaseName.empty())
        return info.m_strDatabaseName;
    const auto isMeant = [&](const EntryT& entry) {
        return UTL::Compare(entry.info.m_strJobName, info.m_strJobName, true) == 0;
    };
    std::error_code error;
    const std::string likely = ToFileName(UTL::ToUtf8(info.m_strJobName));
    if (fs::exists(fs::path(m_strAddress) / (likely + EXTENSION), error) && isMeant(ReadDatabase(likely)))
        return likely;
    for (const EntryT& entry : ListDatabases())
        if (isMeant(entry))
            return entry.info.m_strDatabaseName;
    throw DbErrorC(DbErrorC::EK_NotFound, "Job '" + UTL::ToUtf8(info.m_strJobName) + "' does not exist.");
}

OBS::SubjectC& DbConnectionC::GetListSubject()
{
    static OBS::SubjectC subject;
    return subject;
}

std::vector<std::string> DbConnectionC::TakeForeignLogs()
{
    return FileC::TakeForeignLogs();
}

OBS::SubjectC& DbConnectionC::GetDamageSubject()
{
    static auto* const subject = new OBS::SubjectC;
    return *subject;
}

DbDatabaseC::DbDatabaseC() : m_poSubject(std::make_shared<OBS::SubjectC>()) {}

DbDatabaseC::~DbDatabaseC()
{
    Close();
}

void DbDatabaseC::Open(const DbDatabaseInfoC& info, long access)
{
    if (!m_poConnection)
        throw DbErrorC(DbErrorC::EK_NotFound,
                       "Job '" + UTL::ToUtf8(info.GetJobName()) + "': there is no folder to look in.");
    Open(m_poConnection->FindDatabaseName(info).c_str(), access);
}

void DbDatabaseC::Open(const char* databaseName, long access)
{
    DbConnectionC* connection = std::exchange(m_poConnection, nullptr);
    if (!connection)
        throw DbErrorC(DbErrorC::EK_NotFound,
                       std::string("Job '") + databaseName + "': there is no folder to look in.");
    const std::shared_ptr<FileC> file = FileC::Open(connection->GetPath(databaseName));
    const AccessStatusT status = access == AS_ReadWrite && file->IsWritable() ? AS_ReadWrite : AS_Read;
    Close();
    m_poLink = std::make_shared<LinkC>(file, status, m_poSubject, connection->m_fnIsDeviceThere);
    m_poConstLink = m_poLink;
    m_strName = databaseName;
    static std::atomic<unsigned long> openings = 0;
    m_ulOpening = ++openings;
    m_aoFormer.emplace(m_ulOpening, m_poLink);
    file->LookForDamage();
}

void DbDatabaseC::Close() noexcept
{
    if (!m_poLink)
        return;
    m_poLink->Close();
    m_poLink.reset();
    m_poConstLink.reset();
    m_strName.clear();
    m_ulOpening = 0;
    m_aoParameters.clear();
}

AccessStatusT DbDatabaseC::GetAccessStatus() const
{
    return m_poLink ? m_poLink->GetAccess() : AS_Closed;
}

bool DbDatabaseC::IsDamaged() const
{
    return m_poLink && m_poLink->GetFile()->IsDamaged();
}

bool DbDatabaseC::IsReplaced() const
{
    return m_poLink && m_poLink->GetFile()->IsOutdated();
}

long long DbDatabaseC::GetFileTime() const
{
    return m_poLink ? m_poLink->GetFile()->GetTime() : 0;
}

bool DbDatabaseC::Has(const DbRefAnyC& record) const
{
    return m_poLink && record.m_poLink && record.m_poLink->IsSameFile(*m_poLink);
}

const std::shared_ptr<const LinkC>& DbDatabaseC::GetLink() const
{
    if (!m_poLink)
        throw DbErrorC(DbErrorC::EK_DatabaseClosed, "The job is closed.");
    return m_poConstLink;
}

DbJobRefC DbDatabaseC::GetJobObject() const
{
    return DbJobRefC(DbRefAnyC(GetLink(), DK_Job, 1));
}

StringC DbDatabaseC::GetSpecificParameter(const char* name) const
{
    const auto found = m_aoParameters.find(std::string_view(name));
    if (found != m_aoParameters.end())
        return found->second;
    return std::string_view(name) == SECURITY ? L"HIGH" : L"";
}

void DbDatabaseC::SetSpecificParameter(const char* name, const StringC& value)
{
    const std::shared_ptr<const LinkC>& link = GetLink();
    if (std::string_view(name) == SECURITY) {
        if (value != L"HIGH" && value != L"LOW")
            throw DbErrorC(DbErrorC::EK_InvalidArgument, "Job '" + m_strName + "': no such security level.");
        const bool wasDurable = link->IsDurable();
        m_poLink->SetDurable(value == L"HIGH");
        if (wasDurable && !link->IsDurable())
            link->GetFile()->EndLog();
        if (link->IsDurable() && !wasDurable) {
            link->GetFile()->Sync();
            link->GetFile()->BringIn();
        }
    }
    m_aoParameters[name] = value;
}

void DbDatabaseC::ContinueFormerRecords(unsigned long opening)
{
    if (m_poLink && opening != m_ulOpening && m_aoFormer.contains(opening))
        m_poLink->Continue(m_aoFormer.extract(opening).mapped());
}

void DbDatabaseC::FlushOutWriteBuffersToFiles()
{
    const std::shared_ptr<FileC> file = GetLink()->GetFile();
    if (SessionC::Get().Find(file.get()))
        throw DbErrorC(DbErrorC::EK_Locked, "Job '" + m_strName + "' is in use by a transaction.");
    if (!file->EmptyLog(true))
        throw DbErrorC(DbErrorC::EK_Locked, "Job '" + m_strName + "' is in use by another task.");
}

void DbDatabaseC::EmptyLog() noexcept
{
    if (!m_poLink)
        return;
    try {
        m_poLink->GetFile()->EmptyLog(false);
    } catch (const DbErrorC& error) {
        UTL_LOG_EXCEPTION(error.GetKind(), error.GetErrorString());
    }
    if (!m_poLink->IsDeviceThere())
        m_poLink->GetFile()->Leave();
}
} // namespace ODM
