#include "Common/MessageLink/ComProtocol.h"

#include <bit>
#include <cstring>

namespace MLK {
namespace {
static_assert(std::endian::native == std::endian::little, "Numbers are copied as they lie in memory.");

// Every item begins at an even place.
std::size_t Padded(std::size_t size)
{
    return size + size % 2;
}

std::uint16_t WordAt(std::string_view bytes, std::size_t at)
{
    return static_cast<std::uint8_t>(bytes[at]) | static_cast<std::uint8_t>(bytes[at + 1]) << 8;
}
} // namespace

ComProtocolC::ComProtocolC(std::uint16_t id, const char* name) : m_strBytes(HEADER, '\0'), m_szName(name)
{
    SetByte(AT_Length, HEADER);
    SetByte(AT_Mark, 0x10);
    SetByte(AT_Id, id);
    SetByte(AT_Id + 1, id >> 8);
}

std::optional<ComProtocolC> ComProtocolC::FromBytes(std::string_view bytes)
{
    if (bytes.size() < HEADER || bytes.size() > HEADER + MAX_DATA || bytes[AT_Length] != HEADER)
        return std::nullopt;
    ComProtocolC message;
    message.m_strBytes = bytes;
    return message;
}

std::optional<ComProtocolC> ComProtocolC::CreateFromLB2(std::string_view envelope,
                                                        std::initializer_list<std::uint16_t> addresses)
{
    constexpr std::size_t HEAD = 8, AT_End = 2, AT_Command = 4, AT_Address = 6;
    if (envelope.size() < HEAD || !envelope.starts_with("\x9C\xAE") || envelope[AT_Command] != '\xCC' ||
        std::ranges::count(addresses, WordAt(envelope, AT_Address)) == 0)
        return std::nullopt;
    const std::size_t end = WordAt(envelope, AT_End);
    if (end < HEAD || end + 2 > envelope.size() || WordAt(envelope, end) != CalculateChecksum(envelope.substr(0, end)))
        return std::nullopt;
    return FromBytes(envelope.substr(HEAD, end - HEAD));
}

std::uint16_t ComProtocolC::CalculateChecksum(std::string_view envelope)
{
    unsigned sum = 0;
    for (std::size_t i = 2; i < envelope.size(); ++i)
        sum += static_cast<std::uint8_t>(envelope[i]);
    return static_cast<std::uint16_t>(0 - sum);
}

void ComProtocolC::Append(std::string_view bytes)
{
    m_strBytes.append(bytes).append(bytes.size() % 2, '\0');
}

// Of any size, only where the largest would leave room
bool ComProtocolC::AddNumber(std::string_view bytes)
{
    if (GetDataLen() + sizeof(double) >= MAX_DATA)
        return false;
    Append(bytes);
    return true;
}

bool ComProtocolC::AddText(std::string_view bytes)
{
    return GetDataLen() + Padded(bytes.size()) < MAX_DATA && AddNumber(bytes);
}

bool ComProtocolC::Add(const std::string& text)
{
    return AddText({text.c_str(), std::strlen(text.c_str()) + 1});
}

bool ComProtocolC::Add(const StringC& text)
{
    const std::u16string units = UTL::ToUtf16(text.c_str());
    return AddText({reinterpret_cast<const char*>(units.c_str()), (units.size() + 1) * sizeof(char16_t)});
}

bool ComProtocolC::Add(const BlockT& block)
{
    const auto length = static_cast<std::uint16_t>(block.bytes.size());
    if (GetDataLen() + sizeof length + Padded(block.bytes.size()) > MAX_DATA)
        return false;
    Append({reinterpret_cast<const char*>(&length), sizeof length});
    Append(block.bytes);
    return true;
}

bool ItemReaderC::ReadBytes(void* target, std::size_t size)
{
    if (Padded(size) > m_strRest.size())
        return false;
    m_strRest.copy(static_cast<char*>(target), size);
    m_strRest.remove_prefix(Padded(size));
    return true;
}

bool ItemReaderC::Read(bool& flag)
{
    std::uint8_t byte = 0;
    const bool isRead = Read(byte);
    flag = byte != 0;
    return isRead;
}

bool ItemReaderC::Read(std::string& text)
{
    const std::size_t length = m_strRest.find('\0');
    if (length == m_strRest.npos)
        return false;
    text = m_strRest.substr(0, length);
    m_strRest.remove_prefix(std::min(Padded(length + 1), m_strRest.size()));
    return true;
}

bool ItemReaderC::Read(StringC& text)
{
    std::u16string units;
    for (char16_t unit = 0; Read(unit); units += unit) {
        if (unit == 0) {
            text = UTL::FromUtf16(units);
            return true;
        }
    }
    return false;
}

bool ItemReaderC::Read(BlockT& block)
{
    std::uint16_t length = 0;
    if (!Read(length))
        return false;
    block.bytes.resize(length);
    return ReadBytes(block.bytes.data(), length);
}
} // namespace MLK
