// Start-up and power down, and the logging of raw GNSS observations: both say when the antenna is switched off.
#include "Appframe/Settings/ConfigScreens.h"
#include "Baselink/Files/Archive.h"
#include "Baselink/Loader.h"
#include "Baselink/Resources.h"
#include "Common/StationBase/Config/ConfigScreen.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/Settings/SensorTypeProperties.h"
#include "NimboCore/Settings/UserConfigs.h"
#include "NimboCore/System/NimboSystemAccessor.h"

namespace WBL {
namespace {
using CCF::HasProperty;
using PowerT = NCF::PowerConfigC;

// Delays of earlier versions become the next one that is offered.
void UseOfferedDelay(PowerT& power)
{
    const auto minutes = power.getGpsModePowerOffDelay();
    if (power.isGpsModePowerOffEnabled() && (minutes == 1 || minutes == 10))
        power.setGpsModePowerOffDelay(minutes == 1 ? 5 : 15);
}

// "Never" keeps the last delay that was stored.
void AddSwitchOffLine(SettingsPageC& page, PowerT& power)
{
    constexpr long NEVER = 0x10000;
    SettingsPageC::EntriesT entries{{TXT::SwitchOffNever, NEVER}};
    for (const int minutes : {60, 30, 15, 5})
        entries.push_back({UTL::Format(RSC::LoadTxt(0, TXT::SwitchOffAfter), minutes), minutes});
    entries.push_back({TXT::SwitchOffImmediately, 0});
    page.AddChoice(
        TXT::SwitchOff,
        {[&power] { return power.isGpsModePowerOffEnabled() ? long{power.getGpsModePowerOffDelay()} : NEVER; },
         [&power, stored = std::make_shared<std::optional<unsigned short>>()](long minutes) {
             *stored = stored->value_or(power.getGpsModePowerOffDelay());
             power.enableGpsModePowerOff(minutes != NEVER);
             power.setGpsModePowerOffDelay(minutes == NEVER ? **stored : static_cast<unsigned short>(minutes));
         }},
        entries);
}

// --- Start up and power down

class WmxConfPowerPinModelC : public ABL::ConfigModelC {
public:
    // As the list shows it; empty: the main menu
    StringC m_strStartScreen;

    PowerT m_oPower;
    const UTL::RefPtrC<ABL::ConfigPinModelC> m_poPin = UTL::MakeRef<ABL::ConfigPinModelC>();

    bool LoadConfigData() override
    {
        m_strStartScreen.clear();
        CPI::ConfigSetArchiveC archive(0, KEY_StartScreen);
        if (archive.SetConfigSetProxy(GetConfigSetProxy()) && archive.Load() && archive.GetVersionNumber() == VERSION)
            archive >> m_strStartScreen;
        const bool hasPower = m_oPower.get(GetConfigSetProxy()) == RC_OK;
        UseOfferedDelay(m_oPower);
        m_poPin->SetConfigSetProxy(GetConfigSetProxy());
        return m_poPin->LoadConfigData() && hasPower;
    }

    bool StoreConfigData() override
    {
        CPI::ConfigSetArchiveC archive(0, KEY_StartScreen, VERSION);
        archive << m_strStartScreen;
        const bool isStored = archive.SetConfigSetProxy(GetConfigSetProxy()) && archive.Store() &&
                              m_oPower.activate(GetConfigSetProxy()) == RC_OK;
        return m_poPin->StoreConfigData() && isStored;
    }

private:
    static constexpr unsigned long KEY_StartScreen = 414, VERSION = 1;
};

std::vector<StringC> GetStartScreens()
{
    constexpr unsigned short NOT_A_START_SCREEN = 2, APPLICATION_NAME = 1;
    const auto text = [](unsigned short token) { return RSC::LoadTxt(0, token); };
    if (HasProperty(CCF::PROP_NO_APPLICATIONS))
        return {text(TXT::MainMenu), text(TXT::ElectronicLevel)};
    std::vector screens{text(TXT::MainMenu), text(TXT::Programs), text(TXT::Survey), text(TXT::Setup),
                        text(TXT::ElectronicLevel)};
    for (const auto& application : LOD::APP::AppLoadManagerC::getInstance()->getLoadedApps()) {
        if (application.getType() != NOT_A_START_SCREEN)
            screens.push_back(RSC::LoadTxt(application.getId(), APPLICATION_NAME));
    }
    return screens;
}

class ConfPowerUpDnDlgC : public SettingsPageC {
public:
    explicit ConfPowerUpDnDlgC(WmxConfPowerPinModelC& model) : SettingsPageC(model), m_oPower(model.m_oPower)
    {
        AddStartScreen(model.m_strStartScreen);
        if (HasProperty(CCF::PROP_REMOTE))
            return;
        InsertEmptyLineHalf();
        AddChoice(TXT::PowerDown,
                  Field(m_oPower, &PowerT::getPowerDownWithConfirmation, &PowerT::setPowerDownWithConfirmation),
                  {{TXT::WithConfirmation, true}, {TXT::PowerDownDirectly, false}});
        if (!HasProperty(CCF::PROP_NO_APPLICATIONS))
            AddAutoPowerDown();
        if (HasProperty(CCF::PROP_SENSOR_BOARD))
            AddPowerSource();
        if (NMN::NimboSystemAccessorC::getNimboConfigurator()->getSensorTypeProperties()->isKBXHotshoeAvailable() &&
            !HasProperty(CCF::PROP_NO_ACCESSORIES) && !HasProperty(CCF::PROP_ROAD_EDITION))
            AddHotshoe();
    }

private:
    void AddStartScreen(StringC& start)
    {
        const auto screens = GetStartScreens();
        EntriesT entries;
        for (const auto& screen : screens)
            entries.push_back({screen, std::ssize(entries)});
        AddChoice(
            TXT::StartScreen,
            {[screens, &start] { return start.empty() ? 0 : std::ranges::find(screens, start) - screens.begin(); },
             [screens, &start](long index) { start = screens.at(index); }},
            entries);
    }

    void AddAutoPowerDown()
    {
        AddText(TXT::AutoPowerDownBehaviour);
        AddChoice(TXT::Mode, Field(m_oPower, &PowerT::getPowerDownMode, &PowerT::setPowerDownMode),
                  {{TXT::TurnOff, PowerT::PD_TurnOff}, {TXT::RemainOn, PowerT::PD_RemainOn}});
        Add({.kind = L::IC_Value,
             .label = TXT::AfterTime,
             .value = Field(m_oPower, &PowerT::getPowerDownTime, &PowerT::setPowerDownTime),
             .min = 1,
             .max = 99,
             .decimals = 0},
            {.enabled = [this] { return m_oPower.getPowerDownMode() != PowerT::PD_RemainOn; }})
            ->GetValueInputCtrl()
            ->SetGenericUnit(L"min");
    }

    void AddPowerSource()
    {
        AddChoice(TXT::PowerSource, Field(m_oPower, &PowerT::getPowerSourceMode, &PowerT::setPowerSourceMode),
                  {{TXT::BatteryInt, PowerT::PS_Internal}, {TXT::BatteryExt, PowerT::PS_External}}, {.changed = [this] {
                      if (m_oPower.getPowerSourceMode() == PowerT::PS_Internal)
                          ABL::ShowMessage(MSG::InternalBatteryPreferred);
                  }});
    }

    void AddHotshoe()
    {
        InsertEmptyLineHalf();
        AddText(TXT::ZephAntenna);
        AddSwitchOffLine(*this, m_oPower);
        InsertEmptyLineHalf();
        AddText(TXT::Port2PowerIntro);
        AddChoice(TXT::SwitchOn,
                  Field(m_oPower, &PowerT::getSwitchKBXComDevicePortViaZA, &PowerT::setSwitchKBXComDevicePortViaZA),
                  {{TXT::IfDeviceFound, false}, {TXT::IfTorrinFound, true}});
    }

    PowerT& m_oPower;
};

class WmxConfPowerUpDnControllerC : public SettingsControllerC<WmxConfPowerPinModelC> {
public:
    WmxConfPowerUpDnControllerC()
    {
        const bool isRemote = HasProperty(CCF::PROP_REMOTE);
        auto& tabs = AddTabs(isRemote ? TXT::StartUpTitle : TXT::PowerTitle, TXT::PowerHelp);
        tabs.AddPage(std::make_unique<ConfPowerUpDnDlgC>(Model()), isRemote ? TXT::StartUpTab : TXT::PowerTitle);
        tabs.AddPage(std::make_unique<ABL::ConfigPinDlgC>(), TXT::PINCode)->SetModel(Model().m_poPin.Get());
    }
};

const ScreenFactoriesC<WmxConfPowerUpDnControllerC, CMD::PowerUpAndDown, CTR::PowerUpAndDown>
    s_oPower({TXT::CONFStartUpPowerDown, TXT::PowerMenu});

// --- Logging

using LoggingT = ABL::ConfLogModelC;

class WblConfLogModelC : public LoggingT {
public:
    using LoggingT::LoggingT;

    PowerT m_oPower;

    bool LoadConfigData() override
    {
        if (m_oPower.get(GetConfigSetProxy()) != RC_OK)
            return false;
        UseOfferedDelay(m_oPower);
        return LoggingT::LoadConfigData();
    }

    bool StoreConfigData() override
    {
        return (GetKind() == LK_OnPole || m_oPower.activate(GetConfigSetProxy()) == RC_OK) &&
               LoggingT::StoreConfigData();
    }
};

template <LoggingT::KindT Kind>
class WblConfLogControllerC : public SettingsControllerC<WblConfLogModelC> {
public:
    WblConfLogControllerC() : SettingsControllerC(Kind)
    {
        auto& page = AddOnlyPage(TXT::LoggingOfRawObs, ABL::NO_TOKEN);
        page.AddChoice(TXT::LogRawObs, &Model().m_eWhen,
                       {{TXT::LogNever, LoggingT::LW_Never},
                        {TXT::StaticOnly, LoggingT::LW_Static},
                        {TXT::StaticMoving, LoggingT::LW_StaticAndMoving, Kind == LoggingT::LK_OnPole},
                        {TXT::IfRadioDown, LoggingT::LW_IfRadioDown, Kind == LoggingT::LK_OnPole}});
        page.InsertEmptyLine();
        SettingsPageC::EntriesT rates;
        for (const long ms : {100, 200, 500, 1000, 2000, 5000, 10000, 15000, 20000, 30000, 60000})
            rates.push_back({UTL::Format(L"%.1f s", static_cast<double>(ms) / 1000), ms});
        page.AddChoice(TXT::LogEvery, &Model().m_ulIntervalMs, rates,
                       {.enabled = [this] { return Model().m_eWhen != LoggingT::LW_Never; }});
        if (Kind == LoggingT::LK_OnPole)
            return;
        page.InsertEmptyLine();
        page.AddText(TXT::ZephAntennaLogging);
        AddSwitchOffLine(page, Model().m_oPower);
    }
};

const ScreenFactoriesC<WblConfLogControllerC<LoggingT::LK_OnPole>, CMD::RawLoggingOnPole, CTR::RawLoggingOnPole>
    s_oPoleLogging({TXT::CONFZPoleLoggingOfRawObs, TXT::LoggingOfRawObs}, [] { return HasProperty(CCF::PROP_REMOTE); });

using StationLoggingT = ScreenFactoriesC<WblConfLogControllerC<LoggingT::LK_OnInstrument>, CMD::RawLoggingOnStation,
                                         CTR::RawLoggingOnStation>;
const StationLoggingT s_oStationLogging(
    [] {
        return StationLoggingT::EntryT{HasProperty(CCF::PROP_REMOTE) ? TXT::CONFZStnLoggingOfRawObs
                                                                     : TXT::CONFLoggingOfRawObs,
                                       TXT::LoggingOfRawObs};
    },
    [] { return ABL::CommandFactoryContainerC::ExecuteCommand(CMD::IsAntennaConnected) != 0; });
} // namespace
} // namespace WBL
