#pragma once

namespace UTL {
class LogManagementC;
class LogSinkI;
} // namespace UTL

namespace UTL {
// Levels are bit masks
enum : unsigned long {
    // Progress of the station base layer
    LL_TRACE = 4,
    // Everything of the applications, caught errors
    LL_DEBUG = 100,
    // Lines for the log file of machine guidance and the GNSS link
    LL_APPLFILE = 0x10000,
    // Failed expectation
    LL_ASSERT = 0x80000000
};
class LogSinkI {
public:
    explicit LogSinkI(unsigned long ulMask = ~0ul);

    // Removes itself
    virtual ~LogSinkI();

    virtual void Write(const char* szFile, long lLine, unsigned long ulLevel, const char* szMessage) = 0;

    // (level & mask) != 0
    bool IsEnabled(unsigned long ulLevel) const;

    void SetMask(unsigned long);
    unsigned long GetMask() const;
};
class LogManagementC {
public:
    // Printf format, checked
    static void Log(const char* szFile, long lLine, unsigned long ulLevel, const char* szFormat, ...);

    // Not owned; a second time does nothing
    static void AddSink(LogSinkI*);

    // When it returns, no Write is running
    static void RemoveSink(LogSinkI*);
};

// The two lines below
void LogException(const char* szFile, long lLine, long lKind, const char* szText);

// Answers the value, logs when it is false
bool Verify(bool bValue, const char* szExpression, const char* szFile, long lLine);
} // namespace UTL
#define UTL_LOG(level, ...) UTL::LogManagementC::Log(__FILE__, __LINE__, level, __VA_ARGS__)
#define UTL_LOG_EXCEPTION(kind, text) UTL::LogException(__FILE__, __LINE__, kind, text)
#define UTL_VERIFY(expr) UTL::Verify(static_cast<bool>(expr), #expr, __FILE__, __LINE__)
