#pragma once

#include "Baselink/GnssAntenna.h"
#include "Baselink/Task.h"

#include <chrono>
#include <optional>

namespace NMO {
// The sentence GGA of NMEA 0183, of this second. Without a fix it says that there is no position.
std::string GgaSentence(const std::optional<BSS::HAL::GnssFixT>&, std::chrono::system_clock::time_point);

// While the GNSS antenna is on, its position goes out on the port and in the interval that the active set has.
class NmeaOutputControllerC : public BSS::TSK::SysComponentC {
public:
    NmeaOutputControllerC();
    ~NmeaOutputControllerC() override;
    RetCodeT start(BSS::TSK::StartModeT) override;
    RetCodeT stop(BSS::TSK::StopModeT) override;
    RetCodeT waitForStop(BSS::TSK::StopModeT) override;

private:
    void Configure();
    void Send();

    BSS::TSK::TaskC m_oTask{"PositionOutput"};
    BSS::TSK::TimeServiceRequestC m_oInterval{m_oTask, [this] { Send(); }};
    unsigned char m_ucPort = 0;
    OBS::MultipleObserverC m_oObserver;
};
} // namespace NMO
