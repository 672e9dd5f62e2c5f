#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "Appframe/Shell/SystemState.h"
#include "Baselink/Files/Archive.h"
#include "Common/StationBase/MeasCtrl/Aiming.h"
#include "Common/StationBase/Panels/PositPanel.h"
#include "NimboCore/Sensor/MeasData.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"
#include "Registry/Texts.h"
#include "Screenkit/Config.h"
#include "Screenkit/Lines.h"
#include "Screenkit/TabbedController.h"
#include "Toolbox/Log.h"

#include <cmath>
#include <numbers>
#include <optional>

namespace WBL {
namespace {
constexpr double PI = std::numbers::pi;
constexpr double FULL_CIRCLE = 2 * PI;

double Wrap(double angle)
{
    return std::fmod(std::fmod(angle, FULL_CIRCLE) + FULL_CIRCLE, FULL_CIRCLE);
}
} // namespace

// Directions of the panel, circle readings in radians
class PositHzVPanelModelC : public GUI::ModelC {
public:
    // Of the telescope; empty: not measured yet
    std::optional<CirclesT> current;

    // Differences typed on the second page
    CirclesT relative;

    // On the first page
    void EnterAzimuth(double azimuth) { m_oHzFace1 = ConvertAz2Hz(azimuth); }
    void EnterV(double v) { m_oV = v; }
    void ClearEntered() { m_oHzFace1 = m_oV = std::nullopt; }
    bool IsEntered() const { return m_oHzFace1 || m_oV; }
    bool IsAllEntered() const { return m_oHzFace1 && m_oV; }

    // What was not typed stays as the telescope has it. The vertical angle decides in which face it turns there.
    std::optional<CirclesT> GetAbsoluteTarget() const
    {
        if (!current && !IsAllEntered())
            return std::nullopt;
        const double v = m_oV ? *m_oV : current->v;
        const double hz = m_oHzFace1 ? *m_oHzFace1 : current->hz - GetTurn(current->v);
        return CirclesT{Wrap(hz + GetTurn(v)), v};
    }

    std::optional<CirclesT> GetRelativeTarget() const
    {
        if (!current)
            return std::nullopt;
        return CirclesT{Wrap(current->hz + relative.hz), Wrap(current->v + relative.v)};
    }

private:
    // Of the horizontal circle in the face of that vertical angle
    static double GetTurn(double v) { return v > PI ? PI : 0; }

    std::optional<double> m_oHzFace1, m_oV;
};

// Follows the telescope until the user types a direction
class PositHzVPageAbsC : public GUI::StandardDialogC {
    using L = GUI::ComboLineCtrlC;

public:
    explicit PositHzVPageAbsC(PositHzVPanelModelC& model)
        : m_oModel(model), m_oLineObserver(&PositHzVPageAbsC::OnLineEdited, this, OBS::UM_IMMEDIATE)
    {
        SetHelpTok(TXT::PositHzVHelp);
        InsertEmptyLine();
        AddCtrl(std::make_unique<GUI::TextCtrlC>(TXT::AbsoluteAnglesIntro));
        InsertEmptyLine();
        InsertEmptyLine();
        m_poAzimuth = AddLine(*this, {.id = 1, .kind = L::IC_Bearing, .label = TXT::Azimuth, .startsEmpty = true});
        m_poV = AddLine(
            *this,
            {.id = 2, .kind = L::IC_AngleV, .label = TXT::VAngle, .min = 0, .max = FULL_CIRCLE, .startsEmpty = true});
        m_oLineObserver.Attach(m_poAzimuth->GetSubject());
        m_oLineObserver.Attach(m_poV->GetSubject());
    }

    void RefreshControls() override
    {
        if (m_oModel.IsAllEntered() || ABL::SystemStateC::IsGuiInEditMode())
            return;
        if (const auto shown = m_oModel.GetAbsoluteTarget()) {
            m_poAzimuth->SetValueStd(ConvertHz2Az(shown->hz, shown->v));
            m_poV->SetValueStd(shown->v);
        } else if (!m_oModel.IsEntered()) {
            m_poAzimuth->SetEmpty();
            m_poV->SetEmpty();
        }
    }

private:
    void OnLineEdited(unsigned short event, unsigned long)
    {
        if (event != GUI::NC_ON_EDIT_END || !(m_poAzimuth->GetChangedByUser() || m_poV->GetChangedByUser()))
            return;
        if (!m_poAzimuth->IsEmpty())
            m_oModel.EnterAzimuth(m_poAzimuth->GetValueStd());
        if (!m_poV->IsEmpty())
            m_oModel.EnterV(GetTypedV());
    }

    // An elevation is the same in both faces: the telescope stays in its own.
    double GetTypedV() const
    {
        const double v = m_poV->GetValueStd();
        const bool tellsFace = GUI::ConfigC::Instance()->GetFormatAngleVert() == GUI::ConfigC::ZenithAngle;
        return tellsFace || !m_oModel.current || (v > PI) == (m_oModel.current->v > PI) ? v : FULL_CIRCLE - v;
    }

    PositHzVPanelModelC& m_oModel;
    L* m_poAzimuth;
    L* m_poV;
    OBS::MultipleObserverC m_oLineObserver;
};

class PositHzVPageRelC : public GUI::StandardDialogC {
    using L = GUI::ComboLineCtrlC;

public:
    explicit PositHzVPageRelC(PositHzVPanelModelC& model)
    {
        SetHelpTok(TXT::PositHzVHelp);
        InsertEmptyLine();
        AddCtrl(std::make_unique<GUI::TextCtrlC>(TXT::RelativeAnglesIntro));
        InsertEmptyLine();
        InsertEmptyLine();
        AddLine(*this, {.id = 1, .kind = L::IC_Angle, .label = TXT::DeltaHz, .value = &model.relative.hz});
        AddLine(*this, {.id = 2, .kind = L::IC_Angle, .label = TXT::DeltaV, .value = &model.relative.v});
    }
};

// Turns the telescope to a direction, or by an angle
class PositHzVPanelControllerC : public GUI::TabbedControllerC {
public:
    PositHzVPanelControllerC()
    {
        SetModel(new PositHzVPanelModelC);
        auto* const tabs = GetTabbedDialog();
        tabs->SetCaptionTok(TXT::QUICKSET);
        tabs->SetTitleTok(TXT::PositioningHzV);
        AddPage(std::make_unique<PositHzVPageAbsC>(Model()), 0, TXT::Absolute);
        AddPage(std::make_unique<PositHzVPageRelC>(Model()), 0, TXT::Relative);
        SetFunctionKey(F1, {TXT::CONT});
        SetFunctionKey(SHF6, {TXT::QUIT});
        CPI::TemporaryArchiveC archive(0, KEY_LastPage);
        unsigned char page = PG_Absolute;
        if (archive.Load())
            archive >> page;
        tabs->SelectPage(page);
    }

    void OnControllerActivated() override
    {
        TabbedControllerC::OnControllerActivated();
        Model().current.reset();
        Model().ClearEntered();
        m_oAwaitedPage.reset();
        m_oPanel.Activate();
    }

    void OnControllerClosed(long code) override
    {
        m_oPanel.Deactivate();
        CPI::TemporaryArchiveC archive(0, KEY_LastPage, 1);
        archive << GetTabbedDialog()->GetActivePage();
        UTL_VERIFY(archive.Store());
        TabbedControllerC::OnControllerClosed(code);
    }

    void OnActiveControllerClosed(long id, long code) override { m_oPanel.OnChildClosed(id, code); }

    // Without a direction there is nothing to turn to.
    void OnF1Pressed() override
    {
        GetTabbedDialog()->GetDialogAtTabIndex(PG_Relative)->UpdateData();
        const auto page = static_cast<PageT>(GetTabbedDialog()->GetActivePage());
        if (page == PG_Absolute && !Model().IsEntered())
            Close(EC_KEY_CONT);
        else
            TurnAsSetOn(page);
    }

    void OnSHF6Pressed() override { Close(EC_KEY_QUIT); }

private:
    enum PageT : unsigned char { PG_Absolute = 0, PG_Relative = 1 };
    static constexpr unsigned long KEY_LastPage = 309;

    PositHzVPanelModelC& Model() const { return *GetModelAs<PositHzVPanelModelC>(); }

    // A target that depends on where the telescope points waits for the first angles.
    void TurnAsSetOn(PageT page)
    {
        const auto target = page == PG_Absolute ? Model().GetAbsoluteTarget() : Model().GetRelativeTarget();
        m_oAwaitedPage = target ? std::nullopt : std::optional(page);
        if (target)
            m_oPanel.TurnTo(target->hz, target->v);
    }

    void OnMeasurement(const WPI::MeasDataC& meas)
    {
        Model().current = {meas.GetHorizontalAngle(), meas.GetVerticalAngle()};
        GetTabbedDialog()->GetDialogAtTabIndex(PG_Absolute)->RefreshControls();
        if (m_oAwaitedPage)
            TurnAsSetOn(*m_oAwaitedPage);
    }

    std::optional<PageT> m_oAwaitedPage;
    PositPanelC m_oPanel{*this, [this](const WPI::MeasDataC& meas) { OnMeasurement(meas); }};
};

namespace {
ABL::ControllerCommandFactoryC<PositHzVPanelControllerC, CMD::PositionHzV, ABL::CT_Controller, TXT::FUNCPositioningHzV,
                               TXT::PositioningHzV, 0, ABL::DefaultExecuteTesterC>
    s_oCommand;
ABL::ControllerFactoryC<PositHzVPanelControllerC, CTR::PositionHzV> s_oController;
} // namespace
} // namespace WBL
