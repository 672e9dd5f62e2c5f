#pragma once

#include "Screenkit/Controller.h"

namespace WBL {
class SetupModelC;
}

namespace WBL {
// Writes the setup in force into the measurement job, closes with 3; see RunMeasJobUpdate
class MeasJobUpdateControllerC : public GUI::ControllerC {
public:
    explicit MeasJobUpdateControllerC(SetupModelC* = nullptr);

    void OnControllerActivated() override;

    // Of the job's current setup; false: none, or a database error
    static bool UpdateInstrumentHeight(float height);
};

// As a step of the application in front. False: it runs already, or the firmware stops
bool RunMeasJobUpdate();

// Remote sensor: takes its setup into the job
bool SyncSetupAfterSensorConnection();
} // namespace WBL
