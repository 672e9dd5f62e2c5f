#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/System.h"
#include "Baselink/Task.h"

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>

namespace CDV {
class ReaderI;
class WriterI;
} // namespace CDV

namespace COM {
// Puts a reader on the channel, null takes it off
using ConnectReaderT = std::function<void(CDV::ReaderI*)>;

// Lets outside computers call the firmware: request lines of any number of ports, worked off in the order of arrival by
// one task.
class QuorixControllerC : public BSS::TSK::SysComponentC, public CMN::QuorixControllerI {
public:
    QuorixControllerC();
    ~QuorixControllerC() override;

    // Both required, else RC_FAILED; replaces an open channel of that port
    RetCodeT open(unsigned char ucPort, CDV::WriterI*, ConnectReaderT);

    // Afterwards the writer is not used any more. Not open: RC_NOT_OPEN
    RetCodeT close(unsigned char ucPort);

    // The start-up sequence switches it on, the stop off
    void setExecutionEnabled(bool bOn) { m_bEnabled = bOn; }

    // On: `0 "WMX6271"` is sent when a channel opens (default off)
    void setStartUpMessageMode(bool bOn) { m_bStartUpMessage = bOn; }

    // (procedure number, 0) for every executed request: remote-mode lock of the keyboard
    OBS::SubjectC* getCommandSubject() override { return &m_oCommandSubject; }

    // (0, port): the receiver has acknowledged a data record
    OBS::SubjectC* getAcknowledgeSubject() override { return &m_oAcknowledgeSubject; }

    RetCodeT start(BSS::TSK::StartModeT) override;
    RetCodeT stop(BSS::TSK::StopModeT) override;

private:
    class ChannelC;
    void OnLine(const std::shared_ptr<ChannelC>&, std::string strLine, bool bTooLong);
    std::string Execute(const std::string& strRequest);

    std::atomic<bool> m_bEnabled = false, m_bStartUpMessage = false;
    std::mutex m_oMutex; // guards the channels
    std::map<unsigned char, std::shared_ptr<ChannelC>> m_mapChannels;
    OBS::SubjectC m_oCommandSubject, m_oAcknowledgeSubject;
    BSS::TSK::TaskC m_oTask{"RemoteCommands"};
};
} // namespace COM
