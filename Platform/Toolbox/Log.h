#pragma once

#include <atomic>

namespace UTL {
// Levels are bit masks.
enum : unsigned long {
    LL_TRACE = 4,          // progress of the station base layer
    LL_DEBUG = 100,        // everything of the applications, caught errors
    LL_APPLFILE = 0x10000, // lines for the log file of machine guidance and the GNSS link
    LL_ASSERT = 0x80000000 // failed expectation
};

// Receives log messages once it has been added.
class LogSinkI {
public:
    explicit LogSinkI(unsigned long ulMask = ~0ul) : m_ulMask(ulMask) {}

    // Removes itself.
    virtual ~LogSinkI();

    // Runs on the logging thread, one call at a time. The file is a full path, the message has its own line end.
    virtual void Write(const char* szFile, long lLine, unsigned long ulLevel, const char* szMessage) = 0;

    bool IsEnabled(unsigned long ulLevel) const { return (ulLevel & m_ulMask) != 0; }
    void SetMask(unsigned long ulMask) { m_ulMask = ulMask; }

private:
    std::atomic<unsigned long> m_ulMask;
};

// Hands messages to all sinks. Failed expectations go to standard error as well.
class LogManagementC {
public:
    static void Log(const char* szFile, long lLine, unsigned long ulLevel, const char* szFormat, ...)
        __attribute__((format(printf, 4, 5)));

    // The sink is not owned; adding it a second time does nothing.
    static void AddSink(LogSinkI*);

    // When it returns, no Write is running.
    static void RemoveSink(LogSinkI*);
};

// Logs a caught exception: its kind and its text.
void LogException(const char* szFile, long lLine, long lKind, const char* szText);

// Answers the value and logs the expression when it is false.
bool Verify(bool bValue, const char* szExpression, const char* szFile, long lLine);
} // namespace UTL

#define UTL_LOG(level, ...) UTL::LogManagementC::Log(__FILE__, __LINE__, level, __VA_ARGS__)
#define UTL_LOG_EXCEPTION(kind, text) UTL::LogException(__FILE__, __LINE__, kind, text)

// An expectation: `if (!UTL_VERIFY(oConfig.Get())) return false;`
#define UTL_VERIFY(expr) UTL::Verify(static_cast<bool>(expr), #expr, __FILE__, __LINE__)
