#pragma once

#include "Baselink/ReturnCode.h"
#include "Toolbox/Observer.h"

#include <condition_variable>
#include <cstddef>
#include <deque>
#include <map>
#include <mutex>
#include <string>

namespace CPI {
class ApplMessageInfoC {
public:
    void SetApplId(unsigned short unId) { m_unApplId = unId; }
    unsigned short GetApplId() const { return m_unApplId; }

    // Counts the partners that have joined the port, as far as it can tell them apart
    void SetPartner(unsigned uiPartner) { m_uiPartner = uiPartner; }
    unsigned GetPartner() const { return m_uiPartner; }

private:
    unsigned short m_unApplId = 0;
    unsigned m_uiPartner = 0;
};

// Messages between an application and an outside computer. On a port a message is one frame: "AM", application id (2),
// length (2), the bytes, CRC-16 (2) over all before it, little-endian.
class ApplCommunicatorC {
public:
    // Event = message handle, datum = port of the sender.
    OBS::SubjectC* GetApplMessageSubject() { return &m_oSubject; }

    // Never waits. RC_OVERFLOW, and nothing sent, when the partner has not read for long.
    RetCodeT WriteApplMessage(unsigned short unPort, const ApplMessageInfoC&, const void* pMessage,
                              unsigned short unLength, unsigned char ucFlag = 0);

    // The last 8192 messages are kept: RC_NOT_AVAILABLE for an older one. RC_OVERFLOW, and nothing copied, when it is
    // longer than the room.
    RetCodeT GetApplMessage(unsigned short unHandle, ApplMessageInfoC&, void* pBuffer, std::size_t unRoom,
                            unsigned short& unLength, unsigned short& unPort);

    // Handles count up and wrap; 0 = none yet.
    unsigned short GetLatestApplMessageHnd() const;

    // From whatever reads the port: one frame. What is none is dropped, and answers false.
    bool onReceived(unsigned short unPort, const unsigned char* pFrame, std::size_t unLength);

    // From the line: what comes from now on is another partner's.
    void onNewPartner(unsigned short unPort);

    // The message after the one given: RC_OK or RC_TIME_OUT. May be called in the screens' task; what arrives meanwhile
    // is also announced afterwards.
    RetCodeT WaitForNextApplMessage(unsigned short unHandle, unsigned long ulTimeOutMs, unsigned short& unNextHandle);

private:
    struct MessageT {
        unsigned short unHandle;
        unsigned short unApplId;
        unsigned short unPort;
        unsigned uiPartner;
        std::string strBytes;
    };
    const MessageT* Find(unsigned short unHandle) const;
    const MessageT* FindAfter(unsigned short unHandle) const;

    mutable std::mutex m_oMutex;
    std::condition_variable m_oReceived;
    std::deque<MessageT> m_vecMessages;
    std::map<unsigned short, unsigned> m_mapPartners;
    unsigned short m_unLatest = 0;
    OBS::SubjectC m_oSubject;
};
} // namespace CPI
