#pragma once

#include <optional>
#include <span>

// The geometry of the rod. Along it lie reflector 1, reflector 3 if there is one, reflector 2 and the tip, which stands
// on the hidden point. Metres and radians.
namespace THP {
struct PlaceT {
    double north = 0;
    double east = 0;
    double height = 0;
};

// The place with its distance from the station multiplied by the scale, at the same height
PlaceT ScalePlan(const PlaceT&, const PlaceT& station, double scale);

// Where reflectors 1, 2 and 3 were measured, as far as they were; on the ground, where the rod has its true length
using ReflectorsT = std::span<const PlaceT>;

// Lengths run from reflector 1; 0: not yet entered.
struct RodT {
    enum class FaultT { None, Incomplete, R2BeyondTip, R3BeyondR2 };
    FaultT GetFault() const;
    bool IsComplete() const { return GetFault() != FaultT::Incomplete; }

    short m_nNoOfReflectors = 2;
    double m_dRodLength = 0;
    double m_dDistR1R2 = 0;
    double m_dDistR1R3 = 0;
    double m_dMeasTolerance = 0.02;
};

// By how much a measured distance differs from that on the rod
struct DeviationT {
    enum SectionT { R1R2, R1R3, R3R2 } section;
    double metres;
};

// The first distance to the last of the reflectors that is out of the tolerance
std::optional<DeviationT> CheckReflectorDistances(const RodT&, ReflectorsT);

// The last one lies within a millimetre of another: they show no direction.
bool IsMeasuredTwice(ReflectorsT);

// Three reflectors point to the same tip, within the tolerance.
bool CheckRodConsistency(const RodT&, ReflectorsT);

// The tip, from two or three reflectors at different places
PlaceT CalcHiddenPoint(const RodT&, ReflectorsT);

// Where to look for reflector 3 when 1 and 2 are measured
PlaceT CalcThirdReflector(const RodT&, ReflectorsT);

// 0 … 2π; 0 for places within a millimetre in plan, such as the reflectors of an upright rod
double CalcAzimuth(const PlaceT& from, const PlaceT& to);

// What the instrument would measure to a point, in face I
struct PolarT {
    double azimuth;
    double zenith;
    double slopeDist;
    double horizontalDist;
    double heightDiff; // from the ground at the station
};
PolarT CalcPolarValues(const PlaceT& station, double instrumentHeight, const PlaceT& target);
} // namespace THP
