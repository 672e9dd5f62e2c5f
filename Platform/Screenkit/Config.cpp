#include "Screenkit/Config.h"

#include "Screenkit/DesktopTask.h"

namespace GUI {
ConfigC* ConfigC::Instance()
{
    static ConfigC* const s_poInstance = new ConfigC; // outlives every screen and observer
    return s_poInstance;
}

template <class T>
void ConfigC::Change(T& member, T value, T last, OBS::SubjectC* special)
{
    value = std::clamp(value, T(), last);
    if (value == member)
        return;
    member = value;
    ++m_ulChanges;
    SubSystemC::LocalScreenRefresh();
    m_oSubject.Notify();
    if (special)
        special->Notify();
}

void ConfigC::SetUnitDistance(UnitDistanceC::UnitT value)
{
    Change(m_eUnitDistance, value, UnitDistanceC::USMile);
}
void ConfigC::SetUnitAngle(UnitAngleC::UnitT value)
{
    Change(m_eUnitAngle, value, UnitAngleC::Mil);
}
void ConfigC::SetUnitTemperature(UnitTemperatureT value)
{
    Change(m_eUnitTemperature, value, Fahrenheit);
}
void ConfigC::SetUnitPressure(UnitPressureT value)
{
    Change(m_eUnitPressure, value, HPa);
}
void ConfigC::SetDecimalPlacesDistance(unsigned char value)
{
    Change(m_ucDecimalPlacesDistance, value, static_cast<unsigned char>(4));
}
void ConfigC::SetDecimalPlacesAngle(unsigned char value)
{
    Change(m_ucDecimalPlacesAngle, value, static_cast<unsigned char>(5));
}
void ConfigC::SetResolutionAngle(ResolutionAngleT value)
{
    Change(m_eResolutionAngle, value, Min1);
}
void ConfigC::SetFormatAngleVert(FormatAngleVertT value)
{
    Change(m_eFormatAngleVert, value, ElevationPercent);
}
void ConfigC::SetFormatAngleHoriz(FormatAngleHorizT value)
{
    Change(m_eFormatAngleHoriz, value, Bearing, &m_oFormatAngleHorizSubject);
}
void ConfigC::SetFormatGrid(FormatGridT value)
{
    Change(m_eFormatGrid, value, NorthEast, &m_oCoordOrderSubject);
}
void ConfigC::SetFormatGrade(FormatGradeT value)
{
    Change(m_eFormatGrade, value, GradeAngle);
}
void ConfigC::SetFormatDate(FormatDateT value)
{
    Change(m_eFormatDate, value, YearMonthDay);
}
void ConfigC::SetFormatTime(FormatTimeT value)
{
    Change(m_eFormatTime, value, Hours12);
}
} // namespace GUI
