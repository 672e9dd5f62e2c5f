#pragma once

#include "Common/Veltrak/Setout/SectionLine.h"
#include "Common/Veltrak/Setout/Shift.h"

#include <optional>

// The track in one cross section, seen along the chainage. What cannot be computed has no value. The numbers of the
// enumerations are stored.
namespace VKR {
enum class VKR_SelectedRailT { None = -1, Left, Centre, Right };
using RailT = VKR_SelectedRailT;

// Which point is projected onto the chainage line: the measured one, or its foot on the centreline
enum class VKR_ChainageMethodT { MeasuredPoint, CentrelinePoint };

// Where the rails' heights come from. None: the track is level.
enum class VKR_SuperElevationModeT { Design, Entered, None };
enum class VKR_CentreLineHeightT { Geometry, MeanOfRails, LowerRail };
enum class VKR_ReflectorHeightT { Plumbline, Perpendicular };

struct RailSettingsT {
    // Between the two rail heads, where the cant is measured
    double m_dSuperElevationBase = 1.5;
    double m_dNominalGauge = 1.435;
    VKR_ChainageMethodT m_eChainageMethod = VKR_ChainageMethodT::MeasuredPoint;

    // Fix points are offered.
    bool m_bStoredOffsetUsed = false;
    VKR_SuperElevationModeT m_eSuperElevationMode = VKR_SuperElevationModeT::Design;
    VKR_CentreLineHeightT m_eCLHeightMethod = VKR_CentreLineHeightT::Geometry;
    bool m_bUseChainageCL = true;
    bool m_bCalcPendDisplacement = false;
    double m_dPendulumLength = 1.4;
    VKR_ReflectorHeightT m_eReflectorHeightMode = VKR_ReflectorHeightT::Plumbline;

    bool operator==(const RailSettingsT&) const = default;
};

// What the design and the user say about one section
struct TrackInputT {
    VK::SectionPointT centre;

    // Left and right, when the layer has lines for them
    std::optional<std::pair<VK::SectionPointT, VK::SectionPointT>> rails;

    // Entered: each rail above a height, which is the centreline's own with the height method Geometry
    RCL::DoubleC leftAbove = 0, rightAbove = 0, height;

    VK::ShiftsT shifts{0, 0};
};

// Both negative when the left rail is the higher one
struct PendulumT {
    RCL::DoubleC displacement, angle;
};

// The cant is left minus right.
PendulumT CalculatePendulumDisplacement(double length, double base, const RCL::DoubleC& cant);

// Such rails have no angle.
bool IsBeyondBase(const RCL::DoubleC& cant, double base);

struct TrackT {
    // The rails are the layer's lines, not placed by the gauge.
    bool isFromLines = false;

    // Left minus right
    RCL::DoubleC cant;

    // There is nothing else but the cant.
    bool isBeyondBase = false;

    // Without shifts and pendulum
    VK::SectionPointT left, centre, right;

    // What the entered heights of the rails are counted from
    RCL::DoubleC baseHeight;

    PendulumT pendulum;

    // Shifts and pendulum together
    VK::ShiftsT move;

    // All that follows is moved.
    VK::SectionPointT At(RailT) const;
    RCL::DoubleC GetLowerRailHeight() const;

    // The two rail heads, a cant base apart
    VK::SectionPointT leftHead, rightHead;
};

TrackT MakeTrack(const RailSettingsT&, const TrackInputT&);

// How far a point lies along the line over the rail heads from the gauge point of a rail, and square above that line
VK::SectionPointT GetInRailPlane(const RailSettingsT&, const TrackT&, RailT, const VK::SectionPointT&);

// From where a plumb pole would stand to where one stands that is held square to the rails: to the right, and up
VK::SectionPointT GetPoleCorrection(const RailSettingsT&, const TrackT&, double poleHeight);
} // namespace VKR
