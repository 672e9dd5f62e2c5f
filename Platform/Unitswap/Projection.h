#pragma once

#include <memory>
#include <string>

namespace CVT {
class CassiniSoldnerPrjParamC;
class DoubleStereographicPrjParamC;
class EllipsoidC;
class Lambert2PrjParamC;
class LambertPrjParamC;
class MapProjectionC;
class MercatorPrjParamC;
class ObliqueMercatorPrjParamC;
class PolarStereographicPrjParamC;
class PrjParamC;
class ProjectionC;
class RectifiedSkewedOrthoPrjParamC;
class TransverseMercatorPrjParamC;
class UtmPrjParamC;
} // namespace CVT

namespace CVT {
// Value; default: empty name, 0, 0
class EllipsoidC {
public:
    EllipsoidC();
    EllipsoidC(const std::wstring& name, double semiMajorAxis, double flattening);
    const std::wstring& GetName() const;
    double GetSemiMajorAxis() const;
    double GetFlattening() const;
};

class PrjParamC {
public:
    virtual ~PrjParamC();
    virtual std::unique_ptr<PrjParamC> Clone() const = 0;
    virtual int GetKind() const = 0;
};
template <class Self, int Kind>
class PrjParamT : public PrjParamC {
public:
    std::unique_ptr<PrjParamC> Clone() const override
    {
        return std::make_unique<Self>(static_cast<const Self&>(*this));
    }
    int GetKind() const override { return Kind; }
};

// Default in brackets, else 0
class TransverseMercatorPrjParamC : public PrjParamT<TransverseMercatorPrjParamC, 1> {
public:
    double GetFalseE() const;
    void SetFalseE(double);
    double GetFalseN() const;
    void SetFalseN(double);
    double GetLambda0() const;
    void SetLambda0(double);
    double GetPhi0() const;
    void SetPhi0(double);
    double GetScale0() const;
    void SetScale0(double);
    double GetZoneWidth() const;
    void SetZoneWidth(double);
};
class UtmPrjParamC : public PrjParamT<UtmPrjParamC, 2> {
public:
    int GetHemisphere() const;
    void SetHemisphere(int);
    int GetZoneNumber() const;
    void SetZoneNumber(int);
};
class LambertPrjParamC : public PrjParamT<LambertPrjParamC, 3> {
public:
    double GetFalseE() const;
    void SetFalseE(double);
    double GetFalseN() const;
    void SetFalseN(double);
    double GetLambda0() const;
    void SetLambda0(double);
    double GetPhi0() const;
    void SetPhi0(double);
    double GetScale() const;
    void SetScale(double);
};
class ObliqueMercatorPrjParamC : public PrjParamT<ObliqueMercatorPrjParamC, 5> {
public:
    double GetFalseE() const;
    void SetFalseE(double);
    double GetFalseN() const;
    void SetFalseN(double);
    double GetLambda0() const;
    void SetLambda0(double);
    double GetPhi0() const;
    void SetPhi0(double);
    double GetAngle() const;
    void SetAngle(double);
    double GetScale() const;
    void SetScale(double);
    int GetAngleChoice() const;
    void SetAngleChoice(int);
};
class CassiniSoldnerPrjParamC : public PrjParamT<CassiniSoldnerPrjParamC, 6> {
public:
    double GetFalseE() const;
    void SetFalseE(double);
    double GetFalseN() const;
    void SetFalseN(double);
    double GetLambda0() const;
    void SetLambda0(double);
    double GetPhi0() const;
    void SetPhi0(double);
};
class MercatorPrjParamC : public PrjParamT<MercatorPrjParamC, 7> {
public:
    double GetFalseE() const;
    void SetFalseE(double);
    double GetFalseN() const;
    void SetFalseN(double);
    double GetLambda0() const;
    void SetLambda0(double);
};
class Lambert2PrjParamC : public PrjParamT<Lambert2PrjParamC, 8> {
public:
    double GetFalseE() const;
    void SetFalseE(double);
    double GetFalseN() const;
    void SetFalseN(double);
    double GetLambda0() const;
    void SetLambda0(double);
    double GetPhi0() const;
    void SetPhi0(double);
    double GetPhi1() const;
    void SetPhi1(double);
    double GetPhi2() const;
    void SetPhi2(double);
};
class PolarStereographicPrjParamC : public PrjParamT<PolarStereographicPrjParamC, 9> {
public:
    double GetFalseE() const;
    void SetFalseE(double);
    double GetFalseN() const;
    void SetFalseN(double);
    double GetLambda0() const;
    void SetLambda0(double);
    double GetPhi0() const;
    void SetPhi0(double);
    double GetScale0() const;
    void SetScale0(double);
};
class RectifiedSkewedOrthoPrjParamC : public PrjParamT<RectifiedSkewedOrthoPrjParamC, 10> {
public:
    double GetFalseE() const;
    void SetFalseE(double);
    double GetFalseN() const;
    void SetFalseN(double);
    double GetLambda0() const;
    void SetLambda0(double);
    double GetPhi0() const;
    void SetPhi0(double);
    double GetAngle() const;
    void SetAngle(double);
    double GetScale0() const;
    void SetScale0(double);
    int GetAngleChoice() const;
    void SetAngleChoice(int);
    bool GetRectify() const;
    void SetRectify(bool);
};
class DoubleStereographicPrjParamC : public PrjParamT<DoubleStereographicPrjParamC, 11> {
public:
    double GetFalseE() const;
    void SetFalseE(double);
    double GetFalseN() const;
    void SetFalseN(double);
    double GetLambda0() const;
    void SetLambda0(double);
    double GetPhi0() const;
    void SetPhi0(double);
    double GetScale() const;
    void SetScale(double);
};

// Value; kind 0 and no parameters by default
class ProjectionC {
public:
    ProjectionC();
    ProjectionC(const std::wstring& name, const PrjParamC& parameters);
    const std::wstring& GetName() const;
    int GetKind() const;
    const PrjParamC* GetParameters() const;
    void SetParameters(const PrjParamC& parameters);
};

class MapProjectionC {
public:
    MapProjectionC(const ProjectionC& projection, const EllipsoidC& ellipsoid);

    // fromGrid: northing, easting; else latitude, longitude
    double GetConvergence(bool fromGrid, double ord1, double ord2) const;

    double GetPosScaleFactor(bool fromGrid, double ord1, double ord2) const;
    void Forward(double lat, double lon, double& north, double& east) const;
    void Inverse(double north, double east, double& lat, double& lon) const;
};
} // namespace CVT
