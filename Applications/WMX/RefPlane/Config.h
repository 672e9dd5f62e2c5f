#pragma once

#include "Appframe/Settings/AppConfig.h"
#include "Registry/Commands.h"

namespace REP {
inline constexpr unsigned long APPLICATION = CMD::ReferencePlane;
SDI::VersionInfoC GetVersion();

// Which points the view onto the plane shows
enum class DisplayT { All = 0, Slice = 1 };

// What is kept in the configuration set, beside display mask and log file
struct SettingsT {
    // Only kept
    bool m_bRedLaser = false;

    // From the plane: a definition point beyond the first is marked, a scanned point beyond the second is skipped.
    double m_dPlaneDefPntLimit = 0.3;
    double m_dScanPntLimit = 0.3;

    DisplayT m_eDisplay = DisplayT::All;
    double m_dSliceWidth = 0.3;

    bool IsOutOfPlaneLimit(double distance) const { return std::abs(distance) > m_dPlaneDefPntLimit; }
};

class ConfigModelC : public ABL::AppConfigModelC, public SettingsT {
public:
    ConfigModelC();

private:
    void SetDefaults() override { static_cast<SettingsT&>(*this) = {}; }
    void Fields(ABL::FieldsC&) override;
};

class ConfigControllerC : public ABL::AppConfigControllerC {
public:
    explicit ConfigControllerC(ConfigModelC&);
};
} // namespace REP
