#include "Proofkit/TestController.h"

#include "Baselink/Loader.h"
#include "Proofkit/Suites/Suites.h"

#include <utility>

namespace PRF {
namespace {

const LOD::LibraryC& GetLibrary()
{
    static const LOD::LibraryC s_oLibrary = LOD::LibraryC::Load("Prooftests");
    return s_oLibrary;
}

void OnStart(void* pReceiver, const char* szTest)
{
    static_cast<TestListenerI*>(pReceiver)->OnStart(szTest);
}

void OnResult(void* pReceiver, const char* szTest, bool bPassed, const char* szMessage)
{
    static_cast<TestListenerI*>(pReceiver)->OnResult(szTest, bPassed, szMessage);
}

void AddSuite(void* pReceiver, const char* szSuite)
{
    static_cast<std::vector<std::string>*>(pReceiver)->push_back(szSuite);
}

} // namespace

TestControllerC& TestControllerC::Instance()
{
    static TestControllerC s_oController;
    return s_oController;
}

std::vector<std::string> TestControllerC::GetSuites()
{
    std::vector<std::string> oSuites;
    if (const auto pListSuites = GetLibrary() ? GetLibrary().Symbol<decltype(ListSuites)>("ListSuites") : nullptr)
        pListSuites(&oSuites, AddSuite);
    return oSuites;
}

void TestControllerC::Request(TestListenerI* poListener, std::string strSuite)
{
    const std::lock_guard oLock(m_oMutex);
    m_poListener = poListener;
    m_strSuite = std::move(strSuite);
}

bool TestControllerC::RunInstead()
{
    TestListenerI* poListener = nullptr;
    std::string strSuite;
    {
        const std::lock_guard oLock(m_oMutex);
        poListener = std::exchange(m_poListener, nullptr);
        strSuite = std::exchange(m_strSuite, {});
    }
    if (!poListener)
        return false;

    const std::vector<std::string> oSuites = strSuite.empty() ? GetSuites() : std::vector{strSuite};
    const auto pRunSuite = GetLibrary() ? GetLibrary().Symbol<decltype(RunSuite)>("RunSuite") : nullptr;
    if (!pRunSuite)
        poListener->OnResult("Prooftests", false, GetLibrary().GetError());
    for (const std::string& strName : oSuites) {
        if (pRunSuite)
            pRunSuite(strName.c_str(), {poListener, OnStart, OnResult});
    }
    return true;
}

} // namespace PRF
