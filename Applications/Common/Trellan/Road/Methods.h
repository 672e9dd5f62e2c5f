#pragma once

#include "Applications/Common/Trellan/Road/Road.h"
#include "Applications/Common/Trellan/Road/Values.h"

// The input methods. Each makes an element from the start that is given and the values that it names; null: there is no
// such element.
namespace VKE {
using MakeElementT = SegmentPtrT (*)(const ValuesC&);

// No more than this is no length.
bool IsTooShort(double length);

SegmentPtrT StraightByLength(const ValuesC&);
SegmentPtrT StraightByEndPoint(const ValuesC&);

// Half a circle at most
SegmentPtrT CurveByAngle(const ValuesC&);
SegmentPtrT CurveByLength(const ValuesC&);
SegmentPtrT CurveByEndPoint(const ValuesC&);
SegmentPtrT CurveByCentre(const ValuesC&);
SegmentPtrT CurveByArcPoint(const ValuesC&);

// Clothoids, cubic parabolas and Bloss curves
SegmentPtrT SpiralByRadius(const ValuesC&);
SegmentPtrT SpiralByParameter(const ValuesC&);
SegmentPtrT SpiralBetweenRadii(const ValuesC&);
SegmentPtrT SpiralByEndPoint(const ValuesC&);

SegmentPtrT GradeByEndHeight(const ValuesC&);
SegmentPtrT GradeByGrade(const ValuesC&);
SegmentPtrT ParabolaByGrades(const ValuesC&);
SegmentPtrT ParabolaByK(const ValuesC&);
SegmentPtrT ParabolaByPvi(const ValuesC&);
SegmentPtrT VerticalCurveByRadius(const ValuesC&);

// The same method with an end chainage in place of the length
template <MakeElementT Make>
SegmentPtrT ToChainage(const ValuesC& values)
{
    const double length = values[F_EndChainage] - values[F_StartChainage];
    return IsTooShort(length) ? nullptr : Make(values.With(F_Length, length));
}

// All values of an element that begins at that chainage
ValuesC Describe(ChainT, const GMP::SegmentC&, double chainage);

// What a new element at that index takes over from the one before
ValuesC Propose(const RoadT&, ChainT, std::size_t index);

// --- Vertices, from their inner neighbour. A grade counts outwards, and a slope distance has the sign of ΔHDist.

using MakeVertexT = VertexDataC (*)(const ValuesC&);

VertexDataC VertexByGrade(const ValuesC&);
VertexDataC VertexByHeightDiff(const ValuesC&);
VertexDataC VertexByOffsetHeight(const ValuesC&);
VertexDataC VertexBySlopeDist(const ValuesC&);
VertexDataC VertexByElevation(const ValuesC&);
VertexDataC VertexByOffsetElevation(const ValuesC&);

ValuesC Describe(const VertexDataC&, const VertexDataC& inner, double referenceHeight);
} // namespace VKE
