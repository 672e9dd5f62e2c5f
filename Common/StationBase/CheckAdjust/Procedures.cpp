#include "Common/StationBase/CheckAdjust/Procedures.h"

#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Toolbox/Angles.h"

#include <cmath>

namespace WBL {
namespace {
using UTL::GON;

// A value on its bound is within it, however the two were rounded.
constexpr double ROUNDING = 1e-12;

ErrorLimitT GetLimit(ErrorT error)
{
    switch (error) {
    case ERR_CompLength:
    case ERR_CompCross:
        return {0.1 * GON, MSG::CompensatorIndexTooLarge};
    case ERR_VIndex:
        return {0.1 * GON, MSG::VIndexTooLarge};
    case ERR_HzCollimation:
        return {0.1 * GON, MSG::HzCollimationTooLarge};
    case ERR_TiltAxis:
        return {0.1 * GON, MSG::TiltingAxisTooLarge};
    default:
        return {0.05 * GON, MSG::QtkCollimationTooLarge};
    }
}
} // namespace

const ProcedureT& GetProcedure(AdjustModeT mode)
{
    static const ProcedureT procedures[] = {
        {.mode = MODE_Combined,
         .errors = {ERR_CompLength, ERR_CompCross, ERR_VIndex, ERR_HzCollimation},
         .sights = {LEVEL_SIGHT},
         .checksTemperature = true,
         .firstFace = {TXT::CombinedAdjustmentI, TXT::CombinedHelp},
         .secondFace = {TXT::CombinedAdjustmentII, TXT::CombinedHelp},
         .accuracy = {TXT::CombinedAdjustmentAccuracy, TXT::CombinedAccuracyHelp, TXT::AccuracyNote},
         .results = {TXT::CombinedAdjustmentResults, TXT::CombinedResultsHelp, TXT::CombinedResultsNote}},
        {.mode = MODE_TiltAxis,
         .errors = {ERR_TiltAxis},
         .sights = {HIGH_SIGHT, LOW_SIGHT},
         .checksTemperature = false,
         .firstFace = {TXT::TiltingAxisAdjustmentI, TXT::TiltingAxisHelp},
         .secondFace = {TXT::TiltingAxisAdjustmentII, TXT::TiltingAxisHelp},
         .accuracy = {TXT::TiltingAxisAccuracy, TXT::TiltingAxisAccuracyHelp, TXT::AccuracyNote},
         .results = {TXT::TiltingAxisResults, TXT::TiltingAxisResultsHelp, TXT::TiltingAxisResultsNote}},
        {.mode = MODE_Compensator,
         .errors = {ERR_CompLength, ERR_CompCross},
         .sights = {},
         .checksTemperature = true,
         .firstFace = {TXT::CompensatorAdjustment, TXT::CompensatorAdjustmentHelp},
         .secondFace = {},
         .accuracy = {TXT::CompensatorAccuracy, TXT::CompensatorAccuracyHelp, TXT::AccuracyNote},
         .results = {TXT::CompensatorResults, TXT::CompensatorResultsHelp, TXT::CompensatorResultsNote}}};
    return *std::ranges::find(procedures, mode, &ProcedureT::mode);
}

bool ProcedureT::AllowsSight(double v) const
{
    const auto holds = [v](SightRangeT range) {
        return v >= range.from * GON - ROUNDING && v <= range.to * GON + ROUNDING;
    };
    return std::ranges::any_of(sights, [&](SightRangeT range) { return holds(range) || holds(range.InFace2()); });
}

std::vector<ErrorT> ProcedureT::GetErrors(bool withQtk) const
{
    auto all = errors;
    if (withQtk && mode == MODE_Combined) {
        all.push_back(ERR_QtkHz);
        all.push_back(ERR_QtkV);
    }
    return all;
}

std::optional<ErrorLimitT> FindBrokenLimit(const NSC::CalibrationT& set, const std::vector<ErrorT>& errors)
{
    for (const ErrorT error : errors) {
        const double value = GetError(set, error);
        if (const auto limit = GetLimit(error); !std::isfinite(value) || std::abs(value) > limit.radians + ROUNDING)
            return limit;
    }
    return std::nullopt;
}

bool IsHzCollimationStale(const NCF::CalibrationConfigC& calibration, const BSS::TIM::ModJulC& now)
{
    constexpr double HOUR = 1.0 / 24;
    return now.m_dMjd > calibration.m_HzCollimation.m_Date.m_dMjd + HOUR;
}
} // namespace WBL
