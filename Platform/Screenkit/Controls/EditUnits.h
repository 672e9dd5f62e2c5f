#pragma once

#include "Screenkit/Config.h"
#include "Screenkit/Controls/EditCtrl.h"
#include "Screenkit/Units.h"

// Inputs in the user's units. Values are always metres, radians, degrees Celsius and hectopascal. The static functions
// write the same texts for tables and drawings; what is no value is "-----".
namespace GUI {
class EditDistanceCtrlC : public EditNumberCtrlC {
public:
    enum DisplayFormatT {
        DF_Distance = 0,    // 123456.789
        DF_Station10 = 1,   // 12345+6.789
        DF_Station100 = 2,  // 1234+56.789
        DF_Station1000 = 3, // 123+456.789
        DF_StationKm = 4,   // +123+456.789
        DF_Pegs = 5         // number of the peg before it + remainder, see SetPegDist
    };

    // Also used alone, to format
    explicit EditDistanceCtrlC(short x = 0, short y = 0, short width = 320);

    bool SetDistanceDisplayFormat(DisplayFormatT);

    // 20 at construction
    bool SetPegDist(double metres);

    // The shortest text
    static StringC Value2String(double metres, bool withUnit, DisplayFormatT = DF_Distance, double pegDist = 20);

    // Without unit, right-aligned in so many characters; "-----" beyond a limit above 0
    static StringC Value2String(double metres, double limit, int width);

    // Say true/false and the format, or 0.0 and the width
    static StringC Value2String(double, int, int) = delete;

protected:
    ScaleT GetScale() const override;
    StringC Format(double std, bool withUnit) const override;
    bool Parse(const StringC&, double& std) const override;
    const wchar_t* GetMarks() const override { return L"+'\"/ "; }

private:
    DisplayFormatT m_eFormat = DF_Distance;
    double m_dPegDist = 20;
};

// Small lengths, shown in mm or inches
class EditSubDistanceCtrlC : public EditNumberCtrlC {
protected:
    ScaleT GetScale() const override;
};

// Plain angle
class EditAngleCtrlC : public EditNumberCtrlC {
public:
    explicit EditAngleCtrlC(short x = 0, short y = 0, short width = 320);
    bool SetUnit(UnitAngleC::UnitT, unsigned char decimals, ConfigC::ResolutionAngleT);

    // Back to the user's unit
    bool UseConfigUnit();

    // Drops decimals until the text has at most so many characters; 0: all the user's decimals
    static StringC Value2String(double radians, unsigned short width, bool withUnit);

protected:
    struct UnitT {
        UnitAngleC::UnitT unit;
        short decimals;
        ConfigC::ResolutionAngleT resolution;
    };
    static UnitT GetUsersUnit();
    static StringC AngleText(double radians, const UnitT&, bool withUnit);

    // The last figure in radians
    static double GetStep(const UnitT&);

    UnitT GetUnit() const;
    double ToShown(double std) const override;
    double ToStd(double shown) const override;
    StringC Format(double std, bool withUnit) const override;
    bool Parse(const StringC&, double& std) const override;
    const wchar_t* GetMarks() const override { return L"°'\" "; }

private:
    bool m_bOwnUnit = false;
    UnitT m_oUnit{};
};

// Horizontal circle, 0 to full circle
class EditAngleHzCtrlC : public EditAngleCtrlC {
protected:
    StringC Format(double std, bool withUnit) const override;
    bool Parse(const StringC&, double& std) const override;
    StringC GetTypingHint() const override;
};

// Azimuth in the user's horizontal-angle format; the value is clockwise from north in [0, 2π)
class EditBearingCtrlC : public EditAngleHzCtrlC {
protected:
    StringC Format(double std, bool withUnit) const override;
    bool Parse(const StringC&, double& std) const override;
    const wchar_t* GetMarks() const override { return L"°'\" NSEWnsew"; }
    StringC GetTypingHint() const override;
};

// Zenith angle in the user's vertical format
class EditAngleVCtrlC : public EditAngleCtrlC {
protected:
    double ToShown(double std) const override;
    double ToStd(double shown) const override;
    StringC Format(double std, bool withUnit) const override;
    bool Parse(const StringC&, double& std) const override;
    StringC GetTypingHint() const override;
};

// Angle of slope in radians: 0 is level, upwards is positive
class EditGradeCtrlC : public EditNumberCtrlC {
public:
    explicit EditGradeCtrlC(short x = 0, short y = 0, short width = 320);

    // The user's until set
    bool SetFormat(ConfigC::FormatGradeT);

    static StringC Value2String(double radians, ConfigC::FormatGradeT);

protected:
    double ToShown(double std) const override;
    double ToStd(double shown) const override;
    StringC Format(double std, bool withUnit) const override;
    bool Parse(const StringC&, double& std) const override;
    const wchar_t* GetMarks() const override { return L":%"; }
    double GetExample() const override;

private:
    // Decimals -1: the format's own
    static StringC GradeText(double radians, ConfigC::FormatGradeT, short decimals, bool withUnit);
    ConfigC::FormatGradeT GetFormat() const;

    bool m_bOwnFormat = false;
    ConfigC::FormatGradeT m_eFormat = ConfigC::RatioHV;
};

// The same for a grade that is held as zenith angle: π/2 is level. It is shown and typed like the other.
class EditZenithGradeCtrlC : public EditGradeCtrlC {
public:
    EditZenithGradeCtrlC();
    static StringC Value2String(double zenith, ConfigC::FormatGradeT);

protected:
    double ToShown(double std) const override;
    double ToStd(double shown) const override;
    StringC Format(double std, bool withUnit) const override;
    bool Parse(const StringC&, double& std) const override;
    double GetExample() const override;
};

// Pure ratio: 0.25, or scale factor minus 1
class EditFractionCtrlC : public EditNumberCtrlC {
public:
    // PPM at construction
    enum UnitT { Percent = 0, PPM = 1 };

    bool SetUnit(UnitT);

protected:
    ScaleT GetScale() const override;

private:
    UnitT m_eUnit = PPM;
};

// Square metres
class EditAreaCtrlC : public EditNumberCtrlC {
protected:
    ScaleT GetScale() const override;
};

// Cubic metres
class EditVolumeCtrlC : public EditNumberCtrlC {
protected:
    ScaleT GetScale() const override;
};

// Degrees Celsius
class EditTemperatureCtrlC : public EditNumberCtrlC {
protected:
    ScaleT GetScale() const override;
};

// Hectopascal
class EditPressureCtrlC : public EditNumberCtrlC {
protected:
    ScaleT GetScale() const override;
};

// Time of day; the value is a modified Julian date, whose day stays when the time is typed
class EditTimeCtrlC : public EditNumberCtrlC {
public:
    // Now, local time, as a modified Julian date
    static double GetActualTime();

    // hh:mm:ss with the user's clock; true adds hundredths
    static StringC Time2String(double mjd, bool withHundredths);

protected:
    StringC Format(double std, bool withUnit) const override;
    bool Parse(const StringC&, double& std) const override;
    const wchar_t* GetMarks() const override { return L": AMPamp"; }
    double GetExample() const override { return 0.5; }
};

// Day; the value is a modified Julian date, whose time stays when the day is typed
class EditDateCtrlC : public EditNumberCtrlC {
public:
    // Two-digit parts in the user's order; true: a four-digit year
    static StringC Date2String(double mjd, bool longYear);

protected:
    StringC Format(double std, bool withUnit) const override;
    bool Parse(const StringC&, double& std) const override;
    const wchar_t* GetMarks() const override { return L"/-"; }
    double GetExample() const override;
};
} // namespace GUI
