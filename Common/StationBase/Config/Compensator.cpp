#include "Common/StationBase/Config/ConfigScreen.h"
#include "NimboCore/Sensor/Config.h"

namespace WBL {
namespace {
class CompensatorModelC : public ABL::ConfigModelC {
public:
    // Off: until the instrument is switched off
    enum ModeT { On = 0, Off = 1, AlwaysOff = 2 };
    ModeT m_eCompensatorMode = On;
    ModeT m_eHzCorrectionMode = On;

    bool LoadConfigData() override
    {
        WPI::MeasConfigC config;
        if (!config.Get(GetConfigSetProxy()))
            return false;
        m_eCompensatorMode = ToMode(config.GetCompensatorMode(), config.GetRestoreCompensatorMode());
        m_eHzCorrectionMode = ToMode(config.GetHzCorrectionMode(), config.GetRestoreHzCorrectionMode());
        return true;
    }

    bool StoreConfigData() override
    {
        WPI::MeasConfigC config;
        if (!config.Get(GetConfigSetProxy()))
            return false;
        config.SetCompensatorMode(m_eCompensatorMode == On);
        config.SetRestoreCompensatorMode(m_eCompensatorMode != Off);
        config.SetHzCorrectionMode(m_eHzCorrectionMode == On);
        config.SetRestoreHzCorrectionMode(m_eHzCorrectionMode != Off);
        return config.Activate(GetConfigSetProxy());
    }

private:
    static ModeT ToMode(bool isOn, bool isRestored) { return isOn ? On : isRestored ? AlwaysOff : Off; }
};

class CompensatorControllerC : public SettingsControllerC<CompensatorModelC> {
public:
    CompensatorControllerC()
    {
        using M = CompensatorModelC;
        const SettingsPageC::EntriesT modes{{TXT::On, M::On}, {TXT::Off, M::Off}, {TXT::AlwaysOff, M::AlwaysOff}};
        auto& page = AddOnlyPage(TXT::CompensatorTitle, TXT::CompensatorHelp);
        page.InsertEmptyLine();
        page.AddChoice(TXT::CompensatorLabel, &Model().m_eCompensatorMode, modes);
        page.InsertEmptyLine();
        page.AddChoice(TXT::HzCorrection, &Model().m_eHzCorrectionMode, modes);
    }
};

const ScreenFactoriesC<CompensatorControllerC, CMD::Compensator, CTR::Compensator> s_oFactories({TXT::CONFCompensator,
                                                                                                 TXT::CompensatorMenu});
} // namespace
} // namespace WBL
