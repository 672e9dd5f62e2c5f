#include "NimboCore/Ports/Lb2Frame.h"

#include "Sensorik/Common/CalDataController.h"

namespace NDV::LB2 {

namespace {
constexpr char START = '\xB2';
constexpr std::size_t HEADER = 5, CHECK = 2;

std::string ToBytes(std::size_t unNumber)
{
    return {static_cast<char>(unNumber), static_cast<char>(unNumber >> 8)};
}

std::uint16_t ToNumber(std::string_view strBytes, std::size_t unAt)
{
    return static_cast<std::uint8_t>(strBytes[unAt]) | static_cast<std::uint8_t>(strBytes[unAt + 1]) << 8;
}

std::uint16_t GetCheck(std::string_view strBytes)
{
    return ICD::Crc16(reinterpret_cast<const std::uint8_t*>(strBytes.data()), strBytes.size());
}
} // namespace

std::string Encode(const FrameT& oFrame)
{
    const std::string strBody = ToBytes(oFrame.unType) + ToBytes(oFrame.strPayload.size()) + oFrame.strPayload;
    return START + strBody + ToBytes(GetCheck(strBody));
}

std::optional<FrameT> DecoderC::Next()
{
    for (;; m_strBytes.erase(0, 1)) {
        m_strBytes.erase(0, m_strBytes.find(START));
        if (m_strBytes.size() < HEADER)
            return std::nullopt;
        const std::size_t unLength = ToNumber(m_strBytes, 3), unEnd = HEADER + unLength;
        if (unLength > MAX_PAYLOAD)
            continue;
        if (m_strBytes.size() < unEnd + CHECK)
            return std::nullopt;
        if (ToNumber(m_strBytes, unEnd) != GetCheck(std::string_view(m_strBytes).substr(1, unEnd - 1)))
            continue;
        FrameT oFrame{ToNumber(m_strBytes, 1), m_strBytes.substr(HEADER, unLength)};
        m_strBytes.erase(0, unEnd + CHECK);
        return oFrame;
    }
}

} // namespace NDV::LB2
