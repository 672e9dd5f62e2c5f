#include "Baselink/GnssAntenna.h"
#include "NimboCore/System/NimboStatusController.h"
#include "Obsrecords/GPSMeasData.h"
#include "Obsrecords/Position.h"
#include "Toolbox/Angles.h"

#include <chrono>

namespace NSC {
namespace {
std::optional<BSS::HAL::GnssFixT> GetFix()
{
    return BSS::HAL::GnssAntennaC::IsAttached() ? BSS::HAL::GnssAntennaC::GetFix() : std::nullopt;
}

long long GetGpsSeconds()
{
    using namespace std::chrono;
    constexpr seconds LEAP_SECONDS(18);
    return floor<seconds>(system_clock::now() - sys_days(1980y / January / 6) + LEAP_SECONDS).count();
}
} // namespace

unsigned short NimboStatusControllerC::getPositionHandleLast(unsigned short) const
{
    return GetFix() ? static_cast<unsigned short>(GetGpsSeconds() % 0xFFFF + 1) : 0;
}

// Only the last position is kept.
bool NimboStatusControllerC::getPosition(unsigned short unHandle, SDI::PositionC& oPosition,
                                         SDI::GPSMeasDataC& oMeasurement) const
{
    using P = SDI::PositionC;
    const auto ooFix = GetFix();
    if (unHandle == 0 || !ooFix)
        return false;
    const auto fVariance = static_cast<float>(ooFix->dQuality * ooFix->dQuality / 3);
    oPosition = {SDI::WGS84_GEODETIC,
                 {ooFix->dLatitude * UTL::DEGREE, ooFix->dLongitude * UTL::DEGREE, ooFix->dHeight}};
    oPosition.SetQuality(
        {SDI::CoordinateQualityC::QS_PositionAndHeight, {fVariance, 0, 0, fVariance, 0, fVariance}, 1});
    oPosition.SetCoordinateClass(P::CC_Measured);
    oPosition.SetCoordinateSubClass(P::CSC_GnssPhase);
    oPosition.SetInstrumentGroup(P::IG_Gnss);
    oMeasurement = {};
    oMeasurement.SetTime(SDI::GPSTimeC(GetGpsSeconds() * 1000));
    return true;
}
} // namespace NSC
