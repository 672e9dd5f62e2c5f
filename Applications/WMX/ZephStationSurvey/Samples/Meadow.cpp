#include "Appframe/Jobs/CoordSysStore.h"
#include "Appframe/Jobs/JobHelper.h"
#include "Common/Samples/Sample.h"
#include "Jobstore/DbJob.h"

namespace {
constexpr const wchar_t* JOB = L"Sample Meadow";

// For GNSS: an empty job, which its step puts into UTM zone 32 on WGS 84
const SMP::SampleC s_oMeadow("meadow", [](SMP::CardC& card) {
    card.AddJob(JOB, 0, [](ODM::DbDatabaseC& job) {
        job.GetJobObject()->SetAveragingLimitPos(0.05);
        job.GetJobObject()->SetAveragingLimitHgt(0.075);
    });
});

const SMP::StepC s_oOpenMeadow("open-meadow", [] {
    ODM::DbDatabaseInfoC job;
    job.SetJobName(JOB);
    if (!ABL::AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, job, ABL::AppSystemInfoC::DEV_Card))
        throw std::runtime_error("The job of the sample \"meadow\" cannot be opened.");

    ABL::ProvideStandardParts();
    ABL::DeterminedCoordSysT utm{.name = L"UTM 32", .kind = ODM::DbTransformationSetC::TS_Classic3D};
    utm.parts.ellipsoid = ABL::FindCoordSysRecord<ODM::DbEllipsoidC>(L"WGS 1984");
    utm.parts.projection = ABL::FindCoordSysRecord<ODM::DbProjectionC>(L"UTM 32N");
    utm.transformationName = utm.name;
    utm.helmert.SetModelKind(1);
    utm.helmert.SetHeightKind(SDI::CrsC::HK_Ellipsoidal);
    utm.helmert.SetScale(1);
    const auto stored = ABL::StoreCoordSys(utm);
    if (!stored || !ABL::AppSystemInfoC::SetCurrentTransformationSet(*stored, true))
        throw std::runtime_error("The sample \"meadow\" cannot have its coordinate system.");
});
} // namespace
