#include "Appframe/Shell/PlugIn.h"
#include "Applications/Common/LandXmlExport/LxmlConverter.h"
#include "Common/Converters/BaseConfig.h"
#include "Common/Converters/BaseController.h"
#include "Registry/Commands.h"
#include "Registry/Messages14052.h"
#include "Registry/Texts14052.h"

namespace EXP {
namespace {
namespace M = MSG14052;
namespace T = TXT14052;
using L = GUI::ComboLineCtrlC;

constexpr unsigned long LANDXML_EXPORT = CMD::LandXmlExport;

class LxmlConfigModelC : public ABL::AppConfigModelC, public LxmlSettingsT {
public:
    LxmlConfigModelC()
    {
        constexpr unsigned long KEY = 2;
        Identify(*this, LANDXML_EXPORT, KEY);
    }

private:
    void SetDefaults() override { static_cast<LxmlSettingsT&>(*this) = {}; }

    void Fields(ABL::FieldsC& field) override
    {
        BaseFields(field, *this);
        field.As<short>(m_bHeights);
        field.As<short>(m_eVersion, {.min = 0, .max = 2});
    }
};

class LxmlConfigControllerC : public BaseConfigControllerC {
public:
    explicit LxmlConfigControllerC(LxmlConfigModelC& config) : BaseConfigControllerC(config)
    {
        auto& content = AddContentPage(T::ExportPage, config);
        const auto add = [&](unsigned short label, unsigned long bit) {
            return AddLine(content, GetBitLine(label, config.m_ulContent, bit));
        };
        add(T::Points, config.Points)->SetCtrlState(L::CS_ReadOnly);
        add(T::Lines, config.Lines);
        add(T::Areas, config.Areas);
        add(T::Observations, config.Survey);
        add(T::GnssObservations, config.GnssSurvey);
        add(T::Codes, config.Codes);
        add(T::FreeCodes, config.FreeCodes);

        enum LineIdT : long { ID_Heights = 1, ID_Version };
        auto& format = AddLinesPage(T::LandXmlPage);
        AddLine(format, {.id = ID_Heights,
                         .kind = L::IC_ComboBox,
                         .label = T::Dimension,
                         .value = &config.m_bHeights,
                         .choices = {{T::Plan, false}, {T::Space, true}}});
        auto* const versions = AddLine(
            format, {.id = ID_Version, .kind = L::IC_ComboBox, .label = T::Version, .value = &config.m_eVersion});
        for (const auto* const version : {L"1.0", L"1.1", L"1.2"})
            versions->GetComboBoxInputCtrl()->AddItemStr(version);
    }
};

class LxmlControllerC : public BaseControllerC {
public:
    LxmlControllerC()
        : BaseControllerC({.run = {LANDXML_EXPORT, T::Title, T::Job, T::Progress, T::CardInUse, M::NotWritten,
                                   M::NoSpace, M::AskStop},
                           .fileName = T::FileName,
                           .askOverwrite = M::AskOverwrite,
                           .exported = M::Exported,
                           .extension = L"xml"})
    {
        m_poConfig->LoadConfigData();
    }

private:
    std::unique_ptr<GUI::ControllerC> CreateConfigController() override
    {
        return std::make_unique<LxmlConfigControllerC>(*m_poConfig);
    }

    std::unique_ptr<BaseConverterC> CreateConverter(ODM::DbDatabaseC& job, RunC& run) override
    {
        const auto& user = *GUI::ConfigC::Instance();
        const LxmlUnitsC units(user.GetUnitDistance(), user.GetUnitAngle(), user.GetUnitPressure());
        return std::make_unique<LxmlConverterC>(job, *m_poConfig, units, GUI::EditTimeCtrlC::GetActualTime(), run);
    }

    const UTL::RefPtrC<LxmlConfigModelC> m_poConfig = UTL::MakeRef<LxmlConfigModelC>();
};

ABL::PlugInC<BaseApplicationC<LxmlControllerC, LANDXML_EXPORT, T::Caption>, LANDXML_EXPORT> s_oPlugIn(GetVersion());
} // namespace
} // namespace EXP

extern "C" unsigned long Start14052(int a, int b)
{
    return EXP::s_oPlugIn.Start(a, b);
}
