#pragma once

#include "Jobstore/DbRecord.h"

namespace WBL {
// An accepted adjustment in the job. An error that was not determined, or not used, has no keys; nor has a temperature
// that is not known.
struct DbCheckAndAdjustApplResultsAccessorC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return "CheckAndAdjustApplResults"; }

    static constexpr ODM::DbVariantC::PhysicalQuantityKindT PQ_Temperature{5};

    TimeT DateTime{this, "_DateAndTime"};
    KeyT<double, double, PQ_Temperature, ODM::ShownAsT::Temperature> InternalTemp{this, "_InternalTemp"};
    KeyT<unsigned short> NumOfMeasurements{this, "_NoOfMeasments"};

    // Of the calibration record with the new values
    KeyT<unsigned long> CalibrationDataUniqueId{this, "_CalibUniqueId", 0, NotInitially};

    // Before the adjustment
    AngleT CompLengthOld{this, "_CompLengthOld", 9.424777960769377e-6};
    AngleT CompCrossOld{this, "_CompCrossOld", 9.424777960769377e-6};
    AngleT VIndexOld{this, "_VIndexOld", 3.141592653589793e-6};
    AngleT HzCollimationOld{this, "_HzColOld", -3.1415926535897935e-5};
    AngleT QtkHzOld{this, "_QtkHzOld", 1.5707963267948967e-5};
    AngleT QtkVOld{this, "_QtkVOld", -2.356194490192345e-5};
    AngleT TiltAxisOld{this, "_TiltAxisOld", 6.283185307179586e-6};

    // After it
    AngleT CompLengthNew{this, "_CompLengthNew"};
    AngleT CompCrossNew{this, "_CompCrossNew"};
    AngleT VIndexNew{this, "_VIndexNew"};
    AngleT HzCollimationNew{this, "_HzColNew"};
    AngleT QtkHzNew{this, "_QtkHzNew"};
    AngleT QtkVNew{this, "_QtkVNew"};
    AngleT TiltAxisNew{this, "_TiltAxisNew"};

    // Standard deviations of the new values
    AngleT CompLengthAccuracy{this, "_CompLngthStdDev"};
    AngleT CompCrossAccuracy{this, "_CompCrossStdDev"};
    AngleT VIndexAccuracy{this, "_VIndexStdDev"};
    AngleT HzCollimationAccuracy{this, "_HzColStdDev"};
    AngleT QtkHzAccuracy{this, "_QtkHzStdDev"};
    AngleT QtkVAccuracy{this, "_QtkVStdDev"};
    AngleT TiltAxisAccuracy{this, "_TiltAxisStdDev"};
};
} // namespace WBL
