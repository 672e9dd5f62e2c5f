#pragma once

#include "Screenkit/TabbedController.h"

namespace WBL {
class SetupModelC;

// The residuals of every target, and what it is used for. Closes with EC_KEY_CALC or EC_KEY_SURV
class AdditionalInfoTabbedControllerC : public GUI::TabbedControllerC {
public:
    explicit AdditionalInfoTabbedControllerC(SetupModelC*);
};

// False: the user was told that the setup takes no more targets
bool CheckRoomForTarget(const SetupModelC&);
} // namespace WBL
