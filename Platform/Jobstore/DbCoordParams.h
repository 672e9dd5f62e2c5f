#pragma once

#include "Jobstore/Fwd.h"

#include <memory>
#include <utility>

namespace ODM {
class DbFieldsC;

// Holds parameters of any kind by value.
template <class P>
class DbParametersT {
public:
    DbParametersT() = default;
    DbParametersT(const P& parameters) : m_po(parameters.Clone()) {}
    explicit DbParametersT(std::unique_ptr<P> parameters) : m_po(std::move(parameters)) {}
    DbParametersT(const DbParametersT& other) : m_po(other.m_po ? other.m_po->Clone() : nullptr) {}
    DbParametersT& operator=(const DbParametersT& other)
    {
        m_po = other.m_po ? other.m_po->Clone() : nullptr;
        return *this;
    }
    P* Get() { return m_po.get(); }
    const P* Get() const { return m_po.get(); }
    long GetKind() const { return m_po ? m_po->GetKind() : 0; }

private:
    std::unique_ptr<P> m_po;
};

class DbTrfParamC {
public:
    virtual ~DbTrfParamC() = default;
    virtual std::unique_ptr<DbTrfParamC> Clone() const = 0;
    virtual long GetKind() const = 0;
    virtual void Exchange(DbFieldsC& fields) = 0; // for storing
};
template <class Self, long Kind>
class DbTrfParamT : public DbTrfParamC {
public:
    std::unique_ptr<DbTrfParamC> Clone() const override
    {
        return std::make_unique<Self>(static_cast<const Self&>(*this));
    }
    long GetKind() const override { return Kind; }
};
class DbHelmert3dTrfParamC : public DbTrfParamT<DbHelmert3dTrfParamC, 1> {
public:
    long GetFlags() const { return m_lFlags; }
    void SetFlags(long value) { m_lFlags = value; }
    long GetHeightKind() const { return m_lHeightKind; }
    void SetHeightKind(long value) { m_lHeightKind = value; }
    long GetModelKind() const { return m_lModelKind; }
    void SetModelKind(long value) { m_lModelKind = value; }
    double GetRotationOriginX() const { return m_dRotationOriginX; }
    void SetRotationOriginX(double value) { m_dRotationOriginX = value; }
    double GetRotationOriginY() const { return m_dRotationOriginY; }
    void SetRotationOriginY(double value) { m_dRotationOriginY = value; }
    double GetRotationOriginZ() const { return m_dRotationOriginZ; }
    void SetRotationOriginZ(double value) { m_dRotationOriginZ = value; }
    double GetRotationX() const { return m_dRotationX; }
    void SetRotationX(double value) { m_dRotationX = value; }
    double GetRotationY() const { return m_dRotationY; }
    void SetRotationY(double value) { m_dRotationY = value; }
    double GetRotationZ() const { return m_dRotationZ; }
    void SetRotationZ(double value) { m_dRotationZ = value; }
    double GetShiftDX() const { return m_dShiftDX; }
    void SetShiftDX(double value) { m_dShiftDX = value; }
    double GetShiftDY() const { return m_dShiftDY; }
    void SetShiftDY(double value) { m_dShiftDY = value; }
    double GetShiftDZ() const { return m_dShiftDZ; }
    void SetShiftDZ(double value) { m_dShiftDZ = value; }
    double GetScale() const { return m_dScale; }
    void SetScale(double value) { m_dScale = value; }
    void Exchange(DbFieldsC& fields) override;

private:
    long m_lFlags = 0;
    long m_lHeightKind = 0;
    long m_lModelKind = 0;
    double m_dRotationOriginX = 0;
    double m_dRotationOriginY = 0;
    double m_dRotationOriginZ = 0;
    double m_dRotationX = 0;
    double m_dRotationY = 0;
    double m_dRotationZ = 0;
    double m_dShiftDX = 0;
    double m_dShiftDY = 0;
    double m_dShiftDZ = 0;
    double m_dScale = 0;
};
class DbHelmert2dTrfParamC : public DbTrfParamT<DbHelmert2dTrfParamC, 2> {
public:
    long GetFlags() const { return m_lFlags; }
    void SetFlags(long value) { m_lFlags = value; }
    long GetModelKind() const { return m_lModelKind; }
    void SetModelKind(long value) { m_lModelKind = value; }
    double GetRotationOriginX() const { return m_dRotationOriginX; }
    void SetRotationOriginX(double value) { m_dRotationOriginX = value; }
    double GetRotationOriginY() const { return m_dRotationOriginY; }
    void SetRotationOriginY(double value) { m_dRotationOriginY = value; }
    double GetRotation() const { return m_dRotation; }
    void SetRotation(double value) { m_dRotation = value; }
    double GetShiftDX() const { return m_dShiftDX; }
    void SetShiftDX(double value) { m_dShiftDX = value; }
    double GetShiftDY() const { return m_dShiftDY; }
    void SetShiftDY(double value) { m_dShiftDY = value; }
    double GetScale() const { return m_dScale; }
    void SetScale(double value) { m_dScale = value; }
    void Exchange(DbFieldsC& fields) override;

private:
    long m_lFlags = 0;
    long m_lModelKind = 0;
    double m_dRotationOriginX = 0;
    double m_dRotationOriginY = 0;
    double m_dRotation = 0;
    double m_dShiftDX = 0;
    double m_dShiftDY = 0;
    double m_dScale = 0;
};
class DbAffine2dTrfParamC : public DbTrfParamT<DbAffine2dTrfParamC, 3> {
public:
    double GetA0() const { return m_dA0; }
    void SetA0(double value) { m_dA0 = value; }
    double GetA1() const { return m_dA1; }
    void SetA1(double value) { m_dA1 = value; }
    double GetA2() const { return m_dA2; }
    void SetA2(double value) { m_dA2 = value; }
    double GetB0() const { return m_dB0; }
    void SetB0(double value) { m_dB0 = value; }
    double GetB1() const { return m_dB1; }
    void SetB1(double value) { m_dB1 = value; }
    double GetB2() const { return m_dB2; }
    void SetB2(double value) { m_dB2 = value; }
    double GetX0() const { return m_dX0; }
    void SetX0(double value) { m_dX0 = value; }
    double GetY0() const { return m_dY0; }
    void SetY0(double value) { m_dY0 = value; }
    void Exchange(DbFieldsC& fields) override;

private:
    double m_dA0 = 0;
    double m_dA1 = 0;
    double m_dA2 = 0;
    double m_dB0 = 0;
    double m_dB1 = 0;
    double m_dB2 = 0;
    double m_dX0 = 0;
    double m_dY0 = 0;
};
class DbApprox1dTrfParamC : public DbTrfParamT<DbApprox1dTrfParamC, 4> {
public:
    long GetFlags() const { return m_lFlags; }
    void SetFlags(long value) { m_lFlags = value; }
    long GetHeightKind() const { return m_lHeightKind; }
    void SetHeightKind(long value) { m_lHeightKind = value; }
    double GetParA() const { return m_dParA; }
    void SetParA(double value) { m_dParA = value; }
    double GetParB() const { return m_dParB; }
    void SetParB(double value) { m_dParB = value; }
    double GetParC() const { return m_dParC; }
    void SetParC(double value) { m_dParC = value; }
    double GetX0() const { return m_dX0; }
    void SetX0(double value) { m_dX0 = value; }
    double GetY0() const { return m_dY0; }
    void SetY0(double value) { m_dY0 = value; }
    void Exchange(DbFieldsC& fields) override;

private:
    long m_lFlags = 0;
    long m_lHeightKind = 0;
    double m_dParA = 0;
    double m_dParB = 0;
    double m_dParC = 0;
    double m_dX0 = 0;
    double m_dY0 = 0;
};
class DbHybrid3dTrfParamC : public DbTrfParamT<DbHybrid3dTrfParamC, 5> {
public:
    long GetHeightKind() const { return m_lHeightKind; }
    void SetHeightKind(long value) { m_lHeightKind = value; }
    const DbTransformationRefC& GetLocationTransformation() const { return m_oLocationTransformation; }
    void SetLocationTransformation(const DbTransformationRefC& value) { m_oLocationTransformation = value; }
    const DbTransformationRefC& GetHeightTransformation() const { return m_oHeightTransformation; }
    void SetHeightTransformation(const DbTransformationRefC& value) { m_oHeightTransformation = value; }
    void Exchange(DbFieldsC& fields) override;

private:
    long m_lHeightKind = 0;
    DbTransformationRefC m_oLocationTransformation;
    DbTransformationRefC m_oHeightTransformation;
};
class DbAffineCol3dTrfParamC : public DbTrfParamT<DbAffineCol3dTrfParamC, 6> {
public:
    long GetHeightKind() const { return m_lHeightKind; }
    void SetHeightKind(long value) { m_lHeightKind = value; }
    long GetNumObservations() const { return m_lNumObservations; }
    void SetNumObservations(long value) { m_lNumObservations = value; }
    long GetNumPositions() const { return m_lNumPositions; }
    void SetNumPositions(long value) { m_lNumPositions = value; }
    double GetA11() const { return m_dA11; }
    void SetA11(double value) { m_dA11 = value; }
    double GetA12() const { return m_dA12; }
    void SetA12(double value) { m_dA12 = value; }
    double GetA21() const { return m_dA21; }
    void SetA21(double value) { m_dA21 = value; }
    double GetA22() const { return m_dA22; }
    void SetA22(double value) { m_dA22 = value; }
    double GetA31() const { return m_dA31; }
    void SetA31(double value) { m_dA31 = value; }
    double GetA32() const { return m_dA32; }
    void SetA32(double value) { m_dA32 = value; }
    double GetLambda0() const { return m_dLambda0; }
    void SetLambda0(double value) { m_dLambda0 = value; }
    double GetPhi0() const { return m_dPhi0; }
    void SetPhi0(double value) { m_dPhi0 = value; }
    double GetX0() const { return m_dX0; }
    void SetX0(double value) { m_dX0 = value; }
    double GetY0() const { return m_dY0; }
    void SetY0(double value) { m_dY0 = value; }
    double GetZ0() const { return m_dZ0; }
    void SetZ0(double value) { m_dZ0 = value; }
    double GetCharacteristicDistance() const { return m_dCharacteristicDistance; }
    void SetCharacteristicDistance(double value) { m_dCharacteristicDistance = value; }
    double GetSigmaXY() const { return m_dSigmaXY; }
    void SetSigmaXY(double value) { m_dSigmaXY = value; }
    double GetSigmaZ() const { return m_dSigmaZ; }
    void SetSigmaZ(double value) { m_dSigmaZ = value; }
    void Exchange(DbFieldsC& fields) override;

private:
    long m_lHeightKind = 0;
    long m_lNumObservations = 0;
    long m_lNumPositions = 0;
    double m_dA11 = 0;
    double m_dA12 = 0;
    double m_dA21 = 0;
    double m_dA22 = 0;
    double m_dA31 = 0;
    double m_dA32 = 0;
    double m_dLambda0 = 0;
    double m_dPhi0 = 0;
    double m_dX0 = 0;
    double m_dY0 = 0;
    double m_dZ0 = 0;
    double m_dCharacteristicDistance = 0;
    double m_dSigmaXY = 0;
    double m_dSigmaZ = 0;
};

class DbPrjParamC {
public:
    virtual ~DbPrjParamC() = default;
    virtual std::unique_ptr<DbPrjParamC> Clone() const = 0;
    virtual long GetKind() const = 0;
    virtual void Exchange(DbFieldsC& fields) = 0; // for storing
};
template <class Self, long Kind>
class DbPrjParamT : public DbPrjParamC {
public:
    std::unique_ptr<DbPrjParamC> Clone() const override
    {
        return std::make_unique<Self>(static_cast<const Self&>(*this));
    }
    long GetKind() const override { return Kind; }
};
class DbTransverseMercatorPrjParamC : public DbPrjParamT<DbTransverseMercatorPrjParamC, 1> {
public:
    double GetFalseEasting() const { return m_dFalseEasting; }
    void SetFalseEasting(double value) { m_dFalseEasting = value; }
    double GetFalseNorthing() const { return m_dFalseNorthing; }
    void SetFalseNorthing(double value) { m_dFalseNorthing = value; }
    double GetLambda0() const { return m_dLambda0; }
    void SetLambda0(double value) { m_dLambda0 = value; }
    double GetPhi0() const { return m_dPhi0; }
    void SetPhi0(double value) { m_dPhi0 = value; }
    double GetScale0() const { return m_dScale0; }
    void SetScale0(double value) { m_dScale0 = value; }
    double GetZoneWidth() const { return m_dZoneWidth; }
    void SetZoneWidth(double value) { m_dZoneWidth = value; }
    void Exchange(DbFieldsC& fields) override;

private:
    double m_dFalseEasting = 0;
    double m_dFalseNorthing = 0;
    double m_dLambda0 = 0;
    double m_dPhi0 = 0;
    double m_dScale0 = 0;
    double m_dZoneWidth = 0;
};
class DbUtmPrjParamC : public DbPrjParamT<DbUtmPrjParamC, 2> {
public:
    long GetHemisphere() const { return m_lHemisphere; }
    void SetHemisphere(long value) { m_lHemisphere = value; }
    long GetZoneNumber() const { return m_lZoneNumber; }
    void SetZoneNumber(long value) { m_lZoneNumber = value; }
    void Exchange(DbFieldsC& fields) override;

private:
    long m_lHemisphere = 0;
    long m_lZoneNumber = 0;
};
class DbLambertPrjParamC : public DbPrjParamT<DbLambertPrjParamC, 3> {
public:
    double GetFalseEasting() const { return m_dFalseEasting; }
    void SetFalseEasting(double value) { m_dFalseEasting = value; }
    double GetFalseNorthing() const { return m_dFalseNorthing; }
    void SetFalseNorthing(double value) { m_dFalseNorthing = value; }
    double GetLambda0() const { return m_dLambda0; }
    void SetLambda0(double value) { m_dLambda0 = value; }
    double GetPhi0() const { return m_dPhi0; }
    void SetPhi0(double value) { m_dPhi0 = value; }
    double GetScale() const { return m_dScale; }
    void SetScale(double value) { m_dScale = value; }
    void Exchange(DbFieldsC& fields) override;

private:
    double m_dFalseEasting = 0;
    double m_dFalseNorthing = 0;
    double m_dLambda0 = 0;
    double m_dPhi0 = 0;
    double m_dScale = 0;
};
class DbCustomizedPrjParamC : public DbPrjParamT<DbCustomizedPrjParamC, 4> {
public:
    long GetCustPrjKind() const { return m_lCustPrjKind; }
    void SetCustPrjKind(long value) { m_lCustPrjKind = value; }
    void Exchange(DbFieldsC& fields) override;

private:
    long m_lCustPrjKind = 0;
};
class DbObliqueMercatorPrjParamC : public DbPrjParamT<DbObliqueMercatorPrjParamC, 5> {
public:
    double GetFalseEasting() const { return m_dFalseEasting; }
    void SetFalseEasting(double value) { m_dFalseEasting = value; }
    double GetFalseNorthing() const { return m_dFalseNorthing; }
    void SetFalseNorthing(double value) { m_dFalseNorthing = value; }
    double GetLambda0() const { return m_dLambda0; }
    void SetLambda0(double value) { m_dLambda0 = value; }
    double GetPhi0() const { return m_dPhi0; }
    void SetPhi0(double value) { m_dPhi0 = value; }
    double GetAngle() const { return m_dAngle; }
    void SetAngle(double value) { m_dAngle = value; }
    double GetScale() const { return m_dScale; }
    void SetScale(double value) { m_dScale = value; }
    long GetAngleChoice() const { return m_lAngleChoice; }
    void SetAngleChoice(long value) { m_lAngleChoice = value; }
    void Exchange(DbFieldsC& fields) override;

private:
    double m_dFalseEasting = 0;
    double m_dFalseNorthing = 0;
    double m_dLambda0 = 0;
    double m_dPhi0 = 0;
    double m_dAngle = 0;
    double m_dScale = 0;
    long m_lAngleChoice = 0;
};
class DbCassiniSoldnerPrjParamC : public DbPrjParamT<DbCassiniSoldnerPrjParamC, 6> {
public:
    double GetFalseEasting() const { return m_dFalseEasting; }
    void SetFalseEasting(double value) { m_dFalseEasting = value; }
    double GetFalseNorthing() const { return m_dFalseNorthing; }
    void SetFalseNorthing(double value) { m_dFalseNorthing = value; }
    double GetLambda0() const { return m_dLambda0; }
    void SetLambda0(double value) { m_dLambda0 = value; }
    double GetPhi0() const { return m_dPhi0; }
    void SetPhi0(double value) { m_dPhi0 = value; }
    void Exchange(DbFieldsC& fields) override;

private:
    double m_dFalseEasting = 0;
    double m_dFalseNorthing = 0;
    double m_dLambda0 = 0;
    double m_dPhi0 = 0;
};
class DbMercatorPrjParamC : public DbPrjParamT<DbMercatorPrjParamC, 7> {
public:
    double GetFalseEasting() const { return m_dFalseEasting; }
    void SetFalseEasting(double value) { m_dFalseEasting = value; }
    double GetFalseNorthing() const { return m_dFalseNorthing; }
    void SetFalseNorthing(double value) { m_dFalseNorthing = value; }
    double GetLambda0() const { return m_dLambda0; }
    void SetLambda0(double value) { m_dLambda0 = value; }
    void Exchange(DbFieldsC& fields) override;

private:
    double m_dFalseEasting = 0;
    double m_dFalseNorthing = 0;
    double m_dLambda0 = 0;
};
class DbLambert2PrjParamC : public DbPrjParamT<DbLambert2PrjParamC, 8> {
public:
    double GetFalseEasting() const { return m_dFalseEasting; }
    void SetFalseEasting(double value) { m_dFalseEasting = value; }
    double GetFalseNorthing() const { return m_dFalseNorthing; }
    void SetFalseNorthing(double value) { m_dFalseNorthing = value; }
    double GetLambda0() const { return m_dLambda0; }
    void SetLambda0(double value) { m_dLambda0 = value; }
    double GetPhi0() const { return m_dPhi0; }
    void SetPhi0(double value) { m_dPhi0 = value; }
    double GetPhi1() const { return m_dPhi1; }
    void SetPhi1(double value) { m_dPhi1 = value; }
    double GetPhi2() const { return m_dPhi2; }
    void SetPhi2(double value) { m_dPhi2 = value; }
    void Exchange(DbFieldsC& fields) override;

private:
    double m_dFalseEasting = 0;
    double m_dFalseNorthing = 0;
    double m_dLambda0 = 0;
    double m_dPhi0 = 0;
    double m_dPhi1 = 0;
    double m_dPhi2 = 0;
};
class DbPolarStereographicPrjParamC : public DbPrjParamT<DbPolarStereographicPrjParamC, 9> {
public:
    double GetFalseEasting() const { return m_dFalseEasting; }
    void SetFalseEasting(double value) { m_dFalseEasting = value; }
    double GetFalseNorthing() const { return m_dFalseNorthing; }
    void SetFalseNorthing(double value) { m_dFalseNorthing = value; }
    double GetLambda0() const { return m_dLambda0; }
    void SetLambda0(double value) { m_dLambda0 = value; }
    double GetPhi0() const { return m_dPhi0; }
    void SetPhi0(double value) { m_dPhi0 = value; }
    double GetScale0() const { return m_dScale0; }
    void SetScale0(double value) { m_dScale0 = value; }
    void Exchange(DbFieldsC& fields) override;

private:
    double m_dFalseEasting = 0;
    double m_dFalseNorthing = 0;
    double m_dLambda0 = 0;
    double m_dPhi0 = 0;
    double m_dScale0 = 0;
};
class DbRectifiedSkewedOrthoPrjParamC : public DbPrjParamT<DbRectifiedSkewedOrthoPrjParamC, 10> {
public:
    double GetFalseEasting() const { return m_dFalseEasting; }
    void SetFalseEasting(double value) { m_dFalseEasting = value; }
    double GetFalseNorthing() const { return m_dFalseNorthing; }
    void SetFalseNorthing(double value) { m_dFalseNorthing = value; }
    double GetLambda0() const { return m_dLambda0; }
    void SetLambda0(double value) { m_dLambda0 = value; }
    double GetPhi0() const { return m_dPhi0; }
    void SetPhi0(double value) { m_dPhi0 = value; }
    double GetAngle() const { return m_dAngle; }
    void SetAngle(double value) { m_dAngle = value; }
    double GetScale0() const { return m_dScale0; }
    void SetScale0(double value) { m_dScale0 = value; }
    long GetAngleChoice() const { return m_lAngleChoice; }
    void SetAngleChoice(long value) { m_lAngleChoice = value; }
    bool GetRectify() const { return m_bRectify; }
    void SetRectify(bool value) { m_bRectify = value; }
    void Exchange(DbFieldsC& fields) override;

private:
    double m_dFalseEasting = 0;
    double m_dFalseNorthing = 0;
    double m_dLambda0 = 0;
    double m_dPhi0 = 0;
    double m_dAngle = 0;
    double m_dScale0 = 0;
    long m_lAngleChoice = 0;
    bool m_bRectify = false;
};
class DbDoubleStereographicPrjParamC : public DbPrjParamT<DbDoubleStereographicPrjParamC, 11> {
public:
    double GetFalseEasting() const { return m_dFalseEasting; }
    void SetFalseEasting(double value) { m_dFalseEasting = value; }
    double GetFalseNorthing() const { return m_dFalseNorthing; }
    void SetFalseNorthing(double value) { m_dFalseNorthing = value; }
    double GetLambda0() const { return m_dLambda0; }
    void SetLambda0(double value) { m_dLambda0 = value; }
    double GetPhi0() const { return m_dPhi0; }
    void SetPhi0(double value) { m_dPhi0 = value; }
    double GetScale() const { return m_dScale; }
    void SetScale(double value) { m_dScale = value; }
    void Exchange(DbFieldsC& fields) override;

private:
    double m_dFalseEasting = 0;
    double m_dFalseNorthing = 0;
    double m_dLambda0 = 0;
    double m_dPhi0 = 0;
    double m_dScale = 0;
};

// New parameters of a kind, null for an unknown one
std::unique_ptr<DbTrfParamC> MakeTrfParameters(long kind);
std::unique_ptr<DbPrjParamC> MakePrjParameters(long kind);
} // namespace ODM
