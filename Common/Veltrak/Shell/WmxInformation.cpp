#include "Common/Veltrak/Shell/WmxInformation.h"

#include "Appframe/Jobs/DBCommonFunctions.h"
#include "NimboCore/Sensor/Config.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Toolbox/Log.h"

namespace VK {
namespace {
constexpr double DAY = 86400;

template <class Record>
Record GetActive()
{
    Record record;
    UTL_VERIFY(record.Get());
    return record;
}
} // namespace

GMP::Point3DC WmxInformationC::GetInstrumentPosition()
{
    GMP::Point3DC station;
    ABL::DBCommonFunctionsC::MapPosition2GeoPoint(GetActive<WPI::InstrumentSetupC>().GetStationPosition(), station);
    return station;
}

double WmxInformationC::GetInstrumentHeight()
{
    return GetActive<WPI::InstrumentSetupC>().GetInstrumentHeight();
}

double WmxInformationC::GetReflectorHeight()
{
    return GetActive<WPI::MeasConfigC>().GetReflectorHeight();
}

double GetLocalTimeInSeconds()
{
    return std::fmod(GUI::EditTimeCtrlC::GetActualTime(), 1) * DAY;
}

double DelayedForXSeconds(double now, double then)
{
    return now >= then ? now - then : now - then + DAY;
}
} // namespace VK
