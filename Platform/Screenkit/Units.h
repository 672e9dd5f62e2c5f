#pragma once

#include "Toolbox/Text.h"

namespace GUI {
struct UnitAngleC;
struct UnitDistanceC;
} // namespace GUI

namespace GUI {
struct UnitDistanceC {
    enum UnitT { Metre = 0, IntFoot = 1, IntFootInch = 2, USFoot = 3, USFootInch = 4, Kilometre = 5, USMile = 6 };

    // Into the user's unit
    static double ConvertStdTo(double metres);

    static double ConvertToStd(double shown);

    // "m" "fi" "fi" "ft" "ft" "km" "mi"
    static StringC GetUnitAbbreviation(long = 0);
};
struct UnitAngleC {
    enum UnitT { Gon = 0, DegMinSec = 1, Degree = 2, Mil = 3 };
    static double ConvertStdTo(double radians);
    static double ConvertToStd(double shown);

    // "g" "" "°" "mi"
    static StringC GetUnitAbbreviation(long = 0);
};
} // namespace GUI
