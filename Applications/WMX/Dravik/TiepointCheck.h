#pragma once

#include "Applications/WMX/Dravik/Config.h"
#include "Applications/WMX/Dravik/ErrorHandlers.h"
#include "Applications/WMX/Dravik/Station.h"
#include "Common/MessageLink/LinkApplication.h"
#include "Common/MessageLink/MeasSettings.h"
#include "Common/StationBase/MeasCtrl/Measurement.h"
#include "Screenkit/HourGlas.h"

namespace DVK {
class MachinePcC;

// Measured minus known
struct TiepointResultT {
    TiepointResultStatusT status = TiepointResultStatusT::None;
    double dHz = 0;
    double dEast = 0;
    double dNorth = 0;
    double dHeight = 0;
};

// Each ordinate is held against its tolerance.
TiepointResultT EvaluateTiePoint(const SDI::PositionC& station, const SDI::PositionC& known,
                                 const SDI::PositionC& measured, double measuredAzimuth, const TolerancesT&);

// Turns to the tie point, measures it, turns back and tells the machine PC the result, once for each start.
class TiepointCheckC : private WBL::MeasurementC {
public:
    using DoneT = std::function<void(bool wasMeasured)>;

    explicit TiepointCheckC(MachinePcC&);

    TiePointT tiePoint;

    // The tie point has a direction and a height. Without them a check ends at once.
    bool CanAim() const { return GetDirection().has_value(); }

    // With a function it is the user's check, who is told of errors. Returns when the telescope has turned.
    void Start(const TolerancesT&, DoneT = {});

    // Without turning back, and without calling the function
    void Abort();

    bool IsRunning() const { return m_bRunning; }
    const TiepointResultT& GetResult() const { return m_oResult; }

private:
    std::optional<MLK::DirectionT> GetDirection() const;
    void BorrowSettings();
    void Evaluate();
    void ReturnToStartDirection();
    void Finish();

    bool ContinueMeas(MeasResultT, MeasItemT done, MeasItemT next) override;
    void OnTargetPointMeasFinished(MeasResultT) override;

    MachinePcC& m_oPc;
    bool m_bRunning = false;
    bool m_bMeasured = false;
    TolerancesT m_oTolerances;
    DoneT m_fnDone;
    TiepointResultT m_oResult;
    std::optional<MLK::DirectionT> m_oStart;
    CCF::LoanC m_oLoan;
    std::optional<GUI::HourGlasC> m_oHourGlass;
    TiepointCheckErrorHandlerC m_oErrorHandler;

    // Lets the measuring sequence end before the telescope turns back
    MLK::ActionTimerC m_oReturnTimer{[this] { ReturnToStartDirection(); }};
    OBS::ObserverC m_oReturnObserver{&TiepointCheckC::Finish, this};
};
} // namespace DVK
