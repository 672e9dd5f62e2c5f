#pragma once

#include <functional>
#include <memory>

namespace OBS {
class MultipleObserverC;
class ObserverC;
class SubjectC;
struct CommandC;
} // namespace OBS
namespace UTL {
class RequestQueueC;
}

namespace OBS {

// When an observer's handler runs after SubjectC::Notify
enum UpdateModeT {
    // Later, from the request queue of the observer's thread (the default)
    UM_QUEUED = 0,
    // Inside Notify when that is called on the observer's thread, else as UM_QUEUED
    UM_IMMEDIATE = 1,
    // Inside Notify, on whatever thread calls it: for handlers that only store and signal
    UM_DIRECT = 2
};

// Not copyable
class SubjectC {
public:
    SubjectC();

    // Releases its observers
    virtual ~SubjectC();

    // See the modes above
    void Notify(unsigned short unEvent = 0, unsigned long ulData = 0);

    // Handled when the call returns
    void NotifySync(unsigned short unEvent = 0, unsigned long ulData = 0);

    bool HasObservers() const;

protected:
    // For subjects that mirror a remote one

    // Before an observer is entered; false refuses it
    virtual bool OnAttach() { return true; }

    // After it has been entered
    virtual void OnAttached() {}

    // After it has been removed; not called from ~SubjectC
    virtual void OnDetached() {}
};

// One handler on at most one subject; not copyable
class ObserverC {
public:
    using HandlerT = std::function<void(unsigned short unEvent, unsigned long ulData)>;

    explicit ObserverC(HandlerT, UpdateModeT = UM_QUEUED);
    template <class C, class D>
    ObserverC(void (C::*)(unsigned short, unsigned long), D*, UpdateModeT = UM_QUEUED);

    // Handler that needs neither value
    template <class C, class D>
    ObserverC(void (C::*)(), D*, UpdateModeT = UM_QUEUED);

    // Detaches
    ~ObserverC();

    // Leaves the old subject; false for null or a refusal
    bool Attach(SubjectC*);

    bool Attach(SubjectC&);
    void Detach();
    bool IsAttached() const;

    // Deliver there instead of on the attaching thread
    void SetQueue(std::shared_ptr<UTL::RequestQueueC>);
};

// The same handler on any number of subjects
class MultipleObserverC {
public:
    explicit MultipleObserverC(ObserverC::HandlerT, UpdateModeT = UM_QUEUED);
    template <class C, class D>
    MultipleObserverC(void (C::*)(unsigned short, unsigned long), D*, UpdateModeT = UM_QUEUED);
    template <class C, class D>
    MultipleObserverC(void (C::*)(), D*, UpdateModeT = UM_QUEUED);
    ~MultipleObserverC();
    void SetQueue(std::shared_ptr<UTL::RequestQueueC>);

    // Adds; a subject already observed is not added twice
    bool Attach(SubjectC*);

    void Detach(SubjectC*);

    // All
    void Detach();
};

// Empty; deriving from it is allowed and never needed
struct CommandC {};
} // namespace OBS
