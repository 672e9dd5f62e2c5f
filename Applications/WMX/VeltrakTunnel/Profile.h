#pragma once

#include "Common/RCL/Double.h"
#include "Shapecalc/Polycurve.h"

#include <optional>
#include <vector>

// The design profile of a tunnel. In its plane x runs to the right and y up, both from the centreline.
namespace VKT {
enum class ProfileResultT {
    Ok = 0,
    NoProfile = 102,
    BeyondProfile = 103,
    NoSuchElement = 105,
    CountsDiffer = 106,
    NoElements = 107,
    ElementsDoNotFit = 108,
    WrongKind = 109,
    NoChainage = 110,
    NoTop = 113,
    BeyondProfileFromTop = 114
};

using ElementT = GMP::RefCountPtrC<GMP::SegmentC>;

// Clockwise about the point
struct ProfileRotationT {
    double angle = 0, x = 0, y = 0;
};

// Lines and arcs; none unless the result is Ok
struct ProfileT {
    ProfileResultT result = ProfileResultT::NoProfile;
    std::vector<ElementT> elements{};

    // By which it has been turned
    RCL::DoubleC rotation{};

    explicit operator bool() const { return result == ProfileResultT::Ok; }
};

// So far on the way from one profile to the next, element by element. Between two arcs the radius changes evenly,
// between a line and an arc the square of the curvature.
ProfileT InterpolateProfile(const GMP::PolycurveC& before, const GMP::PolycurveC& after, double fraction,
                            const std::optional<ProfileRotationT>& = {});

// Its least and its greatest x
std::pair<double, double> GetWidthRange(const ProfileT&);

// Where a point lies to a profile
struct ProfilePositionT {
    // From 1
    long element;
    double fraction, along, offset;

    // No value for a profile without a top
    RCL::DoubleC fromTop;
    GMP::Point3DC foot;
};

// Empty unless the result is Ok
struct ProfilePointT {
    ProfileResultT result;
    GMP::Point3DC point{};
};

// With the sign reversed, offsets are positive to the left of the profile's direction and distances from the top along
// it: outside and to the right, for a profile drawn clockwise. Otherwise that holds for one drawn anticlockwise.
class ProfileCalcC {
public:
    // Of a profile that has elements
    ProfileCalcC(ProfileT, bool isOffsetSignReversed);

    double GetLength() const { return m_adStarts.back(); }
    long GetElementCount() const { return static_cast<long>(m_oProfile.elements.size()); }

    ProfilePointT PointAtDistance(double along, double offset) const;
    ProfilePointT PointInElement(long element, double fraction, double offset) const;
    ProfilePointT PointFromTop(double fromTop, double offset) const;

    // The nearest distance from the top that the profile has; it has a top
    double FromTopLimit(double fromTop) const;

    // Beyond a corner or an end, that is the foot.
    ProfilePositionT ProfilePosition(double x, double y) const;

    // Right of and along the vertical through the centreline, turned with the profile; empty for one that is not turned
    GMP::VertexC RotatedAxisOffsets(double x, double y) const;

private:
    struct FootT {
        std::size_t index = 0;
        double along = 0, right = 0;
        GMP::Point3DC point;
    };

    // Where the top is along the profile, and how far one gets from there: to the ends, or to the bottom
    struct CrownT {
        double along, back, ahead;
    };

    FootT ProjectToElement(std::size_t index, const GMP::Point3DC&) const;
    double GetDirectionAtEnd(std::size_t index, bool isStart) const;
    std::optional<CrownT> FindCrown() const;

    const ProfileT m_oProfile;

    // 1 with the sign reversed, else -1
    const double m_dSense;

    // Of each element, then the end
    std::vector<double> m_adStarts{0};
    std::optional<CrownT> m_oCrown;
};
} // namespace VKT
