// A scan of 10,000 points on the whole instrument, its sensors as fast as they go. Run it with the data in memory
// (TMPDIR=/dev/shm) to leave out the disk.
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Applications/WMX/RefPlane/ScanGrid.h"
#include "Applications/WMX/RefPlane/Screens.h"
#include "Baselink/Registry.h"
#include "Benchmarks/Instrument.h"
#include "Common/Samples/Sample.h"
#include "Screenkit/Application.h"
#include "Screenkit/Keys.h"
#include "Sensorik/Nimbo/Field/Scene.h"

#include <benchmark/benchmark.h>
#include <future>
#include <stdexcept>

namespace {
using namespace REP;

double GetThreadMs()
{
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return double(now.tv_sec) * 1e3 + double(now.tv_nsec) / 1e6;
}

// A wall 10 m north of the station
void LoadWall(RefPlaneModelC& model)
{
    const auto add = [&](const StringC& id, const VecT& place) {
        ABL::TransactionManagerC::RunWrite([&] {
            SMP::AddControlPoint(model.GetJob(), id, place.x, place.y, place.z);
            return true;
        });
        return ABL::DBCommonFunctionsC::GetMain(id, &model.GetJob());
    };
    model.Open();
    PlaneDefinitionT wall;
    wall.name = L"Wall";
    wall.sidePoint = add(L"S", {});
    wall.AddPoint(add(L"A", {0, 10, 0}));
    wall.AddPoint(add(L"B", {10, 10, 0}));
    wall.StoreAsFeature(model.GetJob());
    model.LoadPlane(wall.feature);
    if (const std::string refusal = SEN::ChangeScene("wall 0 100 10"); !refusal.empty())
        throw std::runtime_error(refusal);
}

// Processor time of the screen thread for a point, over the first and the last 200. 1: with the view onto the plane
// open
void ScansAWall(benchmark::State& state)
{
    constexpr std::size_t POINTS = 10000, SPAN = 200;
    BSS::UTI::RegistryC::Instance().SetDword("Settings", "Pace", 100);
    const RunningInstrumentC instrument;
    UTL::RefPtrC<RefPlaneModelC> model;
    std::optional<OBS::ObserverC> observer;
    std::vector<double> times;
    std::promise<void> done;
    const auto onStored = [&](unsigned short, unsigned long) {
        times.push_back(GetThreadMs());
        if (times.size() == POINTS)
            done.set_value();
    };
    for (auto _ : state) {
        On([&] {
            model = UTL::MakeRef<RefPlaneModelC>();
            LoadWall(*model);
            observer.emplace(onStored, OBS::UM_IMMEDIATE).Attach(model->GetPointRefSubject());
            GUI::AppMgntC::ShowController(MakeScanScreen(*model, {{-10, 0, 0}, {9.8, 0, 9.9}, 0.2, 0.1}));
        });
        if (state.range(0))
            GUI::HostC::Press({GUI::KEY_F6, GUI::KEY_SHIFT, GUI::KEY_F1});
        done.get_future().wait();
    }
    GUI::HostC::Press({GUI::KEY_F1});
    On([&] {
        observer.reset();
        model = nullptr;
    });
    state.counters["first_ms"] = (times[SPAN] - times[0]) / SPAN;
    state.counters["last_ms"] = (times.back() - times[POINTS - 1 - SPAN]) / SPAN;
}
BENCHMARK(ScansAWall)->Arg(0)->Arg(1)->Iterations(1)->Unit(benchmark::kSecond)->UseRealTime();
} // namespace
