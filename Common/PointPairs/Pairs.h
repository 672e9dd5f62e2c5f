#pragma once

#include "Obsrecords/Position.h"
#include "Toolbox/Text.h"
#include "Unitswap/ControlPointPair.h"

#include <set>
#include <vector>

// Points known in two systems, from which a transformation is determined.
namespace PPR {
using PairT = CVT::ControlPointPairC;
using PointT = CVT::TransformationControlPointC;
using PairsT = std::vector<PairT>;

// What a pair takes part in; the numbers are those of stored settings.
enum class UseT { PositionAndHeight = 0, Position = 1, Height = 2, None = 3 };
UseT GetUse(const PairT&);
void SetUse(PairT&, UseT);

// Round all four; without partial uses between none and both.
UseT GetNextUse(UseT, bool hasPartialUses);

PairT MakePair(const PointT& source, const PointT& target);
PointT ToPoint(const StringC& id, const SDI::PositionC&);
SDI::PositionC ToPosition(const PointT&);
CVT::ControlPointPairSetC ToSet(const PairsT&);
PairsT ToPairs(const CVT::ControlPointPairSetC&);

// Metres, without sign
struct ResidualsT {
    double north = 0;
    double east = 0;
    double height = 0;
};

struct LargestResidualsT : ResidualsT {
    // The place of the pair that has the largest of the three
    std::size_t pair = 0;
};

// Among the ordinates that took part
LargestResidualsT FindLargestResiduals(const PairsT&);

enum class MarkT { None, OverLimit, Largest };

// The largest residual is marked from half a millimetre on.
MarkT GetMark(double residual, double largest, double limit);

// The pairs of a determination, as the jobs have their points, and the row that its lists stand on
struct PairListT {
    PairsT pairs;
    std::size_t selected = 0;

    // The ids of the points that the jobs had: sources and targets
    std::set<StringC> sources{}, targets{};
};

// Status and residuals come from the determination, which may have converted the points.
void TakeResiduals(PairsT&, const PairsT& determined);
} // namespace PPR
