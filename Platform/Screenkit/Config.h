#pragma once

#include "Screenkit/Units.h"
#include "Toolbox/Observer.h"

namespace GUI {
// The user's units and formats, as the units and formats screen sets them. Inputs and formatters read them whenever
// they show a value, so a change is on the screen at once.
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

    // Step of the last figure in degrees, minutes and seconds; full: a tenth of a second
    enum ResolutionAngleT { FullResolution = 0, Sec1 = 1, Sec5 = 2, Sec10 = 3, Min1 = 4 };

    static ConfigC* Instance();

    // Setters take what is out of range as its nearest end. Only a real change notifies.
    UnitDistanceC::UnitT GetUnitDistance() const { return m_eUnitDistance; }
    void SetUnitDistance(UnitDistanceC::UnitT);
    UnitAngleC::UnitT GetUnitAngle() const { return m_eUnitAngle; }
    void SetUnitAngle(UnitAngleC::UnitT);
    UnitTemperatureT GetUnitTemperature() const { return m_eUnitTemperature; }
    void SetUnitTemperature(UnitTemperatureT);
    UnitPressureT GetUnitPressure() const { return m_eUnitPressure; }
    void SetUnitPressure(UnitPressureT);
    unsigned char GetDecimalPlacesDistance() const { return m_ucDecimalPlacesDistance; }
    void SetDecimalPlacesDistance(unsigned char); // 0 to 4
    unsigned char GetDecimalPlacesAngle() const { return m_ucDecimalPlacesAngle; }
    void SetDecimalPlacesAngle(unsigned char); // 0 to 5
    ResolutionAngleT GetResolutionAngle() const { return m_eResolutionAngle; }
    void SetResolutionAngle(ResolutionAngleT);
    FormatAngleVertT GetFormatAngleVert() const { return m_eFormatAngleVert; }
    void SetFormatAngleVert(FormatAngleVertT);
    FormatAngleHorizT GetFormatAngleHoriz() const { return m_eFormatAngleHoriz; }
    void SetFormatAngleHoriz(FormatAngleHorizT);
    FormatGridT GetFormatGrid() const { return m_eFormatGrid; }
    void SetFormatGrid(FormatGridT);
    FormatGradeT GetFormatGrade() const { return m_eFormatGrade; }
    void SetFormatGrade(FormatGradeT);
    FormatDateT GetFormatDate() const { return m_eFormatDate; }
    void SetFormatDate(FormatDateT);
    FormatTimeT GetFormatTime() const { return m_eFormatTime; }
    void SetFormatTime(FormatTimeT);

    // Any of the above changed; code 0, datum 0
    OBS::SubjectC* GetSubject() { return &m_oSubject; }

    // Grid format changed
    OBS::SubjectC* GetCoordOrderSubject() { return &m_oCoordOrderSubject; }

    OBS::SubjectC* GetFormatAngleHorizSubject() { return &m_oFormatAngleHorizSubject; }

    // Grows with every change: what keeps texts in the user's units compares it
    unsigned long GetChangeCount() const { return m_ulChanges; }

private:
    ConfigC() = default;
    template <class T>
    void Change(T& member, T value, T last, OBS::SubjectC* special = nullptr);

    UnitDistanceC::UnitT m_eUnitDistance = UnitDistanceC::Metre;
    UnitAngleC::UnitT m_eUnitAngle = UnitAngleC::Gon;
    UnitTemperatureT m_eUnitTemperature = Celsius;
    UnitPressureT m_eUnitPressure = MilliBar;
    unsigned char m_ucDecimalPlacesDistance = 3;
    unsigned char m_ucDecimalPlacesAngle = 4;
    ResolutionAngleT m_eResolutionAngle = Sec1;
    FormatAngleVertT m_eFormatAngleVert = ZenithAngle;
    FormatAngleHorizT m_eFormatAngleHoriz = NorthAzimuth;
    FormatGridT m_eFormatGrid = EastNorth;
    FormatGradeT m_eFormatGrade = RatioHV;
    FormatDateT m_eFormatDate = DayMonthYear;
    FormatTimeT m_eFormatTime = Hours24;

    unsigned long m_ulChanges = 0;
    OBS::SubjectC m_oSubject;
    OBS::SubjectC m_oCoordOrderSubject;
    OBS::SubjectC m_oFormatAngleHorizSubject;
};
} // namespace GUI
