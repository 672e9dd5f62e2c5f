#pragma once

#include "Sensorik/Nimbo/SimulatedTmc.h"

namespace SEN {

// Automation and motors: search, fine adjustment, turning, lock. Turning takes its time and leaves the simulated
// direction to the caller; only velocity control moves it.
class SimulatedAutC : public AutI, public MotI {
public:
    SimulatedAutC(InstrumentT&, SimulatedTmcC&);

    void Stop();

    // AutI
    RetCodeT getRetCode() override { return RC_OK; }
    bool spotDetected() override;
    RetCodeT abortJob() override;
    RetCodeT setUserSpiral(const AUT_SEARCH_SPIRAL&) override { return RC_OK; }
    RetCodeT setSearchArea(const AUT_SEARCH_AREA&) override;
    RetCodeT ZS_setRange(int32_t lMin, int32_t lMax) override;
    RetCodeT ZS_enableRange(bool) override;
    RetCodeT setLockStatus(ON_OFF_TYPE) override;
    RetCodeT setQTKStatus(ON_OFF_TYPE) override { return RC_OK; }
    RetCodeT fineAdjust() override;
    RetCodeT fineAdjust(double, double) override { return fineAdjust(); }
    RetCodeT fineAdjust(double, double, int32_t) override { return fineAdjust(); }
    RetCodeT fineAdjust(double, double, TMC_MEASURE_PRG, TMC_INCLINE_PRG, int32_t) override { return fineAdjust(); }
    RetCodeT callServiceCommand(const std::string&, std::string&) override { return CPI::RC_NOT_AVAILABLE; }
    RetCodeT search_QTK(uint16_t) override { return Search(QTK_SEARCHING, false); }
    RetCodeT search_QTK_lostLock() override { return Search(QTK_SEARCHING, false); }
    RetCodeT search_ZS_window() override { return Search(FAST_SEARCHING, true); }
    RetCodeT search_ZS_lostLock(uint16_t) override { return Search(FAST_SEARCHING, false); }
    RetCodeT search_ZS_next(bool) override { return Search(FAST_SEARCHING, false); }
    RetCodeT changeFace(bool) override;
    RetCodeT randomPositioningTest() override;
    RetCodeT makePositioning(double dHz, double dV) override;
    RetCodeT lockIn() override;
    RetCodeT lockOut() override;
    RetCodeT setDetents(const AUT_DETENT&, const AUT_DETENT&, const AUT_DETENT&, const AUT_DETENT&) override
    {
        return RC_OK;
    }
    void connect(SyncI*) override {}
    BSS::TSK::SubjectC* getAutEventSubject() override { return &m_oEventSubject; }

    // MotI
    bool isMotorized() override { return m_oInstrument.oDevices.bMotors; }
    RetCodeT setVelocity(double dHz, double dV) override;
    RetCodeT stopVelocityControl() override;
    RetCodeT setPredictionDuration(uint8_t uiSeconds) override;
    RetCodeT doRunIn() override { return CPI::RC_NOT_AVAILABLE; }
    RetCodeT setLimitedSpeed(uint8_t) override { return RC_OK; }
    RetCodeT getGearVersion(MOT_GEAR&) override;

private:
    // As the firmware core numbers them.
    enum StateT : uint16_t {
        LOCKED_IN = 0,
        PREDICTION = 1,
        QTK_SEARCHING = 2,
        READY = 3,
        RELOCKING = 4,
        FAST_SEARCHING = 5
    };

    void SetState(StateT);
    RetCodeT Search(StateT, bool bInWorkingArea);
    RetCodeT Turn(JobsC::TurnC&, double dHz, double dV);
    bool IsInWorkingArea(const TargetT&);
    void OnLock();
    void OnVelocity();

    InstrumentT& m_oInstrument;
    SimulatedTmcC& m_oTmc;
    std::mutex m_oMutex; // guards everything below but the subject and timers
    AUT_SEARCH_AREA m_oArea{};
    int32_t m_lMinRange = 0, m_lMaxRange = 0;
    bool m_bRangeOn = false;
    StateT m_eState = READY;
    uint8_t m_uiPrediction = 3;
    std::chrono::steady_clock::time_point m_oLostSince;
    double m_dHz = 0, m_dV = 0, m_dSpeedHz = 0, m_dSpeedV = 0;

    BSS::TSK::SubjectC m_oEventSubject;
    BSS::TSK::TimeServiceRequestC m_oLockTimer, m_oVelocityTimer;
};

} // namespace SEN
