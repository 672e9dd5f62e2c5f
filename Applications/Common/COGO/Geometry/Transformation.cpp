#include "Applications/Common/COGO/Geometry/Transformation.h"

#include "Numerix/GridPoint.h"
#include "Unitswap/Determination.h"
#include "Unitswap/Error.h"

namespace COG {
namespace {
using PlaneT = CVT::Helmert2dTrfParamC;
using LevelT = CVT::Approx1dTrfParamC;

// A scale about the origin of the coordinates is one about the centre, and a shift.
PlaneT ToPlane(const TransformationT& t)
{
    const double growth = t.isCentreBase ? 0 : t.scale - 1;
    PlaneT plane;
    plane.SetModelKind(plane.ABOUT_CENTROID);
    plane.SetRotOrgX(t.centre.GetNorth());
    plane.SetRotOrgY(t.centre.GetEast());
    plane.SetShiftDX(t.north + growth * t.centre.GetNorth());
    plane.SetShiftDY(t.east + growth * t.centre.GetEast());
    plane.SetRotation(t.rotation);
    plane.SetScale(t.scale);
    return plane;
}

LevelT ToLevel(const TransformationT& t)
{
    LevelT level;
    level.SetHeightKind(SDI::CrsC::HK_Orthometric);
    level.SetParC(t.height);
    return level;
}

// What is not fixed starts from no change, whatever an earlier determination has found.
TransformationT KeepFixed(const TransformationT& given, const FixedT& fixed)
{
    return {fixed.east ? given.east : 0, fixed.north ? given.north : 0, fixed.height ? given.height : 0,
            fixed.rotation ? given.rotation : 0, fixed.scale ? given.scale : 1};
}

long GetPlaneFlags(const FixedT& fixed, bool hasOnePair)
{
    return fixed.north * PlaneT::FIX_DX | fixed.east * PlaneT::FIX_DY |
           (fixed.rotation || hasOnePair) * PlaneT::FIX_ROTATION | (fixed.scale || hasOnePair) * PlaneT::FIX_SCALE;
}

// Targets at one place tell neither rotation nor scale.
bool AreTargetsApart(const PPR::PairsT& pairs)
{
    const auto target = [](const PPR::PairT& pair) { return PPR::ToPosition(pair.GetDestinationPoint()); };
    return std::ranges::any_of(pairs, [&](const PPR::PairT& pair) {
        const auto a = target(pair), b = target(pairs.front());
        return std::hypot(a.GetEast() - b.GetEast(), a.GetNorth() - b.GetNorth()) > MAT::SAME_PLACE;
    });
}
} // namespace

void CheckHeights(const PPR::PairT& pair)
{
    const long kind = pair.GetSourcePoint().GetCoordinateReferenceSystem().GetHeightKind();
    CVT::DeterminationC::CheckHeightKind(pair, kind, false);
}

TransformationT Determine(PPR::PairsT& pairs, const TransformationT& given, const FixedT& fixed)
{
    auto inPlan = pairs;
    std::erase_if(inPlan, [](const PPR::PairT& pair) { return !(pair.GetStatus() & PPR::PairT::PS_Position); });
    const bool isUnused = std::ranges::all_of(pairs, [](const auto& pair) { return pair.GetStatus() == 0; });
    if (isUnused || (inPlan.size() > 1 && !(fixed.rotation && fixed.scale) && !AreTargetsApart(inPlan)))
        throw CVT::ErrorC(CVT::ErrorC::EK_TOO_FEW_PAIRS);

    auto plane = ToPlane(KeepFixed(given, fixed));
    auto level = ToLevel(KeepFixed(given, fixed));
    plane.SetFlags(GetPlaneFlags(fixed, inPlan.size() == 1));
    level.SetFlags(LevelT::FIX_TILTS | fixed.height * LevelT::FIX_SHIFT);
    auto set = PPR::ToSet(pairs);
    double planeAccuracies[4], levelAccuracies[3], planeSigma = 0, levelSigma = 0;
    CVT::DeterminationC determination;
    determination.InitLocal();
    determination.DetermineLocal(set, plane, level, planeAccuracies, planeSigma, levelAccuracies, levelSigma);

    pairs = PPR::ToPairs(set);
    TransformationT found{plane.GetShiftDY(), plane.GetShiftDX(), level.GetParC(), plane.GetRotation(),
                          plane.GetScale()};
    MAT::WriteGridPoint(found.centre, plane.GetRotOrgX(), plane.GetRotOrgY());
    return found;
}

MoverC::MoverC(const TransformationT& t, const PPR::PairsT& pairs, ResidualDistributionKindT distribution)
    : m_dHeightShift(t.height)
{
    const CVT::TransformationC plane(L"ShiftScaleTrafo", ToPlane(t), {}), level(L"HeightTrafo", ToLevel(t), {});
    CVT::Hybrid3dTrfParamC hybrid;
    hybrid.SetLocationTransformation(&plane);
    hybrid.SetHeightTransformation(&level);
    hybrid.SetHeightKind(SDI::CrsC::HK_Orthometric);
    const CVT::TransformationC local(L"", hybrid, PPR::ToSet(pairs));
    CVT::TransformationSetC set;
    set.SetKind(CVT::TransformationSetC::TSK_LOCAL);
    set.SetLocalTransformation(&local);
    set.SetResidualDistributionKind(static_cast<int>(distribution));
    m_oConverter.InitializeFromTransformationSet(set);
}

PositionC MoverC::Move(const PositionC& position) const
{
    auto moved = position;
    try {
        if (position.GetNumOfDimensions() == 1)
            moved.GetCoords().SetOrd3(position.GetHeight() + m_dHeightShift);
        else
            m_oConverter.Convert2LocalMathGridPosition(ToGrid(position), moved);
    } catch (const CVT::ErrorC& error) {
        throw FailedConversion(error.GetKind());
    }
    moved.SetCoordinateSubClass(PositionC::CSC_Calculated);
    moved.SetCoordinateSourcePos(PositionC::CS_CogoShiftRotateScale);
    moved.SetCoordinateSourceHgt(PositionC::CS_CogoShiftRotateScale);
    return moved;
}
} // namespace COG
