#pragma once

#include "Common/StationBase/MeasCtrl/MeasErrorHandler.h"

namespace DVK {
// Shows the message of each error, without keys that lead to other screens.
class StandardErrorHandlerC : public WBL::MeasErrorHandlerC {
public:
    HandlingKindT HandleMeasError(MeasErrorT, MeasErrorSourceT, unsigned long datum) override;
};

// Nothing is searched for a lost prism.
class StandbyErrorHandlerC : public StandardErrorHandlerC {
public:
    HandlingKindT HandleLossOfLockError() override { return HK_LockHandled; }
};

class TiepointCheckErrorHandlerC : public StandbyErrorHandlerC {
public:
    // False: no message is shown
    void SetInteractive(bool interactive) { m_bInteractive = interactive; }

    HandlingKindT HandleMeasError(MeasErrorT, MeasErrorSourceT, unsigned long datum) override;

private:
    bool m_bInteractive = true;
};
} // namespace DVK
