#include "Common/StationBase/Test/Changes.h"

#include "Applications/WMX/VeltrakTunnel/Test/TestTunnel.h"
#include "Common/Veltrak/Settings/Choices.h"

namespace VKT {
namespace {
using namespace GUI;

class TunnelChanges : public TestChangesC<TestTunnelC> {
protected:
    static void WriteTunnel(ODM::DbDatabaseC& job, std::optional<double> later)
    {
        WriteRoad(job, std::nullopt);
        if (later)
            HillTunnelT().Write(job);
        MoveStart(job, later.value_or(0));
    }

    static void Check()
    {
        Start();
        Press({KEY_F1}, L"Define");
        Press({KEY_F1}, L"Point ID");
        const auto place = HillTunnelT().GetPlace(560, -4.9, 1);
        AimAt(place.GetX(), place.GetY(), place.GetZ());
        Press({KEY_F2});
    }
};

TEST_F(TunnelChanges, CheckProfile)
{
    AddTunnel();
    SetUpAt(550, 0);
    Do([] {
        VK::StoreChoice(VK::APPL_Road, VK::KEY_Variant, static_cast<unsigned long>(APPL_Tunnel));
        VK::StoreChoice(APPL_Tunnel, VK::KEY_SetoutKind, short(1));
        VK::StoreChoice(APPL_Tunnel, VK::KEY_CheckMethod, short(ST_CheckProfile));
        VK::StoreChoice(APPL_Tunnel, VK::KEY_Mode, long(VK::ModeT::Standard));
    });
    TestAll({.name = "Check Profile",
             .begin = Check,
             .see =
                 [] {
                     const auto& values = *VK::Configs().GetActiveSetoutModel();
                     return values.GetChainage(VK::VAL::CurrentChainage).GetChainage().GetDbl();
                 },
             .write = WriteTunnel,
             .correct = MoveStart,
             .source = L"Excavation",
             .choice = L"Engineering Setup",
             .job = L"Hill",
             .subKind = JOB_Tunnel,
             .stored = GetStoredChainage});
}
} // namespace
} // namespace VKT
