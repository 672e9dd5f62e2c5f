#pragma once

#include "Numerix/Reduction.h"
#include "Numerix/ResultCode.h"

namespace NCF {
class CorrectionConfigC;
}
namespace SDI {
class PositionC;
class WMXCorrectionDataC;
class WMXSetupDataC;
} // namespace SDI

// Horizontal distances and coordinates are those of the grid; zenith angles, slope distances and heights those of the
// ground.
namespace WBL {
// As the instrument reduces its distances now
MAT::ReductionT GetReduction();

// From the ground to the grid, by the geometric ppm in force
double GetGridScale();

// The station has a place from which the scale follows: not in a local system, nor when nobody has set it up
bool HasScaleOfPlace(const SDI::WMXSetupDataC&, const SDI::PositionC& station);

// While it is computed, the scale is that of the station in force in the coordinate system in force. Whoever puts one
// of them into force calls this.
void FollowStationWithScale();

// A computed scale comes into force, ppm. Nothing happens while the user's own is
void UseComputedScale(double ppm);

// Another configuration set may have brought corrections of its own: the scale and the measurement job follow.
void FollowConfigSet();

// The corrections in force, with the scale that they will have when the instrument is set up there
SDI::WMXCorrectionDataC GetCorrectionAt(const SDI::PositionC& station);

// As a job keeps them with a measurement: a record has no other place for the switch of the refraction.
SDI::WMXCorrectionDataC ToRecord(const NCF::CorrectionConfigC&);

// What the instrument measures to a point, in face I, with curvature and refraction; the code is that of MAT::Inverse.
struct SightT {
    MAT::ResultT code;
    double azimuth = 0;
    double zenith = 0;
    double slopeDist = 0;
};
SightT CalcSight(const SDI::PositionC& station, const SDI::PositionC& target, double instrumentHeight,
                 double reflectorHeight);
} // namespace WBL
