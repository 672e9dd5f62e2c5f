#include "Applications/Common/Trellan/Alignment/ElementKinds.h"

#include "Shapecalc/Spiral.h"

namespace VKE {
namespace {
const FieldUseT START{F_StartChainage, 0, FieldUseT::Shown}, START_HEIGHT{F_StartHeight, 0, FieldUseT::Shown};
const FieldUseT AZIMUTH{F_StartAzimuth, T::Azimuth}, GRADE{F_StartGrade, T::Grade}, TURN{F_Turn, T::SpiralDirection};

// The details of a transition, around what gives it its shape
FieldsT AroundSpiral(const FieldsT& shape)
{
    FieldsT fields{F_StartChainage, F_StartEast,  F_StartAzimuth, TURN,
                   F_Spiral,        F_EndAzimuth, F_EndChainage,  F_EndEast};
    fields.insert(fields.begin() + 5, shape.begin(), shape.end());
    return fields;
}

// clang-format off
std::vector<ElementKindT> MakeKinds()
{
    using S = SettingsT;
    constexpr ChainT PLAN = ChainT::Plan, PROFILE = ChainT::Profile;
    return {
        {PLAN, T::Straight, T::StraightTitle, T::StraightHelp, M::EmptyLine, &S::straightMethod,
         {START},
         {{{1, T::ByAzimuthLength, {AZIMUTH, F_Length}}, StraightByLength},
          {{2, T::ByAzimuthChainage, {AZIMUTH, F_EndChainage}}, ToChainage<StraightByLength>},
          {{3, T::ByEndPoint, {F_EndEast}}, StraightByEndPoint}},
         {F_StartChainage, F_StartEast, AZIMUTH, F_Length, F_EndChainage, F_EndEast},
         true},

        {PLAN, T::Curve, T::CurveTitle, T::CurveHelp, M::InvalidCurve, &S::curveMethod,
         {START},
         {{{4, T::ByRadiusLength, {F_StartAzimuth, F_Turn, F_Radius, F_Length}}, CurveByLength},
          {{5, T::ByRadiusAngle, {F_StartAzimuth, F_Turn, F_Radius, F_Angle}}, CurveByAngle},
          {{6, T::ByRadiusChainage, {F_StartAzimuth, F_Turn, F_Radius, F_EndChainage}}, ToChainage<CurveByLength>},
          {{7, T::ByRadiusEndPoint, {F_Turn, F_Radius, F_EndEast}}, CurveByEndPoint},
          {{8, T::ByCentreEndPoint, {F_CentreEast, F_EndEast}}, CurveByCentre},
          {{11, T::ByArcPointEndPoint, {F_ArcEast, F_EndEast}}, CurveByArcPoint}},
         {F_StartChainage, F_StartEast, F_StartAzimuth, F_Turn, F_Radius, F_Angle, F_Length, F_CentreEast,
          F_EndAzimuth, F_EndChainage, F_EndEast},
         true},

        {PLAN, T::Spiral, T::SpiralTitle, T::SpiralHelp, M::InvalidSpiral, &S::spiralMethod,
         {START, F_StartAzimuth, TURN, F_Spiral},
         {{{4, T::ByRadiusLength, {F_Radius, F_Length}}, SpiralByRadius},
          {{6, T::ByRadiusChainage, {F_Radius, F_EndChainage}}, ToChainage<SpiralByRadius>},
          {{9, T::ByParameterLength, {F_ParameterA, F_Length}}, SpiralByParameter},
          {{10, T::ByParameterChainage, {F_ParameterA, F_EndChainage}}, ToChainage<SpiralByParameter>}},
         AroundSpiral({F_Radius, F_Length, F_ParameterA})},

        {PLAN, T::SpiralCurve, T::SpiralCurveTitle, T::SpiralCurveHelp, M::InvalidSpiral, &S::spiralCurveMethod,
         {START, F_StartAzimuth, TURN, F_StartRadius, F_EndRadius},
         {{{4, T::ByRadiusLength, {F_Length}}, SpiralBetweenRadii},
          {{6, T::ByRadiusChainage, {F_EndChainage}}, ToChainage<SpiralBetweenRadii>}},
         AroundSpiral({F_StartRadius, F_EndRadius, F_Length})},

        {PLAN, T::Bloss, T::BlossTitle, T::BlossHelp, M::InvalidSpiral, &S::blossMethod,
         {START, F_StartAzimuth, TURN, F_Spiral},
         {{{4, T::ByRadiusLength, {F_Radius, F_Length}}, SpiralByRadius},
          {{6, T::ByRadiusChainage, {F_Radius, F_EndChainage}}, ToChainage<SpiralByRadius>}},
         AroundSpiral({F_Radius, F_Length}),
         false, true},

        {PLAN, T::BlossCurve, T::BlossCurveTitle, T::BlossCurveHelp, M::InvalidSpiral, &S::blossCurveMethod,
         {START, F_StartAzimuth, TURN, F_StartRadius, F_EndRadius, F_Length},
         {{{12, T::ByRadiiEndPoint, {F_EndEast}}, SpiralByEndPoint}},
         AroundSpiral({F_StartRadius, F_EndRadius, F_Length}),
         false, true},

        {PROFILE, T::Straight, T::GradeTitle, T::GradeHelp, M::EmptyLine, &S::gradeMethod,
         {START, START_HEIGHT},
         {{{1, T::ByLengthHeight, {F_Length, F_EndHeight}}, GradeByEndHeight},
          {{2, T::ByChainageHeight, {F_EndChainage, F_EndHeight}}, ToChainage<GradeByEndHeight>},
          {{3, T::ByLengthGrade, {F_Length, GRADE}}, GradeByGrade},
          {{4, T::ByChainageGrade, {F_EndChainage, GRADE}}, ToChainage<GradeByGrade>}},
         {F_StartChainage, F_StartHeight, F_Length, GRADE, F_EndChainage, F_EndHeight},
         true},

        {PROFILE, T::Parabola, T::ParabolaTitle, T::ParabolaHelp, M::InvalidParabola, &S::parabolaMethod,
         {START, START_HEIGHT},
         {{{3, T::ByLengthGrades, {F_Length, F_StartGrade, F_EndGrade}}, ParabolaByGrades},
          {{4, T::ByChainageGrades, {F_EndChainage, F_StartGrade, F_EndGrade}}, ToChainage<ParabolaByGrades>},
          {{5, T::ByKLength, {F_Bend, F_K, F_Length, F_EndHeight}}, ParabolaByK},
          {{6, T::ByPviEndPoint, {F_PviChainage, F_PviHeight, F_EndChainage, F_EndHeight}}, ToChainage<ParabolaByPvi>,
           M::PviNotHalfWay}},
         {F_StartChainage, F_StartHeight, F_Length, F_StartGrade, F_EndGrade, F_Bend, F_K, F_EndChainage, F_EndHeight},
         true},

        {PROFILE, T::Curve, T::VerticalCurveTitle, T::VerticalCurveHelp, M::InvalidCurve, &S::verticalCurveMethod,
         {START, START_HEIGHT, F_Bend, F_Radius},
         {{{7, T::ByRadiusLength, {F_Length, F_EndHeight}}, VerticalCurveByRadius},
          {{8, T::ByRadiusChainage, {F_EndChainage, F_EndHeight}}, ToChainage<VerticalCurveByRadius>}},
         {F_StartChainage, F_StartHeight, F_Length, F_StartGrade, F_EndGrade, F_Bend, F_Radius, F_EndChainage,
          F_EndHeight},
         true}};
}
// clang-format on

unsigned short GetName(const GMP::SegmentC& element)
{
    const auto* const spiral = dynamic_cast<const GMP::SpiralC*>(&element);
    if (!spiral)
        return GTK::IsLine(element) ? T::Straight : GTK::AsArc(element) ? T::Curve : T::Parabola;
    const bool hasTwoRadii = spiral->GetSpiralSubType() >= GMP::SST_ENTRY_TWO_RADII;
    if (element.GetGeometryType() == GMP::SegmentC::GT_BLOSS)
        return hasTwoRadii ? T::BlossCurve : T::Bloss;
    return hasTwoRadii ? T::SpiralCurve : T::Spiral;
}
} // namespace

const std::vector<ElementKindT>& GetElementKinds()
{
    static const std::vector<ElementKindT> s_aKinds = MakeKinds();
    return s_aKinds;
}

// A chain holds only what its files can hold.
const ElementKindT& GetKind(ChainT chain, const GMP::SegmentC& element)
{
    return *std::ranges::find_if(GetElementKinds(),
                                 [&](auto& kind) { return kind.chain == chain && kind.name == GetName(element); });
}
} // namespace VKE
