#include "Sensorik/Common/SensorI.h"

namespace SEN {

namespace {
template <class T>
T& Default()
{
    static T s_oDefault;
    return s_oDefault;
}
} // namespace

AtaMeasureI& AtaI::getAtaMeas()
{
    return Default<AtaMeasureI>();
}
ZsMeasureI& AtaI::getZSMeas()
{
    return Default<ZsMeasureI>();
}
SensorAdjustI& AtaI::getSensorAdjust()
{
    return Default<SensorAdjustI>();
}
TmcConfigI& TmcI::getConfig()
{
    return Default<TmcConfigI>();
}
TmcAdjustI& TmcI::getSensorAdjust()
{
    return Default<TmcAdjustI>();
}
TmcMathI& TmcI::getMath()
{
    return Default<TmcMathI>();
}
DistanceI& TmcI::getDistance()
{
    return Default<DistanceI>();
}

RetCodeT CentralServicesI::switchDeviceOn(bool bSecondLine, bool bOn)
{
    return switchDeviceOn(bSecondLine ? DEV_SECOND_LINE : DEV_FIRST_LINE, bOn);
}

} // namespace SEN
