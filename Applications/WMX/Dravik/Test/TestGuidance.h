#pragma once

#include "Applications/WMX/Dravik/DravikAppl.h"
#include "Common/MessageLink/Test/TestTracking.h"

extern "C" unsigned long Start10140(int, int);

// With the control job "Site". The test is the machine PC.
class GuidanceC : public TestTrackingC {
protected:
    using ChangeT = std::function<void(DVK::ConfigModelC&)>;

    // On the card; it is the measurement job too until the application starts.
    static void MakeControlJob(const StringC& name)
    {
        Do([&] {
            using Jobs = ABL::AppSystemInfoC;
            MakeTestJob(name, Jobs::DEV_Card);
            EXPECT_TRUE(Jobs::SetActiveJob(ABL::JobHelperC::JUT_DataJob, *Jobs::GetMeasJobDbInfo(), Jobs::DEV_Card));
        });
    }

    void SetUp() override
    {
        TestTrackingC::SetUp();
        MakeControlJob(L"Site");
    }

    // Whatever has happened, the user's settings are back.
    void TearDown() override
    {
        if (m_bEndsItself)
            return;
        if (Do([] { return GUI::AppMgntC::IsAppRunning(DVK::APPLICATION); }))
            Stop();
        EXPECT_TRUE(m_strSettings == GetSettings());
    }

    // On the tracking screen, unless the change says otherwise
    void Begin(const ChangeT& change = [](auto&) {})
    {
        m_strSettings = GetSettings();
        Do([&] {
            const auto config = UTL::MakeRef<DVK::ConfigModelC>();
            config->startWithBeginPanel = false;
            change(*config);
            EXPECT_TRUE(config->StoreConfigData() && config->StoreExtendedConfig());
            Start10140(0, 0);
        });
        pc.Await(DVK::MID_V_DravikStartup);
    }

    void Stop()
    {
        Command(DVK::MID_C_StopDravik());
        pc.Await(DVK::MID_V_DravikShutdown);
        Expect(L"Main Menu");
    }

    int Ask(const MLK::ComProtocolC& command) { return pc.Ask(command).GetMsgId(); }

    void Command(const MLK::ComProtocolC& command)
    {
        if (const int answer = Ask(command); answer != DVK::MID_A_DravikOk.id)
            throw std::runtime_error(command.GetName() + std::string(" is answered with ") + std::to_string(answer));
    }

    void Track()
    {
        Command(DVK::MID_C_TrackingStart());
        pc.Await(DVK::MID_V_TrackingData);
    }

    // In force
    static StringC GetReflector()
    {
        return Do([] {
            WPI::MeasConfigC config;
            EXPECT_TRUE(config.Get());
            return config.GetReflector();
        });
    }

    static DVK::DravikApplC& Application()
    {
        return dynamic_cast<DVK::DravikApplC&>(*GUI::AppMgntC::GetApplication(DVK::APPLICATION));
    }

    static void AwaitState(DVK::DravikStateT state)
    {
        ASSERT_TRUE(Until([=] { return Application().GetDravikState() == state && !GUI::DesktopC::IsModalActive(); }));
    }

    PeerC pc{1, DVK::APPLICATION};
    bool m_bEndsItself = false;
    std::string m_strSettings;
};
