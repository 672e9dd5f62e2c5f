#pragma once

#include "Baselink/Registry.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <unistd.h>

// What is plugged into a port, on a pseudo-terminal. Make it before the instrument is switched on.
class PartnerC {
public:
    // On a terminal that is no port of the instrument
    PartnerC() : m_iTerminal(::posix_openpt(O_RDWR | O_NOCTTY)) { ::unlockpt(m_iTerminal); }

    explicit PartnerC(int iPort) : PartnerC()
    {
        BSS::UTI::RegistryC::Instance().SetString("Ports", "Port" + std::to_string(iPort), GetDevice());
    }
    ~PartnerC() { ::close(m_iTerminal); }
    PartnerC(const PartnerC&) = delete;
    PartnerC& operator=(const PartnerC&) = delete;

    std::string GetDevice() const { return ::ptsname(m_iTerminal); }

    void Say(const std::string& str) const { EXPECT_EQ(::write(m_iTerminal, str.data(), str.size()), std::ssize(str)); }

    bool HasMore(int iPatienceMs = 40000) const
    {
        pollfd oWaiting{m_iTerminal, POLLIN, 0};
        return ::poll(&oWaiting, 1, iPatienceMs) > 0;
    }

    // Less when nothing more comes
    std::string Hear(std::size_t unLength) const
    {
        std::string strHeard;
        for (char c; strHeard.size() < unLength && HasMore() && ::read(m_iTerminal, &c, 1) == 1;)
            strHeard += c;
        return strHeard;
    }
    bool Hears(const std::string& str) const { return Hear(str.size()) == str; }

    // To the connection test of the remote commands. Asks again while the start has not enabled them: "26"
    bool GetsAnswer() const
    {
        std::string strAnswer;
        do {
            Say("1000\n");
            strAnswer = Hear(3);
        } while (strAnswer == "26\r" && Hears("\n"));
        return strAnswer == "0\r\n";
    }

private:
    const int m_iTerminal;
};
