#include "Applications/WMX/VeltrakTunnel/Samples/HillTunnel.h"

#include "Applications/WMX/VeltrakTunnel/Ids.h"
#include "Common/Samples/Sample.h"
#include "Common/Veltrak/Samples/Steps.h"

namespace VKT {
namespace {
constexpr const wchar_t *TUNNEL = L"Hill Tunnel", *SURVEY = L"Hill Survey";

const SMP::SampleC s_oTunnel("tunnel", [](SMP::CardC& card) {
    card.AddJob(SURVEY, VK::JOB_Points, [](ODM::DbDatabaseC&) {});
    card.AddJob(TUNNEL, JOB_Tunnel, [](ODM::DbDatabaseC& job) { HillTunnelT().Write(job); });
});

const SMP::StepC s_oProject("tunnel-project", [] {
    VK::AddSampleProject(L"Hill Works", {SURVEY, ABL::AppSystemInfoC::DEV_Card}, APPL_Tunnel, TUNNEL);
});

// On the floor at chainage 550, 1.2 m left of the centreline
const SMP::StepC s_oStation("tunnel-station", [] { VK::SetSampleStation(HillTunnelT().GetPlace(550, -1.2), 0); });
} // namespace
} // namespace VKT
