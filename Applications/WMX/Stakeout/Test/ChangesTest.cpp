#include "Common/StationBase/Test/PlanChanges.h"

namespace {
using namespace PlanChanges;

class StakeoutChanges : public PlanChangesC {};

TEST_P(StakeoutChanges, AreFollowed)
{
    TestAll(GetProgram());
}

const WorkT WORKS[] = {
    {.name = "Stakeout",
     .program = CMD::Stakeout,
     .keys = "expect 20000 Stakeout Begin\npress F1\nexpect 20000 Store ID\ntype K1\npress F2\nexpect 20000 Forward",
     .label = L"Forward",
     .source = L"K1",
     .choice = L"Stakeout",
     .again = {},
     .write =
         [](auto& job, bool isThere) {
             if (!isThere)
                 DeletePoint(job, L"K1");
         },
     .stored = [] { return ReadStored("_DeltaLength"); }},
};
INSTANTIATE_TEST_SUITE_P(Under, StakeoutChanges, testing::ValuesIn(WORKS),
                         [](const auto& info) { return info.param.name; });
} // namespace
