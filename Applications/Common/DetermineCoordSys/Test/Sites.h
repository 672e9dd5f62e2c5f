#pragma once

#include "Applications/Common/DetermineCoordSys/Calculation.h"

#include <numbers>

// Five points of two sites. Their coordinates were made with PROJ's cct:
// - one-step: transverse Mercator on the mean of the first four; two-step: UTM on WGS 84. Both then turned by 25 gon
// and
//   scaled by 1.00008 about the centroid of the first four, which comes to E 2000, N 5000; heights - 48 m, tilted by
//   0.00002 along the northing and -0.00003 along the easting.
// - classic: +proj=helmert +x=-580 +y=-105 +z=-414 +rx=1.2 +ry=0.35 +rz=-3.1 +s=-8.3 +exact
//   +convention=coordinate_frame, then UTM on Bessel.
namespace Sites {
constexpr double DEG = std::numbers::pi / 180, GON = std::numbers::pi / 200, SECOND = DEG / 3600;

// X, Y, Z; or easting, northing, height
using PointsT = std::array<std::array<double, 3>, 5>;

struct SiteT {
    double latitude, longitude;
    int zone;
    bool isSouth;
    PointsT cartesian, oneStep, twoStep, classic;

    SDI::PositionC Geodetic(std::size_t i) const
    {
        static constexpr PointsT OFFSETS{{{0, 0, 500}, {20, 8, 530}, {6, 35, 470}, {-14, 22, 515}, {9, 16, 492.5}}};
        const auto [north, east, height] = OFFSETS[i];
        return {SDI::WGS84_GEODETIC, {latitude * DEG + north * SECOND, longitude * DEG + east * SECOND, height}};
    }

    SDI::PositionC Local(DET::KindT kind, std::size_t i) const
    {
        const auto [east, north, height] = (kind == DET::ONE_STEP   ? oneStep
                                            : kind == DET::TWO_STEP ? twoStep
                                                                    : classic)[i];
        return {SDI::LOCAL_GRID, {north, east, height}};
    }

    static StringC Id(std::size_t i) { return L"P" + std::to_wstring(i + 1); }

    PPR::PairsT Pairs(DET::KindT kind, std::size_t count) const
    {
        PPR::PairsT pairs(count);
        for (std::size_t i = 0; i < count; ++i) {
            pairs[i].SetSourcePoint(PPR::ToPoint(Id(i), Geodetic(i)));
            pairs[i].SetDestinationPoint(PPR::ToPoint(Id(i), Local(kind, i)));
            PPR::SetUse(pairs[i], PPR::UseT::PositionAndHeight);
        }
        return pairs;
    }
};

inline void SetTargetCrs(PPR::PairT& pair, const SDI::CrsC& crs)
{
    auto target = pair.GetDestinationPoint();
    target.SetCoordinateReferenceSystem(crs);
    pair.SetDestinationPoint(target);
}

inline void Move(PPR::PairT& pair, double east, double north, double height)
{
    auto target = pair.GetDestinationPoint();
    const auto& was = target.GetCoordinatePoint();
    target.SetCoordinatePoint({was.GetOrd1() + north, was.GetOrd2() + east, was.GetOrd3() + height});
    pair.SetDestinationPoint(target);
}

inline const SiteT NORTH_EAST{47.5,
                              9.5,
                              32,
                              false,
                              {{{4257998.32978, 712544.54997, 4679866.38465},
                                {4257541.47687, 712637.85346, 4680305.80758},
                                {4257722.61882, 713241.13538, 4679969.46113},
                                {4258246.71489, 713053.02276, 4679585.30525},
                                {4257735.91343, 712840.16315, 4680048.64646}}},
                              {{{1650.30951, 5044.55766, 452.00835},
                                {2041.41227, 5551.16459, 482.01568},
                                {2398.01886, 4935.43426, 421.99008},
                                {1910.25937, 4468.84349, 466.98589},
                                {2066.07724, 5173.20698, 444.50386}}},
                              {{{1650.16147, 5042.27033, 452.00828},
                                {2037.81858, 5551.21102, 482.01575},
                                {2398.27745, 4938.04333, 421.99015},
                                {1913.74250, 4468.47532, 466.98581},
                                {2064.92655, 5173.56595, 444.50390}}},
                              {{{537736.67471, 5260408.76120, 447.51517},
                                {537900.04259, 5261027.26230, 477.52332},
                                {538467.66982, 5260598.75001, 417.51709},
                                {538199.73968, 5259979.54924, 462.50845},
                                {538069.59438, 5260688.76633, 440.01869}}}};

// On both sides of its central meridian
inline const SiteT SOUTH_WEST{-33.5,
                              -69 - 10 / 3600.,
                              19,
                              true,
                              {{{1907884.32119, -4970928.89845, -3500610.25652},
                                {1908207.96006, -4971195.76313, -3500112.92717},
                                {1908755.39401, -4970676.98651, -3500439.53704},
                                {1908333.64815, -4970514.77525, -3500978.23659},
                                {1908322.52218, -4970917.93255, -3500374.87302}}},
                              {{{1577.08311, 5075.12370, 452.01073},
                                {2003.68721, 5565.43324, 482.01686},
                                {2482.54949, 4900.16626, 421.98733},
                                {1936.68018, 4459.27680, 466.98507},
                                {2064.78937, 5173.27243, 444.50389}}},
                              {{{1577.25353, 5075.10072, 452.01073},
                                {2003.69519, 5565.20701, 482.01686},
                                {2482.35480, 4900.19813, 421.98733},
                                {1936.69647, 4459.49414, 466.98508},
                                {2064.76635, 5173.20204, 444.50389}}},
                              {{{499241.48654, 6293341.74096, 1303.59582},
                                {499447.87558, 6293957.59985, 1333.54341},
                                {500144.42890, 6293526.47013, 1273.50410},
                                {499809.02700, 6292910.63596, 1318.56759},
                                {499654.26123, 6293618.87432, 1296.04338}}}};
} // namespace Sites
