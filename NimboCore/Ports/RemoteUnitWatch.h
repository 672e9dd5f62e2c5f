#pragma once

#include "Baselink/Configurator.h"
#include "NimboCore/Ports/Deadline.h"
#include "NimboCore/Ports/Lb2Frame.h"

#include <deque>

namespace NCF::ITF {
class NimboInterfControllerC;

// Watches over the remote-control unit, which comes and goes at the ports that have its link. One that is detected and
// not attached within 1500 ms loses its link. The simulator's own unit speaks through its handle on the hot shoe: when
// it goes, a link on the cable stays for whoever speaks there.
class RemoteUnitWatchC {
public:
    explicit RemoteUnitWatchC(NimboInterfControllerC& oInterfaces) : m_oInterfaces(oInterfaces) {}

    // Later, in the command task.
    void requestDeviceDetected(unsigned char ucPort, unsigned short unFlag);
    void deviceDetected(unsigned char ucPort, unsigned short unFlag);

    // A unit that is there now counts as connected from then on.
    void checkDeviceDetected(unsigned char ucPort);
    void setDeviceAttached(unsigned char ucPort, bool bAttached);
    bool isRemoteControllerPort(unsigned char ucPort);

    // Asks through the link again and again until the unit answers. The simulator's own unit does at once.
    void requestRemoteControllerVersion(unsigned char ucPort);
    RetCodeT getRemoteControllerVersion(CCF::RxVersionInfoT&);
    std::optional<NDV::LB2::VersionRecordT> getRemoteControllerVersionBytes();

    // Event 1 when the version has become known, 0 when the unit has gone.
    OBS::SubjectC* getRemoteControllerVersionSubject() { return &m_oVersionSubject; }

    // --- By the interface controller, under the ports' mutex

    void AddPort();
    void BeginLink(unsigned char ucPort);
    void EndLink(unsigned char ucPort);

    // The simulator's own unit has come to the port or gone.
    void FollowRemoteControl(unsigned char ucPort, bool bAttached);

    // --- From the link, in the port's reading thread

    void onLinkData(unsigned char ucPort);
    void onVersionRecord(unsigned char ucPort, const NDV::LB2::VersionRecordT&);

private:
    enum ConnectionT { NO_LINK, DETECTED, CONNECTED, WAITING };

    // Guarded by the ports' mutex.
    struct PortT {
        PortT(RemoteUnitWatchC&, unsigned char ucPort);

        ConnectionT eConnection = NO_LINK;
        bool bAttached = false;
        bool bOnHandle = false; // the unit speaks elsewhere
        std::atomic<bool> bDataHeard = false; // since the last look; set without the mutex
        DeadlineC oAttachTime, oVersionRetry, oTrafficLook;
    };

    void OnPort(unsigned char ucPort, const std::function<void(PortT&)>&);
    void OnAttachTime(unsigned char ucPort);
    void ShowTraffic(unsigned char ucPort);
    void TakeVersion(unsigned char ucPort, const NDV::LB2::VersionRecordT&);
    void ForgetVersion();
    void TellSystem(unsigned short unEvent, unsigned long ulData);

    NimboInterfControllerC& m_oInterfaces;
    std::optional<NDV::LB2::VersionRecordT> m_ooVersion;
    OBS::SubjectC m_oVersionSubject;
    std::deque<PortT> m_aoPorts;
};
} // namespace NCF::ITF
