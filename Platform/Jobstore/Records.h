#pragma once

#include "Jobstore/DbApplication.h"
#include "Jobstore/DbCode.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/Row.h"

// What records of several kinds need to store their values
namespace ODM {
void Exchange(DbFieldsC& fields, SDI::GPSMeasDataC& data);
void Exchange(DbFieldsC& fields, SDI::GPSAntHeightC& data);
void Exchange(DbFieldsC& fields, SDI::WMXMeasDataC& data);
void Exchange(DbFieldsC& fields, SDI::WMXSetupDataC& data);
void Exchange(DbFieldsC& fields, SDI::WMXCorrectionDataC& data);
void Exchange(DbFieldsC& fields, SDI::WMXCalibrationDataC& data);
void Exchange(DbFieldsC& fields, SDI::InstrumentInfoDataC& data);
} // namespace ODM
