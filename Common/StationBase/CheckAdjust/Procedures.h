#pragma once

#include "Appframe/Shell/MessageId.h"
#include "Common/StationBase/CheckAdjust/Determination.h"

namespace WBL {
enum AdjustModeT { MODE_Combined = 1, MODE_TiltAxis = 2, MODE_Compensator = 3 };

// Zenith angles in face I, in gon; both ends belong to it.
struct SightRangeT {
    int from, to;

    SightRangeT InFace2() const { return {400 - to, 400 - from}; }
};
inline constexpr SightRangeT LEVEL_SIGHT{90, 110}, HIGH_SIGHT{30, 70}, LOW_SIGHT{130, 170};

// All in which the three procedures differ
struct ProcedureT {
    struct PageT {
        unsigned short title, help, note = 0;
    };

    AdjustModeT mode;
    std::vector<ErrorT> errors;

    // Where the target may lie. None: no target, and the second measurement needs no key
    std::vector<SightRangeT> sights;

    // Read again after the last set
    bool checksTemperature;

    PageT firstFace, secondFace, accuracy, results;

    bool IsAimed() const { return !sights.empty(); }

    // Radians, in either face
    bool AllowsSight(double v) const;

    // Only the combined procedure can take in target recognition.
    std::vector<ErrorT> GetErrors(bool withQtk) const;
};
const ProcedureT& GetProcedure(AdjustModeT);

struct ErrorLimitT {
    double radians;
    ABL::MessageIdT message;
};

// Of the first of the errors that is too large in the set, or no number. None: the set counts
std::optional<ErrorLimitT> FindBrokenLimit(const NSC::CalibrationT& set, const std::vector<ErrorT>&);

// The tilting axis error is found together with what is left of the Hz collimation error, so that should be fresh.
bool IsHzCollimationStale(const NCF::CalibrationConfigC&, const BSS::TIM::ModJulC& now);
} // namespace WBL
