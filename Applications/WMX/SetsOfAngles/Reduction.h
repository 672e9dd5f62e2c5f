#pragma once

#include "Applications/WMX/SetsOfAngles/Run.h"
#include "Numerix/Reduction.h"

// The station adjustment of a run. A value that cannot be computed, or whose target or set is switched off, is missing.
namespace SOA {
struct TargetResultT {
    // The direction is reduced to the first target in use; in face I only it is the circle reading.
    ValuesT mean;

    // Of the circle readings
    std::optional<double> meanHz;

    // Of a single observation; in face I only
    ValuesT stdDev;
};

struct SetResultT {
    // The reading to the first target in use
    std::optional<double> refHz;

    // Of its residuals
    ValuesT sum;
};

struct ResultsT {
    std::vector<TargetResultT> targets;
    std::vector<SetResultT> sets;

    // Of a single observation and of the mean of the sets; in two faces
    ValuesT stdDev;
    ValuesT stdDevOfMean;

    // By QuantityT. False: there is no target, there are fewer than two sets, or a face is missing in one that is in
    // use. No value is there then.
    std::array<bool, 3> isReduced{};

    // The observation as it enters the mean
    std::optional<double> GetReduced(const RunC&, QuantityT, std::size_t target, std::size_t set) const;

    // Mean minus observation
    std::optional<double> GetResidual(const RunC&, QuantityT, std::size_t target, std::size_t set) const;
};

ResultsT Reduce(const RunC&);

struct StationT {
    SDI::PositionC position;
    double instrumentHeight = 0;

    // From the circle reading to the azimuth
    double orientation = 0;

    MAT::ReductionT reduction{};
};

// With the target's reflector height and offsets. None: a mean is missing, or the station has no coordinates
std::optional<SDI::PositionC> ComputePosition(const StationT&, const TargetT&, const TargetResultT&);
} // namespace SOA
