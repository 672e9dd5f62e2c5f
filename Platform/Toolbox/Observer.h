#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <vector>

namespace UTL {
class RequestQueueC;
}

// Subjects tell observers that something has happened. Attaching, detaching and destroying either side is safe at any
// moment, also inside a handler.
namespace OBS {
class HandlerC;
class LinkC;
class SubjectCoreC;

// When an observer's handler runs after SubjectC::Notify. An observer's thread is the one that attached it; on a thread
// without a request queue the handler runs inside Notify.
enum UpdateModeT {
    UM_QUEUED = 0,    // later, from the request queue of the observer's thread
    UM_IMMEDIATE = 1, // inside Notify when that is called on the observer's thread, else as UM_QUEUED
    UM_DIRECT = 2     // inside Notify, on whatever thread calls it: for handlers that only store and signal
};

class SubjectC {
public:
    SubjectC();
    virtual ~SubjectC();
    SubjectC(const SubjectC&) = delete;
    SubjectC& operator=(const SubjectC&) = delete;

    // Serves the observers in the order of attaching, see the modes above. Data that dies after the call needs
    // NotifySync.
    void Notify(unsigned short unEvent = 0, unsigned long ulData = 0);

    // Observers whose thread is the calling one have been served when it returns, the others as by Notify.
    void NotifySync(unsigned short unEvent = 0, unsigned long ulData = 0);

    bool HasObservers() const;

protected:
    // For subjects that mirror a remote one.
    virtual bool OnAttach() { return true; } // before an observer is entered; false refuses it
    virtual void OnAttached() {}             // after it has been entered
    virtual void OnDetached() {}             // after it has been removed; not called from the destructor

private:
    friend class SubjectCoreC;
    friend class MultipleObserverC;
    std::shared_ptr<SubjectCoreC> m_poCore;
};

// The same handler on any number of subjects. Declare observers as the last members of a class, so that they go first.
class MultipleObserverC {
public:
    using HandlerT = std::function<void(unsigned short unEvent, unsigned long ulData)>;

    explicit MultipleObserverC(HandlerT, UpdateModeT = UM_QUEUED);

    template <class C, class D>
    MultipleObserverC(void (C::*pfnHandler)(unsigned short, unsigned long), D* poObject, UpdateModeT eMode = UM_QUEUED)
        : MultipleObserverC(
              [=](unsigned short unEvent, unsigned long ulData) { (poObject->*pfnHandler)(unEvent, ulData); }, eMode)
    {}

    // For a handler that needs neither value.
    template <class C, class D>
    MultipleObserverC(void (C::*pfnHandler)(), D* poObject, UpdateModeT eMode = UM_QUEUED)
        : MultipleObserverC([=](unsigned short, unsigned long) { (poObject->*pfnHandler)(); }, eMode)
    {}

    ~MultipleObserverC();
    MultipleObserverC(const MultipleObserverC&) = delete;
    MultipleObserverC& operator=(const MultipleObserverC&) = delete;

    // Delivers there instead of on the attaching thread.
    void SetQueue(std::shared_ptr<UTL::RequestQueueC>);

    // Adds the subject, once. False for null or when the subject refuses.
    bool Attach(SubjectC*);
    bool Attach(SubjectC& oSubject) { return Attach(&oSubject); }

    // Afterwards the handler is not called any more and what was queued for it is dropped. On another thread than the
    // handler's it waits for a running handler: hold no lock that the handler takes.
    void Detach(SubjectC*);
    void Detach();

    bool IsAttached() const;
    bool IsAttached(const SubjectC&) const;

private:
    void Detach(const SubjectCoreC* poCore); // null: all

    const std::shared_ptr<HandlerC> m_poHandler;
    const UpdateModeT m_eMode;
    mutable std::mutex m_oMutex;
    std::shared_ptr<UTL::RequestQueueC> m_poQueue;
    std::vector<std::shared_ptr<LinkC>> m_vecLinks;
};

// One handler on at most one subject.
class ObserverC {
public:
    using HandlerT = MultipleObserverC::HandlerT;

    explicit ObserverC(HandlerT fnHandler, UpdateModeT eMode = UM_QUEUED) : m_oObserver(std::move(fnHandler), eMode) {}

    template <class C, class D>
    ObserverC(void (C::*pfnHandler)(unsigned short, unsigned long), D* poObject, UpdateModeT eMode = UM_QUEUED)
        : m_oObserver(pfnHandler, poObject, eMode)
    {}

    // For a handler that needs neither value.
    template <class C, class D>
    ObserverC(void (C::*pfnHandler)(), D* poObject, UpdateModeT eMode = UM_QUEUED)
        : m_oObserver(pfnHandler, poObject, eMode)
    {}

    // Leaves the old subject. False for null or when the subject refuses.
    bool Attach(SubjectC*);
    bool Attach(SubjectC& oSubject) { return Attach(&oSubject); }
    void Detach() { m_oObserver.Detach(); }
    bool IsAttached() const { return m_oObserver.IsAttached(); }
    void SetQueue(std::shared_ptr<UTL::RequestQueueC> poQueue) { m_oObserver.SetQueue(std::move(poQueue)); }

private:
    MultipleObserverC m_oObserver;
};

// Empty; deriving from it is allowed and never needed.
struct CommandC {};
} // namespace OBS
