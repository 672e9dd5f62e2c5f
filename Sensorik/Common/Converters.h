#pragma once

#include "Baselink/ReturnCode.h"
#include "Obsrecords/WMXMeasData.h"
#include "Sensorik/Common/SensorTypes.h"

namespace COV {
RetCodeT ToEdmProgram(SDI::WMXMeasDataC::EDMKindT, SDI::WMXMeasDataC::EDMModeT, SDI::WMXMeasDataC::ReflectorKindT,
                      EDM_MODE&);
RetCodeT ToTmcHeight(float fHeight, TMC_HEIGHT&);
RetCodeT ToTmcAngSwitch(bool bCompensator, bool bHzCorrection, TMC_ANG_SWITCH&);
RetCodeT ToTmcStation(double dE, double dN, double dH, float fInstrumentHeight, TMC_STATION&);
RetCodeT ToAutSearchSpiral(double dHz, double dV, AUT_SEARCH_SPIRAL&);
RetCodeT ToAutSearchArea(double dCentreHz, double dCentreV, double dRangeHz, double dRangeV, bool bOn,
                         AUT_SEARCH_AREA&);

// 0 off; 1, 2 on
RetCodeT ToQtkOnOffState(SDI::WMXMeasDataC::QTKModeEnumT, ON_OFF_TYPE&);

// 0, 1 off; 2 on
RetCodeT ToQtkLockOnOffState(SDI::WMXMeasDataC::QTKModeEnumT, ON_OFF_TYPE&);
} // namespace COV
