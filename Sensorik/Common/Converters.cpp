#include "Sensorik/Common/Converters.h"

#include <cmath>

namespace COV {

namespace {
using M = SDI::WMXMeasDataC;

bool AreFinite(std::initializer_list<double> oValues)
{
    return std::ranges::all_of(oValues, [](double d) { return std::isfinite(d); });
}

template <class T>
RetCodeT Put(T& oTarget, const T& oValue, bool bPossible)
{
    if (!bPossible)
        return CPI::RC_INVALID_VALUE;
    oTarget = oValue;
    return RC_OK;
}
} // namespace

RetCodeT ToEdmProgram(M::EDMKindT eKind, M::EDMModeT eMode, M::ReflectorKindT, EDM_MODE& eProgram)
{
    static constexpr EDM_MODE PROGRAMS[] = {EDM_MODE(1),  EDM_MODE(2),  EDM_MODE(3),  EDM_MODE(5),
                                            EDM_MODE(6),  EDM_MODE(7),  EDM_MODE(11), EDM_MODE(13),
                                            EDM_MODE(15), EDM_MODE(21), EDM_MODE(25)};
    const long lProgram = (static_cast<long>(eKind) - 2) * 10 + eMode;
    const bool bMode = eMode >= 1 && eMode <= 7;
    const auto* poFound = std::ranges::find_if(PROGRAMS, [=](EDM_MODE e) { return static_cast<long>(e) == lProgram; });
    return poFound == std::end(PROGRAMS) || !bMode ? CPI::RC_INVALID_VALUE : Put(eProgram, *poFound, true);
}

RetCodeT ToTmcHeight(float fHeight, TMC_HEIGHT& oHeight)
{
    return Put(oHeight, {fHeight}, std::isfinite(fHeight));
}

RetCodeT ToTmcAngSwitch(bool bCompensator, bool bHzCorrection, TMC_ANG_SWITCH& oSwitch)
{
    return Put(oSwitch, {bCompensator, bCompensator, bHzCorrection, bHzCorrection}, true);
}

RetCodeT ToTmcStation(double dE, double dN, double dH, float fInstrumentHeight, TMC_STATION& oStation)
{
    return Put(oStation, {dE, dN, dH, fInstrumentHeight}, AreFinite({dE, dN, dH, fInstrumentHeight}));
}

RetCodeT ToAutSearchSpiral(double dHz, double dV, AUT_SEARCH_SPIRAL& oSpiral)
{
    return Put(oSpiral, {dHz, dV}, AreFinite({dHz, dV}));
}

RetCodeT ToAutSearchArea(double dCentreHz, double dCentreV, double dRangeHz, double dRangeV, bool bOn,
                         AUT_SEARCH_AREA& oArea)
{
    return Put(oArea, {dCentreHz, dCentreV, dRangeHz, dRangeV, bOn},
               AreFinite({dCentreHz, dCentreV, dRangeHz, dRangeV}));
}

RetCodeT ToQtkOnOffState(M::QTKModeEnumT eMode, ON_OFF_TYPE& eState)
{
    return Put(eState, eMode == M::AM_Off ? OFF : ON, eMode >= M::AM_Off && eMode <= M::AM_Lock);
}

RetCodeT ToQtkLockOnOffState(M::QTKModeEnumT eMode, ON_OFF_TYPE& eState)
{
    return Put(eState, eMode == M::AM_Lock ? ON : OFF, eMode >= M::AM_Off && eMode <= M::AM_Lock);
}

} // namespace COV
