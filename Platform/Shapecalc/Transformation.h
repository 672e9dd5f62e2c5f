#pragma once

#include "Shapecalc/Geometry.h"

namespace GMP {
class Point3DC;
class RotationC;
class ScaleC;
class TransformationC;
class TranslationC;
} // namespace GMP

namespace GMP {
class TranslationC {
public:
    TranslationC(double x = 0, double y = 0, double z = 0);
    double GetX() const;
    void SetX(double);
    double GetY() const;
    void SetY(double);
    double GetZ() const;
    void SetZ(double);
};
class ScaleC {
public:
    ScaleC(double x = 1, double y = 1, double z = 1);
    double GetX() const;
    void SetX(double);
    double GetY() const;
    void SetY(double);
    double GetZ() const;
    void SetZ(double);
};
class RotationC {
public:
    RotationC(double x = 0, double y = 0, double z = 0);
    void SetRotations(double x, double y, double z);
    double GetXRotation() const;
    void SetXRotation(double);
    double GetYRotation() const;
    void SetYRotation(double);
    double GetZRotation() const;
    void SetZRotation(double);
    void GetRotationMatrix(double (&rowMajor)[9]) const;
    ResultT Rotate(unsigned count, const Point3DC* in, Point3DC* out, const Point3DC* centre = nullptr) const;
};
class TransformationC {
public:
    TransformationC(const TranslationC& = {}, const RotationC& = {}, const ScaleC& = {});
    const TranslationC& GetTranslation() const;
    void SetTranslation(const TranslationC&);
    const RotationC& GetRotation() const;
    void SetRotation(const RotationC&);
    const ScaleC& GetScale() const;
    void SetScale(const ScaleC&);
    ResultT Transform(unsigned count, const Point3DC* in, Point3DC* out) const;
    ResultT TransformInverse(unsigned count, const Point3DC* in, Point3DC* out) const;
};
} // namespace GMP
