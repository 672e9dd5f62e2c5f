#pragma once

// For callers outside this tree. Here each file includes only what it uses.
#include "Common/StationBase/Config/RemoteControlMode.h"
#include "Common/StationBase/MeasCtrl/Aiming.h"
#include "Common/StationBase/MeasCtrl/MeasErrorHandler.h"
#include "Common/StationBase/MeasCtrl/QZFOutput.h"
#include "Common/StationBase/MeasCtrl/SensorState.h"
#include "Common/StationBase/MeasCtrl/SetupInForce.h"
#include "Common/StationBase/SetupAppl/SetupHelper.h"
#include "Common/StationBase/SystemTime.h"
