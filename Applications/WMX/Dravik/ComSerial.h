#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <future>
#include <memory>
#include <span>
#include <string>
#include <string_view>

struct termios;

// A serial line of its own, beside the instrument's ports. What arrives in envelopes can be taken in with
// MLK::ComProtocolC::CreateFromLB2.
namespace DVK {
enum class ComErrorT : std::uint32_t {
    None = 0,
    InvalidFunction = 1,
    NotFound = 2,
    AccessDenied = 5,
    InvalidHandle = 6,
    DeviceFailed = 31,
    InvalidParameter = 87,
    Pending = 997,
    AlreadyOpen = 1247,
    TimeOut = 1460,
    InvalidArgument = 0x80070057
};

struct ComResultT {
    ComErrorT error = ComErrorT::None;

    // Bytes read or written; of a wait, the events
    std::size_t count = 0;
};

// The end of an operation that has answered Pending. Its buffer must live until then.
using ComOverlappedT = std::future<ComResultT>;

class ComSerialC {
public:
    enum class HandshakeT { Unknown = -1, Off = 0, Hardware = 1, Software = 2 };
    enum class ReadTimeoutT { NonBlocking = 0, Blocking = 1 };
    enum ParityT { PAR_None = 0, PAR_Odd = 1, PAR_Even = 2, PAR_Mark = 3, PAR_Space = 4 };
    enum StopBitsT { STOP_One = 0, STOP_Two = 2 };
    enum EventT : unsigned { EV_Received = 0x1, EV_EventChar = 0x2, EV_Break = 0x40, EV_LineError = 0x80 };
    static constexpr int INFINITE = -1;

    ComSerialC() = default;

    // Works the same line: when either closes, it is closed for both.
    ComSerialC(const ComSerialC& other) : m_poLine(other.m_poLine) {}
    ComSerialC& operator=(const ComSerialC&) = delete;
    virtual ~ComSerialC();

    // For this program alone. Without `overlapped` operations take neither a time-out nor a record.
    ComErrorT Open(const std::string& device, bool overlapped);
    ComErrorT Close();
    bool IsOpen() const;
    ComErrorT GetLastError() const { return m_eLastError; }

    ComErrorT Setup(int baudRate, int dataBits, ParityT, StopBitsT);
    ComErrorT SetupHandshaking(HandshakeT);

    // Blocking: a read waits for the whole count
    ComErrorT SetupReadTimeouts(ReadTimeoutT);
    ComErrorT SetEventChar(char, bool addEvent);
    ComErrorT SetMask(unsigned events);

    // -1 on failure
    int GetBaudrate();
    int GetDataBits();
    int GetParity();
    int GetStopBits();
    HandshakeT GetHandshaking();

    // 0 on failure
    unsigned GetEventMask();
    char GetEventChar();

    // With a record they answer Pending at once.
    ComResultT WaitEvent(ComOverlappedT* = nullptr, int timeOutMs = INFINITE);
    ComResultT Read(std::span<char>, ComOverlappedT* = nullptr, int timeOutMs = INFINITE);
    ComResultT Write(std::string_view, ComOverlappedT* = nullptr, int timeOutMs = INFINITE);

private:
    class LineC;

    ComErrorT Fail(ComErrorT, const char* operation, const char* text);
    bool CheckOpen(const char* operation);
    bool GetState(const char* operation, termios&);
    ComErrorT ChangeState(const char* operation, const std::function<bool(termios&)>&);
    ComResultT Run(const char* operation, const char* failure, ComOverlappedT*, int timeOutMs,
                   std::function<ComResultT(LineC&, int timeOutMs)>);

    std::shared_ptr<LineC> m_poLine;
    ComErrorT m_eLastError = ComErrorT::None;
};

class ComReceiverI {
public:
    virtual ~ComReceiverI() = default;
    virtual void OnDataReceived(std::string_view) = 0;
};

struct ComReceiveParamsT {
    const ComSerialC& port;
    ComReceiverI& receiver;

    // Seen when the present wait has ended
    std::atomic<bool> stop = false;
};

// For a thread of its own: hands on what arrives until it is stopped or the line fails, then closes the port.
unsigned long ComReceiveThreadProc(ComReceiveParamsT&);
} // namespace DVK
