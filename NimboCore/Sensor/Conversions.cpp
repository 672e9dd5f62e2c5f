#include "NimboCore/Sensor/Conversions.h"

#include "NimboCore/Sensor/SensorLoader.h"
#include "NimboCore/Settings/Instrument.h"
#include "Sensorik/Common/SensorI.h"

namespace NUT {

namespace {
// The weather can be entered also while the sensor board is away.
SEN::TmcMathI& Math()
{
    static SEN::TmcMathI s_oOwn;
    return NCF::IsBoardOutOfStep() ? s_oOwn : SEN::getSensor().getTmc().getMath();
}
} // namespace

bool atmCorr(double dPressure, double dDryTemp, double dWetTemp, double& dPpm)
{
    return Math().atmCorr(dPressure, dDryTemp, dWetTemp, dPpm);
}
bool convDryRel2Wet(double dPressure, double dDryTemp, double dHumidity, double& dWetTemp)
{
    return Math().convDryRel2Wet(dPressure, dDryTemp, dHumidity, dWetTemp);
}
bool convWetDry2Rel(double dPressure, double dWetTemp, double dDryTemp, double& dHumidity)
{
    return Math().convWetDry2Rel(dPressure, dWetTemp, dDryTemp, dHumidity);
}
bool convHgt2Press(double dHeight, double& dPressure)
{
    return Math().convHgt2Press(dHeight, dPressure);
}
bool convPress2Hgt(double dPressure, double& dHeight)
{
    return Math().convPress2Hgt(dPressure, dHeight);
}
bool geomProjection(double dOffset, double dScale, double dRadius, double& dPpm)
{
    return Math().geomProjection(dOffset, dScale, dRadius, dPpm);
}
bool geomReduction(double dHeight, double dRadius, double& dPpm)
{
    return Math().geomReduction(dHeight, dRadius, dPpm);
}

} // namespace NUT
