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

std::optional<GnssFixT> Parse(const std::string& strFields)
{
    std::istringstream oText(strFields);
    oText.imbue(std::locale::classic());
    GnssFixT oFix;
    if (!(oText >> oFix.dLatitude >> oFix.dLongitude >> oFix.dHeight >> oFix.dQuality))
        return std::nullopt;
    std::string strMore;
    oText >> oFix.strReference >> strMore;
    return strMore.empty() && IsPossible(oFix) ? std::optional(oFix) : std::nullopt;
}

// Where the instrument had no side cover with hot shoe, the antenna brings it, and takes it away again.
constexpr unsigned long ON_COVER = 1, WITH_COVER = 2;
} // namespace

void GnssAntennaC::Attach(bool bAttached)
{
    auto& oSettings = RegistryC::Instance();
    const auto ulBefore = oSettings.GetDword("Configuration", "GnssAntenna");
    const bool bHotshoe = oSettings.GetDword("Configuration", "HWOptionKBXHotshoe") != 0;
    const auto ulAttached = bHotshoe && ulBefore != WITH_COVER ? ON_COVER : WITH_COVER;
    oSettings.SetDword("Configuration", "GnssAntenna", bAttached ? ulAttached : 0);
    if (bAttached != bHotshoe && (bAttached || ulBefore == WITH_COVER))
        SimulationC::Instance().FitSideCover(oSettings.GetDword("Configuration", "HWOptionKBXBluetooth") != 0,
                                             bAttached);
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
        if (!ooFix->strReference.empty())
            strText += " " + ooFix->strReference;
    }
    return RegistryC::Instance().SetString("Settings", "GnssPosition", strText);
}

bool GnssAntennaC::SetFixText(const std::string& strFields)
{
    const auto ooFix = Parse(strFields);
    return ooFix && SetFix(ooFix);
}

std::optional<GnssFixT> GnssAntennaC::GetFix()
{
    return Parse(RegistryC::Instance().GetString("Settings", "GnssPosition"));
}
} // namespace BSS::HAL
