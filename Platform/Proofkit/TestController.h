#pragma once

#include <string>
#include <vector>

namespace PRF {
class TestControllerC;
class TestListenerI;
} // namespace PRF

namespace PRF {
// The host's test window
class TestListenerI {
public:
    virtual ~TestListenerI() = default;
    virtual void OnStart(const std::string& strTest) = 0;
    virtual void OnResult(const std::string& strTest, bool bPassed, const std::string& strMessage) = 0;
};
class TestControllerC {
public:
    static TestControllerC& Instance();

    // Empty: the menu entry is disabled
    std::vector<std::string> GetSuites();

    // Host: the next start runs tests; "" = all suites
    void Request(TestListenerI*, std::string strSuite = "");

    // First thing in mainFirmware: true when tests ran; it then returns 0
    bool RunInstead();
};
} // namespace PRF
