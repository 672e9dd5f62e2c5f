#include "Common/StationBase/Test/PlanChanges.h"

namespace {
using namespace PlanChanges;

class RefLineChanges : public PlanChangesC {};

TEST_P(RefLineChanges, AreFollowed)
{
    TestAll(GetProgram());
}

const WorkT WORKS[] = {
    {"StakePolyline", CMD::ReferenceLine,
     "expect 20000 Reference Line Begin\npress F1\nexpect 20000 Choose Task\ntap Stake Polyline\nexpect 20000 FRONT\n"
     "press F1\nexpect 20000 3D\npress F4\nexpect 20000 Parameters\npress F6\nexpect 20000 Northing",
     L"Design Northing", L"FRONT", L"Choose Reference"},
};
INSTANTIATE_TEST_SUITE_P(Under, RefLineChanges, testing::ValuesIn(WORKS),
                         [](const auto& info) { return info.param.name; });
} // namespace
