#include "Appframe/Jobs/ConversionError.h"

#include "Appframe/Shell/Message.h"
#include "Unitswap/Error.h"

namespace ABL {
MSG::MessageT GetConversionMessage(int kind, MSG::MessageT notConvertible, MSG::MessageT other)
{
    using E = CVT::ErrorC;
    switch (kind) {
    case E::EK_NO_SET:
    case E::EK_INCOMPLETE_SET:
    case E::EK_PROJECTION:
    case E::EK_DATUM:
    case E::EK_PROJECTED:
    case E::EK_DETERMINATION:
    case E::EK_GEOID_FILE:
    case E::EK_CSCS_FILE:
        return MSG::ConversionFailed;
    case E::EK_NOT_CONVERTIBLE:
        return notConvertible;
    case E::EK_OUTSIDE_PROJECTION:
        return MSG::OutsideProjection;
    case E::EK_NO_GEOID:
        return MSG::NoGeoidSeparation;
    case E::EK_NO_CSCS:
        return MSG::OutsideCscsModel;
    default:
        return other;
    }
}

void ShowConversionError(int kind, MSG::MessageT notConvertible, MSG::MessageT other)
{
    ShowMessage(GetConversionMessage(kind, notConvertible, other));
}
} // namespace ABL
