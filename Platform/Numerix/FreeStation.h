#pragma once

#include "Numerix/ResultCode.h"

#include <cstdint>

namespace SDI {
class PositionC;
class WMXCorrectionDataC;
class WMXMeasDataC;
class WMXSetupDataC;
} // namespace SDI

// The station from measurements to known positions. All arrays hold at least count entries. The outputs start as the
// caller left them (station: reference system and start coordinates) and keep their values on failure. The readings are
// oriented by startSetup: azimuth = horizontal angle + resulting − starting orientation correction; known distance =
// scale · measured distance.
// RC_ONE_SOLUTION or RC_TWO_SOLUTIONS; RC_REJECTED, RC_TOO_FEW, RC_NO_CONVERGENCE, RC_SINGULAR, RC_CONVERSION …
namespace MAT {

// Adjusted − observed; overLimit is 1 when it exceeds the limit of the call.
struct ResidualT {
    double value = 0;
    std::uint32_t overLimit = 0;
};

// Bits of what is determined.
enum CalcFreeStationT { FS_POSITION = 1, FS_ORIENTATION = 2, FS_SCALE = 4, FS_HEIGHT = 8 };
enum WeightingMethodT { WM_LEAST_SQUARES = 0, WM_ROBUST = 1 };
// Slope distances and zenith angles, or the reduced values of the records.
enum ObservationTypeT { OT_SLOPE = 0, OT_REDUCED = 1 };
enum ReferenceHeightT { RH_NONE = 0, RH_STATION = 1 };

// Least squares of directions and distances. With two solutions (two directions and one distance) the first is the one
// nearer to the start coordinates. East and north: measured − known position of each target.
ResultT CalcFreeStation(SDI::PositionC& station, SDI::PositionC& station2, SDI::WMXSetupDataC& setup,
                        SDI::WMXSetupDataC& setup2, ResidualT* hz, ResidualT* dist, double* east, double* east2,
                        double* north, double* north2, double& scale, const SDI::WMXMeasDataC* meas,
                        const SDI::PositionC* targets, unsigned count, const SDI::WMXCorrectionDataC& corrections,
                        const SDI::WMXSetupDataC& startSetup, double targetAccuracy, int what, int weighting,
                        int observationType, int referenceHeight);

// Similarity transformation of the polar coordinates to the known positions, all with equal weight. What 8: only the
// station height, with weights 1/D (heightWeighting 0) or 1/D² (1), D being the slope distance, at least 50 m.
ResultT CalcFreeStationHelmert(SDI::PositionC& station, SDI::WMXSetupDataC& setup, ResidualT* hz, ResidualT* dist,
                               ResidualT* height, double* east, double* north, double& scale,
                               const SDI::WMXMeasDataC* meas, const SDI::PositionC* targets, unsigned count,
                               const SDI::WMXSetupDataC& startSetup, int what, int heightWeighting);

// The station height from the heights of the targets, with the same weights 1/D².
ResultT TransferHeight(SDI::PositionC& station, ResidualT* height, const SDI::WMXMeasDataC* meas,
                       const SDI::PositionC* targets, unsigned count, const SDI::WMXCorrectionDataC& corrections,
                       const SDI::WMXSetupDataC& setup, double heightLimit, int weighting, int observationType,
                       int referenceHeight);
} // namespace MAT
