#pragma once

#include "Numerix/ResultCode.h"

#include <cstdint>

namespace MAT {
struct ResidualT;
}
namespace SDI {
class PositionC;
class WMXCorrectionDataC;
class WMXMeasDataC;
class WMXSetupDataC;
} // namespace SDI

namespace MAT {
// Adjusted − observed
struct ResidualT {
    double value = 0;
    std::uint32_t overLimit = 0;
};

// Bits of what is determined
enum CalcFreeStationT { FS_POSITION = 1, FS_ORIENTATION = 2, FS_SCALE = 4, FS_HEIGHT = 8 };

enum WeightingMethodT { WM_LEAST_SQUARES = 0, WM_ROBUST = 1 };

// Callers pass 1: the reduced values of the records
enum ObservationTypeT { OT_SLOPE = 0, OT_REDUCED = 1 };

// Callers pass 1
enum ReferenceHeightT { RH_NONE = 0, RH_STATION = 1 };

ResultT CalcFreeStation(SDI::PositionC& station, SDI::PositionC& station2, SDI::WMXSetupDataC& setup,
                        SDI::WMXSetupDataC& setup2, ResidualT* hz, ResidualT* dist, double* east, double* east2,
                        double* north, double* north2, double& scale, const SDI::WMXMeasDataC* meas,
                        const SDI::PositionC* targets, unsigned count, const SDI::WMXCorrectionDataC& corrections,
                        const SDI::WMXSetupDataC& startSetup, double targetAccuracy, int what, int weighting,
                        int observationType, int referenceHeight);
ResultT CalcFreeStationHelmert(SDI::PositionC& station, SDI::WMXSetupDataC& setup, ResidualT* hz, ResidualT* dist,
                               ResidualT* height, double* east, double* north, double& scale,
                               const SDI::WMXMeasDataC* meas, const SDI::PositionC* targets, unsigned count,
                               // 0: 1/D, 1: 1/D²
                               const SDI::WMXSetupDataC& startSetup, int what, int heightWeighting);

ResultT TransferHeight(SDI::PositionC& station, ResidualT* height, const SDI::WMXMeasDataC* meas,
                       const SDI::PositionC* targets, unsigned count, const SDI::WMXCorrectionDataC& corrections,
                       const SDI::WMXSetupDataC& setup, double heightLimit, int weighting, int observationType,
                       int referenceHeight);
} // namespace MAT
