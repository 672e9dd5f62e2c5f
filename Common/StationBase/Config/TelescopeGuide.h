#pragma once

#include "Appframe/Shell/Message.h"
#include "Common/StationBase/Config/AngleWindows.h"
#include "Common/StationBase/MeasCtrl/SensorManager.h"
#include "Screenkit/Controller.h"
#include "Toolbox/Observer.h"

#include <deque>
#include <optional>

namespace WBL {
// For screens whose values are directions: takes them from the telescope, and shows them with it. The sensor measures
// as long as this lives.
class TelescopeGuideC {
public:
    // A direction to show, and the question before the turn; the angle not given stays
    struct StopT {
        std::optional<ABL::MsgDefC> question;
        std::optional<double> hz, v;
    };

    // The turns run as a child of the screen
    explicit TelescopeGuideC(GUI::ControllerC& screen);

    // Where the telescope points now. None: the sensor does not answer, and the user has been told
    static std::optional<CirclesT> Take();

    // The same after the user has aimed and confirmed; none also when he has not
    static std::optional<CirclesT> AskAndTake(const ABL::MsgDefC& request);

    // One after the other, until a question is declined or a turn fails
    void Show(std::deque<StopT>);

private:
    void TurnToNext();
    void OnTurned(unsigned short, unsigned long code);

    GUI::ControllerC& m_oScreen;
    SensorManagerC m_oSensor;
    std::deque<StopT> m_deqStops;
    OBS::ObserverC m_oTurnObserver{&TelescopeGuideC::OnTurned, this};
};
} // namespace WBL
