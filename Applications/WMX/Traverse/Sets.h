#pragma once

#include "Numerix/SetOrder.h"
#include "Obsrecords/CoordinateQuality.h"
#include "Obsrecords/WMXMeasData.h"

#include <optional>
#include <span>
#include <vector>

// Sets of angles: the order in which they are measured, their checks and their means. Metres and radians.
namespace TRA {
inline constexpr short MAX_SETS = 20;

using MeasMethodT = MAT::SetOrderT;

// Target 0 is the backsight.
using MAT::ShotT;

// Where the measuring of a station stands. The first set learns the targets, one after the other, until EndLearning.
class SeriesC {
public:
    explicit SeriesC(MeasMethodT method = MeasMethodT::Reverse) : m_eMethod(method) {}

    MeasMethodT GetSetMeasMethod() const { return m_eMethod; }
    std::size_t GetItemCount() const { return m_vecSets.size(); }

    // From 0
    short GetSetIndex() const { return m_sSetIndex; }
    short GetMaxMeasSetNb() const;

    // The target is measured in the sets up to this one; the backsight in all.
    short GetSetNb(std::size_t target) const { return target == 0 ? GetMaxMeasSetNb() : m_vecSets.at(target); }

    // None: all sets are measured
    std::optional<ShotT> GetNext() const;

    // The next shot goes to a target that is not known yet.
    bool IsNewTargetNext() const;

    // The next shot has been measured. A new target gets so many sets.
    void Advance(short setsOfNewTarget);

    void EndLearning();
    void AddSets(const std::vector<std::size_t>& foresights, short count);

private:
    std::vector<ShotT> Plan() const;
    void EndSetIfComplete();

    MeasMethodT m_eMethod;
    std::vector<short> m_vecSets;
    bool m_bLearning = true;
    short m_sSetIndex = 0;
    std::size_t m_unDone = 0;
};

// Direction, zenith angle and slope distance in face I. A distance of 0 was not measured.
struct PolarT {
    double hz = 0;
    double v = 0;
    double dist = 0;
};

PolarT ToFace1(const SDI::WMXMeasDataC&);

// Absolute. Distances are compared when both are there.
PolarT CalcDifference(const PolarT&, const PolarT&);

// What one set says of one target
struct SetT {
    PolarT mean;
    PolarT spread{};
};

SetT MeanOfFaces(const PolarT& first, const PolarT& second);

struct StatisticsT {
    PolarT mean;

    // Of the mean; of a single set its spread
    PolarT stdDev;

    // The largest between two faces
    PolarT spread;
};

// None without a set. Sets without a distance count for the angles only.
std::optional<StatisticsT> MeanOfSets(std::span<const SetT>);

// Value minus mean
PolarT CalcResidual(const PolarT& value, const PolarT& mean);

// Of a point at that azimuth, zenith angle and distance
SDI::CoordinateQualityC EvaluateCoordinateQuality(unsigned short dimensions, const PolarT& mean, const PolarT& stdDev);
} // namespace TRA
