#include "Common/StationBase/CheckAdjust/Determination.h"

#include "NimboCore/System/NimboSystemController.h"

#include <cmath>
#include <numeric>

namespace WBL {
namespace {
using Cal = NCF::CalibrationConfigC;

// Where a calibration keeps an error
struct PlaceT {
    ErrorT error;
    NCF::CalibrationInfoC Cal::*info;
    double (SDI::WMXCalibrationDataC::*get)() const;
    void (SDI::WMXCalibrationDataC::*set)(double);
};
constexpr PlaceT PLACES[] = {
    {ERR_CompLength, &Cal::m_CompensatorLongitudinal, &Cal::GetCompensatorLongitudinalIndexError,
     &Cal::SetCompensatorLongitudinalIndexError},
    {ERR_CompCross, &Cal::m_CompensatorTransversal, &Cal::GetCompensatorTransversalIndexError,
     &Cal::SetCompensatorTransversalIndexError},
    {ERR_VIndex, &Cal::m_VerticalIndex, &Cal::GetVerticalIndexError, &Cal::SetVerticalIndexError},
    {ERR_HzCollimation, &Cal::m_HzCollimation, &Cal::GetHzCollimationError, &Cal::SetHzCollimationError},
    {ERR_QtkHz, &Cal::m_HorizontalQTK, &Cal::GetHorizontalQTKError, &Cal::SetHorizontalQTKError},
    {ERR_QtkV, &Cal::m_VerticalQTK, &Cal::GetVerticalQTKError, &Cal::SetVerticalQTKError},
    {ERR_TiltAxis, &Cal::m_TiltingAxis, &Cal::GetTiltingAxisError, &Cal::SetTiltingAxisError}};

const PlaceT& GetPlace(ErrorT error)
{
    return *std::ranges::find(PLACES, error, &PlaceT::error);
}

// The error whose use decides on this one
ErrorT GetLeader(ErrorT error)
{
    if (error == ERR_CompCross)
        return ERR_CompLength;
    return error >= ERR_QtkHz && error <= ERR_QtkVSecond ? ERR_QtkHz : error;
}

double JoinHalves(double first, double second)
{
    return (std::abs(first) + std::abs(second)) / 2;
}
} // namespace

std::vector<ErrorT> GetInstrumentErrors(bool hasQtk)
{
    std::vector errors{ERR_CompLength, ERR_CompCross, ERR_VIndex, ERR_HzCollimation, ERR_TiltAxis, ERR_QtkHz, ERR_QtkV};
    std::erase_if(errors, [=](ErrorT error) { return !hasQtk && GetLeader(error) == ERR_QtkHz; });
    return errors;
}

double GetError(const NSC::CalibrationT& set, ErrorT error)
{
    const std::array<double, ERR_Count> values{set.dCompLongitudinal,
                                               set.dCompTransversal,
                                               set.dVIndex,
                                               set.dHzCollimation,
                                               JoinHalves(set.dQtkHz1, set.dQtkHz2),
                                               set.dQtkHz1,
                                               set.dQtkHz2,
                                               JoinHalves(set.dQtkV1, set.dQtkV2),
                                               set.dQtkV1,
                                               set.dQtkV2,
                                               set.dTiltingAxis};
    return values[error];
}

double GetError(const Cal& calibration, ErrorT error)
{
    return (calibration.*GetPlace(error).get)();
}

const NCF::CalibrationInfoC& GetErrorInfo(const Cal& calibration, ErrorT error)
{
    return calibration.*GetPlace(error).info;
}

double SeriesC::GetMean() const
{
    const auto count = static_cast<double>(m_vecValues.size());
    return count == 0 ? 0 : std::accumulate(m_vecValues.begin(), m_vecValues.end(), 0.0) / count;
}

double SeriesC::GetStdDev() const
{
    const auto count = static_cast<double>(m_vecValues.size());
    if (count < 2)
        return 0;
    const double mean = GetMean();
    double squares = 0;
    for (const double value : m_vecValues)
        squares += (value - mean) * (value - mean);
    return std::sqrt(squares / (count * (count - 1)));
}

DeterminationC::DeterminationC(std::vector<ErrorT> errors, std::optional<double> temperature)
    : m_vecErrors(std::move(errors)), m_odFirstTemperature(temperature)
{}

void DeterminationC::AddSet(const NSC::CalibrationT& set)
{
    for (int error = 0; error < ERR_Count; ++error)
        m_aoSeries[error].Add(GetError(set, static_cast<ErrorT>(error)));
    ++m_unSets;
}

double DeterminationC::GetErrorAvg(ErrorT error) const
{
    if (error == ERR_QtkHz)
        return JoinHalves(GetErrorAvg(ERR_QtkHzFirst), GetErrorAvg(ERR_QtkHzSecond));
    if (error == ERR_QtkV)
        return JoinHalves(GetErrorAvg(ERR_QtkVFirst), GetErrorAvg(ERR_QtkVSecond));
    return m_aoSeries[error].GetMean();
}

bool DeterminationC::IsErrorUsed(ErrorT error) const
{
    return !m_oLeftOut[GetLeader(error)];
}

void DeterminationC::ToggleUse(ErrorT error)
{
    m_oLeftOut.flip(GetLeader(error));
}

std::vector<ErrorT> DeterminationC::GetUsedErrors() const
{
    auto errors = m_vecErrors;
    std::erase_if(errors, [this](ErrorT error) { return !IsErrorUsed(error); });
    return errors;
}

void DeterminationC::Finish(const BSS::TIM::ModJulC& date, std::optional<double> temperature)
{
    m_oDate = date;
    m_odLastTemperature = temperature;
}

std::optional<double> DeterminationC::GetInternalTemp() const
{
    if (m_odFirstTemperature && m_odLastTemperature)
        return (*m_odFirstTemperature + *m_odLastTemperature) / 2;
    return m_odFirstTemperature ? m_odFirstTemperature : m_odLastTemperature;
}

bool DeterminationC::HasTemperatureChanged() const
{
    constexpr double LIMIT = 0.8, ROUNDING = 1e-9;
    return m_odFirstTemperature && m_odLastTemperature &&
           std::abs(*m_odLastTemperature - *m_odFirstTemperature) > LIMIT + ROUNDING;
}

Cal DeterminationC::ApplyTo(Cal calibration) const
{
    constexpr double UNKNOWN = HUGE_VAL; // as in a new calibration store
    calibration.SetCreationTime(m_oDate.m_dMjd);
    for (const ErrorT error : GetUsedErrors()) {
        const PlaceT& place = GetPlace(error);
        (calibration.*place.set)(GetErrorAvg(error));
        calibration.*place.info = {m_oDate, GetInternalTemp().value_or(UNKNOWN), GetErrorStdDev(error)};
        if (error == ERR_QtkHz) {
            calibration.m_dQTKHz1 = GetErrorAvg(ERR_QtkHzFirst);
            calibration.m_dQTKHz2 = GetErrorAvg(ERR_QtkHzSecond);
        } else if (error == ERR_QtkV) {
            calibration.m_dQTKV1 = GetErrorAvg(ERR_QtkVFirst);
            calibration.m_dQTKV2 = GetErrorAvg(ERR_QtkVSecond);
        }
    }
    return calibration;
}
} // namespace WBL
