#include "Applications/Common/COGO/Geometry/Fault.h"

#include "Unitswap/Error.h"

namespace COG {
FaultT::KindT ToFaultKind(const CVT::ErrorC& error)
{
    using E = CVT::ErrorC;
    switch (error.GetKind()) {
    case E::EK_NO_SET:
    case E::EK_INCOMPLETE_SET:
    case E::EK_PROJECTION:
    case E::EK_DATUM:
    case E::EK_PROJECTED:
    case E::EK_DETERMINATION:
    case E::EK_GEOID_FILE:
    case E::EK_CSCS_FILE:
        return FaultT::NoCoordinateSystem;
    case E::EK_NOT_CONVERTIBLE:
        return FaultT::NotConvertible;
    case E::EK_OUTSIDE_PROJECTION:
        return FaultT::OutsideProjection;
    case E::EK_NO_GEOID:
        return FaultT::NoGeoid;
    case E::EK_NO_CSCS:
        return FaultT::OutsideCscs;
    default:
        return FaultT::Failed;
    }
}

void Check(MAT::ResultT code, FaultT::KindT noSolution)
{
    switch (code) {
    case MAT::RC_OK:
    case MAT::RC_ONE_SOLUTION:
    case MAT::RC_TWO_SOLUTIONS:
    case MAT::RC_POSITION:
    case MAT::RC_POSITION_HEIGHT:
        return;
    case MAT::RC_NO_SOLUTION:
        throw FaultT{noSolution};
    case MAT::RC_SAME:
        throw FaultT{FaultT::SamePlace};
    case MAT::RC_CONVERSION:
    case MAT::RC_NO_COORDSYS:
        throw FaultT{FaultT::NoCoordinateSystem};
    case MAT::RC_OUTSIDE_PROJECTION:
        throw FaultT{FaultT::OutsideProjection};
    case MAT::RC_NO_GEOID:
        throw FaultT{FaultT::NoGeoid};
    case MAT::RC_NO_CSCS:
        throw FaultT{FaultT::OutsideCscs};
    default:
        throw FaultT{};
    }
}
} // namespace COG
