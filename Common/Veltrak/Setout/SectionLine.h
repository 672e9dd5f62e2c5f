#pragma once

#include "Common/RCL/Section.h"

// Geometry in the plane of a cross section. What cannot be computed has no value.
namespace VK {
struct SectionPointT {
    RCL::DoubleC offset, height;

    bool IsValid() const { return offset.IsValid() && height.IsValid(); }
};

// Offset and height, each as far as the line reaches the section
SectionPointT GetSectionPoint(const RCL::SectionC::NodeT&);

// The straight line through two points, without ends. A vertical one has no values, a level one no slope and no offset
// for a height.
class SectionLineSolverC {
public:
    SectionLineSolverC(const SectionPointT& a, const SectionPointT& b);

    // Towards the right
    RCL::DoubleC GetRunOverRise() const;

    // As zenith angle and as inclination, towards the right
    RCL::DoubleC GetSlopeAngle() const;
    RCL::DoubleC GetInclination() const { return std::atan((1 / GetRunOverRise()).GetDbl()); }

    RCL::DoubleC GetLineHeight(const RCL::DoubleC& offset) const;
    RCL::DoubleC GetLineOffset(const RCL::DoubleC& height) const;

    // Positive above the line
    RCL::DoubleC GetPerpendicularDistance(const SectionPointT&) const;

    // Along the line from its first point, without sign
    RCL::DoubleC GetSlopeLength(const RCL::DoubleC& offset) const;

    // With the line through two points, which may be vertical
    SectionPointT Intersect(const SectionPointT& a, const SectionPointT& b) const;

private:
    SectionPointT m_oStart;
    RCL::DoubleC m_oGradient; // rise over run, towards the right
};
} // namespace VK
