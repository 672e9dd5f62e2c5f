#include "Applications/WMX/RefPlane/Definition.h"
#include "Common/StationBase/Test/PlanChanges.h"

namespace {
using namespace PlanChanges;

class RefPlaneChanges : public PlanChangesC {};

TEST_P(RefPlaneChanges, AreFollowed)
{
    TestAll(GetProgram());
}

// Upright through K1 and K2, seen from the far side
void WriteWall(ODM::DbDatabaseC& job, bool isThere)
{
    REP::PlaneDefinitionT wall;
    wall.name = L"WALL";
    for (const auto* const id : {L"K1", L"K2"})
        wall.AddPoint(FindPoint(job, id));
    wall.sidePoint = FindPoint(job, L"K3");
    if (isThere) {
        EXPECT_TRUE(wall.StoreAsFeature(job));
    }
}

const WorkT WORKS[] = {
    {.name = "MeasureToPlane",
     .program = CMD::ReferencePlane,
     .keys = "expect 20000 Reference Plane Begin\npress F1\nexpect 20000 WALL\npress F1\n"
             "expect 20000 Measure Points to Plane\npress F2",
     .label = L"Offset Δd",
     .source = L"WALL",
     .choice = L"Choose Task",
     .again = {},
     .write = WriteWall,
     .stored = [] { return ReadStored("_DeltaD"); }},
};
INSTANTIATE_TEST_SUITE_P(Under, RefPlaneChanges, testing::ValuesIn(WORKS),
                         [](const auto& info) { return info.param.name; });
} // namespace
