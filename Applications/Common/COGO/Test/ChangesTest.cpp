#include "Common/StationBase/Test/PlanChanges.h"

namespace {
using namespace PlanChanges;

class CogoChanges : public PlanChangesC {};

TEST_P(CogoChanges, AreFollowed)
{
    TestAll(GetProgram());
}

const WorkT WORKS[] = {
    {"AreaDivision", CMD::CogoApplicationC,
     "press F1\nexpect 20000 COGO Main Menu\ntap Area Division\nexpect 20000 LOT\npress F1\nexpect 20000 Divide Area\n"
     "press F1\nexpect 20000 Result\npress F1\nexpect 20000 New Boundary Points",
     L"Northing", L"LOT", L"Choose Area"},
};
INSTANTIATE_TEST_SUITE_P(Under, CogoChanges, testing::ValuesIn(WORKS),
                         [](const auto& info) { return info.param.name; });
} // namespace
