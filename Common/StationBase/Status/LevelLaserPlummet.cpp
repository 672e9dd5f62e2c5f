#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Measuring/SensorManager.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "NimboCore/Sensor/Sensor.h"
#include "NimboCore/Settings/SystemConfigs.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/NimboSystemController.h"
#include "Registry/Commands.h"
#include "Registry/Texts.h"
#include "Screenkit/Drawing/Draw.h"
#include "Screenkit/Lines.h"
#include "Screenkit/TabbedDialog.h"
#include "Screenkit/Timer.h"
#include "Toolbox/Angles.h"
#include "Toolbox/Log.h"

#include <cmath>
#include <numeric>

namespace WBL {
// Longitudinal and transversal, radians
struct TiltT {
    double l = 0;
    double t = 0;
};

// A vial seen from above. The bubble moves by up to 0.1°, small tilts more than large ones
class LevelBubbleCtrlC : public GUI::DrawCtrlC {
public:
    LevelBubbleCtrlC() { SetFrame(false); }

    // Draws the mean of the last tilts, and answers it
    TiltT AddSample(const TiltT& tilt)
    {
        constexpr std::size_t SAMPLES = 5;
        if (m_vecSamples.size() == SAMPLES)
            m_vecSamples.erase(m_vecSamples.begin());
        m_vecSamples.push_back(tilt);
        const auto sum =
            std::accumulate(m_vecSamples.begin(), m_vecSamples.end(), TiltT{}, [](const TiltT& a, const TiltT& b) {
                return TiltT{a.l + b.l, a.t + b.t};
            });
        const auto count = static_cast<double>(m_vecSamples.size());
        m_oMean = {sum.l / count, sum.t / count};
        Draw();
        return m_oMean;
    }

    // Without bubble
    void SetEmpty()
    {
        m_vecSamples.clear();
        Draw();
    }

    void Draw() override
    {
        constexpr short LEAST_WIDTH = 50;
        if (GetWidth() < LEAST_WIDTH)
            return;
        BeginDraw();
        Clear();
        DrawVial();
        if (!m_vecSamples.empty())
            DrawBubble();
        EndDraw();
    }

private:
    static constexpr double RANGE = 0.1 * UTL::DEGREE;

    short Radius() const { return static_cast<short>(3 * GetWidth() / 8); }
    short Bubble() const { return static_cast<short>(Radius() / 4); }
    GUI::PointT Centre() const { return {static_cast<short>(GetWidth() / 2), static_cast<short>(GetHeight() / 2)}; }

    void DrawVial()
    {
        const auto centre = Centre();
        const short radius = Radius();
        const auto ends = [=](short size) { return static_cast<short>((size - 2 * radius) / 2 + 2); };
        const short left = ends(GetWidth());
        const short top = ends(GetHeight());
        Rect(0, -1, GetWidth() - 1, GetHeight() - 1, {0, 7, 1});
        Circle(centre.x, centre.y, radius, {8, 15, 1}, 2);
        Line(left, centre.y, GetWidth() - left, centre.y, {0, 15, 0});
        Line(centre.x, top, centre.x, GetHeight() - top, {0, 15, 0});
        Circle(centre.x, centre.y, 2 * Bubble(), {0, 15, 0}, 2);
    }

    static double Magnify(double tilt)
    {
        const double shown = std::clamp(tilt, -RANGE, RANGE);
        return shown * std::log10(35 - 25 * std::abs(shown) / RANGE);
    }

    void DrawBubble()
    {
        const double travel = Radius() - Bubble();
        const double perRadian = travel / RANGE;
        double x = -Magnify(m_oMean.t) * perRadian;
        double y = Magnify(m_oMean.l) * perRadian;
        const double length = std::hypot(x, y);
        if (length > travel) {
            x *= travel / length;
            y *= travel / length;
        }
        const auto centre = Centre();
        Circle(static_cast<short>(centre.x + std::lround(x)), static_cast<short>(centre.y + std::lround(y)),
               Bubble() - 2, {0, 7, 0});
    }

    // The newest last
    std::vector<TiltT> m_vecSamples;

    TiltT m_oMean;
};

class LevelDlgC : public GUI::StandardDialogC {
    using L = GUI::ComboLineCtrlC;

public:
    LevelDlgC()
    {
        SetHelpTok(TXT::LevelHelp);
        SetColonPosLong(72);
        m_poTiltL = AddTilt(1, TXT::TiltL);
        m_poTiltT = AddTilt(2, TXT::TiltT);
        auto vial = std::make_unique<LevelBubbleCtrlC>();
        m_poVial = vial.get();
        AddMap(std::move(vial));
        SwitchMapOnOff(true);
    }

    void RefreshControls() override
    {
        ShowUnit();
        TiltT tilt;
        const bool isMeasured = WPI::Sensor()->GetInclineMeasurement(SEN::NEWEST, tilt.l, tilt.t) &&
                                std::abs(tilt.l) <= MAX_TILT && std::abs(tilt.t) <= MAX_TILT;
        if (isMeasured) {
            tilt = m_poVial->AddSample(tilt);
        } else {
            m_poVial->SetEmpty();
            tilt = {OUT_OF_RANGE, OUT_OF_RANGE};
        }
        m_poTiltL->SetValueStd(tilt.l);
        m_poTiltT->SetValueStd(tilt.t);
    }

private:
    // A tilt beyond the line's range is shown as "-----".
    static constexpr double MAX_TILT = 4;
    static constexpr double OUT_OF_RANGE = 4.1;

    L* AddTilt(long id, int label)
    {
        return AddLine(
            *this,
            {.id = id, .kind = L::IC_Angle, .label = label, .state = CS_Display, .min = -MAX_TILT, .max = MAX_TILT});
    }

    // Four decimals are enough, and minutes would be too coarse.
    void ShowUnit()
    {
        constexpr unsigned char DECIMALS = 4;
        const auto* const config = GUI::ConfigC::Instance();
        const bool isSexagesimal = config->GetUnitAngle() == GUI::UnitAngleC::DegMinSec;
        const auto unit = isSexagesimal ? GUI::UnitAngleC::Degree : config->GetUnitAngle();
        const auto decimals = isSexagesimal ? DECIMALS : std::min(config->GetDecimalPlacesAngle(), DECIMALS);
        for (auto* const line : {m_poTiltL, m_poTiltT})
            line->GetAngleInputCtrl()->SetUnit(unit, decimals, GUI::ConfigC::FullResolution);
    }

    static constexpr auto CS_Display = GUI::BaseCtrlC::CS_FocusUnable;

    L* m_poTiltL;
    L* m_poTiltT;
    LevelBubbleCtrlC* m_poVial;
};

// The laser plummet is on while this lives. What is set here works at once, and stays only when the screen is left with
// CONT
class LaserPlummetDlgC : public GUI::StandardDialogC {
    using L = GUI::ComboLineCtrlC;

public:
    LaserPlummetDlgC() : m_oLineObserver([this](unsigned short, unsigned long) { OnChanged(); })
    {
        SetHelpTok(TXT::LaserPlummetHelp);
        m_poSwitch = AddLine(
            *this,
            {.id = 1, .kind = L::IC_ComboBox, .label = TXT::LaserPlummet, .choices = {{TXT::On, 1}, {TXT::Off, 0}}});
        m_poIntensity = AddLine(*this, {.id = 2, .kind = L::IC_Slider, .label = TXT::Intensity});
        NCF::LightsConfigC lights;
        if (lights.get() == CPI::RC_OK)
            m_unIntensityBefore = lights.m_unLaserPlummet;
        auto* const slider = m_poIntensity->GetSliderInputCtrl();
        slider->SetValues(m_unIntensityBefore, 0, 100);
        slider->ShowValue(0, 0, true);
        m_oLineObserver.Attach(m_poSwitch->GetSubject());
        m_oLineObserver.Attach(m_poIntensity->GetSubject());
        SwitchPlummet(true);
    }

    void End(long code)
    {
        if (code != EC_KEY_CONT)
            StoreIntensity(m_unIntensityBefore);
        SwitchPlummet(false);
    }

private:
    void OnChanged()
    {
        const bool isOn = m_poSwitch->GetSelectedId() == 1;
        m_poIntensity->SetCtrlState(isOn ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_Disabled);
        StoreIntensity(static_cast<unsigned short>(m_poIntensity->GetSliderInputCtrl()->GetValue()));
        SwitchPlummet(isOn);
    }

    static void StoreIntensity(unsigned short intensity)
    {
        NCF::LightsConfigC lights;
        if (lights.get() != CPI::RC_OK || lights.m_unLaserPlummet == intensity)
            return;
        lights.m_unLaserPlummet = intensity;
        UTL_VERIFY(lights.activate() == CPI::RC_OK);
    }

    static void SwitchPlummet(bool on)
    {
        if (auto* const system = NMN::NimboSystemAccessorC::getNimboSystemController())
            system->setLightMode(TMC::LIGHT_LASER_PLUMMET, on ? TMC::LM_ON : TMC::LM_OFF);
    }

    L* m_poSwitch;
    L* m_poIntensity;
    unsigned short m_unIntensityBefore = 50;
    OBS::MultipleObserverC m_oLineObserver;
};

class LevelLaserPlummetControllerC : public GUI::ControllerC {
public:
    LevelLaserPlummetControllerC() : m_oTimerObserver([this](unsigned short, unsigned long) { RefreshActiveDialog(); })
    {
        auto tabs = std::make_unique<GUI::TabbedDialogC>();
        tabs->SetCaptionTok(TXT::STATUS);
        tabs->SetTitleTok(TXT::LevelLaserPlummet);
        tabs->AddPage(std::make_unique<LevelDlgC>(), TXT::Level);
        if (!CPI::HasProperty(CCF::PROP_REMOTE) || ABL::AppSystemInfoC::GetInstrumentType() != 0)
            m_poPlummet = tabs->AddPage(std::make_unique<LaserPlummetDlgC>(), TXT::LaserPlummet);
        AddDialog(1, std::move(tabs), true);
        SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
        SetFunctionKey(SHF6, TXT::QUIT, [this] { Close(EC_KEY_QUIT); });
        m_oTimerObserver.Attach(m_oTimer.GetSubject());
    }

    void OnControllerActivated() override
    {
        constexpr unsigned long PERIOD_MS = 500;
        ControllerC::OnControllerActivated();
        m_oTimer.SetTimerMs(PERIOD_MS, PERIOD_MS);
        WPI::Sensor()->ActivateIncline();
    }

    // Another screen may still be measuring.
    void OnControllerClosed(long code) override
    {
        m_oTimer.KillTimer();
        if (m_poPlummet)
            m_poPlummet->End(code);
        WPI::Sensor()->Deactivate();
        if (ABL::SensorManagerC::IsActivated(0))
            WPI::Sensor()->Activate();
        ControllerC::OnControllerClosed(code);
    }

private:
    LaserPlummetDlgC* m_poPlummet = nullptr;
    GUI::TimerC m_oTimer;
    OBS::ObserverC m_oTimerObserver;
};

namespace {
ABL::ControllerCommandFactoryC<LevelLaserPlummetControllerC, CMD::LevelAndPlummet, ABL::CT_Controller,
                               TXT::STATLevelLaserPlummet, TXT::LevelLaserPlummet, 0, ABL::DefaultExecuteTesterC>
    s_oCommand;
}
} // namespace WBL
