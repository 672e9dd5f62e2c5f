#pragma once

#include "Common/MessageLink/ComProtocol.h"
#include "NimboCore/Ports/Lb2Frame.h"
#include "NimboCore/Ports/Test/TestPartner.h"

#include <deque>

// The computer at the other end of a port, for tests of the whole instrument. Make it before that is switched on. What
// does not come throws, which ends the test.
class PeerC {
public:
    using MessageC = MLK::ComProtocolC;

    // Its messages go to that application; bare, or inside the frames of the remote-control link.
    PeerC(int port, std::uint16_t address, bool isInLink = true)
        : m_oLine(port), m_unAddress(address), m_bInLink(isInLink)
    {}

    // On the line as they are
    void SayRaw(const std::string& bytes) const { m_oLine.Say(bytes); }

    // As a message in good frames
    void Say(const std::string& bytes) const
    {
        std::string frame = "AM" + Word(m_unAddress) + Word(bytes.size()) + bytes;
        frame += Word(Crc(frame));
        SayRaw(m_bInLink ? NDV::LB2::Encode({NDV::LB2::APPLICATION, frame}) : frame);
    }

    // With the next number, which it answers
    std::uint8_t Send(MessageC message)
    {
        message.SetSequId1(m_ucNumber = m_ucNumber == 255 ? 16 : m_ucNumber + 1);
        Say(message.GetBytes());
        return m_ucNumber;
    }

    void Answer(const MessageC& request, MessageC answer)
    {
        answer.SetSequId2(request.GetSequId1());
        Send(answer);
    }

    // What comes before the answer is kept for Next.
    MessageC AwaitAnswer(std::uint8_t number)
    {
        for (;; m_deqHeard.push_back(m_oLast)) {
            if (Hear().GetSequId2() == number)
                return m_oLast;
        }
    }
    MessageC Ask(const MessageC& request) { return AwaitAnswer(Send(request)); }

    // Until one is heard
    MessageC AskAgain(const MessageC& request)
    {
        for (const auto end = GetEnd();; Check(end)) {
            const auto number = Send(request);
            for (const auto pause = ClockT::now() + std::chrono::milliseconds(1500); ClockT::now() < pause;)
                if (m_oLine.HasMore(100) && Hear().GetSequId2() == number)
                    return m_oLast;
        }
    }

    MessageC Next()
    {
        if (m_deqHeard.empty())
            return Hear();
        const auto message = m_deqHeard.front();
        m_deqHeard.pop_front();
        return message;
    }

    // The ids up to and with that one
    std::vector<int> IdsUntil(std::uint16_t id)
    {
        std::vector<int> ids;
        for (const auto end = GetEnd(); ids.empty() || ids.back() != id; Check(end))
            ids.push_back(Next().GetMsgId());
        return ids;
    }

    // Passes over all others.
    MessageC Await(std::uint16_t id)
    {
        for (const auto end = GetEnd();; Check(end)) {
            if (auto message = Next(); message.GetMsgId() == id)
                return message;
        }
    }
    template <class... Items>
    std::tuple<Items...> Await(const MLK::MessageT<Items...>& message)
    {
        return message.Unpack(Await(message.id)).value();
    }

    // What has been kept
    void Forget() { m_deqHeard.clear(); }

private:
    using ClockT = std::chrono::steady_clock;
    static ClockT::time_point GetEnd() { return ClockT::now() + std::chrono::seconds(40); }
    static void Check(ClockT::time_point end)
    {
        if (ClockT::now() > end)
            throw std::runtime_error("The awaited message does not come.");
    }

    static std::string Word(std::size_t number) { return {static_cast<char>(number), static_cast<char>(number >> 8)}; }

    static unsigned Crc(const std::string& bytes)
    {
        unsigned crc = 0;
        for (const unsigned char byte : bytes) {
            crc ^= byte;
            for (int bit = 0; bit < 8; ++bit)
                crc = crc >> 1 ^ (crc & 1 ? 0xA001 : 0);
        }
        return crc;
    }

    std::string Read(std::size_t length) const
    {
        auto bytes = m_oLine.Hear(length);
        if (bytes.size() < length)
            throw std::runtime_error("The instrument is silent.");
        return bytes;
    }

    const MessageC& Hear()
    {
        if (m_bInLink && Read(5).substr(0, 3) != std::string("\xB2\2\0", 3))
            throw std::runtime_error("This is no link frame with a message.");
        const auto head = Read(6);
        m_oLast = MessageC::FromBytes(Read(std::uint8_t(head[4]) | std::uint8_t(head[5]) << 8)).value();
        Read(m_bInLink ? 4 : 2);
        return m_oLast;
    }

    const PartnerC m_oLine;
    const std::uint16_t m_unAddress;
    const bool m_bInLink;
    std::uint8_t m_ucNumber = 16;
    MessageC m_oLast;
    std::deque<MessageC> m_deqHeard;
};
