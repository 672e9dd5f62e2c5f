#pragma once

#include "Applications/WMX/VeltrakRail/Track.h"
#include "Common/Veltrak/Settings/ConfigModels.h"

namespace VKR {
// The road's settings and the track's
class ConfigModelC : public VK::RoadConfigModelC, public RailSettingsT {
public:
    static constexpr double MIN_WIDTH = 0.01, MAX_WIDTH = 100, MAX_PENDULUM = 9999.99999;

    ConfigModelC();
    void AnnounceChanges() override;

private:
    void SetDefaults() override;
    void SetFixedDefaults() override;
    void Fields(ABL::FieldsC&) override;

    RailSettingsT m_oAnnounced;
};

ConfigModelC& GetSettings();
} // namespace VKR
