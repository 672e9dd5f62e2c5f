#include "Baselink/Debug.h"

#include "Baselink/Files/PathMap.h"
#include "Baselink/System.h"
#include "Baselink/Time.h"
#include "Toolbox/Log.h"

#include <cstdarg>
#include <cstdio>

namespace BSS::DBG {
namespace {
std::mutex s_oPanicMutex;
std::function<void(const char*)>& GetPanicHandler()
{
    static auto& fnHandler = *new std::function<void(const char*)>;
    return fnHandler;
}

std::string FormatTime()
{
    TIM::ModJulC oNow;
    oNow.setFromLocalTime();
    const TIM::YmdhmsC o = oNow.getYmdhms();
    char szTime[40];
    std::snprintf(szTime, sizeof szTime, "%04d-%02d-%02d %02d:%02d:%02d.%02d", o.m_unYear, o.m_ucMonth, o.m_ucDay,
                  o.m_ucHour, o.m_ucMinute, o.m_ucSecond, o.m_ucHundredths);
    return szTime;
}

std::string FormatLine(const char* szFormat, std::va_list oArguments)
{
    std::va_list oCopy;
    va_copy(oCopy, oArguments);
    std::string strLine(static_cast<std::size_t>(std::max(0, std::vsnprintf(nullptr, 0, szFormat, oCopy))), '\0');
    va_end(oCopy);
    std::vsnprintf(strLine.data(), strLine.size() + 1, szFormat, oArguments);
    while (strLine.ends_with('\n') || strLine.ends_with('\r'))
        strLine.pop_back();
    return strLine;
}

// Whole lines, whoever writes. The file may have been deleted since the last one.
void AppendLine(const std::string& strPath, const std::string& strLine)
{
    static std::mutex& oMutex = *new std::mutex;
    const std::lock_guard oGuard(oMutex);
    if (std::FILE* const poFile = std::fopen(strPath.c_str(), "ae")) {
        std::fprintf(poFile, "%s %s\n", FormatTime().c_str(), strLine.c_str());
        std::fclose(poFile);
    }
}
} // namespace

void Panic(const char* szCondition, unsigned long ulCode, const char* szFile, long lLine, unsigned long ulData1,
           unsigned long ulData2)
{
    char szMessage[512];
    std::snprintf(szMessage, sizeof szMessage, "Panic %lu: \"%s\" in %s, line %ld (%lu, %lu)", ulCode, szCondition,
                  std::filesystem::path(szFile).filename().c_str(), lLine, ulData1, ulData2);
    UTL::LogManagementC::Log(szFile, lLine, UTL::LL_ASSERT, "%s\n", szMessage);
    std::function<void(const char*)> fnHandler;
    {
        const std::lock_guard oGuard(s_oPanicMutex);
        fnHandler = GetPanicHandler();
    }
    if (fnHandler)
        fnHandler(szMessage);
    stopFirmware();
}

void SetPanicHandler(std::function<void(const char*)> fnHandler)
{
    const std::lock_guard oGuard(s_oPanicMutex);
    GetPanicHandler() = std::move(fnHandler);
}

bool PanicUnless(bool bValue, const char* szCondition, const char* szFile, long lLine)
{
    if (!bValue)
        Panic(szCondition, PANIC_IMPOSSIBLE_STATE, szFile, lLine);
    return bValue;
}

DbgLogFileC::DbgLogFileC(const char* szChannel, const char* szFileName)
    : m_strFileName(szFileName ? std::filesystem::path(szFileName).filename().string()
                               : std::string(szChannel) + ".log")
{}

void DbgLogFileC::logPrintf(const char* szFormat, ...)
{
    std::va_list oArguments;
    va_start(oArguments, szFormat);
    const std::string strLine = FormatLine(szFormat, oArguments);
    va_end(oArguments);
    std::string strFolder;
    if (CDT::FIL::PathMapC::getPath(2, CPI::ftDebugLog, strFolder))
        AppendLine(strFolder + m_strFileName, strLine);
}
} // namespace BSS::DBG
