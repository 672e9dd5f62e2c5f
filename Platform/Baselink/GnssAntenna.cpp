#include "Baselink/GnssAntenna.h"

#include "Baselink/Hardware.h"
#include "Baselink/Registry.h"

#include <cmath>
#include <sstream>

namespace BSS::HAL {
namespace {
using UTI::RegistryC;

bool IsPossible(const GnssFixT& o)
{
    return std::abs(o.dLatitude) <= 90 && std::abs(o.dLongitude) <= 180 &&
           std::abs(o.dHeight) <= GnssAntennaC::MAX_HEIGHT && o.dQuality >= GnssAntennaC::MIN_QUALITY &&
           o.dQuality <= GnssAntennaC::MAX_QUALITY;
}
} // namespace

void GnssAntennaC::Attach(bool bAttached)
{
    auto& oSettings = RegistryC::Instance();
    oSettings.SetDword("Configuration", "GnssAntenna", bAttached);
    if (bAttached)
        SimulationC::Instance().FitSideCover(oSettings.GetDword("Configuration", "HWOptionKBXBluetooth") != 0, true);
    SimulationC::Instance().GetSubject()->Notify(ATTACHED_OR_TAKEN_OFF, bAttached);
}

bool GnssAntennaC::IsAttached()
{
    const auto& oSettings = RegistryC::Instance();
    return oSettings.GetDword("Configuration", "GnssAntenna") != 0 &&
           oSettings.GetDword("Configuration", "HWOptionKBXHotshoe") != 0;
}

// One value, so that nobody reads half of a new position
bool GnssAntennaC::SetFix(const std::optional<GnssFixT>& ooFix)
{
    if (ooFix && !IsPossible(*ooFix))
        return false;
    std::string strText;
    if (ooFix) {
        for (const double d : {ooFix->dLatitude, ooFix->dLongitude, ooFix->dHeight, ooFix->dQuality})
            strText += (strText.empty() ? "" : " ") + RegistryC::ToText(d);
    }
    return RegistryC::Instance().SetString("Settings", "GnssPosition", strText);
}

std::optional<GnssFixT> GnssAntennaC::GetFix()
{
    std::istringstream oText(RegistryC::Instance().GetString("Settings", "GnssPosition"));
    oText.imbue(std::locale::classic());
    GnssFixT oFix;
    oText >> oFix.dLatitude >> oFix.dLongitude >> oFix.dHeight >> oFix.dQuality;
    return oText && IsPossible(oFix) ? std::optional(oFix) : std::nullopt;
}
} // namespace BSS::HAL
