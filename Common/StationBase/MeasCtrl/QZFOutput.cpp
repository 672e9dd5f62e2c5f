#include "Common/StationBase/MeasCtrl/QZFOutput.h"

#include "Baselink/Configurator.h"
#include "Baselink/System.h"
#include "Common/StationBase/Config/ConfigOutput.h"
#include "Common/StationBase/MeasCtrl/Aiming.h"
#include "Common/StationBase/MeasCtrl/SurveyModel.h"
#include "NimboCore/Ports/NimboInterfController.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/MeasData.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "Numerix/Inverse.h"
#include "Obsrecords/Position.h"
#include "Screenkit/Config.h"
#include "Screenkit/Controls/NumberFormat.h"
#include "Toolbox/Log.h"
#include "Unitswap/Unit.h"

#include <cmath>
#include <cstdio>
#include <limits>
#include <numbers>
#include <optional>

namespace WBL {
namespace {
using GUI::ConfigC;
using GUI::UnitAngleC;
using GUI::UnitDistanceC;

enum FormatT : long {
    F8_PolarCartesian = 0,
    F16_Polar = 1,
    F16_Cartesian = 2,
    F_NorthEast = 3,
    F_EastNorth = 4,
    F_Gga = 5,
    F8_Polar = 6,
    F16_PolarShort = 7
};

template <class... A>
std::string Print(const char* format, A... values)
{
    char text[160];
    const int length = std::snprintf(text, sizeof text, format, values...);
    return {text, static_cast<std::size_t>(std::clamp(length, 0, static_cast<int>(sizeof text) - 1))};
}

// What the point has of them
struct PlaceT {
    std::optional<double> north;
    std::optional<double> east;
    std::optional<double> height;
};

PlaceT GetPlace(const SDI::PositionC& position)
{
    const auto dimensions =
        position.GetCoordinateClass() == SDI::PositionC::CC_None ? 0 : position.GetNumOfDimensions();
    const auto get = [](bool isThere, double value) {
        return isThere && std::isfinite(value) ? std::optional(value) : std::nullopt;
    };
    return {get(dimensions > 1, position.GetNorth()), get(dimensions > 1, position.GetEast()),
            get(dimensions % 2 != 0, position.GetHeight())};
}

// A record of words: index, four characters of information, sign and data, blank.
class WordsC {
public:
    WordsC(const SurveyModelC& model, int width) : m_oModel(model), m_iWidth(width) {}

    std::string PointId() const
    {
        constexpr long BLOCKS = 10000;
        auto id = UTL::UnicodeToAscii(m_oModel.GetPointId());
        const auto width = static_cast<std::size_t>(m_iWidth);
        id = id.size() > width ? id.substr(id.size() - width) : std::string(width - id.size(), '0') + id;
        return Print("11%04ld+", m_oModel.GetQzfBlockNumber() % BLOCKS) + id + ' ';
    }

    std::string Polar() const
    {
        const auto& meas = m_oModel.GetMeas();
        const auto [hz, v] = GetOrientedCircles(meas);
        return Angle("21", hz) + Angle("22", v) + Distance("31", '0', meas.GetSlopeDistance()) + Corrections();
    }

    std::string Cartesian() const
    {
        const auto [north, east, height] = GetPlace(m_oModel.GetPosition());
        const auto word = [this](const char* index, const std::optional<double>& ordinate) {
            return ordinate ? Distance(index, '0', *ordinate) : "";
        };
        return word("81", east) + word("82", north) + word("83", height);
    }

    std::string ReflectorHeight() const { return Distance("87", '1', m_oModel.GetMeas().GetReflectorHeight()); }

private:
    // Sign and digits. A field of 8 keeps the sign and the last eight digits.
    std::string Value(double value) const
    {
        constexpr long long EIGHT_DIGITS = 100000000;
        const long long number = std::isfinite(value) ? std::llround(value) : 0;
        if (m_iWidth == 16)
            return Print("%+017lld", number);
        return Print("%+09lld", number % EIGHT_DIGITS);
    }

    std::string Angle(const char* index, double radians) const
    {
        struct UnitT {
            char code;
            double value;
        };
        const auto unit = [&]() -> UnitT {
            switch (ConfigC::Instance()->GetUnitAngle()) {
            case UnitAngleC::DegMinSec:
                return {'4', Unit::Rad2DMS(radians, 1) * 100000}; // rounded first: never 60.0"
            case UnitAngleC::Degree:
                return {'3', radians * 180 / std::numbers::pi * 100000};
            case UnitAngleC::Mil:
                return {'5', radians * 3200 / std::numbers::pi * 10000};
            default:
                return {'2', radians * 200 / std::numbers::pi * 100000};
            }
        }();
        using MeasT = SDI::WMXMeasDataC;
        const auto status = m_oModel.GetMeas().GetMeasurementStatus();
        const char incline = (status & MeasT::MS_Compensator) != 0 ? '3' : '0';
        const char horizontal = (status & MeasT::MS_HzCorrection) != 0 ? '2' : '3';
        return Print("%s.%c%c%c", index, incline, horizontal, unit.code) + Value(unit.value) + ' ';
    }

    std::string Distance(const char* index, char source, double metres) const
    {
        const auto unit = ConfigC::Instance()->GetUnitDistance();
        const int decimals = ConfigC::Instance()->GetDecimalPlacesDistance();
        const bool isMetric = UnitDistanceC::IsMetric(unit);
        const char code = decimals < 4 ? (isMetric ? '0' : '1') : (isMetric ? '6' : '7');
        const double value = isMetric ? metres : metres / UnitDistanceC::GetFoot(unit);
        return Print("%s..%c%c", index, source, code) + Value(value * (decimals < 4 ? 1000 : 10000)) + ' ';
    }

    std::string Corrections() const
    {
        const SDI::WMXCorrectionDataC& correction = m_oModel.GetCorrection();
        const auto ppm = static_cast<int>(correction.GetHeightReductionPPM() + correction.GetAtmosphericPPM() +
                                          correction.GetIndividualPPM() + correction.GetProjectionPPM());
        const int constant =
            std::clamp(static_cast<int>(std::lround(m_oModel.GetMeas().GetReflectorConstant() * 1000)), -999, 999);
        if (m_iWidth == 16)
            return Print("51....%+013d%+04d ", ppm, constant);
        return std::abs(ppm) > 9999 ? "51....+0000+000 " : Print("51....%+05d%+04d ", ppm, constant);
    }

    const SurveyModelC& m_oModel;
    const int m_iWidth;
};

// In the user's unit, with the figures that so many decimals of metres have; empty when the point does not have it
std::string Ordinate(const std::optional<double>& metres, int decimals)
{
    return metres ? Print("%.*f", GUI::LengthDecimals(ConfigC::Instance()->GetUnitDistance(), decimals),
                          UnitDistanceC::ConvertStdTo(*metres))
                  : "";
}

std::string PrintDate(const Unit::DateT& date)
{
    const int year = date.year;
    switch (ConfigC::Instance()->GetFormatDate()) {
    case ConfigC::DayMonthYear:
        return Print("%02d.%02d.%02d", date.day, date.month, year);
    case ConfigC::MonthDayYear:
        return Print("%02d/%02d/%02d", date.month, date.day, year);
    default:
        return Print("%02d/%02d/%02d", year, date.month, date.day);
    }
}

std::string PrintTime(const Unit::DateT& date, const char* format)
{
    if (ConfigC::Instance()->GetFormatTime() != ConfigC::Hours12)
        return Print(format, date.hour, date.minute, date.second, date.millisecond);
    const bool isLate = date.hour > 12;
    return Print(format, isLate ? date.hour - 12 : date.hour, date.minute, date.second, date.millisecond) +
           (isLate ? "pm" : "am");
}

std::string PrintCoordinates(const SurveyModelC& model, bool eastFirst)
{
    const int decimals = ConfigC::Instance()->GetDecimalPlacesDistance();
    const auto place = GetPlace(model.GetPosition());
    const auto north = Ordinate(place.north, decimals);
    const auto east = Ordinate(place.east, decimals);
    const auto date = Unit::SplitMjd(model.GetMeas().GetTimeStamp());
    return UTL::UnicodeToAscii(model.GetPointId()) + ',' + (eastFirst ? east : north) + ',' +
           (eastFirst ? north : east) + ',' + Ordinate(place.height, decimals) + ',' + PrintDate(date) + ',' +
           PrintTime(date, "%02d:%02d:%02d.%03d");
}

std::string PrintGga(const SurveyModelC& model)
{
    constexpr char Letters[] = "MFFFF--";
    const auto [north, east, height] = GetPlace(model.GetPosition());
    const auto date = Unit::SplitMjd(model.GetMeas().GetTimeStamp());
    constexpr int DECIMALS = 4;
    return "$GPGGA," + PrintTime(date, "%02d%02d%02d.%03d") + "000," + Ordinate(north, DECIMALS) + ",N," +
           Ordinate(east, DECIMALS) + ",E,1,05,1.0," + Ordinate(height, DECIMALS) +
           Print(",%c,0.0,M,0.0,0001*99", Letters[ConfigC::Instance()->GetUnitDistance()]);
}

std::string PrintRecord(const SurveyModelC& model, long format)
{
    const WordsC words8(model, 8);
    const WordsC words16(model, 16);
    switch (format) {
    case F16_Polar:
        return '*' + words16.PointId() + words16.Polar() + words16.ReflectorHeight();
    case F16_Cartesian:
        return '*' + words16.PointId() + words16.Cartesian() + words16.ReflectorHeight();
    case F_NorthEast:
    case F_EastNorth:
        return PrintCoordinates(model, format == F_EastNorth);
    case F_Gga:
        return PrintGga(model);
    case F8_Polar:
        return words8.PointId() + words8.Polar();
    case F16_PolarShort:
        return '*' + words16.PointId() + words16.Polar();
    default:
        return words8.PointId() + words8.Polar() + words8.Cartesian() + words8.ReflectorHeight();
    }
}
} // namespace

QZFOutputC::QZFOutputC()
    : m_oConfigObserver([this](unsigned short record, unsigned long) {
          if (record != NCF::QZFOutputConfigC::ID && record != CCF::CommonConfiguratorC::WHOLE_SET)
              return;
          m_bRestart = true;
          Load();
      })
{
    Load();
    if (auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator())
        m_oConfigObserver.Attach(configurator->getNewConfigSubject());
}

void QZFOutputC::Load()
{
    ConfigQZFOutputModelC settings;
    settings.LoadData();
    m_oSettings.m_bInUse = settings.GetInterface();
    m_oSettings.m_uiRS232PortNum = settings.GetPort();
    m_oSettings.m_bProtocol = settings.GetProtokol();
    m_oSettings.m_eFormat = settings.GetQZFFormat();
}

bool QZFOutputC::GetQZFLine(SurveyModelC* model, std::string& line)
{
    line.clear();
    if (!model)
        return false;
    if (std::exchange(m_bRestart, false))
        model->ClearQzfBlockNumber();
    line = PrintRecord(*model, m_oSettings.m_eFormat) + "\r\n";
    model->IncQzfBlockNumber();
    UTL_LOG(UTL::LL_TRACE, "%s", line.c_str());
    return true;
}

bool QZFOutputC::IsInterfaceOn() const
{
    return m_oSettings.m_bInUse;
}

bool QZFOutputC::HasProtocol() const
{
    return m_oSettings.m_bProtocol;
}

unsigned char QZFOutputC::GetPort() const
{
    return m_oSettings.m_uiRS232PortNum;
}

bool WriteToPort(unsigned char port, std::string_view data)
{
    auto* const configurator = NMN::NimboSystemAccessorC::getNimboConfigurator();
    auto* const interfaces = configurator ? configurator->getNimboInterfaceController() : nullptr;
    if (!interfaces || data.size() > std::numeric_limits<unsigned short>::max())
        return false;
    return interfaces->writeToPort(port, reinterpret_cast<const unsigned char*>(data.data()),
                                   static_cast<unsigned short>(data.size())) == RC_OK;
}
} // namespace WBL
