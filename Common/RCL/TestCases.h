#pragma once

#include <span>
#include <string>

// The library's own regression cases, for a test run outside. A runner sets the folder with the test jobs and runs the
// cases of a range from the first to the last.
namespace RCL {
enum TestCaseT { TC_NONE = 0 };
enum TestRangeT {
    TR_ALIGNMENTS = 0,
    TR_WALKS = 1,
    TR_INTERSECTIONS = 2,
    TR_CORNERS = 3,
    TR_CURVES = 4,
    TR_FUNCTIONS = 5
};

void RCL_SetDatabasePath(const char* path);

// 0 for a range that does not exist
TestCaseT RCL_GetTestCaseFirst(TestRangeT range);
TestCaseT RCL_GetTestCaseLast(TestRangeT range);

// False when a check failed, and for a number without a case
bool RCL_RunTest(TestCaseT number);

// Where the square to the centreline at 802 m must cut the stringlines of the job "Cut 5 Strings"
struct ExpectedCutC {
    const wchar_t* name;
    double x, y, z;
    double distance;
    double directionHz, directionVt;
};
std::span<const ExpectedCutC> GetExpectedCuts();
} // namespace RCL
