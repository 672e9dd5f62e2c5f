#include "Common/StationBase/Test/Changes.h"

#include "Applications/WMX/VeltrakRail/Test/TestRail.h"
#include "Common/Veltrak/Settings/Choices.h"

namespace VKR {
namespace {
using namespace GUI;

class RailChanges : public TestChangesC<TestRailC> {
protected:
    static void WriteTrack(ODM::DbDatabaseC& job, std::optional<double> later)
    {
        WriteRoad(job, std::nullopt);
        if (later)
            BranchT().AddLayer(job, L"Line", true, false);
        MoveStart(job, later.value_or(0));
    }

    static void Check()
    {
        Start();
        Press({KEY_F1}, L"Chainage Line");
        Press({KEY_F1}, L"Check Track");
        const auto place = Beside(150, 0.4, 100.5);
        AimAt(place.GetX(), place.GetY(), place.GetZ());
        Press({KEY_F2});
    }
};

TEST_F(RailChanges, CheckTrack)
{
    AddTrack([](auto& job) { WriteTrack(job, 0); });
    SetStation(1990, 1130, 101, 1.5F, 77);
    Do([] {
        VK::StoreChoice(VK::APPL_Road, VK::KEY_Variant, APPL_Rail);
        VK::StoreChoice(APPL_Rail, VK::KEY_SetoutKind, short(1));
        VK::StoreChoice(APPL_Rail, VK::KEY_Mode, long(VK::ModeT::Standard));
    });
    TestAll({.name = "Check Track",
             .begin = Check,
             .see = [] { return GetChainage(VK::VAL::CurrentChainage); },
             .write = WriteTrack,
             .correct = MoveStart,
             .source = L"Line",
             .choice = L"Engineering Setup",
             .job = L"Track",
             .subKind = JOB_Rail,
             .stored = GetStoredChainage});
}
} // namespace
} // namespace VKR
