#pragma once

#include "Baselink/Interface.h"

#include <atomic>
#include <mutex>
#include <string>
#include <thread>

namespace CDV::COM {
// What a port is joined to, and the thread that reads it.
class ChannelC {
public:
    explicit ChannelC(unsigned char ucPort) : m_ucPort(ucPort) {}
    ~ChannelC() { Close(); }
    ChannelC(const ChannelC&) = delete;
    ChannelC& operator=(const ChannelC&) = delete;

    std::string GetTarget() const;
    void SetTcpPort(unsigned short);
    bool HasCarrier();
    RetCodeT Open();
    void Close();
    bool IsOpen() const { return m_bOpen; }
    RetCodeT Configure(const PortSettingsT&);
    void SetPower(bool bOn) { m_bPower = bOn; }
    bool HasPower() const { return m_bPower; }
    void SetReader(ReaderI*);

    // Never waits: what the partner does not take at once follows later. RC_OVERFLOW, and none of these bytes sent,
    // when too much is waiting.
    RetCodeT Write(const unsigned char*, std::size_t unLength);

private:
    bool OpenTarget(const std::string& strTarget);
    bool Listen(unsigned short unTcpPort);
    void OpenTerminal(const std::string& strPath);
    void ApplySettings();
    void Read();
    void Accept();
    bool ReadLine();
    void CloseLine();
    short GetWantedEvents();
    bool Flush();

    const unsigned char m_ucPort;
    std::atomic<bool> m_bOpen = false, m_bPower = true;
    std::atomic<unsigned short> m_unTcpPort = 0;

    // Held while a reader runs, which may remove itself.
    std::recursive_mutex m_oReaderMutex;
    ReaderI* m_poReader = nullptr;

    // Held for changes of the descriptors and for writing.
    std::mutex m_oLineMutex;
    PortSettingsT m_oSettings;
    int m_iListen = -1; // tcp: waits for a partner
    int m_iLine = -1;   // partner or terminal; −1 = nobody there
    int m_iWake = -1;   // makes the thread look again: the port has closed, or bytes wait
    std::string m_strUnsent;
    std::thread m_oThread;
};
} // namespace CDV::COM
