#pragma once

#include "Baselink/Files/PathMap.h"
#include "Toolbox/Log.h"

namespace MLK {
// Appends the log lines of level LL_APPLFILE, each with time and source, to a file in a memory's folder for text files.
// Lines are dropped while that memory is not there.
class LogFileSinkC : public UTL::LogSinkI {
public:
    LogFileSinkC(CPI::DeviceT, std::string fileName);
    ~LogFileSinkC() override { SetLogging(false); }

    // Off at first
    void SetLogging(bool on);

    // Empty without the memory
    std::filesystem::path GetPath() const;

    void Write(const char* source, long line, unsigned long level, const char* message) override;

private:
    const CPI::DeviceT m_eDevice;
    const std::string m_strName;
};
} // namespace MLK
