#pragma once

#include "Baselink/Loan.h"
#include "Common/StationBase/CheckAdjust/CalibrationMeas.h"
#include "Common/StationBase/CheckAdjust/Pages.h"
#include "Common/StationBase/MeasCtrl/Measurement.h"
#include "Screenkit/Controller.h"

namespace WBL {
// One run of a procedure: sets of two faces, their accuracy, the results. Closes with CONT when these were accepted.
// Meanwhile the compensator is on.
class CheckAndAdjustProcedureControllerC : public GUI::ControllerC, public MeasurementC {
public:
    CheckAndAdjustProcedureControllerC(AdjustModeT, CheckAndAdjustModelC&);

    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;

    // The change of face has ended.
    void OnActiveControllerClosed(long id, long code) override;

private:
    using StepT = CheckAndAdjustMeasureDlgC::StepT;

    void BorrowCompensator();

    // In place of the page that shows; the live readings stop.
    void ShowPage(std::unique_ptr<GUI::BaseDialogC>);
    void ShowMeasurePage(StepT);
    void ShowAccuracy();
    void ShowResults();

    void BeginSet();
    void OnFirstFace();
    void OnSecondFace();
    bool CheckSight() const;
    bool IsDone(CalibrationMeasT);
    void EvaluateSet();
    void FinishDetermination();

    const ProcedureT& m_oProcedure;
    CheckAndAdjustModelC& m_oModel;
    DeterminationC m_oDetermination;
    CCF::LoanC m_oLoan;
};
} // namespace WBL
