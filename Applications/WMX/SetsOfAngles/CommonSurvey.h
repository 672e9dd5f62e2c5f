#pragma once

#include "Applications/WMX/SetsOfAngles/Screens.h"
#include "Baselink/Loan.h"
#include "Common/StationBase/MeasCtrl/MeasuringController.h"
#include "Screenkit/Locks.h"

namespace SOA {
// Walks the steps of the run: turns to each target, measures it by key or by itself, checks and stores it.
class CommonSurveyControllerC : public WBL::MeasuringControllerC {
protected:
    explicit CommonSurveyControllerC(SetsModelC&);

    // The run has no step.
    virtual void CompleteSet() = 0;

    // ESC. False: the screen stays
    virtual bool CheckClose() = 0;

    // A step begins; and its measurement has failed in that item of the sequence
    virtual void OnStep() {}
    virtual void OnMeasFailed(MeasItemT) {}

    // To the step that the run stands on, once the present handler has ended; so the call stack never grows.
    void GoToNextStep();

    // Ends what is measured or about to begin.
    void Stop();

    // POSIT. What is being measured is stored first
    void PositionAgain();

    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    void ShowReadyKeys() override;
    void PrepareMeasurement() override;
    void OnSuspend() override;
    void OnResume() override;

    // Only while there is a step
    const TargetT& GetTarget() const { return m_oRun.GetTargets().at(m_oRun.GetStep().value().target); }

    SetsModelC& m_oModel;
    RunC& m_oRun;

private:
    void BeginStep();
    void ShowTarget();
    void TurnToTarget();
    void ShowHint() const;
    void ApplyTargetConfig();
    bool IsReadyToMeasure();
    bool CheckReading() const;
    bool CheckTolerances() const;

    bool ConfirmClose(bool byUser) override;
    void OnF1Pressed() override;
    void OnF3Pressed() override;
    void OnSHF6Pressed() override;
    bool Store() override;
    bool ContinueMeas(MeasResultT, MeasItemT done, MeasItemT next) override;
    void OnTargetPointMeasFinished(MeasResultT) override;
    void RefreshApplicationData() override { DrawTargets(*GetMapDialog(), m_oRun); }
    void GetApplicationDataExtent(GMP::EnvelopeC&) override;
    void OnMapSHF4Pressed() override { GetMapDialog()->Fit(); }

    // The run stays one record over a new setup.
    void OnWMXInstrumentSetupChanged() override {}

    CCF::LoanC m_oLoan;

    // The directions of a set have one orientation.
    std::optional<GUI::LockSetupCmdExecuteC> m_oSetupLock;
    bool m_bTimeAndDateView = false;
    bool m_bStepWaits = false;

    // The running sequence only turns.
    bool m_bOnlyTurns = false;

    // What the telescope was turned to last, with the target's id. The user has aimed at it since: when the same step
    // begins anew, the telescope stays.
    std::optional<std::pair<MeasStepT, StringC>> m_oTurnedTo;

    OBS::SubjectC m_oStepSubject;
    OBS::ObserverC m_oStepObserver{&CommonSurveyControllerC::BeginStep, this};
};
} // namespace SOA
