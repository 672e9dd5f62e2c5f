#include "Baselink/Interface.h"
#include "NimboCore/Remote/Dispatcher.h"
#include "NimboCore/Remote/QuorixController.h"

#include <gtest/gtest.h>
#include <utility>

namespace {
TEST(ParamReader, TakesOnlyWhatFits)
{
    COM::ParamReaderC oParams(R"( 12 -0.5 1 "a \"b\" \\ é" 7)");
    std::int32_t lValue = 0;
    double dValue = 0;
    bool bValue = false;
    std::wstring strValue;
    EXPECT_TRUE(oParams.read(lValue) && oParams.read(dValue) && oParams.read(bValue) && oParams.read(strValue, 16));
    EXPECT_EQ(lValue, 12);
    EXPECT_EQ(dValue, -0.5);
    EXPECT_EQ(strValue, L"a \"b\" \\ é");
    EXPECT_FALSE(oParams.atEnd());
    EXPECT_TRUE(oParams.read(lValue) && oParams.atEnd());
    EXPECT_FALSE(oParams.read(lValue));

    for (const char* szBad : {"12x", "nan", "inf", "1e999", "", "2.5.1"}) {
        EXPECT_FALSE(COM::ParamReaderC(szBad).read(lValue)) << szBad;
        EXPECT_FALSE(COM::ParamReaderC(szBad).read(dValue)) << szBad;
    }
    EXPECT_FALSE(COM::ParamReaderC("99999999999").read(lValue));
    for (const char* szBad : {"open", "\"open", "\"open\\", "\"too long for it\""})
        EXPECT_FALSE(COM::ParamReaderC(szBad).read(strValue, 4)) << szBad;
    EXPECT_EQ(lValue, 7);
    EXPECT_EQ(dValue, -0.5);
}

// A port whose partner is the test.
class PortC : public CDV::WriterI {
public:
    RetCodeT write(const unsigned char* pBytes, unsigned short unLength) override
    {
        m_strWritten.append(reinterpret_cast<const char*>(pBytes), unLength);
        m_oWritten.signal();
        return RC_OK;
    }
    std::string Send(const std::string& strText)
    {
        m_poReader->onReceived(reinterpret_cast<const unsigned char*>(strText.data()),
                               static_cast<unsigned short>(strText.size()));
        m_oWritten.wait(5000);
        return std::exchange(m_strWritten, {});
    }
    CDV::ReaderI* m_poReader = nullptr;

private:
    std::string m_strWritten;
    BSS::TSK::SemaphoreC m_oWritten;
};

TEST(RemoteCommands, AnswerEachRequestOnItsPort)
{
    COM::QuorixControllerC oController;
    oController.start(BSS::TSK::SM_NORMAL);
    PortC oPort;
    EXPECT_EQ(oController.open(1, &oPort, {}), CPI::RC_FAILED);
    ASSERT_EQ(oController.open(1, &oPort, [&](CDV::ReaderI* po) { oPort.m_poReader = po; }), RC_OK);
    EXPECT_EQ(oPort.Send("1000\r\n"), "26\r\n") << "not enabled yet";
    oController.setExecutionEnabled(true);
    oPort.m_poReader->onReceived(reinterpret_cast<const unsigned char*>("10"), 2);
    EXPECT_EQ(oPort.Send("00\n"), "0\r\n");
    EXPECT_EQ(oPort.Send("1000 5\n"), "2\r\n");
    EXPECT_EQ(oPort.Send("9\n"), "3081\r\n");
    EXPECT_EQ(oPort.Send("1000" + std::string(2000, ' ') + "\n"), "2\r\n") << "longer than a request may be";
    EXPECT_EQ(oController.close(1), RC_OK);
    EXPECT_EQ(oPort.m_poReader, nullptr);
    EXPECT_EQ(oController.close(1), CPI::RC_NOT_OPEN);
    oController.stop(BSS::TSK::PM_NORMAL);
}
} // namespace
