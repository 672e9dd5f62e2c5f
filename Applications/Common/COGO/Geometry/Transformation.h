#pragma once

#include "Applications/Common/COGO/Geometry/Points.h"
#include "Common/PointPairs/Pairs.h"
#include "Unitswap/Converter.h"

namespace COG {
enum class ResidualDistributionKindT : std::int32_t {
    None,
    Distance,
    DistanceSquared,
    DistanceOneAndAHalf,
    Multiquadratic
};

// Applied in the order rotation, scale, shift. A positive rotation makes azimuths grow.
struct TransformationT {
    double east = 0;
    double north = 0;
    double height = 0;
    double rotation = 0;
    double scale = 1;

    // Of the rotation; without it as base the scale counts from the origin of the coordinates.
    PositionC centre{};
    bool isCentreBase = true;
};

// Which values of a transformation stay as they are when it is determined
struct FixedT {
    bool east = false;
    bool north = false;
    bool height = false;
    bool rotation = false;
    bool scale = false;
};

// Throws the CVT::ErrorC of a pair whose heights are to be matched, but cannot be compared.
void CheckHeights(const PPR::PairT&);

// By least squares, about the centroid of the sources; the pairs get their residuals. One pair gives shifts only.
// Throws CVT::ErrorC and leaves the pairs alone.
TransformationT Determine(PPR::PairsT&, const TransformationT& given, const FixedT&);

// Moves positions. With a distribution the residuals of the pairs are spread over them.
class MoverC {
public:
    explicit MoverC(const TransformationT&, const PPR::PairsT& = {},
                    ResidualDistributionKindT = ResidualDistributionKindT::None);

    // Into the local grid, with class and quality as they were. A height alone gets the height shift.
    PositionC Move(const PositionC&) const;

private:
    CVT::ConverterC m_oConverter;
    const double m_dHeightShift;
};
} // namespace COG
