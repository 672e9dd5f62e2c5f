#pragma once

#include "Unitswap/ControlPointPair.h"

#include <array>
#include <cmath>
#include <memory>
#include <string>

namespace CVT {

class TransformationC;

// Parameters of a transformation. The kind is the number that the job stores.
class TrfParamC {
public:
    virtual ~TrfParamC() = default;
    virtual std::unique_ptr<TrfParamC> Clone() const = 0;
    virtual int GetKind() const = 0;

    // What rotation and scale count from, as the job stores it. The rotation origin is the centroid of the points that
    // a determination had.
    enum ModelT : long { ABOUT_ORIGIN = 1, ABOUT_CENTROID = 2 };
};
template <class Self, int Kind>
class TrfParamT : public TrfParamC {
public:
    std::unique_ptr<TrfParamC> Clone() const override
    {
        return std::make_unique<Self>(static_cast<const Self&>(*this));
    }
    int GetKind() const override { return Kind; }
};

// Seven parameters between cartesian systems, with exact rotation matrices that turn the axes.
class Helmert3dTrfParamC : public TrfParamT<Helmert3dTrfParamC, 1> {
public:
    // Flags of the parameters that a determination keeps, as the job stores them
    enum FixedT : long {
        FIX_DX = 1,
        FIX_DY = 2,
        FIX_DZ = 4,
        FIX_ROTATION_X = 8,
        FIX_ROTATION_Y = 16,
        FIX_ROTATION_Z = 32,
        FIX_SCALE = 64,
        FIX_ROTATIONS = FIX_ROTATION_X | FIX_ROTATION_Y | FIX_ROTATION_Z
    };
    long GetFlags() const { return m_lFlags; }
    void SetFlags(long value) { m_lFlags = value; }
    long GetHeightKind() const { return m_lHeightKind; }
    void SetHeightKind(long value) { m_lHeightKind = value; }
    long GetModelKind() const { return m_lModelKind; }
    void SetModelKind(long value) { m_lModelKind = value; }
    double GetRotOrgX() const { return m_dRotOrgX; }
    void SetRotOrgX(double value) { m_dRotOrgX = value; }
    double GetRotOrgY() const { return m_dRotOrgY; }
    void SetRotOrgY(double value) { m_dRotOrgY = value; }
    double GetRotOrgZ() const { return m_dRotOrgZ; }
    void SetRotOrgZ(double value) { m_dRotOrgZ = value; }
    double GetRotX() const { return m_dRotX; }
    void SetRotX(double value) { m_dRotX = value; }
    double GetRotY() const { return m_dRotY; }
    void SetRotY(double value) { m_dRotY = value; }
    double GetRotZ() const { return m_dRotZ; }
    void SetRotZ(double value) { m_dRotZ = value; }
    double GetScale() const { return m_dScale; }
    void SetScale(double value) { m_dScale = value; }
    double GetShiftDX() const { return m_dShiftDX; }
    void SetShiftDX(double value) { m_dShiftDX = value; }
    double GetShiftDY() const { return m_dShiftDY; }
    void SetShiftDY(double value) { m_dShiftDY = value; }
    double GetShiftDZ() const { return m_dShiftDZ; }
    void SetShiftDZ(double value) { m_dShiftDZ = value; }

private:
    long m_lFlags = 0;
    long m_lHeightKind = 0;
    long m_lModelKind = 1;
    double m_dRotOrgX = 0;
    double m_dRotOrgY = 0;
    double m_dRotOrgZ = 0;
    double m_dRotX = 0;
    double m_dRotY = 0;
    double m_dRotZ = 0;
    double m_dScale = 1;
    double m_dShiftDX = 0;
    double m_dShiftDY = 0;
    double m_dShiftDZ = 0;
};

// Shift, rotation (in the sense of azimuths) and scale in the plane: X northing, Y easting.
class Helmert2dTrfParamC : public TrfParamT<Helmert2dTrfParamC, 2> {
public:
    enum FixedT : long { FIX_DX = 1, FIX_DY = 2, FIX_ROTATION = 4, FIX_SCALE = 8 };
    long GetFlags() const { return m_lFlags; }
    void SetFlags(long value) { m_lFlags = value; }
    long GetModelKind() const { return m_lModelKind; }
    void SetModelKind(long value) { m_lModelKind = value; }
    double GetRotOrgX() const { return m_dRotOrgX; }
    void SetRotOrgX(double value) { m_dRotOrgX = value; }
    double GetRotOrgY() const { return m_dRotOrgY; }
    void SetRotOrgY(double value) { m_dRotOrgY = value; }
    double GetRotation() const { return m_dRotation; }
    void SetRotation(double value) { m_dRotation = value; }
    double GetScale() const { return m_dScale; }
    void SetScale(double value) { m_dScale = value; }
    double GetShiftDX() const { return m_dShiftDX; }
    void SetShiftDX(double value) { m_dShiftDX = value; }
    double GetShiftDY() const { return m_dShiftDY; }
    void SetShiftDY(double value) { m_dShiftDY = value; }

private:
    long m_lFlags = 0;
    long m_lModelKind = 1;
    double m_dRotOrgX = 0;
    double m_dRotOrgY = 0;
    double m_dRotation = 0;
    double m_dScale = 1;
    double m_dShiftDX = 0;
    double m_dShiftDY = 0;
};

// Heights by an inclined plane: z + A·(x − X0) + B·(y − Y0) + C.
class Approx1dTrfParamC : public TrfParamT<Approx1dTrfParamC, 4> {
public:
    enum FixedT : long { FIX_TILTS = 1 | 2, FIX_SHIFT = 4 };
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

private:
    long m_lFlags = 0;
    long m_lHeightKind = 0;
    double m_dParA = 0;
    double m_dParB = 0;
    double m_dParC = 0;
    double m_dX0 = 0;
    double m_dY0 = 0;
};

// Plan by one transformation, heights by another. The setters copy, null removes.
class Hybrid3dTrfParamC : public TrfParamT<Hybrid3dTrfParamC, 5> {
public:
    // Of the heights that the transformation leads to.
    long GetHeightKind() const { return m_lHeightKind; }
    void SetHeightKind(long value) { m_lHeightKind = value; }
    const TransformationC* GetLocationTransformation() const { return m_pLocation.get(); }
    void SetLocationTransformation(const TransformationC* value);
    const TransformationC* GetHeightTransformation() const { return m_pHeight.get(); }
    void SetHeightTransformation(const TransformationC* value);

private:
    long m_lHeightKind = 0;
    std::shared_ptr<const TransformationC> m_pLocation; // never changed, so copies share them
    std::shared_ptr<const TransformationC> m_pHeight;
};

// A transformation that jobs keep and export but that is not computed (affine, kinds 3 and 6). A conversion that needs
// it throws ErrorC.
class ForeignTrfParamC : public TrfParamC {
public:
    explicit ForeignTrfParamC(int kind) : m_iKind(kind) {}
    std::unique_ptr<TrfParamC> Clone() const override { return std::make_unique<ForeignTrfParamC>(*this); }
    int GetKind() const override { return m_iKind; }

private:
    int m_iKind;
};

// A named transformation with the points that it was determined from; empty = identity.
class TransformationC {
public:
    TransformationC() = default;
    TransformationC(const std::wstring& name, const TrfParamC& parameters, const ControlPointPairSetC& pairs)
        : m_strName(name), m_pParameters(parameters.Clone()), m_oPairs(pairs)
    {}
    const std::wstring& GetName() const { return m_strName; }
    int GetTransformationKind() const { return m_pParameters ? m_pParameters->GetKind() : 0; }
    const TrfParamC* GetParameters() const { return m_pParameters.get(); }
    void SetParameters(const TrfParamC& parameters) { m_pParameters = parameters.Clone(); }
    unsigned GetNumberControlPointPairs() const { return m_oPairs.GetCount(); }
    const ControlPointPairC& GetControlPointPair(unsigned index) const { return m_oPairs.At(index); }

private:
    std::wstring m_strName;
    std::shared_ptr<const TrfParamC> m_pParameters; // never changed, so copies share it
    ControlPointPairSetC m_oPairs;
};

// Applies a transformation to coordinates: northing, easting, height or cartesian X, Y, Z. Outputs may be the inputs.
class TransformerC {
public:
    // Throws ErrorC 40 for a transformation that cannot be computed.
    explicit TransformerC(const TransformationC& transformation);
    void ApplyForward(double x, double y, double z, double& outX, double& outY, double& outZ) const;
    void ApplyBackward(double x, double y, double z, double& outX, double& outY, double& outZ) const;

    // Scale of lengths in the plane.
    double GetPlaneScale() const { return std::hypot(m_oPlane.m_dCos, m_oPlane.m_dSin); }

private:
    // x' = origin + shift + s·R·(x − origin)
    struct PlaneT {
        double m_dOrgX = 0, m_dOrgY = 0, m_dShiftX = 0, m_dShiftY = 0;
        double m_dCos = 1, m_dSin = 0; // with the scale
    };
    struct LevelT {
        double m_dA = 0, m_dB = 0, m_dC = 0, m_dX0 = 0, m_dY0 = 0;
        double At(double x, double y) const { return m_dA * (x - m_dX0) + m_dB * (y - m_dY0) + m_dC; }
    };
    struct SpaceT {
        std::array<double, 3> m_adOrigin{}, m_adShift{};
        std::array<std::array<double, 3>, 3> m_aadTurn{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
        double m_dScale = 1;
    };
    void Add(const TransformationC* transformation);

    bool m_bSpace = false;
    PlaneT m_oPlane;
    LevelT m_oLevel;
    SpaceT m_oSpace;
};
} // namespace CVT
