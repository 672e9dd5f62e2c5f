// A field controller that works an instrument from afar. No sensor layer has one: these tests bring their own.
#include "Appframe/Measuring/ChildrenCommand.h"
#include "Appframe/Shell/SystemState.h"
#include "Common/StationBase/Status/IconStatus.h"
#include "Common/StationBase/Test/TestSettings.h"
#include "NimboCore/Sensor/SensorLoader.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/NimboSystemController.h"
#include "NimboCore/System/ReturnCodes.h"
#include "Registry/Commands.h"
#include "Sensorik/Nimbo/SimulatedSensor.h"

namespace {
using namespace GUI;
using NMN::NimboSystemAccessorC;
using StatusT = NSC::NimboStatusControllerC;

struct FarSensorC : SEN::SimulatedSensorC, SEN::RmiI {
    RmiI* getRmi() override { return this; }
    RetCodeT getStatus() override { return status; }
    RetCodeT getBatteryStatus(PowerStateT& state, std::array<BatteryT, 3>& batteries) override
    {
        EXPECT_EQ(state, PS_UNKNOWN);
        state = static_cast<PowerStateT>(power);
        batteries = {{{2, 80, 7400}, {1, 55, 1}, {0, 30, 11900}}};
        return status;
    }

    RetCodeT status = RC_OK;
    std::uint32_t power = 0;
};

// It outlives the instrument.
struct FarSensorHolderT {
    FarSensorHolderT() { SEN::setSensor(&m_oSensor); }
    ~FarSensorHolderT() { SEN::setSensor(nullptr); }
    FarSensorC m_oSensor;
};

class RemoteInstrument : protected FarSensorHolderT, public TestSettingsC {
protected:
    static constexpr short LINK = 4, INSTRUMENT = 13;

    void SetUp() override
    {
        TestSettingsC::SetUp();
        Give(CCF::PROP_REMOTE);
        Do([] {
            WBL::IconStatusC::Cleanup();
            WBL::IconStatusC::Instance();
        });
    }

    void Link(unsigned short event, unsigned long state = 0)
    {
        On([=] {
            NimboSystemAccessorC::getNimboStatusController()->getSensorConnectionSubject()->Notify(event, state);
        });
    }

    static void AwaitIcon(short icon, unsigned short code)
    {
        Await([=](ScreenStateT screen) { return screen.icons[icon] == code; }, L"icon " + std::to_wstring(code));
    }
};

TEST_F(RemoteInstrument, OfAnotherTypeIsToldAtTheStart)
{
    for (const auto status : {RetCodeT(RC_OK), RetCodeT(CPI::RC_TIME_OUT), RetCodeT(CPI::RC_FAILED)}) {
        m_oSensor.status = status;
        On([] { ABL::GetSystemStartSubject()->Notify(0, 0); });
        EXPECT_EQ(Screen().modal, status == CPI::RC_FAILED) << status;
    }
    Answer(L"is of another", L"OK");
}

TEST_F(RemoteInstrument, TellsItsBatteries)
{
    const auto command =
        Do([] { return ABL::CommandFactoryContainerC::CreateCommandObject(CMD::RemoteInstrumentBattery); });
    auto& asked = dynamic_cast<ABL::RemoteInstrumentBatteryStatusCmdC&>(*command);
    const auto ask = [&] {
        const long code = asked.Execute();
        return std::vector<long>{
            code, asked.m_ucState, asked.m_ucLevel2, asked.m_usValue2, asked.m_ucLevel0, asked.m_usValue0};
    };
    for (const auto& [power, state] : {std::pair{0, 2}, {2, 1}, {4, 0}}) {
        m_oSensor.power = power;
        EXPECT_EQ(ask(), (std::vector<long>{0, state, 80, 7400, 30, 11900}));
    }
    m_oSensor.power = 1;
    EXPECT_EQ(ask(), (std::vector<long>{0x02000003, 0, 0, 0, 0, 0}));
    m_oSensor.power = 0;
    m_oSensor.status = CPI::RC_TIME_OUT;
    EXPECT_EQ(ask(), (std::vector<long>{CPI::RC_TIME_OUT, 0, 0, 0, 0, 0}));
}

TEST_F(RemoteInstrument, TheLinkShowsItsStateAndItsTroubles)
{
    for (const unsigned short code : {0x30, 0x50, 0x30}) {
        Link(StatusT::NC_CONNECTION_HEARTBEAT);
        AwaitIcon(LINK, code);
    }
    Link(StatusT::NC_CONNECTION_STATE_CHANGED, StatusT::SCS_DISCONNECTED);
    Expect(L"Link to WMX interrupted");
    AwaitIcon(LINK, 0x10);
    Link(StatusT::NC_CONNECTION_STATE_CHANGED, StatusT::SCS_CONNECTED);
    Expect(L"Link to WMX established");

    for (const auto& [event, message] : {std::pair{StatusT::NC_WRONG_INSTRUMENT, L"is of another"},
                                         {StatusT::NC_INVALID_FW_VERSION, L"software"},
                                         {StatusT::NC_SYNC_BEFOREDIST_FAILED, L"could not be sent"}})
    {
        Link(event);
        Answer(message, L"OK");
    }
    Link(StatusT::NC_SYNCALL_FAILED);
    Answer(L"could not be", L"CONF");
    Expect(L"Configuration Sets");
    Press({KEY_ESC}, L"Main Menu");
}

TEST_F(RemoteInstrument, TheSurveyShowsItsLockInAnIcon)
{
    Open(CMD::Survey);
    Press({KEY_F1}, L"Survey: Site");
    for (const auto& [state, picture] :
         {std::pair{NSC::AUT_LOCKED_IN, 7}, {NSC::AUT_PREDICTION, 8}, {NSC::AUT_READY, 9}}) {
        On([=] { NimboSystemAccessorC::getNimboSystemController()->getAutEventSubject()->Notify(state, 0); });
        AwaitIcon(INSTRUMENT, picture);
    }
    HostC::SaveScreenshot("instrument-icon.png");
    Quit();
    Open(CMD::InstrumentIconUpdate);
    AwaitIcon(INSTRUMENT, 0);
}
} // namespace
