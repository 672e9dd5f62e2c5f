#pragma once

#include "Appframe/Settings/AppConfig.h"
#include "Applications/Common/DXFImport/Settings.h"
#include "Registry/Commands.h"

namespace DXF {
inline constexpr unsigned long APPLICATION = CMD::DxfImport;

class DxfConfigModelC : public ABL::AppConfigModelC, public SettingsT {
public:
    DxfConfigModelC();

private:
    void SetDefaults() override { static_cast<SettingsT&>(*this) = {}; }
    void Fields(ABL::FieldsC&) override;
    void SetFixedDefaults() override;
};

class DxfConfigControllerC : public ABL::AppConfigControllerC {
public:
    explicit DxfConfigControllerC(DxfConfigModelC&);

private:
    void OnSHF5Pressed() override;
};
} // namespace DXF
