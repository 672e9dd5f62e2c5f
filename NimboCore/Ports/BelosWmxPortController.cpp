#include "NimboCore/Ports/BelosWmxPortController.h"

#include "Baselink/Debug.h"
#include "NimboCore/System/NimboStatusController.h"
#include "Sensorik/Common/SensorI.h"

namespace NCF::ITF {
using BSS::TSK::GuardC;

BelosWmxPortControllerC::BelosWmxPortControllerC(BSS::TSK::TaskC& oTask)
{
    m_oConnectionObserver.SetQueue(oTask.GetQueue());
}

bool BelosWmxPortControllerC::HasCorrections() const
{
    const CCF::ITF::AbstractPortC& oClipOn = *getPort(CLIP_ON_PORT);
    return oClipOn.hasConfiguredInterface(CDV::RTME_IN_INTERF) || oClipOn.hasConfiguredInterface(CDV::PPP_INTERF);
}

bool BelosWmxPortControllerC::HasInstrument() const
{
    return getPort(RADIO_PORT)->hasConfiguredInterface(CDV::REMOTE_INSTRUMENT_INTERF);
}

RetCodeT BelosWmxPortControllerC::conflictCheck(unsigned char ucPort, CDV::InterfaceKindT eKind)
{
    const GuardC oGuard(getMutex());
    if (!getPort(ucPort) || !getPort(ucPort)->isEnabled())
        return CPI::RC_NOT_AVAILABLE;
    const bool bCorrections = eKind == CDV::RTME_IN_INTERF || eKind == CDV::PPP_INTERF;
    const bool bShares = (ucPort == RADIO_PORT && eKind == CDV::REMOTE_INSTRUMENT_INTERF && HasCorrections()) ||
                         (ucPort == CLIP_ON_PORT && bCorrections && HasInstrument());
    return bShares ? RC_OK : BelosPortControllerC::conflictCheck(ucPort, eKind);
}

bool BelosWmxPortControllerC::isPortSharingActive()
{
    const GuardC oGuard(getMutex());
    return !isInternalRadioAccess() && HasCorrections() && HasInstrument();
}

char BelosWmxPortControllerC::getSharedPortState()
{
    const GuardC oGuard(getMutex());
    if (isInternalRadioAccess())
        return RADIO_PORT;
    if (!getPort(RADIO_PORT)->hasConfiguredInterface())
        return CLIP_ON_PORT;
    if (!getPort(CLIP_ON_PORT)->hasConfiguredInterface())
        return RADIO_PORT;
    if (!isPortSharingActive())
        PANIC("( poCliponPort->hasConfiguredInterface(CDV::RTME_IN_INTERF) || "
              "poCliponPort->hasConfiguredInterface(CDV::PPP_INTERF)) && "
              "poRadioPort->hasConfiguredInterface(NDV::REMOTE_INSTRUMENT_INTERF)");
    return getGpsMode() ? CLIP_ON_PORT : RADIO_PORT;
}

RetCodeT BelosWmxPortControllerC::setGpsMode(long lMode)
{
    constexpr unsigned char BEING_SET_UP = 2;
    const GuardC oGuard(getMutex());
    m_lGpsMode = lMode;
    if (isPortSharingActive() && getCliponState() != BEING_SET_UP) {
        m_bModePending = m_poRemoteGps && m_poConnectionSubject;
        if (m_bModePending && !m_oConnectionObserver.IsAttached())
            m_oConnectionObserver.Attach(m_poConnectionSubject);
    } else if (m_poRemoteGps && m_poAntenna && (m_poAntenna->isAntennaPresent() || m_poAntenna->isSwitchedOn())) {
        m_poRemoteGps->setMode(lMode);
    }
    configureSharedPort();
    return RC_OK;
}

void BelosWmxPortControllerC::onSensorConnectionEvent(unsigned short unEvent, unsigned long)
{
    using Status = NSC::NimboStatusControllerC;
    const GuardC oGuard(getMutex());
    if ((unEvent == Status::NC_CONNECTION_HEARTBEAT || unEvent == Status::NC_COMMUNICATION_ERROR) && m_bModePending &&
        m_poRemoteGps)
        m_bModePending = m_poRemoteGps->setMode(m_lGpsMode) != RC_OK;
}

bool BelosWmxPortControllerC::isZephAntennaAttached()
{
    const GuardC oGuard(getMutex());
    return m_poRemoteGps && m_poAntenna && m_poAntenna->isAntennaPresent() && m_poRemoteGps->isAntennaAttached();
}

RetCodeT BelosWmxPortControllerC::switchRemoteZephAntenna(bool bOn)
{
    const GuardC oGuard(getMutex());
    if (getGpsMode())
        return RC_OK;
    if (!m_poRemoteGps || !m_poAntenna || !m_poAntenna->isAntennaPresent())
        return CPI::RC_NOT_AVAILABLE;
    return m_poRemoteGps->setMode(bOn ? GPS_ON : GPS_OFF);
}

void BelosWmxPortControllerC::setRemoteGpsController(std::unique_ptr<RemoteGpsControllerI> poController)
{
    const GuardC oGuard(getMutex());
    m_poRemoteGps = std::move(poController);
}

} // namespace NCF::ITF
