#pragma once

#include "Appframe/Settings/AppConfig.h"
#include "Numerix/SetOrder.h"
#include "Screenkit/Controls/ComboLine.h"

#include <array>

namespace SOA {
// Which messages are shown while the sets are measured
enum class StopForT : short { All = 0, Tolerances = 1, Never = 2 };

enum class TimeOutT : short { None = 0, Seconds1 = 1, Seconds5 = 2, Seconds10 = 3, Seconds60 = 4 };

// After a failed measurement the target is left missing, tried twice more first, or waits for the user.
enum class RetryT : short { None = 0, Automatic = 1, Manual = 2 };

// What cannot be changed once there are targets
struct RunSettingsT {
    MAT::SetOrderT m_eOrder = MAT::SetOrderT::Alternating;
    bool m_bCheckTolerances = true;

    // By QuantityT; the angles are 0.005 gon
    std::array<double, 3> m_adTolerances{7.853981633974484e-05, 7.853981633974484e-05, 0.01};
};

struct SettingsT : RunSettingsT {
    StopForT m_eStopFor = StopForT::All;
    TimeOutT m_eTimeOut = TimeOutT::None;
    RetryT m_eRetry = RetryT::None;
    bool m_bMonitoring = false;

    // Days
    double m_dInterval = 1.0 / 24;
};

// Days: one second, 182 hours
inline constexpr double MIN_INTERVAL = 1.0 / 86400;
inline constexpr double MAX_INTERVAL = 182.0 / 24;

SDI::VersionInfoC GetVersion();

class ConfigModelC : public ABL::AppConfigModelC, public SettingsT {
public:
    ConfigModelC();

private:
    void SetDefaults() override { static_cast<SettingsT&>(*this) = {}; }
    void SetFixedDefaults() override;
    void Fields(ABL::FieldsC&) override;
};

// The lines "Stop For" and "Time-out", of which the second follows the first
class StopForLinesC {
public:
    void AddTo(GUI::StandardDialogC&, ConfigModelC&, long firstId);
    void Follow();

    // A line that is switched off stores nothing.
    void Store(ConfigModelC&) const;

private:
    GUI::ComboLineCtrlC* m_poStopFor = nullptr;
    GUI::ComboLineCtrlC* m_poTimeOut = nullptr;
    OBS::ObserverC m_oObserver{&StopForLinesC::Follow, this};
};
} // namespace SOA
