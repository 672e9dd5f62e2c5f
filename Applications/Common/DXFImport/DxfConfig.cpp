#include "Applications/Common/DXFImport/DxfConfig.h"

#include "Baselink/Resources.h"
#include "Common/Converters/RunController.h"
#include "Registry/Texts.h"
#include "Registry/Texts14000.h"

namespace DXF {
namespace T = TXT14000;

DxfConfigModelC::DxfConfigModelC()
{
    constexpr unsigned long KEY = 1, VERSION = 3;
    EXP::Identify(*this, APPLICATION, KEY);
    SetConfigVersionNumber(VERSION);
    SetOldestConfigVersion(VERSION);
}

void DxfConfigModelC::Fields(ABL::FieldsC& field)
{
    field(m_strPointPrefix);
    field(m_strLinePrefix);
    field(m_strBlockPrefix);
    field.As<unsigned short>(m_eUnit, {.max = static_cast<int>(UnitT::Millimetre)});
    field.As<unsigned short>(m_bVertexPoints);
    field(m_dNoHeight);
    field(m_bWhiteAsBlack);
}

// An id has no room for more.
void DxfConfigModelC::SetFixedDefaults()
{
    for (auto* const prefix : {&m_strPointPrefix, &m_strLinePrefix, &m_strBlockPrefix})
        *prefix = prefix->substr(0, MAX_PREFIX);
}

DxfConfigControllerC::DxfConfigControllerC(DxfConfigModelC& config)
{
    using L = GUI::ComboLineCtrlC;
    using U = SettingsT::UnitT;
    SetModel(&config);
    SetTxtApplicationId(APPLICATION);
    SetTitleTok(T::SettingsTitle);
    SetFunctionKey(F5, {T::DEFLT, APPLICATION});
    SetFunctionKey(SHF5, {TXT::INFO});

    auto& page = *AddPage(std::make_unique<GUI::StandardDialogC>(APPLICATION), APPLICATION, T::SettingsPage);
    long id = 0;
    const auto addPrefix = [&](unsigned short label, StringC& prefix) {
        AddLine(page,
                {.id = ++id, .label = label, .value = &prefix, .maxChars = config.MAX_PREFIX, .emptyAllowed = true});
    };
    const auto addChoice = [&](unsigned short label, GUI::ValueT value, std::vector<GUI::ChoiceT> choices) {
        AddLine(page, {.id = ++id, .kind = L::IC_ComboBox, .label = label, .value = value, .choices = choices});
    };
    page.SetColonPosLong(198);
    addPrefix(T::BlockPrefix, config.m_strBlockPrefix);
    addPrefix(T::PointPrefix, config.m_strPointPrefix);
    addPrefix(T::LinePrefix, config.m_strLinePrefix);
    page.InsertEmptyLineHalf();
    addChoice(T::Units, &config.m_eUnit,
              {{T::Metre, long(U::Metre)},
               {T::IntFoot, long(U::IntFoot)},
               {T::UsFoot, long(U::UsFoot)},
               {T::Millimetre, long(U::Millimetre)}});
    addChoice(T::VertexPoints, &config.m_bVertexPoints, {{T::No, false}, {T::Yes, true}});
    addChoice(T::WhiteAsBlack, &config.m_bWhiteAsBlack, {{T::No, false}, {T::Yes, true}});
    page.InsertEmptyLineHalf();
    AddLine(page, {.id = ++id, .kind = L::IC_Float, .label = T::NoHeight, .value = &config.m_dNoHeight, .decimals = 3});
}

void DxfConfigControllerC::OnSHF5Pressed()
{
    const auto& config = *GetModelAs<DxfConfigModelC>();
    const auto& version = config.GetAppVersion();
    GUI::InfoDialogC({T::Caption, APPLICATION}, RSC::LoadTxt(APPLICATION, config.GetAppName()),
                     UTL::Format(L"V%d.%02d / ", version.getVersionNumber(), version.getRelease()) +
                         GUI::EditDateCtrlC::Date2String(config.GetAppVersionDate(), false))
        .Execute();
}
} // namespace DXF
