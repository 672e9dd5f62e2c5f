// A measured point against a layer of many profiles; the editor with many scanned ones
#include "Applications/WMX/VeltrakTunnel/Methods.h"
#include "Applications/WMX/VeltrakTunnel/Samples/HillTunnel.h"
#include "Applications/WMX/VeltrakTunnel/ScanMethod.h"
#include "Applications/WMX/VeltrakTunnel/Screens.h"
#include "Benchmarks/Instrument.h"
#include "Common/RCL/Test/RoadJob.h"
#include "Common/Veltrak/Projects/ProjectManager.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbPoint.h"
#include "Screenkit/Application.h"
#include "Screenkit/Keys.h"

#include <benchmark/benchmark.h>

using namespace VKT;

namespace {
constexpr VK::DeviceT MEMORY = ABL::AppSystemInfoC::DEV_Internal;
constexpr double PI = std::numbers::pi;

// 500 profiles of 40 arcs
HillTunnelT MakeTunnel()
{
    HillTunnelT tunnel;
    tunnel.profiles.clear();
    for (int number = 0; number < 500; ++number) {
        const double radius = 5 + 0.001 * number;
        const auto at = [=](int corner) {
            return GMP::Point3DC(-radius * std::cos(corner * PI / 40), radius * std::sin(corner * PI / 40));
        };
        for (int i = 0; i < 40; ++i) {
            const auto arc = GMP::MakeRef<GMP::CircularArcC>();
            arc->Create(at(i), at(i + 1), radius, true);
            tunnel.profiles[tunnel.BEGIN + 0.6 * number].push_back(arc);
        }
    }
    return tunnel;
}

// That tunnel with the method, as long as it lives
struct OpenTunnelC {
    explicit OpenTunnelC(long type)
    {
        GUI::HostC::SetDisplay([](const QImage&) {});
        On([=, this] {
            static int s_iRuns = 0;
            const StringC name = L"Tunnel " + std::to_wstring(++s_iRuns);
            session.emplace();
            RCL::RoadJobC job(name, ABL::AppSystemInfoC::GetDatabasePath(MEMORY, 0), JOB_Tunnel);
            job.Change([&] {
                MakeTunnel().Write(job.database);
                return true;
            });
            VK::ProjectInfoC jobs = VK::ProjectInfoC::OfActiveJobs();
            jobs.dataJob = jobs.measJob;
            jobs.designJobs[APPL_Tunnel] = {name, MEMORY};
            VK::ProjectManagerC::Instance()->AddNewProject({{L"Works " + name, MEMORY}, {}, {}}, jobs);
            VK::Configs().SetActiveConfig(APPL_Tunnel);
            VK::Configs().GetActiveConfig()->GetSetoutMethodContainer().SetActiveSetoutMethod(type);
            VK::ProjectManagerC::Instance()->ActivateProject();
            GetTask().GetLayerFromDb();
            GetTask().SetSelectedLine(GetTask().GetSelectedLayer()->GetCentrelineId(), VK::LineT::Middle);
        });
    }

    ~OpenTunnelC()
    {
        On([this] { session.reset(); });
    }

    const RunningInstrumentC instrument;
    std::optional<VK::SessionC> session;
};

void CheckPoint(benchmark::State& state)
{
    const OpenTunnelC open(ST_CheckProfile);
    const HillTunnelT tunnel;
    double chainage = tunnel.BEGIN;
    for (auto _ : state) {
        On([&] {
            GetValues().SetPt3D(VAL::MeasuredPoint, tunnel.GetPlace(chainage += 0.25, 3, 4.5));
            GetMethod().Recalculate();
            if (!GetValues().GetDouble(VAL::ProfileOffset).IsValid())
                state.SkipWithError("The point has no profile offset");
        });
    }
}
BENCHMARK(CheckPoint)->Iterations(1000)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

// Of 100 points each, as one run
void AddScannedProfiles(int first, int count)
{
    ODM::DbDatabaseC* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
    ODM::DbTransactionC transaction;
    transaction.Begin(true, false);
    const ODM::DbApplicationC prototype(L"Scan", ODM::DbApplicationC::AD_Survey, RECORD_Scan);
    const ODM::DbApplicationRefC run = ODM::DbApplicationC::CreateApplication(job, &prototype);
    for (int number = 100 * first; number < 100 * (first + count); ++number) {
        const double chainage = HillTunnelT::BEGIN + number / 100, angle = number % 100 * PI / 100;
        const ODM::DbAbstractPointRefC owner = ODM::DbAbstractPointC::CreateAbstractPoint(job);
        owner->SetPointId(std::to_wstring(number));
        const ODM::DbTechnicalPointRefC point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
        point->SetAbstractPoint(owner);
        point->SetPosition({SDI::LOCAL_GRID, {2000, 3000, 100 + 5 * std::sin(angle)}});
        const ODM::DbPointResultRefC result = ODM::DbPointResultC::CreatePointResult(job);
        result->SetTechnicalPoint(point);
        result->SetApplication(run);
        result->SetRoleName("staked");
        PointsAccessorC record;
        record.AttachPointResult(result.Ptr());
        record.InitDefaults();
        record.DefinedChainage = chainage;
        record.OffsetCentreLine = 5 * std::cos(angle);
        record.CentreLineHeight = 100;
    }
    transaction.Commit();
}

// 0: for the first time; 1: again, after one more profile
void OpenEditor(benchmark::State& state)
{
    const OpenTunnelC open(ST_ScanProfile);
    const auto show = [] {
        On([] { GUI::AppMgntC::ShowController(CreateProfilesEditor()); });
        GUI::HostC::Press({GUI::KEY_ESC});
    };
    On([] { AddScannedProfiles(0, 200); });
    if (state.range(0) == 1) {
        show();
        On([] { AddScannedProfiles(200, 1); });
    }
    for (auto _ : state)
        show();
    On([&] {
        if (std::ssize(dynamic_cast<ScanModelC&>(GetValues()).m_oProfiles.GetProfiles()) != 200 + state.range(0))
            state.SkipWithError("Profiles are missing");
    });
}
BENCHMARK(OpenEditor)->Arg(0)->Arg(1)->Iterations(1)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
} // namespace
