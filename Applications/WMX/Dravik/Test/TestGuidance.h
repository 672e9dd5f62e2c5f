#pragma once

#include "Applications/WMX/Dravik/DravikAppl.h"
#include "Baselink/Hardware.h"
#include "Common/MessageLink/Test/TestPeer.h"
#include "Common/StationBase/MeasCtrl/Functions.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Common/StationBase/Test/TestScreen.h"

#include <gmock/gmock.h>

extern "C" unsigned long Start10140(int, int);

// The station at E 2000, N 1000, H 100, its telescope 1.5 m higher, its circle's zero at 30 gon; the control job
// "Site". The user measures with a pole of 1.6 m. The test is the machine PC.
class GuidanceC : public TestMeasuringC {
protected:
    using SearchT = WPI::PrismSearchConfigC;
    using ChangeT = std::function<void(DVK::ConfigModelC&)>;

    GuidanceC()
    {
        m_iPace = 4;
        m_bWithJob = false;
    }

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
        TestMeasuringC::SetUp();
        SetStation(2000, 1000, 100, 1.5F, 30);
        Change<WPI::MeasConfigC>([](auto& config) { config.SetReflectorHeight(1.6F, MeasT::DS_Entered); });
        SearchLostPrism(SearchT::SK_None);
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

    static std::string GetSettings()
    {
        return Do([] {
            NCF::MeasurementConfigC meas;
            SearchT search;
            meas.get();
            search.Get();
            return meas.toBytes() + search.toBytes();
        });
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

    static DVK::DravikApplC& Application()
    {
        return dynamic_cast<DVK::DravikApplC&>(*GUI::AppMgntC::GetApplication(DVK::APPLICATION));
    }

    static void AwaitState(DVK::DravikStateT state)
    {
        ASSERT_TRUE(Until([=] { return Application().GetDravikState() == state && !GUI::DesktopC::IsModalActive(); }));
    }

    // A line that places the prism so many metres from the telescope
    static std::string Prism(const std::string& name, double east, double north, double up)
    {
        const double level = std::hypot(east, north);
        char line[100];
        std::snprintf(line, sizeof line, "prism %s %.9f %.9f %.9f", name.c_str(),
                      std::fmod(std::atan2(east, north) / GON + 770, 400), std::atan2(level, up) / GON,
                      std::hypot(level, up));
        return line;
    }

    static double TelescopeHz() { return SEN::ReadScene().oTelescope.dHz / GON; }

    PeerC pc{1, DVK::APPLICATION};
    bool m_bEndsItself = false;
    std::string m_strSettings;
};
