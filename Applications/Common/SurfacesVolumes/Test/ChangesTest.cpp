#include "Applications/Common/SurfacesVolumes/Model.h"
#include "Applications/Common/SurfacesVolumes/Records.h"
#include "Common/StationBase/Test/PlanChanges.h"

namespace {
using namespace PlanChanges;

class SurfaceChanges : public PlanChangesC {};

TEST_P(SurfaceChanges, AreFollowed)
{
    TestAll(GetProgram());
}

// Over K1 to K4 and the origin. Another file has another surface under its number.
void WriteHeap(ODM::DbDatabaseC& job, bool isThere)
{
    for (const auto& record : ODM::DbApplicationExtentC(&job).Select(ODM::DbApplTypeFilterC(SUV::SURFACE_TYPE)))
        ODM::DbApplicationRefC(record).DeleteObject();
    SUV::SurfaceC::Create(job, L"OTHER");
    if (!isThere)
        return;
    const auto heap = SUV::SurfaceC::Create(job, L"HEAP").GetApplication(job);
    DeletePoint(job, L"O");
    SMP::AddControlPoint(job, L"O", 0, 0, 1);
    for (const auto* const id : {L"K1", L"K2", L"K3", L"K4", L"O"}) {
        auto& point = *ODM::DbPointResultC::CreatePointResult(&job);
        point.SetApplication(heap);
        point.SetTechnicalPoint(FindPoint(job, id));
        point.SetRoleName(SUV::ROLE_SURFACE);
    }
    heap->ModifyLinkedObjectStatus(ODM::DbApplicationC::LO_PointResults, 0);
    SUV::SurfaceAppResultsAccessorC(*heap).NoTotalPoints = 5;
    SUV::SurfaceAppResultsAccessorC(*heap).NoSurfacePoints = 5;
}

const WorkT WORKS[] = {
    {.name = "TriangulationResults",
     .program = SUV::APPLICATION,
     .keys = "expect 20000 Volume Calculations Begin\npress F1\nexpect 20000 Volume Calculations Menu\n"
             "tap Triangulate Surface\nexpect 20000 HEAP\npress F1\nexpect 20000 Boundary Definition\npress F1\n"
             "expect 20000 Triangulation Results",
     .label = L"Area",
     .source = L"HEAP",
     .choice = L"Volume Calculations Menu",
     .write = WriteHeap},
};
INSTANTIATE_TEST_SUITE_P(Under, SurfaceChanges, testing::ValuesIn(WORKS),
                         [](const auto& info) { return info.param.name; });
} // namespace
