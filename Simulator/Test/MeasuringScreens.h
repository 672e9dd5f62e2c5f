#pragma once

#include "Appframe/Shell/CommandFactory.h"
#include "Baselink/Files/Archive.h"
#include "Common/Samples/Sample.h"
#include "Common/StationBase/Config/LockCheck.h"
#include "Common/StationBase/MeasCtrl/Measurement.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Registry/Commands.h"
#include "Screenkit/Application.h"
#include "Screenkit/Test/PlayKeys.h"

#include <atomic>

inline constexpr unsigned long CROSS_SECTION = 12100;

struct ScreenT {
    const char* name;
    unsigned long program;

    // From the program's first screen to where it measures, as in a key sequence
    std::string way;

    // After a point it measures another target, or ends: each shot begins anew, in a new job.
    bool isOneShot = false;

    // Its sample and what prepares it
    const char* sample = nullptr;
    std::vector<const char*> steps{};

    // The way from the second time on, where the program remembers what was chosen
    std::string wayAgain{};

    bool isClosedByPoint = false;
};
inline const ScreenT SCREENS[] = {
    {"Survey", CMD::Survey, "press F1\nexpect 20000 Survey: "},
    {"Stakeout", CMD::Stakeout, "expect 20000 Stakeout Begin\npress F1\nexpect 20000 Store ID", true},
    {"ReferenceLine", CMD::ReferenceLine,
     "expect 20000 Reference Line Begin\npress F1\nexpect 20000 Choose Task\ntap Survey to Line\n"
     "expect 20000 Define Reference\npress DOWN DOWN DOWN\ntype A\npress DOWN\ntype B\npress F1\n"
     "expect 20000 Survey to Reference"},
    {"Resection", CMD::Setup,
     "expect 20000 Station Setup Begin\npress F1\nexpect 20000 Method\npress ENTER\ntype Resection\n"
     "press ENTER DOWN\ntype ST1\npress F1\nexpect 20000 Measure Target 1",
     true},
    {"ReferencePlane", CMD::ReferencePlane,
     "press F1\nexpect 20000 Choose Task\npress F1\nexpect 20000 The job has no plane\npress F6\n"
     "expect 20000 New Reference Plane\ntype North\npress F6 F2\nexpect 20000 Select Point\npress DOWN F1\n"
     "expect 20000 New Reference Plane\npress F2\nexpect 20000 Select Point\npress DOWN DOWN F1\n"
     "expect 20000 New Reference Plane\npress F1\nexpect 20000 plane is vertical\npress F6\nexpect 20000 Measure "
     "Points to Plane"},
    {"CrossSection", CROSS_SECTION,
     "press F1\nexpect 20000 no cross section template\npress F4\nexpect 20000 New Template\ntype Lane\n"
     "press F1\nexpect 20000 has no elements\npress F4\nexpect 20000 ADD\npress F2\n"
     "expect 20000 New Element\npress F5 F1\nexpect 20000 INSRT\npress F1\nexpect 20000 Cross Section Templates\n"
     "press F1\nexpect 20000 X-Section: \npress F4\nexpect 20000 END"},
    {"HiddenPoint", CMD::HiddenPoint, "press F1\nexpect 20000 Measure Reflector 1", true},
    {"Sets", CMD::Sets,
     "press F1\nexpect 20000 Sets of Angles Menu\ntap Select & Measure Points\nexpect 20000 Points Measured\n"
     "type A\npress F1\nexpect 20000 Target recognition is off\npress F4\nexpect 20000 Aim at A in face I.",
     true},
    {"Traverse", CMD::Traverse,
     "press F1\nexpect 20000 Traverse Information\npress ENTER\nexpect 20000 Traverse Management\npress F2\n"
     "expect 20000 New Traverse\ntype T1\npress F1\nexpect 20000 Traverse Management\npress F1\n"
     "expect 20000 Traverse Information\npress F1\nexpect 20000 Measure Method\npress F1\n"
     "expect 20000 Station Coord\npress F1\nexpect 20000 Aim at point\ntype BS\npress F1\n"
     "expect 20000 has been set\npress F4\nexpect 20000 The backsight is taken from the setup.\npress F1\n"
     "type P1\npress ENTER",
     true},
    {"Road",
     CMD::Engineering,
     "press F1\nexpect 20000 Bypass Survey\npress F1\nexpect 20000 2nd Line\npress F1\n"
     "expect 20000 Check Stringline",
     false,
     "road",
     {"road-project", "road-station"}},
    {"Tunnel",
     CMD::Engineering,
     "press F1\nexpect 20000 Hill Works\npress RIGHT\nexpect 20000 Hill Tunnel\npress F1\nexpect 20000 Excavation\n"
     "press F1\nexpect 20000 Check Profile",
     false,
     "tunnel",
     {"tunnel-project", "tunnel-station"},
     "press F1\nexpect 20000 Hill Tunnel\npress F1\nexpect 20000 Excavation\npress F1\nexpect 20000 Check Profile"},
    {"Rail",
     CMD::Engineering,
     "press F1\nexpect 20000 Branch Works\npress LEFT\nexpect 20000 Branch Line\npress F1\nexpect 20000 Two Rails\n"
     "press DOWN DOWN LEFT\nexpect 20000 Left Rail\npress F1\nexpect 20000 Check Track",
     false,
     "rail",
     {"rail-project", "road-station"},
     "press F1\nexpect 20000 Branch Line\npress F1\nexpect 20000 Two Rails\npress F1\nexpect 20000 Check Track"},
};
inline const ScreenT VOLUMES{"Volumes", CMD::Volumes,
                             "expect 20000 Volume Calculations Begin\npress F1\n"
                             "expect 20000 Volume Calculations Menu\ntap Survey Points\n"
                             "expect 20000 Choose Surface\npress F1\nexpect 20000 must be entered\n"
                             "press F4\ntype Gravel\npress F1\nexpect 20000 Survey Surface Points"};

// The telescope is aimed at a prism 20 m away, by hand.
class MeasuringScreensC : public TestMeasuringC {
protected:
    void SetUp() override
    {
        TestMeasuringC::SetUp();
        Do([] {
            WBL::LockCheckModelC check;
            check.SetTargetCheck(false); // all points lie at one place
            EXPECT_TRUE(check.SaveData());
        });
        Place("prism Own 50 100 20");
        Place("prism Other 150 95 70");
        Place("prism Above 50 95 30");
        Place("target 50 100");
    }

    void SetUpFor(const ScreenT& screen)
    {
        if (screen.sample)
            SMP::Lay(screen.sample);
        MeasuringScreensC::SetUp();
        Do([&] {
            for (const auto* const step : screen.steps)
                SMP::GetStep(step)();
            constexpr short REFLECTORS = 2;
            CPI::ConfigSetArchiveC rod(CMD::HiddenPoint, 1, 1);
            rod << StringC() << 0.1 << false << REFLECTORS << false << 2.1 << 1.4 << 0.7;
            EXPECT_TRUE(rod.Store());
        });
        Change<WPI::MeasConfigC>([](auto& config) { config.SetReflectorHeight(0, MeasT::DS_Entered); });
    }

    // A new one with points, for a program that begins anew
    static void PrepareJob(const ScreenT& screen, const StringC& job,
                           ABL::AppSystemInfoC::eDevicesT device = ABL::AppSystemInfoC::DEV_Internal)
    {
        std::atomic<bool> isClosed = false;
        GUI::DesktopC::Post([&] {
            if (auto* const program = GUI::AppMgntC::GetApplication(screen.program))
                program->Close(GUI::FunctionKeyI::EC_KEY_QUIT);
            isClosed = true;
        });
        GUI::HostC::WaitIdle(PATIENCE_MS);
        if (!isClosed) // an unfinished setup asks
            GUI::HostC::Press({GUI::KEY_ENTER});
        Do([&] { MakeTestJob(job, device); });
        AddPoints();
        Change<WPI::MeasConfigC>([](auto& config) { EXPECT_TRUE(config.SetEDMKind(MeasT::EK_IR)); });
        UseMode(MeasT::EM_Fast);
        Place("target 50 100");
    }

    static void Open(unsigned long program, const std::string& way)
    {
        GUI::DesktopC::Post([=] { ABL::CommandFactoryContainerC::ExecuteCommand(program); });
        GUI::HostC::WaitIdle(PATIENCE_MS);
        PlayKeys(way);
    }

    // In the screen thread; null: another screen
    static WBL::MeasurementC* Front()
    {
        GUI::AppBaseC* front = GUI::AppMgntC::GetActiveApp();
        while (front->GetActiveController())
            front = front->GetActiveController();
        return dynamic_cast<WBL::MeasurementC*>(front);
    }

    static void AddPoints()
    {
        AddPoint(L"A", 14.142, 14.142, 0);
        for (const auto* const id : {L"B", L"C", L"D", L"E", L"F", L"G", L"H", L"I"})
            AddPoint(id, 30 + id[0], 10, 0);
    }
};
