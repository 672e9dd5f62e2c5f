#pragma once

namespace WBL {
enum class CalibrationMeasT { Done, Retry, Abort };

// The measurement in one face, behind a message that asks for patience. After a failure the user chooses how to go on.
CalibrationMeasT MeasureFirstFace(bool withQtk);
CalibrationMeasT MeasureSecondFace();
} // namespace WBL
