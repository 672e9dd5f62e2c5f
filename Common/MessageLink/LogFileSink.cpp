#include "Common/MessageLink/LogFileSink.h"

#include "Baselink/Sensor.h"
#include "Baselink/Time.h"

#include <cstdio>

namespace MLK {
LogFileSinkC::LogFileSinkC(CPI::DeviceT device, std::string fileName)
    : LogSinkI(UTL::LL_APPLFILE), m_eDevice(device), m_strName(std::move(fileName))
{}

void LogFileSinkC::SetLogging(bool on)
{
    on ? UTL::LogManagementC::AddSink(this) : UTL::LogManagementC::RemoveSink(this);
}

std::filesystem::path LogFileSinkC::GetPath() const
{
    std::string folder;
    return CPI::Sensor()->GetPath(m_eDevice, CPI::ftUserAscii, folder) ? folder + m_strName : "";
}

void LogFileSinkC::Write(const char* source, long line, unsigned long level, const char* message)
{
    const auto separator = std::string_view(source).find_last_of("/\\");
    if (!IsEnabled(level) || separator == std::string_view::npos)
        return;
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(GetPath().c_str(), "a"), std::fclose);
    if (!file)
        return;
    CPI::ModjulC clock;
    clock.SetFromLocalTime();
    const auto now = clock.GetYmdhms();
    std::fprintf(file.get(), "%02d.%02d.%4d %02d:%02d:%02d.%02d - %s (%ld): %.255s", now.m_ucDay, now.m_ucMonth,
                 now.m_unYear, now.m_ucHour, now.m_ucMinute, now.m_ucSecond, now.m_ucHundredths, source + separator + 1,
                 line, message);
}
} // namespace MLK
