#pragma once

#include "Toolbox/Text.h"

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>

// What the applications share that talk with a computer or rover outside: docs/messages.md.
namespace MLK {
// The second digit of a message id
enum class KindT { Command = 1, Data = 2, Acknowledgement = 3, Event = 4, Error = 5 };

// Bytes that travel behind their length
struct BlockT {
    std::string bytes;
};

// The header of the message that is acknowledged
struct HeaderT {
    std::string bytes;
};

// One message: a header of 8 bytes, then items. Items are flags, enumerations, whole numbers of up to 32 bits, floats
// and doubles, std::string (8-bit text), StringC (UTF-16), BlockT and HeaderT.
class ComProtocolC {
public:
    static constexpr std::size_t HEADER = 8, MAX_DATA = 504;

    // The name is for the log.
    explicit ComProtocolC(std::uint16_t id = 0, const char* name = "");

    // None: too short, too long, or its header is not 8 bytes long
    static std::optional<ComProtocolC> FromBytes(std::string_view);

    // Out of an envelope of a byte stream, addressed to one of these applications. None: it is no such envelope
    static std::optional<ComProtocolC> CreateFromLB2(std::string_view envelope,
                                                     std::initializer_list<std::uint16_t> addresses);

    // Of an envelope without its last two bytes
    static std::uint16_t CalculateChecksum(std::string_view envelope);

    const std::string& GetBytes() const { return m_strBytes; }
    HeaderT GetHeader() const { return {m_strBytes.substr(0, HEADER)}; }
    std::size_t GetDataLen() const { return m_strBytes.size() - HEADER; }
    const char* GetName() const { return m_szName; }

    std::uint16_t GetMsgId() const { return GetByte(AT_Id) | GetByte(AT_Id + 1) << 8; }
    KindT GetKind() const { return static_cast<KindT>(GetMsgId() >> 8 & 0xF); }

    // Its own number, and that of the request that it answers; 0: none
    std::uint8_t GetSequId1() const { return GetByte(AT_SequId1); }
    void SetSequId1(std::uint8_t number) { SetByte(AT_SequId1, number); }
    std::uint8_t GetSequId2() const { return GetByte(AT_SequId2); }
    void SetSequId2(std::uint8_t number) { SetByte(AT_SequId2, number); }
    bool IsAnswer() const { return GetSequId2() != 0 && GetKind() != KindT::Command; }

    // Who has asked, where there are several participants
    std::uint8_t GetCmdOrigin() const { return GetByte(AT_Origin); }
    void SetCmdOrigin(std::uint8_t origin) { SetByte(AT_Origin, origin); }

    // False, and nothing added, when there is no room.
    template <class T>
    requires std::is_arithmetic_v<T> || std::is_enum_v<T>
    bool Add(T number) { return AddNumber({reinterpret_cast<const char*>(&number), sizeof number}); }
    bool Add(const std::string&);
    bool Add(const StringC&);
    bool Add(const BlockT&);
    bool Add(const HeaderT& header) { return AddNumber(header.bytes); }

private:
    enum PlaceT : std::size_t { AT_Length = 0, AT_Mark = 2, AT_Id = 3, AT_SequId1 = 5, AT_SequId2 = 6, AT_Origin = 7 };

    std::uint8_t GetByte(std::size_t at) const { return static_cast<std::uint8_t>(m_strBytes[at]); }
    void SetByte(std::size_t at, unsigned value) { m_strBytes[at] = static_cast<char>(value); }
    bool AddNumber(std::string_view bytes);
    bool AddText(std::string_view bytes);
    void Append(std::string_view bytes);

    std::string m_strBytes;
    const char* m_szName;
};

// Takes the items out of a message, which outlives it. False: cut off, a text without end, a number that is not finite.
class ItemReaderC {
public:
    explicit ItemReaderC(const ComProtocolC& message)
        : m_strRest(std::string_view(message.GetBytes()).substr(ComProtocolC::HEADER))
    {}

    template <class T>
    requires std::is_integral_v<T> || std::is_enum_v<T>
    bool Read(T& number) { return ReadBytes(&number, sizeof number); }
    template <std::floating_point T>
    bool Read(T& number)
    {
        return ReadBytes(&number, sizeof number) && std::isfinite(number);
    }
    bool Read(bool&);
    bool Read(std::string&);
    bool Read(StringC&);
    bool Read(BlockT&);

private:
    bool ReadBytes(void* target, std::size_t size);

    std::string_view m_strRest;
};

// A row of a table of messages: see MLK_MESSAGE.
template <class... Items>
struct MessageT {
    std::uint16_t id;
    const char* name;

    // The message with these values
    ComProtocolC operator()(const Items&... items) const
    {
        ComProtocolC message(id, name);
        (void)(message.Add(items) && ...);
        return message;
    }

    // None: another message, or its items cannot be read. What follows them is passed over.
    std::optional<std::tuple<Items...>> Unpack(const ComProtocolC& message) const
    {
        ItemReaderC reader(message);
        std::tuple<Items...> items;
        const auto readAll = [&](auto&... item) { return (reader.Read(item) && ...); };
        return message.GetMsgId() == id && std::apply(readAll, items) ? std::optional(std::move(items)) : std::nullopt;
    }
};
} // namespace MLK

// MLK_MESSAGE(0x2107, MID_C_TrackingStartAtPos, double, double, double) declares the message under its name.
#define MLK_MESSAGE(id, name, ...)                                                                                     \
    inline constexpr MLK::MessageT<__VA_ARGS__> name                                                                   \
    {                                                                                                                  \
        id, #name                                                                                                      \
    }
