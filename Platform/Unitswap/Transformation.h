#pragma once

#include <memory>
#include <string>

namespace CVT {
class Approx1dTrfParamC;
class ControlPointPairC;
class ControlPointPairSetC;
class Helmert2dTrfParamC;
class Helmert3dTrfParamC;
class Hybrid3dTrfParamC;
class TransformationC;
class TransformerC;
class TrfParamC;
} // namespace CVT

namespace CVT {
class TrfParamC {
public:
    virtual ~TrfParamC();
    virtual std::unique_ptr<TrfParamC> Clone() const = 0;
    virtual int GetKind() const = 0;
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

class Helmert3dTrfParamC : public TrfParamT<Helmert3dTrfParamC, 1> {
public:
    long GetFlags() const;
    void SetFlags(long);
    long GetHeightKind() const;
    void SetHeightKind(long);
    long GetModelKind() const;
    void SetModelKind(long);
    double GetRotOrgX() const;
    void SetRotOrgX(double);
    double GetRotOrgY() const;
    void SetRotOrgY(double);
    double GetRotOrgZ() const;
    void SetRotOrgZ(double);
    double GetRotX() const;
    void SetRotX(double);
    double GetRotY() const;
    void SetRotY(double);
    double GetRotZ() const;
    void SetRotZ(double);
    double GetScale() const;
    void SetScale(double);
    double GetShiftDX() const;
    void SetShiftDX(double);
    double GetShiftDY() const;
    void SetShiftDY(double);
    double GetShiftDZ() const;
    void SetShiftDZ(double);
};
class Helmert2dTrfParamC : public TrfParamT<Helmert2dTrfParamC, 2> {
public:
    long GetFlags() const;
    void SetFlags(long);
    long GetModelKind() const;
    void SetModelKind(long);
    double GetRotOrgX() const;
    void SetRotOrgX(double);
    double GetRotOrgY() const;
    void SetRotOrgY(double);
    double GetRotation() const;
    void SetRotation(double);
    double GetScale() const;
    void SetScale(double);
    double GetShiftDX() const;
    void SetShiftDX(double);
    double GetShiftDY() const;
    void SetShiftDY(double);
};
class Approx1dTrfParamC : public TrfParamT<Approx1dTrfParamC, 4> {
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

// The setters copy, null removes
class Hybrid3dTrfParamC : public TrfParamT<Hybrid3dTrfParamC, 5> {
public:
    long GetHeightKind() const;
    void SetHeightKind(long);
    const TransformationC* GetLocationTransformation() const;
    void SetLocationTransformation(const TransformationC*);
    const TransformationC* GetHeightTransformation() const;
    void SetHeightTransformation(const TransformationC*);
};

// Value; default: empty = identity
class TransformationC {
public:
    TransformationC();
    TransformationC(const std::wstring& name, const TrfParamC& parameters, const ControlPointPairSetC& pairs);
    const std::wstring& GetName() const;
    int GetTransformationKind() const;
    const TrfParamC* GetParameters() const;
    void SetParameters(const TrfParamC& parameters);
    unsigned GetNumberControlPointPairs() const;
    const ControlPointPairC& GetControlPointPair(unsigned index) const;
    void SetControlPointPairs(const ControlPointPairSetC& pairs);
};

// Keeps a copy of the transformation
class TransformerC {
public:
    explicit TransformerC(const TransformationC& transformation);
    void ApplyForward(double x, double y, double z, double& outX, double& outY, double& outZ) const;
    void ApplyBackward(double x, double y, double z, double& outX, double& outY, double& outZ) const;
};
} // namespace CVT
