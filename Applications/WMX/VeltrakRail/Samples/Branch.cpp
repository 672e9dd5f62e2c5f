#include "Applications/WMX/VeltrakRail/Samples/Branch.h"

#include "Applications/WMX/VeltrakRail/Ids.h"
#include "Common/Samples/Sample.h"
#include "Common/Veltrak/Samples/Steps.h"

namespace VKR {
namespace {
constexpr const wchar_t *TRACK = L"Branch Line", *SURVEY = L"Branch Survey";

const SMP::SampleC s_oTrack("rail", [](SMP::CardC& card) {
    card.AddJob(SURVEY, VK::JOB_Points, [](ODM::DbDatabaseC&) {});
    card.AddJob(TRACK, JOB_Rail, [](ODM::DbDatabaseC& job) {
        BranchT().AddLayer(job, L"Two Rails", true, false);
        BranchT().AddLayer(job, L"Axis Only", false, false);
        BranchT().AddLayer(job, L"With Route", true, true);
    });
});

const SMP::StepC s_oProject("rail-project", [] {
    VK::AddSampleProject(L"Branch Works", {SURVEY, ABL::AppSystemInfoC::DEV_Card}, APPL_Rail, TRACK);
});
} // namespace
} // namespace VKR
