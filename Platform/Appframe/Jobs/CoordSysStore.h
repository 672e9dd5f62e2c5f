#pragma once

#include "Appframe/Jobs/CoordSysParts.h"

namespace ABL {
// A coordinate system that was determined from pairs of points
struct DeterminedCoordSysT {
    StringC name{};
    ODM::DbTransformationSetC::KindT kind = ODM::DbTransformationSetC::TS_None;
    SDI::CrsC::HeightKindT heightKind = SDI::CrsC::HK_Ellipsoidal;

    // As in CVT::TransformationSetC
    long distribution = 0;

    // A one-step system has only the geoid of them.
    CoordSysPartsT parts{};

    // Classic 3D. Under its name the transformation is offered to other systems.
    StringC transformationName{};
    CVT::Helmert3dTrfParamC helmert{};

    // One-step and two-step
    CVT::Helmert2dTrfParamC position{};
    CVT::Approx1dTrfParamC height{};

    // One-step
    CVT::TransverseMercatorPrjParamC projection{};

    CVT::ControlPointPairSetC pairs{};
};

// False: the user was told that the name is missing or reserved
bool CheckCoordSysName(const StringC&);

// Into the instrument's database, in place of a system of that name; whole or not at all. What other systems stand on
// stays as it is. Answers the stored system, which is not yet in force; none: the user was told.
std::optional<ODM::DbTransformationSetC> StoreCoordSys(const DeterminedCoordSysT&);
} // namespace ABL
