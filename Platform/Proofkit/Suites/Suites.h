#pragma once

namespace PRF {
// Told what happens in a run; the first argument is the one handed in with it.
struct SuiteListenerT {
    void* pReceiver;
    void (*pOnStart)(void* pReceiver, const char* szTest);
    void (*pOnResult)(void* pReceiver, const char* szTest, bool bPassed, const char* szMessage);
};
} // namespace PRF

// Found by their names in the library Prooftests.
extern "C" {
// Calls the function with the name of each suite.
void ListSuites(void* pReceiver, void (*pOnSuite)(void* pReceiver, const char* szSuite));
void RunSuite(const char* szSuite, const PRF::SuiteListenerT& oListener);
}
