#include "Sensorik/Nimbo/Field/Field.h"

#include "Toolbox/Angles.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace SEN {

namespace {
constexpr double FIELD_OF_VIEW = 1 * UTL::GON, CROSSHAIR = 0.1 * UTL::GON; // from the line of sight
constexpr double ROUNDING = 1e-9;                                          // radians or metres
constexpr double NO_HIT = std::numeric_limits<double>::infinity();

// A line of sight of length 1 in the frame of an axis: along it, level to its right, and upwards across it.
struct RayT {
    double dAlong, dRight, dUp;

    RayT(DirectionT oSight, DirectionT oAxis)
    {
        const double dLevel = std::sin(oSight.dV), dRise = std::cos(oSight.dV);
        const double dAhead = dLevel * std::cos(oSight.dHz - oAxis.dHz);
        dAlong = dAhead * std::sin(oAxis.dV) + dRise * std::cos(oAxis.dV);
        dRight = dLevel * std::sin(oSight.dHz - oAxis.dHz);
        dUp = dRise * std::sin(oAxis.dV) - dAhead * std::cos(oAxis.dV);
    }
};

double AngleBetween(DirectionT a, DirectionT b)
{
    const RayT oRay(a, b);
    return std::atan2(std::hypot(oRay.dRight, oRay.dUp), oRay.dAlong);
}

// Of the prisms that count, the one with the least rank.
template <class CountsT, class RankT>
const PrismT* FindLeast(const FieldT& oField, const CountsT& fnCounts, const RankT& fnRank)
{
    const PrismT* poLeast = nullptr;
    for (const PrismT& oPrism : oField.vecPrisms)
        if (fnCounts(oPrism) && (!poLeast || fnRank(oPrism) < fnRank(*poLeast)))
            poLeast = &oPrism;
    return poLeast;
}

// Of two in the same direction the front one hides the other.
template <class CountsT>
const PrismT* FindNearest(const FieldT& oField, DirectionT oSight, const CountsT& fnCounts)
{
    return FindLeast(oField, fnCounts,
                     [&](const PrismT& o) { return std::pair(AngleBetween(o.oDirection, oSight), o.dSlope); });
}

const PrismT* FindWithin(const FieldT& oField, DirectionT oSight, double dAngle)
{
    return FindNearest(oField, oSight,
                       [&](const PrismT& o) { return AngleBetween(o.oDirection, oSight) <= dAngle + ROUNDING; });
}

// The plane across the axis, so far along it.
double HitPlane(const RayT& oRay, double dDistance)
{
    const double dHit = std::abs(oRay.dAlong) < ROUNDING ? NO_HIT : dDistance / oRay.dAlong;
    return dHit > ROUNDING ? dHit : NO_HIT;
}

double HitFace(const RayT& oRay, const TubeT& oTube)
{
    const double dHit = HitPlane(oRay, oTube.dFace);
    const double dFromAxis = std::hypot(dHit * oRay.dRight - oTube.dRight, dHit * oRay.dUp - oTube.dUp);
    return dFromAxis <= oTube.dRadius + ROUNDING ? dHit : NO_HIT;
}

// In the cross section the ray is a line that passes the centre of a circle.
double HitLining(const RayT& oRay, const TubeT& oTube)
{
    const double dAcross = std::hypot(oRay.dRight, oRay.dUp);
    if (dAcross < ROUNDING)
        return NO_HIT;
    const double dToNearest = (oRay.dRight * oTube.dRight + oRay.dUp * oTube.dUp) / dAcross;
    const double dPassesBy = (oRay.dRight * oTube.dUp - oRay.dUp * oTube.dRight) / dAcross;
    if (std::abs(dPassesBy) > oTube.dRadius + ROUNDING)
        return NO_HIT;
    const double dHalfChord = std::sqrt(std::max(0.0, oTube.dRadius * oTube.dRadius - dPassesBy * dPassesBy));
    for (const double dHit : {(dToNearest - dHalfChord) / dAcross, (dToNearest + dHalfChord) / dAcross})
        if (dHit > ROUNDING && dHit * oRay.dAlong <= oTube.dFace + ROUNDING)
            return dHit;
    return NO_HIT;
}
} // namespace

bool SearchWindowT::Holds(DirectionT oDirection, double dSlope) const
{
    const auto IsInside = [this](DirectionT o) {
        return SectorT::Around(oCentre.dHz, dWidth).Holds(o.dHz) && SectorT::Around(oCentre.dV, dHeight).Holds(o.dV);
    };
    return dSlope >= dNearest && dSlope <= dFarthest && (IsInside(oDirection) || IsInside(OtherFace(oDirection)));
}

const PrismT* FindPrism(const FieldT& oField, std::string_view strName)
{
    const auto oFound = std::ranges::find(oField.vecPrisms, strName, &PrismT::strName);
    return oFound == oField.vecPrisms.end() ? nullptr : &*oFound;
}

const PrismT* PrismInSight(const FieldT& oField, DirectionT oSight)
{
    return FindWithin(oField, oSight, FIELD_OF_VIEW);
}

const PrismT* PrismAimedAt(const FieldT& oField, DirectionT oSight)
{
    return FindWithin(oField, oSight, CROSSHAIR);
}

const PrismT* NearestPrism(const FieldT& oField, const SearchWindowT& oWindow, DirectionT oSight)
{
    return FindNearest(oField, oSight, [&](const PrismT& o) { return oWindow.Holds(o.oDirection, o.dSlope); });
}

SweepT SweepFromEdge(const SearchWindowT& oWindow, DirectionT oSight)
{
    constexpr double MARGIN = 1e-5; // a prism on the edge is met first
    const SectorT oEdges = SectorT::Around(InFace1(oWindow.oCentre).dHz, oWindow.dWidth + 2 * MARGIN);
    const double dHz = InFace1(oSight).dHz;
    const bool bFromLeft = AngleApart(dHz, oEdges.dBegin) <= AngleApart(dHz, oEdges.dEnd) + MARGIN;
    return {bFromLeft ? oEdges.dBegin : oEdges.dEnd, bFromLeft};
}

const PrismT* NextPrism(const FieldT& oField, const SearchWindowT& oWindow, SweepT oSweep, const PrismT* poBegunOn)
{
    const auto Place = [&](const PrismT& o) {
        const double dTurn = (o.oDirection.dHz - oSweep.dFromHz) * (oSweep.bClockwise ? 1 : -1);
        return std::tuple(WrapAngle(dTurn + ROUNDING), o.oDirection.dV, std::string_view(o.strName));
    };
    return FindLeast(
        oField, [&](const PrismT& o) { return oWindow.Holds(o.oDirection, o.dSlope); },
        [&](const PrismT& o) { return std::pair(poBegunOn && Place(o) <= Place(*poBegunOn), Place(o)); });
}

std::optional<double> FirstHit(const FieldT& oField, DirectionT oSight)
{
    double dFirst = NO_HIT;
    if (oField.ooWall)
        dFirst = HitPlane(RayT(oSight, oField.ooWall->oDirection), oField.ooWall->dDistance);
    if (oField.ooTube) {
        const RayT oRay(oSight, oField.ooTube->oAxis);
        dFirst = std::min({dFirst, HitFace(oRay, *oField.ooTube), HitLining(oRay, *oField.ooTube)});
    }
    return dFirst == NO_HIT ? std::nullopt : std::optional(dFirst);
}

FieldT Turned(FieldT oField, double dAngle)
{
    const auto Turn = [=](DirectionT& o) { o.dHz = WrapAngle(o.dHz + dAngle); };
    for (PrismT& oPrism : oField.vecPrisms)
        Turn(oPrism.oDirection);
    if (oField.ooWall)
        Turn(oField.ooWall->oDirection);
    if (oField.ooTube)
        Turn(oField.ooTube->oAxis);
    return oField;
}

} // namespace SEN
