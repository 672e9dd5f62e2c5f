#pragma once

#include "Baselink/Interface.h"
#include "NimboCore/Ports/GpsMode.h"

namespace SEN {
class ScoI;
}

namespace NCF::ITF {
// The ports of a field controller that works the instrument from afar. The link to the instrument on the radio port and
// GNSS corrections on the clip-on port take turns on one line.
class BelosWmxPortControllerC : public CCF::ITF::BelosPortControllerC, public WmxPortControllerFunctionsI {
public:
    explicit BelosWmxPortControllerC(BSS::TSK::TaskC&);

    RetCodeT conflictCheck(unsigned char ucPort, CDV::InterfaceKindT) override;

    // Both have their interface, and may take turns.
    bool isPortSharingActive();

    // The clip-on port has the line in GNSS mode.
    char getSharedPortState() override;

    RetCodeT setGpsMode(long lMode) override;
    bool isZephAntennaAttached() override;
    bool getGpsMode() override { return m_lGpsMode == GPS_ON; }

    // Without the mode, which stays. RC_NOT_AVAILABLE without remote controller or antenna; 0 at once in GNSS mode.
    RetCodeT switchRemoteZephAntenna(bool bOn);

    // Each may be null.
    void setRemoteGpsController(std::unique_ptr<RemoteGpsControllerI>);
    void setSensorConnectionSubject(OBS::SubjectC* poSubject) { m_poConnectionSubject = poSubject; }
    void connect(SEN::ScoI* poAntenna) { m_poAntenna = poAntenna; }

private:
    bool HasCorrections() const;
    bool HasInstrument() const;
    void onSensorConnectionEvent(unsigned short unEvent, unsigned long);

    SEN::ScoI* m_poAntenna = nullptr;
    OBS::SubjectC* m_poConnectionSubject = nullptr;
    std::unique_ptr<RemoteGpsControllerI> m_poRemoteGps;
    std::atomic<long> m_lGpsMode = GPS_OFF;
    bool m_bModePending = false; // it goes to the instrument when the link is back
    OBS::ObserverC m_oConnectionObserver{&BelosWmxPortControllerC::onSensorConnectionEvent, this};
};
} // namespace NCF::ITF
