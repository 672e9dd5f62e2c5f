#pragma once

#include <arpa/inet.h>
#include <stdexcept>
#include <unistd.h>

// A port of the local host that nobody else is given; a server can listen beside it.
class ReservedPortC {
public:
    ReservedPortC()
    {
        const int iOn = 1;
        ::setsockopt(m_iSocket, SOL_SOCKET, SO_REUSEADDR, &iOn, sizeof iOn);
        socklen_t unSize = sizeof m_oAddress;
        if (::bind(m_iSocket, Address(), unSize) != 0 || ::getsockname(m_iSocket, Address(), &unSize) != 0)
            throw std::runtime_error("no port is free");
    }
    ~ReservedPortC() { ::close(m_iSocket); }

    unsigned short Number() const { return ntohs(m_oAddress.sin_port); }

    // Accepts connections from now on, and says nothing.
    void Occupy() const { ::listen(m_iSocket, 8); }

    // A socket to whoever listens there; reading gives up after a minute.
    int Connect() const
    {
        const int iLine = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        const timeval oPatience{60, 0};
        ::setsockopt(iLine, SOL_SOCKET, SO_RCVTIMEO, &oPatience, sizeof oPatience);
        if (::connect(iLine, reinterpret_cast<const sockaddr*>(&m_oAddress), sizeof m_oAddress) != 0)
            throw std::runtime_error("nobody listens");
        return iLine;
    }

private:
    sockaddr* Address() { return reinterpret_cast<sockaddr*>(&m_oAddress); }

    const int m_iSocket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in m_oAddress{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
};
