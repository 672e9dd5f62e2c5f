#pragma once

// Forwarded to the sensor's measurement mathematics; false and output unchanged outside the valid ranges
namespace NUT {
bool atmCorr(double dPressure, double dDryTemp, double dWetTemp, double& dPpm);
bool convDryRel2Wet(double dPressure, double dDryTemp, double dHumidity, double& dWetTemp);
bool convWetDry2Rel(double dPressure, double dWetTemp, double dDryTemp, double& dHumidity);
bool convHgt2Press(double dHeight, double& dPressure);
bool convPress2Hgt(double dPressure, double& dHeight);
bool geomProjection(double dOffset, double dScale, double dRadius, double& dPpm);
bool geomReduction(double dHeight, double dRadius, double& dPpm);
} // namespace NUT
