#pragma once

#include "Jobstore/DbRecord.h"

namespace THP {
// The application's record in the job. With a reflector's measurement it has only the flag, false; with that of a
// hidden point it tells how the point came about.
struct DbTHPMeasurementResultAccessorC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return "WMXTHPMeasResult"; }

    KeyT<bool> HidePointFlag{this, "_bHidePointFlag"};
    KeyT<unsigned short> NoOfReflectors{this, "_THPNoOfRefl", 0, Initially(2)};
    LengthT RodLength{this, "_THPRodLength"};
    LengthT DistanceR1R2{this, "_THPDistR1R2"};
    LengthT DistanceR1R3{this, "_THPDistR1R3"};
    AzimuthT AzimuthR1R2{this, "_THPAzimuthR1R2"};
    PlainLengthT MeasTolerance{this, "_THPMeasToler"};
    TextT HiddenPointId{this, "_THPPtIdHdPt"};
    TextT Aux1PtId{this, "_THPPtIdAux1"};
    TextT Aux2PtId{this, "_THPPtIdAux2"};
    TextT Aux3PtId{this, "_THPPtIdAux3"};
};
} // namespace THP
