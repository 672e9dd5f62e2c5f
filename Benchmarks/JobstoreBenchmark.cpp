// A job of 100,000 measured points: storing, listing, walking. TMPDIR chooses the disk that counts.
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbJob.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/DbTransaction.h"
#include "Toolbox/Ids.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <malloc.h>
#include <sqlite3.h>
#include <thread>
#include <unistd.h>

using namespace ODM;

namespace {
constexpr int POINTS = 100'000;
constexpr int BATCH = 5'000;
constexpr int WALK = 50; // records between two transactions

// Gone when the program ends
const std::filesystem::path& GetFolder()
{
    static const struct FolderT {
        FolderT() { std::filesystem::create_directories(path); }
        ~FolderT() { std::filesystem::remove_all(path); }
        std::filesystem::path path =
            std::filesystem::temp_directory_path() / ("BenchmarkJobs" + std::to_string(getpid()));
    } folder;
    return folder.path;
}

class JobC {
public:
    explicit JobC(const char* name)
    {
        const std::filesystem::path& folder = GetFolder();
        m_oConnection.Connect(folder.c_str());
        for (const char* suffix : {".job", ".job-wal", ".job-shm"})
            std::filesystem::remove(folder / (std::string(name) + suffix));
        DbDatabaseInfoC info;
        info.SetDatabaseName(name);
        m_oConnection.CreateDatabase(info);
        m_oJob.UseConnection(&m_oConnection);
        m_oJob.Open(name);
    }
    DbDatabaseC& Get() { return m_oJob; }

private:
    DbConnectionC m_oConnection;
    DbDatabaseC m_oJob;
};

DbWMXMeasurementC* StoreMeasuredPoint(DbDatabaseC& job, int number)
{
    DbAbstractPointC* abstract = DbAbstractPointC::CreateAbstractPoint(&job);
    abstract->SetPointId(L"P" + std::to_wstring(number * 7919 % POINTS));
    DbTechnicalPointC* point = DbTechnicalPointC::CreateTechnicalPoint(&job);
    point->SetAbstractPoint(abstract);
    SDI::PositionC position(SDI::LOCAL_GRID, {5000.0 + number % 300, 1000.0 + number / 300.0, 100});
    position.SetCoordinateClass(number % 100 ? SDI::PositionC::CC_Measured : SDI::PositionC::CC_Control);
    point->SetPosition(position);
    point->SetTimeStamp(60000 + number / 86400.0);
    DbWMXMeasurementC* measurement = DbWMXMeasurementC::CreateWMXMeasurement(&job);
    SDI::WMXMeasDataC data;
    data.SetHorizontalAngle(number * 1e-4);
    data.SetSlopeDistance(50);
    measurement->SetWMXMeasData(data);
    measurement->SetResultTechPoint(point);
    DbPointResultC* result = DbPointResultC::CreatePointResult(&job);
    result->SetTechnicalPoint(point);
    result->SetRoleName("Survey");
    return measurement;
}

void Fill(DbDatabaseC& job, int batch = BATCH)
{
    for (int number = 0; number < POINTS;) {
        DbTransactionC transaction;
        transaction.Begin(true, false);
        for (const int end = number + batch; number < end; ++number)
            StoreMeasuredPoint(job, number);
        transaction.Commit();
    }
}

DbDatabaseC& GetLargeJob()
{
    static JobC job("Large");
    static const bool filled = (Fill(job.Get()), true);
    benchmark::DoNotOptimize(filled);
    return job.Get();
}

double GetMemory() // MB in use
{
    const struct mallinfo2 heap = mallinfo2();
    return static_cast<double>(heap.uordblks + heap.hblkhd) / 1e6;
}

// Range: points in one transaction
void BM_BulkInsert(benchmark::State& state)
{
    for (auto _ : state) {
        state.PauseTiming();
        JobC job("Bulk");
        state.ResumeTiming();
        Fill(job.Get(), static_cast<int>(state.range(0)));
    }
}
BENCHMARK(BM_BulkInsert)
    ->Arg(BATCH)
    ->Arg(POINTS)
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kSecond)
    ->UseRealTime()
    ->Iterations(3);

// The first screen of a point list, its records included. Range: sort criterion
void BM_FirstPage(benchmark::State& state)
{
    DbDatabaseC& job = GetLargeJob();
    for (auto _ : state) {
        DbTransactionC transaction;
        transaction.Begin(false, true);
        DbTechnicalPointIteratorC it = DbTechnicalPointExtentC(&job).Select(
            DbTechPointStatusFilterC(0, 1) && DbTechPointCoordinateClassFilterC(CCF_Measured | CCF_Control),
            {SO_Descending, state.range(0)});
        for (int row = 0; row < 10; ++row, it.Advance())
            benchmark::DoNotOptimize(it.GetElement()->GetAbstractPoint()->GetPointId().size());
    }
}
BENCHMARK(BM_FirstPage)->Arg(0)->Arg(1)->Arg(2)->Unit(benchmark::kMillisecond);

// Until its first point is read, while the whole file is looked through for damage
void BM_Open(benchmark::State& state)
{
    GetLargeJob().FlushOutWriteBuffersToFiles();
    std::filesystem::copy_file(GetFolder() / "Large.job", GetFolder() / "Closed.job",
                               std::filesystem::copy_options::overwrite_existing);
    DbConnectionC connection;
    connection.Connect(GetFolder().c_str());
    for (auto _ : state) {
        DbDatabaseC job;
        job.UseConnection(&connection);
        job.Open("Closed");
        DbTransactionC transaction;
        transaction.Begin(false, true);
        benchmark::DoNotOptimize(DbTechnicalPointExtentC(&job).SetupIterator().GetElement()->GetTimeStamp());
        transaction.Abort();
        state.PauseTiming();
        job.Close();
        state.ResumeTiming();
    }
}
BENCHMARK(BM_Open)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);

void BM_FindPointById(benchmark::State& state)
{
    DbDatabaseC& job = GetLargeJob();
    for (auto _ : state) {
        DbTransactionC transaction;
        transaction.Begin(false, true);
        const DbTechnicalPointExtentC points(&job);
        benchmark::DoNotOptimize(
            points.Select(DbTechPointIdFilterC(L"P4711") && DbTechPointStatusFilterC(0, 1), {SO_Ascending, 2})
                .GetElement()
                ->GetStatus());
    }
}
BENCHMARK(BM_FindPointById)->Unit(benchmark::kMillisecond);

void BM_Walk(benchmark::State& state)
{
    DbDatabaseC& job = GetLargeJob();
    const double before = GetMemory();
    double most = before;
    for (auto _ : state) {
        DbTransactionC transaction;
        transaction.Begin(false, true);
        double sum = 0;
        int count = 0;
        for (DbTechnicalPointIteratorC it = DbTechnicalPointExtentC(&job).SetupIterator({SO_Ascending, state.range(0)});
             it.Not_done(); it.Advance())
        {
            sum += it.GetElement()->GetPosition().GetNorth();
            if (++count % 10'000 == 0)
                most = std::max(most, GetMemory());
            if (count % WALK == 0) {
                transaction.Commit();
                transaction.Begin(false, true);
            }
        }
        benchmark::DoNotOptimize(sum);
        if (count != POINTS)
            state.SkipWithError("points are missing");
    }
    state.counters["more MB"] = most - before;
}
BENCHMARK(BM_Walk)->Arg(0)->Arg(1)->Arg(2)->Unit(benchmark::kSecond);

// The costliest kind: the first point of a station, which brings setup, corrections and application along
void BM_StoreMeasuredPoint(benchmark::State& state)
{
    DbDatabaseC& job = GetLargeJob();
    int number = 0;
    for (auto _ : state) {
        DbTransactionC transaction;
        transaction.Begin(true, false);
        DbWMXMeasurementC* measurement = StoreMeasuredPoint(job, number++);
        measurement->SetWMXInstrumentSetup(DbWMXInstrumentSetupC::CreateWMXInstrumentSetup(&job));
        measurement->SetWMXCorrection(DbWMXCorrectionC::CreateWMXCorrection(&job));
        measurement->SetWMXCalibration(DbWMXCalibrationC::CreateWMXCalibration(&job));
        measurement->SetApplication(DbApplicationC::CreateApplication(&job));
        transaction.Commit();
    }
}
BENCHMARK(BM_StoreMeasuredPoint)->Unit(benchmark::kMillisecond)->UseRealTime();

// A job whose points are the results of one application, as those of a surface are
class RunC {
public:
    static RunC& Get(long points)
    {
        static std::map<long, std::unique_ptr<RunC>> runs;
        auto& run = runs[points];
        if (!run)
            run.reset(new RunC(points));
        return *run;
    }

    DbDatabaseC& GetJob() { return m_oJob.Get(); }
    const DbApplicationRefC& GetApplication() const { return m_oApplication; }

private:
    explicit RunC(long points) : m_oJob(("Run" + std::to_string(points)).c_str())
    {
        DbTransactionC transaction;
        transaction.Begin(true, false);
        m_oApplication = DbApplicationC::CreateApplication(&GetJob());
        for (int number = 0; number < points; ++number)
            StoreMeasuredPoint(GetJob(), number);
        for (const auto& result : DbPointResultExtentC(&GetJob()).SetupIterator())
            result->SetApplication(m_oApplication);
        transaction.Commit();
    }

    JobC m_oJob;
    DbApplicationRefC m_oApplication;
};

// Each grows as the job does. Range: points
void BM_WalkResultsOfApplication(benchmark::State& state)
{
    RunC& run = RunC::Get(state.range(0));
    for (auto _ : state) {
        DbTransactionC transaction;
        transaction.Begin(false, true);
        long count = 0;
        for (auto it = run.GetApplication()->GetPointResultSet()->SetupIterator(); it.Not_done(); it.Advance())
            ++count;
        if (count != state.range(0))
            state.SkipWithError("results are missing");
    }
}
BENCHMARK(BM_WalkResultsOfApplication)->Arg(1000)->Arg(10'000)->Arg(POINTS)->Unit(benchmark::kMillisecond);

void BM_WalkListOfIds(benchmark::State& state)
{
    const DbTechnicalPointExtentC points(&RunC::Get(state.range(0)).GetJob());
    const DbTechPointUniqueIdFilterC listed(points.GetUniqueIds(DbTechPointStatusFilterC(0, 1)));
    for (auto _ : state) {
        long count = 0;
        for (auto it = points.Select(listed && DbTechPointStatusFilterC(0, 1)); it.Not_done(); it.Advance())
            ++count;
        if (count != state.range(0))
            state.SkipWithError("points are missing");
    }
}
BENCHMARK(BM_WalkListOfIds)->Arg(1000)->Arg(10'000)->Arg(POINTS)->Unit(benchmark::kMillisecond);

// As after the correction of a station
void BM_ChangeAllInInnerTransaction(benchmark::State& state)
{
    DbDatabaseC& job = RunC::Get(state.range(0)).GetJob();
    for (auto _ : state) {
        DbTransactionC outer, inner;
        outer.Begin(true, false);
        inner.Begin(true, false);
        for (const auto& point : DbTechnicalPointExtentC(&job).SetupIterator())
            point->SetTimeStamp(point->GetTimeStamp() + 1);
        inner.Commit();
        outer.Commit();
    }
}
BENCHMARK(BM_ChangeAllInInnerTransaction)
    ->Arg(1000)
    ->Arg(10'000)
    ->Arg(POINTS)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(1);

// As each store asks for them, to make their mean. It should not grow at all.
void BM_FindMeasurementsOfPoint(benchmark::State& state)
{
    const DbTechnicalPointExtentC points(&RunC::Get(state.range(0)).GetJob());
    const auto measured = DbTechPointIdFilterC(L"P7919") && DbTechPointStatusFilterC(0, 1) &&
                          DbTechPointCoordinateClassFilterC(CCF_Measured);
    for (auto _ : state)
        if (!points.Select(measured).Not_done())
            state.SkipWithError("there is no measurement");
}
BENCHMARK(BM_FindMeasurementsOfPoint)->Arg(1000)->Arg(10'000)->Arg(POINTS)->Unit(benchmark::kMillisecond);

// A card with so many jobs
class CardC {
public:
    explicit CardC(long jobs)
    {
        std::filesystem::create_directories(m_oFolder);
        m_oConnection.Connect(m_oFolder.c_str());
        for (long i = 0; i < jobs; ++i) {
            DbDatabaseInfoC info;
            info.SetJobName(L"Job " + std::to_wstring(i));
            m_oConnection.CreateDatabase(info);
        }
        std::this_thread::sleep_for(std::chrono::seconds(4)); // what has just been written may still change unseen
    }
    ~CardC() { std::filesystem::remove_all(m_oFolder); }
    DbConnectionC& Get() { return m_oConnection; }

private:
    const std::filesystem::path m_oFolder = GetFolder() / "Card";
    DbConnectionC m_oConnection;
};

void BM_ListJobsFirst(benchmark::State& state)
{
    CardC card(state.range(0));
    for (auto _ : state)
        benchmark::DoNotOptimize(card.Get().ListDatabases().size());
}
BENCHMARK(BM_ListJobsFirst)->Arg(100)->Arg(500)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(1);

void BM_ListJobsAgain(benchmark::State& state)
{
    CardC card(state.range(0));
    card.Get().ListDatabases();
    for (auto _ : state)
        benchmark::DoNotOptimize(card.Get().ListDatabases().size());
}
BENCHMARK(BM_ListJobsAgain)->Arg(100)->Arg(500)->Unit(benchmark::kMillisecond)->UseRealTime();

// By its name, as the instrument does. It should not grow with the others.
void BM_OpenOneOfManyJobs(benchmark::State& state)
{
    CardC card(state.range(0));
    DbDatabaseInfoC info;
    info.SetJobName(L"Job 50");
    for (auto _ : state) {
        DbDatabaseC job;
        job.UseConnection(&card.Get());
        job.Open(info);
    }
}
BENCHMARK(BM_OpenOneOfManyJobs)->Arg(100)->Arg(500)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(20);

// What the disk and SQLite alone need to store such a point durably in such a job: BM_StoreMeasuredPoint takes at
// most 2.2 times as long.
void BM_BareCommit(benchmark::State& state)
{
    GetLargeJob().FlushOutWriteBuffersToFiles();
    const std::filesystem::path file = GetFolder() / "Bare.db";
    std::filesystem::copy_file(GetFolder() / "Large.job", file, std::filesystem::copy_options::overwrite_existing);
    sqlite3* database = nullptr;
    sqlite3_open(file.c_str(), &database);
    const auto compare = [](void*, int sizeA, const void* a, int sizeB, const void* b) {
        return UTL::CompareIds(std::string_view(static_cast<const char*>(a), static_cast<std::size_t>(sizeA)),
                               std::string_view(static_cast<const char*>(b), static_cast<std::size_t>(sizeB)));
    };
    sqlite3_create_collation(database, "IDS", SQLITE_UTF8, nullptr, compare);
    const auto run = [&](const std::string& sql) {
        if (sqlite3_exec(database, sql.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK)
            state.SkipWithError(sqlite3_errmsg(database));
    };
    run("PRAGMA journal_mode=WAL; PRAGMA synchronous=FULL");
    int id = 10'000'000;
    for (auto _ : state) {
        const std::string first = std::to_string(id++), second = std::to_string(id++);
        const std::string name = "'P" + std::to_string(id * 7919LL % POINTS) + "'";
        run("BEGIN IMMEDIATE; INSERT INTO abstract_point VALUES(" + first + "," + name +
            ",0); INSERT INTO technical_point(id, abstract_id, time_stamp, class, ord1, ord2, ord3, point_id) VALUES(" +
            second + "," + first + ",60000," + "35,1,2,3," + name +
            "); INSERT INTO instrument_setup(data) VALUES(randomblob(200)); INSERT INTO correction(data) VALUES("
            "randomblob(50)); INSERT INTO calibration(data) VALUES(randomblob(50)); INSERT INTO application(name, "
            "domain_kind, appl_type) VALUES('', 1, 1); INSERT INTO measurement(result_point_id, data) VALUES(" +
            second + ",randomblob(200)); INSERT INTO point_result(technical_point_id) VALUES(" + second +
            "); UPDATE job SET next_id=next_id+8; COMMIT");
    }
    sqlite3_close(database);
}
BENCHMARK(BM_BareCommit)->Unit(benchmark::kMillisecond)->UseRealTime();
} // namespace
