#pragma once

#include "Numerix/ResultCode.h"

#include <optional>

namespace COG {
inline constexpr long NO_FIELD = -1;

// Thrown by a calculation that has no answer.
struct FaultT {
    enum KindT {
        Failed,
        NoPoint,
        NoCoordinates,
        SamePlace,
        TooClose,
        InLine,
        NoIntersection,
        ZeroDistance,
        NoAngle,
        NotMeasured,
        BeyondCircumference,
        RadiusTooSmall,
        TooManySegments,
        NoConversion,
        BadBoundary,
        BadSubArea,
        NoBaseLine,
        PivotInside,
        LineMisses,
        LineOnBoundary,
        LineCrossesOften
    };

    KindT kind = Failed;

    // The input field at fault, where one is
    long field = NO_FIELD;

    // For the message: the circumference, the least radius
    double value = 0;

    // Of NoConversion: the kind of the CVT::ErrorC
    int conversion = 0;
};

FaultT FailedConversion(int kind);

// Throws unless the code is one of success. No solution is a fault of the kind given.
void Check(MAT::ResultT code, FaultT::KindT noSolution = FaultT::Failed);

// Runs a calculation; a fault that names no field is laid to this one.
auto Blame(long field, const auto& calculate)
{
    try {
        return calculate();
    } catch (FaultT& fault) {
        if (fault.field == NO_FIELD)
            fault.field = field;
        throw;
    }
}

// For what follows the input without complaint; none after a fault
auto Try(const auto& calculate) -> std::optional<decltype(calculate())>
{
    try {
        return calculate();
    } catch (const FaultT&) {
        return std::nullopt;
    }
}
} // namespace COG
