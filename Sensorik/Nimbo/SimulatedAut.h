#pragma once

#include "Sensorik/Nimbo/Field/Scene.h"
#include "Sensorik/Nimbo/SimulatedTmc.h"

namespace SEN {

// Automation and motors: search, fine adjustment, turning, lock. A turn to a given direction takes its time and leaves
// the simulated direction to the caller; search, fine adjustment, lock and velocity control move it themselves.
class SimulatedAutC : public AutI, public MotI {
public:
    SimulatedAutC(InstrumentT&, SimulatedTmcC&);

    void Stop();

    // AutI
    RetCodeT getRetCode() override { return RC_OK; }
    bool spotDetected() override;
    RetCodeT abortJob() override;
    RetCodeT setUserSpiral(const AUT_SEARCH_SPIRAL&) override;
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
    RetCodeT search_QTK(uint16_t) override { return Search(AROUND_SIGHT); }
    RetCodeT search_QTK_lostLock() override { return Search(AROUND_SIGHT); }
    RetCodeT search_ZS_window() override { return Search(IN_AREA); }
    RetCodeT search_ZS_lostLock(uint16_t) override { return Search(NEAREST); }
    RetCodeT search_ZS_next(bool bClockwise) override { return Search(bClockwise ? CLOCKWISE : ANTICLOCKWISE); }
    RetCodeT changeFace(bool) override;
    RetCodeT randomPositioningTest() override;
    RetCodeT makePositioning(double dHz, double dV) override;
    RetCodeT lockIn() override;
    RetCodeT lockOut() override;
    RetCodeT setDetents(const AUT_DETENT& oHz1, const AUT_DETENT& oHz2, const AUT_DETENT& oV1,
                        const AUT_DETENT& oV2) override;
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

    enum SearchT { AROUND_SIGHT, IN_AREA, NEAREST, CLOCKWISE, ANTICLOCKWISE };

    void SetState(StateT, const std::string& strFollowed = {});
    RetCodeT Search(SearchT);
    RetCodeT Turn(JobsC::TurnC&, DirectionT);
    bool IsAllowed(DirectionT);
    void OnLock();
    void OnVelocity();

    // Under the mutex
    bool ChangeState(StateT, const std::string& strFollowed);
    bool Find(SearchT, const std::string& strBegunOn);
    const PrismT* FindInField(SearchT, const FieldT&, DirectionT oSight, const PrismT* poBegunOn);
    const PrismT* FindInArea(const FieldT&, DirectionT oSight, const PrismT* poBegunOn);
    SearchWindowT GetWorkingArea() const;
    bool IsWithinLimits(DirectionT) const;

    InstrumentT& m_oInstrument;
    SimulatedTmcC& m_oTmc;
    std::mutex m_oMutex; // guards everything below but the subject and timers
    AUT_SEARCH_SPIRAL m_oSpiral{};
    AUT_SEARCH_AREA m_oArea{};
    std::optional<SweepT> m_ooSweep; // of the last search in this area
    std::array<AUT_DETENT, 2> m_aoHzLimits{}, m_aoVLimits{};
    int32_t m_lMinRange = 0, m_lMaxRange = 0;
    bool m_bRangeOn = false;
    StateT m_eState = READY;
    uint8_t m_uiPrediction = 3;
    std::chrono::steady_clock::time_point m_oLostSince;
    std::optional<DirectionT> m_ooSeenLast; // where the followed prism of the field stood
    DirectionT m_oSteered;
    double m_dSpeedHz = 0, m_dSpeedV = 0;

    BSS::TSK::SubjectC m_oEventSubject;
    BSS::TSK::TimeServiceRequestC m_oLockTimer, m_oVelocityTimer;
};

} // namespace SEN
