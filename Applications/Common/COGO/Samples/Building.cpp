#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Jobs/OpenJob.h"
#include "Common/Samples/Sample.h"

namespace {
constexpr const wchar_t* JOB = L"Sample Building";

void Add(ODM::DbDatabaseC& job, const wchar_t* id, double east, double north, double height)
{
    SMP::AddControlPoint(job, id, 600000 + east, 4800000 + north, height);
}

// A building with the corners 1 to 4 and the centre 5, and K1 to K4 where its corners are to be; K3 is 0.4 m out. The
// second job has points 2 and 3 of its own.
const SMP::SampleC s_oBuilding("building", [](SMP::CardC& card) {
    card.AddJob(JOB, 0, [](ODM::DbDatabaseC& job) {
        Add(job, L"1", 0, 0, 100);
        Add(job, L"2", 40, 0, 101);
        Add(job, L"3", 40, 30, 102);
        Add(job, L"4", 0, 30, 103);
        Add(job, L"5", 20, 15, 104);
        Add(job, L"12", -20, 50, 99);
        Add(job, L"K1", 200, 100, 110);
        Add(job, L"K2", 200.004, 59.988, 111.003);
        Add(job, L"K3", 230.4, 60, 112);
        Add(job, L"K4", 230.007, 100.002, 113);
    });
    card.AddJob(L"Sample Office", 0, [](ODM::DbDatabaseC& job) {
        Add(job, L"2", 150, 180, 90);
        Add(job, L"3", 160, 180, 90);
    });
});

const SMP::StepC s_oOpenBuilding("open-building", [] {
    ODM::DbDatabaseInfoC job;
    job.SetJobName(JOB);
    if (!ABL::AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, job, ABL::AppSystemInfoC::DEV_Card))
        throw std::runtime_error("The job of the sample \"building\" cannot be opened.");
});
} // namespace
