#include "Jobstore/DbFeature.h"
#include "Jobstore/Sqlite.h"
#include "Jobstore/Test/Fixture.h"
#include "Toolbox/Observer.h"

#include <atomic>
#include <csignal>
#include <fcntl.h>
#include <fstream>
#include <random>
#include <set>
#include <sqlite3.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace fs = std::filesystem;

// SQLite's waits for the disk pass through here and are counted.
static std::atomic<int> s_iSyncs;

extern "C" int fdatasync(int file)
{
    ++s_iSyncs;
    return static_cast<int>(syscall(SYS_fdatasync, file));
}

extern "C" int fsync(int file)
{
    ++s_iSyncs;
    return static_cast<int>(syscall(SYS_fsync, file));
}

// What every disk has free; 0: the truth
static unsigned long s_ulFreeBytes = 0;

extern "C" int statvfs(const char* path, struct statvfs* status)
{
    const int file = open(path, O_RDONLY | O_CLOEXEC);
    const int result = fstatvfs(file, status);
    close(file);
    if (s_ulFreeBytes != 0)
        status->f_bavail = s_ulFreeBytes / status->f_frsize;
    return result;
}

namespace ODM {
class StorageTest : public JobTest {
protected:
    fs::path GetPath(const std::string& name) const { return fs::path(m_strFolder) / (name + ".job"); }

    static std::string Read(const fs::path& path)
    {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    static void Write(const fs::path& path, const std::string& bytes)
    {
        std::ofstream(path, std::ios::binary) << bytes;
    }

    // One measured point with its records, as the survey stores it
    static void StoreMeasured(DbDatabaseC& job, int number)
    {
        DbTransactionC transaction;
        transaction.Begin(true, false);
        DbTechnicalPointC* point = AddPoint(job, std::to_wstring(number), number);
        DbWMXMeasurementC* measurement = DbWMXMeasurementC::CreateWMXMeasurement(&job);
        measurement->SetResultTechPoint(point);
        transaction.Checkpoint();
        DbPointResultC::CreatePointResult(&job)->SetTechnicalPoint(point);
        transaction.Commit();
    }

    // The points of a job are 0 … count-1, each with all its records.
    static void ExpectWhole(DbDatabaseC& job, int& count)
    {
        DbTransactionC transaction;
        transaction.Begin(false, true);
        count = 0;
        for (const DbTechnicalPointRefC& point : DbTechnicalPointExtentC(&job).SetupIterator()) {
            ASSERT_EQ(point->GetAbstractPoint()->GetPointId(), std::to_wstring(count));
            ASSERT_EQ(point->GetPosition().GetNorth(), count);
            ASSERT_NE(point->GetWMXMeasurementSet(), nullptr) << count;
            ++count;
        }
        ASSERT_EQ(DbWMXMeasurementExtentC(&job).GetCount(), static_cast<unsigned long>(count));
        ASSERT_EQ(DbPointResultExtentC(&job).GetCount(), static_cast<unsigned long>(count));
        ASSERT_EQ(DbAbstractPointExtentC(&job).GetCount(), static_cast<unsigned long>(count));
    }

    // Runs the action in a process of its own. It answers the process.
    template <class F>
    static pid_t Fork(F action)
    {
        const pid_t child = fork();
        if (child != 0)
            return child;
        int result = 99;
        try {
            result = action();
        } catch (const std::exception& error) {
            std::fprintf(stderr, "child: %s\n", error.what());
        }
        _exit(result);
    }

    static int GetResult(pid_t child)
    {
        int status = 0;
        waitpid(child, &status, 0);
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }
};

// Also a power cut: whatever part of the log had reached the disk before the file, the job opens with whole points
// only.
TEST_F(StorageTest, NoConfirmedPointIsLostWhenTheProgramIsKilled)
{
    constexpr int ROUNDS = 40;
    CreateJob(L"Field");
    std::mt19937 random(4711);
    int confirmed = 0;
    for (int round = 0; round < ROUNDS; ++round) {
        const std::string before = Read(GetPath("Field"));
        int channel[2];
        ASSERT_EQ(pipe(channel), 0);
        const pid_t child = Fork([&] {
            DbDatabaseC job;
            Open(job, "Field");
            for (int number = confirmed;; ++number) {
                StoreMeasured(job, number);
                if (write(channel[1], &number, sizeof(number)) != sizeof(number))
                    return 1;
            }
        });
        close(channel[1]);
        int number = 0;
        ASSERT_EQ(read(channel[0], &number, sizeof(number)), static_cast<ssize_t>(sizeof(number)));
        usleep(random() % 4000);
        kill(child, SIGKILL);
        do
            confirmed = number + 1;
        while (read(channel[0], &number, sizeof(number)) == sizeof(number));
        close(channel[0]);
        EXPECT_EQ(GetResult(child), -1);

        const std::string log = Read(GetPath("Field") += "-wal");
        Write(GetPath("Cut"), before);
        Write(GetPath("Cut") += "-wal", log.substr(0, random() % (log.size() + 1)));
        int count = 0;
        {
            DbDatabaseC cut;
            Open(cut, "Cut");
            ASSERT_NO_FATAL_FAILURE(ExpectWhole(cut, count)) << "round " << round;
        }
        EXPECT_LE(count, confirmed + 1);
        fs::remove(GetPath("Cut"));

        DbDatabaseC job;
        Open(job, "Field");
        ASSERT_NO_FATAL_FAILURE(ExpectWhole(job, count)) << "round " << round;
        ASSERT_GE(count, confirmed) << "round " << round;
        confirmed = count; // the last one may have been stored before its confirmation was sent
    }
}

TEST_F(StorageTest, ACommitWaitsForTheDiskUnlessToldOtherwise)
{
    const auto countSyncs = [](const auto& action) {
        const int before = s_iSyncs;
        action();
        return s_iSyncs - before;
    };
    StorePoint(L"1");
    EXPECT_GT(countSyncs([&] { StorePoint(L"2"); }), 0);
    m_oJob.SetSpecificParameter("SecurityLevel", L"LOW");
    StorePoint(L"first"); // begins the log anew, which takes one
    EXPECT_EQ(countSyncs([&] { StorePoint(L"3"); }), 0);
    EXPECT_GT(countSyncs([&] { m_oJob.SetSpecificParameter("SecurityLevel", L"HIGH"); }), 0);
    EXPECT_GT(countSyncs([&] { StorePoint(L"4"); }), 0);
}

namespace {
// The disk takes these bytes and is full then.
ssize_t WriteToSmallDisk(int file, const void* data, std::size_t size, off_t offset)
{
    static std::size_t free = 300000;
    if (size > free) {
        errno = ENOSPC;
        return -1;
    }
    free -= size;
    return pwrite(file, data, size, offset);
}

// That of the jobs; the one for temporary files has room.
ssize_t WriteToFullDisk(int file, const void* data, std::size_t size, off_t offset)
{
    const fs::path path = fs::read_symlink("/proc/self/fd/" + std::to_string(file));
    if (path.parent_path().filename().string().starts_with("job"))
        return pwrite(file, data, size, offset);
    errno = ENOSPC;
    return -1;
}

ssize_t WriteToPulledCard(int, const void*, std::size_t, off_t)
{
    errno = EIO;
    return -1;
}

// The program is killed when it writes the third page.
ssize_t WriteTwoPages(int file, const void* data, std::size_t size, off_t offset)
{
    static int written = 0;
    if (++written > 2)
        kill(getpid(), SIGKILL);
    return pwrite(file, data, size, offset);
}

// Null: the real disk again
void UseDisk(decltype(&WriteToSmallDisk) write)
{
    sqlite3_vfs* system = sqlite3_vfs_find(nullptr);
    for (const char* name : {"pwrite", "pwrite64"})
        system->xSetSystemCall(system, name, reinterpret_cast<sqlite3_syscall_ptr>(write));
}
} // namespace

TEST_F(StorageTest, AFullDiskIsToldAndLosesNothing)
{
    CreateJob(L"Full");
    EXPECT_EQ(GetResult(Fork([&] {
                  DbDatabaseC job;
                  Open(job, "Full");
                  UseDisk(WriteToSmallDisk);
                  int number = 0;
                  const long error = GetError([&] {
                      for (;; ++number)
                          StoreMeasured(job, number);
                  });
                  int count = 0;
                  ExpectWhole(job, count);
                  return error == DbErrorC::EK_StorageFull && number > 0 && count == number ? 0 : 1;
              })),
              0);
    DbDatabaseC job;
    Open(job, "Full");
    int count = 0;
    ExpectWhole(job, count);
    EXPECT_GT(count, 0);
    StoreMeasured(job, count);
}

// Also when there is no byte left for SQLite's own files
TEST_F(StorageTest, AJobOnAFullDiskCanBeReadAndIsWritableOnceThereIsRoom)
{
    StorePoint(L"1");
    m_oJob.Close();
    UseDisk(WriteToFullDisk);
    Open(m_oJob, "Harbour");
    EXPECT_EQ(GetPointIds(), IdsT{L"1"});
    EXPECT_EQ(GetError([&] { StorePoint(L"2"); }), DbErrorC::EK_StorageFull);
    UseDisk(nullptr);
    EXPECT_TRUE(m_oJob.IsReplaced());
    m_oJob.Close();
    Open(m_oJob, "Harbour");
    StorePoint(L"2");
    EXPECT_EQ(GetPointIds(), (IdsT{L"1", L"2"}));
}

// Twice, as when two cards are changed for each other
TEST_F(StorageTest, RecordsAreGoodAgainWhenTheirFileIsSaidToBeBackAsItWas)
{
    StorePoint(L"1");
    const auto point = [this] {
        DbTransactionC transaction;
        transaction.Begin(false, true);
        return DbAbstractPointExtentC(&m_oJob).SetupIterator().GetElement();
    }();
    for (const bool isSame : {true, true, false}) {
        const auto opening = m_oJob.GetOpening();
        m_oJob.Close();
        EXPECT_FALSE(point.IsInDB());
        Open(m_oJob, "Harbour");
        EXPECT_FALSE(point.IsInDB());
        if (isSame)
            m_oJob.ContinueFormerRecords(opening);
        EXPECT_EQ(point.IsInDB() && m_oJob.Has(point), isSame);
    }
}

TEST_F(StorageTest, TheLogLeavesTheLastSpaceToThePoints)
{
    const auto getLogSize = [&](const char* job, unsigned long freeBytes) {
        CreateJob(UTL::FromUtf8(job));
        DbDatabaseC many;
        Open(many, job);
        s_ulFreeBytes = freeBytes;
        for (int number = 0; number < 60; ++number)
            StoreMeasured(many, number);
        s_ulFreeBytes = 0;
        return fs::file_size(GetPath(job) += "-wal");
    };
    EXPECT_GT(getLogSize("Much", 1 << 30), 500'000U);
    EXPECT_LT(getLogSize("Little", 500'000), 250'000U);
}

TEST_F(StorageTest, AFailingCardIsToldAndTakesPointsAgainOnceItWorks)
{
    StoreMeasured(m_oJob, 0);
    UseDisk(WriteToPulledCard);
    EXPECT_EQ(GetError([&] { StoreMeasured(m_oJob, 1); }), DbErrorC::EK_Io);
    UseDisk(nullptr);

    StoreMeasured(m_oJob, 1);
    m_oJob.Close();
    Open(m_oJob, "Harbour");
    int count = 0;
    ExpectWhole(m_oJob, count);
    EXPECT_EQ(count, 2);
}

TEST_F(StorageTest, AWriteProtectedJobCanBeRead)
{
    StorePoint(L"1");
    const fs::path folder = fs::temp_directory_path() / ("protected" + std::to_string(getpid()));
    fs::create_directory(folder);
    // As a power cut has left it: the point is still in the log.
    for (const char* suffix : {"", "-wal"})
        fs::copy_file(GetPath("Harbour") += suffix, folder / (std::string("Cut.job") + suffix));
    m_oJob.Close();
    fs::copy_file(GetPath("Harbour"), folder / "Whole.job");
    for (const fs::directory_entry& file : fs::directory_iterator(folder))
        fs::permissions(file.path(), fs::perms(0444));
    fs::permissions(folder, fs::perms(0555));
    const std::string before = Read(folder / "Cut.job");

    EXPECT_EQ(GetResult(Fork([&] {
                  if (geteuid() == 0 && setuid(65534) != 0) // nothing is protected from root
                      return 2;
                  m_oConnection.Connect(folder.c_str());
                  for (const char* name : {"Whole", "Cut"}) {
                      DbDatabaseC job;
                      Open(job, name);
                      DbTransactionC transaction;
                      transaction.Begin(true, false);
                      const DbTechnicalPointRefC point = DbTechnicalPointExtentC(&job).SetupIterator().GetElement();
                      if (job.GetAccessStatus() != AS_Read || point->GetAbstractPoint()->GetPointId() != L"1" ||
                          GetError([&] { point->ModifyStatus(1, 0); }) != DbErrorC::EK_WriteProtected)
                          return 3;
                  }
                  DbDatabaseInfoC info;
                  info.SetJobName(L"New");
                  return GetError([&] { m_oConnection.CreateDatabase(info); }) == DbErrorC::EK_WriteProtected ? 0 : 4;
              })),
              0);
    EXPECT_EQ(Read(folder / "Cut.job"), before);
    fs::permissions(folder, fs::perms(0755));
    fs::remove_all(folder);
}

// With what version 1 knew: pegs by their source, a setup's targets by its application
TEST_F(StorageTest, OpensAJobOfTheFirstVersion)
{
    DbTransactionC transaction;
    transaction.Begin();
    const DbApplicationC setup(L"Setup", DbApplicationC::AD_Survey, 10073);
    const DbApplicationRefC target = DbApplicationC::CreateApplication(&m_oJob, &setup);
    const auto add = [&](const StringC& id, double north, long source) {
        DbTechnicalPointC* point = AddPoint(m_oJob, id, north);
        auto position = point->GetPosition();
        position.SetCoordinateSourcePos(source);
        point->SetPosition(position);
        point->SetTimeStamp(north);
        return point;
    };
    add(L"P10", 1, SDI::PositionC::CS_Survey);
    add(L"P10", 2, SDI::PositionC::CS_Stakeout);
    add(L"P9", 3, SDI::PositionC::CS_Survey);
    DbTechnicalPointC* sighted = add(L"P9", 4, SDI::PositionC::CS_SetupResection);
    sighted->SetCreatorApplication(target);
    sighted->ModifyAveragingStatus(1, 0);
    transaction.Commit();
    m_oJob.Close();
    ConnectionC(GetPath("Harbour"), "Harbour", ConnectionC::CM_Write)
        .Execute("DROP INDEX point_result_application; DROP INDEX technical_point_listed; DROP INDEX feature_listed; "
                 "DROP INDEX code_descriptor_listed;"
                 "ALTER TABLE technical_point DROP COLUMN listed_id;"
                 "ALTER TABLE feature DROP COLUMN listed_id; ALTER TABLE code_descriptor DROP COLUMN listed_id;"
                 "CREATE INDEX feature_name ON feature(feature_id);"
                 "CREATE INDEX code_descriptor_code ON code_descriptor(code_id); PRAGMA user_version = 1");
    const std::string old = Read(GetPath("Harbour"));

    const auto expectMains = [&](DbDatabaseC& job) {
        DbTransactionC read;
        read.Begin(false, true);
        std::vector<double> norths;
        for (const DbTechnicalPointRefC& point :
             DbTechnicalPointExtentC(&job).Select(DbTechPointMainFilterC(), {SO_Ascending, 1}))
            norths.push_back(point->GetPosition().GetNorth());
        EXPECT_EQ(norths, (std::vector<double>{3, 1}));
        return !HasFailure();
    };
    Open(m_oJob, "Harbour");
    expectMains(m_oJob);
    StorePoint(L"P11");
    m_oJob.Close();
    EXPECT_NE(Read(GetPath("Harbour")), old);

    // On a card with the switch on lock it stays as it is.
    Write(GetPath("Harbour"), old);
    fs::permissions(GetPath("Harbour"), fs::perms(0444));
    fs::permissions(m_strFolder, fs::perms(0555));
    EXPECT_EQ(GetResult(Fork([&] {
                  if (geteuid() == 0 && setuid(65534) != 0)
                      return 2;
                  DbDatabaseC job;
                  Open(job, "Harbour");
                  return job.GetAccessStatus() == AS_Read && expectMains(job) ? 0 : 3;
              })),
              0);
    fs::permissions(m_strFolder, fs::perms(0755));
    EXPECT_EQ(Read(GetPath("Harbour")), old);
}

TEST_F(StorageTest, AFileThatAToolHasWrittenWithoutALogTakesPointsWhileItIsRead)
{
    StorePoint(L"1");
    m_oJob.Close();
    ConnectionC(GetPath("Harbour"), "Harbour", ConnectionC::CM_Write).Execute("PRAGMA journal_mode=DELETE");
    Open(m_oJob, "Harbour");
    DbTransactionC reader;
    reader.Begin(false, true);
    EXPECT_TRUE(DbAbstractPointExtentC(&m_oJob).SetupIterator().GetElement().IsInDB());
    long error = -1;
    std::thread([&] { error = GetError([&] { StorePoint(L"2"); }); }).join();
    EXPECT_EQ(error, 0);
}

TEST_F(StorageTest, TellsWhatIsWrongWithAFileAndLeavesIt)
{
    StorePoint(L"1");
    m_oJob.Close();
    const std::string good = Read(GetPath("Harbour"));
    const auto change = [&](std::size_t offset, char value) {
        std::string bytes = good;
        bytes[offset] = value;
        return bytes;
    };
    const struct {
        const char* name;
        std::string bytes;
        long error;
    } cases[] = {
        {"Empty", "", DbErrorC::EK_Damaged},
        {"Text", std::string(5000, 'x'), DbErrorC::EK_Damaged},
        {"Short", good.substr(0, good.size() / 2), DbErrorC::EK_Damaged},
        {"Other", change(68, 1), DbErrorC::EK_Damaged},
        {"Newer", change(63, 3), DbErrorC::EK_NewerVersion},
    };
    for (const auto& file : cases) {
        Write(GetPath(file.name), file.bytes);
        DbDatabaseC job;
        EXPECT_EQ(GetError([&] { Open(job, file.name); }), file.error) << file.name;
        EXPECT_EQ(job.GetAccessStatus(), AS_Closed);
        EXPECT_EQ(Read(GetPath(file.name)), file.bytes) << file.name;
    }
    EXPECT_EQ(GetError([&] { Open(m_oJob, "Missing"); }), DbErrorC::EK_NotFound);
    const std::vector<DbConnectionC::EntryT> list = m_oConnection.ListDatabases();
    ASSERT_EQ(list.size(), std::size(cases) + 1);
    EXPECT_EQ(list[0].info.GetJobName(), L"Empty");
}

TEST_F(StorageTest, RefusesWritingAfterCorruptionWasFound)
{
    for (int i = 0; i < 300; ++i)
        StoreMeasured(m_oJob, i);
    m_oJob.Close();
    std::string bytes = Read(GetPath("Harbour"));
    std::fill(bytes.begin() + static_cast<std::ptrdiff_t>(bytes.size() * 3 / 4), bytes.end(), '\x55');
    Write(GetPath("Harbour"), bytes);

    Open(m_oJob, "Harbour");
    int count = 0;
    const auto read = [&] {
        DbTransactionC transaction;
        transaction.Begin(false, true);
        for (const DbWMXMeasurementRefC& measurement : DbWMXMeasurementExtentC(&m_oJob).SetupIterator())
            count += measurement->GetWMXMeasData().IsSlopeDistValid();
        for (const DbPointResultRefC& result : DbPointResultExtentC(&m_oJob).SetupIterator())
            count += result->GetRoleName().empty();
    };
    EXPECT_EQ(GetError(read), DbErrorC::EK_Damaged);
    EXPECT_EQ(GetError([&] { StorePoint(L"x"); }), DbErrorC::EK_Damaged);
}

TEST_F(StorageTest, OpeningFindsDamageThatNoReadMeets)
{
    for (const int points : {3, 15000}) {
        SCOPED_TRACE(points);
        const std::string name = CreateJob(std::to_wstring(points));
        Open(m_oJob, name.c_str());
        DbTransactionC transaction;
        transaction.Begin();
        for (int i = 0; i < points; ++i)
            AddPoint(m_oJob, L"Boundary stone");
        transaction.Commit();
        m_oJob.Close();
        const auto isDamaged = [&] {
            Open(m_oJob, name.c_str());
            m_oJob.FlushOutWriteBuffersToFiles(); // waits for the look through a large file
            return m_oJob.IsDamaged();
        };
        EXPECT_FALSE(isDamaged());
        m_oJob.Close();

        // One letter in the index of the ids: every page is still well formed.
        std::string bytes = Read(GetPath(name));
        {
            ConnectionC file(GetPath(name), name, ConnectionC::CM_Immutable);
            const auto page = file.GetNumber("SELECT rootpage FROM sqlite_schema WHERE name='technical_point_name'");
            bytes.at(bytes.find("Boundary",
                                static_cast<std::size_t>((page - 1) * file.GetNumber("PRAGMA page_size")))) = 'X';
        }
        Write(GetPath(name), bytes);
        EXPECT_TRUE(isDamaged());
        m_oJob.Close();

        Open(m_oJob, name.c_str());
        EXPECT_EQ(GetError([&] { StorePoint(L"x"); }), DbErrorC::EK_Damaged) << "not even at once";
        m_oJob.Close();
    }
}

TEST_F(StorageTest, CorruptionThatASelectionMeetsEndsTheTransaction)
{
    StorePoint(L"1");
    m_oJob.Close();
    std::string bytes = Read(GetPath("Harbour"));
    {
        ConnectionC file(GetPath("Harbour"), "Harbour", ConnectionC::CM_Immutable);
        const auto page = file.GetNumber("SELECT rootpage FROM sqlite_schema WHERE name='feature'");
        bytes[static_cast<std::size_t>((page - 1) * file.GetNumber("PRAGMA page_size"))] = '\x55';
    }
    Open(m_oJob, "Harbour");
    Write(GetPath("Harbour"), bytes);

    DbTransactionC transaction;
    transaction.Begin();
    AddPoint(m_oJob, L"2");
    EXPECT_EQ(GetError([&] { DbFeatureExtentC(&m_oJob).SetupIterator(); }), DbErrorC::EK_Damaged);
    EXPECT_EQ(GetError([&] { transaction.Commit(); }), DbErrorC::EK_Damaged);
    EXPECT_EQ(GetError([&] { StorePoint(L"3"); }), DbErrorC::EK_Damaged);
    EXPECT_EQ(GetPointIds(), IdsT{L"1"});
    m_oJob.Close();
    EXPECT_EQ(Read(GetPath("Harbour")), bytes);
}

TEST_F(StorageTest, ADamagedGeometryIsNotTakenForNone)
{
    DbTransactionC transaction;
    transaction.Begin();
    const DbFeatureRefC feature = DbFeatureC::CreateFeature(&m_oJob);
    transaction.Commit();
    ConnectionC(GetPath("Harbour"), "Harbour", ConnectionC::CM_Write)
        .Execute("INSERT INTO feature_geometry SELECT id, x'0102' FROM feature");

    transaction.Begin(false, true);
    EXPECT_EQ(GetError([&] { feature->GetGeometry(); }), DbErrorC::EK_Damaged);
}

TEST_F(StorageTest, ANewJobGetsNothingFromTheLogOfARemovedOne)
{
    StorePoint(L"old");
    const std::string log = Read(GetPath("Harbour") += "-wal");
    Write(GetPath("Quay") += "-wal", log);

    DbDatabaseInfoC info;
    info.SetDatabaseName("Quay");
    m_oConnection.CreateDatabase(info);
    Open(m_oJob, "Quay");
    EXPECT_EQ(GetPointIds(), IdsT{});
}

TEST_F(StorageTest, AJobOpenForReadingTooCanStillBeChanged)
{
    const DbTechnicalPointRefC point = StorePoint(L"1");
    DbDatabaseC reader;
    Open(reader, "Harbour", AS_Read);

    DbTransactionC transaction;
    transaction.Begin();
    const DbTechnicalPointRefC seen = DbTechnicalPointExtentC(&reader).SetupIterator().GetElement();
    EXPECT_EQ(GetError([&] { seen->GetAbstractPoint()->SetPointId(L"2"); }), DbErrorC::EK_WriteProtected);
    point->GetAbstractPoint()->SetPointId(L"3");
    EXPECT_EQ(seen->GetAbstractPoint()->GetPointId(), L"3");
    transaction.Commit();
    EXPECT_EQ(GetPointIds(), IdsT{L"3"});
}

TEST_F(StorageTest, ASecondWriterIsToldAfterAWhile)
{
    DbTransactionC transaction;
    transaction.Begin();
    AddPoint(m_oJob, L"1");
    long error = 0;
    std::thread([&] { error = GetError([&] { StorePoint(L"2"); }); }).join();
    EXPECT_EQ(error, DbErrorC::EK_Locked);
    transaction.Commit();
    EXPECT_EQ(GetPointIds(), IdsT{L"1"});
}

TEST_F(StorageTest, APulledCardIsToldAndTheJobStaysAsItWas)
{
    StorePoint(L"1");
    const std::string pulled = m_strFolder + " pulled";
    fs::remove_all(pulled);
    DbTransactionC transaction;
    transaction.Begin();
    AddPoint(m_oJob, L"2");
    fs::rename(m_strFolder, pulled);
    EXPECT_EQ(GetError([&] { transaction.Commit(); }), DbErrorC::EK_Removed);
    EXPECT_FALSE(transaction.Is_active());
    fs::rename(pulled, m_strFolder);
    EXPECT_EQ(GetPointIds(), IdsT{L"1"});
}

TEST_F(StorageTest, NamesCannotLeaveTheFolder)
{
    for (const char* name : {"../Harbour", "/etc/passwd", "a/b", "", ".", "Harbour.job", "a\nb"}) {
        DbDatabaseC job;
        EXPECT_EQ(GetError([&] { Open(job, name); }), DbErrorC::EK_InvalidArgument) << name;
        DbDatabaseInfoC info;
        info.SetJobName(L"x");
        info.SetDatabaseName(name);
        if (*name) {
            EXPECT_EQ(GetError([&] { m_oConnection.CreateDatabase(info); }), DbErrorC::EK_InvalidArgument) << name;
        }
    }
    EXPECT_EQ(CreateJob(L"../Harbour"), "___Harbour");
    EXPECT_EQ(CreateJob(L"HARBOUR"), "HARBOUR_1");
    EXPECT_EQ(CreateJob(std::wstring(80, L'n')).size(), 64U);
}

TEST_F(StorageTest, ListsAndRemovesJobs)
{
    int changes = 0;
    OBS::ObserverC observer([&](unsigned short, unsigned long) { ++changes; }, OBS::UM_DIRECT);
    observer.Attach(DbConnectionC::GetListSubject());
    DbDatabaseInfoC info;
    info.SetJobName(L"abutment");
    info.SetCreator(L"M. Ott");
    info.SetSubKind(1);
    m_oConnection.CreateDatabase(info);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(GetError([&] { m_oConnection.CreateDatabase(info); }), DbErrorC::EK_Duplicate);

    DbTransactionC transaction;
    transaction.Begin();
    m_oJob.GetJobObject()->SetComment(L"North side");
    transaction.Commit();
    EXPECT_EQ(changes, 1);
    transaction.Begin();
    m_oJob.GetJobObject()->SetName(L"Zinc works");
    transaction.Commit();
    EXPECT_EQ(changes, 2);

    std::vector<DbConnectionC::EntryT> list = m_oConnection.ListDatabases();
    ASSERT_EQ(list.size(), 2U);
    EXPECT_EQ(list[0].info.GetCreator(), L"M. Ott");
    EXPECT_EQ(list[0].info.GetSubKind(), 1);
    EXPECT_EQ(list[0].info.GetMaxAccessStatus(), AS_Closed);
    EXPECT_EQ(list[1].info.GetJobName(), L"Zinc works");
    EXPECT_EQ(list[1].info.GetMaxAccessStatus(), AS_ReadWrite);
    EXPECT_EQ(list[1].job.GetComment(), L"North side");

    EXPECT_EQ(GetError([&] { m_oConnection.RemoveDatabase(list[1].info); }), DbErrorC::EK_Locked);
    m_oConnection.RemoveDatabase(info);
    EXPECT_EQ(m_oConnection.ListDatabases().size(), 1U);
}

// Copied to another system and back; the original may still be there.
TEST_F(StorageTest, AJobMayComeBackInCapitals)
{
    DbDatabaseInfoC info;
    info.SetJobName(L"Street");
    info.SetDatabaseName("STREET");
    m_oConnection.CreateDatabase(info);
    const fs::path folder = m_strFolder;
    fs::copy(folder / "STREET.job", folder / "STREET.JOB");
    fs::copy(folder / "STREET.job", folder / "Site.Job");
    Write(folder / "._STREET.job", "what that system notes about the file");
    std::set<std::string> names;
    for (const auto& entry : m_oConnection.ListDatabases()) {
        DbDatabaseC job;
        job.UseConnection(&m_oConnection);
        job.Open(entry.info);
        DbTransactionC transaction;
        transaction.Begin();
        job.GetJobObject()->SetComment(UTL::FromUtf8(entry.info.GetDatabaseName()));
        transaction.Commit();
    }
    for (const auto& entry : m_oConnection.ListDatabases()) {
        EXPECT_EQ(UTL::ToUtf8(entry.job.GetComment()), entry.info.GetDatabaseName());
        names.insert(entry.info.GetDatabaseName());
    }
    EXPECT_EQ(names, (std::set<std::string>{"Harbour", "STREET", "STREET.JOB", "Site.Job"}));
    info.SetDatabaseName("STREET.JOB");
    m_oConnection.RemoveDatabase(info);
    EXPECT_TRUE(fs::exists(folder / "STREET.job"));
    EXPECT_FALSE(fs::exists(folder / "STREET.JOB"));
}

// Each was written some time ago.
TEST_F(StorageTest, ListsWhatHasChangedSinceTheLastList)
{
    m_oJob.Close();
    const auto list = [this] {
        StringC names;
        for (const auto& entry : m_oConnection.ListDatabases())
            names += entry.info.GetJobName() + L";";
        return names;
    };
    const auto put = [this](const std::string& from, const char* to, std::chrono::minutes age) {
        Write(GetPath(to), from);
        fs::last_write_time(GetPath(to), fs::file_time_type::clock::now() - age);
    };
    CreateJob(L"Quay");
    const std::string harbour = Read(GetPath("Harbour")), quay = Read(GetPath("Quay"));
    ASSERT_EQ(harbour.size(), quay.size());
    put(harbour, "Site", std::chrono::minutes(9));
    EXPECT_EQ(list(), L"Harbour;Harbour;Quay;");
    put(quay, "Site", std::chrono::minutes(8));
    EXPECT_EQ(list(), L"Harbour;Quay;Quay;");
    EXPECT_EQ(list(), L"Harbour;Quay;Quay;");

    // Through a database that is open: not by the file's time
    DbDatabaseC job;
    Open(job, "Site");
    DbTransactionC transaction;
    transaction.Begin();
    job.GetJobObject()->SetName(L"Lock");
    transaction.Commit();
    EXPECT_EQ(list(), L"Harbour;Lock;Quay;");
    job.Close();
    EXPECT_EQ(list(), L"Harbour;Lock;Quay;");
    fs::remove(GetPath("Site"));
    EXPECT_EQ(list(), L"Harbour;Quay;");
}

// A list leaves alone what only its opening may change.
TEST_F(StorageTest, AListRecoversNoJob)
{
    StorePoint(L"1");
    for (const char* suffix : {"", "-wal"})
        fs::copy_file(GetPath("Harbour") += suffix, GetPath("Cut") += suffix);
    const std::string log = Read(GetPath("Cut") += "-wal");
    ASSERT_FALSE(log.empty());
    EXPECT_EQ(m_oConnection.ListDatabases().size(), 2U);
    EXPECT_EQ(Read(GetPath("Cut") += "-wal"), log);
    DbDatabaseC job;
    Open(job, "Cut");
    EXPECT_EQ(DbTechnicalPointExtentC(&job).GetCount(), 1U);
}

// A copy of the file alone, made between any two stores, also of a job that never comes to rest
TEST_F(StorageTest, TheFileAloneHoldsEveryConfirmedPoint)
{
    DbDatabaseC reader;
    Open(reader, "Harbour", AS_Read);
    constexpr int POINTS = 400; // the log begins anew meanwhile
    for (int number = 0; number < POINTS; ++number) {
        StoreMeasured(m_oJob, number);
        if (number % 37 != 0 && number + 1 != POINTS)
            continue;
        fs::copy_file(GetPath("Harbour"), GetPath("Copy"), fs::copy_options::overwrite_existing);
        DbDatabaseC copy;
        Open(copy, "Copy");
        int count = 0;
        ASSERT_NO_FATAL_FAILURE(ExpectWhole(copy, count)) << number;
        ASSERT_EQ(count, number + 1);
    }
    EXPECT_LT(fs::file_size(GetPath("Harbour") += "-wal"), 8u << 20);
    m_oJob.EmptyLog();
    EXPECT_EQ(fs::file_size(GetPath("Harbour") += "-wal"), 0u);
}

// The program was killed, the job's file taken away, changed elsewhere and put back.
TEST_F(StorageTest, ALogThatBelongsToAnotherFileIsSetAside)
{
    StorePoint(L"1");
    const std::string log = Read(GetPath("Harbour") += "-wal");
    const std::string file = Read(GetPath("Harbour"));
    StorePoint(L"edited");
    m_oJob.Close();
    const std::string edited = Read(GetPath("Harbour"));
    const auto lay = [&](const std::string& content, std::chrono::seconds younger) {
        const fs::path logPath = GetPath("Field") += "-wal";
        Write(GetPath("Field"), content);
        Write(logPath, log);
        fs::last_write_time(logPath, fs::file_time_type::clock::now() - std::chrono::hours(2));
        fs::last_write_time(GetPath("Field"), fs::last_write_time(logPath) + younger);
        Open(m_oJob, "Field");
        const auto ids = GetPointIds();
        m_oJob.Close();
        return ids;
    };
    DbConnectionC::TakeForeignLogs();
    EXPECT_EQ(lay(file, std::chrono::seconds(1)), IdsT{L"1"}) << "its own log";
    EXPECT_TRUE(DbConnectionC::TakeForeignLogs().empty());
    // Edited after the last store, or before it: a copy may keep its own time.
    for (const auto younger : {std::chrono::minutes(1), std::chrono::minutes(-1)}) {
        EXPECT_EQ(lay(edited, younger), (IdsT{L"1", L"edited"})) << younger.count();
        EXPECT_EQ(DbConnectionC::TakeForeignLogs(), std::vector<std::string>{"Field"});
        EXPECT_EQ(Read(GetPath("Field") += "-log.aside"), log);
    }
}

// Long after the last store
TEST_F(StorageTest, ARunThatIsKilledWhileItBringsInItsLogFindsItAgain)
{
    const struct {
        const char* name;
        std::function<void(DbDatabaseC&)> action;
    } cases[] = {
        {"Closing", [](DbDatabaseC& job) { job.Close(); }},
        {"Emptying", [](DbDatabaseC& job) { job.EmptyLog(); }},
        {"Securing", [](DbDatabaseC& job) { job.SetSpecificParameter("SecurityLevel", L"HIGH"); }},
    };
    constexpr int POINTS = 30;
    DbConnectionC::TakeForeignLogs();
    for (const auto& kill : cases) {
        CreateJob(UTL::FromUtf8(kill.name));
        const fs::path file = GetPath(kill.name);
        const fs::path log = fs::path(file) += "-wal";
        EXPECT_EQ(GetResult(Fork([&] {
                      DbDatabaseC job;
                      Open(job, kill.name);
                      job.SetSpecificParameter("SecurityLevel", L"LOW");
                      for (int number = 0; number < POINTS; ++number)
                          StoreMeasured(job, number);
                      for (const fs::path& path : {file, log})
                          fs::last_write_time(path, fs::file_time_type::clock::now() - std::chrono::hours(1));
                      UseDisk(WriteTwoPages);
                      kill.action(job);
                      return 0;
                  })),
                  -1)
            << kill.name;
        DbDatabaseC job;
        Open(job, kill.name);
        int count = 0;
        ASSERT_NO_FATAL_FAILURE(ExpectWhole(job, count)) << kill.name;
        EXPECT_EQ(count, POINTS) << kill.name;
    }
    EXPECT_TRUE(DbConnectionC::TakeForeignLogs().empty());
}

// The office needs it for itself, and may leave its program open.
TEST_F(StorageTest, AFileWhoseDeviceIsOutBelongsToTheOffice)
{
    bool isThere = true;
    DbConnectionC card;
    card.Connect(m_strFolder.c_str(), [&] { return isThere; });
    CreateJob(L"Field");
    DbDatabaseC job;
    job.UseConnection(&card);
    job.Open("Field");
    StoreMeasured(job, 0);
    isThere = false;
    job.EmptyLog();
    const auto change = [&](const std::string& sql) {
        return GetResult(Fork([&] {
            sqlite3* office = nullptr;
            return sqlite3_open(GetPath("Field").c_str(), &office) ||
                   sqlite3_exec(office, sql.c_str(), nullptr, nullptr, nullptr);
        }));
    };
    int count = 0;
    for (const char* const comment : {"first", "second"}) {
        ExpectWhole(job, count);
        EXPECT_EQ(count, 1);
        EXPECT_EQ(change(std::string("PRAGMA journal_mode=DELETE; UPDATE job SET comment='") + comment + "'"), 0);
    }
    EXPECT_EQ(GetError([&] { StoreMeasured(job, 1); }), DbErrorC::EK_Removed);
    const auto time = job.GetFileTime();
    EXPECT_EQ(change("PRAGMA journal_mode=WAL; UPDATE job SET comment='third'"), 0);
    EXPECT_NE(job.GetFileTime(), time);

    isThere = true;
    EXPECT_TRUE(job.IsReplaced());
    job.UseConnection(&card);
    job.Open("Field");
    StoreMeasured(job, 1);
    ExpectWhole(job, count);
    EXPECT_EQ(count, 2);
    DbTransactionC transaction;
    transaction.Begin(false, true);
    EXPECT_EQ(job.GetJobObject()->GetComment(), L"third");
}

TEST_F(StorageTest, OneFileHoldsEverythingAfterFlushing)
{
    m_oJob.SetSpecificParameter("SecurityLevel", L"LOW");
    StorePoint(L"1");
    m_oJob.SetSpecificParameter("SecurityLevel", L"HIGH");
    m_oJob.FlushOutWriteBuffersToFiles();
    fs::copy_file(GetPath("Harbour"), GetPath("Copy"));
    m_oJob.Close();
    Open(m_oJob, "Copy");
    EXPECT_EQ(GetPointIds(), IdsT{L"1"});
}
} // namespace ODM
