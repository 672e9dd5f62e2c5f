#include "Common/StationBase/Test/PlanChanges.h"

namespace {
using namespace PlanChanges;

class CogoChanges : public PlanChangesC {};

TEST_P(CogoChanges, AreFollowed)
{
    TestAll(GetProgram());
}

// Where K1 and K2 are to come
void WriteTargets(ODM::DbDatabaseC& job, bool isThere)
{
    DeletePoint(job, L"T1");
    DeletePoint(job, L"T2");
    SMP::AddControlPoint(job, L"T1", 90, 120, 0);
    SMP::AddControlPoint(job, L"T2", 110, 120, 0);
    if (!isThere)
        DeletePoint(job, L"K1");
}

// The northing of the last one; NaN: none is stored
double ReadBoundaryPoint()
{
    double north = NAN;
    ABL::TransactionManagerC::RunRead([&] {
        for (const auto& point :
             ODM::DbTechnicalPointExtentC(ABL::AppSystemInfoC::GetMeasJobDatabase(false)).SetupIterator())
            if (point->GetPosition().GetCoordinateSourcePos() == SDI::PositionC::CS_CogoAreaDivision)
                north = point->GetPosition().GetNorth();
        return true;
    });
    return north;
}

const WorkT WORKS[] = {
    {.name = "AreaDivision",
     .program = CMD::Cogo,
     .keys = "press F1\nexpect 20000 COGO Main Menu\ntap Area Division\nexpect 20000 LOT\npress F1\n"
             "expect 20000 Divide Area\npress F1\nexpect 20000 Result\npress F1\nexpect 20000 New Boundary Points",
     .label = L"Northing",
     .source = L"LOT",
     .choice = L"Choose Area",
     .stored = ReadBoundaryPoint,
     .store = GUI::KEY_F1},
    {.name = "MatchPoints",
     .program = CMD::Cogo,
     .keys = "press F1\nexpect 20000 COGO Main Menu\ntype 7\nexpect 20000 Match Points (0)\npress F2\n"
             "expect 20000 Match Type\ntype K1\npress DOWN\ntype T1\npress F1\nexpect 20000 Match Points (1)\n"
             "press F2\nexpect 20000 Match Type\ntype K2\npress DOWN\ntype T2\npress F1\n"
             "expect 20000 Match Points (2)\npress F1\nexpect 20000 ADD 1\npress F6\nexpect 20000 Matched Points",
     .label = L"ΔNorthing",
     .source = L"K1",
     .choice = L"Match Points (1)",
     .again = {GUI::KEY_F1, GUI::KEY_F6},
     .write = WriteTargets},
};
INSTANTIATE_TEST_SUITE_P(Under, CogoChanges, testing::ValuesIn(WORKS),
                         [](const auto& info) { return info.param.name; });
} // namespace
