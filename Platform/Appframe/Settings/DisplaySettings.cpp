#include "Appframe/Settings/DisplaySettings.h"

#include "Baselink/Configurator.h"
#include "Baselink/Files/Archive.h"
#include "Baselink/Hardware.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Registry/Texts.h"
#include "Screenkit/DesktopTask.h"

namespace ABL {
namespace {
constexpr unsigned long KEY_Kept = 416, KEY_RemoteUnit = 417, VERSION = 1;

bool Load(CPI::ConfigSetArchiveC& archive, const CCF::ConfigSetPtrT& set)
{
    return archive.SetConfigSetProxy(set) && archive.Load() && archive.GetVersionNumber() == VERSION;
}
} // namespace

void UseDisplaySettings()
{
    DisplayT display;
    display.get();
    GUI::SubSystemC::EnableTouchScreen(display.m_bTouchScreenOn);
    CIO::BEE::CommonBeepControllerC().setBeepMode(CIO::BEE::BT_TOUCH, display.m_eScreenBeep);
}

bool IsRemoteUnitConnected()
{
    CCF::RxVersionInfoT version{};
    auto* const configurator = CCF::CommonConfiguratorC::c_poInstance;
    return configurator && configurator->getRxVersionInfo(version);
}

bool ConfLightsBeepModelC::LoadConfigData()
{
    const ConfLightsBeepModelC defaults;
    auto& display = m_oRemoteDisplay = defaults.m_oRemoteDisplay;
    m_eRemoteWarningBeeps = defaults.m_eRemoteWarningBeeps;
    m_eRemoteKeyBeeps = defaults.m_eRemoteKeyBeeps;
    if (CPI::ConfigSetArchiveC kept(0, KEY_Kept); Load(kept, GetConfigSetProxy()))
        kept >> m_sKept >> m_usKept;
    if (CPI::ConfigSetArchiveC unit(0, KEY_RemoteUnit); Load(unit, GetConfigSetProxy()))
        unit >> display.m_eScreenIllum >> display.m_eKeyIllum >> display.m_nContrast >> display.m_eHeating >>
            display.m_nBrightness >> display.m_bTouchScreenOn >> display.m_eScreenBeep >> m_eRemoteWarningBeeps >>
            m_eRemoteKeyBeeps;
    return true;
}

bool ConfLightsBeepModelC::StoreConfigData()
{
    const auto& display = m_oRemoteDisplay;
    CPI::ConfigSetArchiveC kept(0, KEY_Kept, VERSION), unit(0, KEY_RemoteUnit, VERSION);
    kept << m_sKept << m_usKept;
    unit << display.m_eScreenIllum << display.m_eKeyIllum << display.m_nContrast << display.m_eHeating
         << display.m_nBrightness << display.m_bTouchScreenOn << display.m_eScreenBeep << m_eRemoteWarningBeeps
         << m_eRemoteKeyBeeps;
    return kept.SetConfigSetProxy(GetConfigSetProxy()) && kept.Store() && unit.SetConfigSetProxy(GetConfigSetProxy()) &&
           unit.Store();
}

SettingsPageC::EntriesT BeepLevels()
{
    return {{TXT::Off, DisplayT::BP_Off}, {TXT::Soft, DisplayT::BP_Soft}, {TXT::Loud, DisplayT::BP_Loud}};
}

template <class V>
SettingsPageC::RuleT ConfDisplayDlgC::TriedOut(V DisplayT::*setting) const
{
    return {.enabled = m_oOptions.enabled, .changed = [this, setting] {
                if (m_oOptions.tryOut)
                    m_oOptions.tryOut([setting](const DisplayT& from, DisplayT& to) { to.*setting = from.*setting; });
            }};
}

void ConfDisplayDlgC::AddRange(unsigned short label, short DisplayT::*setting, long min, long max)
{
    AddSlider(
        label, [=, this] { return m_oDisplay.*setting; },
        [=, this](long value) { m_oDisplay.*setting = static_cast<short>(value); }, min, max, TriedOut(setting));
}

ConfDisplayDlgC::ConfDisplayDlgC(GUI::ModelC& model, DisplayT& display, OptionsT options)
    : SettingsPageC(model), m_oDisplay(display), m_oOptions(std::move(options))
{
    const RuleT atCont{.enabled = m_oOptions.enabled};
    const bool isAlwaysLit = CCF::HasProperty(CCF::PROP_ALWAYS_LIT);
    if (m_oOptions.hasTouchScreen) {
        AddChoice(TXT::TouchScreen, &display.m_bTouchScreenOn, {{TXT::On, true}, {TXT::Off, false}},
                  m_oOptions.triesOutTouchScreen ? TriedOut(&DisplayT::m_bTouchScreenOn) : atCont);
        AddChoice(TXT::ScreenBeep, &display.m_eScreenBeep, BeepLevels(), atCont);
        InsertEmptyLineHalf();
    }
    AddChoice(TXT::ScreenIllum, &display.m_eScreenIllum,
              {{TXT::Off, DisplayT::SI_Off, !isAlwaysLit},
               {TXT::AlwaysOn, DisplayT::SI_AlwaysOn},
               {TXT::OnFor1Min, DisplayT::SI_1Min},
               {TXT::OnFor2Min, DisplayT::SI_2Min},
               {TXT::OnFor5Min, DisplayT::SI_5Min}},
              TriedOut(&DisplayT::m_eScreenIllum));
    if (!CCF::HasProperty(CCF::PROP_NO_SEARCH_UNIT))
        AddChoice(TXT::KeyIllum, &display.m_eKeyIllum,
                  {{TXT::Off, DisplayT::KI_Off},
                   {TXT::SameAsScreen, DisplayT::KI_AsScreen},
                   {TXT::AlwaysOn, DisplayT::KI_AlwaysOn}},
                  TriedOut(&DisplayT::m_eKeyIllum));
    InsertEmptyLineHalf();
    if (isAlwaysLit || CCF::HasProperty(CCF::PROP_REMOTE)) {
        AddRange(TXT::Brightness, &DisplayT::m_nBrightness, 1, 5);
        return;
    }
    AddRange(TXT::Contrast, &DisplayT::m_nContrast, 0, 100);
    AddChoice(TXT::Heating, &display.m_eHeating,
              {{TXT::Off, DisplayT::HT_Off}, {TXT::Automatic, DisplayT::HT_Automatic}}, atCont);
}
} // namespace ABL
