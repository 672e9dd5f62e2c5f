#include "Applications/WMX/SetsOfAngles/Reduction.h"

#include "Numerix/Angle.h"
#include "Numerix/Inverse.h"
#include "Numerix/Measurement.h"

#include <algorithm>
#include <cmath>

namespace SOA {
namespace {
// Directions are summed as differences to the first, so they may lie on both sides of 0.
class MeanC {
public:
    explicit MeanC(QuantityT quantity) : m_eQuantity(quantity) {}

    void Add(std::optional<double> value)
    {
        if (!value)
            return;
        if (m_unCount++ == 0)
            m_dFirst = *value;
        m_dSum += *Subtract(m_eQuantity, value, m_dFirst);
    }

    std::optional<double> Get() const
    {
        if (m_unCount == 0)
            return std::nullopt;
        const double mean = m_dFirst + m_dSum / static_cast<double>(m_unCount);
        return m_eQuantity == Q_Hz ? MAT::AdjustAngle(mean) : mean;
    }

private:
    const QuantityT m_eQuantity;
    double m_dFirst = 0;
    double m_dSum = 0;
    std::size_t m_unCount = 0;
};

std::optional<double> CalcStdDev(double squares, double redundancy)
{
    return redundancy > 0 ? std::optional(std::sqrt(std::max(squares, 0.0) / redundancy)) : std::nullopt;
}

void InitProvisionalOrientations(const RunC& run, ResultsT& results)
{
    const auto reference = std::ranges::find_if(run.GetTargets(), [](const TargetT& t) { return t.IsUsed(Q_Hz); });
    for (std::size_t set = 0; set < results.sets.size() && reference != run.GetTargets().end(); ++set)
        results.sets[set].refHz = run.IsOneFace() ? 0.0 : reference->observations[set].GetMean()[Q_Hz];
}

void ComputeMean(const RunC& run, QuantityT quantity, std::size_t target, ResultsT& results)
{
    MeanC reduced(quantity), reading(quantity);
    for (std::size_t set = 0; set < results.sets.size(); ++set) {
        if (!run.GetSets()[set][quantity])
            continue;
        reduced.Add(results.GetReduced(run, quantity, target, set));
        if (quantity == Q_Hz)
            reading.Add(run.GetTargets()[target].observations[set].GetMean()[Q_Hz]);
    }
    results.targets[target].mean[quantity] = reduced.Get();
    if (quantity == Q_Hz)
        results.targets[target].meanHz = reading.Get();
}

void ComputeTargetDeviations(const RunC& run, QuantityT quantity, ResultsT& results)
{
    for (std::size_t target = 0; target < results.targets.size(); ++target) {
        double squares = 0, count = 0;
        for (std::size_t set = 0; set < results.sets.size(); ++set) {
            const auto residual = results.GetResidual(run, quantity, target, set);
            if (!residual || !run.GetSets()[set][quantity])
                continue;
            squares += *residual * *residual;
            ++count;
        }
        results.targets[target].stdDev[quantity] = CalcStdDev(squares, count - 1);
    }
}

// Each set of directions has an orientation of its own, which takes up the mean of its residuals.
void ComputeDeviations(const RunC& run, QuantityT quantity, ResultsT& results)
{
    const auto targets = static_cast<double>(run.CountTargets(quantity));
    const auto sets = static_cast<double>(run.CountSets(quantity));
    if (targets == 0 || sets == 0)
        return;
    double squares = 0;
    for (std::size_t set = 0; set < results.sets.size(); ++set) {
        if (!run.GetSets()[set][quantity])
            continue;
        double sum = 0;
        for (std::size_t target = 0; target < results.targets.size(); ++target) {
            const double residual = results.GetResidual(run, quantity, target, set).value_or(0);
            sum += residual;
            squares += residual * residual;
        }
        results.sets[set].sum[quantity] = sum;
        if (quantity == Q_Hz)
            squares -= sum * sum / targets;
    }
    const auto single = CalcStdDev(squares, (quantity == Q_Hz ? targets - 1 : targets) * (sets - 1));
    results.stdDev[quantity] = single;
    if (single)
        results.stdDevOfMean[quantity] = *single / std::sqrt(sets);
}
} // namespace

std::optional<double> ResultsT::GetReduced(const RunC& run, QuantityT quantity, std::size_t target,
                                           std::size_t set) const
{
    const auto value = run.GetTargets().at(target).observations.at(set).GetMean()[quantity];
    if (quantity != Q_Hz)
        return value;
    const auto reduced = Subtract(Q_Hz, value, sets.at(set).refHz);
    return reduced ? std::optional(MAT::AdjustAngle(*reduced)) : std::nullopt;
}

std::optional<double> ResultsT::GetResidual(const RunC& run, QuantityT quantity, std::size_t target,
                                            std::size_t set) const
{
    return Subtract(quantity, targets.at(target).mean[quantity], GetReduced(run, quantity, target, set));
}

ResultsT Reduce(const RunC& run)
{
    ResultsT results;
    results.targets.resize(run.GetTargets().size());
    results.sets.resize(run.GetSets().size());
    InitProvisionalOrientations(run, results);
    for (const auto quantity : QUANTITIES) {
        results.isReduced[quantity] =
            !results.targets.empty() && results.sets.size() >= 2 && !run.FindIncompleteSet(quantity);
        if (!results.isReduced[quantity])
            continue;
        for (std::size_t target = 0; target < results.targets.size(); ++target) {
            if (run.GetTargets()[target].IsUsed(quantity))
                ComputeMean(run, quantity, target, results);
        }
        run.IsOneFace() ? ComputeTargetDeviations(run, quantity, results) : ComputeDeviations(run, quantity, results);
    }
    return results;
}

std::optional<SDI::PositionC> ComputePosition(const StationT& station, const TargetT& target,
                                              const TargetResultT& result)
{
    using MeasT = SDI::WMXMeasDataC;
    const auto& [hz, v, distance] = result.mean;
    if (!result.meanHz || !v || !distance)
        return std::nullopt;
    const auto settings = target.settings.value_or(WBL::TargetSettingsT{});
    const auto reduced = MAT::ReduceDistance(*distance, *v, station.reduction);
    MeasT meas;
    meas.ModifyMeasurementStatus(MeasT::MS_HorizontalAngle | MeasT::MS_VerticalAngle | MeasT::MS_SlopeDistance |
                                     MeasT::MS_HorizontalDistance | MeasT::MS_HeightDiff,
                                 0);
    meas.SetHorizontalAngle(*result.meanHz);
    meas.SetVerticalAngle(*v);
    meas.SetSlopeDistance(*distance);
    meas.SetHorizontalDistance(reduced.horizDist);
    meas.SetHeightDiff(reduced.heightDiff + station.instrumentHeight - settings.reflectorHeight);
    meas.SetOffsetRight(settings.offsetRight);
    meas.SetOffsetLength(settings.offsetLength);
    meas.SetOffsetUp(settings.offsetUp);
    SDI::PositionC position;
    const auto code = MAT::Traverse(station.position, MAT::ReduceToPoint(meas), position, station.orientation,
                                    station.instrumentHeight);
    return code == MAT::RC_POSITION || code == MAT::RC_POSITION_HEIGHT ? std::optional(position) : std::nullopt;
}
} // namespace SOA
