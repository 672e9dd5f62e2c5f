#pragma once

#include "Jobstore/Fwd.h"
#include "Screenkit/Controller.h"

namespace ABL {
struct FormerSetupT;
}

namespace WPI {
class InstrumentSetupC;
}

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

// The setup before this one was on the same station with another instrument height, which its points keep.
bool HasPointsWithFormerHeight();

// As a step of the application in front. False: it runs already, or the firmware stops
bool RunMeasJobUpdate();

// What a correction changes in the record of a setup: its place, its direction and the ids of its points. False: there
// is no such record
bool TakeCorrected(WPI::InstrumentSetupC&, const ODM::DbWMXInstrumentSetupRefC& record);

// A record of the job has changed. The setup in force follows when it is the one of the record; false: not while
// directions are measured that need one orientation
bool FollowJobSetup(const ODM::DbWMXInstrumentSetupRefC&, const ABL::FormerSetupT&);

// Remote sensor: takes its setup into the job
bool SyncSetupAfterSensorConnection();
} // namespace WBL
