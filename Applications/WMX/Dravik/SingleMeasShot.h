#pragma once

#include "Applications/WMX/Dravik/ErrorHandlers.h"
#include "Common/MessageLink/MeasSettings.h"
#include "Common/StationBase/MeasCtrl/Measurement.h"
#include "Screenkit/Controller.h"
#include "Screenkit/HourGlas.h"

namespace DVK {
class MachinePcC;

// A screen that measures one point at a time for the machine PC. The measurement settings are the user's again when it
// closes.
class SingleMeasShotC : public GUI::ControllerC, protected WBL::MeasurementC {
public:
    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;

protected:
    using ShotT = std::function<void(const WPI::MeasDataC&, const SDI::PositionC&)>;

    explicit SingleMeasShotC(MachinePcC&);

    // Until the screen closes
    void Borrow(const MLK::MeasChangeT&);

    // The function is called with a good measurement only. Nothing while a shot runs
    void StartShot(ShotT);

    // In the message line
    static void Tell(unsigned short token);

    MachinePcC& m_oPc;

private:
    void OnTargetPointMeasFinished(MeasResultT) override;
    void FinishShot();

    ShotT m_fnMeasured;
    CCF::LoanC m_oScreenLoan;
    CCF::LoanC m_oShotLoan;
    std::optional<GUI::HourGlasC> m_oHourGlass;
    StandbyErrorHandlerC m_oErrorHandler;
};

// Tells the machine PC which of the machine's two prisms is aimed at.
std::unique_ptr<GUI::ControllerC> MakePrismSelection(MachinePcC&);

// Measures points of the finished work, and shows the machine PC's deviations.
std::unique_ptr<GUI::ControllerC> MakeControlMeasurement(MachinePcC&);

// Measures the points A1 to A4 of the machine, then its prisms B1 and B2.
std::unique_ptr<GUI::ControllerC> MakeMachineConfiguration(MachinePcC&);
} // namespace DVK
