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

// The search window as a new setup finds it. It turns with the circle, as its prisms do while the instrument stands.
class FormerWindowC {
public:
    FormerWindowC();

    // Once the new setup is made: the instrument has been put up again, and known points give its prisms the azimuths
    // that they had. A window that was marked meanwhile stays where it was marked.
    void KeepAzimuth() const;

private:
    WPI::InstrumentSetupC m_oSetup;
    double m_dCentre = 0;
};
} // namespace WBL
