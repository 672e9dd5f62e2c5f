#pragma once

#include "Appframe/Settings/AppConfig.h"
#include "Common/MessageLink/SearchWindow.h"

namespace DVK {
SDI::VersionInfoC GetVersion();

// Of the tie-point check; metres and radians
struct TolerancesT {
    double position = 0.01;
    double height = 0.01;
    double hz = 0.01 * MLK::GON;
};

struct SettingsT {
    bool startWithBeginPanel = true;

    // A prism so near to a point of the control job is not the machine's; metres
    double wrongPrismRadius = 0.1;

    // The machine PC may send settings, windows and files. On again with each load
    bool remoteConfigAllowed = true;

    bool autoRestart = false;
    bool controlMeasKey = false;
    bool machineConfigKey = false;
    bool prismSelectKey = false;
    double maxDistance = 250;

    // Minutes
    double compTimeout = 1;

    TolerancesT tieTolerances;
};

// In an archive of their own
struct ExtendedSettingsT {
    // Only kept and shown
    bool extendedSwitch = false;

    bool writeLogFile = false;
    bool thinning = false;

    // Seconds
    unsigned short lossOfLockDelay = 0;

    bool subPixelMode = false;
    bool predictionOn = false;
    unsigned short predictionSamples = 20;
    unsigned short predictionOrder = 2;
};

// Its subject notifies when the extended settings have been loaded or stored.
class ConfigModelC : public ABL::AppConfigModelC, public SettingsT, public ExtendedSettingsT {
public:
    ConfigModelC();

    bool LoadConfigData() override;
    bool StoreExtendedConfig();

private:
    void SetDefaults() override { static_cast<SettingsT&>(*this) = {}; }
    void SetFixedDefaults() override { remoteConfigAllowed = true; }
    void Fields(ABL::FieldsC&) override;
    void ExchangeExtended(CPI::ArchiveC&, ABL::FieldsC::DirectionT);
};
} // namespace DVK
