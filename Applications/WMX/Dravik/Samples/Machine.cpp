#include "Appframe/Jobs/JobHelper.h"
#include "Common/MessageLink/SearchWindow.h"
#include "Common/Samples/Sample.h"
#include "NimboCore/Sensor/Config.h"

namespace {
template <class Settings>
void Change(const std::function<void(Settings&)>& change)
{
    Settings settings;
    const bool isRead = settings.Get();
    change(settings);
    if (!isRead || !settings.Activate())
        throw std::runtime_error("The settings for machine guidance cannot be made.");
}

// The sample "site" is the control job. A lost prism is searched after a second, to the east; sights are straight.
const SMP::StepC s_oSite("machine-site", [] {
    ODM::DbDatabaseInfoC job;
    job.SetJobName(L"Sample Site");
    if (!ABL::AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_DataJob, job, ABL::AppSystemInfoC::DEV_Card))
        throw std::runtime_error("The job of the sample \"site\" cannot be opened.");
    Change<WPI::PrismSearchConfigC>([](auto& search) {
        search.SetLossOfLockSearchKind(search.SK_Zenscan);
        search.SetLossOfLockPredictionDuration(1);
        MLK::SetWorkingArea(search, {20 * MLK::GON, 120 * MLK::GON, 80 * MLK::GON, 120 * MLK::GON});
    });
    Change<WPI::CorrectionC>([](auto& correction) { correction.SetRefractionMode(false); });
});

// On its pillar, the telescope 1.5 m higher, the circle's zero to the north
const SMP::StepC s_oStation("machine-station", [] {
    Change<WPI::InstrumentSetupC>([](auto& setup) {
        setup.SetStationId(L"PILLAR");
        setup.SetStationPosition({SDI::LOCAL_GRID, {1000, 2000, 100}});
        setup.SetInstrumentHeight(1.5F);
    });
});
} // namespace
