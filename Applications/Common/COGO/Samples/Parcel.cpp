#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Jobs/OpenJob.h"
#include "Common/Samples/Sample.h"

namespace {
constexpr const wchar_t* JOB = L"Sample Parcel";

// A parcel with the corners A to D, and a kerb of radius 50 m through K, L and M. The tangents in K and L meet in V;
// P lies 10 m outside the kerb.
const SMP::SampleC s_oParcel("parcel", [](SMP::CardC& card) {
    card.AddJob(JOB, 0, [](ODM::DbDatabaseC& job) {
        const auto add = [&](const wchar_t* id, double east, double north, double height) {
            SMP::AddControlPoint(job, id, 600000 + east, 4800000 + north, height);
        };
        add(L"K", 150, 0, 100);
        add(L"L", 200, 50, 102);
        add(L"M", 250, 0, 104);
        add(L"V", 150, 50, 101);
        add(L"P", 236, 48, 103);
        add(L"D", 100, -20, 99);
        add(L"C", 20, 90, 103);
        add(L"B", 80, 60, 105);
        add(L"A", 0, 0, 100);
    });
});

const SMP::StepC s_oOpenParcel("open-parcel", [] {
    ODM::DbDatabaseInfoC job;
    job.SetJobName(JOB);
    if (!ABL::AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, job, ABL::AppSystemInfoC::DEV_Card))
        throw std::runtime_error("The job of the sample \"parcel\" cannot be opened.");
});
} // namespace
