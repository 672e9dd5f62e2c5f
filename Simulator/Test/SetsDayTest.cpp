// A day with several configuration sets: each measures with the scale that was typed for it, whenever that was, and in
// each the survey and the setups have their own pole. The weather is that of the day, in all of them.
#include "Baselink/Configurator.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Screenkit/Test/PlayKeys.h"
#include "Toolbox/Text.h"

namespace {
class SetsDay : public TestMeasuringC {
protected:
    SetsDay() { m_iPace = 4; }

    // The keys on the list of the sets, with that one selected; from the main menu and back
    static void OnSet(const std::string& set, const std::string& keys)
    {
        std::string way;
        for (const auto& name : CCF::CommonConfiguratorC::c_poInstance->getUserConfigSets()) {
            if (UTL::ToUtf8(name) == set)
                break;
            way += " DOWN";
        }
        PlayKeys("tap Manage\ntap Configuration Set\nexpect 20000 EDIT\npress UP UP UP UP UP UP UP UP UP UP" + way +
                 "\n" + keys + "\nexpect 20000 Main Menu");
    }
    static void Choose(const std::string& set) { OnSet(set, "press F1 ESC"); }
    static void Copy(const std::string& set, const std::string& name)
    {
        OnSet(set, "press F2\ntype " + name + "\npress F1\nexpect 20000 EDIT\npress ESC ESC");
    }
    static void Restore(const std::string& set) { OnSet(set, "press SHIFT F5 F6 ESC ESC"); }

    static std::string ToKeys(const std::string& scale) { return "press F6 DOWN\ntype " + scale + "\npress F1\n"; }
    static void TypeInForce(const std::string& corrections)
    {
        PlayKeys("tap Configure\ntap WMX Corrections\nexpect 20000 Atmospheric ppm\n" + corrections +
                 "expect 20000 EDM & QTK Settings\npress ESC\nexpect 20000 Main Menu");
    }
    static void TypeForWaiting(const std::string& set, const std::string& corrections)
    {
        OnSet(set, "press F3\nexpect 20000 Key Screens Only\npress F1 F1 F1 F1 F1\nexpect 20000 Atmospheric ppm\n" +
                       corrections + "expect 20000 EDM & QTK Settings\npress SHIFT F6\nexpect 20000 EDIT\n" +
                       "press ESC ESC");
    }

    static void OpenSurvey()
    {
        PlayKeys("tap Survey\nexpect 20000 Circular Prism\npress F1\nexpect 20000 Survey: Site");
    }
    static void CloseSurvey() { PlayKeys("press SHIFT F6\nexpect 20000 Main Menu"); }
    static PointT Survey()
    {
        OpenSurvey();
        const auto point = Measure();
        CloseSurvey();
        return point;
    }
};

TEST_F(SetsDay, EachSetHasItsOwnScale)
{
    constexpr double DISTANCE = 1000;
    const struct {
        const char* what;
        std::function<void()> act;

        // Which differ from before
        std::map<std::string, double> scales{};
        double ppm = 0;
    } STEPS[] = {
        {"copied",
         [] {
             Copy("WMX6271", "Bridge");
             Copy("WMX6271", "Plain");
         },
         {{"WMX6271", 1}, {"Bridge", 1}, {"Plain", 1}}},
        {"typed in force", [] { TypeInForce(ToKeys("0.9996")); }, {{"WMX6271", 0.9996}}},
        {"typed while it waits", [] { TypeForWaiting("Bridge", ToKeys("0.9998")); }, {{"Bridge", 0.9998}}},
        {"a copy takes it along", [] { Copy("Bridge", "Twin"); }, {{"Twin", 0.9998}}},
        {"1 typed while it waits", [] { TypeForWaiting("Twin", ToKeys("1")); }, {{"Twin", 1}}},
        {"weather typed in force", [] { TypeInForce("press DOWN DOWN DOWN\ntype 50\npress F1\n"); }, {}, 50},
        {"as delivered", [] { Restore("WMX6271"); }, {{"WMX6271", 1}}, 50},
    };
    Aim(100, 100, DISTANCE);
    std::map<std::string, double> scales;
    for (const auto& step : STEPS) {
        SCOPED_TRACE(step.what);
        step.act();
        for (const auto& [set, scale] : step.scales)
            scales[set] = scale;
        for (const auto& [set, scale] : scales) {
            Choose(set);
            EXPECT_NEAR(Survey().position.GetEast(), DISTANCE * scale * (1 + step.ppm * 1e-6), 0.002) << set;
        }
    }
}

TEST_F(SetsDay, SurveyAndSetupsHaveTheirOwnPole)
{
    // Offered, then typed; with the keys on the begin panel
    const auto setUp = [](const std::string& offered, const std::string& typed, const std::string& begin = "") {
        PlayKeys("tap Setup\nexpect 20000 Station Setup Begin\n" + begin +
                 "press F1\nexpect 20000 Method\npress ENTER\ntype Set Az\npress ENTER F1\n"
                 "expect 20000 Aim at point\ntype MAST\npress ENTER DOWN\nexpect 20000 " +
                 offered + " m\ntype " + typed + "\npress ENTER F1\nexpect 20000 has been set.\npress F4\n" +
                 "expect 20000 Main Menu");
    };
    const auto survey = [](const std::string& offered, const std::string& keys = "") {
        OpenSurvey();
        PlayKeys("expect 20000 " + offered + " m\n" + keys);
        CloseSurvey();
    };
    setUp("0.000", "1.6");
    survey("1.600");
    setUp("1.600", "1.8");
    survey("1.800");
    survey("1.800", "press DOWN\ntype 2\npress ENTER");
    PlayKeys("tap Configure\ntap EDM & QTK Settings\nexpect 20000 EDM Type\npress F1\n"
             "expect 20000 Interfaces\npress ESC");
    setUp("1.800", "1.7");
    survey("2.000");
    Change<WPI::MeasConfigC>([](auto& config) { config.SetEDMKind(MeasT::EK_RL); });
    setUp("1.700", "1.5");
    Change<WPI::MeasConfigC>([](auto& config) { config.SetEDMKind(MeasT::EK_IR); });
    survey("2.000");

    // Another set has its own, chosen on the begin panel of a setup, too.
    Copy("WMX6271", "Bridge");
    Choose("Bridge");
    survey("2.000", "press DOWN\ntype 2.2\npress ENTER");
    setUp("1.500", "1.4");
    setUp("1.500", "1.3", "press DOWN RIGHT\n");
    survey("2.000");
    Choose("Bridge");
    survey("2.200");
    setUp("1.400", "1.4");
}
} // namespace
