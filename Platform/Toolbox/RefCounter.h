#pragma once

#include <cstddef>
#include <type_traits>

namespace UTL {
class RefCounterC;
}

namespace UTL {
// Intrusive count, starts at 0, thread-safe
class RefCounterC {
public:
    // One function, three names
    void IncrementRefCount() const noexcept;
    void AddRef() const noexcept;
    void addRef() const noexcept;

    // Deletes the object when the count becomes 0
    void DecrementRefCount() const noexcept;
    void Release() const noexcept;
    void release() const noexcept;

    long GetRefCount() const noexcept;

protected:
    // A copy starts at 0
    RefCounterC() noexcept;
    RefCounterC(const RefCounterC&) noexcept;

    // Leaves the count
    RefCounterC& operator=(const RefCounterC&) noexcept;

    virtual ~RefCounterC();
};

// The one shared pointer to counted objects: holds one count
template <class T>
class RefPtrC {
public:
    RefPtrC() noexcept;
    RefPtrC(std::nullptr_t) noexcept;

    // Implicit, so `new X` can be passed directly
    RefPtrC(T*) noexcept;

    RefPtrC(const RefPtrC&) noexcept;
    RefPtrC(RefPtrC&&) noexcept;
    RefPtrC& operator=(RefPtrC) noexcept;
    ~RefPtrC();
    template <class U>
    requires std::is_convertible_v<U*, T*> RefPtrC(const RefPtrC<U>&)
    noexcept;
    T* Get() const noexcept;
    T* get() const noexcept { return Get(); }
    T* operator->() const noexcept;
    T& operator*() const noexcept;
    explicit operator bool() const noexcept;
    void Reset() noexcept;
    void reset() noexcept { Reset(); }

    // dynamic_cast; empty when it is another kind
    template <class U>
    RefPtrC<U> Cast() const;

    friend bool operator==(const RefPtrC& a, const RefPtrC& b) noexcept { return a.Get() == b.Get(); }
};

// Like std::make_shared
template <class T, class... A>
RefPtrC<T> MakeRef(A&&...);

template <class T, class U>
RefPtrC<T> RefCast(const RefPtrC<U>& p)
{
    return p.template Cast<T>();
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
