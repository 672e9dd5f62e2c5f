#pragma once

#include "NimboCore/Settings/SystemConfigs.h"

#include <array>
#include <bitset>
#include <optional>
#include <vector>

namespace NSC {
struct CalibrationT;
}

namespace WBL {
// The errors of the instrument, all in radians. Those of target recognition have two signed halves each.
enum ErrorT {
    ERR_CompLength,
    ERR_CompCross,
    ERR_VIndex,
    ERR_HzCollimation,
    ERR_QtkHz,
    ERR_QtkHzFirst,
    ERR_QtkHzSecond,
    ERR_QtkV,
    ERR_QtkVFirst,
    ERR_QtkVSecond,
    ERR_TiltAxis,
    ERR_Count
};

// All that an instrument has, without halves
std::vector<ErrorT> GetInstrumentErrors(bool hasQtk);

// What one set gave. An error of target recognition is the mean of its halves without their signs.
double GetError(const NSC::CalibrationT& set, ErrorT);

// What a calibration holds, and when and how it was determined; not for the halves
double GetError(const NCF::CalibrationConfigC&, ErrorT);
const NCF::CalibrationInfoC& GetErrorInfo(const NCF::CalibrationConfigC&, ErrorT);

// Repeated determinations of one value
class SeriesC {
public:
    void Add(double value) { m_vecValues.push_back(value); }

    // 0 without a value
    double GetMean() const;

    // Of the mean, not of a single value; 0 with less than two
    double GetStdDev() const;

private:
    std::vector<double> m_vecValues;
};

// The sets of one run of a procedure, and which of their results the user wants
class DeterminationC {
public:
    DeterminationC() = default;

    // The errors that the run determines, without halves; °C at its start, none when that could not be read
    DeterminationC(std::vector<ErrorT> errors, std::optional<double> temperature);

    const std::vector<ErrorT>& GetErrors() const { return m_vecErrors; }

    void AddSet(const NSC::CalibrationT&);
    unsigned short GetNumOfMeas() const { return m_unSets; }
    double GetErrorAvg(ErrorT) const;
    double GetErrorStdDev(ErrorT error) const { return m_aoSeries[error].GetStdDev(); }

    // All at first. The two errors of the compensator switch together, and so do those of target recognition.
    bool IsErrorUsed(ErrorT) const;
    void ToggleUse(ErrorT);
    std::vector<ErrorT> GetUsedErrors() const;

    // After the last set. A temperature that is given enters the mean.
    void Finish(const BSS::TIM::ModJulC& date, std::optional<double> temperature);
    const BSS::TIM::ModJulC& GetDate() const { return m_oDate; }
    std::optional<double> GetInternalTemp() const;

    // By more than 0.8 °C during the run
    bool HasTemperatureChanged() const;

    // With the errors that are used; the others keep value, date, deviation and temperature.
    NCF::CalibrationConfigC ApplyTo(NCF::CalibrationConfigC) const;

private:
    std::vector<ErrorT> m_vecErrors;
    std::array<SeriesC, ERR_Count> m_aoSeries;
    std::bitset<ERR_Count> m_oLeftOut;
    unsigned short m_unSets = 0;
    BSS::TIM::ModJulC m_oDate;
    std::optional<double> m_odFirstTemperature;
    std::optional<double> m_odLastTemperature;
};
} // namespace WBL
