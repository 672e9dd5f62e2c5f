#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// The frames of the remote-control unit's link: 0xB2, type (16 bits), length (16 bits), payload, CRC-16 over type to
// payload; little-endian.
namespace NDV::LB2 {
enum TypeT : std::uint16_t { COMMANDS = 1, APPLICATION = 2, VERSION = 3, CLOSING = 241 };

// A frame has 4096 bytes at most.
inline constexpr std::size_t MAX_PAYLOAD = 4096 - 7;

// An empty VERSION frame asks, and this is the answer: kind of unit (8 bits), 0, version and release (16 bits each),
// then the unit's name in 254 bytes, filled with zeros.
using VersionRecordT = std::array<std::uint8_t, 260>;

struct FrameT {
    std::uint16_t unType;
    std::string strPayload;
};

std::string Encode(const FrameT&);

// Finds the frames in what arrives. Behind one that is too long or has a wrong check it looks for the next start byte.
class DecoderC {
public:
    void Append(std::string_view strBytes) { m_strBytes += strBytes; }

    // Nothing when more bytes are needed.
    std::optional<FrameT> Next();

private:
    std::string m_strBytes;
};
} // namespace NDV::LB2
