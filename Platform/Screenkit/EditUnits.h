#pragma once

#include "Screenkit/Config.h"
#include "Screenkit/EditCtrl.h"
#include "Screenkit/Units.h"
#include "Toolbox/Text.h"

namespace GUI {
class EditAngleCtrlC;
class EditAngleHzCtrlC;
class EditAngleVCtrlC;
class EditAreaCtrlC;
class EditBearingCtrlC;
class EditDateCtrlC;
class EditDistanceCtrlC;
class EditFractionCtrlC;
class EditGradeCtrlC;
class EditPressureCtrlC;
class EditSubDistanceCtrlC;
class EditTemperatureCtrlC;
class EditTimeCtrlC;
class EditVolumeCtrlC;
} // namespace GUI

namespace GUI {
class EditDistanceCtrlC : public EditNumberCtrlC {
public:
    enum DisplayFormatT {
        // 123456.789
        DF_Distance = 0,
        // 12345+6.789
        DF_Station10 = 1,
        // 1234+56.789
        DF_Station100 = 2,
        // 123+456.789
        DF_Station1000 = 3,
        // +123+456.789
        DF_StationKm = 4,
        // Peg number + remainder, see SetPegDist
        DF_Pegs = 5
    };

    // Also used alone, to format
    explicit EditDistanceCtrlC(short x = 0, short y = 0, short width = 320);

    bool SetDistanceDisplayFormat(DisplayFormatT);

    // 20 at construction
    bool SetPegDist(double metres);

    static StringC Value2String(double metres, bool withUnit, DisplayFormatT = DF_Distance);
    static StringC Value2String(double metres, double limit, int width);

    // Say true/false and the format, or 0.0 and the width
    static StringC Value2String(double, int, int) = delete;
};

// Small lengths, shown in mm or inches
class EditSubDistanceCtrlC : public EditNumberCtrlC {};

// Plain angle
class EditAngleCtrlC : public EditNumberCtrlC {
public:
    explicit EditAngleCtrlC(short x = 0, short y = 0, short width = 320);
    bool SetUnit(UnitAngleC::UnitT, unsigned char decimals, ConfigC::ResolutionAngleT);

    // Back to the user's unit
    bool UseConfigUnit();

    static StringC Value2String(double radians, unsigned short width, bool withUnit);
};

// Azimuth in the user's horizontal-angle format
class EditBearingCtrlC : public EditAngleCtrlC {};

// Horizontal circle, 0 to full circle
class EditAngleHzCtrlC : public EditAngleCtrlC {};

// Zenith angle in the user's vertical format
class EditAngleVCtrlC : public EditAngleCtrlC {};

// Angle of slope in radians
class EditGradeCtrlC : public EditNumberCtrlC {
public:
    explicit EditGradeCtrlC(short x = 0, short y = 0, short width = 320);

    // The user's until set
    bool SetFormat(ConfigC::FormatGradeT);

    static StringC Value2String(double radians, ConfigC::FormatGradeT);
};

// Pure ratio: 0.25, or scale factor minus 1
class EditFractionCtrlC : public EditNumberCtrlC {
public:
    // PPM at construction
    enum UnitT { Percent = 0, PPM = 1 };

    bool SetUnit(UnitT);
};

// Square metres
class EditAreaCtrlC : public EditNumberCtrlC {};

// Cubic metres
class EditVolumeCtrlC : public EditNumberCtrlC {};

// Degrees Celsius
class EditTemperatureCtrlC : public EditNumberCtrlC {};

// Hectopascal
class EditPressureCtrlC : public EditNumberCtrlC {};

class EditTimeCtrlC : public EditNumberCtrlC {
public:
    // Now, local time, as a modified Julian date
    static double GetActualTime();

    static StringC Time2String(double mjd, bool withSeconds);
};
class EditDateCtrlC : public EditNumberCtrlC {
public:
    static StringC Date2String(double mjd, bool longYear);
};
} // namespace GUI
