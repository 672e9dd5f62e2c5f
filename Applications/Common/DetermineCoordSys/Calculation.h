#pragma once

#include "Appframe/Jobs/CoordSysStore.h"
#include "Common/PointPairs/Pairs.h"

#include <array>

// The calculations, without screen or database. A frame is what a system stands on before it is determined: its kind,
// ellipsoid, projection, pre-transformation and models.
namespace DET {
using SystemT = ABL::DeterminedCoordSysT;
using FrameT = CVT::TransformationSetC;
using KindT = ODM::DbTransformationSetC::KindT;
inline constexpr KindT CLASSIC_3D = KindT::TS_Classic3D, ONE_STEP = KindT::TS_OneStep, TWO_STEP = KindT::TS_TwoStep;

// The flags of parameters that a determination holds
enum FixedT : long {
    FIX_DX = 1,
    FIX_DY = 2,
    FIX_DZ = 4,
    FIX_ROTATION_X = 8,
    FIX_ROTATION_Y = 16,
    FIX_ROTATION_Z = 32,
    FIX_SCALE_3D = 64,
    FIX_ROTATION = 4,
    FIX_SCALE = 8,
    FIX_TILTS = 3
};
enum RotationModelT : long { BURSA_WOLF = 1, ABOUT_CENTROID = 2 };

// Standard deviations, in the order of CVT::DeterminationC
struct AccuraciesT {
    std::array<double, 7> helmert{};
    std::array<double, 4> position{};
    std::array<double, 3> height{};
};

struct ResultT {
    // With its parameters, and the pairs with their residuals
    SystemT system;
    AccuraciesT accuracies;
};

// Parameters that are fixed in the system keep their values; one pair for the position gives a shift alone. Throws
// CVT::ErrorC.
ResultT Determine(const SystemT&, const FrameT&, const PPR::PairsT&);

// The common point, and perhaps a height point after it. Classic 3D gets the shifts alone. Throws CVT::ErrorC.
ResultT DetermineWithFixedRotationAndScale(SystemT, const FrameT&, const PPR::PairsT&, double rotation, double scale);

// The fixed values of the first with the free ones of the result, for the next run
SystemT WithFreeValues(const SystemT& given, const SystemT& determined);

// Lessens the use of a pair to what its points have. False: it is of no use for this system
bool AdaptPair(PPR::PairT&, const CVT::ConverterC& frame);

// A common point gets the heights that it lacks: 0 on WGS 84, and the local one from there. Throws CVT::ErrorC.
PPR::PairT CompleteCommonPair(PPR::PairT, bool isHeightFromSource, SDI::CrsC::HeightKindT);

// A height without a place gets that of the common point.
PPR::PairT CompleteHeightPair(PPR::PairT, const PPR::PairT& common);

// What a classic system's transformation does to the grid coordinates of its first point
std::optional<SDI::CoordinatePointC> GetGridShift(const SystemT&, const FrameT&);

// All that follow answer NaN when there is no such value.

// Between two WGS 84 points, in the grid that the rotation is applied to
double GetFrameAzimuth(const FrameT&, const PPR::PointT& common, const PPR::PointT& from, const PPR::PointT& to);
double GetAzimuth(const SDI::PositionC& from, const SDI::PositionC& to);

// True azimuth − grid azimuth of a stored system
double GetConvergence(const CVT::TransformationSetC&, const PPR::PointT&);

// From the ellipsoid to the projection, at a point of its grid
double GetGridScale(const FrameT&, const SDI::PositionC&);

// From the ground to the ellipsoid: of WGS 84 for a one-step frame, else the frame's. At the place of the position, and
// at that ellipsoidal height or else its own.
double GetHeightScale(const FrameT&, const SDI::PositionC&, std::optional<double> height = {});

double GetEllipsoidalHeight(const PPR::PointT& wgs84);
} // namespace DET
