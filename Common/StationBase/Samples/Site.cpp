#include "Appframe/Jobs/JobHelper.h"
#include "Common/Samples/Sample.h"

namespace {
constexpr const wchar_t* JOB = L"Sample Site";

// A pillar with three control points around it, for setups and for staking
const SMP::SampleC s_oSite("site", [](SMP::CardC& card) {
    card.AddJob(JOB, 0, [](ODM::DbDatabaseC& job) {
        SMP::AddControlPoint(job, L"PILLAR", 2000, 1000, 100);
        SMP::AddControlPoint(job, L"CP1", 2000, 1080, 101.5);
        SMP::AddControlPoint(job, L"CP2", 2060, 955, 99.2);
        SMP::AddControlPoint(job, L"CP3", 1944, 967, 102.4);
    });
});

const SMP::StepC s_oOpenSite("open-site", [] {
    ODM::DbDatabaseInfoC job;
    job.SetJobName(JOB);
    if (!ABL::AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, job, ABL::AppSystemInfoC::DEV_Card))
        throw std::runtime_error("The job of the sample \"site\" cannot be opened.");
});
} // namespace
