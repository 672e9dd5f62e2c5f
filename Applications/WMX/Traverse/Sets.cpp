#include "Applications/WMX/Traverse/Sets.h"

#include "Numerix/Angle.h"
#include "Numerix/Measurement.h"
#include "Numerix/Statistics.h"

namespace TRA {
namespace {
double Square(double value)
{
    return value * value;
}

// Mean and its standard deviation; 0 and 0 of no values
std::pair<double, double> Average(const std::vector<double>& values, double spread)
{
    double mean = 0, single = 0, stdDev = 0;
    MAT::CalcStatisticValues(static_cast<unsigned>(values.size()), values.data(), nullptr, nullptr, mean, single,
                             stdDev);
    return {mean, values.size() == 1 ? spread : stdDev};
}
} // namespace

short SeriesC::GetMaxMeasSetNb() const
{
    return m_vecSets.empty() ? 1 : std::ranges::max(m_vecSets);
}

// While targets are learnt, one more is always to come.
std::vector<ShotT> SeriesC::Plan() const
{
    std::vector<std::size_t> targets;
    for (std::size_t target = 0; target < m_vecSets.size(); ++target) {
        if (GetSetNb(target) > m_sSetIndex)
            targets.push_back(target);
    }
    if (m_bLearning)
        targets.push_back(m_vecSets.size());
    return PlanSet(m_eMethod, targets);
}

std::optional<ShotT> SeriesC::GetNext() const
{
    const auto shots = Plan();
    return m_unDone < shots.size() ? std::optional(shots[m_unDone]) : std::nullopt;
}

bool SeriesC::IsNewTargetNext() const
{
    return m_bLearning && GetNext()->target == m_vecSets.size();
}

void SeriesC::Advance(short setsOfNewTarget)
{
    if (IsNewTargetNext())
        m_vecSets.push_back(m_vecSets.empty() ? short{1} : setsOfNewTarget);
    ++m_unDone;
    EndSetIfComplete();
}

void SeriesC::EndLearning()
{
    m_bLearning = false;
    EndSetIfComplete();
}

void SeriesC::EndSetIfComplete()
{
    if (GetNext())
        return;
    ++m_sSetIndex;
    m_unDone = 0;
}

void SeriesC::AddSets(const std::vector<std::size_t>& foresights, short count)
{
    const auto sets = static_cast<short>(GetMaxMeasSetNb() + count);
    for (const auto target : foresights)
        m_vecSets.at(target) = sets;
}

PolarT ToFace1(const SDI::WMXMeasDataC& meas)
{
    const auto [hz, v] = MAT::GetFaceOne(meas);
    return {MAT::AdjustAngle(hz), v, meas.IsSlopeDistValid() ? meas.GetSlopeDistance() : 0};
}

PolarT CalcResidual(const PolarT& value, const PolarT& mean)
{
    return {MAT::CalcDirectionDifference(mean.hz, value.hz), value.v - mean.v,
            value.dist > 0 && mean.dist > 0 ? value.dist - mean.dist : 0};
}

PolarT CalcDifference(const PolarT& a, const PolarT& b)
{
    const auto [hz, v, dist] = CalcResidual(a, b);
    return {std::abs(hz), std::abs(v), std::abs(dist)};
}

SetT MeanOfFaces(const PolarT& first, const PolarT& second)
{
    const auto step = CalcResidual(second, first);
    const double dist = first.dist > 0 ? first.dist + step.dist / 2 : second.dist;
    return {{MAT::AdjustAngle(first.hz + step.hz / 2), first.v + step.v / 2, dist}, CalcDifference(first, second)};
}

std::optional<StatisticsT> MeanOfSets(std::span<const SetT> sets)
{
    if (sets.empty())
        return std::nullopt;
    StatisticsT result;
    auto& largest = result.spread;
    std::vector<double> hz, v, dist;
    const double reference = sets.front().mean.hz;
    for (const auto& [mean, spread] : sets) {
        hz.push_back(reference + MAT::CalcDirectionDifference(reference, mean.hz));
        v.push_back(mean.v);
        if (mean.dist > 0)
            dist.push_back(mean.dist);
        largest = {std::max(largest.hz, spread.hz), std::max(largest.v, spread.v), std::max(largest.dist, spread.dist)};
    }
    std::tie(result.mean.hz, result.stdDev.hz) = Average(hz, largest.hz);
    std::tie(result.mean.v, result.stdDev.v) = Average(v, largest.v);
    std::tie(result.mean.dist, result.stdDev.dist) = Average(dist, largest.dist);
    result.mean.hz = MAT::AdjustAngle(result.mean.hz);
    return result;
}

SDI::CoordinateQualityC EvaluateCoordinateQuality(unsigned short dimensions, const PolarT& mean, const PolarT& stdDev)
{
    using Q = SDI::CoordinateQualityC;
    const double along = Square(mean.dist * std::cos(mean.v) * stdDev.v) + Square(std::sin(mean.v) * stdDev.dist);
    const double across = Square(mean.dist * std::sin(mean.v) * stdDev.hz);
    const double up = Square(mean.dist * std::sin(mean.v) * stdDev.v) + Square(std::cos(mean.v) * stdDev.dist);
    const double northward = Square(std::cos(mean.hz));
    SDI::QMatrixC variances;
    variances.SetQ11(static_cast<float>(northward * along + (1 - northward) * across));
    variances.SetQ22(static_cast<float>(northward * across + (1 - northward) * along));
    variances.SetQ33(static_cast<float>(up));
    return {dimensions == 3 ? Q::QS_PositionAndHeight : dimensions == 2 ? Q::QS_Position : Q::QS_None, variances, 1};
}
} // namespace TRA
