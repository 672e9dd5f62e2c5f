#include "Applications/Common/COGO/Geometry/Fault.h"

#include "Unitswap/Error.h"

namespace COG {
FaultT FailedConversion(int kind)
{
    return {.kind = FaultT::NoConversion, .conversion = kind};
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
        throw FailedConversion(CVT::ErrorC::EK_NO_SET);
    case MAT::RC_OUTSIDE_PROJECTION:
        throw FailedConversion(CVT::ErrorC::EK_OUTSIDE_PROJECTION);
    case MAT::RC_NO_GEOID:
        throw FailedConversion(CVT::ErrorC::EK_NO_GEOID);
    case MAT::RC_NO_CSCS:
        throw FailedConversion(CVT::ErrorC::EK_NO_CSCS);
    default:
        throw FaultT{};
    }
}
} // namespace COG
