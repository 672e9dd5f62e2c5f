#include "Common/PointPairs/Pairs.h"

#include <cmath>

namespace PPR {
namespace {
constexpr std::uint32_t BOTH = PairT::PS_Position | PairT::PS_Height;
}

UseT GetUse(const PairT& pair)
{
    static constexpr UseT BY_STATUS[] = {UseT::None, UseT::Position, UseT::Height, UseT::PositionAndHeight};
    return BY_STATUS[pair.GetStatus() & BOTH];
}

void SetUse(PairT& pair, UseT use)
{
    static constexpr std::uint32_t BY_USE[] = {BOTH, PairT::PS_Position, PairT::PS_Height, 0};
    const std::uint32_t status = BY_USE[static_cast<int>(use)];
    pair.ModifyStatus(status, BOTH & ~status);
}

UseT GetNextUse(UseT use, bool hasPartialUses)
{
    if (use == UseT::None)
        return UseT::PositionAndHeight;
    return hasPartialUses ? static_cast<UseT>(static_cast<int>(use) + 1) : UseT::None;
}

PairT MakePair(const PointT& source, const PointT& target)
{
    PairT pair;
    pair.SetSourcePoint(source);
    pair.SetDestinationPoint(target);
    return pair;
}

PointT ToPoint(const StringC& id, const SDI::PositionC& position)
{
    return {id, position.GetCoordinateClass(), position.GetCRS(), position.GetCoords(), position.GetQuality()};
}

SDI::PositionC ToPosition(const PointT& point)
{
    SDI::PositionC position(point.GetCoordinateReferenceSystem(), point.GetCoordinatePoint());
    position.SetCoordinateClass(point.GetCoordinateClass());
    position.SetQuality(point.GetCoordinateQuality());
    return position;
}

CVT::ControlPointPairSetC ToSet(const PairsT& pairs)
{
    CVT::ControlPointPairSetC set;
    for (const PairT& pair : pairs)
        set.AddControlPointPair(pair);
    return set;
}

PairsT ToPairs(const CVT::ControlPointPairSetC& set)
{
    PairsT pairs;
    for (unsigned i = 0; i < set.GetCount(); ++i)
        pairs.push_back(set.At(i));
    return pairs;
}

void TakeResiduals(PairsT& pairs, const PairsT& determined)
{
    for (std::size_t i = 0; i < pairs.size(); ++i) {
        pairs[i].ModifyStatus(determined[i].GetStatus(), ~determined[i].GetStatus());
        pairs[i].SetDestinationResidual(determined[i].GetDestinationResidual());
    }
}

LargestResidualsT FindLargestResiduals(const PairsT& pairs)
{
    struct MaximumT {
        double value = 0;
        std::size_t pair = 0;
        void Take(double residual, std::size_t place)
        {
            if (std::abs(residual) > value)
                *this = {std::abs(residual), place};
        }
    } north, east, height;
    for (std::size_t i = 0; i < pairs.size(); ++i) {
        const auto& residual = pairs[i].GetDestinationResidual();
        if (pairs[i].GetStatus() & PairT::PS_Position) {
            north.Take(residual.GetOrd1(), i);
            east.Take(residual.GetOrd2(), i);
        }
        if (pairs[i].GetStatus() & PairT::PS_Height)
            height.Take(residual.GetOrd3(), i);
    }
    const MaximumT& plan = east.value < north.value ? north : east;
    return {{north.value, east.value, height.value}, height.value < plan.value ? plan.pair : height.pair};
}

MarkT GetMark(double residual, double largest, double limit)
{
    constexpr double SAME = 0.0001, WORTH_A_MARK = 0.0005;
    if (largest >= WORTH_A_MARK && std::abs(std::abs(residual) - largest) < SAME)
        return MarkT::Largest;
    return std::abs(residual) > limit ? MarkT::OverLimit : MarkT::None;
}
} // namespace PPR
