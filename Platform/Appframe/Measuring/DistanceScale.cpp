#include "Appframe/Measuring/DistanceScale.h"

#include "Jobstore/DbMeasurement.h"
#include "Numerix/Inverse.h"
#include "Numerix/Reduction.h"

#include <cmath>

namespace ABL {
namespace {
using CorrectionT = SDI::WMXCorrectionDataC;

double GetScale(const ODM::DbWMXCorrectionRefC& correction)
{
    return 1 + MAT::GetReduction(correction->GetWMXCorrectionData()).ppm * 1e-6;
}

// 0 where the coordinate system has none
double ComputePpm(const SDI::PositionC& station)
{
    double projection = 0, height = 0, total = 0;
    MAT::CalcGeometricPPM(station, projection, height, total);
    return total;
}
} // namespace

ScaleChangeT FollowStation(const SDI::PositionC& former, const SDI::PositionC& now)
{
    constexpr double SAME = 0.001; // that of 6 mm in height
    return [from = ComputePpm(former), to = ComputePpm(now)](CorrectionT& correction) {
        const double ppm = correction.GetIndividualPPM();
        const bool isComputed = ppm != 0 && MAT::GetReduction(correction).ppm == ppm && std::abs(ppm - from) < SAME;
        if (isComputed)
            correction.SetIndividualPPM(static_cast<float>(to));
        return isComputed && from != to;
    };
}

ScaleChangeT TakeScale(const CorrectionT& other)
{
    return [other](CorrectionT& correction) {
        correction.SetReferenceRadius(other.GetReferenceRadius());
        correction.SetOffsetCentralMeridian(other.GetOffsetCentralMeridian());
        correction.SetScaleFactorCentralMeridian(other.GetScaleFactorCentralMeridian());
        correction.SetProjectionPPM(other.GetProjectionPPM());
        correction.SetHeightReductionPPM(other.GetHeightReductionPPM());
        correction.SetIndividualPPM(other.GetIndividualPPM());
        return true;
    };
}

ODM::DbWMXCorrectionRefC DistanceScaleC::Change(const ODM::DbWMXCorrectionRefC& former) const
{
    auto data = former->GetWMXCorrectionData();
    if (!m_fnChange(data) || data == former->GetWMXCorrectionData())
        return former;
    for (const auto& record : ODM::DbWMXCorrectionExtentC(m_poJob).SetupIterator()) {
        if (record->GetWMXCorrectionData().IsEqual(data))
            return record;
    }
    const ODM::DbWMXCorrectionRefC record(ODM::DbWMXCorrectionC::CreateWMXCorrection(m_poJob, former.Ptr()));
    record->SetWMXCorrectionData(data);
    return record;
}

void DistanceScaleC::Apply(const ODM::DbWMXMeasurementRefC& measurement)
{
    const auto former = measurement->GetWMXCorrection();
    if (former.IsNull())
        return;
    const auto [entry, isNew] = m_mapRecords.try_emplace(former.GetUniqueId());
    if (isNew)
        entry->second = Change(former);
    if (entry->second == former)
        return;
    auto data = measurement->GetWMXMeasData();
    data.SetHorizontalDistance(data.GetHorizontalDistance() * GetScale(entry->second) / GetScale(former));
    measurement->SetWMXMeasData(data);
    measurement->SetWMXCorrection(entry->second);
}
} // namespace ABL
