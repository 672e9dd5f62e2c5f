#pragma once

namespace WPI {
class InstrumentSetupC;
}

namespace WBL {
WPI::InstrumentSetupC GetSetupInForce();

// Station and orientation; not the names of their points
bool IsInForce(const WPI::InstrumentSetupC&);

// Every new setup goes into force through this; false for null
bool ActivateRemoteWmxIntrumentSetup(WPI::InstrumentSetupC*);
} // namespace WBL
