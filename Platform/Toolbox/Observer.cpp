#include "Toolbox/Observer.h"

#include "Toolbox/RequestQueue.h"
#include "Toolbox/Thrown.h"

#include <algorithm>
#include <atomic>

namespace OBS {
using QueuePtrT = std::shared_ptr<UTL::RequestQueueC>;

// What subject and observer share: the observers of a subject, for as long as the subject lives.
class SubjectCoreC {
public:
    explicit SubjectCoreC(SubjectC* poSubject) : m_poSubject(poSubject) {}

    bool IsAlive() const { return m_poSubject != nullptr; }

    std::vector<std::shared_ptr<LinkC>> GetLinks() const
    {
        std::lock_guard oLock(m_oMutex);
        return m_vecLinks;
    }

    bool Enter(const std::shared_ptr<LinkC>& poLink)
    {
        std::lock_guard oHookLock(m_oHookMutex);
        SubjectC* poSubject = m_poSubject;
        if (!poSubject || !poSubject->OnAttach())
            return false;
        {
            std::lock_guard oLock(m_oMutex);
            m_vecLinks.push_back(poLink);
        }
        poSubject->OnAttached();
        return true;
    }

    void Remove(const std::shared_ptr<LinkC>& poLink)
    {
        std::lock_guard oHookLock(m_oHookMutex);
        {
            std::lock_guard oLock(m_oMutex);
            if (std::erase(m_vecLinks, poLink) == 0)
                return;
        }
        if (SubjectC* poSubject = m_poSubject)
            poSubject->OnDetached();
    }

    void Close()
    {
        std::lock_guard oHookLock(m_oHookMutex);
        m_poSubject = nullptr;
        std::lock_guard oLock(m_oMutex);
        m_vecLinks.clear();
    }

private:
    std::recursive_mutex m_oHookMutex; // the subject stays alive while it is held
    mutable std::mutex m_oMutex;
    std::atomic<SubjectC*> m_poSubject;
    std::vector<std::shared_ptr<LinkC>> m_vecLinks;
};

// The function of an observer, which runs on one thread at a time.
class HandlerC {
public:
    explicit HandlerC(ObserverC::HandlerT fnHandler) : m_fnHandler(std::move(fnHandler)) {}

    void Call(const std::atomic<bool>& bDetached, unsigned short unEvent, unsigned long ulData)
    {
        std::lock_guard oLock(m_oMutex);
        if (bDetached)
            return;
        try {
            m_fnHandler(unEvent, ulData);
        } catch (...) {
            UTL::ReportThrown();
        }
    }

    // On the handler's own thread this does not wait.
    void WaitUntilDone() { std::lock_guard oLock(m_oMutex); }

private:
    const ObserverC::HandlerT m_fnHandler;
    std::recursive_mutex m_oMutex;
};

// One attachment of a handler to a subject.
class LinkC : public std::enable_shared_from_this<LinkC> {
public:
    LinkC(std::shared_ptr<HandlerC> poHandler, UpdateModeT eMode, const QueuePtrT& poQueue,
          std::shared_ptr<SubjectCoreC> poCore)
        : m_poHandler(std::move(poHandler)),
          m_eMode(eMode),
          m_poCore(std::move(poCore)),
          m_poQueue(poQueue),
          m_bHasQueue(poQueue != nullptr)
    {}

    const std::shared_ptr<SubjectCoreC>& GetCore() const { return m_poCore; }

    void SetQueue(const QueuePtrT& poQueue)
    {
        std::lock_guard oLock(m_oMutex);
        m_poQueue = poQueue;
        m_bHasQueue = poQueue != nullptr;
    }

    void Deliver(unsigned short unEvent, unsigned long ulData, bool bSync)
    {
        const auto [poQueue, bHasQueue] = GetQueue();
        const bool bInside = bSync || m_eMode == UM_IMMEDIATE;
        if (!bHasQueue || m_eMode == UM_DIRECT || (bInside && poQueue == UTL::RequestQueueC::Current()))
            m_poHandler->Call(m_bDetached, unEvent, ulData);
        else if (poQueue) // else the observer's thread has ended
            poQueue->Post([poLink = shared_from_this(), unEvent, ulData] {
                poLink->m_poHandler->Call(poLink->m_bDetached, unEvent, ulData);
            });
    }

    void Detach()
    {
        m_bDetached = true;
        m_poCore->Remove(shared_from_this());
    }

private:
    std::pair<QueuePtrT, bool> GetQueue()
    {
        std::lock_guard oLock(m_oMutex);
        return {m_poQueue.lock(), m_bHasQueue};
    }

    const std::shared_ptr<HandlerC> m_poHandler;
    const UpdateModeT m_eMode;
    const std::shared_ptr<SubjectCoreC> m_poCore;
    std::mutex m_oMutex;
    std::weak_ptr<UTL::RequestQueueC> m_poQueue; // weak: its requests hold links
    bool m_bHasQueue;
    std::atomic<bool> m_bDetached = false;
};

SubjectC::SubjectC() : m_poCore(std::make_shared<SubjectCoreC>(this)) {}

SubjectC::~SubjectC()
{
    m_poCore->Close();
}

void SubjectC::Notify(unsigned short unEvent, unsigned long ulData)
{
    for (const auto& poLink : m_poCore->GetLinks())
        poLink->Deliver(unEvent, ulData, false);
}

void SubjectC::NotifySync(unsigned short unEvent, unsigned long ulData)
{
    for (const auto& poLink : m_poCore->GetLinks())
        poLink->Deliver(unEvent, ulData, true);
}

bool SubjectC::HasObservers() const
{
    return !m_poCore->GetLinks().empty();
}

MultipleObserverC::MultipleObserverC(HandlerT fnHandler, UpdateModeT eMode)
    : m_poHandler(std::make_shared<HandlerC>(std::move(fnHandler))), m_eMode(eMode)
{}

MultipleObserverC::~MultipleObserverC()
{
    Detach();
}

void MultipleObserverC::SetQueue(QueuePtrT poQueue)
{
    std::lock_guard oLock(m_oMutex);
    m_poQueue = std::move(poQueue);
    for (const auto& poLink : m_vecLinks)
        poLink->SetQueue(m_poQueue);
}

bool MultipleObserverC::Attach(SubjectC* poSubject)
{
    if (!poSubject)
        return false;
    std::shared_ptr<LinkC> poLink;
    {
        std::lock_guard oLock(m_oMutex);
        // What a subject said before its end is still delivered.
        std::erase_if(m_vecLinks, [](const auto& po) { return !po->GetCore()->IsAlive() && po.use_count() == 1; });
        if (std::ranges::any_of(m_vecLinks, [&](const auto& po) { return po->GetCore() == poSubject->m_poCore; }))
            return true;
        const auto poQueue = m_poQueue ? m_poQueue : UTL::RequestQueueC::Current();
        poLink = std::make_shared<LinkC>(m_poHandler, m_eMode, poQueue, poSubject->m_poCore);
        m_vecLinks.push_back(poLink);
    }
    if (poLink->GetCore()->Enter(poLink))
        return true;
    std::lock_guard oLock(m_oMutex);
    std::erase(m_vecLinks, poLink);
    return false;
}

void MultipleObserverC::Detach(SubjectC* poSubject)
{
    if (poSubject)
        Detach(poSubject->m_poCore.get());
}

void MultipleObserverC::Detach()
{
    Detach(static_cast<const SubjectCoreC*>(nullptr));
}

void MultipleObserverC::Detach(const SubjectCoreC* poCore)
{
    std::vector<std::shared_ptr<LinkC>> vecLeft;
    {
        std::lock_guard oLock(m_oMutex);
        const auto isOther = [=](const auto& poLink) { return poCore && poLink->GetCore().get() != poCore; };
        const auto itLeft = std::stable_partition(m_vecLinks.begin(), m_vecLinks.end(), isOther);
        vecLeft.assign(itLeft, m_vecLinks.end());
        m_vecLinks.erase(itLeft, m_vecLinks.end());
    }
    for (const auto& poLink : vecLeft)
        poLink->Detach();
    m_poHandler->WaitUntilDone();
}

bool MultipleObserverC::IsAttached() const
{
    std::lock_guard oLock(m_oMutex);
    return std::ranges::any_of(m_vecLinks, [](const auto& poLink) { return poLink->GetCore()->IsAlive(); });
}

bool MultipleObserverC::IsAttached(const SubjectC& oSubject) const
{
    std::lock_guard oLock(m_oMutex);
    return std::ranges::any_of(m_vecLinks, [&](const auto& poLink) { return poLink->GetCore() == oSubject.m_poCore; });
}

bool ObserverC::Attach(SubjectC* poSubject)
{
    if (!poSubject || !m_oObserver.IsAttached(*poSubject))
        m_oObserver.Detach();
    return m_oObserver.Attach(poSubject);
}
} // namespace OBS
