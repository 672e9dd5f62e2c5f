#pragma once

#include <cstdint>

namespace SDI {

// What the three ordinates of a position mean. The usual ones have names, below.
class CoordinateReferenceSystemC {
public:
    // SK_None: no coordinates at all; SK_Vertical: a height without plane coordinates.
    enum SystemKindT : std::int32_t { SK_None = 0, SK_Cartesian = 1, SK_Ellipsoidal = 2, SK_Grid = 3, SK_Vertical = 4 };
    enum DatumKindT : std::int32_t { DK_WGS84 = 0, DK_Local = 1, DK_Local2 = 2 };
    enum HeightKindT : std::int32_t { HK_None = 0, HK_Ellipsoidal = 1, HK_Orthometric = 2 };

    CoordinateReferenceSystemC() = default;
    constexpr CoordinateReferenceSystemC(SystemKindT system, DatumKindT datum, HeightKindT height)
        : m_eSystemKind(system), m_eDatumKind(datum), m_eHeightKind(height)
    {}
    // From the numbers as they are stored
    CoordinateReferenceSystemC(long system, long datum, long height)
        : CoordinateReferenceSystemC(static_cast<SystemKindT>(system), static_cast<DatumKindT>(datum),
                                     static_cast<HeightKindT>(height))
    {}

    SystemKindT GetSystemKind() const { return m_eSystemKind; }
    void SetSystemKind(long kind) { m_eSystemKind = static_cast<SystemKindT>(kind); }
    DatumKindT GetDatumKind() const { return m_eDatumKind; }
    void SetDatumKind(long kind) { m_eDatumKind = static_cast<DatumKindT>(kind); }
    HeightKindT GetHeightKind() const { return m_eHeightKind; }
    void SetHeightKind(long kind) { m_eHeightKind = static_cast<HeightKindT>(kind); }
    bool operator==(const CoordinateReferenceSystemC&) const = default;

private:
    SystemKindT m_eSystemKind{};
    DatumKindT m_eDatumKind{};
    HeightKindT m_eHeightKind{};
};
using CrsC = CoordinateReferenceSystemC;

// Northing, easting and orthometric height, as the instrument measures them; the same without height, and a height
// alone
inline constexpr CrsC LOCAL_GRID{CrsC::SK_Grid, CrsC::DK_Local, CrsC::HK_Orthometric};
inline constexpr CrsC LOCAL_GRID_2D{CrsC::SK_Grid, CrsC::DK_Local, CrsC::HK_None};
inline constexpr CrsC LOCAL_HEIGHT{CrsC::SK_Vertical, CrsC::DK_Local, CrsC::HK_Orthometric};

// With the height above the ellipsoid
inline constexpr CrsC LOCAL_GRID_ELLIPSOIDAL{CrsC::SK_Grid, CrsC::DK_Local, CrsC::HK_Ellipsoidal};
inline constexpr CrsC WGS84_GEODETIC{CrsC::SK_Ellipsoidal, CrsC::DK_WGS84, CrsC::HK_Ellipsoidal};

// Three ordinates: northing, easting, height; or latitude, longitude, height; or X, Y, Z.
class CoordinatePointC {
public:
    CoordinatePointC() = default;
    CoordinatePointC(double ord1, double ord2, double ord3) : m_dOrd1(ord1), m_dOrd2(ord2), m_dOrd3(ord3) {}

    double GetOrd1() const { return m_dOrd1; }
    void SetOrd1(double value) { m_dOrd1 = value; }
    double GetOrd2() const { return m_dOrd2; }
    void SetOrd2(double value) { m_dOrd2 = value; }
    double GetOrd3() const { return m_dOrd3; }
    void SetOrd3(double value) { m_dOrd3 = value; }
    bool operator==(const CoordinatePointC&) const = default;

private:
    double m_dOrd1 = 0;
    double m_dOrd2 = 0;
    double m_dOrd3 = 0;
};
} // namespace SDI
