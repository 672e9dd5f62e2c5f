#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "Appframe/Shell/SystemState.h"
#include "Common/StationBase/Panels/PositPanel.h"
#include "NimboCore/Sensor/MeasData.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"
#include "Registry/Texts.h"
#include "Screenkit/Drawing/Draw.h"
#include "Screenkit/Lines.h"

#include <cmath>
#include <limits>
#include <numbers>
#include <optional>

namespace WBL {
namespace {
constexpr double PI = std::numbers::pi;
constexpr double FULL_CIRCLE = 2 * PI;

short Pixels(double value)
{
    return static_cast<short>(value);
}
} // namespace

// What a magnetic compass on the instrument reads, radians
struct CompassReadingT {
    double hz = 0;
    double v = 0;

    static CompassReadingT FromCircles(double hz, double v)
    {
        const bool isFace2 = v > PI;
        const double face1 = isFace2 ? hz : std::fmod(hz + PI, FULL_CIRCLE);
        return {std::fmod(FULL_CIRCLE - face1, FULL_CIRCLE),
                std::fmod(isFace2 ? 1.5 * PI - v : v - PI / 2, FULL_CIRCLE)};
    }

    double GetHzCircle(bool isFace2) const
    {
        const double circle = FULL_CIRCLE - (isFace2 ? hz : std::fmod(hz + PI, FULL_CIRCLE));
        return circle >= FULL_CIRCLE ? 0 : circle;
    }

    double GetVCircle(bool isFace2) const { return isFace2 ? 1.5 * PI - v : v + PI / 2; }
};

// A compass rose with its needle. A tap gives the direction
class CompassDrawCtrlC : public GUI::SelectableDrawCtrlC {
public:
    explicit CompassDrawCtrlC(std::function<void(double)> onDirection) : m_fnOnDirection(std::move(onDirection))
    {
        SetFrame(false);
    }

    // Clockwise from the top; none: no needle
    void SetNeedle(const std::optional<double>& angle)
    {
        m_odNeedle = angle;
        Draw();
    }

    void Draw() override
    {
        FindPlace();
        BeginDraw();
        Clear();
        SelectableDrawCtrlC::Draw();
        DrawFrame();
        DrawLabels();
        if (m_odNeedle)
            DrawNeedle(*m_odNeedle);
        EndDraw();
    }

    // Near the centre a tap means no direction.
    bool OnTouch(bool inside, bool penDown, const GUI::PointT& point) override
    {
        if (!inside || !penDown)
            return false;
        const double dx = point.x - m_oCentre.x;
        const double dy = m_oCentre.y - point.y;
        if (Pixels(std::hypot(dx, dy)) > m_sRadius / 2)
            m_fnOnDirection(std::fmod(std::atan2(dx, dy) + FULL_CIRCLE, FULL_CIRCLE));
        return false;
    }

private:
    // At the right edge
    void FindPlace()
    {
        constexpr short MARGIN = 6;
        m_sSide = std::min(GetWidth(), GetHeight()) - 2 * MARGIN;
        const short half = m_sSide / 2;
        m_oCentre = {Pixels(GetWidth() - half - MARGIN), Pixels(MARGIN + half)};
        m_sRadius = half - MARGIN;
    }

    void DrawFrame()
    {
        const short half = m_sSide / 2;
        Rect(m_oCentre.x - half, m_oCentre.y - half, m_oCentre.x + half, m_oCentre.y + half, {0, 0, 0});
        Circle(m_oCentre.x, m_oCentre.y, m_sRadius, {0, 0, 0});
    }

    void DrawLabels()
    {
        constexpr short GAP = 2;
        constexpr GUI::ColorT Black{0, 15, 1};
        const short half = m_sSide / 2;
        const short height = GUI::TextCtrlC::GetMaxCharacterHeight();
        const auto middle = [&](const wchar_t* text) { return Pixels(m_oCentre.x - TextWidth(text) / 2); };
        const short row = Pixels(m_oCentre.y - height / 2);
        Text(middle(L"N"), m_oCentre.y - half + GAP, L"N", Black);
        Text(m_oCentre.x + half - GAP - TextWidth(L"90"), row, L"90", Black);
        Text(middle(L"180"), m_oCentre.y + half - GAP - height, L"180", Black);
        Text(m_oCentre.x - half + GAP, row, L"270", Black);
    }

    // Two slender halves, the northern one black
    void DrawNeedle(double angle)
    {
        constexpr double WIDTH = 10;
        const double length = m_sRadius - 17;
        const auto at = [&](const GUI::PointT& from, double x, double y) {
            return GUI::PointT{Pixels(from.x + Pixels(x)), Pixels(from.y + Pixels(y))};
        };
        const double side = WIDTH * std::sin(PI / 4);
        const auto left = at(m_oCentre, -side * std::cos(angle), -side * std::sin(angle));
        const auto right = at(m_oCentre, side * std::cos(angle), side * std::sin(angle));
        const auto north = at(m_oCentre, length * std::sin(angle), -length * std::cos(angle));
        const auto south = at(m_oCentre, -length * std::sin(angle), length * std::cos(angle));
        const double x1 = WIDTH * std::sin(angle + PI / 4);
        const double y1 = WIDTH * std::cos(angle + PI / 4);
        const double x2 = WIDTH * std::sin(PI / 4 - angle);
        const double y2 = WIDTH * std::cos(PI / 4 - angle);
        const GUI::PointT northHalf[] = {left, at(north, -x1, y1), north, at(north, x2, y2), right};
        const GUI::PointT southHalf[] = {south, at(south, -x2, -y2), left, right, at(south, x1, -y1)};
        Polygon(northHalf, std::size(northHalf), {0, 0, 1});
        Polygon(southHalf, std::size(southHalf), {7, 7, 1});
        Circle(m_oCentre.x, m_oCentre.y, 3, {15, 15, 1});
    }

    std::function<void(double)> m_fnOnDirection;
    std::optional<double> m_odNeedle;
    GUI::PointT m_oCentre;
    short m_sSide = 0;
    short m_sRadius = 0;
};

// Turns the telescope to what a compass reads. Until the user gives a reading the panel shows that of the telescope
class OriWithCompassPanelControllerC : public GUI::ControllerC {
public:
    OriWithCompassPanelControllerC();

    void OnControllerActivated() override
    {
        ControllerC::OnControllerActivated();
        m_bEntered = false;
        m_ooReading.reset();
        m_oPanel.Activate();
    }

    void OnControllerClosed(long code) override
    {
        m_oPanel.Deactivate();
        ControllerC::OnControllerClosed(code);
    }

    void OnActiveControllerClosed(long id, long code) override { m_oPanel.OnChildClosed(id, code); }

    void OnF1Pressed() override
    {
        if (m_bEntered)
            m_oPanel.TurnTo(m_ooReading->GetHzCircle(m_bFace2), m_ooReading->GetVCircle(m_bFace2));
        else
            Close(EC_KEY_CONT);
    }

    void OnSHF6Pressed() override { Close(EC_KEY_QUIT); }

    // Empty: nothing measured or entered yet
    const std::optional<CompassReadingT>& GetReading() const { return m_ooReading; }

    void EnterHz(double hz) { Enter().hz = hz; }
    void EnterV(double v) { Enter().v = v; }

private:
    CompassReadingT& Enter()
    {
        m_bEntered = true;
        return m_ooReading ? *m_ooReading : m_ooReading.emplace();
    }

    void OnMeasurement(const WPI::MeasDataC& meas)
    {
        m_bFace2 = meas.GetVerticalAngle() > PI;
        if (m_bEntered)
            return;
        m_ooReading = CompassReadingT::FromCircles(meas.GetHorizontalAngle(), meas.GetVerticalAngle());
        GetDialog(0)->RefreshControls();
    }

    PositPanelC m_oPanel{*this, [this](const WPI::MeasDataC& meas) { OnMeasurement(meas); }};
    std::optional<CompassReadingT> m_ooReading;

    // The reading is the user's
    bool m_bEntered = false;

    bool m_bFace2 = false;
};

class OriWithCompassDialogC : public GUI::StandardDialogC {
    using L = GUI::ComboLineCtrlC;

public:
    explicit OriWithCompassDialogC(OriWithCompassPanelControllerC& panel)
        : m_oPanel(panel), m_oLineObserver(&OriWithCompassDialogC::OnLineEdited, this, OBS::UM_IMMEDIATE)
    {
        SetTitleTok(TXT::OrientationWithCompass);
        SetCaptionTok(TXT::QUICKSET);
        SetHelpTok(TXT::CompassHelp);
        SetColonPosLong(99);
        AddCtrl(std::make_unique<GUI::TextCtrlC>(TXT::EnterCompass));
        AddCtrl(std::make_unique<GUI::TextCtrlC>(TXT::Readings));
        InsertEmptyLine();
        m_poHz = AddAngle(1, TXT::HzCompass, 0, FULL_CIRCLE);
        m_poV = AddAngle(2, TXT::VCompass, -PI / 2, PI / 2);
        auto compass = std::make_unique<CompassDrawCtrlC>([this](double hz) {
            m_oPanel.EnterHz(hz);
            RefreshControls();
        });
        m_poCompass = compass.get();
        AddMap(std::move(compass));
        SwitchMapOnOff(true);
    }

    void RefreshControls() override
    {
        if (ABL::SystemStateC::IsGuiInEditMode())
            return;
        const auto& reading = m_oPanel.GetReading();
        m_poHz->SetValueStd(reading ? reading->hz : std::numeric_limits<double>::quiet_NaN());
        m_poV->SetValueStd(reading ? reading->v : std::numeric_limits<double>::quiet_NaN());
        m_poCompass->SetNeedle(reading ? std::optional(reading->hz) : std::nullopt);
    }

private:
    L* AddAngle(long id, int label, double min, double max)
    {
        auto* const line = AddLine(
            *this, {.id = id, .kind = L::IC_Angle, .label = label, .min = min, .max = max, .startsEmpty = true});
        line->GetAngleInputCtrl()->SetUnit(GUI::UnitAngleC::Degree, 0, GUI::ConfigC::FullResolution);
        m_oLineObserver.Attach(line->GetSubject());
        return line;
    }

    void OnLineEdited(unsigned short event, unsigned long)
    {
        if (event != GUI::NC_ON_EDIT_END)
            return;
        if (m_poHz->GetChangedByUser()) {
            m_oPanel.EnterHz(m_poHz->GetValueStd());
            m_poCompass->SetNeedle(m_poHz->GetValueStd());
        }
        if (m_poV->GetChangedByUser())
            m_oPanel.EnterV(m_poV->GetValueStd());
        m_poHz->SetChangedByUser(false);
        m_poV->SetChangedByUser(false);
    }

    OriWithCompassPanelControllerC& m_oPanel;
    L* m_poHz;
    L* m_poV;
    CompassDrawCtrlC* m_poCompass;
    OBS::MultipleObserverC m_oLineObserver;
};

OriWithCompassPanelControllerC::OriWithCompassPanelControllerC()
{
    AddDialog(0, std::make_unique<OriWithCompassDialogC>(*this), true);
    SetFunctionKey(F1, {TXT::CONT});
    SetFunctionKey(SHF6, {TXT::QUIT});
}

namespace {
ABL::ControllerCommandFactoryC<OriWithCompassPanelControllerC, CMD::OrientWithCompass, ABL::CT_Controller,
                               TXT::FUNCOrientationWCompass, TXT::OrientationWithCompass, 0, ABL::DefaultExecuteTesterC>
    s_oCommand;
ABL::ControllerFactoryC<OriWithCompassPanelControllerC, CTR::OrientWithCompass> s_oController;
} // namespace
} // namespace WBL
