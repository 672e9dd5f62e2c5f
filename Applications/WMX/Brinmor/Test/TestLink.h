#pragma once

#include "Applications/WMX/Brinmor/BrinmorAppl.h"
#include "Common/MessageLink/Test/TestTracking.h"
#include "NimboCore/Settings/InterfaceConfigs.h"

extern "C" unsigned long Start10142(int, int);

// Remote commands are off, so the rover speaks on port 1 in bare frames. The test is the rover.
class LinkC : public TestTrackingC {
protected:
    using ComProtocolC = MLK::ComProtocolC;

    void SetUp() override
    {
        TestTrackingC::SetUp();
        Do([] {
            NCF::QuorixConfigC commands;
            commands.get();
            for (auto& item : commands.m_vecItems)
                item.m_bInUse = false;
            EXPECT_EQ(commands.activate(), CPI::RC_OK);
        });
    }

    void TearDown() override
    {
        if (!m_bEndsItself && Do([] { return GUI::AppMgntC::IsAppRunning(BMR::APPLICATION); }))
            Stop();
    }

    // The application knows the rover after its first command.
    void Begin()
    {
        Do([] { Start10142(0, 0); });
        Expect(L"GNSS Link: Ready");
        Command(BMR::MID_WMX_C_TestLink());
    }

    void Stop()
    {
        Command(BMR::MID_WMX_C_StopApplication());
        rover.Await(BMR::MID_WMX_V_ApplicationShutdown);
        Expect(L"Main Menu");
    }

    static ComProtocolC By(BMR::CommandOriginT origin, ComProtocolC message)
    {
        message.SetCmdOrigin(static_cast<std::uint8_t>(origin));
        return message;
    }

    ComProtocolC Answer(const ComProtocolC& command) { return rover.Ask(By(BMR::CommandOriginT::Rover, command)); }

    int Ask(const ComProtocolC& command) { return Answer(command).GetMsgId(); }

    // Its items
    template <class... Items>
    std::tuple<Items...> Ask(const ComProtocolC& command, const MLK::MessageT<Items...>& answer)
    {
        return answer.Unpack(Answer(command)).value();
    }

    void Command(const ComProtocolC& command)
    {
        if (const int answer = Ask(command); answer != BMR::MID_WMX_A_Ok.id)
            throw std::runtime_error(command.GetName() + std::string(" is answered with ") + std::to_string(answer));
    }

    static BMR::WmxBrinmorApplC& Application()
    {
        return dynamic_cast<BMR::WmxBrinmorApplC&>(*GUI::AppMgntC::GetApplication(BMR::APPLICATION));
    }

    bool m_bEndsItself = false;
    PeerC rover{1, BMR::APPLICATION, false};
};
