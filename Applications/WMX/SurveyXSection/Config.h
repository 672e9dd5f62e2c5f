#pragma once

#include "Appframe/Settings/AppConfig.h"
#include "Registry/Commands.h"

namespace SXS {
inline constexpr unsigned long APPLICATION = CMD::CrossSectionSurvey;
SDI::VersionInfoC GetVersion();

// How the next section runs: the other way, or from where the last one began
enum class SxsMethodT : unsigned char { ZigZag = 1, SameDirection = 2 };

// Where the first section begins: at the first element of the template, or at the last
enum class SxsDirectionT : unsigned char { Forward = 1, Backward = 2 };

// What is kept in the configuration set, beside the display mask
struct SettingsT {
    SxsMethodT m_eMethod = SxsMethodT::ZigZag;
    SxsDirectionT m_eDirection = SxsDirectionT::Forward;
    bool m_bShowAttribute = true;

    // The attribute of the codes that templates give a value, 0 to 19. It stays while none is shown.
    unsigned char m_ucAttribute = 0;

    // From the point measured to the last one on the same element
    bool m_bShowDistance = true;
};

class SxsConfigModelC : public ABL::AppConfigModelC, public SettingsT {
public:
    SxsConfigModelC();

private:
    void SetDefaults() override { static_cast<SettingsT&>(*this) = {}; }
    void Fields(ABL::FieldsC&) override;
};

class SxsConfigControllerC : public ABL::AppConfigControllerC {
public:
    explicit SxsConfigControllerC(SxsConfigModelC&);
};
} // namespace SXS
