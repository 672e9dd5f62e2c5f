#include "Proofkit/TestController.h"

#include <gtest/gtest.h>

namespace {

struct ListenerC : PRF::TestListenerI {
    void OnStart(const std::string&) override { ++m_iStarted; }
    void OnResult(const std::string& strTest, bool bPassed, const std::string& strMessage) override
    {
        EXPECT_TRUE(bPassed) << strTest << ": " << strMessage;
        ++m_iEnded;
    }

    int m_iStarted = 0;
    int m_iEnded = 0;
};

TEST(TestRun, RunsOnceInPlaceOfTheFirmware)
{
    PRF::TestControllerC& oController = PRF::TestControllerC::Instance();
    EXPECT_FALSE(oController.RunInstead());

    ASSERT_FALSE(oController.GetSuites().empty());
    ListenerC oListener;
    oController.Request(&oListener, oController.GetSuites().front());
    EXPECT_TRUE(oController.RunInstead());
    EXPECT_GT(oListener.m_iStarted, 0);
    EXPECT_EQ(oListener.m_iEnded, oListener.m_iStarted);
    EXPECT_FALSE(oController.RunInstead());
}

} // namespace
