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
} // namespace

void GnssAntennaC::Attach(bool bAttached)
{
    SimulationC::Instance().PutOnHotshoe(SimulationC::GNSS_ANTENNA, bAttached);
    SimulationC::Instance().GetSubject()->Notify(ATTACHED_OR_TAKEN_OFF, bAttached);
}

bool GnssAntennaC::IsAttached()
{
    return SimulationC::IsOnHotshoe(SimulationC::GNSS_ANTENNA);
}

// One value, so that nobody reads half of a new position
bool GnssAntennaC::SetFix(const std::optional<GnssFixT>& ooFix)
{
    if (ooFix && !IsPossible(*ooFix))
        return false;
    return RegistryC::Instance().SetString("Settings", "GnssPosition", ooFix ? ToText(*ooFix) : "");
}

std::string GnssAntennaC::ToText(const GnssFixT& oFix)
{
    std::string strText;
    for (const double d : {oFix.dLatitude, oFix.dLongitude, oFix.dHeight, oFix.dQuality})
        strText += (strText.empty() ? "" : " ") + RegistryC::ToText(d);
    return oFix.strReference.empty() ? strText : strText + " " + oFix.strReference;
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
