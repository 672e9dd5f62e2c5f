#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Jobs/OpenJob.h"
#include "Common/Samples/Sample.h"

namespace {
constexpr const wchar_t* JOB = L"Sample Yard";

// A heap on an L-shaped yard of 1276 m² with the corners B1 to B7. X1 lies in the notch, and K1 has no height.
const SMP::SampleC s_oYard("yard", [](SMP::CardC& card) {
    card.AddJob(JOB, 0, [](ODM::DbDatabaseC& job) {
        const auto add = [&](const wchar_t* id, double east, double north, double height) {
            SMP::AddControlPoint(job, id, 500000 + east, 5400000 + north, height);
        };
        add(L"B1", 0, 0, 100);
        add(L"B2", 20, 0, 100);
        add(L"B3", 40, 0, 100);
        add(L"B4", 40, 22, 100);
        add(L"B5", 22, 22, 100);
        add(L"B6", 22, 40, 100);
        add(L"B7", 0, 40, 100);
        add(L"H1", 11, 11, 103);
        add(L"H2", 30, 10, 102);
        add(L"H3", 10, 30, 102.5);
        add(L"K1", 5, 20, std::nan(""));
        add(L"X1", 28, 28, 99);
    });
});

const SMP::StepC s_oOpenYard("open-yard", [] {
    ODM::DbDatabaseInfoC job;
    job.SetJobName(JOB);
    if (!ABL::AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, job, ABL::AppSystemInfoC::DEV_Card))
        throw std::runtime_error("The job of the sample \"yard\" cannot be opened.");
});
} // namespace
