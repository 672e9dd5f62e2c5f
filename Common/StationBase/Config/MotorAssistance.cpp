#include "Common/StationBase/Config/ConfigScreen.h"
#include "NimboCore/Settings/MeasurementConfig.h"

namespace WBL {
namespace {
// The instrument keeps it, not the configuration set.
class MotorAssistanceModelC : public ABL::ConfigModelC {
public:
    bool m_bIsMotorAssistanceActivated = false;

    // The instrument has answered
    bool IsAvailable() const { return m_bAvailable; }

    bool LoadConfigData() override
    {
        bool isOn = false;
        m_bAvailable = NCF::MeasurementConfigC::getCurrentMotorSlipClutchParam(m_oClutch, isOn);
        m_bIsMotorAssistanceActivated = m_bAvailable && isOn;
        return m_bAvailable;
    }

    bool StoreConfigData() override
    {
        return !m_bAvailable ||
               NCF::MeasurementConfigC::setMotorAssistance(m_bIsMotorAssistanceActivated, m_oClutch) == RC_OK;
    }

private:
    NCF::SlipClutchParamC m_oClutch;
    bool m_bAvailable = false;
};

class MotorAssistanceControllerC : public SettingsControllerC<MotorAssistanceModelC> {
public:
    MotorAssistanceControllerC()
    {
        auto& page = AddOnlyPage(TXT::MotorAssistanceTitle, TXT::MotorAssistanceHelp);
        for (const auto text :
             {TXT::MotorAssistance1, TXT::MotorAssistance2, TXT::MotorAssistance3, TXT::MotorAssistance4})
            page.AddText(text);
        page.InsertEmptyLine();
        page.AddChoice(TXT::MotorAssist, &Model().m_bIsMotorAssistanceActivated, OnOff(),
                       {.enabled = [this] { return Model().IsAvailable(); }});
    }
};

const ScreenFactoriesC<MotorAssistanceControllerC, CMD::MotorAssistance, CTR::MotorAssistance>
    s_oFactories({TXT::CONFMotorAssistance, TXT::MotorAssistanceMenu},
                 [] { return CCF::HasProperty(CCF::PROP_SENSOR_BOARD); });
} // namespace
} // namespace WBL
