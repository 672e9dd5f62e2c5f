#include "Appframe/Jobs/JobHelper.h"
#include "Common/Samples/Sample.h"

namespace {
// An empty job for a traverse, and its control points: from A, oriented to R, to E, from where F is seen.
const SMP::SampleC s_oTraverse("traverse", [](SMP::CardC& card) {
    card.AddJob(L"Valley", 0, [](ODM::DbDatabaseC&) {});
    card.AddJob(L"Valley Control", 0, [](ODM::DbDatabaseC& job) {
        SMP::AddControlPoint(job, L"A", 1000, 2000, 100);
        SMP::AddControlPoint(job, L"E", 1210, 1930, 103);
        SMP::AddControlPoint(job, L"F", 1290, 1990, 106);
        SMP::AddControlPoint(job, L"R", 940, 2080, 102);
    });
});

void Activate(int usage, const StringC& name)
{
    ABL::JobHelperC job;
    if (!job.Open(name, ABL::AppSystemInfoC::DEV_Card) ||
        !ABL::AppSystemInfoC::SetActiveJob(usage, *job.GetDatabaseInfo(), ABL::AppSystemInfoC::DEV_Card))
        throw std::runtime_error("The jobs of the traverse are missing");
}

const SMP::StepC s_oJobs("traverse-jobs", [] {
    Activate(ABL::JobHelperC::JUT_MeasJob, L"Valley");
    Activate(ABL::JobHelperC::JUT_DataJob, L"Valley Control");
});
} // namespace
