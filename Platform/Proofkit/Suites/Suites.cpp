#include "Proofkit/Suites/Suites.h"

#include <cppunit/Exception.h>
#include <cppunit/Test.h>
#include <cppunit/TestFailure.h>
#include <cppunit/TestListener.h>
#include <cppunit/TestResult.h>
#include <cppunit/extensions/TestFactoryRegistry.h>

namespace {

std::unique_ptr<CppUnit::Test> MakeAllSuites()
{
    return std::unique_ptr<CppUnit::Test>(CppUnit::TestFactoryRegistry::getRegistry().makeTest());
}

class ForwarderC : public CppUnit::TestListener {
public:
    explicit ForwarderC(const PRF::SuiteListenerT& oListener) : m_oListener(oListener) {}

    void startTest(CppUnit::Test* poTest) override
    {
        m_strMessage.clear();
        m_bPassed = true;
        m_oListener.pOnStart(m_oListener.pReceiver, poTest->getName().c_str());
    }

    void addFailure(const CppUnit::TestFailure& oFailure) override
    {
        m_bPassed = false;
        const CppUnit::Exception* const poThrown = oFailure.thrownException();
        m_strMessage =
            poThrown ? poThrown->message().shortDescription() + " " + poThrown->message().details() : "failed";
    }

    void endTest(CppUnit::Test* poTest) override
    {
        m_oListener.pOnResult(m_oListener.pReceiver, poTest->getName().c_str(), m_bPassed, m_strMessage.c_str());
    }

private:
    const PRF::SuiteListenerT& m_oListener;
    std::string m_strMessage;
    bool m_bPassed = true;
};

} // namespace

void ListSuites(void* pReceiver, void (*pOnSuite)(void* pReceiver, const char* szSuite))
{
    const auto poAll = MakeAllSuites();
    for (int i = 0; i < poAll->getChildTestCount(); ++i)
        pOnSuite(pReceiver, poAll->getChildTestAt(i)->getName().c_str());
}

void RunSuite(const char* szSuite, const PRF::SuiteListenerT& oListener)
{
    const auto poAll = MakeAllSuites();
    ForwarderC oForwarder(oListener);
    CppUnit::TestResult oResult;
    oResult.addListener(&oForwarder);
    for (int i = 0; i < poAll->getChildTestCount(); ++i) {
        if (poAll->getChildTestAt(i)->getName() == szSuite)
            poAll->getChildTestAt(i)->run(&oResult);
    }
}
