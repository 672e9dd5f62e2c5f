#pragma once

#include "Appframe/Measuring/SensorManager.h"

namespace WBL {
class SensorManagerC;
}

namespace WBL {
// The first one also brings the job's records up to date
class SensorManagerC : public ABL::SensorManagerC {
public:
    void Activate();
};
} // namespace WBL
