#include "NimboCore/System/RebootCounter.h"

namespace NMN {

namespace {
constexpr unsigned char MAX_REBOOTS = 3, NEVER_WRITTEN = 0xFF;
}

unsigned char RebootCounterC::Read() const
{
    unsigned char ucCount = 0;
    return m_oFile.read(0, &ucCount, 1) == RC_OK && ucCount != NEVER_WRITTEN ? ucCount : 0;
}

bool RebootCounterC::AskForReboot()
{
    const unsigned char ucCount = Read();
    if (ucCount >= MAX_REBOOTS)
        return false;
    const unsigned char ucNext = ucCount + 1;
    return m_oFile.write(0, &ucNext, 1) == RC_OK; // uncounted it might go on for ever
}

void RebootCounterC::Clear()
{
    const unsigned char ucNone = 0;
    if (Read() != ucNone)
        m_oFile.write(0, &ucNone, 1);
}

} // namespace NMN
