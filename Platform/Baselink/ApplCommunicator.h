#pragma once

#include "Baselink/ReturnCode.h"

#include <cstddef>

namespace CPI {
class ApplCommunicatorC;
class ApplMessageInfoC;
} // namespace CPI
namespace OBS {
class SubjectC;
}

namespace CPI {
// 0 at first
class ApplMessageInfoC {
public:
    void SetApplId(unsigned short);
    unsigned short GetApplId() const;
};

class ApplCommunicatorC {
public:
    // Event = message handle, datum = port of the sender
    OBS::SubjectC* GetApplMessageSubject();

    RetCodeT WriteApplMessage(unsigned short unPort, const ApplMessageInfoC&, const void* pMessage,
                              unsigned short unLength, unsigned char ucFlag = 0);
    RetCodeT GetApplMessage(unsigned short unHandle, ApplMessageInfoC&, void* pBuffer, std::size_t unRoom,
                            unsigned short& unLength, unsigned short& unPort);
    unsigned short GetLatestApplMessageHnd() const;

    // From whatever reads the port: one frame, see below
    void onReceived(unsigned short unPort, const unsigned char* pFrame, std::size_t unLength);

    // RC_OK or RC_TIME_OUT
    RetCodeT WaitForNextApplMessage(unsigned short unHandle, unsigned long ulTimeOutMs, unsigned short& unNextHandle);
};
} // namespace CPI
