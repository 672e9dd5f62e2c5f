#pragma once

#include <chrono>
#include <functional>
#include <memory>

namespace UTL {
class QueueScopeC;
class RequestQueueC;
} // namespace UTL

namespace UTL {
class RequestQueueC {
public:
    // From any thread; requests run in order
    void Post(std::function<void()>);

    // Own thread: runs what is queued now; true when any ran
    bool RunPending();

    // Own thread: waits for a request at most so long, then RunPending
    bool WaitAndRun(std::chrono::milliseconds);

    // Called after every Post (wakes an outer event loop)
    void SetWakeUp(std::function<void()>);

    // Of the calling thread; empty when it has none
    static std::shared_ptr<RequestQueueC> Current();
};

// Makes a queue the calling thread's own while it lives
class QueueScopeC {
public:
    explicit QueueScopeC(std::shared_ptr<RequestQueueC>);
    ~QueueScopeC();
};
} // namespace UTL
