#pragma once

#include <functional>

namespace BSS::DBG {
class DbgLogFileC;
}

namespace BSS::DBG {
// Module 18, error 1
inline constexpr unsigned long PANIC_IMPOSSIBLE_STATE = 18874369;

void Panic(const char* szCondition, unsigned long ulCode, const char* szFile, long lLine, unsigned long ulData1 = 0,
           unsigned long ulData2 = 0);

// The host shows it; tests record it
void SetPanicHandler(std::function<void(const char* szMessage)>);

// Answers the value, panics when it is false
bool PanicUnless(bool bValue, const char* szCondition, const char* szFile, long lLine);

// A named log channel
class DbgLogFileC {
public:
    explicit DbgLogFileC(const char* szChannel, const char* szFileName = nullptr);
    void logPrintf(const char* szFormat, ...);
};
} // namespace BSS::DBG
#define PANIC(text) BSS::DBG::Panic(text, BSS::DBG::PANIC_IMPOSSIBLE_STATE, __FILE__, __LINE__)
#define PANIC_UNLESS(expr) BSS::DBG::PanicUnless(static_cast<bool>(expr), #expr, __FILE__, __LINE__)
