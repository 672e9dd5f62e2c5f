#pragma once

#include "Baselink/Interface.h"

#include <filesystem>
#include <fstream>
#include <memory>
#include <mutex>
#include <string>

// What listens to a port for the instrument: a scan, and GNSS corrections with their log and its replay.
namespace CDV {
// Collects what arrives on the scan port.
class ScanControllerC : public ReaderI {
public:
    // Of more than this the oldest bytes go.
    static constexpr std::size_t CAPACITY = 4096;

    // Forgets what it has heard.
    void init() { take(); }

    // What has arrived since the last call.
    std::string take();

    void onReceived(const unsigned char*, unsigned short unLength) override;

private:
    std::mutex m_oMutex;
    std::string m_strHeard;
};

// Appends what it hears to a file, byte for byte.
class FileLoggerC : public ReaderI {
public:
    explicit FileLoggerC(const std::filesystem::path&);

    // False once the file could not be opened or written.
    bool isGood();

    void onReceived(const unsigned char*, unsigned short unLength) override;

private:
    std::mutex m_oMutex;
    std::ofstream m_oFile;
};

// Plays a logged file to one receiver, at the pace of its caller.
class ReplayDispatcherC {
public:
    explicit ReplayDispatcherC(const std::filesystem::path&);

    // Null removes it; waits until a running dispatch has ended.
    void setReceiver(ReaderI*);

    // The number of bytes handed on: 0 at the file's end, and without receiver or file.
    unsigned short dispatch(unsigned short unMaxLength);

private:
    std::mutex m_oMutex;
    std::ifstream m_oFile;
    ReaderI* m_poReceiver = nullptr;
};

// Real-time input: passes GNSS corrections on to whoever computes with them.
class CorrectionInputC : public InterfaceBaseC, private ReaderI {
public:
    // The consumer outlives the interface.
    explicit CorrectionInputC(ReaderI& oConsumer) : m_oConsumer(oConsumer) {}
    ~CorrectionInputC() override { setReplay(nullptr); }
    InterfaceKindT getKind() const override { return RTME_IN_INTERF; }

    // Both before it is put on a port; null = none. During a replay it does not hear the port.
    void setLogger(std::shared_ptr<FileLoggerC> poLogger) { m_poLogger = std::move(poLogger); }
    void setReplay(std::shared_ptr<ReplayDispatcherC>);

    ReaderI* getReader() override { return m_poReplay ? nullptr : this; }

private:
    void onReceived(const unsigned char*, unsigned short unLength) override;

    ReaderI& m_oConsumer;
    std::shared_ptr<FileLoggerC> m_poLogger;
    std::shared_ptr<ReplayDispatcherC> m_poReplay;
};
} // namespace CDV
