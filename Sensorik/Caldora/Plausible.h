#pragma once

#include "Sensorik/Common/SensorTypes.h"

// What a value must be like to be believed. Enumerations whose numbers only the board knows pass as they are.
namespace CMH {
bool CountsFit(const auto&)
{
    return true;
}
bool CountsFit(const ANG_LONG_DATA&);
bool CountsFit(const GENERIC_DATA&);
bool CountsFit(const ATA_MT_ANGLE&);
bool CountsFit(const ATA_ZS_DISTSIG_ST&);
bool CountsFit(const ATA_ZS_DIST_ST&);
bool CountsFit(const LOB::TransferDataT&);

bool IsPlausible(const auto&)
{
    return true;
}
bool IsPlausible(const ON_OFF_TYPE&);
bool IsPlausible(const TMC_FACE_DEF&);
bool IsPlausible(const EDM_MODE&);
bool IsPlausible(const EDM::QGLINTENSITY_TYPE&);
bool IsPlausible(const TMC_ANGLE&);
bool IsPlausible(const TMC_ANG_SWITCH&);
bool IsPlausible(const TMC_REFRACTION&);
bool IsPlausible(const TMC::TMC_INTERFACE_MEASURMENT_DATA&);

inline constexpr unsigned LAST_INCLINE_STATE = 4;
} // namespace CMH
