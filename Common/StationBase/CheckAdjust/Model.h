#pragma once

#include "Baselink/Time.h"
#include "Common/StationBase/CheckAdjust/Config.h"
#include "Common/StationBase/MeasCtrl/SurveyModel.h"
#include "NimboCore/Sensor/Sensor.h"

namespace WBL {
inline bool HasTargetRecognition()
{
    return WPI::Sensor()->IsDeviceAvailable(NSC::DEV_TARGET_RECOGNITION);
}

inline BSS::TIM::ModJulC GetLocalTime()
{
    BSS::TIM::ModJulC now;
    now.setFromLocalTime();
    return now;
}

// What outlasts a procedure: the live readings and the user's choices. The sets are in the procedure's DeterminationC.
class CheckAndAdjustModelC : public SurveyModelC {
public:
    CheckAndAdjustModelC() { m_poConfig->LoadConfigData(); }

    CheckAndAdjustConfigModelC& GetConfigModel() const { return *m_poConfig; }

    // The combined procedure also determines the errors of target recognition.
    bool m_bQtkAdjust = HasTargetRecognition();

private:
    const UTL::RefPtrC<CheckAndAdjustConfigModelC> m_poConfig{new CheckAndAdjustConfigModelC};
};
} // namespace WBL
