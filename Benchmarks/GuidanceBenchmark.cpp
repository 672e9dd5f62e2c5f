// Machine guidance on the whole instrument, with the machine PC on a pseudo-terminal.
#include "Baselink/Registry.h"
#include "Benchmarks/Instrument.h"
#include "NimboCore/Sensor/Sensor.h"
#include "Screenkit/Keys.h"

#include <benchmark/benchmark.h>
#include <fcntl.h>
#include <malloc.h>
#include <poll.h>
#include <unistd.h>

extern "C" unsigned long Start10140(int, int);

namespace {
using ClockT = std::chrono::steady_clock;

class MachinePcC {
public:
    MachinePcC()
    {
        ::unlockpt(m_iLine);
        BSS::UTI::RegistryC::Instance().SetString("Ports", "Port1", ::ptsname(m_iLine));
    }
    ~MachinePcC() { ::close(m_iLine); }

    // False: none has come for so long
    bool AwaitPosition(int timeOutMs = PATIENCE_MS)
    {
        constexpr std::string_view HEADER("\x08\0\x10\x03\x14", 5);
        char bytes[4096];
        for (pollfd waiting{m_iLine, POLLIN, 0}; m_strHeard.find(HEADER) == m_strHeard.npos;) {
            const auto count = ::poll(&waiting, 1, timeOutMs) > 0 ? ::read(m_iLine, bytes, sizeof bytes) : 0;
            if (count <= 0)
                return false;
            m_strHeard.append(bytes, static_cast<std::size_t>(count));
        }
        m_strHeard.erase(0, m_strHeard.find(HEADER) + HEADER.size());
        return true;
    }

private:
    const int m_iLine = ::posix_openpt(O_RDWR | O_NOCTTY);
    std::string m_strHeard;
};

// Counts the sensor's distances.
class TrackingC : public MachinePcC, RunningInstrumentC {
public:
    TrackingC()
    {
        m_oSensor.Attach(GetSensorSubject());
        On([] { Start10140(0, 0); });
        GUI::HostC::Press({GUI::KEY_F1, GUI::KEY_F1});
    }

    static OBS::SubjectC* GetSensorSubject() { return WPI::Sensor()->GetDistOperation()->GetSubject(); }

    std::atomic<long> distances = 0;
    std::atomic<unsigned short> lastHandle = 0;
    std::atomic<ClockT::time_point> lastTime;

private:
    OBS::ObserverC m_oSensor{[this](unsigned short handle, unsigned long) {
                                 lastTime = ClockT::now();
                                 lastHandle = handle;
                                 ++distances;
                             },
                             OBS::UM_DIRECT};
};

// From the sensor's distance to the frame on the port
void SendsAPosition(benchmark::State& state)
{
    TrackingC tracking;
    std::vector<double> times;
    for (auto _ : state) {
        if (!tracking.AwaitPosition())
            return state.SkipWithError("no position");
        state.SetIterationTime(
            times.emplace_back(std::chrono::duration<double>(ClockT::now() - tracking.lastTime.load()).count()));
    }
    std::ranges::sort(times);
    state.counters["median_ms"] = times[times.size() / 2] * 1000;
    state.counters["longest_ms"] = times.back() * 1000;
}
BENCHMARK(SendsAPosition)->Iterations(300)->Unit(benchmark::kMillisecond)->UseManualTime();

// The distances of an hour in quick motion: the sensor's last one is announced again as soon as it has been sent.
void TracksForAnHour(benchmark::State& state)
{
    TrackingC tracking;
    long heard = 0;
    const auto track = [&](long until) {
        for (; heard < until && tracking.AwaitPosition(); ++heard) {
            if (heard + 1 == tracking.distances)
                tracking.GetSensorSubject()->Notify(tracking.lastHandle, RC_OK);
        }
        const auto heap = mallinfo2();
        return static_cast<double>(heap.uordblks + heap.hblkhd) / 1e6;
    };
    for (auto _ : state) {
        state.counters["early_heap_MB"] = track(3600);
        state.counters["late_heap_MB"] = track(36000);
    }
    const long measured = tracking.distances;
    On([] {}); // what is on its way is sent before the stop
    GUI::HostC::Press({GUI::KEY_ESC});
    while (tracking.AwaitPosition(1000))
        ++heard;
    state.counters["lost"] = static_cast<double>(std::max(0L, measured - heard));
}
BENCHMARK(TracksForAnHour)->Iterations(1)->Unit(benchmark::kSecond)->MeasureProcessCPUTime();
} // namespace
