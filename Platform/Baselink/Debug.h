#pragma once

#include <functional>
#include <string>

namespace BSS::DBG {
// Module 18, error 1.
inline constexpr unsigned long PANIC_IMPOSSIBLE_STATE = 18874369;

// Logs one line, calls the handler, asks the firmware to stop and returns: the caller goes on to its error result and
// does not use what is missing. May be called from destructors.
void Panic(const char* szCondition, unsigned long ulCode, const char* szFile, long lLine, unsigned long ulData1 = 0,
           unsigned long ulData2 = 0);

// The host shows it; tests record it.
void SetPanicHandler(std::function<void(const char* szMessage)>);

// Answers the value, panics when it is false.
bool PanicUnless(bool bValue, const char* szCondition, const char* szFile, long lLine);

// A named log channel: the file <name>.log in folder (2, 111), opened with its first line and appended to, each line
// with date and time. Objects of one name share the file; a file name replaces the name, never the folder.
class DbgLogFileC {
public:
    explicit DbgLogFileC(const char* szChannel, const char* szFileName = nullptr);

    // One line; a line end in the text is not needed.
    void logPrintf(const char* szFormat, ...) __attribute__((format(printf, 2, 3)));

private:
    std::string m_strFileName;
};
} // namespace BSS::DBG
#define PANIC(text) BSS::DBG::Panic(text, BSS::DBG::PANIC_IMPOSSIBLE_STATE, __FILE__, __LINE__)

// `if (!PANIC_UNLESS(m_poLoader != nullptr)) return CPI::RC_MISSING;`
#define PANIC_UNLESS(expr) BSS::DBG::PanicUnless(static_cast<bool>(expr), #expr, __FILE__, __LINE__)
