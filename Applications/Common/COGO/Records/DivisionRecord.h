#pragma once

#include "Jobstore/DbRecord.h"

namespace COG {
// A division, in the result of its application record. Areas and the line's length are those of the grid; offset and
// distance are of the user's distance kind.
struct DbCogoAreaDivResultAccessorC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return "CogoAreaDivisionPointResult"; }

    FeatureT AreaToDivide{this, "_AreaToDivRef"};
    AreaT AreaToDivSize{this, "_AreaToDivSize"};
    KeyT<unsigned long> AreaToDivNoPts{this, "_AreaToDivNoPts"};
    TextT DivisionMethod{this, "_DivisionMethod"};
    TextT DirectionMethod{this, "_DirectionMethod"};
    TextT OffsetLineMethod{this, "_OffLineMethod"};

    // The parts count from 1; ratios are in percent.
    IndexedT<AreaT> AreaSize{this, "_Area%dSize"};
    IndexedT<KeyT<unsigned long>> AreaNoPts{this, "_Area%dNoPts"};
    IndexedT<KeyT<double, float>> AreaRatio{this, "_AreaRatio%d"};

    AngleT GradeAngular{this, "_GradeAngular"};
    KeyT<double> GradePercentage{this, "_GradePercent"};
    LengthT DistAlongLine{this, "_DistAlongLine"};
    LengthT DeltaOffset{this, "_DeltaOffset"};
    AzimuthT LineAzimuth{this, "_LineAzimuth"};
    LengthT LineLength{this, "_LineLength"};
    TimeT CreationTime{this, "_CreationTime"};

    TextT RotationPtId{this, "_RotPtId"};
    LengthT RotationPtEasting{this, "_RotPtEasting"};
    LengthT RotationPtNegativeEasting{this, "_RotPtNegEasting"};
    LengthT RotationPtNorthing{this, "_RotPtNorthing"};
    LengthT RotationPtOrthoHt{this, "_RotPtOrthoHt"};
    LengthT RotationPtEllHt{this, "_RotPtEllHt"};
};
} // namespace COG
