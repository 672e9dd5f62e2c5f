#pragma once

#include "Appframe/Measuring/SensorManager.h"
#include "Toolbox/Observer.h"

#include <functional>

namespace GUI {
class ControllerC;
}
namespace WPI {
class MeasDataC;
}

namespace WBL {
// What the panels that turn the telescope share. While one is open it follows the running angles, and the guide light
// is on; it closes when the telescope points at the target.
class PositPanelC {
public:
    // Children of the panel
    enum ChildT : long { CTL_Positioning = 1, CTL_PrismSearch = 2 };

    PositPanelC(GUI::ControllerC& panel, std::function<void(const WPI::MeasDataC&)> onMeasurement);

    // With the panel
    void Activate();
    void Deactivate();

    // The panel's OnActiveControllerClosed: after turning comes the prism search, then the end
    void OnChildClosed(long id, long code);

    // Circle readings, radians
    void TurnTo(double hz, double v);

    // Ends the panel after a prism search, or at once when target recognition is off
    void SearchPrism();

private:
    void OnMeasurement(unsigned short handle, unsigned long);

    GUI::ControllerC& m_oPanel;
    std::function<void(const WPI::MeasDataC&)> m_fnOnMeasurement;
    ABL::SensorManagerC m_oSensorManager;
    OBS::ObserverC m_oMeasObserver{&PositPanelC::OnMeasurement, this};
};
} // namespace WBL
