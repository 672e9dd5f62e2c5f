#include "Common/StationBase/Panels/PositPanel.h"

#include "Common/StationBase/MeasCtrl/PositTelescope.h"
#include "Common/StationBase/MeasCtrl/PrismSearch.h"
#include "Common/StationBase/Status/SensorSupervisor.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/MeasData.h"
#include "NimboCore/Sensor/Sensor.h"
#include "Toolbox/Log.h"

namespace WBL {
using GUI::FunctionKeyI;

PositPanelC::PositPanelC(GUI::ControllerC& panel, std::function<void(const WPI::MeasDataC&)> onMeasurement)
    : m_oPanel(panel), m_fnOnMeasurement(std::move(onMeasurement))
{}

void PositPanelC::Activate()
{
    m_oMeasObserver.Attach(WPI::Sensor()->GetMeasSubject());
    m_oSensorManager.Activate();
    SensorSupervisorC::SwitchGuideLight(true);
}

void PositPanelC::Deactivate()
{
    m_oSensorManager.Deactivate();
    m_oMeasObserver.Detach();
    SensorSupervisorC::Instance()->RestoreLightMode();
}

void PositPanelC::OnMeasurement(unsigned short handle, unsigned long)
{
    WPI::MeasDataC meas;
    if (WPI::Sensor()->GetMeasurementRunning(handle, meas))
        m_fnOnMeasurement(meas);
}

void PositPanelC::OnChildClosed(long id, long code)
{
    if (code != FunctionKeyI::EC_KEY_CONT)
        return;
    if (id == CTL_Positioning)
        SearchPrism();
    else if (id == CTL_PrismSearch)
        m_oPanel.Close(FunctionKeyI::EC_KEY_CONT);
}

void PositPanelC::TurnTo(double hz, double v)
{
    if (!m_oPanel.GetController(CTL_Positioning))
        m_oPanel.AddController(CTL_Positioning, std::make_unique<PositTelescopeControllerC>());
    if (auto* const turn = dynamic_cast<PositTelescopeControllerC*>(m_oPanel.GetController(CTL_Positioning))) {
        turn->SetDirection(hz, v);
        UTL_VERIFY(m_oPanel.SetActiveController(CTL_Positioning));
    }
}

void PositPanelC::SearchPrism()
{
    WPI::MeasConfigC config;
    UTL_VERIFY(config.Get());
    if (config.GetQTKMode() == 0) {
        m_oPanel.Close(FunctionKeyI::EC_KEY_CONT);
        return;
    }
    SensorSupervisorC::Instance()->RestoreLightMode();
    if (!m_oPanel.GetController(CTL_PrismSearch))
        m_oPanel.AddController(CTL_PrismSearch, std::make_unique<PrismSearchControllerC>(PrismSearchC::SK_Qtk, false));
    UTL_VERIFY(m_oPanel.SetActiveController(CTL_PrismSearch));
}
} // namespace WBL
