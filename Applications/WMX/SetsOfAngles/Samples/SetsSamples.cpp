#include "Appframe/Jobs/JobHelper.h"
#include "Common/Samples/Sample.h"
#include "NimboCore/Sensor/Config.h"

namespace {
// An empty job for sets of angles, and its control points: a pillar and three prisms on a dam.
const SMP::SampleC s_oDam("sets", [](SMP::CardC& card) {
    card.AddJob(L"Dam", 0, [](ODM::DbDatabaseC&) {});
    card.AddJob(L"Dam Control", 0, [](ODM::DbDatabaseC& job) {
        SMP::AddControlPoint(job, L"PILLAR", 1000, 2000, 100);
        SMP::AddControlPoint(job, L"D1", 1062, 2071, 104);
        SMP::AddControlPoint(job, L"D2", 955, 2083, 103);
        SMP::AddControlPoint(job, L"D3", 1009, 2110, 105);
    });
});

void Activate(int usage, const StringC& name)
{
    ABL::JobHelperC job;
    if (!job.Open(name, ABL::AppSystemInfoC::DEV_Card) ||
        !ABL::AppSystemInfoC::SetActiveJob(usage, *job.GetDatabaseInfo(), ABL::AppSystemInfoC::DEV_Card))
        throw std::runtime_error("The jobs of the dam are missing");
}

// The instrument stands on the pillar, and its circle reads azimuths.
const SMP::StepC s_oPillar("sets-pillar", [] {
    Activate(ABL::JobHelperC::JUT_MeasJob, L"Dam");
    Activate(ABL::JobHelperC::JUT_DataJob, L"Dam Control");
    WPI::InstrumentSetupC setup;
    setup.Get();
    setup.SetStationId(L"PILLAR");
    setup.SetStationPosition({SDI::LOCAL_GRID, {2000, 1000, 100}});
    setup.SetInstrumentHeight(0.25F);
    if (!setup.Activate())
        throw std::runtime_error("The station of the dam cannot be set");
});

const SMP::StepC s_oByHand("sets-by-hand", [] {
    WPI::MeasConfigC config;
    if (!config.Get() || !config.SetQTKMode(SDI::WMXMeasDataC::AM_Off) || !config.Activate())
        throw std::runtime_error("Target recognition cannot be switched off");
});
} // namespace
