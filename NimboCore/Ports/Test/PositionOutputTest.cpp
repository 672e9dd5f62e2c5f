#include "Baselink/PositionOutput.h"

#include "NimboCore/Ports/NmeaOutputController.h"
#include "NimboCore/Ports/Test/TestPartner.h"
#include "NimboCore/Settings/Test/TestInstrument.h"

namespace {
using BSS::HAL::GnssAntennaC;
using BSS::HAL::GnssFixT;
using namespace std::chrono;

TEST(Gga, SaysWhereTheAntennaIs)
{
    constexpr auto DAY = sys_days(2026y / December / 27);
    const struct {
        std::optional<GnssFixT> oFix;
        seconds oClock;
        const char* szSentence;
    } cases[] = {
        {GnssFixT{47.4, 9.6, 452.1, 0.012}, 12h + 3min + 5s,
         "$GPGGA,120305.00,4724.0000000,N,00936.0000000,E,1,,,452.100,M,0.0,M,,*7C\r\n"},
        {GnssFixT{-33.8568, 151.2153, -12.345, 0.02, "17"}, 0s,
         "$GPGGA,000000.00,3351.4080000,S,15112.9180000,E,4,,,-12.345,M,0.0,M,,0017*7E\r\n"},
        {GnssFixT{0.99999999999, -0.000001, 0, 0.02, "BASE"}, 24h - 1s, // the minutes are rounded up to a degree
         "$GPGGA,235959.00,0100.0000000,N,00000.0000600,W,4,,,0.000,M,0.0,M,,*63\r\n"},
        {std::nullopt, 12h + 3min + 5s, "$GPGGA,120305.00,,,,,0,,,,M,,M,,*4D\r\n"}};
    for (const auto& o : cases)
        EXPECT_EQ(NMO::GgaSentence(o.oFix, DAY + o.oClock), o.szSentence);
}

class PositionOutput : public TestInstrumentC {
protected:
    ~PositionOutput() override { GnssAntennaC::Attach(false); }

    static RetCodeT Use(bool bOn)
    {
        return Change<CCF::PositionOutputConfigC>([bOn](auto& o) {
            o.m_vecItems[0].m_bInUse = bOn;
            o.m_lSeconds = 1;
        });
    }
};

TEST_F(PositionOutput, GoesOutOnItsPortWhileTheAntennaIsOn)
{
    const PartnerC oReceiver(1);
    Start();
    oReceiver.GetsAnswer();
    ASSERT_TRUE(GnssAntennaC::SetFix(GnssFixT{47.4, 9.6, 452.1, 0.012}));
    ASSERT_EQ(Use(true), RC_OK);
    EXPECT_TRUE(Configurator().IsPortUsed(1) & CCF::ITF::POSITION_OUTPUT_USE);
    GnssAntennaC::Attach(true);
    for (int i = 0; i < 2; ++i) {
        const std::string strSentence = oReceiver.Hear(74);
        EXPECT_THAT(strSentence, testing::ContainsRegex("^.GPGGA,[0-9]{6}.00,4724.0000000,N,00936.0000000,E,1,"));
        EXPECT_TRUE(strSentence.ends_with("\r\n")) << strSentence;
    }
    EXPECT_TRUE(oReceiver.GetsAnswer()) << "remote commands share the port";
    ASSERT_EQ(Use(false), RC_OK);
}
} // namespace
