// The sensor-board layer on the loopback interface; the times include those of the tests' server.
#include "Baselink/Files/PathMap.h"
#include "Sensorik/Caldora/SensorCaldora.h"
#include "Sensorik/Caldora/Test/BoardServer.h"

#include <benchmark/benchmark.h>
#include <malloc.h>

namespace {
using std::chrono::steady_clock;

double SecondsSince(steady_clock::time_point oBegin)
{
    return std::chrono::duration<double>(steady_clock::now() - oBegin).count();
}

struct RigT {
    explicit RigT(bool bWithServer = true)
    {
        const auto oRoot = std::filesystem::temp_directory_path() / "board-benchmark";
        std::filesystem::create_directories(oRoot);
        CDT::FIL::PathMapC::setRoots(oRoot, oRoot / "Card");
        BSS::UTI::RegistryC::Instance().SetFile(oRoot / "settings.ini");
        oServer.Announce(0); // the limit that users have
        if (bWithServer)
            oServer.Start("Instrument(50, 98, 40)");
        oSensor.init(BSS::TSK::SM_NORMAL);
        oSensor.start(BSS::TSK::SM_NORMAL);
    }

    BoardServerC oServer;
    SEN::SensorCaldoraC oSensor;
};

void ReadMeasurement(benchmark::State& oState)
{
    RigT o;
    for (TMC::TMC_INTERFACE_MEASURMENT_DATA oData; auto _ : oState)
        if (o.oSensor.getTmc().getMeasurement(true, 0xFFFF, oData) != RC_OK)
            oState.SkipWithError("not read");
}
BENCHMARK(ReadMeasurement)->Unit(benchmark::kMillisecond)->Iterations(2000);

// The datum is the server's clock, in microseconds.
void NotifyObserver(benchmark::State& oState)
{
    RigT o;
    std::atomic<std::uint32_t> ulDelay = 0;
    OBS::ObserverC oObserver(
        [&](unsigned short, unsigned long ulSent) {
            ulDelay = static_cast<std::uint32_t>(steady_clock::now().time_since_epoch() / std::chrono::microseconds(1) -
                                                 ulSent);
        },
        OBS::UM_DIRECT);
    oObserver.Attach(o.oSensor.getTmc().getMeasSubject());
    for (auto _ : oState) {
        o.oServer("notify('TmcMeasSubject', 1, time.monotonic_ns() // 1000 % 2 ** 32)");
        oState.SetIterationTime(ulDelay * 1e-6);
    }
}
BENCHMARK(NotifyObserver)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(2000);

// Ten records a second, each read by its observer; the heap is compared from the tenth second on.
void StreamTenMinutes(benchmark::State& oState)
{
    RigT o;
    std::atomic<unsigned> uiRead = 0;
    OBS::ObserverC oObserver(
        [&](unsigned short unHandle, unsigned long) {
            TMC::TMC_INTERFACE_MEASURMENT_DATA oData;
            uiRead += o.oSensor.getTmc().getMeasurement(true, unHandle, oData) == RC_OK;
        },
        OBS::UM_DIRECT);
    oObserver.Attach(o.oSensor.getTmc().getMeasSubject());
    o.oSensor.getTmc().startAngle();
    std::this_thread::sleep_for(std::chrono::seconds(10));
    const auto dBefore = static_cast<double>(::mallinfo2().uordblks);
    for (auto _ : oState)
        std::this_thread::sleep_for(std::chrono::minutes(10));
    oState.counters["grown_bytes"] = static_cast<double>(::mallinfo2().uordblks) - dBefore;
    oState.counters["records"] = uiRead.load();
}
BENCHMARK(StreamTenMinutes)->Unit(benchmark::kSecond)->Iterations(1);

void StartWithoutServer(benchmark::State& oState)
{
    for (auto _ : oState)
        RigT o(false);
}
BENCHMARK(StartWithoutServer)->Unit(benchmark::kMillisecond)->Iterations(3);

// 0: the server is killed, 1: it keeps silent.
void TellLoss(benchmark::State& oState)
{
    for (auto _ : oState) {
        RigT o;
        BSS::TSK::SemaphoreC oChanged;
        OBS::ObserverC oObserver(
            [&](unsigned short unEvent, unsigned long) {
                if (unEvent == 2)
                    oChanged.signal();
            },
            OBS::UM_DIRECT);
        oObserver.Attach(o.oSensor.getConnectionSubject());
        const auto oBegin = steady_clock::now();
        if (oState.range(0))
            o.oServer("talking.clear()");
        else
            o.oServer.Kill();
        oChanged.wait();
        oState.SetIterationTime(SecondsSince(oBegin));
    }
}
BENCHMARK(TellLoss)->Arg(0)->Arg(1)->Unit(benchmark::kSecond)->UseManualTime()->Iterations(2);

// As the firmware stops: a last call, then the layer.
void StopWithSilentServer(benchmark::State& oState)
{
    for (auto _ : oState) {
        RigT o;
        o.oServer("talking.clear()");
        const auto oBegin = steady_clock::now();
        o.oSensor.getTmc().stopAngle();
        o.oSensor.stop(BSS::TSK::PM_NORMAL);
        oState.SetIterationTime(SecondsSince(oBegin));
    }
}
BENCHMARK(StopWithSilentServer)->Unit(benchmark::kSecond)->UseManualTime()->Iterations(2);
} // namespace
