#pragma once

#include "Applications/Common/Trellan/Road/CrossSections.h"
#include "Applications/Common/Trellan/Road/Equations.h"
#include "Common/LineToolkit/Geometry/ReferenceGeometry.h"

namespace VKE {
using GTK::SegmentPtrT;

// Metres between two elements that are no gap yet
inline constexpr double GAP_TOLERANCE = 0.001;

// The most that can be typed
inline constexpr double MAX_LENGTH = 9999999999;

enum class ChainT { Plan, Profile };

struct HeaderT {
    StringC projectName{};
    StringC description{};
    StringC author{};
    StringC alignmentName{};
};

// The whole design of a road. Chainages are internal ones. An edit that answers false may have changed it in part: edit
// a copy.
struct RoadT {
    HeaderT header{};

    // Of new spirals
    GTK::TYPE_SpiralTypeT spiralKind = GTK::ST_Clothoid;

    GTK::GtkReference3DC alignment{};
    StationEquationListC equations{};
    CrossSectionsDataC sections{};

    // Where plan and profile begin while they have no element. The profile's x counts from the start of the plan.
    GMP::VertexC planStart{0, 0};
    GMP::VertexC profileStart{0, 0};

    const GTK::GtkReference2DC& Get(ChainT chain) const;
    GTK::GtkReference2DC& Get(ChainT chain);

    // It has an element, or has been given a start point.
    bool IsBegun(ChainT) const;

    // Where the element of that index begins; for the number of elements the end
    double GetChainage(ChainT, std::size_t index) const;

    // Where an element put at that index would begin: the end of the one before
    GMP::Point3DC GetJoint(ChainT, std::size_t index) const;

    // The profile keeps its chainages.
    bool SetStartChainage(double chainage);
    bool MoveStart(ChainT, const GMP::VertexC& start, bool movesAll);

    // The elements behind move as a block, or only the next one is fitted.
    bool Insert(ChainT, std::size_t index, const GMP::SegmentC&, bool movesAll);
    bool Replace(ChainT, std::size_t index, const GMP::SegmentC&, bool movesAll);
    bool Remove(ChainT, std::size_t index, bool movesAll);

    // The chainages that have a plan and, where there is a profile, a height
    std::pair<double, double> GetRange() const;

    // The end itself for a chainage just beyond it: people type the end as the screen shows it, rounded.
    double FitIntoRange(double chainage) const;

    // The first cross section outside them
    std::optional<std::size_t> CheckXSectionsChainage() const;
};
} // namespace VKE
