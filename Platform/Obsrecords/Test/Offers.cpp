// What this library offers to callers outside this tree, as far as the program itself does not call it. Whoever takes
// one of these functions away or changes it breaks them. Nothing here runs: that it compiles and links is the check.
#include "Obsrecords/WMXCorrectionData.h"
#include "Obsrecords/WMXMeasData.h"

namespace Offers {
void Use(SDI::WMXCorrectionDataC& data)
{
    data.setCreationTime(0);
    data.setReferenceRadius(0);
    data.setOffsetCentralMeridian(0);
    data.setScaleFactorCentralMeridian(0);
    data.setDryTemp(0);
    data.setWetTemp(0);
    data.setPressure(0);
    data.setRefractionCoefficient(0);
    data.setHeightReductionPPM(0);
    data.setIndividualPPM(0);
    data.SetAtmoshericPPM(data.GetAtmoshericPPM());
    data.setAtmoshericPPM(data.getAtmoshericPPM());
    data.modifyCorrectionFlag(data.getCorrectionFlag(), 0);
}

void Use(SDI::WMXCalibrationDataC& data)
{
    data.setCreationTime(0);
    data.setCompensatorLongitudinalIndexError(data.getCompensatorLongitudinalIndexError());
    data.setCompensatorTransversalIndexError(data.getCompensatorTransversalIndexError());
    data.setVerticalIndexError(data.getVerticalIndexError());
    data.setHzCollimationError(data.getHzCollimationError());
    data.setTiltingAxisError(data.getTiltingAxisError());
    data.setHorizontalQTKError(data.getHorizontalQTKError());
    data.setVerticalQTKError(data.getVerticalQTKError());
}

void Use(const SDI::WMXMeasDataC& data)
{
    data.IsEqual(data);
}
} // namespace Offers
