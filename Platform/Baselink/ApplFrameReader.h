#pragma once

#include "Baselink/Interface.h"

#include <string>

namespace CPI {
// Hears a port that no interface reads: finds the frames of application messages in what arrives and hands them to the
// communicator. Anything else is dropped.
class ApplFrameReaderC : public CDV::ReaderI {
public:
    explicit ApplFrameReaderC(unsigned char ucPort) : m_ucPort(ucPort) {}
    void onReceived(const unsigned char*, unsigned short unLength) override;

private:
    bool TakeFrame();

    const unsigned char m_ucPort;
    std::string m_strBytes;
    unsigned long m_ulLastTime = 0;
};
} // namespace CPI
