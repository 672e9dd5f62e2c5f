#pragma once

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>

namespace UTL {
// Requests that any thread posts and one thread runs, in order.
class RequestQueueC {
public:
    void Post(std::function<void()>);

    // Runs what is queued now; true when any ran. A request posted meanwhile waits for the next call. A nested call
    // goes on where the outer one stands. An exception of a request passes through; the others stay queued.
    bool RunPending();

    // Waits for a request at most so long, then RunPending.
    bool WaitAndRun(std::chrono::milliseconds);

    // Drops what is queued.
    void Clear();

    // Called after every Post, on the posting thread: wakes an outer event loop.
    void SetWakeUp(std::function<void()>);

    // Of the calling thread; empty when it has none.
    static std::shared_ptr<RequestQueueC> Current();

private:
    std::mutex m_oMutex;
    std::condition_variable m_oPosted;
    std::deque<std::function<void()>> m_oRequests;
    std::uint64_t m_ulTaken = 0; // requests taken out so far
    std::shared_ptr<const std::function<void()>> m_poWakeUp;
};

// Makes a queue the calling thread's own while it lives.
class QueueScopeC {
public:
    explicit QueueScopeC(std::shared_ptr<RequestQueueC>);
    ~QueueScopeC();
    QueueScopeC(const QueueScopeC&) = delete;
    QueueScopeC& operator=(const QueueScopeC&) = delete;

private:
    std::shared_ptr<RequestQueueC> m_poOuter;
};
} // namespace UTL
