#pragma once

#include "Applications/WMX/SetsOfAngles/Run.h"
#include "Jobstore/DbRecord.h"
#include "Registry/Commands.h"

// The application's records in the job. All but a list's are point results.
namespace SOA {
inline constexpr unsigned long APPLICATION = CMD::Sets;
inline constexpr unsigned long POINT_LIST_TYPE = 10200;
inline constexpr const char* ROLE_COMPUTED_POINT = "ComputePnt";
inline constexpr const char* ROLE_LIST_POINT = "SetList";

struct RecordNamesT {
    const char* role;
    const char* record;
};

struct ResultNamesT {
    RecordNamesT result;
    RecordNamesT mean;
    RecordNamesT residual;
};

// By QuantityT
inline constexpr ResultNamesT RESULT_NAMES[] = {
    {{"HzSetResult", "SetsHzResult"}, {"HzSetMean", "SetsHzAverage"}, {"HzSetResidl", "SetsHzResidual"}},
    {{"VSetResult", "SetsVResult"}, {"VSetMean", "SetsVAverage"}, {"VSetResidl", "SetsVResidual"}},
    {{"DistSetResult", "SetsDistResult"}, {"DistSetMean", "SetsDistAverage"}, {"DistSetResidl", "SetsDistResidual"}}};

template <QuantityT Q>
using ValueKeyT = std::conditional_t<Q == Q_Distance, ODM::DbRecordC::LengthT, ODM::DbRecordC::AngleT>;

// Of the run, or of one target in face I only. A standard deviation that there is not is an absent key.
template <QuantityT Q>
struct SetsResultAccessorC : ODM::DbRecordC {
    const char* GetAccessorName() const override { return RESULT_NAMES[Q].result.record; }

    ValueKeyT<Q> SingleError{this, "_SingleError", 0.0001};
    ValueKeyT<Q> MeanError{this, "_MeanError", 0.000015};
    KeyT<std::size_t, unsigned short> ActivePoints{this, "_ActivePoints", 7};
    KeyT<std::size_t, unsigned short> ActiveSets{this, "_ActiveSets", 4};
};

template <QuantityT Q>
struct SetsAverageAccessorC : ODM::DbRecordC {
    const char* GetAccessorName() const override { return RESULT_NAMES[Q].mean.record; }

    ValueKeyT<Q> Average{this, "_Average", 1.6707963267948966};
};

// A target that is switched off has no residual.
template <QuantityT Q>
struct SetsResidualAccessorC : ODM::DbRecordC {
    const char* GetAccessorName() const override { return RESULT_NAMES[Q].residual.record; }

    KeyT<std::size_t, unsigned short> CurrentSet{this, "_CurrentSet", 2};
    ValueKeyT<Q> MeanObs{this, "_MeanObs", 1.5705963267948966};
    ValueKeyT<Q> Residual{this, "_Residual", 0.0001};
};

struct SetsComputedPointAccessorC : ODM::DbRecordC {
    const char* GetAccessorName() const override { return "SetsComputePnts"; }

    KeyT<unsigned long> CompPointId{this, "_CompPointId"};
};

// The result of a list's application record
struct DbPointsListsAccessor : ODM::DbRecordC {
    const char* GetAccessorName() const override { return "SetOfAnglesList"; }

    TextT Name{this, "_Name", {}, NotInitially};
    KeyT<std::size_t, unsigned short> Points{this, "_Pts"};
    KeyT<bool> AutoSort{this, "_AutoSort"};
    KeyT<bool> AutoSurvey{this, "_AutoSurvey"};
};

struct DbPointAccessor : ODM::DbRecordC {
    const char* GetAccessorName() const override { return "SetOfAnglesPoint"; }

    KeyT<bool> AutoSurvey{this, "_AutoSurvy"};
    KeyT<SDI::WMXMeasDataC::LowVisModeT, unsigned short> LowVisMode{this, "_LowVisMode"};
    KeyT<SDI::WMXMeasDataC::TargetViewModeT, unsigned short> TargetViewMode{this, "_TargetViewMode"};
};

template <class Key, class Value>
void SetIfThere(Key& key, const std::optional<Value>& value)
{
    if (value)
        key = *value;
}
} // namespace SOA
