#include "NimboCore/Settings/Test/TestInstrument.h"
#include "NimboCore/System/NimboStatusController.h"
#include "Sensorik/Common/Test/ReservedPort.h"

namespace {
// An outside computer on the command port, over TCP.
class Procedures : public TestInstrumentC {
protected:
    Procedures()
    {
        BSS::UTI::RegistryC::Instance().SetString("Ports", "Port1", "tcp:" + std::to_string(m_oPort.Number()));
        SwitchOn();
    }
    ~Procedures() override
    {
        ::close(m_iLine);
        BSS::HAL::CountryCodeC::setCode(0);
    }

    void SwitchOn()
    {
        Start();
        if (m_iLine >= 0)
            ::close(m_iLine);
        m_iLine = m_oPort.Connect();
        while (Ask("1000") == "26") {
        } // not enabled yet
    }

    std::string Ask(const std::string& strRequest) const
    {
        ::send(m_iLine, (strRequest + "\n").c_str(), strRequest.size() + 1, MSG_NOSIGNAL);
        std::string strReply;
        for (char c; ::read(m_iLine, &c, 1) == 1 && c != '\n';)
            strReply += c;
        return strReply.substr(0, strReply.find('\r'));
    }

    static unsigned Application()
    {
        return NMN::NimboSystemAccessorC::getNimboStatusController()->getRemoteControllerApp();
    }

private:
    const ReservedPortC m_oPort;
    int m_iLine = -1;
};

TEST_F(Procedures, KeepCountryCodeAndHeightValueOverOffAndOn)
{
    EXPECT_EQ(Ask("1001"), "0 9 3 3751");
    EXPECT_EQ(Ask("1003") + "," + Ask("1005"), "0 0,0 0.1462");
    EXPECT_EQ(Ask("1004 41") + "," + Ask("1006 0.25"), "0,0");
    EXPECT_EQ(BSS::HAL::CountryCodeC::getCode(), 41u);
    ASSERT_EQ(Change<NCF::InstrumentSetupConfigC>([](auto& o) { o.SetInstrumentHeight(1.55f); }), RC_OK);
    SwitchOn();
    EXPECT_EQ(Ask("1003") + "," + Ask("1005") + "," + Ask("1007"), "0 41,0 0.25,0 1.8");
}

TEST_F(Procedures, LetThePeerNameItsApplication)
{
    EXPECT_EQ(Ask("1009 4"), "0");
    EXPECT_EQ(Application(), 4u);
    EXPECT_EQ(Ask("1009 0"), "0");
    EXPECT_EQ(Application(), 0u);
}

TEST_F(Procedures, ChangeNothingForBadParameters)
{
    for (const char* szBad :
         {"1001 1",          "1003 1", "1005 1",   "1007 1",    "1004",       "1004 1 2", "1004 -1",    "1004 1.5",
          "1004 4294967296", "1006",   "1006 1 2", "1006 nan",  "1006 1e999", "1006 101", "1006 \"1\"", "1009",
          "1009 3 3",        "1009 5", "1009 -1",  "1009 65539"})
        EXPECT_EQ(Ask(szBad), "2") << szBad;
    EXPECT_EQ(Ask("1003") + "," + Ask("1005"), "0 0,0 0.1462");
    EXPECT_EQ(Application(), 0u);
    EXPECT_EQ(Ask("1002"), "3081");
}
} // namespace
