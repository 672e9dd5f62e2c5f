#include "Applications/WMX/VeltrakRail/Samples/Branch.h"

#include "Applications/WMX/VeltrakRail/Ids.h"
#include "Common/Samples/Sample.h"
#include "Common/Veltrak/Projects/ProjectManager.h"
#include "Common/Veltrak/Shell/Configuration.h"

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

// The project "Branch Works" with these jobs, as the one used last
const SMP::StepC s_oProject("rail-project", [] {
    constexpr VK::DeviceT CARD = ABL::AppSystemInfoC::DEV_Card;
    const VK::SessionC session;
    VK::ProjectInfoC jobs;
    jobs.dataJob = jobs.measJob = {SURVEY, CARD};
    jobs.designJobs[APPL_Rail] = {TRACK, CARD};
    VK::ProjectManagerC& projects = *VK::ProjectManagerC::Instance();
    if (!projects.AddNewProject({{L"Branch Works", CARD}, {}, {}}, jobs) || !projects.ReadProjectInfo())
        throw std::runtime_error("The project of the sample \"rail\" cannot be made.");
    projects.UpdateLastUsedTime();
});
} // namespace
} // namespace VKR
