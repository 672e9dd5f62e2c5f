#include "Appframe/Shell/ComboLineFactory.h"
#include "Common/StationBase/MeasCtrl/BullsEyeDrawCtrl.h"
#include "Common/StationBase/MeasCtrl/EditAzimuthCtrl.h"
#include "Common/StationBase/MeasCtrl/SurveyModel.h"
#include "Common/StationBase/Test/TestStation.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/MeasData.h"
#include "Obsrecords/Position.h"
#include "Registry/Lines.h"
#include "Screenkit/Application.h"
#include "Screenkit/Controller.h"
#include "Screenkit/StandardDialog.h"

#include <QImage>
#include <numbers>

namespace {
using MeasT = SDI::WMXMeasDataC;
using ABL::ComboLineFactoryContainerC;

class MeasLines : public TestStationC {
protected:
    void SetUp() override
    {
        SwitchOn();
        m_poModel = new WBL::SurveyModelC;
    }

    std::unique_ptr<GUI::ComboLineCtrlC> Make(unsigned short number)
    {
        std::unique_ptr<GUI::ComboLineCtrlC> line;
        On([&] { line = ComboLineFactoryContainerC::CreateComboLineCtrl(number, m_poModel.Get()); });
        return line;
    }

    // As on the screen; empty: no value
    StringC Text(unsigned short number) const
    {
        const auto line = ComboLineFactoryContainerC::CreateComboLineCtrl(number, m_poModel.Get());
        EXPECT_TRUE(line) << number;
        return line ? line->GetString() : L"?";
    }

    void SetMeas(unsigned long status)
    {
        WPI::MeasDataC meas;
        meas.SetHorizontalAngle(std::numbers::pi / 2);
        meas.SetVerticalAngle(std::numbers::pi / 4);
        meas.SetSlopeDistance(12.3456);
        meas.SetHorizontalDistance(8.75);
        meas.SetHeightDiff(-1.25);
        meas.ModifyMeasurementStatus(status, 0);
        m_poModel->SetMeas(meas);
    }

    UTL::RefPtrC<WBL::SurveyModelC> m_poModel;
};

TEST_F(MeasLines, AreEmptyWithoutTheirValue)
{
    On([this] {
        const struct {
            unsigned short line;
            unsigned long status;
            StringC shown;
        } cases[] = {{311, MeasT::MS_HorizontalAngle, L"100.0000 g"}, {329, MeasT::MS_VerticalAngle, L"50.0000 g"},
                     {323, MeasT::MS_SlopeDistance, L"12.346 m"},     {310, MeasT::MS_HorizontalDistance, L"8.750 m"},
                     {309, MeasT::MS_HeightDiff, L"-1.250 m"},        {334, MeasT::MS_SlopeDistance, L"12.346 m"}};
        for (const auto& [line, status, shown] : cases) {
            SetMeas(status);
            EXPECT_EQ(Text(line), shown) << line;
            SetMeas(~status);
            EXPECT_EQ(Text(line), L"") << line;
        }
        m_poModel->SetLastSlopeDistance(7);
        EXPECT_EQ(Text(334), L"7.000 m") << "of the last record";
    });
}

TEST_F(MeasLines, ShowTheOrdinatesThatAPositionHas)
{
    On([this] {
        m_poModel->SetPosition({SDI::LOCAL_GRID_2D, {200, 100, 0}});
        EXPECT_EQ(Text(305) + L" " + Text(312) + L" " + Text(308), L"100.000 m 200.000 m ");
        m_poModel->SetPosition({SDI::LOCAL_GRID, {200, 100, 30}});
        EXPECT_EQ(Text(305) + L" " + Text(312) + L" " + Text(308), L"100.000 m 200.000 m 30.000 m");
    });
}

// A line that is on the screen hears of new values after the call that brought them.
TEST_F(MeasLines, FollowTheirModel)
{
    const auto line = Make(310);
    EXPECT_TRUE(line->IsEmpty());
    On([this] { SetMeas(MeasT::MS_HorizontalDistance); });
    EXPECT_EQ(line->GetString(), L"8.750 m");
    On([this] { SetMeas(0); });
    EXPECT_TRUE(line->IsEmpty());
}

TEST_F(MeasLines, RefuseTheModelOfAnotherSensor)
{
    On([] {
        const UTL::RefPtrC<ABL::SurveyModelC> other(new ABL::SurveyModelC);
        EXPECT_FALSE(ComboLineFactoryContainerC::CreateComboLineCtrl(LIN::HorizDistance, other.Get()));
    });
}

TEST_F(MeasLines, OfferWhatTheDistanceMeterCan)
{
    const auto modes = Make(306);
    const auto count = Make(303);
    auto& list = *modes->GetComboBoxInputCtrl();
    WPI::MeasConfigC config;
    On([&] {
        EXPECT_TRUE(list.SetSelectedId(MeasT::EM_Fast));
        EXPECT_TRUE(config.SetEDMKind(MeasT::EK_RL));
        m_poModel->SetConfig(config, false, false);
    });
    On([&] {
        EXPECT_FALSE(list.SetSelectedId(MeasT::EM_Fast)) << "needs a prism";
        EXPECT_TRUE(list.SetSelectedId(MeasT::EM_Tracking));
        EXPECT_EQ(count->GetCtrlState(), GUI::BaseCtrlC::CS_FocusUnable);
        EXPECT_TRUE(config.SetEDMKind(MeasT::EK_IR) && config.SetEDMMode(MeasT::EM_Average));
        config.SetAveragedDistCountMax(7);
        m_poModel->SetConfig(config, false, false);
    });
    EXPECT_EQ(count->GetCtrlState(), GUI::BaseCtrlC::CS_ReadWrite);
    EXPECT_EQ(count->GetString(), L"7");
}

TEST_F(MeasLines, ATypedAzimuthFollowsTheTelescope)
{
    constexpr double GON = std::numbers::pi / 200;
    const auto turn = [this](double hz) {
        On([=, this] {
            WPI::MeasDataC meas;
            meas.SetHorizontalAngle(hz * GON);
            meas.ModifyMeasurementStatus(MeasT::MS_HorizontalAngle, 0);
            m_poModel->SetMeas(meas);
        });
    };
    const auto line = Make(381);
    turn(30);
    On([&] { static_cast<WBL::EditAzimuthCtrlC&>(*line).SetAzimuth(100 * GON); });
    turn(380);
    EXPECT_EQ(line->GetString(), L"50.0000 g");
}

TEST_F(MeasLines, TheVerticalAngleFollowsItsFormatUntilThatIsRestored)
{
    const auto line = Make(329);
    On([this] { SetMeas(MeasT::MS_VerticalAngle); });
    On([this] { m_poModel->SetDisplayAngleV(GUI::ConfigC::ElevationPercent, true); });
    EXPECT_TRUE(line->GetString().starts_with(L"100.0")) << UTL::ToUtf8(line->GetString());
    On([this] { m_poModel->Restore(); });
    EXPECT_EQ(line->GetString(), L"50.0000 g");
}

TEST_F(MeasLines, TheBullsEyeHasTheReflectorOnItsSide)
{
    using EyeT = WBL::BullsEyeDrawCtrlC;
    EyeT* eye = nullptr;
    On([&] {
        auto dialog = std::make_unique<GUI::StandardDialogC>();
        auto control = std::make_unique<EyeT>();
        control->SetSize(80, 50, 160, 150);
        eye = dialog->AddCtrlFix(std::move(control));
        auto screen = std::make_unique<GUI::ControllerC>();
        screen->AddDialog(0, std::move(dialog), true);
        GUI::AppMgntC::ShowController(std::move(screen));
    });
    const auto draw = [&](int orientation, double x, double y) {
        On([&] {
            eye->SetValid(true);
            eye->SetOrientation(static_cast<EyeT::OrientationT>(orientation));
            eye->SetPointDistances(x, y);
            eye->Draw();
        });
        return GUI::HostC::GetPicture();
    };
    // Whether the reflector changes the picture right of and above the centre, when it moves out from there
    const auto isUpRight = [&](int orientation) {
        const auto centre = draw(orientation, 0, 0);
        const auto moved = draw(orientation, 0.35, 0.25);
        GUI::HostC::SaveScreenshot("eye-" + std::to_string(orientation) + ".png");
        const auto place = eye->GetSize();
        const QRect corner(place.left + eye->GetCenterX() + 15, place.top, eye->GetWidth() / 2 - 15, eye->GetCenterY());
        return centre.copy(corner) != moved.copy(corner);
    };
    for (int orientation = EyeT::OR_FromStation; orientation <= EyeT::OR_Arrow; ++orientation)
        EXPECT_EQ(isUpRight(orientation), orientation != EyeT::OR_ToStation && orientation != EyeT::OR_South)
            << orientation;
    draw(EyeT::OR_Arrow, 30, 20);
    GUI::HostC::SaveScreenshot("eye-far.png");
}
} // namespace
