// The whole program. Limits: main menu under 1 s after the start, under 200 MB, no processor time to speak of while
// idle, a key to its finished picture under 10 ms at the median while the instrument measures. A screen whose fields
// wait for a point opens as soon in a job of 100,000 points as in one of 2,000.
#include "Applications/Common/SurfacesVolumes/Model.h"
#include "Benchmarks/Instrument.h"
#include "Common/StationBase/Component.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/Sensor.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/Host.h"
#include "Screenkit/Keys.h"

#include <QCoreApplication>
#include <QProcess>
#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>
#include <thread>

using namespace std::chrono_literals;

namespace {
using ClockT = std::chrono::steady_clock;

// The simulator in its main menu, as long as it lives
class ProgramC {
public:
    ProgramC()
    {
        const std::filesystem::path oData = std::getenv("XDG_DATA_HOME");
        const auto oTexts = oData / "korvel-vantaro/wmx6271-simulator/Screenshots/menu.txt";
        std::filesystem::remove(oTexts);
        std::ofstream(oData / "stay.keys") << "expect 10000 Main Menu\nshot menu\n3600000 key 27 0\n";
        m_oProcess.start(QCoreApplication::applicationDirPath() + "/nimbosim",
                         {"AUTOSTART", "MULTINST", "BEEPOFF", "PLAY=" + QString::fromStdString(oData / "stay.keys")});
        const auto oEnd = ClockT::now() + 30s;
        while (!(m_bReady = std::filesystem::exists(oTexts)) && ClockT::now() < oEnd)
            std::this_thread::sleep_for(1ms);
    }
    ~ProgramC()
    {
        m_oProcess.kill();
        m_oProcess.waitForFinished();
    }

    bool IsReady() const { return m_bReady; }

    double GetResidentMegabytes() const
    {
        double dPages = 0;
        std::ifstream(GetFolder() / "statm") >> dPages >> dPages;
        return dPages * static_cast<double>(sysconf(_SC_PAGESIZE)) / 1e6;
    }

    double GetProcessorSeconds() const
    {
        clockid_t iClock;
        timespec oTime{};
        if (clock_getcpuclockid(static_cast<pid_t>(m_oProcess.processId()), &iClock) == 0)
            clock_gettime(iClock, &oTime);
        return static_cast<double>(oTime.tv_sec) + static_cast<double>(oTime.tv_nsec) / 1e9;
    }

private:
    std::filesystem::path GetFolder() const { return "/proc/" + std::to_string(m_oProcess.processId()); }

    QProcess m_oProcess;
    bool m_bReady = false;
};

void StartToMainMenu(benchmark::State& oState)
{
    for (auto _ : oState) {
        const auto oStart = ClockT::now();
        const ProgramC oProgram;
        oState.SetIterationTime(std::chrono::duration<double>(ClockT::now() - oStart).count());
        if (!oProgram.IsReady())
            return oState.SkipWithError("no main menu");
    }
}
BENCHMARK(StartToMainMenu)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(10);

void Idle(benchmark::State& oState)
{
    const ProgramC oProgram;
    if (!oProgram.IsReady())
        return oState.SkipWithError("no main menu");
    std::this_thread::sleep_for(1s);
    const double dBefore = oProgram.GetProcessorSeconds();
    for (auto _ : oState)
        std::this_thread::sleep_for(1s);
    oState.counters["processor_percent"] = {100 * (oProgram.GetProcessorSeconds() - dBefore),
                                            benchmark::Counter::kAvgIterations};
    oState.counters["resident_MB"] = oProgram.GetResidentMegabytes();
}
BENCHMARK(Idle)->Unit(benchmark::kSecond)->Iterations(10);

bool Await(const wchar_t* szText)
{
    return GUI::HostC::WaitFor([=](const auto& oScreen) { return oScreen.Contains(szText); }, 30000) &&
           GUI::HostC::WaitIdle();
}

// Survey is open on a new job and measures one distance after the other.
bool StartTracking()
{
    if (!Await(L"Main Menu"))
        return false;
    GUI::DesktopC::Post([] {
        WPI::MeasConfigC oConfig;
        if (oConfig.Get() && oConfig.SetEDMMode(SDI::WMXMeasDataC::EM_Tracking))
            oConfig.Activate();
    });
    GUI::HostC::Press({'1', GUI::KEY_ENTER, GUI::KEY_F2, 'A', GUI::KEY_F1, GUI::KEY_F1, GUI::KEY_F1});
    if (!Await(L"Survey:"))
        return false;
    GUI::HostC::Press({GUI::KEY_F2});
    return Await(L"10.000") && WPI::Sensor()->IsTrackDistance();
}

void KeyToPictureWhileMeasuring(benchmark::State& oState)
{
    std::thread oFirmware(WBL::StartSystem);
    if (!StartTracking())
        oState.SkipWithError("the instrument does not measure");
    std::vector<double> vecTimes;
    for (auto _ : oState) {
        const auto oStart = ClockT::now();
        GUI::HostC::Press({vecTimes.size() % 2 == 0 ? GUI::KEY_DOWN : GUI::KEY_UP});
        vecTimes.push_back(std::chrono::duration<double>(ClockT::now() - oStart).count());
        oState.SetIterationTime(vecTimes.back());
        std::this_thread::sleep_for(10ms);
    }
    std::ranges::sort(vecTimes);
    if (!vecTimes.empty())
        oState.counters["median_ms"] = 1000 * vecTimes[vecTimes.size() / 2];
    WBL::StopSystem();
    oFirmware.join();
}
BENCHMARK(KeyToPictureWhileMeasuring)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(500);

// From the main menu: what is played before, then the key that is timed and must lead to a screen with that text. The
// last key leaves that, for the program remembers it.
void EmptyFields(benchmark::State& oState, const char* szBefore, unsigned short usKey, const wchar_t* szText,
                 unsigned short usBack)
{
    const RunningInstrumentC oInstrument;
    On([&] {
        std::vector<SUV::PointKeyT> vecPoints;
        SUV::WriteJob([&](ODM::DbDatabaseC& oJob) {
            for (long l = 0; l < oState.range(0); ++l) {
                const StringC strId = L"P" + std::to_wstring(l);
                const double dEast = 500000 + l % 40, dNorth = 5400000 + l / 40;
                vecPoints.push_back(AddMeasuredPoint(oJob, strId, dEast, dNorth, 100).GetUniqueId());
            }
        });
        SUV::SurVolModelC oModel;
        oModel.m_oSurfaces.CreateSurface(L"Yard");
        oModel.GetSurface().AddPoints({vecPoints.begin(), 80}, SUV::KindT::Surface);
        oModel.GetSurface().SetBoundary({vecPoints[0], vecPoints[39], vecPoints[79], vecPoints[40]});
        oModel.Triangulate();
    });
    const auto oKeys = std::filesystem::temp_directory_path() / "empty-fields.keys";
    std::ofstream(oKeys) << szBefore;
    GUI::HostC::Play(oKeys, true);
    while (GUI::HostC::IsPlaying())
        std::this_thread::sleep_for(10ms);
    GUI::HostC::WaitIdle(PATIENCE_MS);
    for (auto _ : oState) {
        const auto oStart = ClockT::now();
        GUI::HostC::Press({usKey});
        if (!Await(szText))
            return oState.SkipWithError(
                ("The keys have led elsewhere. " + GUI::HostC::GetPlayResult().message).c_str());
        oState.SetIterationTime(std::chrono::duration<double>(ClockT::now() - oStart).count());
    }
    GUI::HostC::Press({usBack, GUI::KEY_SHIFT, GUI::KEY_F6});
}

#define EMPTY_FIELDS(NAME, ...)                                                                                        \
    BENCHMARK_CAPTURE(EmptyFields, NAME, __VA_ARGS__)                                                                  \
        ->Arg(2000)                                                                                                    \
        ->Arg(100000)                                                                                                  \
        ->Unit(benchmark::kMillisecond)                                                                                \
        ->Iterations(1)                                                                                                \
        ->UseManualTime()
EMPTY_FIELDS(ShiftRotation, "type 2\ntap COGO\nexpect 9000 Begin\npress F1\nexpect 9000 Menu\ntype 6\npress F6\n",
             GUI::KEY_F6, L"Rotation Point", GUI::KEY_F6);
EMPTY_FIELDS(
    IntersectionByStations,
    "type 2\ntap COGO\nexpect 9000 Begin\npress F1\nexpect 9000 Menu\ntap Intersections\nexpect 9000 Azimuth\n",
    GUI::KEY_LEFT, L"By 2 Stations", GUI::KEY_RIGHT);
EMPTY_FIELDS(ComputeVolume,
             "type 2\nexpect 9000 Programs\npress UP\ntap Volume Calculations\nexpect 9000 Begin\npress F1\n"
             "expect 9000 Menu\n",
             '3', L"Stockpile", GUI::KEY_ESC);
} // namespace
