#pragma once

#include "Toolbox/Text.h"

namespace GUI {
// Distances in the user's unit. Callers speak metres.
struct UnitDistanceC {
    enum UnitT { Metre = 0, IntFoot = 1, IntFootInch = 2, USFoot = 3, USFootInch = 4, Kilometre = 5, USMile = 6 };

    static double ConvertStdTo(double metres);
    static double ConvertToStd(double shown);

    // "m" "fi" "fi" "ft" "ft" "km" "mi"
    static StringC GetUnitAbbreviation(long = 0);

    // One unit in metres.
    static double GetMetres(UnitT);

    // The foot that goes with the unit: the US survey foot for units 3, 4 and 6
    static double GetFoot(UnitT);

    // Shown as feet, inches and sixteenths.
    static bool IsFootInch(UnitT unit) { return unit == IntFootInch || unit == USFootInch; }
    static bool IsMetric(UnitT unit) { return unit == Metre || unit == Kilometre; }
};

// Angles in the user's unit. Callers speak radians.
struct UnitAngleC {
    enum UnitT { Gon = 0, DegMinSec = 1, Degree = 2, Mil = 3 };

    static double ConvertStdTo(double radians);
    static double ConvertToStd(double shown);

    // "g" "" "°" "mil"
    static StringC GetUnitAbbreviation(long = 0);

    static StringC GetUnitAbbreviationOf(UnitT);
    static bool IsDegMinSecFormat();

    // The full circle: 400, 360, 360, 6400
    static double GetFullCircle(UnitT);
};
} // namespace GUI
