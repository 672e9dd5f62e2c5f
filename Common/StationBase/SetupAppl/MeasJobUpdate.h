#pragma once

#include "Screenkit/Controller.h"

namespace WBL {
class SetupModelC;
}

namespace WBL {
// Writes the setup in force into the measurement job, closes with 3; run with type 965
class MeasJobUpdateControllerC : public GUI::ControllerC {
public:
    explicit MeasJobUpdateControllerC(SetupModelC* = nullptr);

    void OnControllerActivated() override;

    // Of the job's current setup; false: none, or a database error
    static bool UpdateInstrumentHeight(float height);
};

// Remote sensor: takes its setup into the job
bool SyncSetupAfterSensorConnection();
} // namespace WBL
