#pragma once

#include <cstdint>

namespace SDI {
class CoordinatePointC;
class CoordinateReferenceSystemC;
} // namespace SDI

namespace SDI {

class CoordinateReferenceSystemC {
public:
    // No coordinates at all
    enum SystemKindT : std::int32_t {
        SK_None = 0,
        SK_Cartesian = 1,
        SK_Ellipsoidal = 2,
        SK_Grid = 3,
        // A height without plane coordinates
        SK_Vertical = 4
    };

    enum DatumKindT : std::int32_t { DK_WGS84 = 0, DK_Local = 1, DK_Local2 = 2 };
    enum HeightKindT : std::int32_t { HK_None = 0, HK_Ellipsoidal = 1, HK_Orthometric = 2 };

    // 0, 0, 0
    CoordinateReferenceSystemC();

    CoordinateReferenceSystemC(SystemKindT system, DatumKindT datum, HeightKindT height);

    // The numbers as callers write them: (3, 1, 2)
    CoordinateReferenceSystemC(long system, long datum, long height);

    SystemKindT GetSystemKind() const;
    void SetSystemKind(long kind);
    DatumKindT GetDatumKind() const;
    void SetDatumKind(long kind);
    HeightKindT GetHeightKind() const;
    void SetHeightKind(long kind);
    bool operator==(const CoordinateReferenceSystemC&) const = default;
};
using CrsC = CoordinateReferenceSystemC;

// Three ordinates, 0.0 after construction
class CoordinatePointC {
public:
    CoordinatePointC();
    CoordinatePointC(double ord1, double ord2, double ord3);

    // Grid: northing    ellipsoidal: latitude    cartesian: X
    double GetOrd1() const;
    void SetOrd1(double v);

    // Easting                  longitude              Y
    double GetOrd2() const;
    void SetOrd2(double v);

    // Height                   height                 Z
    double GetOrd3() const;
    void SetOrd3(double v);

    bool operator==(const CoordinatePointC&) const = default;
};
} // namespace SDI
