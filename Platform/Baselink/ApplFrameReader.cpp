#include "Baselink/ApplFrameReader.h"

#include "Baselink/ApplCommunicator.h"
#include "Baselink/Sensor.h"
#include "Baselink/Time.h"

namespace CPI {
namespace {
constexpr std::string_view START = "AM";
constexpr std::size_t HEADER = 6, CHECK = 2, LENGTH_AT = 4;
constexpr std::size_t MAX_FRAME = 4096;

// A frame comes in one go: what is left of one after such a pause never ends.
constexpr unsigned long MAX_PAUSE = 1000;
} // namespace

void ApplFrameReaderC::onReceived(const unsigned char* pBytes, unsigned short unLength)
{
    const unsigned long ulNow = BSS::TIM::SysTimeC::getSysTime();
    if (ulNow - std::exchange(m_ulLastTime, ulNow) > MAX_PAUSE)
        m_strBytes.erase(0, START.size());
    m_strBytes.append(pBytes, pBytes + unLength);
    while (TakeFrame())
        ;
}

// False when more bytes are needed.
bool ApplFrameReaderC::TakeFrame()
{
    const std::size_t unStart = m_strBytes.find(START);
    if (unStart == m_strBytes.npos) {
        m_strBytes.erase(0, m_strBytes.size() - (m_strBytes.ends_with(START[0]) ? 1 : 0));
        return false;
    }
    m_strBytes.erase(0, unStart);
    if (m_strBytes.size() < HEADER)
        return false;
    const auto* p = reinterpret_cast<const unsigned char*>(m_strBytes.data());
    const std::size_t unFrame = HEADER + (p[LENGTH_AT] | p[LENGTH_AT + 1] << 8) + CHECK;
    if (m_strBytes.size() < unFrame && unFrame <= MAX_FRAME)
        return false;
    const bool bFrame = unFrame <= MAX_FRAME && Sensor()->GetApplCommunicator()->onReceived(m_ucPort, p, unFrame);
    m_strBytes.erase(0, bFrame ? unFrame : START.size()); // a chance "AM" hides no frame behind it
    return true;
}
} // namespace CPI
