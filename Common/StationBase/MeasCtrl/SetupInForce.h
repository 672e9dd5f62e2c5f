#pragma once

#include "Jobstore/Fwd.h"
#include "NimboCore/Sensor/Config.h"

namespace WBL {
WPI::InstrumentSetupC GetSetupInForce();

// Station and orientation; not the names of their points
bool IsInForce(const WPI::InstrumentSetupC&);

// Every new setup goes into force through this; false for null
bool ActivateRemoteWmxIntrumentSetup(WPI::InstrumentSetupC*);

// The setup in force, and its record in the job, which new measurements refer to; null: none yet
struct InForceT {
    static InForceT Read();

    // Only what differs
    void Restore();

    // With the names of its points
    bool operator==(const InForceT&) const;

    WPI::InstrumentSetupC setup;
    ODM::DbWMXInstrumentSetupRefC record;
};
} // namespace WBL
