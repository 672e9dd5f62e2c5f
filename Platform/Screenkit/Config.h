#pragma once

#include "Screenkit/Units.h"

namespace GUI {
class ConfigC;
}
namespace OBS {
class SubjectC;
}

namespace GUI {
// What the units and formats screen sets
class ConfigC {
public:
    enum FormatAngleVertT { ZenithAngle = 0, ElevationAngle = 1, ElevationPercent = 2 };
    enum FormatAngleHorizT { NorthAzimuth = 0, NorthAnticlockwise = 1, SouthAzimuth = 2, Bearing = 3 };
    enum FormatGridT { EastNorth = 0, NorthEast = 1 };
    enum FormatGradeT { RatioHV = 0, RatioVH = 1, GradePercent = 2, GradeAngle = 3 };
    enum FormatDateT { DayMonthYear = 0, MonthDayYear = 1, YearMonthDay = 2 };
    enum FormatTimeT { Hours24 = 0, Hours12 = 1 };
    enum UnitTemperatureT { Celsius = 0, Fahrenheit = 1 };
    enum UnitPressureT { MilliBar = 0, MmHg = 1, InchHg = 2, HPa = 3 };
    enum ResolutionAngleT { FullResolution = 0, Sec1 = 1, Sec5 = 2, Sec10 = 3, Min1 = 4 };

    static ConfigC* Instance();

    UnitDistanceC::UnitT GetUnitDistance() const;
    void SetUnitDistance(UnitDistanceC::UnitT);
    UnitAngleC::UnitT GetUnitAngle() const;
    void SetUnitAngle(UnitAngleC::UnitT);
    UnitTemperatureT GetUnitTemperature() const;
    void SetUnitTemperature(UnitTemperatureT);
    UnitPressureT GetUnitPressure() const;
    void SetUnitPressure(UnitPressureT);

    // 0..4
    unsigned char GetDecimalPlacesDistance() const;
    void SetDecimalPlacesDistance(unsigned char);

    // 0..5
    unsigned char GetDecimalPlacesAngle() const;
    void SetDecimalPlacesAngle(unsigned char);

    ResolutionAngleT GetResolutionAngle() const;
    void SetResolutionAngle(ResolutionAngleT);
    FormatAngleVertT GetFormatAngleVert() const;
    void SetFormatAngleVert(FormatAngleVertT);
    FormatAngleHorizT GetFormatAngleHoriz() const;
    void SetFormatAngleHoriz(FormatAngleHorizT);
    FormatGridT GetFormatGrid() const;
    void SetFormatGrid(FormatGridT);
    FormatGradeT GetFormatGrade() const;
    void SetFormatGrade(FormatGradeT);
    FormatDateT GetFormatDate() const;
    void SetFormatDate(FormatDateT);
    FormatTimeT GetFormatTime() const;
    void SetFormatTime(FormatTimeT);

    // Any of the above changed; code 0, datum 0
    OBS::SubjectC* GetSubject();

    // Grid format changed
    OBS::SubjectC* GetCoordOrderSubject();

    OBS::SubjectC* GetFormatAngleHorizSubject();
};
} // namespace GUI
