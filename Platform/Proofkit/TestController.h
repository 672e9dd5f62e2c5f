#pragma once

#include <mutex>
#include <string>
#include <vector>

namespace PRF {
// The host's test window.
class TestListenerI {
public:
    virtual ~TestListenerI() = default;
    virtual void OnStart(const std::string& strTest) = 0;
    virtual void OnResult(const std::string& strTest, bool bPassed, const std::string& strMessage) = 0;
};

// Runs the built-in tests in place of the firmware when the host has asked for them.
class TestControllerC {
public:
    static TestControllerC& Instance();

    // The names of the suites; none when the library with the tests is not there.
    std::vector<std::string> GetSuites();

    // The next start of the firmware runs this suite, or all of them when no name is given. The listener, called in the
    // firmware's thread, must live until then; null takes the request back.
    void Request(TestListenerI* poListener, std::string strSuite = "");

    // True when tests were asked for: they have run, and the firmware must not start.
    bool RunInstead();

private:
    std::mutex m_oMutex;
    TestListenerI* m_poListener = nullptr;
    std::string m_strSuite;
};
} // namespace PRF
