#include "Applications/WMX/Brinmor/CalcResection.h"

#include "Numerix/FreeStation.h"
#include "Numerix/Measurement.h"
#include "Numerix/Reduction.h"
#include "Toolbox/Log.h"

#include <complex>

namespace BMR {
namespace {
using MeasT = SDI::WMXMeasDataC;
using UTL::LL_APPLFILE;

constexpr unsigned COUNT = 3;

MeasT ToMeasurement(const ResectionSampleT& sample, const SDI::WMXCorrectionDataC& correction)
{
    MeasT meas;
    meas.SetHorizontalAngle(sample.hz);
    meas.SetVerticalAngle(sample.v);
    meas.SetHorizontalDistance(
        MAT::ReduceDistance(sample.slopeDist, sample.v, MAT::GetReduction(correction)).horizDist);
    meas.ModifyMeasurementStatus(MeasT::MS_HorizontalAngle | MeasT::MS_VerticalAngle | MeasT::MS_HorizontalDistance, 0);
    return meas;
}

using SamplesT = std::vector<MAT::MeasuredTargetT>;

SamplesT Prepare(const std::vector<ResectionSampleT>& samples, const SDI::WMXCorrectionDataC& correction)
{
    SamplesT prepared;
    for (const auto& sample : samples) {
        const auto& [east, north, height, hz, v, slopeDist] = sample;
        UTL_LOG(LL_APPLFILE, "data: E: %f, N: %f, H: %f, Hz: %f, V: %f, SD: %f\n", east, north, height, hz, v,
                slopeDist);
        prepared.push_back({ToMeasurement(sample, correction), {SDI::LOCAL_GRID_2D, {north, east, 0}}});
    }
    return prepared;
}

// What belonged to the former orientation
void ForgetBacksight(WPI::InstrumentSetupC& setup)
{
    setup.SetDeltaAzimuthCorrection(0);
    setup.SetDeltaAngleRightCorrection(0);
    setup.SetOrientationFace(WPI::InstrumentSetupC::OF_Face1);
    setup.SetBacksightId({});
    setup.SetSetupMethod(SDI::WMXSetupDataC::SM_Resection);
}

// Into the setup; its height stays.
MAT::ResultT Adjust(WPI::InstrumentSetupC& setup, const SamplesT& samples, double accuracy)
{
    std::vector<MAT::FreeStationT> found;
    const auto code = MAT::CalcFreeStation(found, samples, {.position = setup.GetStationPosition(), .setup = setup},
                                           {.accuracy = accuracy});
    if (code != MAT::RC_ONE_SOLUTION) {
        UTL_LOG(LL_APPLFILE, "free station call return code: %d\n", static_cast<int>(code));
        return code;
    }
    const auto& [station, oriented, scale, residuals] = found.front();
    for (std::size_t i = 0; i < residuals.size(); ++i) {
        const auto& [direction, distance, height, east, north] = residuals[i];
        UTL_LOG(LL_APPLFILE, "residuals info: point: %zu - ResE: %f, ResN: %f, ResDist: %f (dist %s)\n", i + 1, east,
                north, distance.value, distance.overLimit ? "OUTLIER" : "OK");
    }
    UTL_LOG(LL_APPLFILE, "resection: new station: E: %f, N: %f, H: %f\n", station.GetEast(), station.GetNorth(),
            station.GetHeight());
    static_cast<SDI::WMXSetupDataC&>(setup) = oriented;
    setup.SetStationPosition(station);
    ForgetBacksight(setup);
    return code;
}

bool IsPrecise(const SDI::PositionC& station)
{
    constexpr double MAX_DEVIATION = 0.05;
    const auto& variances = station.GetQuality().GetQMatrix();
    const double east = std::sqrt(variances.GetQ22()), north = std::sqrt(variances.GetQ11());
    UTL_LOG(LL_APPLFILE, "sigma easting %f:\n", east);
    UTL_LOG(LL_APPLFILE, "sigma northing %f:\n", north);
    if (east < MAX_DEVIATION && north < MAX_DEVIATION)
        return true;
    UTL_LOG(LL_APPLFILE, "std dev out of range: > 0.05 - new station NOT applied\n");
    return false;
}

// The one without which the other two fit best: their places are as far apart as they were seen. The residuals of the
// adjustment point to a good one too often.
std::size_t FindWorst(const SamplesT& samples)
{
    const auto misfit = [&](std::size_t i, std::size_t k) {
        const auto seen = [&](std::size_t at) {
            const auto& meas = samples[at].meas;
            return std::polar(meas.GetHorizontalDistance(), MAT::GetFaceOne(meas).horizontal);
        };
        const auto known = [&](std::size_t at) {
            return std::complex(samples[at].known.GetNorth(), samples[at].known.GetEast());
        };
        return std::abs(std::abs(seen(i) - seen(k)) - std::abs(known(i) - known(k)));
    };
    const std::array without{misfit(1, 2), misfit(0, 2), misfit(0, 1)};
    const auto worst = static_cast<std::size_t>(std::ranges::min_element(without) - without.begin());
    UTL_LOG(LL_APPLFILE, "resection: worst point nr: %zu - %f between the others\n", worst + 1, without[worst]);
    return worst;
}
} // namespace

void CalcResectionC::AddSample(const ResectionSampleT& sample)
{
    if (m_vecSamples.size() < COUNT)
        m_vecSamples.push_back(sample);
    else
        m_vecSamples[m_unReplaced] = sample;
}

ResectionResultT CalcResectionC::Calculate(WPI::InstrumentSetupC& setup, const SDI::WMXCorrectionDataC& correction,
                                           double accuracy)
{
    if (m_vecSamples.size() < COUNT)
        return ResectionResultT::NoStation;
    const auto high = std::ranges::find_if(
        m_vecSamples, [](const auto& sample) { return sample.height != ResectionSampleT::NO_HEIGHT; });
    if (high != m_vecSamples.end()) {
        UTL_LOG(LL_APPLFILE, "NO RESECTION CALC: 3D resection on supported!!\n");
        m_unReplaced = static_cast<std::size_t>(high - m_vecSamples.begin());
        return ResectionResultT::HasHeight;
    }
    const auto samples = Prepare(m_vecSamples, correction);
    auto adjusted = setup;
    const auto code = Adjust(adjusted, samples, accuracy);
    if (code == MAT::RC_ONE_SOLUTION && IsPrecise(adjusted.GetStationPosition())) {
        setup = adjusted;
        return ResectionResultT::NewStation;
    }
    m_unReplaced = FindWorst(samples);
    return code == MAT::RC_REJECTED ? ResectionResultT::SamplesRejected : ResectionResultT::NoStation;
}
} // namespace BMR
