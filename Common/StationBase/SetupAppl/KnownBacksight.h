#pragma once

#include "Common/StationBase/SetupAppl/BacksightSetup.h"

namespace WBL {
// Orients the instrument on its known station by a second known point, and checks distance and height to it
class KnownBacksightTabbedControllerC : public BacksightSetupC {
public:
    explicit KnownBacksightTabbedControllerC(SetupModelC*);

private:
    bool ConfirmMeasurement() override;
    bool Store(const BacksightRecordsT&) override;
};
} // namespace WBL
