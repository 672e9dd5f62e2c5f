#include "Common/Samples/Sample.h"
#include "Common/Veltrak/Projects/ProjectManager.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Jobstore/DbFeature.h"
#include "Shapecalc/TerrainModel.h"

namespace VK {
namespace {
constexpr const wchar_t* JOB = L"Bypass Terrain";

// A plane under the whole sample road that has this height at E 1960 and rises by 1 % to the east
void AddPlane(ODM::DbDatabaseC& job, const StringC& name, double height)
{
    const auto model = GMP::MakeRef<GMP::TerrainModelC>();
    model->SetTriangles(
        {{1910, 950, height - 0.5}, {2410, 950, height + 4.5}, {1910, 1200, height - 0.5}, {2410, 1200, height + 4.5}},
        {{0, 1, 2}, {1, 3, 2}});
    const ODM::DbFeatureRefC feature = ODM::DbFeatureC::CreateFeature(&job);
    feature->SetFeatureId(name);
    feature->SetGeometry(model);
}

const SMP::SampleC s_oTerrain("road-terrain", [](SMP::CardC& card) {
    card.AddJob(JOB, JOB_Dtm, [](ODM::DbDatabaseC& job) {
        AddPlane(job, L"Ground", 98.5);
        AddPlane(job, L"Rock", 96);
    });
});

// Gives it to the project used last.
const SMP::StepC s_oUseTerrain("road-terrain", [] {
    const SessionC session;
    ProjectManagerC& projects = *ProjectManagerC::Instance();
    projects.ReadProjects();
    projects.ReadProjectInfo();
    ProjectInfoC jobs = projects.GetProjectInfo();
    jobs.dtmJob = {JOB, ABL::AppSystemInfoC::DEV_Card};
    if (!projects.UpdateProject(projects.GetDescription(), jobs))
        throw std::runtime_error("There is no project for the sample \"road-terrain\".");
});
} // namespace
} // namespace VK
