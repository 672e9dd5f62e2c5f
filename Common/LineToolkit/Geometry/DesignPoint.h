#pragma once

#include "Common/LineToolkit/Geometry/Elements.h"

#include <cstdint>

namespace GTK {
// What a point along a reference is. One bit each, so that a filter is their sum; they are stored in jobs.
enum TYPE_DesignPointT : std::uint32_t {
    DP_UNSET = 0,
    DP_NONE = 0x1, // on a spiral, or at its ends
    DP_EXTENSION = 0x2,
    DP_BEGIN = 0x4,
    DP_END = 0x8,
    DP_JOINT_TO_ARC = 0x10,
    DP_ARC_TO_LINE = 0x20,
    DP_ARC_CENTRE = 0x40,
    DP_ARC_MIDDLE = 0x80,
    DP_PROFILE_ANGLE = 0x100,
    DP_ANGLE_POINT = 0x200,
    DP_ANGLE_BACK = 0x400,    // a corner, its offset square to the element before
    DP_ANGLE_FORWARD = 0x800, // to the element after
    DP_ON_LINE = 0x2000,
    DP_ON_ARC = 0x4000,
    DP_INTERSECTION_FORWARD = 0x8000, // where the offset lines meet, its chainage along the element after
    DP_INTERSECTION_BACK = 0x10000,   // along the element before
    DP_ON_LINE_EXTENSION = 0x20000,
    DP_ON_ARC_EXTENSION = 0x40000,

    // The offset lies beyond the centre of the arc: the point is taken from what adjoins it.
    DP_JOINT_ON_PREVIOUS = 0x80000,
    DP_BEGIN_ON_EXTENSION = 0x100000,
    DP_END_ON_EXTENSION = 0x200000,
    DP_ARC_TO_LINE_AFTER_SHIFT = 0x400000,

    // The corner at which an area begins and ends
    DP_BEGIN_INTERSECTION = 0x800000,
    DP_END_INTERSECTION = 0x1000000,

    DP_ARC_MIDDLE_EXTENSION = 0x2000000,
    DP_LOW_POINT = 0x4000000,
    DP_HIGH_POINT = 0x8000000,
    DP_ON_PARABOLA = 0x10000000
};

// Kinds that are treated alike
namespace Kinds {
inline constexpr std::uint32_t ALL = 0xFFFFFFFF;
inline constexpr std::uint32_t BEGIN = DP_BEGIN | DP_BEGIN_ON_EXTENSION | DP_BEGIN_INTERSECTION;
inline constexpr std::uint32_t END = DP_END | DP_END_ON_EXTENSION | DP_END_INTERSECTION;
inline constexpr std::uint32_t INTERSECTION_BACK = DP_INTERSECTION_BACK | DP_END_INTERSECTION;
inline constexpr std::uint32_t INTERSECTION_FORWARD = DP_INTERSECTION_FORWARD | DP_BEGIN_INTERSECTION;
inline constexpr std::uint32_t INTERSECTION = INTERSECTION_BACK | INTERSECTION_FORWARD;
inline constexpr std::uint32_t CORNER = INTERSECTION | DP_ANGLE_BACK | DP_ANGLE_FORWARD;
inline constexpr std::uint32_t SHIFTED =
    DP_JOINT_ON_PREVIOUS | DP_BEGIN_ON_EXTENSION | DP_END_ON_EXTENSION | DP_ARC_TO_LINE_AFTER_SHIFT;

// Of the corners and shifted points, those that belong to the end of their element
inline constexpr std::uint32_t AT_END =
    INTERSECTION_BACK | DP_ANGLE_BACK | DP_JOINT_ON_PREVIOUS | DP_BEGIN_ON_EXTENSION;
inline constexpr std::uint32_t ALONG_LINE = DP_ON_LINE | DP_ON_LINE_EXTENSION;
inline constexpr std::uint32_t ARC_MIDDLE = DP_ARC_MIDDLE | DP_ARC_MIDDLE_EXTENSION;
inline constexpr std::uint32_t ALONG_ARC = ARC_MIDDLE | DP_ON_ARC | DP_ON_ARC_EXTENSION;
} // namespace Kinds

// One point along a reference
struct GtkDesignPointC {
    enum class StatusT { Computed = 0, Failed = 1, BeyondCentre = 2 };

    double chainage = 0;
    TYPE_DesignPointT type = DP_NONE;

    // What the profile has at this chainage
    TYPE_DesignPointT verticalType = DP_UNSET;
    StatusT status = StatusT::Computed;

    // Empty unless computed
    GMP::Point3DC position{};

    // An element of the reference or, with index 0, a tangent that continues it
    SegmentPtrT element{};
    std::size_t index = 0;
    double elementStart = 0;

    bool Is(std::uint32_t kinds) const { return (type & kinds) != 0; }
    bool IsComputed() const { return status == StatusT::Computed; }
    double GetElementEnd() const { return elementStart + element->GetLength(); }

    // The chainage that gives the point its place among the others: for an intersection that of its corner
    double GetReferenceChainage() const
    {
        if (!element || !Is(Kinds::INTERSECTION))
            return chainage;
        return Is(Kinds::AT_END) ? GetElementEnd() : elementStart;
    }
};

// The foot of a position on a reference
struct GtkBasePointC : GtkDesignPointC {
    // Of the position
    double offset = 0;

    // To be drawn from the reference to a foot that lies beyond it; else empty
    GMP::LineC extension{};
};

// The foot of a position on the element of a design point, whose kind it takes. Empty: none within the extension
std::optional<GtkBasePointC> ProjectOn(const GtkDesignPointC& place, const GMP::Point3DC&, GMP::SegmentExtensionT);
} // namespace GTK
