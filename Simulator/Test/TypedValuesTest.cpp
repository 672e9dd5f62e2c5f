// A surveyor types a value and presses the key that uses it, without ENTER. What the screen shows is what counts.
#include "Appframe/Codes/Codes.h"
#include "Appframe/Measuring/StandardLines.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "NimboCore/Sensor/MeasData.h"
#include "Registry/Lines.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Controls/ComboLine.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Screenkit/TabbedDialog.h"
#include "Screenkit/Typing.h"
#include "Simulator/Test/MeasuringScreens.h"

namespace {
using GUI::HostC;

struct ChildrenT : GUI::WidgetC {
    using WidgetC::GetChildrenOf;
};

// As it was typed
StringC ToText(double metres)
{
    return GUI::EditDistanceCtrlC::Value2String(metres, false);
}

class TypedLinesC : public MeasuringScreensC {
protected:
    using IsLineT = std::function<bool(const GUI::ComboLineCtrlC&)>;

    template <class LineC>
    static bool Is(const GUI::ComboLineCtrlC& line)
    {
        return dynamic_cast<const LineC*>(&line);
    }
    static IsLineT Is(unsigned short number)
    {
        return [=](const GUI::ComboLineCtrlC& line) { return line.GetType() == number; };
    }

    // Goes to a line of the measuring screen, on whichever page it is. False: it has none, or none that can be changed.
    static bool GoTo(const IsLineT& isLine)
    {
        return Do([=] {
            auto* const dialog = dynamic_cast<GUI::AppBaseC&>(*Front()).GetActiveDialog();
            auto* const tabs = dynamic_cast<GUI::TabbedDialogC*>(dialog);
            for (short i = 0; i < (tabs ? tabs->GetPageCount() : 1); ++i) {
                const auto* const page = tabs ? tabs->GetDialogAtTabIndex(i) : dialog;
                for (auto* const child : page ? ChildrenT::GetChildrenOf(*page) : std::vector<GUI::WidgetC*>()) {
                    auto* const found = dynamic_cast<GUI::ComboLineCtrlC*>(child);
                    if (found && isLine(*found) && !found->IsInvisible() &&
                        found->GetCtrlState() == GUI::BaseCtrlC::CS_ReadWrite)
                        return (!tabs || tabs->SelectPage(i)) && found->SetFocus();
                }
            }
            return false;
        });
    }

    static float GetHeight() { return Front()->GetSurveyModel()->GetConfig().GetReflectorHeight(); }
};

class TypedValues : public TypedLinesC, public testing::WithParamInterface<ScreenT> {
    void SetUp() override { SetUpFor(GetParam()); }
};

TEST_P(TypedValues, CountForTheKeyThatEndsTheTyping)
{
    const struct {
        const char* name;
        IsLineT line;
        StringC typed[2]; // before ALL, and before REC
        std::function<StringC(const PointT&)> stored;
    } VALUES[] = {
        {"height",
         Is(LIN::ReflectorHeight),
         {L"1.250", L"2.150"},
         [](auto& point) { return ToText(point.meas.GetReflectorHeight()); }},
        {"cross",
         Is(LIN::OffsetCross),
         {L"0.500", L"0.700"},
         [](auto& point) { return ToText(point.meas.GetOffsetRight()); }},
        {"length",
         Is(LIN::OffsetLength),
         {L"0.750", L"0.950"},
         [](auto& point) { return ToText(point.meas.GetOffsetLength()); }},
        {"up",
         Is(LIN::OffsetHeight),
         {L"0.350", L"0.450"},
         [](auto& point) { return ToText(point.meas.GetOffsetUp()); }},
        {"id", Is<ABL::PointIdLineC>, {L"NEW1", L"OTHER1"}, [](auto& point) { return point.id; }},
        {"code", Is<ABL::PointCodeCtrlC>, {L"KERB", L"WALL"}, [](auto& point) { return point.code; }},
    };
    int jobs = 0, typed = 0;
    for (const bool isAll : {true, false}) {
        for (const auto& [name, line, texts, stored] : VALUES) {
            SCOPED_TRACE(name + std::string(isAll ? " and ALL" : ", after DIST, and REC"));
            if (jobs == 0 || GetParam().isOneShot) {
                PrepareJob(GetParam(), L"Job" + std::to_wstring(++jobs));
                Open(GetParam().program, GetParam().way);
            }
            const auto count = Points().size();
            if (!GoTo(line))
                continue;
            if (!isAll) {
                Press({GUI::KEY_F2});
                ASSERT_TRUE(Until([] { return Front()->GetSurveyModel()->GetMeas().IsSlopeDistValid(); }));
            }
            const StringC& text = texts[isAll ? 0 : 1];
            HostC::Type(text);
            HostC::Press({isAll ? GUI::KEY_F1 : GUI::KEY_F3});
            ASSERT_TRUE(Until([=] { return ReadPoints().size() > count; }));
            EXPECT_EQ(stored(Points().back()), text);
            ++typed;
        }
    }
    EXPECT_GE(typed, 2);
}

// The user has ENTERed the next pole, or is still typing it, when he is told that there is no distance.
TEST_P(TypedValues, WaitForTheNextPointWhenThisOneDoesNotCome)
{
    int jobs = 0;
    for (const unsigned short metres : {L'1', L'2'}) {
        SCOPED_TRACE(metres);
        PrepareJob(GetParam(), L"Job" + std::to_wstring(++jobs));
        Open(GetParam().program, jobs == 1 || GetParam().wayAgain.empty() ? GetParam().way : GetParam().wayAgain);
        if (!GoTo(Is(LIN::ReflectorHeight)))
            return;
        const auto own = Do(GetHeight);
        const auto count = Points().size();
        Place("target 120 100");
        PressAhead({GUI::KEY_F1, metres, L'.', L'2', L'5'});
        if (metres == L'2') { // and no ENTER yet
            ASSERT_TRUE(Until([] { return GUI::TypingC::Instance().IsAwaited(); }));
        }
        HostC::Press({GUI::KEY_ENTER});
        ASSERT_TRUE(Until([] { return GUI::DesktopC::IsModalActive(); }));
        HostC::Press({GUI::KEY_ENTER});
        EXPECT_TRUE(Shows(L"waits for the next point"));
        EXPECT_EQ(Do(GetHeight), own);

        Place("target 50 100");
        HostC::Press({GUI::KEY_F1});
        EXPECT_FLOAT_EQ(WaitForPoint(count + 1).meas.GetReflectorHeight(), own);
        const auto next = static_cast<float>(metres - L'0') + 0.25F;
        EXPECT_TRUE(Until([=] { return !Front() || GetHeight() == next; }));
    }
}

TEST_F(MeasuringScreensC, AnIdThatIsGivenUpWhileAllMeasuresIsThatOfTheNextPoint)
{
    Open(CMD::Survey, "press F1\nexpect 20000 Survey: ");
    const auto count = Points().size();
    HostC::Press({GUI::KEY_F1, L'X'});
    ASSERT_TRUE(Until([=] { return ReadPoints().size() > count; }));
    const StringC first = Points().back().id;
    HostC::Press({GUI::KEY_ESC, GUI::KEY_F1});
    ASSERT_TRUE(Until([=] { return ReadPoints().size() > count + 1; }));
    EXPECT_NE(Points().back().id, first);
}

// Towards an azimuth of 10 gon, in a projection that makes 20 m to 19.98 m
TEST_F(MeasuringScreensC, ATypedAzimuthAndScaleAreInForceAfterSetAndCont)
{
    Open(CMD::Setup, "expect 20000 Station Setup Begin\npress F1\nexpect 20000 Set Azimuth\npress F1\n"
                     "expect 20000 Aim at point\ntype BS\npress DOWN DOWN\ntype 10\npress F1\n"
                     "expect 20000 has been set\npress ENTER");
    Open(CMD::Corrections, "expect 20000 GeomPPM\npress F6 DOWN\ntype 0.999\npress F1");
    Open(CMD::Survey, "press F1\nexpect 20000 Survey: ");
    ExpectAt(Measure(), 19.98 * std::sin(10 * GON), 19.98 * std::cos(10 * GON), 0);
}

// A line on which the user chooses what he measures next; ALL, and the keys that choose something else
struct ChoiceT {
    ScreenT screen;
    const wchar_t* label;
    std::vector<unsigned short> keys;
};

class ChosenAhead : public TypedLinesC, public testing::WithParamInterface<ChoiceT> {
    void SetUp() override { SetUpFor(GetParam().screen); }
};

TEST_P(ChosenAhead, IsDroppedWhenThePointDoesNotCome)
{
    const auto& [screen, label, keys] = GetParam();
    PrepareJob(screen, L"Job");
    Open(screen.program, screen.way);
    const auto isShown = [=](const StringC& value) {
        return Until([=] { return TestScreen::ValueOf(HostC::GetScreen(), label) == value; });
    };
    const StringC own = TestScreen::ValueOf(Screen(), label);
    const auto count = Points().size();
    Place("target 120 100");
    PressAhead(keys);
    ASSERT_TRUE(Until([] { return GUI::DesktopC::IsModalActive(); }));
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_TRUE(isShown(own));

    Place("target 50 100");
    HostC::Press({GUI::KEY_F1});
    const auto stored = WaitForPoint(count + 1);
    EXPECT_TRUE(screen.sample || stored.id == own) << UTL::ToUtf8(stored.id);
}

// The point cannot be measured at all, so the user goes on to the next one.
TEST_P(ChosenAhead, HasWhatWasTypedForTheNextPoint)
{
    const auto& [screen, label, keys] = GetParam();
    PrepareJob(screen, L"Job");
    Open(screen.program, screen.way);
    const auto own = Do(GetHeight);
    const auto count = Points().size();
    Place("target 120 100");
    ASSERT_TRUE(GoTo(Is(LIN::ReflectorHeight)));
    PressAhead({GUI::KEY_F1, L'1', L'.', L'2', L'5', GUI::KEY_ENTER});
    ASSERT_TRUE(Until([] { return GUI::DesktopC::IsModalActive(); }));
    HostC::Press({GUI::KEY_ENTER});
    ASSERT_TRUE(Shows(L"waits for the next point"));
    EXPECT_EQ(Do(GetHeight), own);

    PlayKeys("tap " + UTL::ToUtf8(label));
    PressAhead({keys.begin() + 1, keys.end()});
    EXPECT_TRUE(Until([] { return GetHeight() == 1.25F; }));
    Place("target 50 100");
    HostC::Press({GUI::KEY_F1});
    EXPECT_FLOAT_EQ(WaitForPoint(count + 1).meas.GetReflectorHeight(), 1.25F);
}

// A is staked out too far away. X9 is the next one's id.
TEST_F(MeasuringScreensC, AnIdThatIsTypedAheadStaysWhenThePointIsSkipped)
{
    AddPoints();
    Open(CMD::Stakeout, SCREENS[1].way + "\npress SHIFT F2\nexpect 20000 Configuration\npress F6 RIGHT F1\n"
                                         "expect 20000 Store ID\ntap Store ID");
    Place("target 150 95");
    PressAhead({GUI::KEY_F1, L'X', L'9', GUI::KEY_ENTER});
    PlayKeys("expect 20000 Difference Limit Exceeded\npress F4\nexpect 20000 Store ID");
    EXPECT_EQ(TestScreen::ValueOf(Screen(), L"Point"), L"B");
    EXPECT_EQ(TestScreen::ValueOf(Screen(), L"Store ID"), L"X9");
}

const ScreenT ROAD_STAKE{"RoadStake",
                         CMD::Engineering,
                         "press F1\nexpect 20000 Bypass Survey\ntap Method\npress UP RIGHT F1\n"
                         "expect 20000 Def Chainage\npress DOWN\ntype 1030\npress ENTER F1\n"
                         "expect 20000 Stake Stringline",
                         false,
                         "road",
                         {"road-project", "road-station"}};

INSTANTIATE_TEST_SUITE_P(
    Screen, ChosenAhead,
    testing::Values(ChoiceT{SCREENS[1], L"Point", {GUI::KEY_F1, GUI::KEY_RIGHT}},
                    ChoiceT{SCREENS[3], L"Point ID", {GUI::KEY_F1, GUI::KEY_RIGHT}},
                    ChoiceT{ROAD_STAKE, L"Def Chainage", {GUI::KEY_F1, L'1', L'0', L'5', L'0', GUI::KEY_ENTER}}),
    [](const auto& info) { return info.param.screen.name; });

INSTANTIATE_TEST_SUITE_P(Screen, TypedValues, testing::ValuesIn(SCREENS),
                         [](const auto& info) { return info.param.name; });
} // namespace
