#include "Jobstore/DbCoordParams.h"

#include "Jobstore/Row.h"

namespace ODM {
namespace {
template <class P, class... Kinds>
std::unique_ptr<P> Make(long kind)
{
    std::unique_ptr<P> parameters;
    (void)((Kinds().GetKind() == kind && (parameters = std::make_unique<Kinds>())) || ...);
    return parameters;
}
} // namespace

std::unique_ptr<DbTrfParamC> MakeTrfParameters(long kind)
{
    return Make<DbTrfParamC, DbHelmert3dTrfParamC, DbHelmert2dTrfParamC, DbAffine2dTrfParamC, DbApprox1dTrfParamC,
                DbHybrid3dTrfParamC, DbAffineCol3dTrfParamC>(kind);
}

std::unique_ptr<DbPrjParamC> MakePrjParameters(long kind)
{
    return Make<DbPrjParamC, DbTransverseMercatorPrjParamC, DbUtmPrjParamC, DbLambertPrjParamC, DbCustomizedPrjParamC,
                DbObliqueMercatorPrjParamC, DbCassiniSoldnerPrjParamC, DbMercatorPrjParamC, DbLambert2PrjParamC,
                DbPolarStereographicPrjParamC, DbRectifiedSkewedOrthoPrjParamC, DbDoubleStereographicPrjParamC>(kind);
}

void DbHelmert3dTrfParamC::Exchange(DbFieldsC& fields)
{
    fields("Flags", m_lFlags)("HeightKind", m_lHeightKind)("ModelKind", m_lModelKind)(
        "RotationOriginX", m_dRotationOriginX)("RotationOriginY", m_dRotationOriginY)(
        "RotationOriginZ", m_dRotationOriginZ)("RotationX", m_dRotationX)("RotationY", m_dRotationY)(
        "RotationZ", m_dRotationZ)("ShiftDX", m_dShiftDX)("ShiftDY", m_dShiftDY)("ShiftDZ", m_dShiftDZ)("Scale",
                                                                                                        m_dScale);
}

void DbHelmert2dTrfParamC::Exchange(DbFieldsC& fields)
{
    fields("Flags", m_lFlags)("ModelKind", m_lModelKind)("RotationOriginX", m_dRotationOriginX)("RotationOriginY",
                                                                                                m_dRotationOriginY)(
        "Rotation", m_dRotation)("ShiftDX", m_dShiftDX)("ShiftDY", m_dShiftDY)("Scale", m_dScale);
}

void DbAffine2dTrfParamC::Exchange(DbFieldsC& fields)
{
    fields("A0", m_dA0)("A1", m_dA1)("A2", m_dA2)("B0", m_dB0)("B1", m_dB1)("B2", m_dB2)("X0", m_dX0)("Y0", m_dY0);
}

void DbApprox1dTrfParamC::Exchange(DbFieldsC& fields)
{
    fields("Flags", m_lFlags)("HeightKind", m_lHeightKind)("ParA", m_dParA)("ParB", m_dParB)("ParC", m_dParC)(
        "X0", m_dX0)("Y0", m_dY0);
}

void DbHybrid3dTrfParamC::Exchange(DbFieldsC& fields)
{
    fields("HeightKind", m_lHeightKind);
}

void DbAffineCol3dTrfParamC::Exchange(DbFieldsC& fields)
{
    fields("HeightKind", m_lHeightKind)("NumObservations", m_lNumObservations)("NumPositions", m_lNumPositions)(
        "A11", m_dA11)("A12", m_dA12)("A21", m_dA21)("A22", m_dA22)("A31", m_dA31)("A32", m_dA32)(
        "Lambda0", m_dLambda0)("Phi0", m_dPhi0)("X0", m_dX0)("Y0", m_dY0)("Z0", m_dZ0)(
        "CharacteristicDistance", m_dCharacteristicDistance)("SigmaXY", m_dSigmaXY)("SigmaZ", m_dSigmaZ);
}

void DbTransverseMercatorPrjParamC::Exchange(DbFieldsC& fields)
{
    fields("FalseEasting", m_dFalseEasting)("FalseNorthing", m_dFalseNorthing)("Lambda0", m_dLambda0)("Phi0", m_dPhi0)(
        "Scale0", m_dScale0)("ZoneWidth", m_dZoneWidth);
}

void DbUtmPrjParamC::Exchange(DbFieldsC& fields)
{
    fields("Hemisphere", m_lHemisphere)("ZoneNumber", m_lZoneNumber);
}

void DbLambertPrjParamC::Exchange(DbFieldsC& fields)
{
    fields("FalseEasting", m_dFalseEasting)("FalseNorthing", m_dFalseNorthing)("Lambda0", m_dLambda0)("Phi0", m_dPhi0)(
        "Scale", m_dScale);
}

void DbCustomizedPrjParamC::Exchange(DbFieldsC& fields)
{
    fields("CustPrjKind", m_lCustPrjKind);
}

void DbObliqueMercatorPrjParamC::Exchange(DbFieldsC& fields)
{
    fields("FalseEasting", m_dFalseEasting)("FalseNorthing", m_dFalseNorthing)("Lambda0", m_dLambda0)("Phi0", m_dPhi0)(
        "Angle", m_dAngle)("Scale", m_dScale)("AngleChoice", m_lAngleChoice);
}

void DbCassiniSoldnerPrjParamC::Exchange(DbFieldsC& fields)
{
    fields("FalseEasting", m_dFalseEasting)("FalseNorthing", m_dFalseNorthing)("Lambda0", m_dLambda0)("Phi0", m_dPhi0);
}

void DbMercatorPrjParamC::Exchange(DbFieldsC& fields)
{
    fields("FalseEasting", m_dFalseEasting)("FalseNorthing", m_dFalseNorthing)("Lambda0", m_dLambda0);
}

void DbLambert2PrjParamC::Exchange(DbFieldsC& fields)
{
    fields("FalseEasting", m_dFalseEasting)("FalseNorthing", m_dFalseNorthing)("Lambda0", m_dLambda0)("Phi0", m_dPhi0)(
        "Phi1", m_dPhi1)("Phi2", m_dPhi2);
}

void DbPolarStereographicPrjParamC::Exchange(DbFieldsC& fields)
{
    fields("FalseEasting", m_dFalseEasting)("FalseNorthing", m_dFalseNorthing)("Lambda0", m_dLambda0)("Phi0", m_dPhi0)(
        "Scale0", m_dScale0);
}

void DbRectifiedSkewedOrthoPrjParamC::Exchange(DbFieldsC& fields)
{
    fields("FalseEasting", m_dFalseEasting)("FalseNorthing", m_dFalseNorthing)("Lambda0", m_dLambda0)("Phi0", m_dPhi0)(
        "Angle", m_dAngle)("Scale0", m_dScale0)("AngleChoice", m_lAngleChoice)("Rectify", m_bRectify);
}

void DbDoubleStereographicPrjParamC::Exchange(DbFieldsC& fields)
{
    fields("FalseEasting", m_dFalseEasting)("FalseNorthing", m_dFalseNorthing)("Lambda0", m_dLambda0)("Phi0", m_dPhi0)(
        "Scale", m_dScale);
}
} // namespace ODM
