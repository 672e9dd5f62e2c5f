#include "Baselink/Channel.h"

#include "Baselink/ApplCommunicator.h"
#include "Baselink/Files/IniFile.h"
#include "Baselink/Files/PathMap.h"
#include "Baselink/Registry.h"
#include "Baselink/Sensor.h"
#include "Toolbox/Log.h"

#include <arpa/inet.h>
#include <cerrno>
#include <fcntl.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <termios.h>
#include <unistd.h>

namespace CDV::COM {
namespace {
constexpr std::size_t MAX_UNSENT = 0x10000;
constexpr std::string_view FILE_TARGET = "file:";

void CloseDescriptor(int& i)
{
    if (i >= 0)
        ::close(i);
    i = -1;
}

speed_t ToSpeed(unsigned long ulBaudRate)
{
    switch (ulBaudRate) {
    case 1200:
        return B1200;
    case 2400:
        return B2400;
    case 4800:
        return B4800;
    case 9600:
        return B9600;
    case 19200:
        return B19200;
    case 38400:
        return B38400;
    case 57600:
        return B57600;
    }
    return B115200;
}

tcflag_t ToControlFlags(const PortSettingsT& o)
{
    constexpr tcflag_t SIZES[] = {CS5, CS6, CS7, CS8};
    tcflag_t ulFlags = CREAD | SIZES[std::clamp<int>(o.ucDataBits, 5, 8) - 5];
    if (o.bLocal)
        ulFlags |= CLOCAL;
    if (o.ucParity != 0)
        ulFlags |= PARENB;
    if (o.ucParity == 2)
        ulFlags |= PARODD;
    if (o.ucStopBits == 2)
        ulFlags |= CSTOPB;
    if (o.bFlowControl)
        ulFlags |= CRTSCTS;
    return ulFlags;
}
} // namespace

std::string ChannelC::GetTarget() const
{
    const std::string strTarget = BSS::UTI::RegistryC::Instance().GetString("Ports", "Port" + std::to_string(m_ucPort));
    return strTarget.empty() && m_unTcpPort != 0 ? "tcp:" + std::to_string(m_unTcpPort) : strTarget;
}

void ChannelC::SetTcpPort(unsigned short unTcpPort)
{
    const std::string strBefore = GetTarget();
    m_unTcpPort = unTcpPort;
    if (GetTarget() != strBefore)
        Close();
}

bool ChannelC::HasCarrier()
{
    const std::lock_guard oGuard(m_oLineMutex);
    int iSignals = 0;
    return m_iLine >= 0 && m_bPower && (::ioctl(m_iLine, TIOCMGET, &iSignals) != 0 || (iSignals & TIOCM_CAR) != 0);
}

RetCodeT ChannelC::Open()
{
    if (m_bOpen)
        return RC_OK;
    const std::string strTarget = GetTarget();
    if (!strTarget.empty()) {
        const std::lock_guard oGuard(m_oLineMutex);
        if (!OpenTarget(strTarget)) {
            UTL_LOG(UTL::LL_ASSERT, "Port %d cannot be joined to \"%s\"\n", m_ucPort, strTarget.c_str());
            return CPI::RC_FAILED;
        }
        m_iWake = ::eventfd(0, EFD_CLOEXEC);
        if (!strTarget.starts_with(FILE_TARGET))
            m_oThread = std::thread(&ChannelC::Read, this);
    }
    m_bOpen = true;
    return RC_OK;
}

bool ChannelC::OpenTarget(const std::string& strTarget)
{
    constexpr std::string_view TCP = "tcp:";
    if (strTarget.starts_with(FILE_TARGET)) {
        constexpr unsigned short INTERNAL = 0;
        const auto oData = CDT::FIL::PathMapC::getRoot(INTERNAL).parent_path();
        m_iLine = ::open((oData / strTarget.substr(FILE_TARGET.size())).c_str(),
                         O_WRONLY | O_CREAT | O_APPEND | O_NONBLOCK | O_CLOEXEC, 0644);
        return m_iLine >= 0;
    }
    if (!strTarget.starts_with(TCP)) {
        OpenTerminal(strTarget);
        return m_iLine >= 0;
    }
    const auto oulPort = BSS::UTI::ToUnsigned(std::string_view(strTarget).substr(TCP.size()));
    return oulPort && *oulPort > 0 && *oulPort <= 0xFFFF && Listen(static_cast<unsigned short>(*oulPort));
}

bool ChannelC::Listen(unsigned short unTcpPort)
{
    m_iListen = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    const int iOn = 1;
    ::setsockopt(m_iListen, SOL_SOCKET, SO_REUSEADDR, &iOn, sizeof iOn);
    sockaddr_in oAddress{};
    oAddress.sin_family = AF_INET;
    oAddress.sin_port = htons(unTcpPort);
    oAddress.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    if (::bind(m_iListen, reinterpret_cast<const sockaddr*>(&oAddress), sizeof oAddress) == 0 &&
        ::listen(m_iListen, 1) == 0)
        return true;
    CloseDescriptor(m_iListen);
    return false;
}

void ChannelC::OpenTerminal(const std::string& strPath)
{
    m_iLine = ::open(strPath.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
    if (m_iLine >= 0 && !::isatty(m_iLine))
        CloseDescriptor(m_iLine);
    ApplySettings();
}

void ChannelC::ApplySettings()
{
    termios oTerminal;
    if (m_iLine < 0 || ::tcgetattr(m_iLine, &oTerminal) != 0)
        return;
    ::cfmakeraw(&oTerminal);
    oTerminal.c_cflag = ToControlFlags(m_oSettings);
    ::cfsetspeed(&oTerminal, ToSpeed(m_oSettings.ulBaudRate));
    ::tcsetattr(m_iLine, TCSANOW, &oTerminal);
}

RetCodeT ChannelC::Configure(const PortSettingsT& oSettings)
{
    const std::lock_guard oGuard(m_oLineMutex);
    m_oSettings = oSettings;
    ApplySettings();
    return RC_OK;
}

void ChannelC::Close()
{
    if (!m_bOpen.exchange(false))
        return;
    if (m_oThread.joinable()) {
        ::eventfd_write(m_iWake, 1);
        m_oThread.join();
    }
    const std::lock_guard oGuard(m_oLineMutex);
    Flush();
    m_strUnsent.clear();
    CloseDescriptor(m_iListen);
    CloseDescriptor(m_iLine);
    CloseDescriptor(m_iWake);
}

void ChannelC::SetReader(ReaderI* po)
{
    const std::lock_guard oGuard(m_oReaderMutex);
    m_poReader = po;
}

// Only this thread changes the descriptors while it runs. The listening one waits while a partner is there.
void ChannelC::Read()
{
    for (;;) {
        pollfd aWaiting[] = {{m_iWake, POLLIN, 0}, {m_iLine >= 0 ? m_iLine : m_iListen, GetWantedEvents(), 0}};
        if (::poll(aWaiting, 2, -1) < 0 && errno != EINTR)
            return;
        if (eventfd_t ulCalls; aWaiting[0].revents != 0 && (::eventfd_read(m_iWake, &ulCalls) != 0 || !m_bOpen))
            return;
        if (aWaiting[1].revents & POLLOUT) {
            const std::lock_guard oGuard(m_oLineMutex);
            Flush();
        }
        if ((aWaiting[1].revents & ~POLLOUT) == 0)
            continue;
        if (m_iLine < 0)
            Accept();
        else if (!ReadLine())
            CloseLine();
    }
}

short ChannelC::GetWantedEvents()
{
    const std::lock_guard oGuard(m_oLineMutex);
    return m_strUnsent.empty() ? POLLIN : POLLIN | POLLOUT;
}

void ChannelC::Accept()
{
    const int iPartner = ::accept4(m_iListen, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (iPartner < 0)
        return;
    const int iOn = 1;
    ::setsockopt(iPartner, IPPROTO_TCP, TCP_NODELAY, &iOn, sizeof iOn);
    CPI::Sensor()->GetApplCommunicator()->onNewPartner(m_ucPort);
    const std::lock_guard oGuard(m_oLineMutex);
    m_iLine = iPartner;
}

void ChannelC::CloseLine()
{
    const std::lock_guard oGuard(m_oLineMutex);
    m_strUnsent.clear();
    CloseDescriptor(m_iLine);
}

// False when the partner has gone.
bool ChannelC::ReadLine()
{
    unsigned char aBytes[4096];
    const ssize_t lRead = ::read(m_iLine, aBytes, sizeof aBytes);
    if (lRead < 0 && (errno == EAGAIN || errno == EINTR))
        return true;
    if (lRead <= 0)
        return false;
    const std::lock_guard oGuard(m_oReaderMutex);
    if (m_poReader && m_bPower)
        m_poReader->onReceived(aBytes, static_cast<unsigned short>(lRead));
    return true;
}

RetCodeT ChannelC::Write(const unsigned char* pBytes, std::size_t unLength)
{
    const std::lock_guard oGuard(m_oLineMutex);
    if (!m_bOpen)
        return CPI::RC_NOT_OPEN;
    if (m_iLine < 0 || !m_bPower)
        return RC_OK;
    if (m_strUnsent.size() + unLength > MAX_UNSENT)
        return Flush() ? CPI::RC_OVERFLOW : CPI::RC_FAILED;
    m_strUnsent.append(pBytes, pBytes + unLength);
    if (!Flush())
        return CPI::RC_FAILED;
    if (!m_strUnsent.empty())
        ::eventfd_write(m_iWake, 1);
    return RC_OK;
}

// As much as the line takes now; the caller holds its mutex. A partner that has gone is no failure.
bool ChannelC::Flush()
{
    while (!m_strUnsent.empty()) {
        // A socket must not end the program with a signal when its partner has gone.
        const ssize_t lWritten = m_iListen >= 0 ? ::send(m_iLine, m_strUnsent.data(), m_strUnsent.size(), MSG_NOSIGNAL)
                                                : ::write(m_iLine, m_strUnsent.data(), m_strUnsent.size());
        if (lWritten > 0) {
            m_strUnsent.erase(0, static_cast<std::size_t>(lWritten));
        } else if (lWritten == 0 || errno == EAGAIN) {
            break;
        } else if (errno != EINTR) {
            m_strUnsent.clear();
            return errno == EPIPE || errno == ECONNRESET;
        }
    }
    return true;
}
} // namespace CDV::COM
