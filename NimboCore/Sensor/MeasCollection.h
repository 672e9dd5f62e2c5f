#pragma once

#include "Baselink/Task.h"

namespace TMC {
// Follows the measurements: beeps each time the horizontal angle passes a multiple of the sector angle.
class MeasCollectionC : public BSS::TSK::SysComponentC {
public:
    RetCodeT start(BSS::TSK::StartModeT) override;
    RetCodeT stop(BSS::TSK::StopModeT) override;

private:
    void OnMeasurement(unsigned short unHandle, unsigned long);

    std::optional<double> m_oLastHz;
    OBS::ObserverC m_oObserver{&MeasCollectionC::OnMeasurement, this, OBS::UM_DIRECT};
};

// True when the shorter way from one direction to the other crosses a multiple of the sector angle.
bool PassesSector(double dFromHz, double dToHz, double dSectorAngle);
} // namespace TMC
