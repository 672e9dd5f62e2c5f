#pragma once

#include "Jobstore/DbCoordParams.h"
#include "Unitswap/Projection.h"
#include "Unitswap/Transformation.h"

#include <tuple>

// What a job stores of a transformation is what conversions compute with, under nearly the same names: one table of
// each kind copies it in both directions.
namespace ABL {
template <class StoredT, class ComputedT, class ValueT>
struct MemberT {
    ValueT (StoredT::*getStored)() const;
    void (StoredT::*setStored)(ValueT);
    ValueT (ComputedT::*getComputed)() const;
    void (ComputedT::*setComputed)(ValueT);
};

inline constexpr auto GetMembers(const ODM::DbHelmert3dTrfParamC*)
{
    using S = ODM::DbHelmert3dTrfParamC;
    using C = CVT::Helmert3dTrfParamC;
    return std::tuple(MemberT{&S::GetFlags, &S::SetFlags, &C::GetFlags, &C::SetFlags},
                      MemberT{&S::GetHeightKind, &S::SetHeightKind, &C::GetHeightKind, &C::SetHeightKind},
                      MemberT{&S::GetModelKind, &S::SetModelKind, &C::GetModelKind, &C::SetModelKind},
                      MemberT{&S::GetRotationOriginX, &S::SetRotationOriginX, &C::GetRotOrgX, &C::SetRotOrgX},
                      MemberT{&S::GetRotationOriginY, &S::SetRotationOriginY, &C::GetRotOrgY, &C::SetRotOrgY},
                      MemberT{&S::GetRotationOriginZ, &S::SetRotationOriginZ, &C::GetRotOrgZ, &C::SetRotOrgZ},
                      MemberT{&S::GetRotationX, &S::SetRotationX, &C::GetRotX, &C::SetRotX},
                      MemberT{&S::GetRotationY, &S::SetRotationY, &C::GetRotY, &C::SetRotY},
                      MemberT{&S::GetRotationZ, &S::SetRotationZ, &C::GetRotZ, &C::SetRotZ},
                      MemberT{&S::GetShiftDX, &S::SetShiftDX, &C::GetShiftDX, &C::SetShiftDX},
                      MemberT{&S::GetShiftDY, &S::SetShiftDY, &C::GetShiftDY, &C::SetShiftDY},
                      MemberT{&S::GetShiftDZ, &S::SetShiftDZ, &C::GetShiftDZ, &C::SetShiftDZ},
                      MemberT{&S::GetScale, &S::SetScale, &C::GetScale, &C::SetScale});
}

inline constexpr auto GetMembers(const ODM::DbHelmert2dTrfParamC*)
{
    using S = ODM::DbHelmert2dTrfParamC;
    using C = CVT::Helmert2dTrfParamC;
    return std::tuple(MemberT{&S::GetFlags, &S::SetFlags, &C::GetFlags, &C::SetFlags},
                      MemberT{&S::GetModelKind, &S::SetModelKind, &C::GetModelKind, &C::SetModelKind},
                      MemberT{&S::GetRotationOriginX, &S::SetRotationOriginX, &C::GetRotOrgX, &C::SetRotOrgX},
                      MemberT{&S::GetRotationOriginY, &S::SetRotationOriginY, &C::GetRotOrgY, &C::SetRotOrgY},
                      MemberT{&S::GetRotation, &S::SetRotation, &C::GetRotation, &C::SetRotation},
                      MemberT{&S::GetShiftDX, &S::SetShiftDX, &C::GetShiftDX, &C::SetShiftDX},
                      MemberT{&S::GetShiftDY, &S::SetShiftDY, &C::GetShiftDY, &C::SetShiftDY},
                      MemberT{&S::GetScale, &S::SetScale, &C::GetScale, &C::SetScale});
}

inline constexpr auto GetMembers(const ODM::DbApprox1dTrfParamC*)
{
    using S = ODM::DbApprox1dTrfParamC;
    using C = CVT::Approx1dTrfParamC;
    return std::tuple(MemberT{&S::GetFlags, &S::SetFlags, &C::GetFlags, &C::SetFlags},
                      MemberT{&S::GetHeightKind, &S::SetHeightKind, &C::GetHeightKind, &C::SetHeightKind},
                      MemberT{&S::GetParA, &S::SetParA, &C::GetParA, &C::SetParA},
                      MemberT{&S::GetParB, &S::SetParB, &C::GetParB, &C::SetParB},
                      MemberT{&S::GetParC, &S::SetParC, &C::GetParC, &C::SetParC},
                      MemberT{&S::GetX0, &S::SetX0, &C::GetX0, &C::SetX0},
                      MemberT{&S::GetY0, &S::SetY0, &C::GetY0, &C::SetY0});
}

inline constexpr auto GetMembers(const ODM::DbTransverseMercatorPrjParamC*)
{
    using S = ODM::DbTransverseMercatorPrjParamC;
    using C = CVT::TransverseMercatorPrjParamC;
    return std::tuple(MemberT{&S::GetFalseEasting, &S::SetFalseEasting, &C::GetFalseE, &C::SetFalseE},
                      MemberT{&S::GetFalseNorthing, &S::SetFalseNorthing, &C::GetFalseN, &C::SetFalseN},
                      MemberT{&S::GetLambda0, &S::SetLambda0, &C::GetLambda0, &C::SetLambda0},
                      MemberT{&S::GetPhi0, &S::SetPhi0, &C::GetPhi0, &C::SetPhi0},
                      MemberT{&S::GetScale0, &S::SetScale0, &C::GetScale0, &C::SetScale0},
                      MemberT{&S::GetZoneWidth, &S::SetZoneWidth, &C::GetZoneWidth, &C::SetZoneWidth});
}

template <class ComputedT, class StoredT>
ComputedT ToComputed(const StoredT& from)
{
    ComputedT to;
    std::apply([&](const auto&... member) { ((to.*member.setComputed)((from.*member.getStored)()), ...); },
               GetMembers(&from));
    return to;
}

template <class StoredT, class ComputedT>
StoredT ToStored(const ComputedT& from)
{
    StoredT to;
    std::apply([&](const auto&... member) { ((to.*member.setStored)((from.*member.getComputed)()), ...); },
               GetMembers(&to));
    return to;
}
} // namespace ABL
