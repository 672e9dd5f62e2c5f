#include "Applications/WMX/Dravik/ComSerial.h"

#include "Toolbox/Log.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/file.h>
#include <termios.h>
#include <unistd.h>

namespace DVK {
namespace {
using ClockT = std::chrono::steady_clock;
using enum ComErrorT;

constexpr std::pair<int, speed_t> SPEEDS[] = {{110, B110},     {300, B300},     {600, B600},      {1200, B1200},
                                              {2400, B2400},   {4800, B4800},   {9600, B9600},    {19200, B19200},
                                              {38400, B38400}, {57600, B57600}, {115200, B115200}};
constexpr int FEWEST_BITS = 5;
constexpr tcflag_t SIZES[] = {CS5, CS6, CS7, CS8};
constexpr tcflag_t PARITY = PARENB | PARODD | CMSPAR;
constexpr tcflag_t PARITIES[] = {0, PARENB | PARODD, PARENB, PARITY, PARENB | CMSPAR}; // in the order of ParityT
constexpr tcflag_t XON_XOFF = IXON | IXOFF;

void SetFlags(tcflag_t& flags, tcflag_t mask, tcflag_t value)
{
    flags = (flags & ~mask) | value;
}

ClockT::time_point EndOf(int timeOutMs)
{
    return timeOutMs < 0 ? ClockT::time_point::max() : ClockT::now() + std::chrono::milliseconds(timeOutMs);
}
} // namespace

// The terminal, for as long as somebody uses it. One thread at a time waits or reads.
class ComSerialC::LineC {
public:
    LineC(int terminal, bool overlapped) : terminal(terminal), isOverlapped(overlapped) {}
    ~LineC() { ::close(terminal); }
    LineC(const LineC&) = delete;
    LineC& operator=(const LineC&) = delete;

    ComResultT WaitEvent(int timeOutMs)
    {
        for (const auto end = EndOf(timeOutMs);;) {
            const auto error = Fetch();
            const unsigned events = (m_strArrived.empty() ? 0U : EV_Received) |
                                    (m_strArrived.find(eventChar) == m_strArrived.npos ? 0U : EV_EventChar);
            if (events & mask)
                return {None, events & mask};
            if (const auto failure = error != None ? error : Await(POLLIN, end); failure != None)
                return {failure, EV_LineError & (failure == DeviceFailed ? mask.load() : 0)};
        }
    }

    ComResultT Read(std::span<char> buffer, int timeOutMs)
    {
        const auto end = EndOf(timeOutMs);
        auto error = Fetch();
        while (error == None && isBlocking && m_strArrived.size() < buffer.size()) {
            error = Await(POLLIN, end);
            error = error == None ? Fetch() : error;
        }
        if (error != None && (isBlocking || m_strArrived.empty()))
            return {error};
        const std::size_t count = m_strArrived.copy(buffer.data(), buffer.size());
        m_strArrived.erase(0, count);
        return {None, count};
    }

    ComResultT Write(std::string_view bytes, int timeOutMs) const
    {
        ComResultT result;
        for (const auto end = EndOf(timeOutMs); result.error == None && result.count < bytes.size();) {
            const auto written = ::write(terminal, bytes.data() + result.count, bytes.size() - result.count);
            if (written > 0)
                result.count += static_cast<std::size_t>(written);
            else
                result.error = errno == EAGAIN || errno == EINTR ? Await(POLLOUT, end) : DeviceFailed;
        }
        return result;
    }

    const int terminal;
    const bool isOverlapped;
    std::atomic<bool> isOpen = true, isBlocking = false;
    std::atomic<unsigned> mask = EV_Received | EV_Break | EV_LineError;
    std::atomic<char> eventChar = 0;

private:
    ComErrorT Fetch()
    {
        char bytes[4096];
        const auto count = ::read(terminal, bytes, sizeof bytes);
        if (count > 0)
            m_strArrived.append(bytes, static_cast<std::size_t>(count));
        return count > 0 || (count < 0 && (errno == EAGAIN || errno == EINTR)) ? None : DeviceFailed;
    }

    // In short steps, so that closing the line ends it
    ComErrorT Await(short event, ClockT::time_point end) const
    {
        constexpr int STEP_MS = 10;
        for (pollfd waiting{terminal, event, 0}; isOpen;) {
            if (::poll(&waiting, 1, STEP_MS) > 0)
                return None;
            if (ClockT::now() >= end)
                return TimeOut;
        }
        return InvalidHandle;
    }

    std::string m_strArrived;
};

ComSerialC::~ComSerialC()
{
    if (IsOpen())
        Close();
}

bool ComSerialC::IsOpen() const
{
    return m_poLine && m_poLine->isOpen;
}

ComErrorT ComSerialC::Fail(ComErrorT error, const char* operation, const char* text)
{
    UTL_LOG(UTL::LL_APPLFILE, "ComSerialC::%s - %s\n", operation, text);
    return m_eLastError = error;
}

bool ComSerialC::CheckOpen(const char* operation)
{
    m_eLastError = IsOpen() ? None : Fail(InvalidHandle, operation, "Device is not opened");
    return m_eLastError == None;
}

ComErrorT ComSerialC::Open(const std::string& device, bool overlapped)
{
    if (IsOpen())
        return Fail(AlreadyOpen, "Open", "Port already opened");
    const int terminal = ::open(device.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
    if (terminal < 0)
        return Fail(errno == ENOENT ? NotFound : AccessDenied, "Open", "Unable to open port");
    const auto line = std::make_shared<LineC>(terminal, overlapped);
    if (::flock(terminal, LOCK_EX | LOCK_NB) != 0)
        return Fail(AccessDenied, "Open", "Unable to open port");
    m_poLine = line;
    const auto error = ChangeState("Open", [](termios& state) {
        ::cfmakeraw(&state);
        state.c_cflag |= CREAD | CLOCAL;
        return true;
    });
    if (error != None)
        m_poLine.reset();
    return error;
}

ComErrorT ComSerialC::Close()
{
    if (!IsOpen())
        return Fail(None, "Close", "Method called when device is not open");
    m_poLine->isOpen = false;
    ::flock(m_poLine->terminal, LOCK_UN);
    m_poLine.reset();
    return m_eLastError = None;
}

// --- Settings

bool ComSerialC::GetState(const char* operation, termios& state)
{
    if (CheckOpen(operation) && ::tcgetattr(m_poLine->terminal, &state) != 0)
        Fail(DeviceFailed, operation, "Unable to obtain DCB information");
    return m_eLastError == None;
}

ComErrorT ComSerialC::ChangeState(const char* operation, const std::function<bool(termios&)>& change)
{
    termios state;
    if (GetState(operation, state) && (!change(state) || ::tcsetattr(m_poLine->terminal, TCSANOW, &state) != 0))
        Fail(InvalidParameter, operation, "Unable to set DCB information");
    return m_eLastError;
}

ComErrorT ComSerialC::Setup(int baudRate, int dataBits, ParityT parity, StopBitsT stopBits)
{
    return ChangeState("Setup", [=](termios& state) {
        const auto* const speed = std::ranges::find(SPEEDS, baudRate, &std::pair<int, speed_t>::first);
        const auto size = static_cast<std::size_t>(dataBits - FEWEST_BITS);
        if (speed == std::end(SPEEDS) || size >= std::size(SIZES) || parity > PAR_Space)
            return false;
        SetFlags(state.c_cflag, CSIZE | PARITY | CSTOPB,
                 SIZES[size] | PARITIES[parity] | (stopBits == STOP_Two ? CSTOPB : 0));
        SetFlags(state.c_iflag, INPCK, parity == PAR_None ? 0 : INPCK);
        return ::cfsetspeed(&state, speed->second) == 0;
    });
}

ComErrorT ComSerialC::SetupHandshaking(HandshakeT kind)
{
    if (IsOpen() && (kind < HandshakeT::Off || kind > HandshakeT::Software))
        return m_eLastError = InvalidArgument;
    return ChangeState("SetupHandshaking", [=](termios& state) {
        SetFlags(state.c_cflag, CRTSCTS, kind == HandshakeT::Hardware ? CRTSCTS : 0);
        SetFlags(state.c_iflag, XON_XOFF, kind == HandshakeT::Software ? XON_XOFF : 0);
        return true;
    });
}

ComErrorT ComSerialC::SetupReadTimeouts(ReadTimeoutT kind)
{
    if (!CheckOpen("SetupReadTimeouts"))
        return m_eLastError;
    if (kind != ReadTimeoutT::NonBlocking && kind != ReadTimeoutT::Blocking)
        return m_eLastError = InvalidArgument;
    m_poLine->isBlocking = kind == ReadTimeoutT::Blocking;
    return None;
}

ComErrorT ComSerialC::SetEventChar(char character, bool addEvent)
{
    if (CheckOpen("SetEventChar")) {
        m_poLine->eventChar = character;
        m_poLine->mask |= addEvent ? EV_EventChar : 0U;
    }
    return m_eLastError;
}

ComErrorT ComSerialC::SetMask(unsigned events)
{
    if (CheckOpen("SetMask"))
        m_poLine->mask = events;
    return m_eLastError;
}

int ComSerialC::GetBaudrate()
{
    termios state;
    if (!GetState("GetBaudrate", state))
        return -1;
    const auto* const speed = std::ranges::find(SPEEDS, ::cfgetospeed(&state), &std::pair<int, speed_t>::second);
    return speed == std::end(SPEEDS) ? -1 : speed->first;
}

int ComSerialC::GetDataBits()
{
    termios state;
    return GetState("GetDataBits", state)
               ? FEWEST_BITS + static_cast<int>(std::ranges::find(SIZES, state.c_cflag & CSIZE) - SIZES)
               : -1;
}

int ComSerialC::GetParity()
{
    termios state;
    if (!GetState("GetParity", state))
        return -1;
    return state.c_cflag & PARENB ? static_cast<int>(std::ranges::find(PARITIES, state.c_cflag & PARITY) - PARITIES)
                                  : PAR_None;
}

int ComSerialC::GetStopBits()
{
    termios state;
    return !GetState("GetStopBits", state) ? -1 : state.c_cflag & CSTOPB ? STOP_Two : STOP_One;
}

ComSerialC::HandshakeT ComSerialC::GetHandshaking()
{
    termios state;
    if (!GetState("GetHandshaking", state))
        return HandshakeT::Unknown;
    return state.c_cflag & CRTSCTS                  ? HandshakeT::Hardware
           : (state.c_iflag & XON_XOFF) == XON_XOFF ? HandshakeT::Software
                                                    : HandshakeT::Off;
}

unsigned ComSerialC::GetEventMask()
{
    return CheckOpen("GetEventMask") ? m_poLine->mask.load() : 0;
}

char ComSerialC::GetEventChar()
{
    return CheckOpen("GetEventChar") ? m_poLine->eventChar.load() : '\0';
}

// --- Waiting, reading, writing

ComResultT ComSerialC::Run(const char* operation, const char* failure, ComOverlappedT* overlapped, int timeOutMs,
                           std::function<ComResultT(LineC&, int)> work)
{
    if (!CheckOpen(operation))
        return {m_eLastError};
    if (!m_poLine->isOverlapped && (overlapped || timeOutMs != INFINITE))
        return {Fail(InvalidFunction, operation, "Overlapped I/O is disabled, specified parameters are illegal.")};
    if (overlapped) {
        *overlapped = std::async(std::launch::async, [line = m_poLine, work] { return work(*line, INFINITE); });
        return {m_eLastError = Pending};
    }
    const auto result = work(*m_poLine, timeOutMs);
    m_eLastError = result.error;
    if (result.error != None && result.error != TimeOut)
        Fail(result.error, operation, failure);
    return result;
}

ComResultT ComSerialC::WaitEvent(ComOverlappedT* overlapped, int timeOutMs)
{
    return Run("WaitEvent", "Unable to wait for COM event", overlapped, timeOutMs, &LineC::WaitEvent);
}

ComResultT ComSerialC::Read(std::span<char> buffer, ComOverlappedT* overlapped, int timeOutMs)
{
    return Run("Read", "Unable to read the data", overlapped, timeOutMs,
               [=](LineC& line, int ms) { return line.Read(buffer, ms); });
}

ComResultT ComSerialC::Write(std::string_view bytes, ComOverlappedT* overlapped, int timeOutMs)
{
    return Run("Write", "Unable to write the data", overlapped, timeOutMs,
               [=](LineC& line, int ms) { return line.Write(bytes, ms); });
}

unsigned long ComReceiveThreadProc(ComReceiveParamsT& params)
{
    ComSerialC port(params.port);
    char packet[550];
    while (port.IsOpen() && !params.stop) {
        auto result = port.WaitEvent();
        if (result.error == None && !params.stop)
            result = port.Read(packet);
        if (params.stop)
            break;
        if (result.error != None) {
            UTL_LOG(UTL::LL_APPLFILE, "Error reading from COM port\n");
            break;
        }
        if (result.count > 0) {
            UTL_LOG(UTL::LL_APPLFILE, "Got packet of length %zu\n", result.count);
            params.receiver.OnDataReceived({packet, result.count});
        }
    }
    return 0;
}
} // namespace DVK
