#include "Common/Veltrak/Setout/SectionLine.h"

#include "Common/RCL/Functions.h"
#include "Common/Veltrak/Design/CrossSection.h"

namespace VK {
using RCL::DoubleC;

namespace {
// Lines that are cut one by one differ by so much where the design has them level or plumb.
constexpr double NOISE = 1e-8;

DoubleC Divide(const DoubleC& dividend, const DoubleC& divisor)
{
    return RCL::RCL_Abs(divisor) > NOISE ? dividend / divisor : DoubleC();
}
} // namespace

SectionPointT GetSectionPoint(const RCL::SectionC::NodeT& node)
{
    if (HasStringlineCutFailed(node, false))
        return {};
    return {node->GetOffset(), HasStringlineCutFailed(node, true) ? DoubleC() : node->GetHeight()};
}

SectionLineSolverC::SectionLineSolverC(const SectionPointT& a, const SectionPointT& b)
    : m_oStart(a), m_oGradient(Divide(b.height - a.height, b.offset - a.offset))
{}

DoubleC SectionLineSolverC::GetRunOverRise() const
{
    return Divide(1, m_oGradient);
}

DoubleC SectionLineSolverC::GetSlopeAngle() const
{
    return std::numbers::pi / 2 - GetInclination();
}

DoubleC SectionLineSolverC::GetLineHeight(const DoubleC& offset) const
{
    return m_oStart.height + (offset - m_oStart.offset) * m_oGradient;
}

DoubleC SectionLineSolverC::GetLineOffset(const DoubleC& height) const
{
    return m_oStart.offset + (height - m_oStart.height) * GetRunOverRise();
}

DoubleC SectionLineSolverC::GetPerpendicularDistance(const SectionPointT& point) const
{
    return (point.height - GetLineHeight(point.offset)) / std::hypot(1, m_oGradient.GetDbl());
}

DoubleC SectionLineSolverC::GetSlopeLength(const DoubleC& offset) const
{
    return RCL::RCL_Abs(offset - m_oStart.offset) * std::hypot(1, m_oGradient.GetDbl());
}

SectionPointT SectionLineSolverC::Intersect(const SectionPointT& a, const SectionPointT& b) const
{
    const DoubleC aboveA = a.height - GetLineHeight(a.offset), aboveB = b.height - GetLineHeight(b.offset);
    const DoubleC offset = a.offset + (b.offset - a.offset) * Divide(aboveA, aboveA - aboveB);
    return {offset, GetLineHeight(offset)};
}
} // namespace VK
