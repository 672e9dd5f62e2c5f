#include "Appframe/Jobs/JobHelper.h"
#include "Common/Samples/Sample.h"
#include "Jobstore/DbFeature.h"
#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Polycurve.h"

namespace {
constexpr const wchar_t* JOB = L"Sample House";

// 30 m to the east, then a quarter circle to the right
void AddKerb(ODM::DbDatabaseC& job)
{
    const auto grid = UTL::MakeRef<GMP::UnknownCoordinateSystemC>(3, 1, 2);
    const auto kerb = UTL::MakeRef<GMP::Polyline2DC>(grid);
    GMP::CircularArcC bend;
    bend.Create({10, 35}, {25, 20}, 15, true);
    kerb->AddSegment(GMP::LineC({-20, 35}, {10, 35}));
    kerb->AddSegment(bend);
    auto* const feature = ODM::DbFeatureC::CreateFeature(&job);
    feature->SetFeatureId(L"KERB");
    feature->SetGeometry(kerb);
}

// For a station at the origin: the front of a house from A to B, a bay round through C, and a kerb in a job of its own
const SMP::SampleC s_oHouse("house", [](SMP::CardC& card) {
    card.AddJob(JOB, 0, [](ODM::DbDatabaseC& job) {
        SMP::AddControlPoint(job, L"A", -20, 20, 0.5);
        SMP::AddControlPoint(job, L"B", 20, 20, 1.3);
        SMP::AddControlPoint(job, L"C", 0, 30, 0.9);
    });
    card.AddJob(L"Sample Kerbs", 0, AddKerb);
});

const SMP::StepC s_oOpenHouse("open-house", [] {
    ODM::DbDatabaseInfoC job;
    job.SetJobName(JOB);
    for (const int usage : {ABL::JobHelperC::JUT_MeasJob, ABL::JobHelperC::JUT_DataJob})
        if (!ABL::AppSystemInfoC::SetActiveJob(usage, job, ABL::AppSystemInfoC::DEV_Card))
            throw std::runtime_error("The job of the sample \"house\" cannot be opened.");
});
} // namespace
