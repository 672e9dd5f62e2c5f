#pragma once

#include "Applications/Common/DxfExport/DxfConverter.h"
#include "Common/Converters/BaseConfig.h"
#include "Registry/Commands.h"

namespace EXP {
inline constexpr unsigned long DXF_EXPORT = CMD::DxfExport;

class DxfConfigModelC : public ABL::AppConfigModelC, public DxfSettingsT {
public:
    DxfConfigModelC();

private:
    void SetDefaults() override;
    void Fields(ABL::FieldsC&) override;
};

// Three pages: what is exported, how it is drawn, the labels
class DxfConfigControllerC : public BaseConfigControllerC {
public:
    explicit DxfConfigControllerC(DxfConfigModelC&);

private:
    void AddDrawingPage(DxfConfigModelC&);
    void OnActiveControllerClosed(long id, long code) override;

    GUI::BaseDialogC* m_poLabels;
};
} // namespace EXP
