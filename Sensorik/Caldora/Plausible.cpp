#include "Sensorik/Caldora/Plausible.h"

#include "Obsrecords/WMXMeasData.h"

#include <cmath>
#include <numbers>

namespace CMH {

namespace {
using M = SDI::WMXMeasDataC;

bool IsOneOf(unsigned uiValue, std::initializer_list<unsigned> auiKnown)
{
    return std::ranges::find(auiKnown, uiValue) != auiKnown.end();
}

bool IsReading(double dAngle)
{
    return std::abs(dAngle) <= 2 * std::numbers::pi;
}
} // namespace

bool CountsFit(const ANG_LONG_DATA& o)
{
    return o.unLength <= std::size(o.alLong);
}
bool CountsFit(const GENERIC_DATA& o)
{
    constexpr std::size_t BOUND = 450;
    return o.unLength <= BOUND;
}
bool CountsFit(const ATA_MT_ANGLE& o)
{
    return o.nNumOfTargets >= 0 && o.nNumOfTargets <= 3;
}
bool CountsFit(const ATA_ZS_DISTSIG_ST& o)
{
    return o.unNumber <= std::size(o.unBuffer);
}
bool CountsFit(const ATA_ZS_DIST_ST& o)
{
    return o.unNumber <= std::size(o.unBuffer);
}
bool CountsFit(const LOB::TransferDataT& o)
{
    return o.unSize <= std::size(o.auiData);
}

bool IsPlausible(const ON_OFF_TYPE& e)
{
    return e <= ON;
}
bool IsPlausible(const TMC_FACE_DEF& e)
{
    return e <= TMC_FACE_II;
}
bool IsPlausible(const EDM_MODE& e)
{
    return IsOneOf(e, {1, 2, 3, 5, 6, 7, 11, 13, 15, 21, 25});
}
bool IsPlausible(const EDM::QGLINTENSITY_TYPE& e)
{
    constexpr unsigned STRONG = 3;
    return e <= STRONG;
}
bool IsPlausible(const TMC_ANGLE& o)
{
    return o.eFace <= TMC_FACE_II;
}
bool IsPlausible(const TMC_ANG_SWITCH& o)
{
    return std::max({o.eInclineCorr, o.eStandAxisCorr, o.eCollimationCorr, o.eTiltAxisCorr}) <= ON;
}
bool IsPlausible(const TMC_REFRACTION& o)
{
    return o.eRefOn <= ON;
}

bool IsPlausible(const TMC::TMC_INTERFACE_MEASURMENT_DATA& o)
{
    const bool bKnown = o.Ang.eFace <= TMC_FACE_II && o.Inc.IncState <= LAST_INCLINE_STATE &&
                        IsOneOf(o.Edm.eEdmKind, {M::EK_None, M::EK_IR, M::EK_RL, M::EK_LR}) &&
                        o.Edm.eEDMMode <= M::EM_Precise && o.Ata.eQtkMode <= M::AM_Lock;
    const bool bAngles = !o.Ang.bValid || (IsReading(o.Ang.dHz) && IsReading(o.Ang.dV));
    constexpr double LONGEST = 1e5; // metres
    return bKnown && bAngles && (!o.Dist.bNewDistance || (o.Dist.dSD >= 0 && o.Dist.dSD <= LONGEST));
}

} // namespace CMH
