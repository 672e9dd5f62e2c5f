#pragma once

#include "Appframe/Measuring/MeasurementGps.h"
#include "Applications/Common/COGO/Geometry/Points.h"

namespace COG {
// Where the rover is, taken at most every half second
class CurrentPositionC {
public:
    explicit CurrentPositionC(std::function<void()> onMoved);

    // Starts or stops.
    void Follow(bool);

    // Throws a FaultT while there is none.
    const PositionC& Get() const;

    // Only on a rover, and not in the simple edition
    static bool IsOffered();

private:
    bool Read();

    const std::function<void()> m_fnOnMoved;
    std::optional<PositionC> m_oPosition;
    SDI::GPSTimeC m_oEpoch;
    GPM::GpsPositionHelperC m_oSource;
    OBS::ObserverC m_oObserver;
};
} // namespace COG
