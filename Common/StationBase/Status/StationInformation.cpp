#include "Appframe/Data/EditCoordinateCtrl.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "Common/StationBase/Config/Corrections.h"
#include "NimboCore/Sensor/Config.h"
#include "Registry/Commands.h"
#include "Registry/Texts.h"
#include "Screenkit/Lines.h"
#include "Screenkit/Timer.h"
#include "Toolbox/Log.h"

#include <limits>

namespace WBL {
// The station setup and the corrections in force
class StationInformationDlgC : public GUI::StandardDialogC {
    using L = GUI::ComboLineCtrlC;

public:
    StationInformationDlgC()
    {
        SetTitleTok(TXT::StationInformation);
        SetCaptionTok(TXT::STATUS);
        SetHelpTok(TXT::StationInformationHelp);
        Add(1, L::IC_String, TXT::StationID, [this] { return m_oSetup.GetStationId(); });
        Add(2, L::IC_Distance, TXT::InstrumentHt,
            [this] { return static_cast<double>(m_oSetup.GetInstrumentHeight()); });
        InsertEmptyLineHalf();
        m_oPosition.SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
        m_oPosition.AddToDialog(this);
        InsertEmptyLineHalf();
        if (IsAtmosphereSetOnInstrument())
            return;
        Add(3, L::IC_Temperature, TXT::Temperature, [this] { return OfWeather(m_oCorrection.GetDryTemp()); });
        Add(4, L::IC_Pressure, TXT::Pressure, [this] { return OfWeather(m_oCorrection.GetPressure()); });
        Add(5, L::IC_Float, TXT::AtmosPpm, [this] { return static_cast<double>(m_oCorrection.GetAtmosphericPPM()); });
        GetLine(*this, 5)->GetNumberInputCtrl()->SetDecimalPlaces(1);
    }

    void RefreshControls() override
    {
        m_oSetup.Get();
        UTL_VERIFY(m_oCorrection.Get());
        m_oPosition.SetPosition(m_oSetup.GetStationPosition(), std::exchange(m_bFirst, false));
        StandardDialogC::RefreshControls();
    }

private:
    template <class GetT>
    void Add(long id, L::InputControlT kind, int label, GetT get)
    {
        using ValueT = decltype(get());
        AddLine(*this, {.id = id,
                        .kind = kind,
                        .label = label,
                        .value = GUI::ValueT(get, [](const ValueT&) {}),
                        .state = GUI::BaseCtrlC::CS_FocusUnable,
                        .emptyAllowed = true});
    }

    // No value while the correction was typed in itself
    double OfWeather(double value) const
    {
        const bool isFromWeather =
            m_oCorrection.GetCorrectionFlag() & SDI::WMXCorrectionDataC::CF_AtmosphereFromWeather;
        return isFromWeather ? value : std::numeric_limits<double>::quiet_NaN();
    }

    WPI::InstrumentSetupC m_oSetup;
    WPI::CorrectionC m_oCorrection;
    GUI::EditCoordinateCtrlC m_oPosition;
    bool m_bFirst = true;
};

class StationInformationControllerC : public GUI::ControllerC {
public:
    StationInformationControllerC() : m_oTimerObserver([this](unsigned short, unsigned long) { RefreshActiveDialog(); })
    {
        AddDialog(0, std::make_unique<StationInformationDlgC>(), true);
        SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
        SetFunctionKey(SHF6, TXT::QUIT, [this] { Close(EC_KEY_QUIT); });
        m_oTimerObserver.Attach(m_oTimer.GetSubject());
    }

    void OnControllerActivated() override
    {
        constexpr unsigned long PERIOD_MS = 3000;
        ControllerC::OnControllerActivated();
        m_oTimer.SetTimerMs(PERIOD_MS, PERIOD_MS);
    }

    void OnControllerClosed(long code) override
    {
        m_oTimer.KillTimer();
        ControllerC::OnControllerClosed(code);
    }

private:
    GUI::TimerC m_oTimer;
    OBS::ObserverC m_oTimerObserver;
};

namespace {
ABL::ControllerCommandFactoryC<StationInformationControllerC, CMD::StationInformation, ABL::CT_Controller,
                               TXT::STATStationInformation, TXT::StationInformation, 0, ABL::DefaultExecuteTesterC>
    s_oCommand;
}
} // namespace WBL
