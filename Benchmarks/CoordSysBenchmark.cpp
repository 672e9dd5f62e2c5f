#include "Applications/Common/DetermineCoordSys/Model.h"
#include "Common/PointPairs/ResidualList.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbPoint.h"
#include "Registry/Texts10030.h"
#include "Screenkit/Application.h"
#include "Screenkit/DesktopTask.h"
#include "Screenkit/Host.h"
#include "Screenkit/Keys.h"

#include <benchmark/benchmark.h>
#include <filesystem>

namespace {
constexpr int POINTS = 10000, PAIRS = 500;

DET::FrameT MakeFrame(DET::KindT kind)
{
    CVT::UtmPrjParamC zone;
    zone.SetZoneNumber(32);
    const CVT::ProjectionC utm(L"UTM 32N", zone);
    DET::FrameT frame;
    frame.SetKind(kind + 1);
    frame.SetReferenceEllipsoid(&CVT::WGS84);
    frame.SetProjection(&utm);
    return frame;
}

// The two jobs have every twentieth id in common.
std::unique_ptr<ODM::DbDatabaseC> MakeJob(bool isLocal)
{
    const auto folder = std::filesystem::temp_directory_path() / (isLocal ? "local-benchmark" : "global-benchmark");
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    ODM::DbConnectionC connection;
    connection.Connect(folder.c_str());
    ODM::DbDatabaseInfoC info;
    info.SetJobName(L"Points");
    connection.CreateDatabase(info);
    auto job = std::make_unique<ODM::DbDatabaseC>();
    job->UseConnection(&connection);
    job->Open(info);

    CVT::ConverterC utm;
    utm.InitializeFromTransformationSet(MakeFrame(DET::TWO_STEP));
    ODM::DbTransactionC transaction;
    transaction.Begin();
    for (int i = 0; i < POINTS; ++i) {
        SDI::PositionC position(SDI::WGS84_GEODETIC, {0.83 + i / 101 * 1e-5, 0.16 + i % 101 * 1e-5, 500. + i % 7});
        if (isLocal)
            utm.Convert2LocalGridPosition(position, position);
        position.SetCoordinateClass(SDI::PositionC::CC_Control);
        auto* const owner = ODM::DbAbstractPointC::CreateAbstractPoint(job.get());
        owner->SetPointId((isLocal && i % (POINTS / PAIRS) ? L"L" : L"P") + std::to_wstring(i));
        auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job.get());
        point->SetAbstractPoint(owner);
        point->SetPosition(position);
    }
    transaction.Commit();
    return job;
}

PPR::PairListT Match(DET::KindT kind)
{
    static const auto global = MakeJob(false), local = MakeJob(true);
    PPR::PairListT list;
    DET::MatchPoints(list, MakeFrame(kind), PPR::UseT::PositionAndHeight, global.get(), local.get());
    return list;
}

void MatchFiveHundredOutOfTenThousand(benchmark::State& state)
{
    if (Match(DET::CLASSIC_3D).pairs.size() != PAIRS)
        return state.SkipWithError("pairs are missing");
    for (auto _ : state)
        benchmark::DoNotOptimize(Match(DET::CLASSIC_3D));
}
BENCHMARK(MatchFiveHundredOutOfTenThousand)->Unit(benchmark::kMillisecond);

// Until the list is on the screen
void DetermineAndListResiduals(benchmark::State& state, DET::KindT kind)
{
    namespace T = TXT10030;
    const PPR::ResidualTextsT texts{DET::APPLICATION, T::ResidualsTitle, T::ResidualsHelp, T::SourceColumn,
                                    T::EastColumn,    T::NorthColumn,    T::HeightColumn};
    auto list = Match(kind);
    GUI::DesktopTaskC screen;
    screen.start(BSS::TSK::SM_NORMAL);
    for (auto _ : state) {
        list.pairs = PPR::ToPairs(DET::Determine({.kind = kind}, MakeFrame(kind), list.pairs).system.pairs);
        screen.Call([&] {
            GUI::AppMgntC::ShowController(std::make_unique<PPR::ResidualControllerC>(texts, list, PPR::ResidualsT{}));
            return 0;
        });
        GUI::HostC::WaitIdle();
        if (GUI::HostC::GetScreen().texts.size() < 30)
            state.SkipWithError("the list is not on the screen");
        GUI::HostC::Press({GUI::KEY_F1});
    }
    screen.stop(BSS::TSK::PM_NORMAL);
    screen.waitForStop(BSS::TSK::PM_NORMAL);
}
BENCHMARK_CAPTURE(DetermineAndListResiduals, Classic, DET::CLASSIC_3D)
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(DetermineAndListResiduals, OneStep, DET::ONE_STEP)
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(DetermineAndListResiduals, TwoStep, DET::TWO_STEP)
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime();
} // namespace
