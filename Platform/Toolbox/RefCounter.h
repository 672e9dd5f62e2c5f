#pragma once

#include <atomic>
#include <cstddef>
#include <type_traits>
#include <utility>

namespace UTL {
// Base of shared objects: they live as long as somebody counts them. Hold them in RefPtrC. An object on the stack or
// held by value must never be given to a holder.
class RefCounterC {
public:
    // One function, three names.
    void IncrementRefCount() const noexcept { m_lCount.fetch_add(1, std::memory_order_relaxed); }
    void AddRef() const noexcept { IncrementRefCount(); }
    void addRef() const noexcept { IncrementRefCount(); }

    // Deletes the object when the count becomes 0.
    void DecrementRefCount() const noexcept;
    void Release() const noexcept { DecrementRefCount(); }
    void release() const noexcept { DecrementRefCount(); }

    long GetRefCount() const noexcept;

protected:
    RefCounterC() noexcept = default;

    // A copy starts at 0; an assignment leaves the count.
    RefCounterC(const RefCounterC&) noexcept {}
    RefCounterC& operator=(const RefCounterC&) noexcept { return *this; }

    virtual ~RefCounterC();

private:
    mutable std::atomic<long> m_lCount = 0;
};

// The one shared pointer to counted objects.
template <class T>
class RefPtrC {
public:
    RefPtrC() noexcept = default;
    RefPtrC(std::nullptr_t) noexcept {}

    // Implicit, so that `new X` can be passed directly.
    RefPtrC(T* po) noexcept : m_po(po) { Count(); }
    RefPtrC(const RefPtrC& oOther) noexcept : m_po(oOther.m_po) { Count(); }
    RefPtrC(RefPtrC&& oOther) noexcept : m_po(std::exchange(oOther.m_po, nullptr)) {}

    template <class U>
    requires std::is_convertible_v<U*, T*> RefPtrC(const RefPtrC<U>& oOther)
    noexcept : RefPtrC(oOther.Get()) {}

    RefPtrC& operator=(RefPtrC oOther) noexcept
    {
        std::swap(m_po, oOther.m_po);
        return *this;
    }

    ~RefPtrC()
    {
        if (m_po)
            m_po->DecrementRefCount();
    }

    T* Get() const noexcept { return m_po; }
    T* get() const noexcept { return m_po; }
    T* operator->() const noexcept { return m_po; }
    T& operator*() const noexcept { return *m_po; }
    explicit operator bool() const noexcept { return m_po != nullptr; }
    void Reset() noexcept { *this = RefPtrC(); }
    void reset() noexcept { Reset(); }

    // The same object as another class; empty when it is another kind.
    template <class U>
    RefPtrC<U> Cast() const
    {
        return dynamic_cast<U*>(m_po);
    }

    friend bool operator==(const RefPtrC& a, const RefPtrC& b) noexcept { return a.m_po == b.m_po; }

    template <class U>
    bool operator==(const U* po) const noexcept
    {
        return m_po == po;
    }

private:
    void Count() const noexcept
    {
        if (m_po)
            m_po->IncrementRefCount();
    }

    T* m_po = nullptr;
};

template <class T, class... A>
RefPtrC<T> MakeRef(A&&... args)
{
    return new T(std::forward<A>(args)...);
}

template <class T, class U>
RefPtrC<T> RefCast(const RefPtrC<U>& po)
{
    return po.template Cast<T>();
}
} // namespace UTL

namespace GMP {
using RefCountC = UTL::RefCounterC;
template <class T>
using RefCountPtrC = UTL::RefPtrC<T>;
using UTL::MakeRef;
using UTL::RefCast;
} // namespace GMP

namespace BSS::UTI {
using RefCounterC = UTL::RefCounterC;
template <class T>
using SmartPtrC = UTL::RefPtrC<T>;
} // namespace BSS::UTI
