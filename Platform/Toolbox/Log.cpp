#include "Toolbox/Log.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <mutex>
#include <string>
#include <vector>

namespace UTL {
namespace {
struct SinksT {
    std::recursive_mutex oMutex;
    std::vector<LogSinkI*> vecSinks;
};

// Never destroyed: static objects log until the very end.
SinksT& Sinks()
{
    static SinksT& s_oSinks = *new SinksT;
    return s_oSinks;
}

thread_local bool s_bWriting = false;

std::string FormatMessage(const char* szFormat, va_list args)
{
    va_list measured;
    va_copy(measured, args);
    const int nLength = std::vsnprintf(nullptr, 0, szFormat, measured);
    va_end(measured);
    if (nLength < 0)
        return szFormat;
    std::string strMessage(nLength + 1, '\0');
    std::vsnprintf(strMessage.data(), strMessage.size(), szFormat, args);
    strMessage.pop_back();
    return strMessage;
}
} // namespace

LogSinkI::~LogSinkI()
{
    LogManagementC::RemoveSink(this);
}

void LogManagementC::Log(const char* szFile, long lLine, unsigned long ulLevel, const char* szFormat, ...)
{
    if (s_bWriting)
        return;
    SinksT& oSinks = Sinks();
    std::lock_guard oLock(oSinks.oMutex);
    const auto isEnabled = [&](const LogSinkI* poSink) { return poSink->IsEnabled(ulLevel); };
    if (ulLevel != LL_ASSERT && std::ranges::none_of(oSinks.vecSinks, isEnabled))
        return;

    va_list args;
    va_start(args, szFormat);
    const std::string strMessage = FormatMessage(szFormat, args);
    va_end(args);

    s_bWriting = true;
    if (ulLevel == LL_ASSERT)
        std::fprintf(stderr, "%s:%ld: %s", szFile, lLine, strMessage.c_str());
    for (LogSinkI* poSink : std::vector(oSinks.vecSinks))
        if (std::ranges::find(oSinks.vecSinks, poSink) != oSinks.vecSinks.end() && isEnabled(poSink))
            poSink->Write(szFile, lLine, ulLevel, strMessage.c_str());
    s_bWriting = false;
}

void LogManagementC::AddSink(LogSinkI* poSink)
{
    SinksT& oSinks = Sinks();
    std::lock_guard oLock(oSinks.oMutex);
    if (poSink && std::ranges::find(oSinks.vecSinks, poSink) == oSinks.vecSinks.end())
        oSinks.vecSinks.push_back(poSink);
}

void LogManagementC::RemoveSink(LogSinkI* poSink)
{
    SinksT& oSinks = Sinks();
    std::lock_guard oLock(oSinks.oMutex);
    std::erase(oSinks.vecSinks, poSink);
}

void LogException(const char* szFile, long lLine, long lKind, const char* szText)
{
    LogManagementC::Log(szFile, lLine, LL_DEBUG, "Exception catched (%d)\n", static_cast<int>(lKind));
    LogManagementC::Log(szFile, lLine, LL_DEBUG, "Error string: (%s)\n", szText ? szText : "");
}

bool Verify(bool bValue, const char* szExpression, const char* szFile, long lLine)
{
    if (!bValue)
        LogManagementC::Log(szFile, lLine, LL_ASSERT, "Assert with Expression: '%s'\n", szExpression);
    return bValue;
}
} // namespace UTL
