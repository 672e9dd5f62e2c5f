#pragma once

#include "Baselink/ReturnCode.h"

#include <Caldora.hh>
#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <source_location>

namespace CMH {
// While it exists, the calls of its thread must be done within this time altogether; other calls have a time limit
// each.
class CallTimeC {
public:
    explicit CallTimeC(std::chrono::milliseconds);
    ~CallTimeC();
    CallTimeC(const CallTimeC&) = delete;
    CallTimeC& operator=(const CallTimeC&) = delete;

private:
    omni_thread::ensure_self m_oThread;
};

// Of one call, from the settings
std::chrono::milliseconds GetTimeLimit();

// The broker, the callback object, and a reference to each object of the board. One at a time in a process.
class CorbaCmdIfC {
public:
    // fnBroken is called by whoever finds that the server is gone or silent; the references are dropped by then.
    explicit CorbaCmdIfC(std::function<void()> fnBroken) : m_fnBroken(std::move(fnBroken)) {}
    ~CorbaCmdIfC() { shutdown(); }

    // Listens for callbacks. False, after telling the user and a panic, when it cannot.
    bool init(PortableServer::Servant poCallBack);

    // Waits for the callbacks that are running.
    void shutdown();

    // True when the server has all objects; with fewer, none is kept. Gives up when fnGoOn answers false.
    bool resolveAll(const std::function<bool()>& fnGoOn);
    void dropAll();
    bool isResolved() const { return GetReferences() != nullptr; }

    // Hands the object of that repository id to fnCall. False, and logged, when there is none or the call has failed.
    bool invoke(const char* szId, const std::function<void(CORBA::Object_ptr)>& fnCall, const std::source_location&);

private:
    using ReferencesT = std::map<std::string_view, CORBA::Object_var>;

    void Listen(unsigned long ulPort, PortableServer::Servant);
    std::shared_ptr<const ReferencesT> GetReferences() const;
    void Break(const std::shared_ptr<const ReferencesT>&);

    const std::function<void()> m_fnBroken;
    CORBA::ORB_var m_poOrb;
    std::string m_strServer;
    mutable std::mutex m_oMutex;
    std::shared_ptr<const ReferencesT> m_poReferences;
};
} // namespace CMH
