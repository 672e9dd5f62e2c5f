#include "Numerix/ResultCode.h"

#include "Unitswap/Error.h"

namespace MAT {

ResultT FromConversionError(const CVT::ErrorC& error)
{
    switch (error.GetKind()) {
    case CVT::ErrorC::EK_OUTSIDE_PROJECTION:
        return RC_OUTSIDE_PROJECTION;
    case CVT::ErrorC::EK_NO_GEOID:
        return RC_NO_GEOID;
    case CVT::ErrorC::EK_NO_CSCS:
        return RC_NO_CSCS;
    case CVT::ErrorC::EK_NO_SET:
    case CVT::ErrorC::EK_INCOMPLETE_SET:
    case CVT::ErrorC::EK_PROJECTION:
    case CVT::ErrorC::EK_DATUM:
    case CVT::ErrorC::EK_PROJECTED:
    case CVT::ErrorC::EK_DETERMINATION:
    case CVT::ErrorC::EK_GEOID_FILE:
    case CVT::ErrorC::EK_CSCS_FILE:
        return RC_NO_COORDSYS;
    default:
        return RC_CONVERSION;
    }
}
} // namespace MAT
