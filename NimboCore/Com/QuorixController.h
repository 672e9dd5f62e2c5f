#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/System.h"
#include "Baselink/Task.h"

#include <functional>

namespace CDV {
class ReaderI;
class WriterI;
} // namespace CDV
namespace COM {
class QuorixControllerC;
}
namespace OBS {
class SubjectC;
}

namespace COM {
// Puts a reader on the channel, null takes it off
using ConnectReaderT = std::function<void(CDV::ReaderI*)>;

class QuorixControllerC : public BSS::TSK::SysComponentC, public CMN::QuorixControllerI {
public:
    // Both required, else RC_FAILED; replaces an open channel of that port
    RetCodeT open(unsigned char ucPort, CDV::WriterI*, ConnectReaderT);

    // Not open: RC_NOT_OPEN
    RetCodeT close(unsigned char ucPort);

    // The start-up sequence switches it on, the stop off
    void setExecutionEnabled(bool);

    // On: `0 "WMX6271"` is sent when a channel opens (default off)
    void setStartUpMessageMode(bool);

    // (procedure number, 0) for every executed request: remote-mode lock of the keyboard
    OBS::SubjectC* getCommandSubject() override;

    // (0, port): the receiver has acknowledged a data record
    OBS::SubjectC* getAcknowledgeSubject() override;
};
} // namespace COM
