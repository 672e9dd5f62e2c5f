#pragma once

namespace WPI {
class InstrumentSetupC;
}

namespace WBL {
WPI::InstrumentSetupC GetSetupInForce();

// Every new setup goes into force through this; false for null
bool ActivateRemoteWmxIntrumentSetup(WPI::InstrumentSetupC*);
} // namespace WBL
