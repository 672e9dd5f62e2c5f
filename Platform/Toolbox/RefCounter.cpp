#include "Toolbox/RefCounter.h"

#include <cassert>
#include <limits>

namespace UTL {
namespace {
// The count of an object that is being deleted: holders made by its destructor must not delete it again.
constexpr long DELETING = std::numeric_limits<long>::min() / 2;
} // namespace

void RefCounterC::DecrementRefCount() const noexcept
{
    if (m_lCount.fetch_sub(1, std::memory_order_acq_rel) != 1)
        return;
    m_lCount.store(DELETING, std::memory_order_relaxed);
    delete this;
}

long RefCounterC::GetRefCount() const noexcept
{
    const long lCount = m_lCount.load(std::memory_order_relaxed);
    return lCount < 0 ? 0 : lCount;
}

RefCounterC::~RefCounterC()
{
    assert(GetRefCount() == 0 && "a holder still counts this object");
}
} // namespace UTL
