#pragma once

#include "Applications/WMX/Brinmor/LinkMessages.h"
#include "NimboCore/Sensor/Config.h"

#include <vector>

namespace BMR {
// A position of the rover, and what the station has measured to its prism there
struct ResectionSampleT {
    static constexpr double NO_HEIGHT = -9999;

    double east = 0;
    double north = 0;
    double height = NO_HEIGHT;
    double hz = 0;
    double v = 0;
    double slopeDist = 0;
};

// Station in plan and orientation from three positions of the rover.
class CalcResectionC {
public:
    void Reset() { *this = {}; }

    // A fourth takes the place of the one that spoilt the last calculation.
    void AddSample(const ResectionSampleT&);

    // The setup is the one under which the samples were measured. It changes only with NewStation, and keeps its
    // height. Accuracy of the rover's positions; unknown: not above 0.
    ResectionResultT Calculate(WPI::InstrumentSetupC&, const SDI::WMXCorrectionDataC&, double accuracy);

private:
    std::vector<ResectionSampleT> m_vecSamples;
    std::size_t m_unReplaced = 0;
};
} // namespace BMR
