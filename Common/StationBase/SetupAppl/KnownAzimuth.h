#pragma once

#include "Common/StationBase/SetupAppl/BacksightSetup.h"

namespace WBL {
// Orients the instrument by a backsight whose azimuth the user types in
class KnownAzimuthTabbedControllerC : public BacksightSetupC {
public:
    explicit KnownAzimuthTabbedControllerC(SetupModelC*);

private:
    bool ConfirmMeasurement() override;
    bool Store(const BacksightRecordsT&) override;
};
} // namespace WBL
