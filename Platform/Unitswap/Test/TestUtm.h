#pragma once

#include "Unitswap/Converter.h"

namespace CVT {
// Makes UTM zone 32 on WGS 84 the active coordinate system.
inline void UseUtm32()
{
    UtmPrjParamC utm;
    utm.SetZoneNumber(32);
    const ProjectionC projection(L"UTM", utm);
    const EllipsoidC wgs(L"WGS 1984", 6378137, 1 / 298.257223563);
    const auto set = std::make_shared<TransformationSetC>();
    set->SetKind(TransformationSetC::TSK_CLASSIC_3D);
    set->SetReferenceEllipsoid(&wgs);
    set->SetProjection(&projection);
    SetActiveTransformationSet(set);
}
} // namespace CVT
