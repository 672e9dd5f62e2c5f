#pragma once

#include "Alignbridge/RoadFile.h"

namespace VKE {
using StationEquationT = LandXmlToMqX::EquationT;

// In the order along the road
class StationEquationListC {
public:
    // Where a chainage occurs: behind an equation, or without one before the first
    struct ZoneT {
        const StationEquationT* equation;
        double internal;
    };

    const std::vector<StationEquationT>& Get() const { return m_aEquations; }

    // As in a file: behind the others
    void Add(double ahead, double internal);

    // By its back chainage; the others keep theirs. False, and no change: it overlaps another
    bool Insert(double back, double ahead);
    bool Replace(std::size_t index, double back, double ahead);
    void Remove(std::size_t index);

    // Those that begin within the jump of an earlier one. False: there were none
    bool RemoveOverlaps();

    // What the user reads at an internal chainage
    double GetChainageAhead(double internal) const;

    // None within a jump forwards, several after a jump backwards
    std::vector<ZoneT> FindZones(double chainage) const;

private:
    bool UpdateInternalStations();

    std::vector<StationEquationT> m_aEquations;
};
} // namespace VKE
