#include "Applications/Common/COGO/Inverse/CurrentPosition.h"

#include "Applications/Common/COGO/Shell/Ids.h"
#include "Applications/Common/COGO/Shell/Model.h"

namespace COG {
CurrentPositionC::CurrentPositionC(std::function<void()> onMoved)
    : m_fnOnMoved(std::move(onMoved)), m_oObserver([this](unsigned short, unsigned long) {
          if (Read())
              m_fnOnMoved();
      })
{}

void CurrentPositionC::Follow(bool follows)
{
    if (!follows) {
        m_oObserver.Detach();
        return m_oSource.Stop();
    }
    if (!IsSimpleEdition())
        m_oObserver.Attach(m_oSource.GetUserPositionSubject());
    Read();
    m_oSource.Start();
}

bool CurrentPositionC::Read()
{
    const SDI::GPSTimeC interval(500);
    PositionC position;
    SDI::GPSMeasDataC measurement;
    if (!m_oSource.GetUserPosition(0, 0, position, measurement)) {
        m_oPosition.reset();
        return true;
    }
    const auto epoch = measurement.GetTime() + measurement.GetOccupationTime();
    if (m_oPosition && epoch.absDiff(m_oEpoch) < interval)
        return false;
    m_oPosition = position;
    m_oEpoch = epoch;
    return true;
}

const PositionC& CurrentPositionC::Get() const
{
    if (!m_oPosition)
        throw FaultT{};
    return *m_oPosition;
}

bool CurrentPositionC::IsOffered()
{
    return IsRover() && !IsSimpleEdition();
}
} // namespace COG
