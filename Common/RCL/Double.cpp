#include "Common/RCL/Double.h"

#include <limits>

namespace RCL {
void DoubleC::Init()
{
    m_dValue = GMP::GetQuietNAN4Double();
    m_bValid = false;
}

namespace {
template <class Operation>
DoubleC& Apply(DoubleC& value, const DoubleC& operand, Operation operation)
{
    if (!value.IsValid())
        return value;
    if (operand.IsValid())
        value.SetDbl(operation(value.GetDbl(), operand.GetDbl()));
    else
        value.Init();
    return value;
}
} // namespace

DoubleC& DoubleC::operator+=(const DoubleC& other)
{
    return Apply(*this, other, std::plus());
}
DoubleC& DoubleC::operator-=(const DoubleC& other)
{
    return Apply(*this, other, std::minus());
}
DoubleC& DoubleC::operator*=(const DoubleC& other)
{
    return Apply(*this, other, std::multiplies());
}
DoubleC& DoubleC::operator/=(const DoubleC& other)
{
    const bool bTooSmall = std::abs(other.GetDbl()) < std::numeric_limits<double>::min();
    return Apply(*this, bTooSmall ? DoubleC() : other, std::divides());
}

bool IsEqualOrBothInvalid(const DoubleC& a, const DoubleC& b)
{
    return a.IsValid() ? a == b : !b.IsValid();
}
} // namespace RCL
