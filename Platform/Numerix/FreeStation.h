#pragma once

#include "Numerix/ResultCode.h"
#include "Obsrecords/Position.h"
#include "Obsrecords/WMXMeasData.h"
#include "Obsrecords/WMXSetupData.h"

#include <cstdint>
#include <vector>

// The station from measurements to known positions, with their reduced values.
namespace MAT {

// A target: where it is known to be, and what was measured to it
struct MeasuredTargetT {
    SDI::WMXMeasDataC meas;
    SDI::PositionC known;
};

// Adjusted − observed; overLimit is 1 when it exceeds the limit of the call.
struct ResidualT {
    double value = 0;
    std::uint32_t overLimit = 0;
};

// East and north: measured − known position
struct TargetResidualsT {
    ResidualT direction{}, distance{}, height{};
    double east = 0, north = 0;
};

// The readings are oriented by the setup. Known distance = scale · measured distance.
struct FreeStationT {
    SDI::PositionC position;
    SDI::WMXSetupDataC setup;
    double scale = 1;

    // One for each target
    std::vector<TargetResidualsT> residuals{};
};

// Bits of what is determined.
enum CalcFreeStationT { FS_POSITION = 1, FS_ORIENTATION = 2, FS_SCALE = 4 };
enum WeightingMethodT { WM_LEAST_SQUARES = 0, WM_ROBUST = 1 };

// All three begin with a start: reference system, coordinates and orientation. They answer RC_ONE_SOLUTION or
// RC_TWO_SOLUTIONS; else RC_REJECTED, RC_TOO_FEW, RC_NO_CONVERGENCE, RC_SINGULAR, RC_CONVERSION …, and no result.

// Least squares of directions and distances. Of two solutions (two directions and one distance) the first is the one
// nearer to the start. Accuracy of the known positions; 0: 25 mm
struct FreeStationOptionsT {
    int what = FS_POSITION | FS_ORIENTATION;
    double accuracy = 0;
    int weighting = WM_LEAST_SQUARES;
};
ResultT CalcFreeStation(std::vector<FreeStationT>& result, const std::vector<MeasuredTargetT>&,
                        const FreeStationT& start, const FreeStationOptionsT& = {});

// Similarity transformation of the polar coordinates to the known positions, all with equal weight.
ResultT CalcFreeStationHelmert(FreeStationT& result, const std::vector<MeasuredTargetT>&, const FreeStationT& start,
                               bool withScale);

// The station height from the heights of the targets, with weights 1/D or 1/D², D being the slope distance, at least
// 50 m. Limit 0: none. What is not a height stays as it was at the start.
struct HeightOptionsT {
    int exponent = 2;
    double limit = 0;
    int weighting = WM_LEAST_SQUARES;
};
ResultT TransferHeight(FreeStationT& result, const std::vector<MeasuredTargetT>&, const FreeStationT& start,
                       const HeightOptionsT& = {});
} // namespace MAT
