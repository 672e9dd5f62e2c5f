#pragma once

#include "Applications/WMX/Dravik/Messages.h"
#include "Jobstore/Fwd.h"
#include "Obsrecords/Position.h"

// What machine guidance reads of the setup and of the jobs.
namespace DVK {
// Makes the job "MA Meas" the measurement job, creating it where there is none; a program below keeps its own. False:
// the user was told
bool UseMeasJob();

// MID_D_SetupResults or MID_V_SetupResults; MID_E_InstrumentError when they cannot be read
ComProtocolC PackSetupResults(const decltype(MID_D_SetupResults)&);

// In plan, to a point of the control job
bool IsNearTechnicalPoint(const SDI::PositionC&, double radius);

// A point of the control job by which the setup is checked
struct TiePointT {
    enum class KindT { None = 0, FromSetup = 1, Chosen = 2 };
    KindT kind = KindT::None;
    ODM::DbTechnicalPointRefC point{};

    // With which the setup has measured it
    double reflectorHeight = 0;
    double reflectorConstant = 0;

    // Empty without a point
    StringC GetId() const;
};

// The backsight or first target of the setup where the control job has it, else that job's first point
TiePointT InitTiePoint();
} // namespace DVK
