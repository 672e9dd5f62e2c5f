#pragma once

#include "Jobstore/DbGenericResult.h"

namespace RCL {
// The shifts of a stringline's stations, kept with its feature
class DbStringlineAccessorC : public ODM::DbGenericResultAccessorC {
public:
    static constexpr const char* NAME = "DbStringlineAccessor";

    using DbGenericResultAccessorC::DbGenericResultAccessorC;
    const char* GetAccessorName() const override { return NAME; }

    // 0 when there is none
    double GetStaShift() const { return Get("_StaShift", 0.0); }
    double GetDeltaStaShift() const { return Get("_DeltaStaShift", 0.0); }
    void SetDeltaStaShift(double shift) { Set("_DeltaStaShift", {ODM::DbVariantC::VT_Double, shift}); }
};
} // namespace RCL
