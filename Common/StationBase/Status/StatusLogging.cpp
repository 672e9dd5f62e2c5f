#include "Appframe/Measuring/SensorManager.h"
#include "Appframe/Settings/StatusScreens.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "Registry/Commands.h"
#include "Registry/Texts.h"
#include "Screenkit/Lines.h"
#include "Screenkit/Timer.h"

namespace WBL {
class StatusLoggingGeneralDlgC : public ABL::StatusLoggingGeneralDlgC {
public:
    explicit StatusLoggingGeneralDlgC(ABL::StatusLoggingControllerC* screen) : ABL::StatusLoggingGeneralDlgC(screen)
    {
        const auto display = [](auto get) { return GUI::ValueT(get, [](const auto&) {}); };
        using L = GUI::ComboLineCtrlC;
        GUI::AddLine(*this, {.id = 2,
                             .kind = L::IC_Integer,
                             .label = TXT::MsdPPObs,
                             .value = display(&ABL::SensorManagerC::GetLoggedEpochs),
                             .state = L::CS_FocusUnable});
        InsertEmptyLine();
        InsertEmptyLineHalf();
        AddCtrl(std::move(m_poCLFile));
        m_oTicks.Attach(m_oTimer.GetSubject());
        m_oTimer.SetTimerMs(1000, 1000);
    }

private:
    GUI::TimerC m_oTimer;
    OBS::ObserverC m_oTicks{[this](unsigned short, unsigned long) { RefreshControls(); }};
};

class StatusLoggingTabbedDlgC : public ABL::StatusLoggingTabbedDlgC {
public:
    explicit StatusLoggingTabbedDlgC(ABL::StatusLoggingControllerC* screen) : ABL::StatusLoggingTabbedDlgC(screen)
    {
        SetCaptionTok(TXT::STATUS);
        AddPage(std::make_unique<StatusLoggingGeneralDlgC>(screen), TXT::General);
        AddReferencePage();
    }
};

// State of the raw-data logging by the antenna on the instrument
class WblStatusLoggingControllerC : public ABL::StatusLoggingControllerC {
public:
    WblStatusLoggingControllerC()
    {
        SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
    }

    void OnInitController() override
    {
        StatusLoggingControllerC::OnInitController();
        AddDialog(0, std::make_unique<StatusLoggingTabbedDlgC>(this), true);
    }

    void OnControllerActivated() override
    {
        m_oSensorManager.ActivateStatusMode();
        StatusLoggingControllerC::OnControllerActivated();
    }

    void OnControllerClosed(long code) override
    {
        ControllerC::OnControllerClosed(code);
        m_oSensorManager.Deactivate();
    }

private:
    ABL::SensorManagerC m_oSensorManager{1};
};

namespace {
class StatusLoggingControllerCmdFactoryC
    : public ABL::ControllerCommandFactoryC<WblStatusLoggingControllerC, CMD::LoggingStatus, ABL::CT_Controller,
                                            TXT::STATLogging, TXT::LoggingStatus, 0, ABL::DefaultExecuteTesterC> {
public:
    bool IsAvailable() const override
    {
        return CommandFactoryC::IsAvailable() && ABL::CommandFactoryContainerC::ExecuteCommand(CMD::IsAntennaConnected);
    }
};
StatusLoggingControllerCmdFactoryC s_oCommand;
} // namespace
} // namespace WBL
