#pragma once

#include "Sensorik/Common/SensorI.h"

namespace SEN {

// How long the simulated instrument takes, milliseconds; tests pass zeros.
struct SimTimingT {
    int iAngleCycle = 200;
    int iDistStandard = 1000;
    int iDistFast = 500;
    int iDistPrecise = 1500;
    int iDistContinuous = 100; // the shortest interval of automatic points
    int iDistAveraged = 500;
    int iFineAdjust = 500;
    int iSearch = 1500;
    int iChangeFace = 2000;
    int iPositStart = 300;
    int iEdmTest = 500;
    double dTurnSpeed = 0.785; // rad/s

    // What is waited for takes so many times less. The rates of angles and of tracking stay.
    SimTimingT AtPace(int iPace) const;
};

// An instrument without hardware: it answers from the simulator's settings, which hold where the telescope points and
// what it meets there (Sensorik/Nimbo/Settings.h).
class SimulatedSensorC : public SensorI {
public:
    explicit SimulatedSensorC(const SimTimingT& = {});
    ~SimulatedSensorC() override;

    std::uint16_t getId() const override { return 1; }
    TmcI& getTmc() override;
    EdmI& getEdm() override;
    AngI& getAng() override;
    AtaI& getAta() override;
    MotI& getMot() override;
    AutI& getAut() override;
    CentralServicesI& getCentralServices() override;
    BSS::TSK::SubjectC* getConnectionSubject() override;

    RetCodeT start(BSS::TSK::StartModeT) override;
    RetCodeT stop(BSS::TSK::StopModeT) override;

private:
    struct PartsT;
    std::unique_ptr<PartsT> m_poParts;
};

} // namespace SEN
