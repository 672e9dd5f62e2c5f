#pragma once

#include <memory>
#include <string>

namespace CVT {

class EllipsoidC {
public:
    EllipsoidC() = default;
    EllipsoidC(const std::wstring& name, double semiMajorAxis, double flattening)
        : m_strName(name), m_dSemiMajorAxis(semiMajorAxis), m_dFlattening(flattening)
    {}
    const std::wstring& GetName() const { return m_strName; }
    double GetSemiMajorAxis() const { return m_dSemiMajorAxis; }
    double GetFlattening() const { return m_dFlattening; }

private:
    std::wstring m_strName;
    double m_dSemiMajorAxis = 0;
    double m_dFlattening = 0;
};
inline const EllipsoidC WGS84{L"WGS 1984", 6378137, 1 / 298.257223563};

// Parameters of a map projection: radians and metres. The kind is the number that the job stores.
class PrjParamC {
public:
    virtual ~PrjParamC() = default;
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

// Transverse Mercator. The zone width is kept for the job and takes no part in the projection.
class TransverseMercatorPrjParamC : public PrjParamT<TransverseMercatorPrjParamC, 1> {
public:
    double GetFalseE() const { return m_dFalseE; }
    void SetFalseE(double value) { m_dFalseE = value; }
    double GetFalseN() const { return m_dFalseN; }
    void SetFalseN(double value) { m_dFalseN = value; }
    double GetLambda0() const { return m_dLambda0; }
    void SetLambda0(double value) { m_dLambda0 = value; }
    double GetPhi0() const { return m_dPhi0; }
    void SetPhi0(double value) { m_dPhi0 = value; }
    double GetScale0() const { return m_dScale0; }
    void SetScale0(double value) { m_dScale0 = value; }
    double GetZoneWidth() const { return m_dZoneWidth; }
    void SetZoneWidth(double value) { m_dZoneWidth = value; }

private:
    double m_dFalseE = 0;
    double m_dFalseN = 0;
    double m_dLambda0 = 0;
    double m_dPhi0 = 0;
    double m_dScale0 = 1;
    double m_dZoneWidth = 0.10471975511965977;
};

// UTM. Hemisphere 0 north, 1 south.
class UtmPrjParamC : public PrjParamT<UtmPrjParamC, 2> {
public:
    int GetHemisphere() const { return m_iHemisphere; }
    void SetHemisphere(int value) { m_iHemisphere = value; }
    int GetZoneNumber() const { return m_iZoneNumber; }
    void SetZoneNumber(int value) { m_iZoneNumber = value; }

private:
    int m_iHemisphere = 0;
    int m_iZoneNumber = 0;
};

// Lambert conformal conic with one standard parallel.
class LambertPrjParamC : public PrjParamT<LambertPrjParamC, 3> {
public:
    double GetFalseE() const { return m_dFalseE; }
    void SetFalseE(double value) { m_dFalseE = value; }
    double GetFalseN() const { return m_dFalseN; }
    void SetFalseN(double value) { m_dFalseN = value; }
    double GetLambda0() const { return m_dLambda0; }
    void SetLambda0(double value) { m_dLambda0 = value; }
    double GetPhi0() const { return m_dPhi0; }
    void SetPhi0(double value) { m_dPhi0 = value; }
    double GetScale() const { return m_dScale; }
    void SetScale(double value) { m_dScale = value; }

private:
    double m_dFalseE = 0;
    double m_dFalseN = 0;
    double m_dLambda0 = 0;
    double m_dPhi0 = 0;
    double m_dScale = 0;
};

// Hotine oblique Mercator, false values at the centre. AngleChoice: 0 the angle is gamma, 1 alpha.
class ObliqueMercatorPrjParamC : public PrjParamT<ObliqueMercatorPrjParamC, 5> {
public:
    double GetFalseE() const { return m_dFalseE; }
    void SetFalseE(double value) { m_dFalseE = value; }
    double GetFalseN() const { return m_dFalseN; }
    void SetFalseN(double value) { m_dFalseN = value; }
    double GetLambda0() const { return m_dLambda0; }
    void SetLambda0(double value) { m_dLambda0 = value; }
    double GetPhi0() const { return m_dPhi0; }
    void SetPhi0(double value) { m_dPhi0 = value; }
    double GetAngle() const { return m_dAngle; }
    void SetAngle(double value) { m_dAngle = value; }
    double GetScale() const { return m_dScale; }
    void SetScale(double value) { m_dScale = value; }
    int GetAngleChoice() const { return m_iAngleChoice; }
    void SetAngleChoice(int value) { m_iAngleChoice = value; }

private:
    double m_dFalseE = 0;
    double m_dFalseN = 0;
    double m_dLambda0 = 0;
    double m_dPhi0 = 0;
    double m_dAngle = 0;
    double m_dScale = 0;
    int m_iAngleChoice = 0;
};

// Cassini-Soldner.
class CassiniSoldnerPrjParamC : public PrjParamT<CassiniSoldnerPrjParamC, 6> {
public:
    double GetFalseE() const { return m_dFalseE; }
    void SetFalseE(double value) { m_dFalseE = value; }
    double GetFalseN() const { return m_dFalseN; }
    void SetFalseN(double value) { m_dFalseN = value; }
    double GetLambda0() const { return m_dLambda0; }
    void SetLambda0(double value) { m_dLambda0 = value; }
    double GetPhi0() const { return m_dPhi0; }
    void SetPhi0(double value) { m_dPhi0 = value; }

private:
    double m_dFalseE = 0;
    double m_dFalseN = 0;
    double m_dLambda0 = 0;
    double m_dPhi0 = 0;
};

// Mercator.
class MercatorPrjParamC : public PrjParamT<MercatorPrjParamC, 7> {
public:
    double GetFalseE() const { return m_dFalseE; }
    void SetFalseE(double value) { m_dFalseE = value; }
    double GetFalseN() const { return m_dFalseN; }
    void SetFalseN(double value) { m_dFalseN = value; }
    double GetLambda0() const { return m_dLambda0; }
    void SetLambda0(double value) { m_dLambda0 = value; }

private:
    double m_dFalseE = 0;
    double m_dFalseN = 0;
    double m_dLambda0 = 0;
};

// Lambert conformal conic with two standard parallels.
class Lambert2PrjParamC : public PrjParamT<Lambert2PrjParamC, 8> {
public:
    double GetFalseE() const { return m_dFalseE; }
    void SetFalseE(double value) { m_dFalseE = value; }
    double GetFalseN() const { return m_dFalseN; }
    void SetFalseN(double value) { m_dFalseN = value; }
    double GetLambda0() const { return m_dLambda0; }
    void SetLambda0(double value) { m_dLambda0 = value; }
    double GetPhi0() const { return m_dPhi0; }
    void SetPhi0(double value) { m_dPhi0 = value; }
    double GetPhi1() const { return m_dPhi1; }
    void SetPhi1(double value) { m_dPhi1 = value; }
    double GetPhi2() const { return m_dPhi2; }
    void SetPhi2(double value) { m_dPhi2 = value; }

private:
    double m_dFalseE = 0;
    double m_dFalseN = 0;
    double m_dLambda0 = 0;
    double m_dPhi0 = 0;
    double m_dPhi1 = 0;
    double m_dPhi2 = 0;
};

// Polar stereographic; the sign of Phi0 tells the pole.
class PolarStereographicPrjParamC : public PrjParamT<PolarStereographicPrjParamC, 9> {
public:
    double GetFalseE() const { return m_dFalseE; }
    void SetFalseE(double value) { m_dFalseE = value; }
    double GetFalseN() const { return m_dFalseN; }
    void SetFalseN(double value) { m_dFalseN = value; }
    double GetLambda0() const { return m_dLambda0; }
    void SetLambda0(double value) { m_dLambda0 = value; }
    double GetPhi0() const { return m_dPhi0; }
    void SetPhi0(double value) { m_dPhi0 = value; }
    double GetScale0() const { return m_dScale0; }
    void SetScale0(double value) { m_dScale0 = value; }

private:
    double m_dFalseE = 0;
    double m_dFalseN = 0;
    double m_dLambda0 = 0;
    double m_dPhi0 = 0;
    double m_dScale0 = 0;
};

// Rectified skew orthomorphic. AngleChoice: 0 gamma, 1 alpha. Rectify turns the grid to north.
class RectifiedSkewedOrthoPrjParamC : public PrjParamT<RectifiedSkewedOrthoPrjParamC, 10> {
public:
    double GetFalseE() const { return m_dFalseE; }
    void SetFalseE(double value) { m_dFalseE = value; }
    double GetFalseN() const { return m_dFalseN; }
    void SetFalseN(double value) { m_dFalseN = value; }
    double GetLambda0() const { return m_dLambda0; }
    void SetLambda0(double value) { m_dLambda0 = value; }
    double GetPhi0() const { return m_dPhi0; }
    void SetPhi0(double value) { m_dPhi0 = value; }
    double GetAngle() const { return m_dAngle; }
    void SetAngle(double value) { m_dAngle = value; }
    double GetScale0() const { return m_dScale0; }
    void SetScale0(double value) { m_dScale0 = value; }
    int GetAngleChoice() const { return m_iAngleChoice; }
    void SetAngleChoice(int value) { m_iAngleChoice = value; }
    bool GetRectify() const { return m_bRectify; }
    void SetRectify(bool value) { m_bRectify = value; }

private:
    double m_dFalseE = 0;
    double m_dFalseN = 0;
    double m_dLambda0 = 0;
    double m_dPhi0 = 0;
    double m_dAngle = 0;
    double m_dScale0 = 0;
    int m_iAngleChoice = 0;
    bool m_bRectify = false;
};

// Double stereographic (oblique stereographic).
class DoubleStereographicPrjParamC : public PrjParamT<DoubleStereographicPrjParamC, 11> {
public:
    double GetFalseE() const { return m_dFalseE; }
    void SetFalseE(double value) { m_dFalseE = value; }
    double GetFalseN() const { return m_dFalseN; }
    void SetFalseN(double value) { m_dFalseN = value; }
    double GetLambda0() const { return m_dLambda0; }
    void SetLambda0(double value) { m_dLambda0 = value; }
    double GetPhi0() const { return m_dPhi0; }
    void SetPhi0(double value) { m_dPhi0 = value; }
    double GetScale() const { return m_dScale; }
    void SetScale(double value) { m_dScale = value; }

private:
    double m_dFalseE = 0;
    double m_dFalseN = 0;
    double m_dLambda0 = 0;
    double m_dPhi0 = 0;
    double m_dScale = 0;
};

// A named projection; kind 0 and no parameters by default.
class ProjectionC {
public:
    ProjectionC() = default;
    ProjectionC(const std::wstring& name, const PrjParamC& parameters) : m_strName(name) { SetParameters(parameters); }
    const std::wstring& GetName() const { return m_strName; }
    int GetKind() const { return m_pParameters ? m_pParameters->GetKind() : 0; }
    const PrjParamC* GetParameters() const { return m_pParameters.get(); }
    void SetParameters(const PrjParamC& parameters) { m_pParameters = parameters.Clone(); }

private:
    std::wstring m_strName;
    std::shared_ptr<const PrjParamC> m_pParameters; // never changed, so copies share it
};

// Projects between an ellipsoid and its grid. Every function throws ErrorC: kind 20 when the parameters are refused, 21
// when the point lies outside the usable range.
class MapProjectionC {
public:
    MapProjectionC(const ProjectionC& projection, const EllipsoidC& ellipsoid);

    // True azimuth − grid azimuth. fromGrid: the ordinates are northing and easting, else latitude and longitude.
    double GetConvergence(bool fromGrid, double ord1, double ord2) const;

    // Length on the grid / length on the ellipsoid at the point.
    double GetPosScaleFactor(bool fromGrid, double ord1, double ord2) const;

    void Forward(double lat, double lon, double& north, double& east) const;
    void Inverse(double north, double east, double& lat, double& lon) const;

private:
    std::string m_strDefinition; // for PROJ; empty: there is none for these parameters
};
} // namespace CVT
