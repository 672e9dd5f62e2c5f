#include "Applications/WMX/SurveyXSection/Config.h"

#include "Appframe/Settings/DisplayMask.h"
#include "Registry/Texts.h"
#include "Registry/Texts12100.h"
#include "Screenkit/Lines.h"
#include "Unitswap/Unit.h"

namespace SXS {
namespace {
namespace T = TXT12100;
using GUI::Choice;

constexpr long ATTRIBUTES = 20;

class SxsGeneralPageDialogC : public GUI::StandardDialogC {
    enum LineIdT : long { ID_Method = 1, ID_Direction, ID_Attribute, ID_Distance, ID_Mask };

public:
    explicit SxsGeneralPageDialogC(SxsConfigModelC& config) : StandardDialogC(APPLICATION)
    {
        SetHelpTok(T::SettingsHelp);
        AddChoice(*this, ID_Method, T::Method, &config.m_eMethod,
                  {Choice(T::ZigZag, SxsMethodT::ZigZag), Choice(T::SameDirection, SxsMethodT::SameDirection)});
        AddChoice(*this, ID_Direction, T::Direction, &config.m_eDirection,
                  {Choice(T::Forward, SxsDirectionT::Forward), Choice(T::Backward, SxsDirectionT::Backward)});
        InsertEmptyLine();
        AddAttributeLine(config);
        AddChoice(*this, ID_Distance, T::ShowDistance, &config.m_bShowDistance, {{TXT::No, false}, {TXT::Yes, true}});
        InsertEmptyLine();
        AddLine(*this, std::make_unique<ABL::DisplayMaskCtrlC>(&config), ID_Mask);
    }

private:
    // "None" and the attributes by number, as the user counts them
    void AddAttributeLine(SettingsT& settings)
    {
        const auto get = [&settings] { return settings.m_bShowAttribute ? settings.m_ucAttribute + 1L : 0L; };
        const auto set = [&settings](long number) {
            settings.m_bShowAttribute = number > 0;
            if (number > 0)
                settings.m_ucAttribute = static_cast<unsigned char>(number - 1);
        };
        auto& choice =
            *AddChoice(*this, ID_Attribute, T::Attribute, {get, set}, {{T::NoAttribute, 0}})->GetComboBoxInputCtrl();
        for (long number = 1; number <= ATTRIBUTES; ++number)
            choice.AddItemStr(std::to_wstring(number), number);
    }
};
} // namespace

SDI::VersionInfoC GetVersion()
{
    return SDI::VersionInfoC::Build(1, 0, 0, 0, 0);
}

SxsConfigModelC::SxsConfigModelC()
{
    SetApplicationNumber(APPLICATION);
    SetConfigKey(0);
    SetConfigVersionNumber(0);
    SetAppName(T::ApplicationName);
    SetAppVersion(GetVersion());
    SetAppVersionDate(Unit::GetMjd(2008, 1, 1, 0, 0, 0));
}

void SxsConfigModelC::Fields(ABL::FieldsC& field)
{
    field.DisplayMask();
    field(m_eMethod, {.min = 1, .max = 2});
    field(m_eDirection, {.min = 1, .max = 2});
    field(m_bShowAttribute);
    field(m_ucAttribute, {.max = ATTRIBUTES - 1});
    field.As<unsigned char>(m_bShowDistance, {.max = 1});
}

SxsConfigControllerC::SxsConfigControllerC(SxsConfigModelC& config)
{
    SetModel(&config);
    SetTxtApplicationId(APPLICATION);
    SetTitleTok(T::SettingsTitle);
    AddPage(std::make_unique<SxsGeneralPageDialogC>(config), APPLICATION, T::SettingsTab);
}
} // namespace SXS
