#pragma once

#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Jobs/OpenJob.h"
#include "Common/Samples/Sample.h"
#include "Common/StationBase/Component.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/DbPoint.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/Host.h"

#include <thread>

inline constexpr long PATIENCE_MS = 60000;

// In the screen thread; returns when that has nothing left to do
inline void On(const std::function<void()>& fn)
{
    GUI::DesktopC::Post(fn);
    GUI::HostC::WaitIdle(PATIENCE_MS);
}

// Inside a transaction
inline ODM::DbTechnicalPointRefC AddMeasuredPoint(ODM::DbDatabaseC& job, const StringC& id, double east, double north,
                                                  double height, const ODM::DbWMXInstrumentSetupRefC& setup = {})
{
    auto point = SMP::AddControlPoint(job, id, east, north, height);
    point->SetCoordinateClass(SDI::PositionC::CC_Measured);
    auto* const measurement = ODM::DbWMXMeasurementC::CreateWMXMeasurement(&job);
    measurement->SetResultTechPoint(point);
    measurement->SetWMXInstrumentSetup(setup);
    return point;
}

// The instrument with a new job and the main menu in front, as long as it lives
class RunningInstrumentC {
public:
    RunningInstrumentC() : m_oFirmware([] { WBL::StartSystem(); })
    {
        GUI::HostC::WaitFor([](const auto& screen) { return screen.title == L"Main Menu"; }, PATIENCE_MS);
        On([] {
            constexpr auto Memory = ABL::AppSystemInfoC::DEV_Internal;
            static long s_lJobs = 0;
            ODM::DbConnectionC connection;
            ABL::ConnectToJobs(connection, Memory);
            ODM::DbDatabaseInfoC job;
            job.SetJobName(L"Job " + std::to_wstring(++s_lJobs));
            connection.CreateDatabase(job);
            ABL::AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, job, Memory);
        });
    }
    ~RunningInstrumentC()
    {
        WBL::StopSystem();
        m_oFirmware.join();
    }
    RunningInstrumentC(const RunningInstrumentC&) = delete;
    RunningInstrumentC& operator=(const RunningInstrumentC&) = delete;

private:
    std::thread m_oFirmware;
};
