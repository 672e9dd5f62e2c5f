#include "Applications/WMX/Brinmor/Config.h"

#include "Applications/WMX/Brinmor/LinkMessages.h"
#include "Baselink/Files/Archive.h"
#include "Baselink/Files/File.h"
#include "Baselink/Sensor.h"

namespace BMR {
namespace {
constexpr unsigned long KEY = 0, VERSION = 4;
constexpr std::size_t MAX_INI = 256;

bool IsSame(std::string_view a, std::string_view b)
{
    return UTL::Compare(UTL::AsciiToUnicode(a), UTL::AsciiToUnicode(b), true) == 0;
}
} // namespace

SDI::VersionInfoC GetVersion()
{
    return SDI::VersionInfoC::Build(1, 0);
}

void WmxConfigModelC::SetOperationRange(OperationRangeT range)
{
    m_oRange = range;
    m_oSubject.Notify();
}

void WmxConfigModelC::SetReflectorHeight(double height)
{
    m_dReflectorHeight = height;
    m_oSubject.Notify();
}

void WmxConfigModelC::Load()
{
    std::string path, text;
    if (CPI::Sensor()->GetPath(CPI::devicePcCard, CPI::ftUserAscii, path))
        BSS::BIO::LoadFile(path + "qelb.ini", text);
    ReadIniFile(text);

    OperationRangeT range;
    double height = 0;
    U16 isLogging = 0;
    CPI::ConfigSetArchiveC archive(APPLICATION, KEY);
    if (archive.Load() && archive.GetVersionNumber() == VERSION)
        archive >> range.min >> range.max >> height >> isLogging;
    SetOperationRange(range.min < range.max && range.max < 1000 ? range : OperationRangeT());
    SetReflectorHeight(height >= 0 && height < 10 ? height : 0);
    logging = isLogging != 0;
}

bool WmxConfigModelC::Store() const
{
    CPI::ConfigSetArchiveC archive(APPLICATION, KEY, VERSION);
    archive << m_oRange.min << m_oRange.max << m_dReflectorHeight << static_cast<U16>(logging);
    return archive.Store();
}

void WmxConfigModelC::ReadIniFile(std::string_view text)
{
    autoTracking = false;
    subPixel = true;
    std::istringstream lines(std::string(text.substr(0, MAX_INI)));
    for (std::string line; std::getline(lines, line);) {
        if (line.ends_with('\r'))
            line.pop_back();
        const auto equals = line.find('=');
        if (equals == line.npos)
            continue;
        const auto key = line.substr(0, equals);
        const bool isOn = IsSame(line.substr(equals + 1), "true");
        if (IsSame(key, "AutoTracking"))
            autoTracking = isOn;
        else if (IsSame(key, "Subpixel"))
            subPixel = isOn;
    }
}
} // namespace BMR
