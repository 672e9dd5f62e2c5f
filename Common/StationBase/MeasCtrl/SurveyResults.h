#pragma once

#include "Jobstore/DbGenericResult.h"

// What a measurement's result record holds beside the measurement itself.
namespace WBL {
// Of a distance averaged over several readings
class DistAvgMeasResultsAccessorC : public ODM::DbGenericResultAccessorC {
    using V = ODM::DbVariantC;

public:
    using DbGenericResultAccessorC::DbGenericResultAccessorC;
    const char* GetAccessorName() const override { return "DistAvgMeasResults"; }
    void InitDefaults() override
    {
        SetAvgDistCount(0);
        SetAvgDistStdDev(0);
    }

    void SetAvgDistCount(int count) { Set("_AvgDistCount", {V::VT_Short, count, V::PQ_None}); }

    // Metres
    void SetAvgDistStdDev(double deviation) { Set("_AvgDistStdDev", {V::VT_Double, deviation, V::PQ_Length}); }
};

// Of a point measured above or below its base point
class RemoteHeightMeasResultsAccessorC : public ODM::DbGenericResultAccessorC {
    using V = ODM::DbVariantC;

public:
    using DbGenericResultAccessorC::DbGenericResultAccessorC;
    const char* GetAccessorName() const override { return "RemoteHeightMeasResults"; }
    void InitDefaults() override { SetDeltaHtBaseRemote(0); }

    // Metres from the base point to the remote one
    void SetDeltaHtBaseRemote(double delta) { Set("_DeltaHtBaseRem", {V::VT_Double, delta, V::PQ_Length}); }

    void SetBasePtId(const StringC& id)
    {
        V value;
        value.SetWStringVal(id);
        Set("_BasePtId", value);
    }
};
} // namespace WBL
