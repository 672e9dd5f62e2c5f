#pragma once

#include "Shapecalc/Geometry.h"

namespace GMP {
// One value for each axis
class AxisValuesC {
public:
    AxisValuesC(double x, double y, double z) : m_dX(x), m_dY(y), m_dZ(z) {}
    double GetX() const { return m_dX; }
    void SetX(double x) { m_dX = x; }
    double GetY() const { return m_dY; }
    void SetY(double y) { m_dY = y; }
    double GetZ() const { return m_dZ; }
    void SetZ(double z) { m_dZ = z; }

private:
    double m_dX;
    double m_dY;
    double m_dZ;
};
class TranslationC : public AxisValuesC {
public:
    TranslationC(double x = 0, double y = 0, double z = 0) : AxisValuesC(x, y, z) {}
};
class ScaleC : public AxisValuesC {
public:
    ScaleC(double x = 1, double y = 1, double z = 1) : AxisValuesC(x, y, z) {}
};

// Turns about x, then y, then z. A positive z rotation turns points clockwise seen from above, as azimuths grow.
class RotationC {
public:
    RotationC(double x = 0, double y = 0, double z = 0) : m_dX(x), m_dY(y), m_dZ(z) {}
    void SetRotations(double x, double y, double z) { m_dX = x, m_dY = y, m_dZ = z; }
    void SetXRotation(double x) { m_dX = x; }
    void SetYRotation(double y) { m_dY = y; }
    void SetZRotation(double z) { m_dZ = z; }

    // The heights play no part in plan
    bool IsPlane() const { return m_dX == 0 && m_dY == 0; }

    void GetRotationMatrix(double (&rowMajor)[9]) const;

    // Points without height turn about z only: else E_EMPTY, and no point is changed.
    ResultT Rotate(unsigned count, const Point3DC* in, Point3DC* out, const Point3DC* centre = nullptr) const;

private:
    double m_dX;
    double m_dY;
    double m_dZ;
};

// Rotates, translates, then scales
class TransformationC {
public:
    TransformationC(const TranslationC& translation = {}, const RotationC& rotation = {}, const ScaleC& scale = {})
        : m_oTranslation(translation), m_oRotation(rotation), m_oScale(scale)
    {}
    const TranslationC& GetTranslation() const { return m_oTranslation; }
    const RotationC& GetRotation() const { return m_oRotation; }
    void SetRotation(const RotationC& rotation) { m_oRotation = rotation; }
    const ScaleC& GetScale() const { return m_oScale; }
    void SetScale(const ScaleC& scale) { m_oScale = scale; }

    // `in` and `out` may be the same
    ResultT Transform(unsigned count, const Point3DC* in, Point3DC* out) const;
    ResultT TransformInverse(unsigned count, const Point3DC* in, Point3DC* out) const;

private:
    TranslationC m_oTranslation;
    RotationC m_oRotation;
    ScaleC m_oScale;
};
} // namespace GMP
