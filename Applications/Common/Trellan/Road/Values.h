#pragma once

#include <array>
#include <cmath>

namespace VKE {
// What describes an element, a start point or a vertex. Metres and radians; chainages are internal ones, azimuths count
// clockwise from north, and grades are zenith angles. A northing follows its easting.
enum FieldT : long {
    F_None,
    F_StartChainage,
    F_StartEast,
    F_StartNorth,
    F_StartAzimuth,
    F_Turn,   // TurnT
    F_Spiral, // SpiralT
    F_Law,    // the geometry type of a spiral
    F_Radius,
    F_StartRadius,
    F_EndRadius,
    F_Angle,
    F_Length,
    F_ParameterA,
    F_CentreEast,
    F_CentreNorth,
    F_ArcEast,
    F_ArcNorth,
    F_EndAzimuth,
    F_EndChainage,
    F_EndEast,
    F_EndNorth,

    // In the profile, where the length is that along the chainage
    F_StartX,
    F_StartHeight,
    F_StartGrade,
    F_EndGrade,
    F_Bend, // BendT
    F_K,    // the radius at the top of a parabola
    F_PviChainage,
    F_PviHeight,
    F_EndHeight,

    // In a template; differences count from the inner neighbour.
    F_InnerOffset,
    F_InnerHeight,
    F_ReferenceHeight,
    F_HorizDist,
    F_HeightDiff,
    F_Grade,
    F_SlopeDist,
    F_Offset,
    F_Height,
    F_Elevation,
    F_COUNT
};

enum TurnT { TURN_Right = 1, TURN_Left = 2 };
enum BendT { BEND_Crest = 3, BEND_Sag = 4 };
enum SpiralT { SPIRAL_In = 5, SPIRAL_Out = 6 };

// NaN: not known
class ValuesC {
public:
    ValuesC(std::initializer_list<std::pair<FieldT, double>> values = {})
    {
        m_adValues.fill(NAN);
        for (const auto& [field, value] : values)
            m_adValues[field] = value;
    }

    double operator[](FieldT field) const { return m_adValues[field]; }
    double& operator[](FieldT field) { return m_adValues[field]; }

    ValuesC With(FieldT field, double value) const
    {
        ValuesC changed = *this;
        changed[field] = value;
        return changed;
    }

private:
    std::array<double, F_COUNT> m_adValues;
};
} // namespace VKE
