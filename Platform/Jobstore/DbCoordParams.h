#pragma once

#include "Jobstore/Fwd.h"

#include <memory>

namespace ODM {
class DbAffine2dTrfParamC;
class DbAffineCol3dTrfParamC;
class DbApprox1dTrfParamC;
class DbCassiniSoldnerPrjParamC;
class DbCustomizedPrjParamC;
class DbDoubleStereographicPrjParamC;
class DbHelmert2dTrfParamC;
class DbHelmert3dTrfParamC;
class DbHybrid3dTrfParamC;
class DbLambert2PrjParamC;
class DbLambertPrjParamC;
class DbMercatorPrjParamC;
class DbObliqueMercatorPrjParamC;
class DbPolarStereographicPrjParamC;
class DbPrjParamC;
class DbRectifiedSkewedOrthoPrjParamC;
class DbTransverseMercatorPrjParamC;
class DbTrfParamC;
class DbUtmPrjParamC;
} // namespace ODM

namespace ODM {
class DbTrfParamC {
public:
    virtual ~DbTrfParamC() = default;
    virtual std::unique_ptr<DbTrfParamC> Clone() const = 0;
    virtual long GetKind() const = 0;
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
    long GetFlags() const;
    void SetFlags(long);
    long GetHeightKind() const;
    void SetHeightKind(long);
    long GetModelKind() const;
    void SetModelKind(long);
    double GetRotationOriginX() const;
    void SetRotationOriginX(double);
    double GetRotationOriginY() const;
    void SetRotationOriginY(double);
    double GetRotationOriginZ() const;
    void SetRotationOriginZ(double);
    double GetRotationX() const;
    void SetRotationX(double);
    double GetRotationY() const;
    void SetRotationY(double);
    double GetRotationZ() const;
    void SetRotationZ(double);
    double GetShiftDX() const;
    void SetShiftDX(double);
    double GetShiftDY() const;
    void SetShiftDY(double);
    double GetShiftDZ() const;
    void SetShiftDZ(double);
    double GetScale() const;
    void SetScale(double);
};
class DbHelmert2dTrfParamC : public DbTrfParamT<DbHelmert2dTrfParamC, 2> {
public:
    long GetFlags() const;
    void SetFlags(long);
    long GetModelKind() const;
    void SetModelKind(long);
    double GetRotationOriginX() const;
    void SetRotationOriginX(double);
    double GetRotationOriginY() const;
    void SetRotationOriginY(double);
    double GetRotation() const;
    void SetRotation(double);
    double GetShiftDX() const;
    void SetShiftDX(double);
    double GetShiftDY() const;
    void SetShiftDY(double);
    double GetScale() const;
    void SetScale(double);
};
class DbAffine2dTrfParamC : public DbTrfParamT<DbAffine2dTrfParamC, 3> {
public:
    double GetA0() const;
    void SetA0(double);
    double GetA1() const;
    void SetA1(double);
    double GetA2() const;
    void SetA2(double);
    double GetB0() const;
    void SetB0(double);
    double GetB1() const;
    void SetB1(double);
    double GetB2() const;
    void SetB2(double);
    double GetX0() const;
    void SetX0(double);
    double GetY0() const;
    void SetY0(double);
};
class DbApprox1dTrfParamC : public DbTrfParamT<DbApprox1dTrfParamC, 4> {
public:
    long GetFlags() const;
    void SetFlags(long);
    long GetHeightKind() const;
    void SetHeightKind(long);
    double GetParA() const;
    void SetParA(double);
    double GetParB() const;
    void SetParB(double);
    double GetParC() const;
    void SetParC(double);
    double GetX0() const;
    void SetX0(double);
    double GetY0() const;
    void SetY0(double);
};
class DbHybrid3dTrfParamC : public DbTrfParamT<DbHybrid3dTrfParamC, 5> {
public:
    long GetHeightKind() const;
    void SetHeightKind(long);
    const DbTransformationRefC& GetLocationTransformation() const;
    void SetLocationTransformation(const DbTransformationRefC&);
    const DbTransformationRefC& GetHeightTransformation() const;
    void SetHeightTransformation(const DbTransformationRefC&);
};
class DbAffineCol3dTrfParamC : public DbTrfParamT<DbAffineCol3dTrfParamC, 6> {
public:
    long GetHeightKind() const;
    void SetHeightKind(long);
    long GetNumObservations() const;
    void SetNumObservations(long);
    long GetNumPositions() const;
    void SetNumPositions(long);
    double GetA11() const;
    void SetA11(double);
    double GetA12() const;
    void SetA12(double);
    double GetA21() const;
    void SetA21(double);
    double GetA22() const;
    void SetA22(double);
    double GetA31() const;
    void SetA31(double);
    double GetA32() const;
    void SetA32(double);
    double GetLambda0() const;
    void SetLambda0(double);
    double GetPhi0() const;
    void SetPhi0(double);
    double GetX0() const;
    void SetX0(double);
    double GetY0() const;
    void SetY0(double);
    double GetZ0() const;
    void SetZ0(double);
    double GetCharacteristicDistance() const;
    void SetCharacteristicDistance(double);
    double GetSigmaXY() const;
    void SetSigmaXY(double);
    double GetSigmaZ() const;
    void SetSigmaZ(double);
};

class DbPrjParamC {
public:
    virtual ~DbPrjParamC() = default;
    virtual std::unique_ptr<DbPrjParamC> Clone() const = 0;
    virtual long GetKind() const = 0;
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
    double GetFalseEasting() const;
    void SetFalseEasting(double);
    double GetFalseNorthing() const;
    void SetFalseNorthing(double);
    double GetLambda0() const;
    void SetLambda0(double);
    double GetPhi0() const;
    void SetPhi0(double);
    double GetScale0() const;
    void SetScale0(double);
    double GetZoneWidth() const;
    void SetZoneWidth(double);
};
class DbUtmPrjParamC : public DbPrjParamT<DbUtmPrjParamC, 2> {
public:
    long GetHemisphere() const;
    void SetHemisphere(long);
    long GetZoneNumber() const;
    void SetZoneNumber(long);
};
class DbLambertPrjParamC : public DbPrjParamT<DbLambertPrjParamC, 3> {
public:
    double GetFalseEasting() const;
    void SetFalseEasting(double);
    double GetFalseNorthing() const;
    void SetFalseNorthing(double);
    double GetLambda0() const;
    void SetLambda0(double);
    double GetPhi0() const;
    void SetPhi0(double);
    double GetScale() const;
    void SetScale(double);
};
class DbCustomizedPrjParamC : public DbPrjParamT<DbCustomizedPrjParamC, 4> {
public:
    long GetCustPrjKind() const;
    void SetCustPrjKind(long);
};
class DbObliqueMercatorPrjParamC : public DbPrjParamT<DbObliqueMercatorPrjParamC, 5> {
public:
    double GetFalseEasting() const;
    void SetFalseEasting(double);
    double GetFalseNorthing() const;
    void SetFalseNorthing(double);
    double GetLambda0() const;
    void SetLambda0(double);
    double GetPhi0() const;
    void SetPhi0(double);
    double GetAngle() const;
    void SetAngle(double);
    double GetScale() const;
    void SetScale(double);
    long GetAngleChoice() const;
    void SetAngleChoice(long);
};
class DbCassiniSoldnerPrjParamC : public DbPrjParamT<DbCassiniSoldnerPrjParamC, 6> {
public:
    double GetFalseEasting() const;
    void SetFalseEasting(double);
    double GetFalseNorthing() const;
    void SetFalseNorthing(double);
    double GetLambda0() const;
    void SetLambda0(double);
    double GetPhi0() const;
    void SetPhi0(double);
};
class DbMercatorPrjParamC : public DbPrjParamT<DbMercatorPrjParamC, 7> {
public:
    double GetFalseEasting() const;
    void SetFalseEasting(double);
    double GetFalseNorthing() const;
    void SetFalseNorthing(double);
    double GetLambda0() const;
    void SetLambda0(double);
};
class DbLambert2PrjParamC : public DbPrjParamT<DbLambert2PrjParamC, 8> {
public:
    double GetFalseEasting() const;
    void SetFalseEasting(double);
    double GetFalseNorthing() const;
    void SetFalseNorthing(double);
    double GetLambda0() const;
    void SetLambda0(double);
    double GetPhi0() const;
    void SetPhi0(double);
    double GetPhi1() const;
    void SetPhi1(double);
    double GetPhi2() const;
    void SetPhi2(double);
};
class DbPolarStereographicPrjParamC : public DbPrjParamT<DbPolarStereographicPrjParamC, 9> {
public:
    double GetFalseEasting() const;
    void SetFalseEasting(double);
    double GetFalseNorthing() const;
    void SetFalseNorthing(double);
    double GetLambda0() const;
    void SetLambda0(double);
    double GetPhi0() const;
    void SetPhi0(double);
    double GetScale0() const;
    void SetScale0(double);
};
class DbRectifiedSkewedOrthoPrjParamC : public DbPrjParamT<DbRectifiedSkewedOrthoPrjParamC, 10> {
public:
    double GetFalseEasting() const;
    void SetFalseEasting(double);
    double GetFalseNorthing() const;
    void SetFalseNorthing(double);
    double GetLambda0() const;
    void SetLambda0(double);
    double GetPhi0() const;
    void SetPhi0(double);
    double GetAngle() const;
    void SetAngle(double);
    double GetScale0() const;
    void SetScale0(double);
    long GetAngleChoice() const;
    void SetAngleChoice(long);
    bool GetRectify() const;
    void SetRectify(bool);
};
class DbDoubleStereographicPrjParamC : public DbPrjParamT<DbDoubleStereographicPrjParamC, 11> {
public:
    double GetFalseEasting() const;
    void SetFalseEasting(double);
    double GetFalseNorthing() const;
    void SetFalseNorthing(double);
    double GetLambda0() const;
    void SetLambda0(double);
    double GetPhi0() const;
    void SetPhi0(double);
    double GetScale() const;
    void SetScale(double);
};
} // namespace ODM
