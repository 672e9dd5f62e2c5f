#include "Common/StationBase/MeasCtrl/GridScale.h"

#include "Appframe/Measuring/Stations.h"
#include "Common/StationBase/Config/Corrections.h"
#include "Common/StationBase/MeasCtrl/MeasJobInfo.h"
#include "NimboCore/Sensor/Config.h"
#include "Numerix/Inverse.h"
#include "Numerix/Reduction.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Toolbox/Log.h"

#include <cmath>
#include <numbers>

namespace WBL {
namespace {
void SetComputedScale(WPI::CorrectionC& correction, double ppm)
{
    correction.SetOffsetCentralMeridian(0);
    correction.SetScaleFactorCentralMeridian(1);
    correction.SetProjectionPPM(0);
    correction.SetHeightReductionPPM(0);
    correction.SetIndividualPPM(static_cast<float>(ppm));
}
} // namespace

MAT::ReductionT GetReduction()
{
    WPI::CorrectionC correction;
    return correction.Get() ? MAT::GetReduction(ToRecord(correction)) : MAT::ReductionT{.isFlat = true};
}

double GetGridScale()
{
    return 1 + GetReduction().ppm * 1e-6;
}

bool HasScaleOfPlace(const SDI::WMXSetupDataC& setup, const SDI::PositionC& station)
{
    return !ABL::IsUnplaced(setup, station) && setup.GetSetupMethod() != SDI::WMXSetupDataC::SM_LocalResection;
}

void FollowStationWithScale()
{
    UseComputedScale(CorrectionsModelC::ComputeStationScale().total);
}

void UseComputedScale(double ppm)
{
    WPI::CorrectionC before;
    if (!before.Get() || before.GetGeometricCalcMode() != WPI::CorrectionC::GCM_Automatic)
        return;
    auto correction = before;
    SetComputedScale(correction, ppm);
    if (correction.SDI::WMXCorrectionDataC::IsEqual(before))
        return;
    correction.SetCreationTime(GUI::EditTimeCtrlC::GetActualTime());
    if (UTL_VERIFY(correction.Activate()))
        MeasJobInfoC::Instance()->FollowCorrection(ToRecord(correction));
}

void FollowConfigSet()
{
    FollowStationWithScale();
    WPI::CorrectionC correction;
    if (!correction.Get())
        return;
    auto record = ToRecord(correction);
    record.SetCreationTime(GUI::EditTimeCtrlC::GetActualTime());
    MeasJobInfoC::Instance()->FollowCorrection(record);
}

SDI::WMXCorrectionDataC GetCorrectionAt(const SDI::PositionC& station)
{
    WPI::CorrectionC correction;
    if (UTL_VERIFY(correction.Get()) && correction.GetGeometricCalcMode() == WPI::CorrectionC::GCM_Automatic) {
        double projection = 0, height = 0, total = 0;
        MAT::CalcGeometricPPM(station, projection, height, total);
        SetComputedScale(correction, total);
    }
    return ToRecord(correction);
}

SDI::WMXCorrectionDataC ToRecord(const NCF::CorrectionConfigC& correction)
{
    SDI::WMXCorrectionDataC record = correction;
    record.ModifyCorrectionFlag(correction.GetRefractionMode() ? 0 : MAT::CF_RefractionOff,
                                correction.GetRefractionMode() ? MAT::CF_RefractionOff : 0);
    return record;
}

SightT CalcSight(const SDI::PositionC& station, const SDI::PositionC& target, double instrumentHeight,
                 double reflectorHeight)
{
    const auto inGrid =
        MAT::Inverse(station, target, {.instrumentHeight = instrumentHeight, .reflectorHeight = reflectorHeight});
    if (!inGrid.HasDirection())
        return {inGrid.code, inGrid.azimuth, inGrid.zenith, inGrid.slopeDist};
    const auto reduction = GetReduction();
    double level = inGrid.horizDist / (1 + reduction.ppm * 1e-6);
    if (!inGrid.HasSlope())
        return {inGrid.code, inGrid.azimuth, std::numbers::pi / 2, level};
    const double rise = inGrid.heightDiff + reflectorHeight - instrumentHeight;
    double up = rise;
    for (int i = 0; i < 3; ++i) { // each step leaves less than a thousandth of the error
        const auto reached = MAT::ReduceDistance(std::hypot(level, up), std::atan2(level, up), reduction);
        level += inGrid.horizDist - reached.horizDist;
        up += rise - reached.heightDiff;
    }
    return {inGrid.code, inGrid.azimuth, std::atan2(level, up), std::hypot(level, up)};
}
} // namespace WBL
